// What the draw path has set on the device context: only what differs is set again.
#pragma once

#include <array>
#include <cstdint>
#include <optional>

#include "graphics_kit/device_context.h"
#include "velt_renderer/device/record_queue.h"
#include "velt_renderer/device/words.h"
#include "velt_renderer/pipelines/pipeline_cache.h"

namespace velt_renderer {

class ContextState {
 public:
  struct Targets {
    std::array<Diligent::ITextureView*, PipelineKey::kMaxTargets> colors{};
    uint64_t color_count = 0;  // as wide as its neighbours: targets are compared by their bits
    Diligent::ITextureView* depth = nullptr;
  };

  struct Primitives {
    Diligent::IBuffer* indices = nullptr;  // null: as the vertices lie in memory
    uint64_t offset = 0;
    Diligent::VALUE_TYPE index_type = Diligent::VT_UINT16;
    uint32_t count = 0;
  };

  explicit ContextState(RecordQueue& queue) : queue_(queue) {}

  void Forget();  // somebody else has used the context
  void ForgetBindings() { binding_ = nullptr; }

  // The data is taken before the call returns. Sizes are whole words.
  [[gnu::always_inline]] void WriteBuffer(Diligent::IBuffer* buffer, const void* data, uint32_t size) {
    WriteBuffer(buffer, size, [=](void* target) { CopyWords(target, data, size / sizeof(uint32_t)); });
  }
  // `write(target)` puts it into its place, which may be the GPU's own memory. Inlined, since a call would take `write`
  // through memory, and wait for it.
  template <typename Write>
  [[gnu::always_inline]] void WriteBuffer(Diligent::IBuffer* buffer, uint32_t size, Write write) {
    if (!queue_.IsRecording()) {
      return queue_.Call([&](Diligent::IDeviceContext* context) { Fill(context, buffer, write); });
    }
    void* const data = queue_.Allocate(size, 16);
    write(data);
    queue_.Call([=](Diligent::IDeviceContext* context) {
      Fill(context, buffer, [=](void* target) { CopyWords(target, data, size / sizeof(uint32_t)); });
    });
  }
  void SetTargets(const Targets& targets);
  void SetPipeline(Diligent::IPipelineState* pipeline);
  // After the pipeline. True when it is another binding than the last one, or a `rewritten` one.
  bool CommitBindings(PipelineCache::BindingSet& set, bool rewritten);
  void SetViewport(const Diligent::Viewport& viewport);
  void SetScissor(const Diligent::Rect& scissor);
  void SetStencilReference(uint8_t reference);
  void SetBlendFactors(const std::array<float, 4>& factors);
  void Draw(const Primitives& primitives);

 private:
  template <typename Write>
  static void Fill(Diligent::IDeviceContext* context, Diligent::IBuffer* buffer, const Write& write) {
    void* const target = context->MapBuffer(buffer, Diligent::MAP_WRITE, Diligent::MAP_FLAG_DISCARD);
    if (!target) return;
    write(target);
    context->UnmapBuffer(buffer, Diligent::MAP_WRITE);
  }

  RecordQueue& queue_;
  std::optional<Targets> targets_;
  std::optional<Diligent::Viewport> viewport_;
  std::optional<Diligent::Rect> scissor_;
  std::optional<uint8_t> stencil_reference_;
  std::optional<std::array<float, 4>> blend_factors_;
  const Diligent::IPipelineState* pipeline_ = nullptr;
  const PipelineCache::BindingSet* binding_ = nullptr;
};

}  // namespace velt_renderer
