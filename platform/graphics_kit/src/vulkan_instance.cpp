/*
 * Makes the Vulkan instance and lists its adapters. Create opens the loader, asks for the surface
 * and debug extensions that are offered, and fills a table of entry points that belongs to the
 * instance; enumeration, DescribeAdapter and the destructor call through that table. With
 * validation wanted, a messenger passes warnings and errors on to Report. The define makes volk.h
 * bring its function bodies along, so it has to come before the includes and may stand in only one
 * source file of the program.
 */
#define VOLK_IMPLEMENTATION
#include "vulkan_instance.h"

#include <algorithm>
#include <cstring>

#include "window_surface.h"

namespace Diligent {
namespace {

VKAPI_ATTR VkBool32 VKAPI_CALL OnValidationMessage(VkDebugUtilsMessageSeverityFlagBitsEXT severity,
                                                   VkDebugUtilsMessageTypeFlagsEXT,
                                                   const VkDebugUtilsMessengerCallbackDataEXT* data, void*) {
  // The severity bits grow with the severity, so a comparison will do.
  const bool is_error = severity >= VK_DEBUG_UTILS_MESSAGE_SEVERITY_ERROR_BIT_EXT;
  Report(is_error ? DEBUG_MESSAGE_SEVERITY_ERROR : DEBUG_MESSAGE_SEVERITY_WARNING, "Vulkan validation", nullptr, 0,
         "%s", data->pMessage ? data->pMessage : "");
  // False lets the Vulkan call that caused the message go on.
  return VK_FALSE;
}

// Drops what the loader doesn't offer, as vkCreateInstance fails on an unknown extension. The
// result holds the caller's own pointers, not ones into the local list, which is gone on return.
std::vector<const char*> OfferedExtensions(std::initializer_list<const char*> wanted) {
  uint32_t count = 0;
  vkEnumerateInstanceExtensionProperties(nullptr, &count, nullptr);
  std::vector<VkExtensionProperties> offered(count);
  vkEnumerateInstanceExtensionProperties(nullptr, &count, offered.data());
  std::vector<const char*> found;
  for (const char* name : wanted) {
    const auto is_it = [&](const VkExtensionProperties& extension) {
      return std::strcmp(extension.extensionName, name) == 0;
    };
    if (std::any_of(offered.begin(), offered.end(), is_it)) found.push_back(name);
  }
  return found;
}

}  // namespace

std::shared_ptr<VulkanInstance> VulkanInstance::Create(bool validation) {
  // Runs once for the process, even with several threads; later calls see the same result, a
  // failure included.
  static const VkResult loader = volkInitialize();
  if (loader != VK_SUCCESS) {
    KIT_ERROR("there is no Vulkan loader on this machine");
    return nullptr;
  }
  const std::vector<const char*> extensions =
      OfferedExtensions({VK_KHR_SURFACE_EXTENSION_NAME, kWindowSurfaceExtension, VK_EXT_DEBUG_UTILS_EXTENSION_NAME});
  VkApplicationInfo application{VK_STRUCTURE_TYPE_APPLICATION_INFO};
  application.apiVersion = VK_API_VERSION_1_3;
  VkInstanceCreateInfo info{VK_STRUCTURE_TYPE_INSTANCE_CREATE_INFO};
  info.pApplicationInfo = &application;
  info.enabledExtensionCount = uint32_t(extensions.size());
  info.ppEnabledExtensionNames = extensions.data();
  VkInstance handle = VK_NULL_HANDLE;
  if (const VkResult result = vkCreateInstance(&info, nullptr, &handle); result != VK_SUCCESS) {
    KIT_ERROR("making an instance of Vulkan 1.3 failed: %s", GetResultName(result));
    return nullptr;
  }

  InstanceApi api;
  bool complete = true;
#define KIT_LOAD(name) api.name = reinterpret_cast<PFN_##name>(vkGetInstanceProcAddr(handle, #name));
// Makes two statements: one loads the pointer, the other remembers whether any was null.
#define KIT_LOAD_REQUIRED(name) KIT_LOAD(name) complete &= api.name != nullptr;
  KIT_INSTANCE_FUNCTIONS(KIT_LOAD_REQUIRED)
  KIT_INSTANCE_EXTENSION_FUNCTIONS(KIT_LOAD)
#undef KIT_LOAD_REQUIRED
#undef KIT_LOAD
  std::shared_ptr<VulkanInstance> instance(new VulkanInstance(api, handle));
  // The instance already owns the handle, so returning here destroys it.
  if (!complete) {
    KIT_ERROR("an old Vulkan loader");
    return nullptr;
  }
  // The pointer is null when the debug extension was not offered; validation messages are then
  // left out without an error.
  if (validation && api.vkCreateDebugUtilsMessengerEXT) {
    VkDebugUtilsMessengerCreateInfoEXT messenger{VK_STRUCTURE_TYPE_DEBUG_UTILS_MESSENGER_CREATE_INFO_EXT};
    messenger.messageSeverity =
        VK_DEBUG_UTILS_MESSAGE_SEVERITY_WARNING_BIT_EXT | VK_DEBUG_UTILS_MESSAGE_SEVERITY_ERROR_BIT_EXT;
    messenger.messageType = VK_DEBUG_UTILS_MESSAGE_TYPE_VALIDATION_BIT_EXT;
    messenger.pfnUserCallback = OnValidationMessage;
    api.vkCreateDebugUtilsMessengerEXT(handle, &messenger, nullptr, &instance->m_Messenger);
  }
  return instance;
}

VulkanInstance::~VulkanInstance() {
  // The messenger belongs to the instance and has to go first.
  if (m_Messenger) Api.vkDestroyDebugUtilsMessengerEXT(Handle, m_Messenger, nullptr);
  // May be null when Create gave up on an incomplete table.
  if (Api.vkDestroyInstance) Api.vkDestroyInstance(Handle, nullptr);
}

std::vector<VkPhysicalDevice> VulkanInstance::EnumerateDevices() const {
  uint32_t count = 0;
  if (Api.vkEnumeratePhysicalDevices(Handle, &count, nullptr) != VK_SUCCESS) return {};
  std::vector<VkPhysicalDevice> devices(count);
  // Accepts VK_INCOMPLETE, which is positive: an adapter may have turned up between the two calls.
  // If there are fewer now, the resize drops the unused entries.
  if (Api.vkEnumeratePhysicalDevices(Handle, &count, devices.data()) < 0) return {};
  devices.resize(count);
  return devices;
}

GraphicsAdapterInfo DescribeAdapter(const VulkanInstance& instance, VkPhysicalDevice device) {
  VkPhysicalDeviceProperties properties;
  instance.Api.vkGetPhysicalDeviceProperties(device, &properties);
  GraphicsAdapterInfo info;
  // Equal sizes let the whole array be copied, its terminating zero included.
  static_assert(sizeof info.Description == sizeof properties.deviceName);
  std::memcpy(info.Description, properties.deviceName, sizeof info.Description);
  info.VendorId = properties.vendorID;
  info.DeviceId = properties.deviceID;
  switch (properties.vendorID) {
    case 0x10DE:
      info.Vendor = ADAPTER_VENDOR_NVIDIA;
      break;
    case 0x1002:
    case 0x1022:
      info.Vendor = ADAPTER_VENDOR_AMD;
      break;
    case 0x8086:
      info.Vendor = ADAPTER_VENDOR_INTEL;
      break;
    // Another vendor leaves the field as GraphicsAdapterInfo initialized it.
    default:
      break;
  }
  info.MaxTexture2DDimension = properties.limits.maxImageDimension2D;
  // Vulkan gives a float; the fraction is cut off.
  info.MaxAnisotropy = uint32_t(properties.limits.maxSamplerAnisotropy);
  return info;
}

}  // namespace Diligent
