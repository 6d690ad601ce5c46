/*
 * Makes Vulkan pipeline caches, from saved bytes if asked to, and hands their contents out to be
 * saved. What is saved is a Header followed by the driver's bytes: GetData writes it, and Unwrap
 * checks it before Create shows the bytes to the driver. Loading and storing are separate bits of
 * the mode, so a cache may do either, both or neither.
 */
#include "pipeline_cache.h"

#define XXH_INLINE_ALL
#include <xxhash.h>

#include <cstring>
#include <span>

namespace Diligent {
namespace {

class DataBlob final : public IDataBlob {
 public:
  explicit DataBlob(std::vector<uint8_t> data) : m_Data(std::move(data)) {}
  size_t GetSize() const override { return m_Data.size(); }
  const void* GetConstDataPtr() const override { return m_Data.data(); }

 private:
  const std::vector<uint8_t> m_Data;
};

// Ahead of the driver's bytes: not every driver survives damaged ones.
struct Header {
  // The defaults of Magic and Version are also what Unwrap compares with, so a change of the
  // layout needs a new Version for older data to be turned away.
  uint32_t Magic = 0x43504B51;
  uint32_t Version = 1;
  uint64_t Size = 0;
  uint64_t Hash = 0;
};

// The driver's bytes, or none when anything about them is wrong. Whether they fit the driver is its own check.
std::span<const uint8_t> Unwrap(const void* data, size_t size) {
  Header header;
  if (!data || size < sizeof header) return {};
  // Copied out, since the caller's bytes may not be aligned for a Header.
  std::memcpy(&header, data, sizeof header);
  const std::span bytes(static_cast<const uint8_t*>(data) + sizeof header, size - sizeof header);
  // Size is compared before the hash is taken, so data that was cut short fails early: 100 bytes
  // in all must state a Size of 76 behind the 24 of the header.
  const bool is_sound = header.Magic == Header().Magic && header.Version == Header().Version &&
                        header.Size == bytes.size() && header.Hash == XXH3_64bits(bytes.data(), bytes.size());
  // The span points into the caller's memory, which must last until the driver has read it.
  return is_sound ? bytes : std::span<const uint8_t>();
}

}  // namespace

RefPtr<PipelineStateCacheVkImpl> PipelineStateCacheVkImpl::Create(RenderDeviceVkImpl& device,
                                                                  const PipelineStateCacheCreateInfo& info) {
  RefPtr<PipelineStateCacheVkImpl> cache = new PipelineStateCacheVkImpl(device, info.Desc);
  VulkanDevice& vulkan = device.Vulkan();
  VkPipelineCacheCreateInfo create{VK_STRUCTURE_TYPE_PIPELINE_CACHE_CREATE_INFO};
  if (info.Desc.Mode & PIPELINE_STATE_CACHE_MODE_LOAD) {
    const std::span<const uint8_t> bytes = Unwrap(info.pCacheData, info.CacheDataSize);
    // A size of 0 just means that nothing was saved yet, which deserves no warning.
    if (info.CacheDataSize != 0 && bytes.empty()) {
      KIT_WARNING("pipeline cache \"%s\": %zu bytes are damaged: begun anew", cache->GetName(), info.CacheDataSize);
    }
    create.initialDataSize = bytes.size();
    create.pInitialData = bytes.data();
  }
  VkResult result = vulkan.Api.vkCreatePipelineCache(vulkan.Handle, &create, nullptr, &cache->m_Handle);
  // Bytes that pass the check may still be refused by the driver, so it gets a second try with an
  // empty cache before this counts as a failure.
  if (result != VK_SUCCESS && create.initialDataSize != 0) {
    create.initialDataSize = 0;
    result = vulkan.Api.vkCreatePipelineCache(vulkan.Handle, &create, nullptr, &cache->m_Handle);
  }
  if (!vulkan.Check(result, "making pipeline cache \"%s\"", cache->GetName())) return nullptr;
  vulkan.Name(VK_OBJECT_TYPE_PIPELINE_CACHE, cache->m_Handle, cache->GetName());
  return cache;
}

PipelineStateCacheVkImpl::~PipelineStateCacheVkImpl() {
  if (m_Handle) m_Device.Api().vkDestroyPipelineCache(m_Device.GetVkDevice(), m_Handle, nullptr);
}

RefPtr<IDataBlob> PipelineStateCacheVkImpl::GetData() {
  if (!(m_Mode & PIPELINE_STATE_CACHE_MODE_STORE)) return nullptr;
  VulkanDevice& vulkan = m_Device.Vulkan();
  // The size is asked for first and the bytes are fetched after. Pipelines made in between can
  // enlarge the cache, and then both steps are repeated.
  for (;;) {
    size_t size = 0;
    if (!vulkan.Check(vulkan.Api.vkGetPipelineCacheData(vulkan.Handle, m_Handle, &size, nullptr),
                      "reading pipeline cache \"%s\"", GetName())) {
      return nullptr;
    }
    std::vector<uint8_t> data(sizeof(Header) + size);
    uint8_t* bytes = data.data() + sizeof(Header);
    const VkResult result = vulkan.Api.vkGetPipelineCacheData(vulkan.Handle, m_Handle, &size, bytes);
    if (result == VK_INCOMPLETE) continue;  // it has grown since
    if (!vulkan.Check(result, "reading pipeline cache \"%s\"", GetName())) return nullptr;
    // The driver may have written less than it announced, and size now holds the true count.
    // Shrinking a vector doesn't move it, so bytes stays valid for the hash below.
    data.resize(sizeof(Header) + size);
    Header header;
    header.Size = size;
    header.Hash = XXH3_64bits(bytes, size);
    std::memcpy(data.data(), &header, sizeof header);
    return new DataBlob(std::move(data));
  }
}

}  // namespace Diligent
