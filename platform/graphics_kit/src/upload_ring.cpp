/*
 * Hands out pieces of one mapped buffer as a ring. Allocate moves the head forward,
 * CloseSubmission ties the head to a fence value, and a later Allocate moves the tail up to that
 * head once the fence is done. Head and tail count on without wrapping; Offset masks them into the
 * buffer.
 */
#include "upload_ring.h"

#include <bit>

namespace Diligent {

// The size is rounded up to a power of two, which Offset's mask needs: 100000 becomes 131072.
bool UploadRing::Initialize(uint64_t size, uint32_t page_size) {
  VulkanDevice& vulkan = m_Device.Vulkan();
  // A dynamic offset has 32 bits.
  m_Size = std::bit_ceil(std::clamp<uint64_t>(size, std::max(page_size, 64u << 10), 1ull << 31));
  VkBufferCreateInfo info{VK_STRUCTURE_TYPE_BUFFER_CREATE_INFO};
  info.size = m_Size;
  info.usage = VK_BUFFER_USAGE_UNIFORM_BUFFER_BIT | VK_BUFFER_USAGE_VERTEX_BUFFER_BIT |
               VK_BUFFER_USAGE_INDEX_BUFFER_BIT | VK_BUFFER_USAGE_TRANSFER_SRC_BIT;
  if (!vulkan.Check(vulkan.Api.vkCreateBuffer(vulkan.Handle, &info, nullptr, &m_Handle), "creating the dynamic heap")) {
    return false;
  }
  VkMemoryRequirements requirements;
  vulkan.Api.vkGetBufferMemoryRequirements(vulkan.Handle, m_Handle, &requirements);
  m_Memory = m_Device.Memory().Allocate(requirements, MemoryUse::kUpload, false);
  return m_Memory && vulkan.Check(vulkan.Api.vkBindBufferMemory(vulkan.Handle, m_Handle, m_Memory.Memory, m_Memory.Offset),
                                  "binding the dynamic heap's memory");
}

UploadRing::~UploadRing() {
  if (m_Handle) m_Device.Api().vkDestroyBuffer(m_Device.GetVkDevice(), m_Handle, nullptr);
  m_Device.Memory().Free(m_Memory);
}

bool UploadRing::Allocate(uint64_t size, uint64_t alignment, uint64_t& position) {
  // The alignment must be a power of two. With a size of 65536, a head at 65000 and 1000 bytes
  // aligned to 256, the start is 65024; that would run over the end, so it moves on to 65536,
  // offset 0.
  uint64_t start = (m_Head + alignment - 1) & ~(alignment - 1);
  if (Offset(start) + size > m_Size) start = (start + m_Size) & ~(m_Size - 1);  // no block runs over the end
  while (start + size - m_Tail > m_Size) {
    // With no closed submission left, waiting would free nothing. The head has not moved yet, so a
    // refusal takes no space.
    if (m_Submissions.IsEmpty() || size > m_Size) return false;
    const Submission oldest = m_Submissions.Front();
    if (!m_Device.Queue().IsDone(oldest.FenceValue)) m_Device.Queue().Wait(oldest.FenceValue);
    m_Tail = oldest.Head;
    m_Submissions.Pop();
  }
  m_Head = start + size;
  position = start;
  return true;
}

void UploadRing::CloseSubmission(uint64_t fence_value) {
  const uint64_t known = m_Submissions.IsEmpty() ? m_Tail : m_Submissions.Back().Head;
  // A submission that took nothing adds no entry.
  if (m_Head != known) m_Submissions.Push({fence_value, m_Head});
}

}  // namespace Diligent
