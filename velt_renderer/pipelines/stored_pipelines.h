// What earlier runs of the game leave for this one, and this one for the next: its shaders and pipelines, made again
// before they are drawn with, and the driver's own cache of them.
#pragma once

#include <atomic>
#include <chrono>
#include <filesystem>
#include <optional>
#include <string>
#include <thread>
#include <vector>

#include "velt_renderer/pipelines/first_draws.h"
#include "velt_renderer/pipelines/pipeline_cache.h"
#include "velt_renderer/pipelines/pipeline_storage.h"
#include "velt_renderer/pipelines/record_replay.h"
#include "velt_renderer/pipelines/shader_cache.h"

namespace velt_renderer {

// The renderer's thread; the driver's cache is written on a thread of its own.
class StoredPipelines {
 public:
  StoredPipelines(Diligent::IRenderDevice* device, ShaderCache& shaders, PipelineCache& pipelines)
      : device_(device), shaders_(shaders), pipelines_(pipelines), first_draws_(std::in_place, device, pipelines) {}
  ~StoredPipelines();  // waits for a save
  StoredPipelines(const StoredPipelines&) = delete;

  // Before the first draw. Files are named after the base: a folder and a name.
  void Open(const std::filesystem::path& base);
  // Between that and the first frame's end, whenever there is nothing else to do. True when the GPU drew with some.
  bool GoOn(Diligent::IDeviceContext* context);
  void EndFrame();

  // Drawn with for the first time. `settles` anew: the cache is written when no such pipeline came for a while.
  void NotePipeline(const StoredPipeline& record);
  void NoteNewPipelines(uint32_t count, bool settles);

 private:
  void CreateSome();
  void SaveWhenSettled();
  void Save();

  Diligent::IRenderDevice* const device_;
  ShaderCache& shaders_;
  PipelineCache& pipelines_;
  std::optional<PipelineStorage> storage_;  // without it nothing is stored
  RecordReplay replay_{device_, shaders_, pipelines_};
  std::vector<RecordReplay::Pipeline> to_create_;
  std::vector<const PipelineCache::Entry*> compiling_;  // of the stored ones
  std::optional<FirstDraws> first_draws_;               // until the game draws
  size_t stored_count_ = 0;
  std::chrono::steady_clock::time_point opened_;

  Diligent::RefPtr<Diligent::IPipelineStateCache> state_cache_;
  std::filesystem::path state_cache_path_;
  uint32_t new_pipelines_ = 0;  // since the last save
  uint32_t frames_without_new_ = 0;
  uint32_t frames_since_save_ = 0x7FFFFFFF;  // the first one need not wait
  std::thread save_thread_;
  std::atomic<bool> is_saving_{false};
  std::atomic<bool> save_failed_{false};
};

}  // namespace velt_renderer
