// A Vulkan layer that gives the programs a graphics card with faults, from the moment on that the test asks for one: by
// making a file in the folder that QUOR_VULKAN_FAULTS names.
//
//   device_lost        every submission finds the device lost
//   late_back_buffers  each of the window's pictures is waited for longer than the renderer waits for its thread
//
// It also tells what it was lost with (VK_EXT_device_fault), which the driver below can't.
#include <unistd.h>

#include <chrono>
#include <cstdlib>
#include <cstring>
#include <filesystem>
#include <thread>

#define VK_NO_PROTOTYPES
#include <vulkan/vk_layer.h>

namespace {

constexpr auto kLate = std::chrono::seconds(2);

// The functions of the one driver below this layer, as its newest instance and device have them.
VkInstance newest_instance = VK_NULL_HANDLE;
// CreateInstance sets this one, next_extensions and next_features; CreateDevice sets the others. A
// later instance or device overwrites them.
PFN_vkGetInstanceProcAddr next_instance_function = nullptr;
PFN_vkGetDeviceProcAddr next_device_function = nullptr;
PFN_vkEnumerateDeviceExtensionProperties next_extensions = nullptr;
PFN_vkGetPhysicalDeviceFeatures2 next_features = nullptr;
PFN_vkQueueSubmit2 next_submit = nullptr;
PFN_vkAcquireNextImageKHR next_acquire = nullptr;

// The folder is read from the environment once, at the first call, but the file is looked for at
// every call. So a fault begins with the next call after its file appears and ends when the file
// goes. Without the variable there are no faults.
bool IsAskedFor(const char* fault) {
  static const char* const folder = std::getenv("QUOR_VULKAN_FAULTS");
  return folder && access((std::filesystem::path(folder) / fault).c_str(), F_OK) == 0;
}

// What the loader hands down to this layer, and moves on for the one below.
template <typename ChainInfo>
ChainInfo* FindLink(const void* chain, VkStructureType type) {
  auto* info = static_cast<ChainInfo*>(const_cast<void*>(chain));
  // The chain can hold several structures of this type; only the one whose function is
  // VK_LAYER_LINK_INFO carries the next layer's functions.
  while (info && !(info->sType == type && info->function == VK_LAYER_LINK_INFO)) {
    info = static_cast<ChainInfo*>(const_cast<void*>(info->pNext));
  }
  return info;
}

VkResult CreateInstance(const VkInstanceCreateInfo* info, const VkAllocationCallbacks* allocator,
                        VkInstance* instance) {
  auto* const link = FindLink<VkLayerInstanceCreateInfo>(info->pNext, VK_STRUCTURE_TYPE_LOADER_INSTANCE_CREATE_INFO);
  next_instance_function = link->u.pLayerInfo->pfnNextGetInstanceProcAddr;
  // This has to happen before the call below: the next layer looks into the same structure and
  // would otherwise find the link that was meant for this one.
  link->u.pLayerInfo = link->u.pLayerInfo->pNext;
  // vkCreateInstance is asked for without an instance, as there is none yet.
  const auto create = reinterpret_cast<PFN_vkCreateInstance>(next_instance_function(nullptr, "vkCreateInstance"));
  const VkResult result = create(info, allocator, instance);
  if (result != VK_SUCCESS) return result;
  newest_instance = *instance;
  // Asked for later, the loader would give this layer's own.
  next_extensions = reinterpret_cast<PFN_vkEnumerateDeviceExtensionProperties>(
      next_instance_function(*instance, "vkEnumerateDeviceExtensionProperties"));
  next_features = reinterpret_cast<PFN_vkGetPhysicalDeviceFeatures2>(
      next_instance_function(*instance, "vkGetPhysicalDeviceFeatures2"));
  return result;
}

VkResult CreateDevice(VkPhysicalDevice physical, const VkDeviceCreateInfo* info, const VkAllocationCallbacks* allocator,
                      VkDevice* device) {
  auto* const link = FindLink<VkLayerDeviceCreateInfo>(info->pNext, VK_STRUCTURE_TYPE_LOADER_DEVICE_CREATE_INFO);
  next_device_function = link->u.pLayerInfo->pfnNextGetDeviceProcAddr;
  link->u.pLayerInfo = link->u.pLayerInfo->pNext;
  // The function comes from the instance made last, so the physical device has to belong to that
  // one.
  const auto create = reinterpret_cast<PFN_vkCreateDevice>(next_instance_function(newest_instance, "vkCreateDevice"));
  const VkResult result = create(physical, info, allocator, device);
  if (result != VK_SUCCESS) return result;
  next_submit = reinterpret_cast<PFN_vkQueueSubmit2>(next_device_function(*device, "vkQueueSubmit2"));
  next_acquire = reinterpret_cast<PFN_vkAcquireNextImageKHR>(next_device_function(*device, "vkAcquireNextImageKHR"));
  return result;
}

// Vulkan asks twice: without an array for the count, then with one to fill. With 100 extensions
// below, the first call gives 101. The second offers the driver 100 places, puts this layer's into
// extensions[100] and gives 101 again. When the array is too small, the driver's VK_INCOMPLETE is
// passed on, and this layer's extension still takes the place behind those that were written.
VkResult ListDeviceExtensions(VkPhysicalDevice physical, const char* layer, uint32_t* count,
                              VkExtensionProperties* extensions) {
  static constexpr VkExtensionProperties kOwn = {VK_EXT_DEVICE_FAULT_EXTENSION_NAME, VK_EXT_DEVICE_FAULT_SPEC_VERSION};
  if (extensions) --*count;  // the last place is for this layer's
  const VkResult result = next_extensions(physical, layer, count, extensions);
  if (extensions) extensions[*count] = kOwn;
  ++*count;
  return result;
}

void GetFeatures2(VkPhysicalDevice physical, VkPhysicalDeviceFeatures2* features) {
  // The driver fills in the chain first, so that nothing overwrites the VK_TRUE set below.
  next_features(physical, features);
  for (auto* each = static_cast<VkBaseOutStructure*>(features->pNext); each; each = each->pNext) {
    if (each->sType != VK_STRUCTURE_TYPE_PHYSICAL_DEVICE_FAULT_FEATURES_EXT) continue;
    reinterpret_cast<VkPhysicalDeviceFaultFeaturesEXT*>(each)->deviceFault = VK_TRUE;
  }
}

// Called without info it only gives the counts. With info it fills two addresses and one vendor
// entry, whatever counts came in, so the caller's arrays need room for that many.
VkResult GetDeviceFaultInfo(VkDevice, VkDeviceFaultCountsEXT* counts, VkDeviceFaultInfoEXT* info) {
  counts->addressInfoCount = 2;
  counts->vendorInfoCount = 1;
  if (!info) return VK_SUCCESS;
  std::strcpy(info->description, "a fault of the tests");
  info->pAddressInfos[0] = {VK_DEVICE_FAULT_ADDRESS_TYPE_WRITE_INVALID_EXT, 0x123456000, 0x1000};
  // 9 is none of the address types that Vulkan defines, so whoever prints the report must cope
  // with an unknown one.
  info->pAddressInfos[1] = {VkDeviceFaultAddressTypeEXT(9), 0x10, 1};
  info->pVendorInfos[0] = {"page table", 0xAB, 0xCD};
  return VK_SUCCESS;
}

// A submission that is refused doesn't reach the driver: its fence and semaphores are never
// signalled by it.
VkResult QueueSubmit2(VkQueue queue, uint32_t count, const VkSubmitInfo2* submits, VkFence fence) {
  return IsAskedFor("device_lost") ? VK_ERROR_DEVICE_LOST : next_submit(queue, count, submits, fence);
}

VkResult AcquireNextImage(VkDevice device, VkSwapchainKHR chain, uint64_t timeout, VkSemaphore semaphore, VkFence fence,
                          uint32_t* image) {
  // The sleep comes on top of the caller's timeout, which the driver only starts to count
  // afterwards. The picture itself arrives as usual.
  if (IsAskedFor("late_back_buffers")) std::this_thread::sleep_for(kLate);
  return next_acquire(device, chain, timeout, semaphore, fence, image);
}

// Declared ahead because the table in FindOwn names these two, and they call FindOwn.
PFN_vkVoidFunction GetDeviceFunction(VkDevice device, const char* name);
PFN_vkVoidFunction GetInstanceFunction(VkInstance instance, const char* name);

// Gives this layer's function of that name, or null when the name has to be asked for below. A
// function added to this layer takes effect only with an entry here.
PFN_vkVoidFunction FindOwn(const char* name) {
  static const struct {
    const char* name;
    PFN_vkVoidFunction function;
  } kOwn[] = {{"vkCreateInstance", reinterpret_cast<PFN_vkVoidFunction>(CreateInstance)},
              {"vkCreateDevice", reinterpret_cast<PFN_vkVoidFunction>(CreateDevice)},
              {"vkGetInstanceProcAddr", reinterpret_cast<PFN_vkVoidFunction>(GetInstanceFunction)},
              {"vkGetDeviceProcAddr", reinterpret_cast<PFN_vkVoidFunction>(GetDeviceFunction)},
              {"vkEnumerateDeviceExtensionProperties", reinterpret_cast<PFN_vkVoidFunction>(ListDeviceExtensions)},
              {"vkGetPhysicalDeviceFeatures2", reinterpret_cast<PFN_vkVoidFunction>(GetFeatures2)},
              {"vkGetDeviceFaultInfoEXT", reinterpret_cast<PFN_vkVoidFunction>(GetDeviceFaultInfo)},
              {"vkQueueSubmit2", reinterpret_cast<PFN_vkVoidFunction>(QueueSubmit2)},
              {"vkAcquireNextImageKHR", reinterpret_cast<PFN_vkVoidFunction>(AcquireNextImage)}};
  for (const auto& own : kOwn) {
    if (std::strcmp(own.name, name) == 0) return own.function;
  }
  return nullptr;
}

// Own functions come first, or the program would get the driver's and pass this layer by.
PFN_vkVoidFunction GetDeviceFunction(VkDevice device, const char* name) {
  const PFN_vkVoidFunction own = FindOwn(name);
  return own ? own : next_device_function(device, name);
}

// Since the own names come first, vkCreateInstance can be had while next_instance_function is
// still null.
PFN_vkVoidFunction GetInstanceFunction(VkInstance instance, const char* name) {
  const PFN_vkVoidFunction own = FindOwn(name);
  return own ? own : next_instance_function(instance, name);
}

}  // namespace

// The loader finds this function by its name in the library, hence the C linkage and the
// visibility; the rest is reached through the pointers set here.
extern "C" __attribute__((visibility("default"))) VkResult vkNegotiateLoaderLayerInterfaceVersion(
    VkNegotiateLayerInterface* interface) {
  // Version 2 is the interface in which the loader takes the layer's functions from this
  // structure.
  interface->loaderLayerInterfaceVersion = 2;
  interface->pfnGetInstanceProcAddr = GetInstanceFunction;
  interface->pfnGetDeviceProcAddr = GetDeviceFunction;
  // Null says that the layer has no functions for physical devices that the loader doesn't know
  // itself.
  interface->pfnGetPhysicalDeviceProcAddr = nullptr;
  return VK_SUCCESS;
}
