// Memory for discarded maps and uploads, taken in pages. A frame's pages come free when the GPU has done the frame, and
// the last to come free are taken first: few pages stay in use, and they stay warm.
#pragma once

#include "device.h"
#include "ring_queue.h"

namespace Diligent {

class DynamicHeap {
 public:
  explicit DynamicHeap(RenderDeviceVkImpl& device) : m_Device(device) {}
  ~DynamicHeap();
  bool Initialize(uint64_t size, uint32_t page_size);

  // A place that lasts until the frame is done. Waits for the GPU when no page is free; false when this frame has them
  // all, or the heap is too small altogether.
  bool Allocate(uint64_t size, uint64_t alignment, uint64_t& offset) {
    const uint64_t start = (m_Next + alignment - 1) & ~(alignment - 1);
    if (start + size > m_End) return AllocateFromNewPages(size, offset);
    m_Next = start + size;
    offset = start;
    return true;
  }
  // The frame's pages come free with this fence value, and another frame begins.
  void FinishFrame(uint64_t fence_value);
  uint64_t Frame() const { return m_Frame; }
  // Whether nothing has been written since to a place of an earlier frame.
  bool IsIntact(uint64_t offset, uint64_t frame) const { return m_Pages[offset / m_PageSize].TakenFor <= frame; }

  uint8_t* Data(uint64_t offset) const { return m_Memory.Mapped + offset; }
  VkBuffer Handle() const { return m_Handle; }
  uint64_t Size() const { return m_Pages.size() * m_PageSize; }

 private:
  struct Page {
    uint64_t TakenFor = 0;  // the frame
    bool IsFree = true;
  };
  struct FinishedPage {
    uint32_t Page = 0;
    uint64_t FenceValue = 0;
  };
  bool AllocateFromNewPages(uint64_t size, uint64_t& offset);
  std::optional<uint32_t> FindFreePages(uint32_t count);
  void ReclaimPages();

  RenderDeviceVkImpl& m_Device;
  VkBuffer m_Handle = VK_NULL_HANDLE;
  MemoryBlock m_Memory;
  uint64_t m_PageSize = 0;
  std::vector<Page> m_Pages;
  std::vector<uint32_t> m_FreePages;  // the next one last
  std::vector<uint32_t> m_FramePages;
  RingQueue<FinishedPage> m_FinishedPages;  // oldest first
  uint64_t m_Frame = 1;
  uint64_t m_Next = 0;  // in the page that is being filled
  uint64_t m_End = 0;
};

}  // namespace Diligent
