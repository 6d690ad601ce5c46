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

  // Memory that lasts until the frame is done. Waits for the GPU when no page is free; false when this frame has them
  // all, or the heap is too small altogether.
  bool Allocate(uint64_t size, uint64_t alignment, uint64_t& offset) {
    const uint64_t start = (m_Next + alignment - 1) & ~(alignment - 1);
    if (start + size > m_End) return AllocateFromNewPages(size, offset);
    m_Next = start + size;
    offset = start;
    return true;
  }

  // What a buffer was last mapped to: it counts in its frame alone.
  struct Place {
    const char* Name = "";
    uint64_t Size = 0;
    uint64_t Offset = 0;
    uint64_t Frame = 0;
    Place* Previous = nullptr;  // among the places of the same frame
    Place* Next = nullptr;
  };
  bool Map(Place& place, uint64_t alignment) {
    if (!Allocate(place.Size, alignment, place.Offset)) return false;
    if (place.Frame != m_Frame) Enlist(place);
    return true;
  }
  // For a buffer that is used in a frame that has not mapped it.
  void MapZeros(Place& place, uint64_t alignment);
  void Forget(Place& place);  // before it goes

  // The frame's pages come free with this fence value, and another frame begins.
  void FinishFrame(uint64_t fence_value);
  // The frame has all pages: it goes on when the GPU has done what has that fence value, and takes along what it has
  // mapped. All places change.
  void GoOnAfter(uint64_t fence_value, uint64_t alignment);
  uint64_t Frame() const { return m_Frame; }

  uint8_t* Data(uint64_t offset) const { return m_Buffer.Memory.Mapped + offset; }
  VkBuffer Handle() const { return m_Buffer.Handle; }
  uint64_t Size() const { return m_PageIsFree.size() * m_PageSize; }
  uint64_t PageSize() const { return m_PageSize; }

 private:
  struct FinishedPage {
    uint32_t Page = 0;
    uint64_t FenceValue = 0;
  };
  void Enlist(Place& place);
  bool AllocateFromNewPages(uint64_t size, uint64_t& offset);
  std::optional<uint32_t> FindFreePages(uint32_t count);
  void ReclaimPages();

  RenderDeviceVkImpl& m_Device;
  GpuMemory::Buffer m_Buffer;
  uint64_t m_PageSize = 0;
  std::vector<bool> m_PageIsFree;
  std::vector<uint32_t> m_FreePages;  // the next one last
  std::vector<uint32_t> m_FramePages;
  RingQueue<FinishedPage> m_FinishedPages;  // oldest first
  uint64_t m_Frame = 1;
  Place* m_FirstPlace = nullptr;  // of this frame
  uint64_t m_Next = 0;            // in the page that is being filled
  uint64_t m_End = 0;
};

}  // namespace Diligent
