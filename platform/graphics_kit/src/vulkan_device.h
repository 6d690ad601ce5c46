// The logical Vulkan device: its entry points, its one queue, and what it can do.
#pragma once

#include <mutex>

#include "vulkan_instance.h"

namespace Diligent {

struct DeviceOffer;

class VulkanDevice {
 public:
  // Null, with a message, when the adapter lacks Vulkan 1.3 or a feature that is asked for.
  static std::unique_ptr<VulkanDevice> Create(const EngineVkCreateInfo& info);
  ~VulkanDevice();

  std::shared_ptr<VulkanInstance> Instance;
  VkPhysicalDevice Physical = VK_NULL_HANDLE;
  VkDevice Handle = VK_NULL_HANDLE;
  VolkDeviceTable Api = {};
  VkQueue Queue = VK_NULL_HANDLE;
  uint32_t QueueFamily = 0;
  uint32_t TimestampBits = 0;  // of the queue; 0 without timestamps
  std::mutex QueueMutex;       // guards the queue

  VkPhysicalDeviceProperties Properties = {};
  VkPhysicalDeviceMemoryProperties MemoryProperties = {};
  VkPhysicalDeviceFeatures CoreFeatures = {};  // as enabled
  DeviceFeatures Features;
  DeviceFeaturesVk FeaturesVk;
  bool HasNullDescriptor = false;
  bool HasPipelineLibrary = false;
  bool HasUnusedAttachments = false;  // a pipeline may ignore targets that the render pass has
  bool HasCustomBorderColor = false;
  bool HasSwapChain = false;

  // Whether the operation succeeded. The message tells what failed, in the words of the format, and how. A lost device
  // stays lost: every wait returns, and only the first failure is told.
  [[gnu::format(gnu_printf, 3, 4)]] bool Check(VkResult result, const char* operation, ...);
  bool IsLost() const { return m_Lost.load(std::memory_order_relaxed); }
  void GiveUp() { m_Lost = true; }

  // What validation messages and frame captures call the object.
  template <class Handle>
  void Name(VkObjectType type, Handle handle, const char* name) const {
    SetName(type, reinterpret_cast<uint64_t>(handle), name);
  }

 private:
  bool ChoosePhysicalDevice(uint32_t adapter);
  bool GrantFeatures(const EngineVkCreateInfo& info, const DeviceOffer& offer);
  bool Open(const EngineVkCreateInfo& info, DeviceOffer& offer);
  void SetName(VkObjectType type, uint64_t handle, const char* name) const;

  std::atomic<bool> m_Lost = false;
};

}  // namespace Diligent

namespace VulkanUtilities {

// Owns one Vulkan object; empty when its creation failed.
template <class Handle>
class ObjectWrapper {
 public:
  using Destroy = void(VKAPI_PTR*)(VkDevice, Handle, const VkAllocationCallbacks*);
  ObjectWrapper() = default;
  ObjectWrapper(VkDevice device, Handle handle, Destroy destroy)
      : m_Device(device), m_Handle(handle), m_Destroy(destroy) {}
  ObjectWrapper(ObjectWrapper&& other) noexcept
      : m_Device(other.m_Device), m_Handle(std::exchange(other.m_Handle, Handle{})), m_Destroy(other.m_Destroy) {}
  ObjectWrapper& operator=(ObjectWrapper other) noexcept {
    std::swap(m_Device, other.m_Device);
    std::swap(m_Handle, other.m_Handle);
    std::swap(m_Destroy, other.m_Destroy);
    return *this;
  }
  ~ObjectWrapper() {
    if (m_Handle) m_Destroy(m_Device, m_Handle, nullptr);
  }
  operator Handle() const { return m_Handle; }

 private:
  VkDevice m_Device = VK_NULL_HANDLE;
  Handle m_Handle = VK_NULL_HANDLE;
  Destroy m_Destroy = nullptr;
};

}  // namespace VulkanUtilities
