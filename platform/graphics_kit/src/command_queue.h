// The device's queue. Every submission raises its timeline by one: a fence value tells when work is done.
#pragma once

#include <span>

#include "vulkan_device.h"

namespace Diligent {

class CommandQueue final : public ICommandQueue {
 public:
  explicit CommandQueue(VulkanDevice& device) : m_Device(device) {}
  ~CommandQueue();
  bool Initialize();

  // The value that the next submission signals: what is recorded now is done when it completes.
  uint64_t GetNextFenceValue() const override { return m_NextValue.load(std::memory_order_acquire); }
  uint64_t GetCompletedFenceValue() override;
  // Whether work of that value is over, done or lost with the device.
  bool IsDone(uint64_t value);
  // Blocks until the value completes or the device is lost.
  void Wait(uint64_t value);
  void WaitForSubmitted() { Wait(GetNextFenceValue() - 1); }

  void Submit(std::span<const VkCommandBuffer> commands, std::span<const VkSemaphoreSubmitInfo> waits,
              std::span<const VkSemaphoreSubmitInfo> signals);

 private:
  VulkanDevice& m_Device;
  VkSemaphore m_Timeline = VK_NULL_HANDLE;
  std::atomic<uint64_t> m_NextValue = 1;
  std::atomic<uint64_t> m_CompletedValue = 0;
  std::vector<VkSemaphoreSubmitInfo> m_Signals;  // these two are kept for their memory
  std::vector<VkCommandBufferSubmitInfo> m_Buffers;
};

VkSemaphore CreateTimelineSemaphore(VulkanDevice& device, const char* name);
// Blocks until the semaphore reaches the value. False when the device was lost.
bool WaitForSemaphore(VulkanDevice& device, VkSemaphore semaphore, uint64_t value);

}  // namespace Diligent
