/*
 * Brings back the pipelines of earlier runs and keeps the driver's cache on disk up to date. Open
 * reads the records, requests their shader translations and fills to_create_; GoOn and EndFrame
 * then turn that list into pipelines a few at a time. EndFrame also flushes the record storage and
 * decides whether the driver's cache is due to be written. The save thread reports back through
 * two atomics, and the other state belongs to the renderer's thread.
 */
#include "velt_renderer/pipelines/stored_pipelines.h"

#include <algorithm>
#include <system_error>
#include <utility>

#include "rex/filesystem.h"
#include "rex/logging.h"
#include "velt_renderer/device/elapsed_time.h"
#include "velt_renderer/pipelines/state_cache_file.h"

namespace velt_renderer {

using namespace Diligent;

namespace {

namespace fs = std::filesystem;
using Clock = std::chrono::steady_clock;

// Appends and doesn't replace an extension: "saves/game.v2" becomes "saves/game.v2.vkcache".
fs::path WithEnding(fs::path path, const char* ending) { return path += ending; }

}  // namespace

StoredPipelines::~StoredPipelines() {
  if (save_thread_.joinable()) save_thread_.join();
}

void StoredPipelines::Open(const fs::path& base) {
  state_cache_path_ = WithEnding(base, ".vkcache");
  state_cache_ = OpenStateCache(device_, state_cache_path_);
  if (state_cache_) pipelines_.SetStateCache(state_cache_);
  const fs::path path = WithEnding(base, ".pipelines");
  StoredRecords records;
  // On failure storage_ is emptied again, which NotePipeline and EndFrame test for. The driver's
  // cache set above stays in use.
  if (!storage_.emplace().Open(path, records)) {
    storage_.reset();
    return;
  }
  RecordReplay::Work work = replay_.Prepare(records);
  for (const auto& [shader, modification] : work.translations) {
    bool pending;
    shaders_.RequestTranslation(*shader, modification, pending);
  }
  to_create_ = std::move(work.pipelines);
  shaders_.SetStorage(&*storage_);
  stored_count_ = records.pipelines.size();
  opened_ = Clock::now();

  // With an error code a missing file doesn't throw; the log then says 0 KB.
  std::error_code error;
  const uintmax_t cache_size = fs::file_size(state_cache_path_, error);
  rex::log::Info(
      "[velt_renderer] pipeline storage {}: {} shaders, {} translations and {} pipelines from earlier runs; pipeline "
      "cache {} KB",
      rex::path_to_utf8(path), records.shaders.size(), records.translations.size(), records.pipelines.size(),
      error ? 0 : cache_size / 1024);
}

// Whatever a draw needs waits behind those that are being made.
void StoredPipelines::CreateSome() {
  constexpr size_t kMostAtOnce = 16;
  if (to_create_.empty()) return;
  // Finished ones make room first, since the loop below goes by how many are still compiling.
  std::erase_if(compiling_, [](const PipelineCache::Entry* entry) {
    return entry->pipeline->GetStatus() != PIPELINE_STATE_STATUS_COMPILING;
  });
  for (size_t i = 0; i < to_create_.size() && compiling_.size() < kMostAtOnce;) {
    PipelineCache::Entry* entry;
    // False leaves the pipeline in the list for a later call. True with a null entry drops it
    // without taking one of the 16 places.
    if (!replay_.Create(to_create_[i], entry)) {
      ++i;
      continue;
    }
    if (entry) compiling_.push_back(entry);
    if (entry && first_draws_) first_draws_->Add(*entry, to_create_[i].record.key);
    // The last one fills the gap, so i stays to look at it next. The key has to be read before
    // this overwrites it.
    to_create_[i] = to_create_.back();
    to_create_.pop_back();
  }
  if (!to_create_.empty()) return;
  // Comes once: only Open fills the list, and an empty one returns at the top.
  rex::log::Info(
      "[velt_renderer] pipeline storage: the {} stored pipelines created in {:.0f} ms after the first draw (their "
      "compilation continues on DiligentCore's threads); {} pipelines with the resource signature, {} with their own "
      "layout (D131)",
      stored_count_, MillisecondsSince(opened_), pipelines_.signature_pipelines(), pipelines_.own_layout_pipelines());
}

void StoredPipelines::NotePipeline(const StoredPipeline& record) {
  if (storage_) storage_->AppendPipeline(record);
  NoteNewPipelines(1, true);
}

void StoredPipelines::NoteNewPipelines(uint32_t count, bool settles) {
  new_pipelines_ += count;
  // A count that doesn't settle anew still asks for a save, but doesn't put it off.
  if (settles && count != 0) frames_without_new_ = 0;
}

bool StoredPipelines::GoOn(IDeviceContext* context) {
  CreateSome();
  return first_draws_ && first_draws_->DrawSome(context);
}

void StoredPipelines::EndFrame() {
  // From here on CreateSome has nowhere to add first draws and GoOn gives false.
  first_draws_.reset();
  CreateSome();
  if (storage_) storage_->Flush();
  SaveWhenSettled();
}

void StoredPipelines::SaveWhenSettled() {
  constexpr uint32_t kSettled = 600, kBetweenSaves = 18000;  // frames
  if (save_failed_.exchange(false)) {
    // The failed save had already taken the count, so at least 1 is put back to get past the test
    // for 0 below.
    new_pipelines_ = std::max(new_pipelines_, 1u);
    frames_without_new_ = 0;
    frames_since_save_ = 0x80000000;  // again as soon as things have settled
  } else {
    ++frames_since_save_;
  }
  if (new_pipelines_ == 0) return;
  ++frames_without_new_;
  if (frames_without_new_ < kSettled || frames_since_save_ < kBetweenSaves || !to_create_.empty()) return;
  Save();
  frames_since_save_ = 0;
}

void StoredPipelines::Save() {
  if (!state_cache_ || state_cache_path_.empty() || is_saving_) return;
  // The earlier thread is at its end, as is_saving_ is false. It must still be joined: assigning
  // to a joinable std::thread ends the program.
  if (save_thread_.joinable()) save_thread_.join();
  is_saving_ = true;
  // The count is taken here on the renderer's thread, so pipelines noted during the write count
  // for the next save. The thread holds its own reference to the cache, but uses `this` too, which
  // is why the destructor joins.
  save_thread_ = std::thread([this, cache = state_cache_, count = std::exchange(new_pipelines_, 0)] {
    const Clock::time_point start = Clock::now();
    const uint64_t size = WriteStateCache(*cache, state_cache_path_);
    if (size == 0) save_failed_ = true;
    if (size != 0) {
      rex::log::Info("[velt_renderer] pipeline cache saved: {} KB, {} new pipelines, in {:.0f} ms on its own thread",
                     size / 1024, count, MillisecondsSince(start));
    }
    is_saving_ = false;
  });
}

}  // namespace velt_renderer
