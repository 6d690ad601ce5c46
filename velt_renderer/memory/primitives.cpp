/*
 * Keeps the index data for draws in two GPU buffers: an immutable one that is filled once, and a
 * 32 MB one for the indices converted during a frame. Converted indices are first written to
 * staging_, at the place that a request hands out, and UploadConverted then sends what was added
 * since the last upload. The two byte marks only grow within a frame, and EndFrame sets both back
 * to zero. BufferOf picks the buffer that goes with a processed draw.
 */
#include "velt_renderer/memory/primitives.h"

#include "graphics/registers/repeated_lines.h"
#include "rex/logging.h"

namespace velt_renderer {

using namespace Diligent;
using rex::graphics::IndexSource;

namespace {

constexpr uint32_t kConvertedSize = 32 << 20;

}  // namespace

Primitives::Primitives(const rex::graphics::GuestRegisters& registers, rex::memory::Memory& memory,
                       rex::graphics::SharedMemory& shared_memory, IRenderDevice* device, RecordQueue& queue)
    : PrimitiveProcessor(registers, memory, shared_memory), device_(device), queue_(queue) {}

bool Primitives::Initialize() {
  // Neither fans, loops and quads nor points and rectangles: pipelines then need one form each.
  if (!InitializeCommon({.full_32bit_indices = true})) return false;
  BufferDesc desc;
  desc.Name = "VeltRenderer converted indices";
  desc.Size = kConvertedSize;
  desc.BindFlags = BIND_INDEX_BUFFER;
  converted_buffer_ = device_->CreateBuffer(desc);
  staging_ = std::make_unique_for_overwrite<Block[]>(kConvertedSize / sizeof(Block));  // most is never touched
  return converted_buffer_ != nullptr;
}

bool Primitives::InitializeBuiltinIndexBuffer(uint64_t size, const Fill& fill) {
  // One block more than the division gives, as it rounds down: 40 bytes need 3 blocks, not 2.
  const auto contents = std::make_unique<Block[]>(size / sizeof(Block) + 1);
  fill(contents.get());
  BufferDesc desc;
  desc.Name = "VeltRenderer built-in indices";
  desc.Size = size;
  desc.BindFlags = BIND_INDEX_BUFFER;
  desc.Usage = USAGE_IMMUTABLE;
  const BufferData data{contents.get(), size};
  builtin_buffer_ = device_->CreateBuffer(desc, &data);
  return builtin_buffer_ != nullptr;
}

// Indices lie in the buffer as they do in guest memory, modulo 16, so that both are read and written by whole vectors.
// But an index buffer must begin at a multiple of its indices' size.
Primitives::IndexArea Primitives::RequestHostConvertedIndexBufferForCurrentFrame(
    bool is_32bit, uint32_t count, std::optional<uint32_t> alignment_address) {
  const uint64_t size = uint64_t{count} * (is_32bit ? 4 : 2) + (alignment_address ? 16 : 0);
  const uint32_t start = (converted_used_ + 3) & ~3u;
  // The sum has 64 bits, so a huge count can't wrap around. A refused request leaves
  // converted_used_ as it was, and a smaller one may still fit.
  if (start + size > kConvertedSize) {
    if (const char* end = rex::graphics::RepeatedLineEnd("converted indices")) {
      rex::log::Error("[velt_renderer] converted indices: the frame needs more than {} MB{}", kConvertedSize >> 20,
                      end);
    }
    return {};
  }
  uint32_t offset = start;
  // Moves on by less than 16 bytes, until the offset equals the address modulo 16; the 16 bytes
  // added to the size leave room for that. With 16-bit indices at 0x1006 and a start of 20 it
  // moves by 2: 22 and 0x1006 both leave 6. This carries over to the pointer because Block is
  // aligned to 16.
  if (alignment_address) offset += ((*alignment_address & (is_32bit ? ~3u : ~1u)) - start) & 15;
  converted_used_ = static_cast<uint32_t>(start + size);
  return {&staging_[0].bytes[0] + offset, offset};
}

bool Primitives::UploadConverted() {
  if (converted_used_ <= converted_uploaded_) return false;
  const uint32_t offset = converted_uploaded_, size = converted_used_ - converted_uploaded_;
  const void* data = &staging_[0].bytes[0] + offset;
  // While the queue records, the call gets a copy of the bytes: after EndFrame, the next frame's
  // indices are written over the same part of staging_.
  if (queue_.IsRecording()) data = queue_.CopyData(data, size);
  queue_.Call([=, buffer = converted_buffer_](IDeviceContext* context) {
    context->UpdateBuffer(buffer, offset, size, data, RESOURCE_STATE_TRANSITION_MODE_TRANSITION);
  });
  converted_uploaded_ = converted_used_;
  return true;
}

void Primitives::EndFrame() {
  PrimitiveProcessor::EndFrame();
  converted_used_ = 0;
  converted_uploaded_ = 0;
}

Primitives::IndexBuffer Primitives::BufferOf(const ProcessOutput& output) const {
  switch (output.index_source) {
    case IndexSource::kHostConverted:
      return {converted_buffer_, output.index_handle};
    case IndexSource::kHostBuiltinAuto:
    case IndexSource::kHostBuiltinForDma:
      return {builtin_buffer_, output.index_handle};
    default:
      return {};
  }
}

}  // namespace velt_renderer
