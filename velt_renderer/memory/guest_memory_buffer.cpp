/*
 * Writes pages and loose ranges into the GPU's buffer through the record queue, and puts barriers
 * only where copies need them. Pages go through StartPages, FinishPages and UploadPages in that
 * order, by way of a mapped upload buffer or else the queue's own memory; Upload takes data from
 * anywhere. Both ways end in NoteCopy, which runs with the device context and keeps the stamps.
 * TransitionForDraws then readies the buffer for reading.
 */
#include "velt_renderer/memory/guest_memory_buffer.h"

#include <algorithm>
#include <bit>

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
  BufferDesc upload;
  upload.Name = "VeltRenderer guest memory uploads";
  upload.Usage = USAGE_DYNAMIC;
  upload.CPUAccessFlags = CPU_ACCESS_WRITE;
  // Sizes double from 1 page to 256. One that can't be created stays null, and StartPages then
  // falls back on the queue's memory.
  for (size_t i = 0; i < upload_buffers_.size(); ++i) {
    upload.Size = uint64_t{1} << (page_size_log2_ + i);
    upload_buffers_[i] = device->CreateBuffer(upload);
  }
  return true;
}

uint8_t* GuestMemoryBuffer::StartPages(uint32_t count) {
  // Rounds up to the next power of two: 5 pages give 3, the buffer of 8 pages; 256 give 8, the
  // last one; 257 give 9, which is past the end and goes to the queue's memory.
  const size_t size_log2 = std::bit_width(count - 1);
  pages_ = nullptr;
  // What is recorded runs later, when the mapped memory may be another's.
  mapped_buffer_ = queue_.IsRecording() || size_log2 >= upload_buffers_.size() ? nullptr : upload_buffers_[size_log2];
  if (mapped_buffer_) {
    queue_.Call([this](IDeviceContext* context) {
      pages_ = static_cast<uint8_t*>(context->MapBuffer(mapped_buffer_, MAP_WRITE, MAP_FLAG_DISCARD));
    });
  }
  // Also taken when the map failed. Clearing mapped_buffer_ tells FinishPages and UploadPages
  // where the pages lie.
  if (!pages_) {
    mapped_buffer_ = nullptr;
    pages_ = static_cast<uint8_t*>(queue_.AllocateData(size_t{count} << page_size_log2_, 64));
  }
  return pages_;
}

void GuestMemoryBuffer::FinishPages() {
  if (!mapped_buffer_) return;
  queue_.Call([this](IDeviceContext* context) { context->UnmapBuffer(mapped_buffer_, MAP_WRITE); });
}

void GuestMemoryBuffer::UploadPages(uint32_t start, uint32_t size, uint32_t place) {
  is_transitioned_ = false;
  // The source and the address are captured by value, as the next StartPages replaces both
  // members, perhaps before a recorded call runs.
  queue_.Call([this, start, size, place, source = mapped_buffer_, data = pages_ + place](IDeviceContext* context) {
    if (!source) return Update(context, start, size, data);
    context->CopyBuffer(source, place, buffer_, start, size, NoteCopy(start, size));
  });
}

void GuestMemoryBuffer::Upload(uint32_t start, uint32_t size, const void* data) {
  is_transitioned_ = false;
  // A recorded call runs after the caller's data may be gone, so it needs a copy; otherwise the
  // data is used directly.
  if (queue_.IsRecording()) data = queue_.CopyData(data, size);
  queue_.Call([=, this](IDeviceContext* context) { Update(context, start, size, data); });
}

void GuestMemoryBuffer::Update(IDeviceContext* context, uint32_t start, uint32_t size, const void* data) {
  context->UpdateBuffer(buffer_, start, size, data, NoteCopy(start, size));
}

// Whether the copy must wait for those before it.
RESOURCE_STATE_TRANSITION_MODE GuestMemoryBuffer::NoteCopy(uint32_t start, uint32_t size) {
  // The last page is that of the last byte, so size must not be 0.
  const auto first = upload_stamps_.begin() + (start >> page_size_log2_);
  const auto end = upload_stamps_.begin() + ((start + size - 1) >> page_size_log2_) + 1;
  const bool needs_barrier =
      buffer_->GetState() != RESOURCE_STATE_COPY_DEST || std::find(first, end, upload_generation_) != end;
  if (needs_barrier) {
    // With generation 5, a second copy into a page stamped 5 asks for a transition and begins
    // generation 6. Other pages stamped 5 can then be copied into once more without one.
    ++upload_generation_;
  } else {
    unbarriered_uploads_.fetch_add(1, std::memory_order_relaxed);
  }
  std::fill(first, end, upload_generation_);
  return needs_barrier ? RESOURCE_STATE_TRANSITION_MODE_TRANSITION : RESOURCE_STATE_TRANSITION_MODE_NONE;
}

void GuestMemoryBuffer::TransitionForDraws() {
  // Nothing was uploaded since the last call: Upload and UploadPages clear the flag.
  if (is_transitioned_) return;
  queue_.Call([buffer = buffer_](IDeviceContext* context) {
    StateTransitionDesc transition;
    transition.pResource = buffer;
    transition.NewState = RESOURCE_STATE_INDEX_BUFFER | RESOURCE_STATE_SHADER_RESOURCE;
    context->TransitionResourceStates(1, &transition);
  });
  is_transitioned_ = true;
}

}  // namespace velt_renderer
