// The GPU's copy of guest physical memory: one buffer in which everything lies at the game's own addresses. Shaders,
// index fetches and texture loads read it.
#pragma once

#include <array>
#include <atomic>
#include <cstdint>
#include <vector>

#include "graphics_kit/render_device.h"
#include "velt_renderer/device/record_queue.h"

namespace velt_renderer {

class GuestMemoryBuffer {
 public:
  GuestMemoryBuffer(RecordQueue& queue, uint32_t page_size_log2);

  bool Create(Diligent::IRenderDevice* device);  // false, with a line in the log, when the memory can't be had

  // In the order of the calls, before whatever is recorded later. The data may go when the call returns.
  void Upload(uint32_t start, uint32_t size, const void* data);
  // The same without a copy in between, for pages that are made on their way:
  //
  //   uint8_t* pages = buffer.StartPages(count);   // written once and never read: it may be the GPU's own memory
  //   buffer.FinishPages();
  //   buffer.UploadPages(address, size, place);    // parts of them, from that place in bytes
  uint8_t* StartPages(uint32_t count);
  void FinishPages();
  void UploadPages(uint32_t start, uint32_t size, uint32_t place);
  // Before draws read what was uploaded.
  void TransitionForDraws();

  Diligent::IBuffer* buffer() const { return buffer_; }
  Diligent::IBufferView* shader_view() const { return shader_view_; }

  uint64_t TakeUnbarrieredUploads() { return unbarriered_uploads_.exchange(0, std::memory_order_relaxed); }

 private:
  void Update(Diligent::IDeviceContext* context, uint32_t start, uint32_t size, const void* data);
  Diligent::RESOURCE_STATE_TRANSITION_MODE NoteCopy(uint32_t start, uint32_t size);

  RecordQueue& queue_;
  const uint32_t page_size_log2_;
  Diligent::RefPtr<Diligent::IBuffer> buffer_;
  Diligent::IBufferView* shader_view_ = nullptr;
  bool is_transitioned_ = false;

  // By the logarithm of their size in pages. They have no memory but what a map gives them.
  std::array<Diligent::RefPtr<Diligent::IBuffer>, 9> upload_buffers_;
  Diligent::IBuffer* mapped_buffer_ = nullptr;  // with the pages under way; null: they lie in the queue's memory
  uint8_t* pages_ = nullptr;

  // Of the thread that calls the device context. Two copies into one page need a barrier between them, or the older
  // bytes may win; copies into different pages follow each other without.
  std::vector<uint32_t> upload_stamps_;  // by page: the generation of the last copy
  uint32_t upload_generation_ = 1;       // begins anew with each barrier
  std::atomic<uint64_t> unbarriered_uploads_{0};
};

}  // namespace velt_renderer
