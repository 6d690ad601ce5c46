/*
 * Saves the device's pipeline cache to a file and makes a cache from such a file. Writing goes to
 * a temporary file that then takes the place of the old one, so a failed write leaves the old one
 * as it was.
 */
#include "velt_renderer/draws/state_cache_file.h"

#include <fstream>
#include <string>
#include <system_error>

namespace velt_renderer {

using namespace Diligent;

uint64_t WriteStateCache(IPipelineStateCache& cache, const std::filesystem::path& path) {
  const RefPtr<IDataBlob> data = cache.GetData();
  if (!data) return 0;
  // Beside the target, so the rename stays within one directory.
  const std::filesystem::path temporary = std::filesystem::path(path) += ".tmp";
  std::ofstream file(temporary, std::ios::binary | std::ios::trunc);
  file.write(static_cast<const char*>(data->GetConstDataPtr()), static_cast<std::streamsize>(data->GetSize()));
  file.close();  // what a full disk refuses shows here at the latest
  std::error_code error;
  if (!file.fail()) std::filesystem::rename(temporary, path, error);
  if (!file.fail() && !error) return data->GetSize();
  std::filesystem::remove(temporary, error);
  // 0 tells the caller that nothing was stored.
  return 0;
}

RefPtr<IPipelineStateCache> OpenStateCache(IRenderDevice* device, const std::filesystem::path& path) {
  std::ifstream file(path, std::ios::binary);
  const std::string bytes(std::istreambuf_iterator<char>(file), {});
  PipelineStateCacheCreateInfo info;
  info.Desc.Name = "VeltRenderer pipeline cache";
  info.Desc.Mode = PIPELINE_STATE_CACHE_MODE_LOAD_STORE;
  // A file that is missing or can't be opened gives no bytes, and the cache is created without
  // initial data.
  info.pCacheData = bytes.empty() ? nullptr : bytes.data();
  info.CacheDataSize = bytes.size();
  return device->CreatePipelineStateCache(info);
}

}  // namespace velt_renderer
