/*
 * Carries the bytes of Diligent's pipeline state cache to a file and back: one function writes
 * what the cache holds now, the other creates a cache that starts with what was read.
 */
#include "velt_renderer/pipelines/state_cache_file.h"

#include <string>

#include "files/files.h"

namespace velt_renderer {

using namespace Diligent;

uint64_t WriteStateCache(IPipelineStateCache& cache, const std::filesystem::path& path) {
  const RefPtr<IDataBlob> data = cache.GetData();
  if (!data) return 0;
  const std::string_view bytes(static_cast<const char*>(data->GetConstDataPtr()), data->GetSize());
  return files::ReplaceWhole(path, bytes) ? bytes.size() : 0;
}

RefPtr<IPipelineStateCache> OpenStateCache(IRenderDevice* device, const std::filesystem::path& path) {
  std::string bytes;
  files::ReadWhole(path, bytes);
  PipelineStateCacheCreateInfo info;
  info.Desc.Name = "VeltRenderer pipeline cache";
  info.Desc.Mode = PIPELINE_STATE_CACHE_MODE_LOAD_STORE;
  // With nothing read, the cache gets a null pointer and size 0.
  info.pCacheData = bytes.empty() ? nullptr : bytes.data();
  info.CacheDataSize = bytes.size();
  return device->CreatePipelineStateCache(info);
}

}  // namespace velt_renderer
