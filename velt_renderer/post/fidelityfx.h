// AMD's FidelityFX runtime, for upscaling and for frame generation: each has a context of its own. On the thread that
// records the renderer's work.
#pragma once

#include <atomic>
#include <chrono>
#include <cstdint>
#include <optional>
#include <string>

#include "fidelityfx/ffx_api.h"
#include "graphics_kit/render_device.h"

namespace velt_renderer {

// One of the runtime's uses.
struct FidelityFxFeature {
  const char* name;         // in the log
  bool configures = false;  // its contexts
  std::atomic<uint32_t> messages{0};
};

void LogFidelityFxMessage(FidelityFxFeature& feature, uint32_t type, const wchar_t* text);  // the first few
// The runtime's messages don't say whose they are.
template <FidelityFxFeature& feature>
void OnFidelityFxMessage(uint32_t type, const wchar_t* text) {
  LogFidelityFxMessage(feature, type, text);
}

// The context lives until it is replaced or the process ends, and the runtime's library as long as the process.
class FidelityFx {
 public:
  explicit FidelityFx(FidelityFxFeature& feature) : feature_(feature) {}

  bool Load(Diligent::IRenderDevice* device);  // false: the log says why
  bool loaded() const { return dispatch_ != nullptr; }

  // Replaces the context. False: the log says why.
  bool CreateContext(Diligent::IDeviceContext* context, ffxApiHeader& desc);
  bool has_context() const { return context_ != nullptr; }
  // The version's name for the first context, to be logged.
  std::optional<std::string> TakeVersion();
  void Configure(const ffxApiHeader& desc);
  // Records work into the context's command buffer. Gives the runtime's error, or 0.
  template <class Desc>
  uint32_t Dispatch(Diligent::IDeviceContext* context, Desc& desc) {
    desc.commandList = CommandBuffer(context);
    return desc.commandList ? Submit(context, desc.header) : kNotVulkan;
  }

 private:
  static constexpr uint32_t kNotVulkan = UINT32_MAX;
  static void* CommandBuffer(Diligent::IDeviceContext* context);
  uint32_t Submit(Diligent::IDeviceContext* context, const ffxApiHeader& desc);

  FidelityFxFeature& feature_;
  Diligent::RefPtr<Diligent::IRenderDevice> device_;
  PfnFfxCreateContext create_context_ = nullptr;
  PfnFfxDestroyContext destroy_context_ = nullptr;
  PfnFfxConfigure configure_ = nullptr;
  PfnFfxQuery query_ = nullptr;
  PfnFfxDispatch dispatch_ = nullptr;
  ffxContext context_ = nullptr;
  bool version_taken_ = false;
};

uint32_t FfxSurfaceFormat(Diligent::TEXTURE_FORMAT format);  // 0: the runtime doesn't take it
// Brings textures into the state in which the runtime expects them, and describes them. Null gives an empty record.
FfxApiResource FfxInput(Diligent::IDeviceContext* context, Diligent::ITexture* texture);
FfxApiResource FfxOutput(Diligent::IDeviceContext* context, Diligent::ITexture* texture);
FfxApiDimensions2D FfxSize(Diligent::ITexture* texture);

// The time from one frame to the next as the runtime takes it.
class FrameInterval {
 public:
  float Next();  // in milliseconds, from 1 to 100
  void Restart() { last_.reset(); }

 private:
  std::optional<std::chrono::steady_clock::time_point> last_;
};

}  // namespace velt_renderer
