/*
 * Hands out descriptor sets of one layout and takes them back with the fence value after which
 * they may be written again. Give puts a set at the back of m_Used; Take looks only at the front
 * and makes a new pool through Add when that one is still in use. Initialize has to come first,
 * since Add needs its layout and sizes. Nothing here is locked, so one thread at a time may use a
 * pool.
 */
#include "descriptor_sets.h"

namespace Diligent {

void DescriptorSetPool::Initialize(VkDescriptorSetLayout layout, std::vector<VkDescriptorPoolSize> sizes_per_set,
                                   std::string name) {
  m_Name = std::move(name);
  m_Layout = layout;
  m_SizesPerSet = std::move(sizes_per_set);
}

DescriptorSetPool::~DescriptorSetPool() {
  for (VkDescriptorPool pool : m_Pools) m_Device.Api().vkDestroyDescriptorPool(m_Device.GetVkDevice(), pool, nullptr);
}

VkDescriptorSet DescriptorSetPool::Take() {
  const bool has_free = !m_Used.IsEmpty() && m_Device.Queue().IsDone(m_Used.Front().AfterFence);
  // Add puts its sets at the front, so the front is then a new one even if older sets still wait.
  if (!has_free && !Add(m_NextPoolSets)) return VK_NULL_HANDLE;
  const VkDescriptorSet set = m_Used.Front().Set;
  m_Used.Pop();
  return set;
}

bool DescriptorSetPool::Add(uint32_t count) {
  constexpr uint32_t kMostSets = 1024;
  VulkanDevice& vulkan = m_Device.Vulkan();
  std::vector<VkDescriptorPoolSize> sizes = m_SizesPerSet;
  // The sizes are for one set: 3 descriptors in each and a count of 8 make 24.
  for (VkDescriptorPoolSize& size : sizes) size.descriptorCount *= count;
  VkDescriptorPoolCreateInfo info{VK_STRUCTURE_TYPE_DESCRIPTOR_POOL_CREATE_INFO};
  info.maxSets = count;
  info.poolSizeCount = uint32_t(sizes.size());
  info.pPoolSizes = sizes.data();
  VkDescriptorPool pool = VK_NULL_HANDLE;
  if (!vulkan.Check(vulkan.Api.vkCreateDescriptorPool(vulkan.Handle, &info, nullptr, &pool),
                    "making %u descriptor sets for \"%s\"", count, m_Name.c_str())) {
    return false;
  }
  // Kept before the sets are allocated, so the destructor frees the pool even if that fails.
  m_Pools.push_back(pool);
  const std::vector<VkDescriptorSetLayout> layouts(count, m_Layout);
  std::vector<VkDescriptorSet> sets(count);
  VkDescriptorSetAllocateInfo allocate{VK_STRUCTURE_TYPE_DESCRIPTOR_SET_ALLOCATE_INFO};
  allocate.descriptorPool = pool;
  allocate.descriptorSetCount = count;
  allocate.pSetLayouts = layouts.data();
  if (!vulkan.Check(vulkan.Api.vkAllocateDescriptorSets(vulkan.Handle, &allocate, sets.data()),
                    "making %u descriptor sets for \"%s\"", count, m_Name.c_str())) {
    return false;
  }
  // New sets go to the front: those in use stay in the order in which they come free.
  for (VkDescriptorSet set : sets) {
    vulkan.Name(VK_OBJECT_TYPE_DESCRIPTOR_SET, set, m_Name.c_str());
    m_Used.PushFront({set, 0});
  }
  // Starting from 8, pools double to 16, 32 and so on, up to 1024.
  m_NextPoolSets = std::min(count * 2, kMostSets);
  return true;
}

}  // namespace Diligent
