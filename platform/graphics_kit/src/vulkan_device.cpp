/*
 * Opens a logical device in steps that build on each other: make the instance, pick an adapter and
 * a queue family, ask what the adapter offers, settle the features, then create the device.
 * DeviceOffer holds the answers of the driver; GrantFeatures compares them with the caller's
 * wishes and stores the outcome in the device's members, from which Open fills the structures that
 * Vulkan reads. Open also notes which optional extensions were switched on. Afterwards Check turns
 * the results of Vulkan calls into messages and remembers a lost device.
 */
#include "vulkan_device.h"

#include <algorithm>
#include <cstdarg>
#include <cstdio>
#include <cstring>

namespace Diligent {
namespace {

using CoreFeature = VkBool32 VkPhysicalDeviceFeatures::*;

// Enabled wherever the device has them: modules and formats rely on them. Translated shaders address guest memory
// without a bound: robust access keeps them inside their buffers.
constexpr CoreFeature kWelcomeFeatures[] = {
    &VkPhysicalDeviceFeatures::robustBufferAccess,
    &VkPhysicalDeviceFeatures::fullDrawIndexUint32,
    &VkPhysicalDeviceFeatures::imageCubeArray,
    &VkPhysicalDeviceFeatures::sampleRateShading,
    &VkPhysicalDeviceFeatures::samplerAnisotropy,
    &VkPhysicalDeviceFeatures::shaderClipDistance,
    &VkPhysicalDeviceFeatures::shaderCullDistance,
    &VkPhysicalDeviceFeatures::shaderImageGatherExtended,
    &VkPhysicalDeviceFeatures::shaderStorageImageExtendedFormats,
    &VkPhysicalDeviceFeatures::shaderStorageImageReadWithoutFormat,
    &VkPhysicalDeviceFeatures::shaderStorageImageWriteWithoutFormat,
    &VkPhysicalDeviceFeatures::fragmentStoresAndAtomics,
    &VkPhysicalDeviceFeatures::vertexPipelineStoresAndAtomics,
    &VkPhysicalDeviceFeatures::multiViewport,
    &VkPhysicalDeviceFeatures::shaderInt16,
    &VkPhysicalDeviceFeatures::shaderInt64,
};

// Ties a wish of the caller to the core feature of Vulkan that fulfils it, through pointers to
// members, so that one loop in GrantFeatures can settle them all.
struct NamedFeature {
  const char* Name;
  DEVICE_FEATURE_STATE DeviceFeatures::*Feature;
  CoreFeature Core;
};
// Unlike the welcome features, one of these that is asked for and missing makes the creation fail.
constexpr NamedFeature kNamedFeatures[] = {
    {"wireframe fill", &DeviceFeatures::WireframeFill, &VkPhysicalDeviceFeatures::fillModeNonSolid},
    {"occlusion queries", &DeviceFeatures::OcclusionQueries, &VkPhysicalDeviceFeatures::occlusionQueryPrecise},
    {"depth bias clamp", &DeviceFeatures::DepthBiasClamp, &VkPhysicalDeviceFeatures::depthBiasClamp},
    {"depth clamp", &DeviceFeatures::DepthClamp, &VkPhysicalDeviceFeatures::depthClamp},
    {"BC textures", &DeviceFeatures::TextureCompressionBC, &VkPhysicalDeviceFeatures::textureCompressionBC},
    {"independent blend", &DeviceFeatures::IndependentBlend, &VkPhysicalDeviceFeatures::independentBlend},
};

// Settles one feature. False when it is asked for and not there.
bool Grant(const char* name, DEVICE_FEATURE_STATE wanted, bool supported, DEVICE_FEATURE_STATE& granted) {
  // A wish that is neither enabled nor disabled follows the device: supported gives enabled,
  // unsupported gives disabled, and both count as success.
  granted = wanted != DEVICE_FEATURE_STATE_DISABLED && supported ? DEVICE_FEATURE_STATE_ENABLED
                                                                 : DEVICE_FEATURE_STATE_DISABLED;
  if (wanted != DEVICE_FEATURE_STATE_ENABLED || supported) return true;
  KIT_ERROR("the device has no %s", name);
  return false;
}

// The adapter of that index, else the first discrete one, else the first.
VkPhysicalDevice ChooseAdapter(const VulkanInstance& instance, uint32_t adapter) {
  const std::vector<VkPhysicalDevice> devices = instance.EnumerateDevices();
  // An explicit index that doesn't exist gives null and never falls back to another adapter: with
  // two devices, index 2 fails.
  if (adapter != DEFAULT_ADAPTER_ID) return adapter < devices.size() ? devices[adapter] : VK_NULL_HANDLE;
  for (VkPhysicalDevice device : devices) {
    VkPhysicalDeviceProperties properties;
    instance.Api.vkGetPhysicalDeviceProperties(device, &properties);
    if (properties.deviceType == VK_PHYSICAL_DEVICE_TYPE_DISCRETE_GPU) return device;
  }
  return devices.empty() ? VK_NULL_HANDLE : devices.front();
}

// The extensions of a device that are asked for.
class ExtensionList {
 public:
  // Vulkan is asked twice: first for the count alone, then for the entries.
  ExtensionList(const VulkanInstance& instance, VkPhysicalDevice device) {
    uint32_t count = 0;
    instance.Api.vkEnumerateDeviceExtensionProperties(device, nullptr, &count, nullptr);
    m_Offered.resize(count);
    instance.Api.vkEnumerateDeviceExtensionProperties(device, nullptr, &count, m_Offered.data());
  }
  bool Has(const char* name) const {
    return std::any_of(m_Offered.begin(), m_Offered.end(), [&](const VkExtensionProperties& extension) {
      return std::strcmp(extension.extensionName, name) == 0;
    });
  }
  // False when the device doesn't offer it. A name that is already there is not added again, as
  // the caller may ask for an extension that the kit adds by itself.
  bool Add(const char* name) {
    if (!Has(name)) return false;
    const auto is_it = [&](const char* other) { return std::strcmp(other, name) == 0; };
    if (std::none_of(Names.begin(), Names.end(), is_it)) Names.push_back(name);
    return true;
  }
  // The strings are not copied: they have to live until the device is created.
  std::vector<const char*> Names;

