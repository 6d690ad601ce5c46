#include "graphics_kit/super_resolution.h"

#include "graphics_kit/vulkan.h"

namespace Diligent {
namespace {

// The runtimes that upscale come with a graphics card's driver and its maker's kit; without them there is no variant,
// and whoever asks falls back to what he does himself.
class SuperResolutionFactory final : public ISuperResolutionFactory {
 public:
  std::vector<SuperResolutionInfo> EnumerateVariants() override { return {}; }
  bool GetSourceSettings(const INTERFACE_ID&, uint32_t, uint32_t, uint8_t, uint32_t&, uint32_t&) override {
    return false;
  }
  RefPtr<ISuperResolution> CreateSuperResolution(const SuperResolutionDesc&) override { return nullptr; }
};

}  // namespace

RefPtr<ISuperResolutionFactory> CreateSuperResolutionFactory(IRenderDevice* device, bool) {
  return QueryInterface<IRenderDeviceVk>(device) ? RefPtr<ISuperResolutionFactory>(new SuperResolutionFactory) : nullptr;
}

}  // namespace Diligent
