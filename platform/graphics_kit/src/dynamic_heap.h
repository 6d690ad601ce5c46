// Memory for discarded maps and uploads, taken in pages. A frame's pages come free when the GPU has done the frame, and
// the last to come free are taken first: few pages stay in use, and they stay warm. Of the context's thread.
#pragma once

#include "device.h"
#include "ring_queue.h"

namespace Diligent {

class DynamicHeap {
 public:
  explicit DynamicHeap(RenderDeviceVkImpl& device) : m_Device(device) {}
  ~DynamicHeap();
  bool Initialize(uint64_t size, uint32_t page_size);

  // Memory that lasts until the frame is done, aligned for every use. Waits for the GPU when no page is free; false
  // when this frame has them all, or the heap is too small altogether.
  bool Allocate(uint64_t size, uint64_t& offset) {
    const uint64_t end = m_Next + AlignUp(size);
    if (end > m_End) return AllocateFromNewPages(size, offset);
    offset = std::exchange(m_Next, end);
    return true;
  }

  // What a buffer was last mapped to: it counts in its frame alone.
  struct Place {
    uint64_t Offset = 0;
    uint64_t Frame = 0;
    uint64_t Size = 0;
    Place* Previous = nullptr;  // among the places of the same frame
    Place* Next = nullptr;
    const char* Name = "";
    RetiredObject* Buffer = nullptr;
  };
  bool Map(Place& place) {
    if (!Allocate(place.Size, place.Offset)) return false;
    if (place.Frame != m_Frame) Enlist(place);
    return true;
  }
  // The same in short, for a place that this frame has mapped before. False, too, when the page is full.
  bool MapAgain(Place& place) {
    const uint64_t end = m_Next + AlignUp(place.Size);
    if (place.Frame != m_Frame || end > m_End) return false;
    place.Offset = std::exchange(m_Next, end);
    return true;
  }
  // For a buffer that is used in a frame that has not mapped it.
  void MapZeros(Place& place);
  void Forget(Place& place);  // before it goes
  // Of buffers with memory of their own: offset 0 in every frame.
  Place& FixedPlace() { return m_FixedPlace; }

  // The frame's pages come free with this fence value, and another frame begins.
  void FinishFrame(uint64_t fence_value);
  // The frame has all pages: it goes on when the GPU has done what has that fence value, and takes along what it has
  // mapped. All places change.
  void GoOnAfter(uint64_t fence_value);
  uint64_t Frame() const { return m_Frame; }

  uint8_t* Data(uint64_t offset) const { return m_Data + offset; }
  VkBuffer Handle() const { return m_Buffer.Handle; }
  uint64_t Size() const { return m_PageIsFree.size() * m_PageSize; }
  uint64_t PageSize() const { return m_PageSize; }

 private:
  struct FinishedPage {
    uint32_t Page = 0;
    uint64_t FenceValue = 0;
  };
  uint64_t AlignUp(uint64_t size) const { return (size + m_Alignment - 1) & ~(m_Alignment - 1); }
  void Enlist(Place& place);
  bool AllocateFromNewPages(uint64_t size, uint64_t& offset);
  std::optional<uint32_t> FindFreePages(uint32_t count);
  void ReclaimPages();

  uint64_t m_Next = 0;  // in the page that is being filled
  uint64_t m_End = 0;
  uint64_t m_Alignment = 1;
  uint8_t* m_Data = nullptr;
  uint64_t m_Frame = 1;

  RenderDeviceVkImpl& m_Device;
  GpuMemory::Buffer m_Buffer;
  uint64_t m_PageSize = 0;
  std::vector<bool> m_PageIsFree;
  std::vector<uint32_t> m_FreePages;  // the next one last
  std::vector<uint32_t> m_FramePages;
  RingQueue<FinishedPage> m_FinishedPages;  // oldest first
  Place* m_FirstPlace = nullptr;            // of this frame
  Place m_FixedPlace{.Frame = 1};
};

}  // namespace Diligent
