#include "gpu_memory.h"

#include <algorithm>

namespace Diligent {

namespace {
constexpr VkDeviceSize kPageSize = 64 << 20;
constexpr VkDeviceSize kLargestShared = kPageSize / 4;  // larger blocks get a page of their own

constexpr VkDeviceSize AlignUp(VkDeviceSize value, VkDeviceSize alignment) {
  return (value + alignment - 1) / alignment * alignment;
}
}  // namespace

struct MemoryPage {
  VkDeviceMemory Memory = VK_NULL_HANDLE;
  uint32_t Type = 0;
  bool IsImage = false;  // buffers and images keep apart, as their neighbourhood has rules of its own
  bool IsHostVisible = false;
  VkDeviceSize Size = 0;
  VkDeviceSize Used = 0;
  uint8_t* Mapped = nullptr;
  std::map<VkDeviceSize, VkDeviceSize> Free;  // offset and size, never touching one another

  // The smallest gap that holds the block.
  bool Take(const VkMemoryRequirements& need, VkDeviceSize& offset) {
    auto best = Free.end();
    for (auto gap = Free.begin(); gap != Free.end(); ++gap) {
      const VkDeviceSize start = AlignUp(gap->first, need.alignment);
      if (start + need.size > gap->first + gap->second) continue;
      if (best == Free.end() || gap->second < best->second) best = gap;
    }
    if (best == Free.end()) return false;
    const auto [gap_start, gap_size] = *best;
    offset = AlignUp(gap_start, need.alignment);
    Free.erase(best);
    if (offset > gap_start) Free[gap_start] = offset - gap_start;
    const VkDeviceSize end = offset + need.size;
    if (end < gap_start + gap_size) Free[end] = gap_start + gap_size - end;
    Used += need.size;
    return true;
  }