 private:
  std::vector<VkExtensionProperties> m_Offered;
};

// Puts the structure at the front of a pNext chain: after A and then B, the chain runs B, A, null.
// What the structure's pNext held before is lost, so it can be in only one chain at a time.
template <class Structure>
void Chain(void*& chain, Structure& structure) {
  structure.pNext = chain;
  chain = &structure;
}

}  // namespace

// What the chosen device offers of all that the kit looks at.
struct DeviceOffer {
  // A structure of an extension is chained only where the device has the extension. Otherwise it
  // keeps its zeros, and Open reads its features as missing. The chain points at members of this
  // object, so a copy would still point into the first one.
  DeviceOffer(const VulkanInstance& instance, VkPhysicalDevice device) : Extensions(instance, device) {
    void* chain = nullptr;
    Chain(chain, Vulkan11);
    Chain(chain, Vulkan12);
    if (Extensions.Has(VK_EXT_ROBUSTNESS_2_EXTENSION_NAME)) Chain(chain, Robustness);
    if (Extensions.Has(VK_EXT_CUSTOM_BORDER_COLOR_EXTENSION_NAME)) Chain(chain, Border);
    if (Extensions.Has(VK_EXT_DYNAMIC_RENDERING_UNUSED_ATTACHMENTS_EXTENSION_NAME)) Chain(chain, UnusedAttachments);
    VkPhysicalDeviceFeatures2 features{VK_STRUCTURE_TYPE_PHYSICAL_DEVICE_FEATURES_2, chain};
    instance.Api.vkGetPhysicalDeviceFeatures2(device, &features);
    Core = features.features;
  }

