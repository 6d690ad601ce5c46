// Finds the binding with a draw's textures and samplers. Draws with one state read the same few sets of textures again
// and again, which a comparison of their fetch constants tells.
#pragma once

#include <array>
#include <vector>

#include "graphics/registers/guest_registers.h"
#include "velt_renderer/draws/system_constants.h"
#include "velt_renderer/pipelines/pipeline_cache.h"
#include "velt_renderer/textures/texture_bindings.h"

namespace velt_renderer {

class DrawTextures {
 public:
  DrawTextures(TextureBindings& textures, PipelineCache& pipelines) : textures_(textures), pipelines_(pipelines) {}

  struct Choice {
    PipelineCache::BindingSet* set = nullptr;  // null: none can be made now
    bool is_rewritten = false;                 // it has other views than the last time
    // The system constants that follow from the textures.
    std::array<uint32_t, kTextureConstantWords> constants{};
    // For these textures and flags; null: not known.
    PipelineCache::Variant* variant = nullptr;
    uint32_t variant_flags = 0;

    // What it was made for.
    uint64_t generation = 0;  // 0: it doesn't last
    float lod_bias = 0;
    int32_t anisotropy = 0;
    std::vector<rex::graphics::TextureFetchConstant> fetches;  // of the slots, in their order
    TextureBindings::DrawCounts counts;
  };
  using Choices = std::vector<Choice>;  // of the draws with one state
  struct Draw {
    PipelineCache::Entry& entry;
    const rex::graphics::GuestRegisters& registers;
    uint32_t slots;  // the fetch constants that the pipeline's shaders sample
    float lod_bias;
    bool tells_scale;  // textures may have another scale than the game's
    uint64_t frame;
  };
  // One that still counts, or null.
  Choice* Repeat(Choices& choices, const Draw& draw);
  // The draw's textures have been requested.
  [[gnu::noinline]] Choice& Choose(Choices& choices, const Draw& draw);

 private:
  bool Fits(const Choice& choice, const Draw& draw) const;
  Choice& MakeRoom(Choices& choices);
  void GatherViews(const PipelineCache::Shader& shader, const rex::graphics::GuestRegisters& registers, float lod_bias);

  TextureBindings& textures_;
  PipelineCache& pipelines_;
  std::vector<PipelineCache::View*> views_;  // of the draw
  size_t next_given_up_ = 0;
};

}  // namespace velt_renderer
