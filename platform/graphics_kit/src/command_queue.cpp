/*
 * Submits command buffers to the Vulkan queue and follows the GPU through one timeline semaphore.
 * Each submission signals the next number, and work is done once the semaphore has reached its
 * number. The last number seen is cached, so many questions need no call to Vulkan. Initialize
 * must succeed before the rest is used. On a lost device all work counts as done, so nobody waits
 * for a signal that can't come.
 */
#include "command_queue.h"

namespace Diligent {

VkSemaphore CreateTimelineSemaphore(VulkanDevice& device, const char* name) {
  // Chained into the creation below; without it Vulkan would make a binary semaphore, which has no
  // counter. The counter starts at 0.
  VkSemaphoreTypeCreateInfo type{VK_STRUCTURE_TYPE_SEMAPHORE_TYPE_CREATE_INFO};
  type.semaphoreType = VK_SEMAPHORE_TYPE_TIMELINE;
  const VkSemaphoreCreateInfo info{VK_STRUCTURE_TYPE_SEMAPHORE_CREATE_INFO, &type, 0};
  VkSemaphore semaphore = VK_NULL_HANDLE;
  if (device.Check(device.Api.vkCreateSemaphore(device.Handle, &info, nullptr, &semaphore), "creating fence \"%s\"",
                   name)) {
    device.Name(VK_OBJECT_TYPE_SEMAPHORE, semaphore, name);
  }
  return semaphore;
}

bool WaitForSemaphore(VulkanDevice& device, VkSemaphore semaphore, uint64_t value) {
  // In steps: another thread may learn that the device is lost while this one waits for a signal never sent.
  constexpr uint64_t kStep = 100'000'000;
  VkSemaphoreWaitInfo info{VK_STRUCTURE_TYPE_SEMAPHORE_WAIT_INFO};
  info.semaphoreCount = 1;
  info.pSemaphores = &semaphore;
  info.pValues = &value;
  // A timeout isn't a failure and leads to another round: a signal after 250 ms takes three calls
  // of 100 ms at most. False means that the value was not seen to be reached.
  while (!device.IsLost()) {
    const VkResult result = device.Api.vkWaitSemaphores(device.Handle, &info, kStep);
    if (result == VK_SUCCESS) return true;
    if (!device.Check(result, "waiting for the GPU")) return false;
  }
  return false;
}

bool CommandQueue::Initialize() {
  m_Timeline = CreateTimelineSemaphore(m_Device, "submissions");
  if (!m_Timeline) m_Device.GiveUp();  // there is nothing to wait for, and nothing to ask how far the GPU is
  return m_Timeline != VK_NULL_HANDLE;
}

CommandQueue::~CommandQueue() {
  if (m_Timeline) m_Device.Api.vkDestroySemaphore(m_Device.Handle, m_Timeline, nullptr);
}

// When the device is lost or the query fails, the last number seen is returned.
uint64_t CommandQueue::GetCompletedFenceValue() {
  uint64_t value = 0;
  if (!m_Device.IsLost() && m_Device.Check(m_Device.Api.vkGetSemaphoreCounterValue(m_Device.Handle, m_Timeline, &value),
                                           "asking how far the GPU is")) {
    m_CompletedValue.store(value, std::memory_order_release);
  }
  return m_CompletedValue.load(std::memory_order_acquire);
}

bool CommandQueue::IsDone(uint64_t value) {
  if (value <= m_CompletedValue.load(std::memory_order_acquire) || m_Device.IsLost()) return true;
  // A number not yet submitted can't be done, so Vulkan isn't asked. With 7 cached and 10 next, 5
  // is done at once, 8 needs a query and 10 is not done.
  return value < GetNextFenceValue() && value <= GetCompletedFenceValue();
}

void CommandQueue::Wait(uint64_t value) {
  if (!IsDone(value)) WaitForSemaphore(m_Device, m_Timeline, value);
  // The wait itself stores nothing; this refreshes the cache for later calls of IsDone.
  GetCompletedFenceValue();
}

// The two member vectors are filled outside the lock, so two threads must not submit at once. The
// mutex guards the queue itself, which Vulkan lets one thread use at a time.
void CommandQueue::Submit(std::span<const VkCommandBuffer> commands, std::span<const VkSemaphoreSubmitInfo> waits,
                          std::span<const VkSemaphoreSubmitInfo> signals) {
  const uint64_t value = GetNextFenceValue();
  m_Signals.assign(signals.begin(), signals.end());
  VkSemaphoreSubmitInfo& timeline = m_Signals.emplace_back();
  timeline = {VK_STRUCTURE_TYPE_SEMAPHORE_SUBMIT_INFO};
  timeline.semaphore = m_Timeline;
  timeline.value = value;
  // All commands: an earlier stage could signal the number while the GPU still uses what the work
  // refers to.
  timeline.stageMask = VK_PIPELINE_STAGE_2_ALL_COMMANDS_BIT;

  m_Buffers.clear();
  for (VkCommandBuffer buffer : commands) {
    m_Buffers.push_back({VK_STRUCTURE_TYPE_COMMAND_BUFFER_SUBMIT_INFO, nullptr, buffer, 0});
  }
  VkSubmitInfo2 submit{VK_STRUCTURE_TYPE_SUBMIT_INFO_2};
  submit.waitSemaphoreInfoCount = uint32_t(waits.size());
  submit.pWaitSemaphoreInfos = waits.data();
  submit.commandBufferInfoCount = uint32_t(m_Buffers.size());
  submit.pCommandBufferInfos = m_Buffers.data();
  submit.signalSemaphoreInfoCount = uint32_t(m_Signals.size());
  submit.pSignalSemaphoreInfos = m_Signals.data();
  if (!m_Device.IsLost()) {
    std::lock_guard lock(m_Device.QueueMutex);
    const VkResult result = m_Device.Api.vkQueueSubmit2(m_Device.Queue, 1, &submit, VK_NULL_HANDLE);
    // Whatever the reason: the work is gone, its value will never be signalled, and textures aren't in the states that
    // they are thought to be in.
    if (!m_Device.Check(result, "submitting work %llu", (unsigned long long)value)) m_Device.GiveUp();
  }
  // Moves on even when nothing was submitted, so no number is used twice. Stored last, so that
  // IsDone asks about a number only after its submission was tried.
  m_NextValue.store(value + 1, std::memory_order_release);
}

}  // namespace Diligent
