// The renderer's index buffers: the immutable built-in one, and one for the indices that are converted each frame.
#pragma once

#include <memory>
#include <vector>

#include "graphics/primitives/primitive_processor.h"
#include "graphics_kit/render_device.h"
#include "velt_renderer/device/record_queue.h"

namespace velt_renderer {

// A draw, in the order of its calls: Process, UploadConverted, then the draw with the buffer of its index source.
class Primitives final : public rex::graphics::PrimitiveProcessor {
 public:
  Primitives(const rex::graphics::GuestRegisters& registers, rex::memory::Memory& memory,
             rex::graphics::SharedMemory& shared_memory, Diligent::IRenderDevice* device, RecordQueue& queue);

  bool Initialize();
  bool UploadConverted();  // true when there was something to upload
  void EndFrame();

  struct IndexBuffer {
    Diligent::IBuffer* buffer = nullptr;
    uint64_t offset = 0;
  };
  // Of converted and built-in indices; nothing for the other sources.
  IndexBuffer BufferOf(const ProcessOutput& output) const;

 private:
  bool InitializeBuiltinIndexBuffer(uint64_t size, const Fill& fill) override;
  IndexArea RequestHostConvertedIndexBufferForCurrentFrame(bool is_32bit, uint32_t count,
                                                           std::optional<uint32_t> alignment_address) override;

  struct alignas(16) Block {
    uint8_t bytes[16];
  };

  Diligent::IRenderDevice* const device_;
  RecordQueue& queue_;
  Diligent::RefPtr<Diligent::IBuffer> builtin_buffer_;
  Diligent::RefPtr<Diligent::IBuffer> converted_buffer_;
  std::unique_ptr<Block[]> staging_;  // what the converted buffer holds, or will
  uint32_t converted_used_ = 0;       // bytes, of this frame
  uint32_t converted_uploaded_ = 0;
};

}  // namespace velt_renderer
