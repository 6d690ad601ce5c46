// Finds the binding with a draw's textures and samplers. Most draws of a pipeline read the same ones as the draw
// before, which a comparison of their fetch constants tells.
#pragma once

#include <array>
#include <vector>

#include "graphics/registers/guest_registers.h"
#include "velt_renderer/draws/pipeline_cache.h"
#include "velt_renderer/draws/texture_bindings.h"

namespace velt_renderer {

class DrawTextures {
 public:
  DrawTextures(TextureBindings& textures, PipelineCache& pipelines) : textures_(textures), pipelines_(pipelines) {}

  struct Binding {
    PipelineCache::BindingSet* set = nullptr;  // null: none can be made now
    bool rewritten = false;                    // it has other views than the last time
  };
  // `slots`: the fetch constants that the pipeline's shaders sample; their textures have been requested.
  Binding Find(PipelineCache::Entry& entry, const rex::graphics::GuestRegisters& registers, uint32_t slots,
               float lod_bias, uint64_t frame);
  void Forget() { last_.set = nullptr; }

 private:
  struct Last {
    const PipelineCache::Entry* entry = nullptr;
    PipelineCache::BindingSet* set = nullptr;
    uint64_t generation = 0;
    uint32_t slots = 0;
    float lod_bias = 0;
    int32_t anisotropy = 0;
    std::array<rex::graphics::TextureFetchConstant, 32> fetches;
    TextureBindings::DrawCounts counts;
  };
  bool IsLast(const PipelineCache::Entry& entry, const rex::graphics::GuestRegisters& registers, uint32_t slots,
              float lod_bias) const;
  void GatherViews(const PipelineCache::Shader& shader, const rex::graphics::GuestRegisters& registers, float lod_bias);

  TextureBindings& textures_;
  PipelineCache& pipelines_;
  std::vector<PipelineCache::View*> views_;  // of the draw
  Last last_;
};

}  // namespace velt_renderer
