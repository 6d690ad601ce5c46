// A Vulkan layer that gives the programs a graphics card with faults, from the moment on that the test asks for one: by
// making a file in the folder that QUOR_VULKAN_FAULTS names.
//
//   device_lost        every submission finds the device lost
//   late_back_buffers  each of the window's pictures is waited for longer than the renderer waits for its thread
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
PFN_vkGetInstanceProcAddr next_instance_function = nullptr;
PFN_vkGetDeviceProcAddr next_device_function = nullptr;
PFN_vkQueueSubmit2 next_submit = nullptr;
PFN_vkAcquireNextImageKHR next_acquire = nullptr;

bool IsAskedFor(const char* fault) {
  static const char* const folder = std::getenv("QUOR_VULKAN_FAULTS");
  return folder && access((std::filesystem::path(folder) / fault).c_str(), F_OK) == 0;
}

// What the loader hands down to this layer, and moves on for the one below.
template <typename ChainInfo>
ChainInfo* FindLink(const void* chain, VkStructureType type) {
  auto* info = static_cast<ChainInfo*>(const_cast<void*>(chain));
  while (info && !(info->sType == type && info->function == VK_LAYER_LINK_INFO)) {
    info = static_cast<ChainInfo*>(const_cast<void*>(info->pNext));
  }
  return info;
}

VkResult CreateInstance(const VkInstanceCreateInfo* info, const VkAllocationCallbacks* allocator,
                        VkInstance* instance) {
  auto* const link = FindLink<VkLayerInstanceCreateInfo>(info->pNext, VK_STRUCTURE_TYPE_LOADER_INSTANCE_CREATE_INFO);
  next_instance_function = link->u.pLayerInfo->pfnNextGetInstanceProcAddr;
  link->u.pLayerInfo = link->u.pLayerInfo->pNext;
  const auto create = reinterpret_cast<PFN_vkCreateInstance>(next_instance_function(nullptr, "vkCreateInstance"));
  const VkResult result = create(info, allocator, instance);
  newest_instance = *instance;
  return result;
}

VkResult CreateDevice(VkPhysicalDevice physical, const VkDeviceCreateInfo* info, const VkAllocationCallbacks* allocator,
                      VkDevice* device) {
  auto* const link = FindLink<VkLayerDeviceCreateInfo>(info->pNext, VK_STRUCTURE_TYPE_LOADER_DEVICE_CREATE_INFO);
  next_device_function = link->u.pLayerInfo->pfnNextGetDeviceProcAddr;
  link->u.pLayerInfo = link->u.pLayerInfo->pNext;
  const auto create = reinterpret_cast<PFN_vkCreateDevice>(next_instance_function(newest_instance, "vkCreateDevice"));
  const VkResult result = create(physical, info, allocator, device);
  if (result != VK_SUCCESS) return result;
  next_submit = reinterpret_cast<PFN_vkQueueSubmit2>(next_device_function(*device, "vkQueueSubmit2"));
  next_acquire = reinterpret_cast<PFN_vkAcquireNextImageKHR>(next_device_function(*device, "vkAcquireNextImageKHR"));
  return result;
}

VkResult QueueSubmit2(VkQueue queue, uint32_t count, const VkSubmitInfo2* submits, VkFence fence) {
  return IsAskedFor("device_lost") ? VK_ERROR_DEVICE_LOST : next_submit(queue, count, submits, fence);
}

VkResult AcquireNextImage(VkDevice device, VkSwapchainKHR chain, uint64_t timeout, VkSemaphore semaphore, VkFence fence,
                          uint32_t* image) {
  if (IsAskedFor("late_back_buffers")) std::this_thread::sleep_for(kLate);
  return next_acquire(device, chain, timeout, semaphore, fence, image);
}

PFN_vkVoidFunction GetDeviceFunction(VkDevice device, const char* name);
PFN_vkVoidFunction GetInstanceFunction(VkInstance instance, const char* name);

PFN_vkVoidFunction FindOwn(const char* name) {
  static const struct {
    const char* name;
    PFN_vkVoidFunction function;
  } kOwn[] = {{"vkCreateInstance", reinterpret_cast<PFN_vkVoidFunction>(CreateInstance)},
              {"vkCreateDevice", reinterpret_cast<PFN_vkVoidFunction>(CreateDevice)},
              {"vkGetInstanceProcAddr", reinterpret_cast<PFN_vkVoidFunction>(GetInstanceFunction)},
              {"vkGetDeviceProcAddr", reinterpret_cast<PFN_vkVoidFunction>(GetDeviceFunction)},
              {"vkQueueSubmit2", reinterpret_cast<PFN_vkVoidFunction>(QueueSubmit2)},
              {"vkAcquireNextImageKHR", reinterpret_cast<PFN_vkVoidFunction>(AcquireNextImage)}};
  for (const auto& own : kOwn) {
    if (std::strcmp(own.name, name) == 0) return own.function;
  }
  return nullptr;
}

PFN_vkVoidFunction GetDeviceFunction(VkDevice device, const char* name) {
  const PFN_vkVoidFunction own = FindOwn(name);
  return own ? own : next_device_function(device, name);
}

PFN_vkVoidFunction GetInstanceFunction(VkInstance instance, const char* name) {
  const PFN_vkVoidFunction own = FindOwn(name);
  return own ? own : next_instance_function(instance, name);
}

}  // namespace

extern "C" __attribute__((visibility("default"))) VkResult vkNegotiateLoaderLayerInterfaceVersion(
    VkNegotiateLayerInterface* interface) {
  interface->loaderLayerInterfaceVersion = 2;
  interface->pfnGetInstanceProcAddr = GetInstanceFunction;
  interface->pfnGetDeviceProcAddr = GetDeviceFunction;
  interface->pfnGetPhysicalDeviceProcAddr = nullptr;
  return VK_SUCCESS;
}
