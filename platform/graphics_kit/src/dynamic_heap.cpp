#include "dynamic_heap.h"

#include <bit>

namespace Diligent {

bool DynamicHeap::Initialize(uint64_t size, uint32_t page_size) {
  VulkanDevice& vulkan = m_Device.Vulkan();
  m_PageSize = std::bit_ceil(std::max(page_size, 64u << 10));
  // A dynamic offset has 32 bits.
  const uint64_t count = std::clamp<uint64_t>((size + m_PageSize - 1) / m_PageSize, 2, (1ull << 31) / m_PageSize);
  m_Pages.resize(count);
  m_FramePages.reserve(count);
  for (uint64_t i = count; i-- != 0;) m_FreePages.push_back(uint32_t(i));
  VkBufferCreateInfo info{VK_STRUCTURE_TYPE_BUFFER_CREATE_INFO};
  info.size = Size();
  info.usage = VK_BUFFER_USAGE_UNIFORM_BUFFER_BIT | VK_BUFFER_USAGE_VERTEX_BUFFER_BIT |
               VK_BUFFER_USAGE_INDEX_BUFFER_BIT | VK_BUFFER_USAGE_TRANSFER_SRC_BIT;
  if (!vulkan.Check(vulkan.Api.vkCreateBuffer(vulkan.Handle, &info, nullptr, &m_Handle), "creating the dynamic heap")) {
    return false;
  }
  VkMemoryRequirements requirements;
  vulkan.Api.vkGetBufferMemoryRequirements(vulkan.Handle, m_Handle, &requirements);
  m_Memory = m_Device.Memory().Allocate(requirements, MemoryUse::kUpload, false);
  return m_Memory &&
         vulkan.Check(vulkan.Api.vkBindBufferMemory(vulkan.Handle, m_Handle, m_Memory.Memory, m_Memory.Offset),
                      "binding the dynamic heap's memory");
}

DynamicHeap::~DynamicHeap() {
  if (m_Handle) m_Device.Api().vkDestroyBuffer(m_Device.GetVkDevice(), m_Handle, nullptr);
  m_Device.Memory().Free(m_Memory);
}

void DynamicHeap::FinishFrame(uint64_t fence_value) {
  for (uint32_t page : m_FramePages) m_FinishedPages.Push({page, fence_value});
  m_FramePages.clear();
  m_Next = m_End = 0;
  ++m_Frame;
}

void DynamicHeap::ReclaimPages() {
  for (; !m_FinishedPages.IsEmpty() && m_Device.Queue().IsDone(m_FinishedPages.Front().FenceValue);
       m_FinishedPages.Pop()) {
    const uint32_t page = m_FinishedPages.Front().Page;
    m_Pages[page].IsFree = true;
    m_FreePages.push_back(page);
  }
}

// The first of so many pages that lie behind one another.
std::optional<uint32_t> DynamicHeap::FindFreePages(uint32_t count) {
  if (count == 1) return m_FreePages.empty() ? std::nullopt : std::optional(m_FreePages.back());
  uint32_t run = 0;
  for (uint32_t page = 0; page < m_Pages.size(); ++page) {
    run = m_Pages[page].IsFree ? run + 1 : 0;
    if (run == count) return page + 1 - count;
  }
  return std::nullopt;
}

bool DynamicHeap::AllocateFromNewPages(uint64_t size, uint64_t& offset) {
  if (size > Size()) return false;
  const uint32_t count = uint32_t((size + m_PageSize - 1) / m_PageSize);
  ReclaimPages();
  std::optional<uint32_t> first = FindFreePages(count);
  while (!first) {
    if (m_FinishedPages.IsEmpty()) return false;
    m_Device.Queue().Wait(m_FinishedPages.Front().FenceValue);
    ReclaimPages();
    first = FindFreePages(count);
  }
  for (uint32_t page = *first; page < *first + count; ++page) {
    m_Pages[page] = {m_Frame, false};
    m_FramePages.push_back(page);
  }
  if (count == 1) {
    m_FreePages.pop_back();
  } else {
    std::erase_if(m_FreePages, [&](uint32_t page) { return !m_Pages[page].IsFree; });
  }
  offset = *first * m_PageSize;
  m_Next = offset + size;
  m_End = offset + count * m_PageSize;
  return true;
}

}  // namespace Diligent
