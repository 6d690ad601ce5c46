// The GPU's copy of guest physical memory: one buffer in which everything lies at the game's own addresses. Shaders,
// index fetches and texture loads read it.
#pragma once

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
  // Before draws read what was uploaded.
  void TransitionForDraws();

  Diligent::IBuffer* buffer() const { return buffer_; }
  Diligent::IBufferView* shader_view() const { return shader_view_; }
  Diligent::IBufferView* unordered_access_view() const { return unordered_access_view_; }

  uint64_t TakeUnbarrieredUploads() { return unbarriered_uploads_.exchange(0, std::memory_order_relaxed); }

 private:
  void Update(Diligent::IDeviceContext* context, uint32_t start, uint32_t size, const void* data);

  RecordQueue& queue_;
  const uint32_t page_size_log2_;
  Diligent::RefPtr<Diligent::IBuffer> buffer_;
  Diligent::IBufferView* shader_view_ = nullptr;
  Diligent::IBufferView* unordered_access_view_ = nullptr;
  bool is_transitioned_ = false;

  // Of the thread that calls the device context. Two copies into one page need a barrier between them, or the older
  // bytes may win; copies into different pages follow each other without.
  std::vector<uint32_t> upload_stamps_;  // by page: the generation of the last copy
  uint32_t upload_generation_ = 1;       // begins anew with each barrier
  std::atomic<uint64_t> unbarriered_uploads_{0};
};

}  // namespace velt_renderer
