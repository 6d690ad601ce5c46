#include "vulkan_device.h"

#include <algorithm>
#include <cstring>

namespace Diligent {
namespace {

using CoreFeature = VkBool32 VkPhysicalDeviceFeatures::*;

// Enabled wherever the device has them: modules and formats rely on them.
constexpr CoreFeature kWelcomeFeatures[] = {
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

struct NamedFeature {
  const char* Name;
  DEVICE_FEATURE_STATE DeviceFeatures::*Feature;
  CoreFeature Core;
};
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
  granted = wanted != DEVICE_FEATURE_STATE_DISABLED && supported ? DEVICE_FEATURE_STATE_ENABLED
                                                                 : DEVICE_FEATURE_STATE_DISABLED;
  if (wanted != DEVICE_FEATURE_STATE_ENABLED || supported) return true;
  KIT_ERROR("the device has no %s", name);
  return false;
}

// The adapter of that index, else the first discrete one, else the first.
VkPhysicalDevice ChooseAdapter(const VulkanInstance& instance, uint32_t adapter) {
  const std::vector<VkPhysicalDevice> devices = instance.EnumerateDevices();
  if (adapter != DEFAULT_ADAPTER_ID) return adapter < devices.size() ? devices[adapter] : VK_NULL_HANDLE;
  for (VkPhysicalDevice device : devices) {
    VkPhysicalDeviceProperties properties;
    instance.Api.vkGetPhysicalDeviceProperties(device, &properties);
    if (properties.deviceType == VK_PHYSICAL_DEVICE_TYPE_DISCRETE_GPU) return device;
  }
  return devices.empty() ? VK_NULL_HANDLE : devices.front();
}

// A queue family that draws and computes.
std::optional<uint32_t> FindQueueFamily(const VulkanInstance& instance, VkPhysicalDevice device,
                                        uint32_t& timestamp_bits) {
  uint32_t count = 0;
  instance.Api.vkGetPhysicalDeviceQueueFamilyProperties(device, &count, nullptr);
  std::vector<VkQueueFamilyProperties> families(count);
  instance.Api.vkGetPhysicalDeviceQueueFamilyProperties(device, &count, families.data());
  constexpr VkQueueFlags kWanted = VK_QUEUE_GRAPHICS_BIT | VK_QUEUE_COMPUTE_BIT;
  for (uint32_t i = 0; i < count; ++i) {
    timestamp_bits = families[i].timestampValidBits;
    if ((families[i].queueFlags & kWanted) == kWanted) return i;
  }
  return std::nullopt;
}

// The extensions of a device that are asked for, with the structures that switch their features on.
class Extensions {
 public:
  Extensions(const VulkanInstance& instance, VkPhysicalDevice device) {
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
  bool Add(const char* name) {
    if (!Has(name)) return false;
    const auto is_it = [&](const char* other) { return std::strcmp(other, name) == 0; };
    if (std::none_of(Names.begin(), Names.end(), is_it)) Names.push_back(name);
    return true;
  }
  std::vector<const char*> Names;

 private:
  std::vector<VkExtensionProperties> m_Offered;
};

template <class Structure>
void Chain(void*& chain, Structure& structure) {
  structure.pNext = chain;
  chain = &structure;
}

}  // namespace

std::unique_ptr<VulkanDevice> VulkanDevice::Create(const EngineVkCreateInfo& info) {
  auto device = std::make_unique<VulkanDevice>();
  device->Instance = VulkanInstance::Create(info.EnableValidation);
  if (!device->Instance) return nullptr;
  const VulkanInstance& instance = *device->Instance;
  const VkPhysicalDevice physical = device->Physical = ChooseAdapter(instance, info.AdapterId);
  if (!physical) {
    KIT_ERROR("no such Vulkan device");
    return nullptr;
  }
  instance.Api.vkGetPhysicalDeviceProperties(physical, &device->Properties);
  instance.Api.vkGetPhysicalDeviceMemoryProperties(physical, &device->MemoryProperties);
  if (device->Properties.apiVersion < VK_API_VERSION_1_3) {
    KIT_ERROR("%s lacks Vulkan 1.3", device->Properties.deviceName);
    return nullptr;
  }
  uint32_t timestamp_bits = 0;
  const std::optional<uint32_t> family = FindQueueFamily(instance, physical, timestamp_bits);
  if (!family) {
    KIT_ERROR("%s can't draw", device->Properties.deviceName);
    return nullptr;
  }
  device->QueueFamily = *family;

  // What the device has.
  Extensions extensions(instance, physical);
  device->HasSwapChain = extensions.Add(VK_KHR_SWAPCHAIN_EXTENSION_NAME);
  VkPhysicalDeviceVulkan12Features has12{VK_STRUCTURE_TYPE_PHYSICAL_DEVICE_VULKAN_1_2_FEATURES};
  VkPhysicalDeviceVulkan11Features has11{VK_STRUCTURE_TYPE_PHYSICAL_DEVICE_VULKAN_1_1_FEATURES, &has12};
  VkPhysicalDeviceRobustness2FeaturesEXT robustness{VK_STRUCTURE_TYPE_PHYSICAL_DEVICE_ROBUSTNESS_2_FEATURES_EXT};
  VkPhysicalDeviceCustomBorderColorFeaturesEXT border{
      VK_STRUCTURE_TYPE_PHYSICAL_DEVICE_CUSTOM_BORDER_COLOR_FEATURES_EXT};
  VkPhysicalDeviceDynamicRenderingUnusedAttachmentsFeaturesEXT unused_attachments{
      VK_STRUCTURE_TYPE_PHYSICAL_DEVICE_DYNAMIC_RENDERING_UNUSED_ATTACHMENTS_FEATURES_EXT};
  void* chain = &has11;
  const bool offers_robustness = extensions.Has(VK_EXT_ROBUSTNESS_2_EXTENSION_NAME);
  const bool offers_border = extensions.Has(VK_EXT_CUSTOM_BORDER_COLOR_EXTENSION_NAME);
  const bool offers_unused = extensions.Has(VK_EXT_DYNAMIC_RENDERING_UNUSED_ATTACHMENTS_EXTENSION_NAME);
  if (offers_robustness) Chain(chain, robustness);
  if (offers_border) Chain(chain, border);
  if (offers_unused) Chain(chain, unused_attachments);
  VkPhysicalDeviceFeatures2 has{VK_STRUCTURE_TYPE_PHYSICAL_DEVICE_FEATURES_2, chain};
  instance.Api.vkGetPhysicalDeviceFeatures2(physical, &has);

  // What is switched on.
  bool granted = true;
  for (const NamedFeature& feature : kNamedFeatures) {
    DEVICE_FEATURE_STATE& state = device->Features.*feature.Feature;
    granted &= Grant(feature.Name, info.Features.*feature.Feature, has.features.*feature.Core, state);
    device->CoreFeatures.*feature.Core = state == DEVICE_FEATURE_STATE_ENABLED;
  }
  for (CoreFeature feature : kWelcomeFeatures) device->CoreFeatures.*feature = has.features.*feature;
  const DeviceFeatures& wanted = info.Features;
  DeviceFeatures& features = device->Features;
  granted &= Grant("timestamps", wanted.TimestampQueries, timestamp_bits != 0, features.TimestampQueries);
  granted &= Grant("timestamps", wanted.DurationQueries, timestamp_bits != 0, features.DurationQueries);
  granted &= Grant("16-bit float operations", wanted.ShaderFloat16, has12.shaderFloat16, features.ShaderFloat16);
  granted &= Grant("threads for compiling", wanted.AsyncShaderCompilation, info.NumAsyncShaderCompilationThreads != 0,
                   features.AsyncShaderCompilation);
  granted &= Grant("dynamic rendering", info.FeaturesVk.DynamicRendering, true, device->FeaturesVk.DynamicRendering);
  if (!granted) return nullptr;

  VkPhysicalDeviceVulkan13Features enable13{VK_STRUCTURE_TYPE_PHYSICAL_DEVICE_VULKAN_1_3_FEATURES};
  enable13.synchronization2 = VK_TRUE;
  enable13.dynamicRendering = device->FeaturesVk.DynamicRendering == DEVICE_FEATURE_STATE_ENABLED;
  enable13.shaderDemoteToHelperInvocation = VK_TRUE;
  enable13.maintenance4 = VK_TRUE;
  VkPhysicalDeviceVulkan12Features enable12{VK_STRUCTURE_TYPE_PHYSICAL_DEVICE_VULKAN_1_2_FEATURES, &enable13};
  enable12.timelineSemaphore = VK_TRUE;
  enable12.hostQueryReset = VK_TRUE;
  enable12.imagelessFramebuffer = VK_TRUE;
  enable12.scalarBlockLayout = has12.scalarBlockLayout;
  enable12.shaderFloat16 = features.ShaderFloat16 == DEVICE_FEATURE_STATE_ENABLED;
  VkPhysicalDeviceVulkan11Features enable11{VK_STRUCTURE_TYPE_PHYSICAL_DEVICE_VULKAN_1_1_FEATURES, &enable12};
  enable11.shaderDrawParameters = has11.shaderDrawParameters;
  chain = &enable11;

  VkPhysicalDeviceRobustness2FeaturesEXT enable_null{VK_STRUCTURE_TYPE_PHYSICAL_DEVICE_ROBUSTNESS_2_FEATURES_EXT};
  if (robustness.nullDescriptor && extensions.Add(VK_EXT_ROBUSTNESS_2_EXTENSION_NAME)) {
    enable_null.nullDescriptor = device->HasNullDescriptor = true;
    Chain(chain, enable_null);
  }
  if (border.customBorderColors && border.customBorderColorWithoutFormat &&
      extensions.Add(VK_EXT_CUSTOM_BORDER_COLOR_EXTENSION_NAME)) {
    device->HasCustomBorderColor = true;
    Chain(chain, border);
  }
  if (enable13.dynamicRendering && unused_attachments.dynamicRenderingUnusedAttachments &&
      extensions.Add(VK_EXT_DYNAMIC_RENDERING_UNUSED_ATTACHMENTS_EXTENSION_NAME)) {
    device->HasUnusedAttachments = true;
    Chain(chain, unused_attachments);
  }

  // The caller's own extensions, all of them or none: their features belong together.
  const auto offered = [&](const char* name) { return extensions.Has(name); };
  if (std::all_of(info.DeviceExtensionNames.begin(), info.DeviceExtensionNames.end(), offered)) {
    for (const char* name : info.DeviceExtensionNames) extensions.Add(name);
    if (info.DeviceExtensionFeatures) {
      auto* last = static_cast<VkBaseOutStructure*>(chain);
      while (last->pNext) last = last->pNext;
      last->pNext = static_cast<VkBaseOutStructure*>(info.DeviceExtensionFeatures);
    }
    for (const char* name : info.DeviceExtensionNames) {
      device->HasPipelineLibrary |= std::strcmp(name, VK_EXT_GRAPHICS_PIPELINE_LIBRARY_EXTENSION_NAME) == 0;
    }
  } else {
    KIT_WARNING("%s lacks a device extension that was asked for: made without them", device->Properties.deviceName);
  }

  const float priority = 1;
  VkDeviceQueueCreateInfo queue{VK_STRUCTURE_TYPE_DEVICE_QUEUE_CREATE_INFO};
  queue.queueFamilyIndex = *family;
  queue.queueCount = 1;
  queue.pQueuePriorities = &priority;
  VkDeviceCreateInfo create{VK_STRUCTURE_TYPE_DEVICE_CREATE_INFO, chain};
  create.queueCreateInfoCount = 1;
  create.pQueueCreateInfos = &queue;
  create.enabledExtensionCount = uint32_t(extensions.Names.size());
  create.ppEnabledExtensionNames = extensions.Names.data();
  create.pEnabledFeatures = &device->CoreFeatures;
  if (const VkResult result = instance.Api.vkCreateDevice(physical, &create, nullptr, &device->Handle);
      result != VK_SUCCESS) {
    KIT_ERROR("%s could not be opened (%d)", device->Properties.deviceName, result);
    return nullptr;
  }
  vkGetDeviceProcAddr = instance.Api.vkGetDeviceProcAddr;  // which fills the table
  volkLoadDeviceTable(&device->Api, device->Handle);
  device->Api.vkGetDeviceQueue(device->Handle, *family, 0, &device->Queue);
  return device;
}

VulkanDevice::~VulkanDevice() {
  if (Handle) Api.vkDestroyDevice(Handle, nullptr);
}

bool VulkanDevice::Check(VkResult result, const char* operation) {
  if (result >= 0) return true;
  if (result == VK_ERROR_DEVICE_LOST && m_Lost.exchange(true)) return false;
  KIT_ERROR("%s failed (%d)%s", operation, result, result == VK_ERROR_DEVICE_LOST ? ": the device is lost" : "");
  return false;
}

}  // namespace Diligent
