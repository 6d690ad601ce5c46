#include "graphics_kit/super_resolution.h"

#include "graphics_kit/vulkan.h"

namespace Diligent {
namespace {

std::atomic<SuperResolutionRuntime> installed_runtime = nullptr;

// Without a runtime there is no variant, and whoever asks falls back to what he does himself.
class SuperResolutionFactory final : public ISuperResolutionFactory {
 public:
  std::vector<SuperResolutionInfo> EnumerateVariants() override { return {}; }
  bool GetSourceSettings(const INTERFACE_ID&, uint32_t, uint32_t, uint8_t, uint32_t&, uint32_t&) override {
    return false;
  }
  RefPtr<ISuperResolution> CreateSuperResolution(const SuperResolutionDesc&) override { return nullptr; }
};

}  // namespace

void SetSuperResolutionRuntime(SuperResolutionRuntime runtime) { installed_runtime = runtime; }

RefPtr<ISuperResolutionFactory> CreateSuperResolutionFactory(IRenderDevice* device, bool log_ngx) {
  if (!QueryInterface<IRenderDeviceVk>(device)) return nullptr;
  if (const SuperResolutionRuntime runtime = installed_runtime) return runtime(device, log_ngx);
  return new SuperResolutionFactory;
}

}  // namespace Diligent
