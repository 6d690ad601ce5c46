// The game's textures on the host: made in the host's formats, loaded by compute programs from the GPU's copy of guest
// memory, and replaced by the player's own images where there are some.
#pragma once

#include <array>

#include "graphics/textures/load_programs.h"
#include "graphics/textures/texture_cache.h"
#include "graphics_kit/render_device.h"
#include "velt_renderer/device/made_ahead.h"
#include "velt_renderer/device/resolved_textures.h"
#include "velt_renderer/memory/guest_memory.h"
#include "velt_renderer/textures/host_format.h"
#include "velt_renderer/textures/texture_load.h"
#include "velt_renderer/textures/texture_replacements.h"

namespace velt_renderer {

// A frame, in the order of its calls: BeginFrame; then for each draw RequestTextures with the slots that it reads, and
// TextureViewFor for each of its bindings.
class GuestTextures final : public rex::graphics::TextureCache {
 public:
  struct Statistics {  // since the beginning
    uint64_t loads = 0;
    uint64_t loaded_bytes = 0;
    uint64_t loads_skipped = 0;  // the game had written the same again
    uint64_t not_created = 0;    // the host has no format, or the game not the memory
    uint64_t textures = 0;       // there are now
    uint64_t texture_bytes = 0;
  };

  GuestTextures(const rex::graphics::GuestRegisters& registers, GuestMemory& memory,
                ResolvedTextures* resolved_textures, Diligent::IRenderDevice* device, RecordQueue& queue);
  ~GuestTextures() override;

  void Initialize();  // what the device refuses is logged, and its formats aren't shown
  void BeginFrame(uint64_t frame, uint64_t completed_frame);
  void RequestTextures(uint32_t slots);

  // Null where the slot has no texture, or one of another dimension than the shader reads.
  struct View {
    Diligent::ITextureView* view = nullptr;
    bool has_other_dimension = false;
  };
  View TextureViewFor(uint32_t slot, rex::graphics::TextureDimension dimension, bool is_signed);

  const Statistics& statistics() const { return statistics_; }

 private:
  class HostTexture;
  struct LoadPipeline {
    Diligent::RefPtr<Diligent::IPipelineState> pipeline;
    Diligent::RefPtr<Diligent::IShaderResourceBinding> binding;
    Diligent::IShaderResourceVariable* target = nullptr;
    Diligent::IShaderResourceVariable* source = nullptr;
    Diligent::IShaderResourceVariable* constants = nullptr;
  };

  uint32_t HostSwizzleFor(const rex::graphics::TextureKey& key) const override { return FormatFor(key).swizzle; }
  uint32_t MaxTextureSize(rex::graphics::TextureDimension dimension) const override;
  uint32_t MaxArrayLayers(rex::graphics::TextureDimension dimension) const override;
  std::unique_ptr<Texture> CreateTexture(const rex::graphics::TextureKey& key) override;
  bool HasResolvedData(const Texture& texture, Parts parts) override;
  bool LoadTextureDataFromResidentMemoryImpl(Texture& texture, Parts parts) override;
  void ForgetLoad(Texture& texture, Texture::Part part) override;

  HostFormat FormatFor(const rex::graphics::TextureKey& key) const { return HostFormatFor(key, has_bc_); }
  // Any thread. Empty when the device refuses.
  static LoadPipeline MakeLoadPipeline(Diligent::IRenderDevice* device, const rex::graphics::LoadProgramInfo& program);
  const LoadPipeline& PipelineOf(rex::graphics::LoadProgram program) const {
    return load_pipelines_[static_cast<size_t>(program)].Get();
  }
  bool Load(const HostTexture& texture, Parts parts);
  bool GrowLoadBuffer(uint64_t size);
  Diligent::RefPtr<Diligent::IBufferView> ViewMemory(rex::graphics::SharedMemory::ByteRange range) const;

  GuestMemory& memory_;
  ResolvedTextures* const resolved_textures_;
  Diligent::IRenderDevice* const device_;
  RecordQueue& queue_;
  bool has_bc_ = false;
  std::array<MadeAhead<LoadPipeline>, static_cast<size_t>(rex::graphics::LoadProgram::kCount)> load_pipelines_;
  Diligent::RefPtr<Diligent::IBuffer> load_buffer_;  // between the load programs and the textures
  Statistics statistics_;
  MadeAhead<bool> first_textures_;
  std::unique_ptr<TextureReplacements> replacements_;
};

}  // namespace velt_renderer
