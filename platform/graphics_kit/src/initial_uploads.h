// First contents of buffers and textures. Any thread makes resources; the context records what fills them ahead of
// its own work at the next flush.
#pragma once

#include "buffer.h"
#include "texture.h"

namespace Diligent {

// A buffer that the processor fills for one copy.
class StagingBuffer final : public RetiredObject {
 public:
  // Null, with a message, when there is no memory.
  static std::unique_ptr<StagingBuffer> Create(RenderDeviceVkImpl& device, uint64_t size, const char* name);
  ~StagingBuffer();
  // Frees it when the GPU has done what is recorded now.
  static void Retire(std::unique_ptr<StagingBuffer> buffer);

  uint8_t* Data() const { return m_Buffer.Memory.Mapped; }
  VkBuffer Handle() const { return m_Buffer.Handle; }

 private:
  explicit StagingBuffer(RenderDeviceVkImpl& device) : m_Device(device) {}
  void Destroy() noexcept override { delete this; }

  RenderDeviceVkImpl& m_Device;
  GpuMemory::Buffer m_Buffer;
};

// Rows of texels as they lie in memory, put without gaps where a copy into a texture takes them from.
struct TexelRows {
  uint64_t RowBytes = 0;
  uint32_t RowCount = 0;
  uint32_t SliceCount = 1;
  uint64_t Size() const { return RowBytes * RowCount * SliceCount; }
  void Pack(const TextureSubResData& source, uint8_t* target) const;
};
TexelRows GetTexelRows(TEXTURE_FORMAT format, const Box& box);
// Whether its texels can be copied from memory: not those of several samples, nor depth and stencil at once.
bool TakesTexels(const TextureVkImpl& texture);
// Cuts the box to the mip level, whose last blocks may reach beyond it. False when nothing is left, or no whole blocks.
bool ClipBox(const TextureDesc& desc, uint32_t mip_level, Box& box);
VkBufferImageCopy GetCopyRegion(const TextureVkImpl& texture, uint32_t mip_level, uint32_t slice, const Box& box);

class InitialUploads {
 public:
  explicit InitialUploads(RenderDeviceVkImpl& device) : m_Device(device) {}

  bool Add(BufferVkImpl& buffer, const BufferData& data);
  bool Add(TextureVkImpl& texture, const TextureData& data);
  bool IsEmpty() const { return !m_HasAny.load(std::memory_order_acquire); }
  void Record(VkCommandBuffer commands);  // on the context's thread
  void Clear();

 private:
  struct Upload {
    RefPtr<BufferVkImpl> Buffer;
    uint64_t Size = 0;
    RefPtr<TextureVkImpl> Texture;
    RESOURCE_STATE FinalState = RESOURCE_STATE_UNKNOWN;  // of the texture: later ones are recorded behind this
    std::vector<VkBufferImageCopy> Regions;
    std::unique_ptr<StagingBuffer> Staging;
  };
  void Add(Upload upload);
  std::vector<Upload> Take();

  RenderDeviceVkImpl& m_Device;
  std::mutex m_Mutex;  // guards the list
  std::vector<Upload> m_Uploads;
  std::atomic<bool> m_HasAny = false;
};

}  // namespace Diligent
