/*
 * Hands out mapped upload memory by moving m_Next through pages of a single buffer. Pages
 * circulate: free, then owned by the current frame, then queued with a fence value by FinishFrame,
 * and free again once ReclaimPages sees that value done. Buffers mapped in the frame are linked
 * through their Place, so that GoOnAfter can carry their contents over to fresh pages. Fence
 * values have to be given in rising order, as only the front of the queue is tested.
 */
#include "dynamic_heap.h"

#include <bit>
#include <cstring>

namespace Diligent {

bool DynamicHeap::Initialize(uint64_t size, uint32_t page_size) {
  m_PageSize = std::bit_ceil(std::max(page_size, 64u << 10));
  // A dynamic offset has 32 bits.
  const uint64_t count = std::clamp<uint64_t>((size + m_PageSize - 1) / m_PageSize, 2, (1ull << 31) / m_PageSize);
  m_PageIsFree.resize(count, true);
  m_FramePages.reserve(count);
  // Pushed in falling order, so that page 0 lies at the back and is taken first.
  for (uint64_t i = count; i-- != 0;) m_FreePages.push_back(uint32_t(i));
  constexpr VkBufferUsageFlags kUsage = VK_BUFFER_USAGE_UNIFORM_BUFFER_BIT | VK_BUFFER_USAGE_VERTEX_BUFFER_BIT |
                                        VK_BUFFER_USAGE_INDEX_BUFFER_BIT | VK_BUFFER_USAGE_TRANSFER_SRC_BIT;
  m_Buffer = m_Device.Memory().CreateBuffer(Size(), kUsage, MemoryUse::kUpload, "dynamic heap");
  m_Data = m_Buffer.Memory.Mapped;
  m_Alignment = std::max<uint64_t>(m_Device.Vulkan().Properties.limits.minUniformBufferOffsetAlignment, 16);
  return m_Data != nullptr;
}

DynamicHeap::~DynamicHeap() { m_Device.Memory().Destroy(m_Buffer); }

void DynamicHeap::Enlist(Place& place) {
  place.Frame = m_Frame;
  place.Previous = nullptr;
  place.Next = m_FirstPlace;
  if (m_FirstPlace) m_FirstPlace->Previous = &place;
  m_FirstPlace = &place;
}

void DynamicHeap::MapZeros(Place& place) {
  // Frame 0 means never mapped or forgotten, which needs no warning.
  if (place.Frame != 0) KIT_WARNING("buffer \"%s\" was not mapped in this frame: it holds zeros", place.Name);
  if (Map(place)) {
    std::memset(Data(place.Offset), 0, place.Size);
  } else {
    KIT_ERROR("buffer \"%s\": the dynamic heap has no room for %llu bytes", place.Name, (unsigned long long)place.Size);
  }
}

void DynamicHeap::Forget(Place& place) {
  // Places of earlier frames are in no list any more, and their links may be stale.
  if (place.Frame != m_Frame) return;
  (place.Previous ? place.Previous->Next : m_FirstPlace) = place.Next;
  if (place.Next) place.Next->Previous = place.Previous;
  place.Frame = 0;
}

void DynamicHeap::FinishFrame(uint64_t fence_value) {
  for (uint32_t page : m_FramePages) m_FinishedPages.Push({page, fence_value});
  m_FramePages.clear();
  m_Next = m_End = 0;
  m_FirstPlace = nullptr;
  // Raising the frame number invalidates all places at once without visiting them; the fixed place
  // alone moves along.
  m_FixedPlace.Frame = ++m_Frame;
}

void DynamicHeap::GoOnAfter(uint64_t fence_value) {
  std::vector<Place*> places;
  std::vector<uint8_t> contents;
  for (Place* place = m_FirstPlace; place; place = place->Next) {
    // Contents are copied out first, because FinishFrame gives the pages away and Map overwrites
    // the offsets.
    places.push_back(place);
    contents.insert(contents.end(), Data(place->Offset), Data(place->Offset + place->Size));
  }
  FinishFrame(fence_value);
  const uint8_t* next = contents.data();
  for (Place* place : places) {
    // There is room: they had it before.
    if (Map(*place)) std::memcpy(Data(place->Offset), next, place->Size);
    next += place->Size;
  }
}

void DynamicHeap::ReclaimPages() {
  for (; !m_FinishedPages.IsEmpty() && m_Device.Queue().IsDone(m_FinishedPages.Front().FenceValue);
       m_FinishedPages.Pop()) {
    const uint32_t page = m_FinishedPages.Front().Page;
    m_PageIsFree[page] = true;
    m_FreePages.push_back(page);
  }
}

// The first of so many pages that lie behind one another.
std::optional<uint32_t> DynamicHeap::FindFreePages(uint32_t count) {
  if (count == 1) return m_FreePages.empty() ? std::nullopt : std::optional(m_FreePages.back());
  uint32_t run = 0;
  for (uint32_t page = 0; page < m_PageIsFree.size(); ++page) {
    run = m_PageIsFree[page] ? run + 1 : 0;
    // With pages 0, 2 and 3 free and a count of 2, the run is full at page 3 and the result is 3 +
    // 1 - 2 = 2.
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
    m_PageIsFree[page] = false;
    m_FramePages.push_back(page);
  }
  if (count == 1) {
    // FindFreePages gave the last entry for a single page, so removing that is enough.
    m_FreePages.pop_back();
  } else {
    std::erase_if(m_FreePages, [&](uint32_t page) { return !m_PageIsFree[page]; });
  }
  offset = *first * m_PageSize;
  m_Next = offset + AlignUp(size);
  m_End = offset + count * m_PageSize;
  return true;
}

}  // namespace Diligent
