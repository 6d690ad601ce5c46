// Descriptor sets of one layout, used again when the GPU is done with them. Of the context's thread.
#pragma once

#include "device.h"
#include "ring_queue.h"

namespace Diligent {

class DescriptorSetPool {
 public:
  explicit DescriptorSetPool(RenderDeviceVkImpl& device) : m_Device(device) {}
  ~DescriptorSetPool();
  void Initialize(VkDescriptorSetLayout layout, std::vector<VkDescriptorPoolSize> sizes_per_set, std::string name);

  bool Add(uint32_t count);  // false, with a message, when there is no memory
  VkDescriptorSet Take();    // null, with a message, when there is no memory
  // The set may be written again once that fence value is done.
  void Give(VkDescriptorSet set, uint64_t after_fence) { m_Used.Push({set, after_fence}); }

 private:
  struct UsedSet {
    VkDescriptorSet Set = VK_NULL_HANDLE;
    uint64_t AfterFence = 0;
  };
  RenderDeviceVkImpl& m_Device;
  std::string m_Name;
  VkDescriptorSetLayout m_Layout = VK_NULL_HANDLE;
  std::vector<VkDescriptorPoolSize> m_SizesPerSet;
  std::vector<VkDescriptorPool> m_Pools;
  uint32_t m_NextPoolSets = 8;
  RingQueue<UsedSet> m_Used;  // oldest first
};

}  // namespace Diligent
