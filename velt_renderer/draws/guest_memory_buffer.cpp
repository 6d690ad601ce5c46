/*
 * Fills one large GPU buffer from guest memory and puts a barrier between two copies when they
 * need one. Upload and TransitionForDraws hand their work to the record queue, while Update runs
 * in the queued call with the device context. The two sides keep separate state: is_transitioned_
 * changes when a call is queued, the page stamps when a copy is made.
 */
#include "velt_renderer/draws/guest_memory_buffer.h"

#include <algorithm>

#include "rex/logging.h"
#include "rex/memory.h"

namespace velt_renderer {

using namespace Diligent;

GuestMemoryBuffer::GuestMemoryBuffer(RecordQueue& queue, uint32_t page_size_log2)
    : queue_(queue), page_size_log2_(page_size_log2), upload_stamps_(rex::memory::kPhysicalSize >> page_size_log2) {}

bool GuestMemoryBuffer::Create(IRenderDevice* device) {
  BufferDesc desc;
  desc.Name = "VeltRenderer guest memory";
  desc.Size = rex::memory::kPhysicalSize;
  desc.BindFlags = BIND_INDEX_BUFFER | BIND_SHADER_RESOURCE | BIND_UNORDERED_ACCESS;
  desc.Mode = BUFFER_MODE_RAW;
  buffer_ = device->CreateBuffer(desc);
  if (!buffer_) {
    rex::log::Error("[velt_renderer] could not create the {} MB guest memory buffer", desc.Size >> 20);
    return false;
  }
  shader_view_ = buffer_->GetDefaultView(BUFFER_VIEW_SHADER_RESOURCE);
  unordered_access_view_ = buffer_->GetDefaultView(BUFFER_VIEW_UNORDERED_ACCESS);
  return true;
}

void GuestMemoryBuffer::Upload(uint32_t start, uint32_t size, const void* data) {
  is_transitioned_ = false;
  // While the queue records, the call runs later, when the caller's bytes may be gone, so it gets
  // a copy.
  if (queue_.IsRecording()) data = queue_.CopyData(data, size);
  queue_.Call([=, this](IDeviceContext* context) { Update(context, start, size, data); });
}

// The size must be at least 1, as the last page comes from start + size - 1. With pages of 4096
// bytes, 0x20 bytes at 0x1FF0 end at 0x200F and touch pages 1 and 2.
void GuestMemoryBuffer::Update(IDeviceContext* context, uint32_t start, uint32_t size, const void* data) {
  const auto first = upload_stamps_.begin() + (start >> page_size_log2_);
  const auto end = upload_stamps_.begin() + ((start + size - 1) >> page_size_log2_) + 1;
  const bool needs_barrier =
      buffer_->GetState() != RESOURCE_STATE_COPY_DEST || std::find(first, end, upload_generation_) != end;
  if (needs_barrier) {
    // A new generation makes all older stamps stale at once, without clearing the vector.
    ++upload_generation_;
  } else {
    unbarriered_uploads_.fetch_add(1, std::memory_order_relaxed);
  }
  std::fill(first, end, upload_generation_);
  context->UpdateBuffer(
      buffer_, start, size, data,
      needs_barrier ? RESOURCE_STATE_TRANSITION_MODE_TRANSITION : RESOURCE_STATE_TRANSITION_MODE_NONE);
}

void GuestMemoryBuffer::TransitionForDraws() {
  if (is_transitioned_) return;
  // Holds its own reference to the buffer, not this object, until the call has run.
  queue_.Call([buffer = buffer_](IDeviceContext* context) {
    StateTransitionDesc transition;
    transition.pResource = buffer;
    transition.NewState = RESOURCE_STATE_INDEX_BUFFER | RESOURCE_STATE_SHADER_RESOURCE;
    context->TransitionResourceStates(1, &transition);
  });
  is_transitioned_ = true;
}

}  // namespace velt_renderer
