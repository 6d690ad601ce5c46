/*
 * Cuts blocks for buffers and images out of pages of device memory, and keeps the gaps of each
 * page in a map ordered by offset. An allocation picks a memory type, tries the pages of that
 * kind, and makes a new page when none has room. Pages that the processor can see are touched in
 * the background, a part at a time, and such a part is missing from the gaps meanwhile. The page
 * list and the pages' bookkeeping change under m_Mutex, while the slow driver calls for memory are
 * made outside it.
 */
#include "gpu_memory.h"

#include <algorithm>

namespace Diligent {

namespace {
constexpr VkDeviceSize kPageSize = 64 << 20;
// That is 16 MiB.
constexpr VkDeviceSize kLargestShared = kPageSize / 4;  // larger blocks get a page of their own
constexpr VkDeviceSize kWarmedAtOnce = 1 << 20;

// Works for any alignment but 0, not just powers of two: 100 aligned to 64 gives 128.
constexpr VkDeviceSize AlignUp(VkDeviceSize value, VkDeviceSize alignment) {
  return (value + alignment - 1) / alignment * alignment;
}
}  // namespace

// Its gaps, Used and the warming state are to be changed under GpuMemory's m_Mutex, once the page
// is in the list.
struct MemoryPage {
  VkDeviceMemory Memory = VK_NULL_HANDLE;
  MemoryKind Kind;
  bool IsHostVisible = false;
  VkDeviceSize Size = 0;
  // Sum of the blocks handed out. A part taken for warming isn't counted, so a page can have 0
  // here and still be in use by a thread.
  VkDeviceSize Used = 0;
  uint8_t* Mapped = nullptr;
  std::map<VkDeviceSize, VkDeviceSize> Free;  // offset and size, never touching one another

  VkDeviceSize WarmEnd = 0;  // all before it has been touched
  bool IsWarming = false;    // a part is taken for that

  // The smallest gap that holds the block.
  bool Take(const VkMemoryRequirements& need, VkDeviceSize& offset) {
    auto best = Free.end();
    for (auto gap = Free.begin(); gap != Free.end(); ++gap) {
      // Alignment can eat into the gap, so the fit is judged from the aligned start and not by the
      // gap's size.
      const VkDeviceSize start = AlignUp(gap->first, need.alignment);
      if (start + need.size > gap->first + gap->second) continue;
      if (best == Free.end() || gap->second < best->second) best = gap;
    }
    if (best == Free.end()) return false;
    offset = AlignUp(best->first, need.alignment);
    Cut(best, offset, need.size);
    Used += need.size;
    return true;
  }

  // Replaces a gap by what is left on either side of the block. A gap at 100 of 500 bytes, cut at
  // 128 for 200, leaves 100 to 128 and 328 to 600. The iterator is invalid afterwards, which is
  // why start and size are copied first.
  void Cut(std::map<VkDeviceSize, VkDeviceSize>::iterator gap, VkDeviceSize offset, VkDeviceSize size) {
    const auto [gap_start, gap_size] = *gap;
    Free.erase(gap);
    if (offset > gap_start) Free[gap_start] = offset - gap_start;
    const VkDeviceSize end = offset + size;
    if (end < gap_start + gap_size) Free[end] = gap_start + gap_size - end;
  }

  // Returns a range and joins it with the gaps on both sides, which keeps the rule that gaps don't
  // touch. Without that, a page would crumble into pieces too small for a large block.
  void Give(VkDeviceSize offset, VkDeviceSize size) {
    auto next = Free.upper_bound(offset);
    if (next != Free.end() && next->first == offset + size) {
      size += next->second;
      next = Free.erase(next);
    }
    // The gap before may reach right up to the range; it then grows over it, and over the
    // following gap if that was joined above.
    if (next != Free.begin()) {
      auto previous = std::prev(next);
      if (previous->first + previous->second == offset) {
        previous->second += size;
        return;
      }
    }
    Free[offset] = size;
  }

