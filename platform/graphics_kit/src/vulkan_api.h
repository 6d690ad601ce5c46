// Vulkan's own headers and entry points, taken from the system's Vulkan loader at run time.
#pragma once

#include <volk.h>

#include <optional>

namespace Diligent {

// The entry points of one instance.
struct InstanceApi {
// Each list passes its names to the macro F: here to declare the pointers, in
// VulkanInstance::Create to load them. A name added here is thus declared and loaded alike. These
// are required: Create fails when one of them is null.
#define KIT_INSTANCE_FUNCTIONS(F)             \
  F(vkDestroyInstance)                        \
  F(vkEnumeratePhysicalDevices)               \
  F(vkGetPhysicalDeviceProperties)            \
  F(vkGetPhysicalDeviceProperties2)           \
  F(vkGetPhysicalDeviceFeatures2)             \
  F(vkGetPhysicalDeviceMemoryProperties)      \
  F(vkGetPhysicalDeviceFormatProperties)      \
  F(vkGetPhysicalDeviceImageFormatProperties) \
  F(vkGetPhysicalDeviceQueueFamilyProperties) \
  F(vkEnumerateDeviceExtensionProperties)     \
  F(vkCreateDevice)                           \
  F(vkGetDeviceProcAddr)
// These belong to extensions that the instance may lack. They are loaded without a check, so test
// a pointer for null where its extension is not certain, as SetName does.
#define KIT_INSTANCE_EXTENSION_FUNCTIONS(F)    \
  F(vkDestroySurfaceKHR)                       \
  F(vkGetPhysicalDeviceSurfaceSupportKHR)      \
  F(vkGetPhysicalDeviceSurfaceCapabilitiesKHR) \
  F(vkGetPhysicalDeviceSurfaceFormatsKHR)      \
  F(vkGetPhysicalDeviceSurfacePresentModesKHR) \
  F(vkSetDebugUtilsObjectNameEXT)              \
  F(vkCreateDebugUtilsMessengerEXT)            \
  F(vkDestroyDebugUtilsMessengerEXT)
// KIT_MEMBER(vkCreateDevice) becomes PFN_vkCreateDevice vkCreateDevice = nullptr;
#define KIT_MEMBER(name) PFN_##name name = nullptr;
  KIT_INSTANCE_FUNCTIONS(KIT_MEMBER)
  KIT_INSTANCE_EXTENSION_FUNCTIONS(KIT_MEMBER)
#undef KIT_MEMBER
};

}  // namespace Diligent
