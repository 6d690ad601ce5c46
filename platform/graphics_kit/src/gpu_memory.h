// Memory for buffers and textures, cut from large pages: Vulkan allows few allocations, and each is slow.
#pragma once

#include <map>
#include <memory>
#include <mutex>
#include <vector>

#include "graphics_kit/thread_pool.h"
#include "vulkan_device.h"

namespace Diligent {

enum class MemoryUse {
  kDevice,    // fastest for the GPU
  kUpload,    // written by the processor, coherent
  kReadBack,  // read by the processor, cached where that can be had
};

struct MemoryPage;

struct MemoryKind {
  uint32_t Type = 0;
  bool IsImage = false;   // buffers and images keep apart, as their neighbourhood has rules of its own
  bool IsMapped = false;  // for the processor
  bool operator==(const MemoryKind&) const = default;
};

struct MemoryBlock {
  MemoryPage* Page = nullptr;
  VkDeviceMemory Memory = VK_NULL_HANDLE;
  VkDeviceSize Offset = 0;
  VkDeviceSize Size = 0;
  uint8_t* Mapped = nullptr;  // for uploading and reading back
  explicit operator bool() const { return Page != nullptr; }
};

// Any thread may allocate and free.
class GpuMemory {
 public:
  explicit GpuMemory(VulkanDevice& device);
  ~GpuMemory();
  // They warm up memory before anything lies there. To be set once, and to end before this does.
  void SetThreads(IThreadPool* threads) { m_Threads = threads; }

  // An empty block, with a message that names the object, when there is no more memory.
  MemoryBlock Allocate(const VkMemoryRequirements& requirements, MemoryUse use, bool is_image, const char* name);
  void Free(MemoryBlock& block);

  // A buffer with memory of its own, whose name the tools see. Without a handle, and with a message, when refused.
  struct Buffer {
    VkBuffer Handle = VK_NULL_HANDLE;
    MemoryBlock Memory;
  };
  Buffer CreateBuffer(uint64_t size, VkBufferUsageFlags usage, MemoryUse use, const char* name);
  void Destroy(Buffer& buffer);

  struct Statistics {
    uint64_t Used = 0, Pages = 0, HostVisibleUsed = 0, HostVisiblePages = 0;
    uint32_t PageCount = 0;
  };
  Statistics GetStatistics() const;

 private:
  std::optional<uint32_t> FindType(uint32_t allowed, MemoryUse use) const;
  MemoryBlock TakeFromPages(const MemoryKind& kind, const VkMemoryRequirements& requirements);
  MemoryBlock TakeFrom(MemoryPage& page, const VkMemoryRequirements& requirements);
  std::unique_ptr<MemoryPage> MakePage(const MemoryKind& kind, VkDeviceSize size);
  void WarmUp(MemoryPage& page);

  VulkanDevice& m_Device;
  IThreadPool* m_Threads = nullptr;  // null: none
  std::mutex m_MakingMutex;          // of who makes a page: nobody else makes another at the same time
  mutable std::mutex m_Mutex;        // guards the pages, and is never held over a call of the driver
  std::vector<std::unique_ptr<MemoryPage>> m_Pages;
};

}  // namespace Diligent