  void Give(VkDeviceSize offset, VkDeviceSize size) {
    Used -= size;
    auto next = Free.upper_bound(offset);
    if (next != Free.end() && next->first == offset + size) {
      size += next->second;
      next = Free.erase(next);
    }
    if (next != Free.begin()) {
      auto previous = std::prev(next);
      if (previous->first + previous->second == offset) {
        previous->second += size;
        return;
      }
    }
    Free[offset] = size;
  }
};

GpuMemory::GpuMemory(VulkanDevice& device) : m_Device(device) {}

GpuMemory::~GpuMemory() {
  for (const std::unique_ptr<MemoryPage>& page : m_Pages) {
    m_Device.Api.vkFreeMemory(m_Device.Handle, page->Memory, nullptr);
  }
}

std::optional<uint32_t> GpuMemory::FindType(uint32_t allowed, MemoryUse use) const {
  constexpr VkMemoryPropertyFlags kHost = VK_MEMORY_PROPERTY_HOST_VISIBLE_BIT | VK_MEMORY_PROPERTY_HOST_COHERENT_BIT;
  struct Wish {
    VkMemoryPropertyFlags Required, Preferred;
  };
  const Wish wish = use == MemoryUse::kDevice   ? Wish{0, VK_MEMORY_PROPERTY_DEVICE_LOCAL_BIT}
                    : use == MemoryUse::kUpload ? Wish{kHost, 0}
                                                : Wish{kHost, VK_MEMORY_PROPERTY_HOST_CACHED_BIT};
  std::optional<uint32_t> found;
  for (uint32_t i = 0; i < m_Device.MemoryProperties.memoryTypeCount; ++i) {
    const VkMemoryPropertyFlags flags = m_Device.MemoryProperties.memoryTypes[i].propertyFlags;
    if (!(allowed & 1u << i) || (flags & wish.Required) != wish.Required) continue;
    if ((flags & wish.Preferred) == wish.Preferred) return i;
    if (!found) found = i;
  }
  return found;
}

MemoryPage* GpuMemory::AddPage(uint32_t type, MemoryUse use, bool is_image, VkDeviceSize size) {
  auto page = std::make_unique<MemoryPage>();
  page->Type = type;
  page->IsImage = is_image;
  page->Size = size;
  page->Free[0] = size;
  VkMemoryAllocateInfo info{VK_STRUCTURE_TYPE_MEMORY_ALLOCATE_INFO};
  info.allocationSize = size;
  info.memoryTypeIndex = type;
  if (!m_Device.Check(m_Device.Api.vkAllocateMemory(m_Device.Handle, &info, nullptr, &page->Memory),
                      "allocating %llu KiB of GPU memory", (unsigned long long)size >> 10)) {
    return nullptr;
  }
  const VkMemoryPropertyFlags flags = m_Device.MemoryProperties.memoryTypes[type].propertyFlags;
  page->IsHostVisible = flags & VK_MEMORY_PROPERTY_HOST_VISIBLE_BIT;
  void* mapped = nullptr;
  if (use != MemoryUse::kDevice &&
      !m_Device.Check(m_Device.Api.vkMapMemory(m_Device.Handle, page->Memory, 0, VK_WHOLE_SIZE, 0, &mapped),
                      "mapping GPU memory")) {
    m_Device.Api.vkFreeMemory(m_Device.Handle, page->Memory, nullptr);
    return nullptr;
  }
  page->Mapped = static_cast<uint8_t*>(mapped);
  return m_Pages.emplace_back(std::move(page)).get();
}

MemoryBlock GpuMemory::Allocate(const VkMemoryRequirements& requirements, MemoryUse use, bool is_image,
                                const char* name) {
  const std::optional<uint32_t> type = FindType(requirements.memoryTypeBits, use);
  if (!type) {
    KIT_ERROR("the device has no memory of the kind that \"%s\" needs", name);
    return {};
  }
  std::lock_guard lock(m_Mutex);
  MemoryPage* page = nullptr;
  VkDeviceSize offset = 0;
  if (requirements.size <= kLargestShared) {
    for (const std::unique_ptr<MemoryPage>& candidate : m_Pages) {
      const bool fits = candidate->Type == *type && candidate->IsImage == is_image &&
                        (candidate->Mapped != nullptr) == (use != MemoryUse::kDevice) &&
                        candidate->Take(requirements, offset);
      if (!fits) continue;
      page = candidate.get();
      break;
    }
  }
  if (!page) {
    if (requirements.size <= kLargestShared) page = AddPage(*type, use, is_image, kPageSize);
    if (!page) page = AddPage(*type, use, is_image, requirements.size);
    if (!page || !page->Take(requirements, offset)) {
      KIT_ERROR("\"%s\" gets no memory: it needs %llu KiB", name, (unsigned long long)requirements.size >> 10);
      return {};
    }
  }
  return {page, page->Memory, offset, requirements.size, page->Mapped ? page->Mapped + offset : nullptr};
}

void GpuMemory::RemovePage(MemoryPage* page) {
  m_Device.Api.vkFreeMemory(m_Device.Handle, page->Memory, nullptr);
  std::erase_if(m_Pages, [&](const std::unique_ptr<MemoryPage>& other) { return other.get() == page; });
}

void GpuMemory::Free(MemoryBlock& block) {
  if (!block) return;
  std::lock_guard lock(m_Mutex);
  MemoryPage* page = block.Page;
  page->Give(block.Offset, block.Size);
  block = {};
  if (page->Used != 0) return;
  // One empty page of each kind is kept, so that a texture coming and going costs no allocation.
  const bool is_shared = page->Size == kPageSize;
  const bool has_spare = std::any_of(m_Pages.begin(), m_Pages.end(), [&](const std::unique_ptr<MemoryPage>& other) {
    return other.get() != page && other->Used == 0 && other->Type == page->Type && other->IsImage == page->IsImage &&
           !other->Mapped == !page->Mapped;
  });
  if (!is_shared || has_spare) RemovePage(page);
}

GpuMemory::Buffer GpuMemory::CreateBuffer(uint64_t size, VkBufferUsageFlags usage, MemoryUse use, const char* name) {
  VkBufferCreateInfo info{VK_STRUCTURE_TYPE_BUFFER_CREATE_INFO};
  info.size = size;
  info.usage = usage;
  Buffer buffer;
  if (!m_Device.Check(m_Device.Api.vkCreateBuffer(m_Device.Handle, &info, nullptr, &buffer.Handle),
                      "creating buffer \"%s\" of %llu bytes", name, (unsigned long long)size)) {
    return {};
  }
  m_Device.Name(VK_OBJECT_TYPE_BUFFER, buffer.Handle, name);
  VkMemoryRequirements requirements;
  m_Device.Api.vkGetBufferMemoryRequirements(m_Device.Handle, buffer.Handle, &requirements);
  buffer.Memory = Allocate(requirements, use, false, name);
  if (!buffer.Memory || !m_Device.Check(m_Device.Api.vkBindBufferMemory(m_Device.Handle, buffer.Handle,
                                                                        buffer.Memory.Memory, buffer.Memory.Offset),
                                        "binding the memory of buffer \"%s\"", name)) {
    Destroy(buffer);
  }
  return buffer;
}

void GpuMemory::Destroy(Buffer& buffer) {
  if (buffer.Handle) m_Device.Api.vkDestroyBuffer(m_Device.Handle, buffer.Handle, nullptr);
  Free(buffer.Memory);
  buffer = {};
}

GpuMemory::Statistics GpuMemory::GetStatistics() const {
  std::lock_guard lock(m_Mutex);
  Statistics statistics;
  for (const std::unique_ptr<MemoryPage>& page : m_Pages) {
    statistics.Used += page->Used;
    statistics.Pages += page->Size;
    if (page->IsHostVisible) {
      statistics.HostVisibleUsed += page->Used;
      statistics.HostVisiblePages += page->Size;
    }
  }
  statistics.PageCount = uint32_t(m_Pages.size());
  return statistics;
}

}  // namespace Diligent
