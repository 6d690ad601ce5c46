/*
 * Lists the Vulkan adapters, makes a device with its immediate context, and makes a swap chain for
 * a window. The device has to come first, since the swap chain takes that device and context back
 * through their interfaces and casts them to the Vulkan classes.
 */
#include "device_context.h"
#include "swap_chain.h"

namespace Diligent {
namespace {

class EngineFactoryVkImpl final : public IEngineFactoryVk {
 public:
  void SetMessageCallback(DebugMessageCallback callback) override { Diligent::SetMessageCallback(callback); }

  std::vector<GraphicsAdapterInfo> EnumerateAdapters(Version min_version) override {
    std::vector<GraphicsAdapterInfo> adapters;
    // Without an instance the list comes back empty, just as when no adapter is new enough.
    const std::shared_ptr<VulkanInstance> instance = VulkanInstance::Create(false);
    if (!instance) return adapters;
    for (VkPhysicalDevice device : instance->EnumerateDevices()) {
      VkPhysicalDeviceProperties properties;
      instance->Api.vkGetPhysicalDeviceProperties(device, &properties);
      // The patch part is 0, so it doesn't matter: for a minimum of 1.3, a device at 1.3.0 stays
      // and one at 1.2.200 goes.
      if (properties.apiVersion < VK_MAKE_API_VERSION(0, min_version.Major, min_version.Minor, 0)) continue;
      adapters.push_back(DescribeAdapter(*instance, device));
    }
    return adapters;
  }

  void CreateDeviceAndContextsVk(const EngineVkCreateInfo& info, RefPtr<IRenderDevice>* device,
                                 RefPtr<IDeviceContext>* immediate_context) override {
    const RefPtr<RenderDeviceVkImpl> made = RenderDeviceVkImpl::Create(info);
    // Both outputs stay untouched on failure, so a caller sees it by pointers that were null
    // before.
    if (!made) return;
    *immediate_context = new DeviceContextVkImpl(*made);
    *device = made;
  }

  RefPtr<ISwapChain> CreateSwapChainVk(IRenderDevice* device, IDeviceContext* immediate_context,
                                       const SwapChainDesc& desc, void* window) override {
    auto* own_device = As<RenderDeviceVkImpl>(device);
    auto* own_context = As<DeviceContextVkImpl>(immediate_context);
    if (!own_device || !own_context) {
      KIT_ERROR("a swap chain needs a device and its context");
      return nullptr;
    }
    return SwapChainVkImpl::Create(*own_context, *own_device, desc, window);
  }
};

}  // namespace

IEngineFactoryVk* GetEngineFactoryVk() {
  static EngineFactoryVkImpl factory;
  return &factory;
}

}  // namespace Diligent