  ExtensionList Extensions;
  VkPhysicalDeviceFeatures Core = {};
  VkPhysicalDeviceVulkan11Features Vulkan11{VK_STRUCTURE_TYPE_PHYSICAL_DEVICE_VULKAN_1_1_FEATURES};
  VkPhysicalDeviceVulkan12Features Vulkan12{VK_STRUCTURE_TYPE_PHYSICAL_DEVICE_VULKAN_1_2_FEATURES};
  VkPhysicalDeviceRobustness2FeaturesEXT Robustness{VK_STRUCTURE_TYPE_PHYSICAL_DEVICE_ROBUSTNESS_2_FEATURES_EXT};
  VkPhysicalDeviceCustomBorderColorFeaturesEXT Border{
      VK_STRUCTURE_TYPE_PHYSICAL_DEVICE_CUSTOM_BORDER_COLOR_FEATURES_EXT};
  VkPhysicalDeviceDynamicRenderingUnusedAttachmentsFeaturesEXT UnusedAttachments{
      VK_STRUCTURE_TYPE_PHYSICAL_DEVICE_DYNAMIC_RENDERING_UNUSED_ATTACHMENTS_FEATURES_EXT};
};

// Whatever step fails, the half-made device is destroyed on return; the destructor copes with a
// handle that is still null.
std::unique_ptr<VulkanDevice> VulkanDevice::Create(const EngineVkCreateInfo& info) {
  auto device = std::make_unique<VulkanDevice>();
  device->Instance = VulkanInstance::Create(info.EnableValidation);
  if (!device->Instance || !device->ChoosePhysicalDevice(info.AdapterId)) return nullptr;
  DeviceOffer offer(*device->Instance, device->Physical);
  return device->GrantFeatures(info, offer) && device->Open(info, offer) ? std::move(device) : nullptr;
}

bool VulkanDevice::ChoosePhysicalDevice(uint32_t adapter) {
  const InstanceApi& api = Instance->Api;
  Physical = ChooseAdapter(*Instance, adapter);
  if (!Physical) {
    KIT_ERROR("there is no such Vulkan device (%d)", int(adapter));
    return false;
  }
  VkPhysicalDeviceDriverProperties driver{VK_STRUCTURE_TYPE_PHYSICAL_DEVICE_DRIVER_PROPERTIES};
  // The driver's structure hangs on this one, so a single call fills both.
  VkPhysicalDeviceProperties2 properties{VK_STRUCTURE_TYPE_PHYSICAL_DEVICE_PROPERTIES_2, &driver};
  api.vkGetPhysicalDeviceProperties2(Physical, &properties);
  Properties = properties.properties;
  api.vkGetPhysicalDeviceMemoryProperties(Physical, &MemoryProperties);
  const uint32_t version = Properties.apiVersion;
  KIT_INFO("%s (%04X:%04X), driver %s %s, Vulkan %u.%u.%u", Properties.deviceName, Properties.vendorID,
           Properties.deviceID, driver.driverName, driver.driverInfo, VK_API_VERSION_MAJOR(version),
           VK_API_VERSION_MINOR(version), VK_API_VERSION_PATCH(version));
  // Open relies on this: it switches on features that 1.3 guarantees without asking for them.
  if (version < VK_API_VERSION_1_3) {
    KIT_ERROR("%s lacks Vulkan 1.3", Properties.deviceName);
    return false;
  }

  // The first queue family that draws and computes.
  uint32_t count = 0;
  api.vkGetPhysicalDeviceQueueFamilyProperties(Physical, &count, nullptr);
  std::vector<VkQueueFamilyProperties> families(count);
  api.vkGetPhysicalDeviceQueueFamilyProperties(Physical, &count, families.data());
  const auto family = std::find_if(families.begin(), families.end(), [](const VkQueueFamilyProperties& candidate) {
    constexpr VkQueueFlags kWanted = VK_QUEUE_GRAPHICS_BIT | VK_QUEUE_COMPUTE_BIT;
    // Both bits have to be there; a family that only computes doesn't pass.
    return (candidate.queueFlags & kWanted) == kWanted;
  });
  if (family == families.end()) {
    KIT_ERROR("%s can't draw", Properties.deviceName);
    return false;
  }
  QueueFamily = uint32_t(family - families.begin());
  // Zero means that the queue has no timestamps; GrantFeatures then refuses them.
  TimestampBits = family->timestampValidBits;
  return true;
}

// Settles what is switched on. False when something that is asked for is not there.
bool VulkanDevice::GrantFeatures(const EngineVkCreateInfo& info, const DeviceOffer& offer) {
  bool granted = true;
  for (const NamedFeature& feature : kNamedFeatures) {
    DEVICE_FEATURE_STATE& state = Features.*feature.Feature;
    // Joined with &= and not &&, so that Grant runs for each feature: it has to settle every
    // state, and each missing one gets its message.
    granted &= Grant(feature.Name, info.Features.*feature.Feature, offer.Core.*feature.Core, state);
    CoreFeatures.*feature.Core = state == DEVICE_FEATURE_STATE_ENABLED;
  }
  // Copied from the offer as it is, so these can't fail; code that needs one looks at
  // CoreFeatures.
  for (CoreFeature feature : kWelcomeFeatures) CoreFeatures.*feature = offer.Core.*feature;
  const DeviceFeatures& wanted = info.Features;
  granted &= Grant("timestamps", wanted.TimestampQueries, TimestampBits != 0, Features.TimestampQueries);
  granted &= Grant("timestamps", wanted.DurationQueries, TimestampBits != 0, Features.DurationQueries);
  granted &=
      Grant("16-bit float operations", wanted.ShaderFloat16, offer.Vulkan12.shaderFloat16, Features.ShaderFloat16);
  // This depends on the caller's own thread count and not on the device: with 0 threads, asking
  // for it is an error.
  granted &= Grant("threads for compiling", wanted.AsyncShaderCompilation, info.NumAsyncShaderCompilationThreads != 0,
                   Features.AsyncShaderCompilation);
  // Counts as supported without a look at the offer, since ChoosePhysicalDevice has turned away
  // devices below 1.3.
  granted &= Grant("dynamic rendering", info.FeaturesVk.DynamicRendering, true, FeaturesVk.DynamicRendering);
  return granted;
}

// Changes the offer: names are added to its extension list, and some of its structures move into
// the chain for creation. All that is chained here has to live until vkCreateDevice has returned.
bool VulkanDevice::Open(const EngineVkCreateInfo& info, DeviceOffer& offer) {
  ExtensionList& extensions = offer.Extensions;
  // Not required: without it the device still opens, and HasSwapChain stays false.
  HasSwapChain = extensions.Add(VK_KHR_SWAPCHAIN_EXTENSION_NAME);
  VkPhysicalDeviceVulkan13Features enable13{VK_STRUCTURE_TYPE_PHYSICAL_DEVICE_VULKAN_1_3_FEATURES};
  // Vulkan 1.3 obliges every device to have these, as 1.2 does for the three that are always set
  // below. The ones taken from the offer or from Features are optional: asking for one that is
  // missing would make vkCreateDevice fail.
  enable13.synchronization2 = VK_TRUE;
  enable13.dynamicRendering = FeaturesVk.DynamicRendering == DEVICE_FEATURE_STATE_ENABLED;
  enable13.shaderDemoteToHelperInvocation = VK_TRUE;
  enable13.maintenance4 = VK_TRUE;
  VkPhysicalDeviceVulkan12Features enable12{VK_STRUCTURE_TYPE_PHYSICAL_DEVICE_VULKAN_1_2_FEATURES};
  enable12.timelineSemaphore = VK_TRUE;
  enable12.hostQueryReset = VK_TRUE;
  enable12.imagelessFramebuffer = VK_TRUE;
  enable12.scalarBlockLayout = offer.Vulkan12.scalarBlockLayout;
  enable12.shaderFloat16 = Features.ShaderFloat16 == DEVICE_FEATURE_STATE_ENABLED;
  VkPhysicalDeviceVulkan11Features enable11{VK_STRUCTURE_TYPE_PHYSICAL_DEVICE_VULKAN_1_1_FEATURES};
  enable11.shaderDrawParameters = offer.Vulkan11.shaderDrawParameters;

  // The caller's own extensions, all of them or none: their features belong together.
  void* chain = nullptr;
  const auto offered = [&](const char* name) { return extensions.Has(name); };
  // An empty list passes as well, and the caller's features are then still chained.
  if (std::all_of(info.DeviceExtensionNames.begin(), info.DeviceExtensionNames.end(), offered)) {
    // The caller's chain becomes the tail, with the kit's structures put in front. It must not
    // hold a structure of a type that is added below, as Vulkan allows each type only once in a
    // chain.
    chain = info.DeviceExtensionFeatures;
    for (const char* name : info.DeviceExtensionNames) {
      extensions.Add(name);
      HasPipelineLibrary |= std::strcmp(name, VK_EXT_GRAPHICS_PIPELINE_LIBRARY_EXTENSION_NAME) == 0;
    }
  } else {
    KIT_WARNING("%s lacks a device extension that was asked for: made without them", Properties.deviceName);
  }
  Chain(chain, enable13);
  Chain(chain, enable12);
  Chain(chain, enable11);

  // A fresh structure in place of the offer's, so that only null descriptors are switched on and
  // the other robustness features stay off.
  VkPhysicalDeviceRobustness2FeaturesEXT enable_null{VK_STRUCTURE_TYPE_PHYSICAL_DEVICE_ROBUSTNESS_2_FEATURES_EXT};
  if (offer.Robustness.nullDescriptor && extensions.Add(VK_EXT_ROBUSTNESS_2_EXTENSION_NAME)) {
    enable_null.nullDescriptor = HasNullDescriptor = true;
    Chain(chain, enable_null);
  }
  if (offer.Border.customBorderColors && offer.Border.customBorderColorWithoutFormat &&
      extensions.Add(VK_EXT_CUSTOM_BORDER_COLOR_EXTENSION_NAME)) {
    HasCustomBorderColor = true;
    // The offer's structure now serves as the request: what the device reported as true gets
    // enabled. Chain overwrites its link into the earlier query.
    Chain(chain, offer.Border);
  }
  // Of use only with dynamic rendering, so it is left out when that is off.
  if (enable13.dynamicRendering && offer.UnusedAttachments.dynamicRenderingUnusedAttachments &&
      extensions.Add(VK_EXT_DYNAMIC_RENDERING_UNUSED_ATTACHMENTS_EXTENSION_NAME)) {
    HasUnusedAttachments = true;
    Chain(chain, offer.UnusedAttachments);
  }

  const float priority = 1;
  VkDeviceQueueCreateInfo queue{VK_STRUCTURE_TYPE_DEVICE_QUEUE_CREATE_INFO};
  queue.queueFamilyIndex = QueueFamily;
  queue.queueCount = 1;
  queue.pQueuePriorities = &priority;
  VkDeviceCreateInfo create{VK_STRUCTURE_TYPE_DEVICE_CREATE_INFO, chain};
  create.queueCreateInfoCount = 1;
  create.pQueueCreateInfos = &queue;
  create.enabledExtensionCount = uint32_t(extensions.Names.size());
  create.ppEnabledExtensionNames = extensions.Names.data();
  // Vulkan takes the core features either here or in a VkPhysicalDeviceFeatures2 of the chain, not
  // both, so the caller's chain must not bring one.
  create.pEnabledFeatures = &CoreFeatures;
  if (!Check(Instance->Api.vkCreateDevice(Physical, &create, nullptr, &Handle), "opening %s", Properties.deviceName)) {
    return false;
  }
  // volk loads the device table through this global pointer, and volkInitialize doesn't set it.
  vkGetDeviceProcAddr = Instance->Api.vkGetDeviceProcAddr;  // which fills the table
  volkLoadDeviceTable(&Api, Handle);
  // Index 0, as only one queue was asked for.
  Api.vkGetDeviceQueue(Handle, QueueFamily, 0, &Queue);
  return true;
}

// The body runs before the members go, so the device is destroyed while its instance still exists.
VulkanDevice::~VulkanDevice() {
  if (Handle) Api.vkDestroyDevice(Handle, nullptr);
}

bool VulkanDevice::Check(VkResult result, const char* operation, ...) {
  // Errors are negative in Vulkan. Positive codes such as VK_TIMEOUT or VK_SUBOPTIMAL_KHR count as
  // success, so a caller that cares about them has to look at the result itself.
  if (result >= 0) return true;
  // The exchange gives the old value: the first loss finds false and goes on to the message, later
  // ones find true and stay silent. After GiveUp even the first is silent. Other errors are still
  // reported.
  if (result == VK_ERROR_DEVICE_LOST && m_Lost.exchange(true)) return false;
  char text[1024];
  va_list arguments;
  va_start(arguments, operation);
  // A longer text is cut off at 1023 characters.
  std::vsnprintf(text, sizeof text, operation, arguments);
  va_end(arguments);
  KIT_ERROR("%s failed: %s", text, GetResultName(result));
  return false;
}

void VulkanDevice::SetName(VkObjectType type, uint64_t handle, const char* name) const {
  // The entry point is null where the instance lacks the debug extension; names are then simply
  // dropped.
  if (!Instance->Api.vkSetDebugUtilsObjectNameEXT || handle == 0 || *name == 0) return;
  const VkDebugUtilsObjectNameInfoEXT info{VK_STRUCTURE_TYPE_DEBUG_UTILS_OBJECT_NAME_INFO_EXT, nullptr, type, handle,
                                           name};
  Instance->Api.vkSetDebugUtilsObjectNameEXT(Handle, &info);
}

}  // namespace Diligent