  // Takes the next free part that nobody has touched. Its size; 0 when there is none.
  VkDeviceSize TakeCold(VkDeviceSize& offset) {
    for (auto gap = Free.begin(); gap != Free.end(); ++gap) {
      const VkDeviceSize gap_end = gap->first + gap->second;
      if (gap_end <= WarmEnd) continue;
      // A gap can begin in the touched part and end beyond it; just the rest is cold.
      offset = std::max(gap->first, WarmEnd);
      WarmEnd = std::min(offset + kWarmedAtOnce, gap_end);
      const VkDeviceSize size = WarmEnd - offset;
      Cut(gap, offset, size);
      return size;
    }
    // No gap reaches beyond the mark, so what is still untouched there belongs to blocks. Setting
    // the mark to the end stops further searches for this page.
    WarmEnd = Size;
    return 0;
  }
};

GpuMemory::GpuMemory(VulkanDevice& device) : m_Device(device) {}

// Frees the pages even if blocks in them were not given back. Mapped memory needs no unmapping
// first, as freeing it does that.
GpuMemory::~GpuMemory() {
  for (const std::unique_ptr<MemoryPage>& page : m_Pages) {
    m_Device.Api.vkFreeMemory(m_Device.Handle, page->Memory, nullptr);
  }
}

// Returns the first allowed type with all required and preferred flags, or else the first with the
// required ones. Device memory requires nothing, so it falls back to whatever type the resource
// allows.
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

// Returns null on failure and leaves no memory behind. The page isn't in the list yet, so this
// needs no m_Mutex.
std::unique_ptr<MemoryPage> GpuMemory::MakePage(const MemoryKind& kind, VkDeviceSize size) {
  auto page = std::make_unique<MemoryPage>();
  page->Kind = kind;
  page->Size = size;
  page->Free[0] = size;
  VkMemoryAllocateInfo info{VK_STRUCTURE_TYPE_MEMORY_ALLOCATE_INFO};
  info.allocationSize = size;
  info.memoryTypeIndex = kind.Type;
  if (!m_Device.Check(m_Device.Api.vkAllocateMemory(m_Device.Handle, &info, nullptr, &page->Memory),
                      "allocating %llu KiB of GPU memory", (unsigned long long)size >> 10)) {
    return nullptr;
  }
  const VkMemoryPropertyFlags flags = m_Device.MemoryProperties.memoryTypes[kind.Type].propertyFlags;
  page->IsHostVisible = flags & VK_MEMORY_PROPERTY_HOST_VISIBLE_BIT;
  // Memory for the GPU alone may be visible to the processor too. It is then mapped just so that a
  // thread can touch it.
  const bool warms_up = page->IsHostVisible && m_Threads;
  void* mapped = nullptr;
  if ((kind.IsMapped || warms_up) &&
      !m_Device.Check(m_Device.Api.vkMapMemory(m_Device.Handle, page->Memory, 0, VK_WHOLE_SIZE, 0, &mapped),
                      "mapping GPU memory")) {
    m_Device.Api.vkFreeMemory(m_Device.Handle, page->Memory, nullptr);
    return nullptr;
  }
  page->Mapped = static_cast<uint8_t*>(mapped);
  // Marked as touched throughout, so WarmUp returns early and doesn't reach for threads that may
  // be null.
  if (!warms_up) page->WarmEnd = size;
  return page;
}

// The caller must hold m_Mutex. The block is taken before warming starts, so that the warming
// can't take the very space it needs.
MemoryBlock GpuMemory::TakeFrom(MemoryPage& page, const VkMemoryRequirements& requirements) {
  VkDeviceSize offset = 0;
  if (!page.Take(requirements, offset)) return {};
  WarmUp(page);
  // The pointer is withheld for device memory, even where the page is mapped for warming.
  return {&page, page.Memory, offset, requirements.size, page.Kind.IsMapped ? page.Mapped + offset : nullptr};
}

MemoryBlock GpuMemory::TakeFromPages(const MemoryKind& kind, const VkMemoryRequirements& requirements) {
  std::lock_guard lock(m_Mutex);
  for (const std::unique_ptr<MemoryPage>& page : m_Pages) {
    if (page->Kind != kind) continue;
    if (const MemoryBlock block = TakeFrom(*page, requirements)) return block;
  }
  return {};
}

// Where the GPU's memory is the processor's, it costs time to touch it first: 10 ms and more for a render target. So
// one of the threads does it, part by part, before anything lies there.
void GpuMemory::WarmUp(MemoryPage& page) {
  constexpr float kBehindCompiling = -1;
  // One part at a time for a page. The caller must hold m_Mutex, which also guards both of these
  // values.
  if (page.IsWarming || page.WarmEnd == page.Size) return;
  VkDeviceSize offset = 0;
  const VkDeviceSize size = page.TakeCold(offset);
  if (size == 0) return;
  page.IsWarming = true;
  // The task keeps a reference to the page, so the page must not be removed while IsWarming is
  // set; Free checks that.
  m_Threads->EnqueueTask(CreateAsyncTask(kBehindCompiling, [this, &page, offset, size](IAsyncTask&, uint32_t) {
    constexpr VkDeviceSize kProcessorPage = 4096;
    volatile uint8_t* const part = page.Mapped + offset;
    // One write brings in a whole processor page, so a part of 1 MiB takes 256 of them. The
    // volatile pointer keeps the compiler from dropping them. No lock is needed here, since the
    // part is out of the gaps and can't be handed out.
    for (VkDeviceSize i = 0; i < size; i += kProcessorPage) part[i] = 0;
    std::lock_guard lock(m_Mutex);
    page.Give(offset, size);
    page.IsWarming = false;
    // Queues the next part, and so goes on until the page has no cold gap left.
    WarmUp(page);
    return ASYNC_TASK_STATUS_COMPLETE;
  }));
}

MemoryBlock GpuMemory::Allocate(const VkMemoryRequirements& requirements, MemoryUse use, bool is_image,
                                const char* name) {
  const std::optional<uint32_t> type = FindType(requirements.memoryTypeBits, use);
  if (!type) {
    KIT_ERROR("the device has no memory of the kind that \"%s\" needs", name);
    return {};
  }
  const MemoryKind kind{*type, is_image, use != MemoryUse::kDevice};
  const bool is_shared = requirements.size <= kLargestShared;
  // The common case: room in an existing page, without waiting for a thread that is making one.
  MemoryBlock block = is_shared ? TakeFromPages(kind, requirements) : MemoryBlock{};
  if (block) return block;

  // Taken before m_Mutex, in this order, and held during the slow driver calls. Threads that find
  // room in a page needn't wait for it.
  std::lock_guard making(m_MakingMutex);
  if (is_shared) block = TakeFromPages(kind, requirements);  // another thread may have made a page
  if (block) return block;
  std::unique_ptr<MemoryPage> page = is_shared ? MakePage(kind, kPageSize) : nullptr;
  // Serves large blocks, and small ones when a whole shared page can't be had: a page of the exact
  // size may still fit.
  if (!page) page = MakePage(kind, requirements.size);
  if (page) {
    std::lock_guard lock(m_Mutex);
    block = TakeFrom(*m_Pages.emplace_back(std::move(page)), requirements);
  }
  if (!block) {
    KIT_ERROR("\"%s\" gets no memory: it needs %llu KiB", name, (unsigned long long)requirements.size >> 10);
  }
  return block;
}

// Empties the caller's block too, so that freeing it again does nothing.
void GpuMemory::Free(MemoryBlock& block) {
  if (!block) return;
  // Carries the page out of the locked scope, so that the driver frees it without m_Mutex held.
  std::unique_ptr<MemoryPage> removed;
  {
    std::lock_guard lock(m_Mutex);
    MemoryPage* page = block.Page;
    page->Give(block.Offset, block.Size);
    page->Used -= block.Size;
    block = {};
    // A page that is being warmed stays, as the task still writes to it.
    if (page->Used != 0 || page->IsWarming) return;
    // One empty page of each kind is kept, so that a texture coming and going costs no allocation.
    const bool is_shared = page->Size == kPageSize;
    const bool has_spare = std::any_of(m_Pages.begin(), m_Pages.end(), [&](const std::unique_ptr<MemoryPage>& other) {
      return other.get() != page && other->Used == 0 && other->Kind == page->Kind;
    });
    // A page of another size was made for one block, so it goes as soon as it is empty.
    if (is_shared && !has_spare) return;
    const auto place = std::find_if(m_Pages.begin(), m_Pages.end(),
                                    [&](const std::unique_ptr<MemoryPage>& other) { return other.get() == page; });
    removed = std::move(*place);
    m_Pages.erase(place);
  }
  m_Device.Api.vkFreeMemory(m_Device.Handle, removed->Memory, nullptr);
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
    // Gives back whatever was made so far and leaves the buffer empty, without a handle.
    Destroy(buffer);
  }
  return buffer;
}

void GpuMemory::Destroy(Buffer& buffer) {
  // The buffer goes before its memory, which another resource may get as soon as it is freed. A
  // buffer without handle or memory is fine here.
  if (buffer.Handle) m_Device.Api.vkDestroyBuffer(m_Device.Handle, buffer.Handle, nullptr);
  Free(buffer.Memory);
  buffer = {};
}

// Used against Pages shows how much lies idle, including alignment gaps and parts being warmed.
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
