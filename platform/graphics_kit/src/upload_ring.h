// Memory for discarded maps and uploads. The context takes from the front; what the GPU is done with comes free at the
// back.
#pragma once

#include "device.h"
#include "ring_queue.h"

namespace Diligent {

class UploadRing {
 public:
  explicit UploadRing(RenderDeviceVkImpl& device) : m_Device(device) {}
  ~UploadRing();
  bool Initialize(uint64_t size, uint32_t page_size);

  // Positions only grow; the place in the buffer is the rest of the division by its size. Waits for the GPU when the
  // ring is full; false when what is recorded now fills it, or it is too small altogether.
  bool Allocate(uint64_t size, uint64_t alignment, uint64_t& position);
  // What was taken since the last call comes free with this fence value.
  void CloseSubmission(uint64_t fence_value);

  bool IsIntact(uint64_t position) const { return m_Head - position <= m_Size; }
  uint64_t Offset(uint64_t position) const { return position & (m_Size - 1); }
  uint8_t* Data(uint64_t position) const { return m_Memory.Mapped + Offset(position); }
  VkBuffer Handle() const { return m_Handle; }
  uint64_t Size() const { return m_Size; }

 private:
  struct Submission {
    uint64_t FenceValue = 0;
    uint64_t Head = 0;
  };
  RenderDeviceVkImpl& m_Device;
  VkBuffer m_Handle = VK_NULL_HANDLE;
  MemoryBlock m_Memory;
  uint64_t m_Size = 0;  // a power of two
  uint64_t m_Head = 0;
  uint64_t m_Tail = 0;
  RingQueue<Submission> m_Submissions;
};

}  // namespace Diligent
