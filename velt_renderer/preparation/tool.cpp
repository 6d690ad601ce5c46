// The renderer's jobs that run in place of the game: making a list of its pipelines, and compiling all of them.
#include <algorithm>
#include <chrono>
#include <optional>
#include <thread>

#include "rex/filesystem.h"
#include "rex/logging.h"
#include "velt_renderer/device/device.h"
#include "velt_renderer/device/elapsed_time.h"
#include "velt_renderer/flags.h"
#include "velt_renderer/pipelines/pipeline_cache.h"
#include "velt_renderer/pipelines/pipeline_storage.h"
#include "velt_renderer/pipelines/record_replay.h"
#include "velt_renderer/pipelines/shader_cache.h"
#include "velt_renderer/pipelines/state_cache_file.h"
#include "velt_renderer/preparation/pipeline_list.h"
#include "velt_renderer/preparation/progress_file.h"
#include "velt_renderer/preparation/stamp.h"
#include "velt_renderer/velt_renderer.h"

namespace velt_renderer {

namespace {

namespace fs = std::filesystem;
using rex::cvar::Describe;
using rex::cvar::FlagRegistrar;
using Clock = std::chrono::steady_clock;

// The first two hold the path of the file to be written, and a value that isn't empty is also what
// asks for the job.
rex::cvar::TextFlag prepare_pipelines;
rex::cvar::TextFlag make_pipeline_list;
rex::cvar::TextFlag pipeline_list_inputs;

const FlagRegistrar tool_flags[] = {
    FlagRegistrar(
        Describe("velt_renderer_prepare_pipelines", flags::kCategory,
                 "Tool mode (D129): compile the pipeline list beside the executable and the stored pipelines "
                 "for this GPU and driver, write the progress to this file, and quit without starting the game "
                 "(the launcher's \"Compiling shaders\")",
                 prepare_pipelines))
        .lifecycle(rex::cvar::Lifecycle::kStartOnly),
    FlagRegistrar(Describe("velt_renderer_make_pipeline_list", flags::kCategory,
                           "Tool mode (D129): write a pipeline list to this file from the stored pipelines named by "
                           "velt_renderer_pipeline_list_inputs, and quit without starting the game",
                           make_pipeline_list))
        .lifecycle(rex::cvar::Lifecycle::kStartOnly),
    FlagRegistrar(
        Describe("velt_renderer_pipeline_list_inputs", flags::kCategory,
                 "The stored pipelines (<TITLEID>.pipelines files) a pipeline list is made from, separated by "
                 "'|' (D129)",
                 pipeline_list_inputs))
        .lifecycle(rex::cvar::Lifecycle::kStartOnly),
};

// Empty pieces are dropped: "a||b|" gives the two paths a and b.
std::vector<fs::path> SplitPaths(std::string_view text) {
  std::vector<fs::path> paths;
  while (!text.empty()) {
    const size_t end = std::min(text.find('|'), text.size());
    if (end != 0) paths.push_back(rex::to_path(text.substr(0, end)));
    // The last piece has no separator behind it, and remove_prefix must not be asked for more than
    // is left.
    text.remove_prefix(std::min(end + 1, text.size()));
  }
  return paths;
}

// Reads the game's own shaders first, since the stored ones are expressed through them, then makes
// the list and writes it. The list's file isn't touched until MakePipelineList has succeeded.
bool MakeList(const Profile& profile, const fs::path& game_data) {
  const std::vector<fs::path> inputs = SplitPaths(pipeline_list_inputs.value());
  if (inputs.empty() || profile.title_id == 0 || !profile.read_shader_archive) {
    rex::log::Error(
        "[velt_renderer] make_pipeline_list: no inputs, or the profile names no title, no shader files and no archive "
        "reader");
    return false;
  }
  GameShaders game;
  if (!game.Load(game_data, profile)) {
    rex::log::Error("[velt_renderer] make_pipeline_list: no shader found in the game's files");
    return false;
  }
  PipelineList list;
  PipelineListStats stats;
  if (!MakePipelineList(game, profile.title_id, inputs, list, stats)) return false;
  const std::string path = make_pipeline_list.value();
  if (!list.Write(rex::to_path(path))) {
    rex::log::Error("[velt_renderer] make_pipeline_list: cannot write {}", path);
    return false;
  }
  rex::log::Info(
      "[velt_renderer] make_pipeline_list: {} from {} storages: {} of {} shaders ({} pixel, {} vertex of which {} with "
      "their exports linked to a pixel shader; {} not in the game's files, {} of them vertex shaders patched beyond "
      "their vertex layout and exports), {} translations and {} pipelines ({} and {} left out with their shaders)",
      path, stats.storages, list.shaders.size(), stats.shaders, stats.pixel_shaders, stats.vertex_shaders,
      stats.linked_vertex_shaders, stats.shaders_left_out, stats.patched_beyond, stats.translations, stats.pipelines,
      stats.translations_left_out, stats.pipelines_left_out);
  return true;
}

// Makes everything that the records name, a step at a time.
class Compilation {
 public:
  // The members are set up in the order of their declaration, which matters here: Prepare needs
  // replay_, and the two counts are taken from work_ while it is still whole. The caches are held
  // by reference and must outlive this object.
  Compilation(const StoredRecords& records, Diligent::IRenderDevice* device, ShaderCache& shaders,
              PipelineCache& pipelines)
      : shaders_(shaders),
        replay_(device, shaders, pipelines),
        work_(replay_.Prepare(records)),
        translation_count_(work_.translations.size()),
        pipeline_count_(work_.pipelines.size()) {}

  // Asks for all that is not there yet. False when there is nothing left.
  bool Continue() {
    // A translation leaves the list as soon as it isn't pending, whatever came of it: failed()
    // counts pipelines alone.
    std::erase_if(work_.translations, [this](const RecordReplay::Translation& translation) {
      bool pending;
      shaders_.RequestTranslation(*translation.first, translation.second, pending);
      return !pending;
    });
    // False from Create keeps the pipeline for the next round. True with a null entry means that
    // it can't be made, which counts as failed; otherwise the entry moves on to compiling_ and
    // still counts as left.
    std::erase_if(work_.pipelines, [this](const RecordReplay::Pipeline& pipeline) {
      PipelineCache::Entry* entry;
      if (!replay_.Create(pipeline, entry)) return false;
      if (entry) compiling_.push_back(entry);
      failed_ += !entry;
      return true;
    });
    // Entries added just above are looked at in the same round. A status other than compiling ends
    // the wait, and all but ready count as failed.
    std::erase_if(compiling_, [this](const PipelineCache::Entry* entry) {
      const Diligent::PIPELINE_STATE_STATUS status = entry->pipeline->GetStatus();
      if (status == Diligent::PIPELINE_STATE_STATUS_COMPILING) return false;
      failed_ += status != Diligent::PIPELINE_STATE_STATUS_READY;
      return true;
    });
    return left() != 0;
  }

  // With 100 translations and 50 pipelines, of which 20 are not created and 10 still compile, the
  // total is 150, left() is 30 and done() 120. Failed ones count as done, so that the progress
  // reaches its end.
  size_t total() const { return translation_count_ + pipeline_count_; }
  size_t done() const { return total() - left(); }
  size_t translation_count() const { return translation_count_; }
  size_t pipeline_count() const { return pipeline_count_; }
  size_t failed() const { return failed_; }

 private:
  size_t left() const { return work_.translations.size() + work_.pipelines.size() + compiling_.size(); }

  ShaderCache& shaders_;
  RecordReplay replay_;
  // Continue takes away from this what it has dealt with, so the totals are kept apart from it.
  RecordReplay::Work work_;  // not begun yet
  std::vector<const PipelineCache::Entry*> compiling_;
  const size_t translation_count_, pipeline_count_;
  size_t failed_ = 0;
};

// The job of compiling everything ahead of the game. Its steps return null when they succeed or
// else a text with the reason, and Run alone turns that into the log line and the "failed" line of
// the progress file.
class Preparation {
 public:
  // A title id of 0x1234 gives the name "00001234" in both places: the list is looked for beside
  // the executable, while the files that are written go to the cache folder.
  Preparation(const Profile& profile, const fs::path& game_data, const fs::path& cache)
      : profile_(profile),
        game_data_(game_data),
        base_(cache / "velt_renderer" / fmt::format("{:08X}", profile.title_id)),
        list_path_(rex::filesystem::GetExecutableFolder() / fmt::format("{:08X}.pipelines.list", profile.title_id)),
        progress_(rex::to_path(prepare_pipelines.value())) {}

  bool Run(bool has_cache) {
    // Written before the checks and the slow reading of the game's files; the total isn't known
    // yet.
    progress_.Write("starting", 0, 0);
    StoredRecords records;
    const char* problem = FindProblem(has_cache);
    // Taken before the records are read, so the times in the log include the rebuilding of the
    // list's shaders.
    const Clock::time_point start = Clock::now();
    if (!problem) problem = ReadRecords(records);
    if (!problem) problem = Compile(records, start);
    if (!problem) return true;
    rex::log::Error("[velt_renderer] prepare_pipelines: {}", problem);
    progress_.Write("failed", 0, 0, problem);
    return false;
  }

 private:
  // Appends to the file name without a separator. The copy is needed because += changes its left
  // side.
  fs::path Path(const char* ending) const { return fs::path(base_) += ending; }

  // The first reason that applies is returned, before a file of the storage is opened. They are
  // literals, so the pointer stays valid.
  const char* FindProblem(bool has_cache) const {
    if (profile_.title_id == 0) return "the profile names no title";
    if (!flags::enabled) return "VeltRenderer is off: the Xenos path draws";
    if (!has_cache || !flags::pipeline_storage) return "no pipeline storage";
    if (!flags::scale_in_constants) return "velt_renderer_scale_in_constants is off";
    return nullptr;
  }

  // Of the list beside the executable, with the player's own copy of the game.
  StoredRecords ReadList() const {
    const std::string name = rex::path_to_utf8(list_path_);
    PipelineList list;
    const char* status = "";
    // A list that is absent or can't be used is no failure. This and the two checks below return
    // empty records, and the preparation goes on with what earlier runs have stored.
    if (!ReadPipelineList(list, list_path_, status)) {
      rex::log::Info("[velt_renderer] prepare_pipelines: no pipeline list ({}: {}); the stored pipelines only", name,
                     status);
      return {};
    }
    if (list.title_id != profile_.title_id) {
      rex::log::Warn("[velt_renderer] prepare_pipelines: {} is another title's ({:08X}); not used", name,
                     list.title_id);
      return {};
    }
    GameShaders game;
    // Done after the list has passed its checks, so the game's files are not read for a list that
    // won't be used.
    if (!game.Load(game_data_, profile_)) {
      rex::log::Warn("[velt_renderer] prepare_pipelines: no shader found in the game's files");
      return {};
    }
    RebuildStats stats;
    StoredRecords records = RebuildFromPipelineList(list, game, stats);
    rex::log::Info(
        "[velt_renderer] prepare_pipelines: list {}: {} of {} shaders rebuilt from the game's files ({} not found, {} "
        "with another hash), {} translations, {} pipelines",
        name, stats.shaders, list.shaders.size(), stats.not_found, stats.other_hash, stats.translations,
        stats.pipelines);
    return records;
  }

  // Adds the list's records to the player's storage and then reads the whole file back, so that
  // `records` has both those of earlier runs and those of the list. As the additions stay in the
  // storage, later runs find them there as well.
  const char* ReadRecords(StoredRecords& records) const {
    constexpr const char* kCannotWrite = "cannot write the pipeline storage";
    const StoredRecords listed = ReadList();
    PipelineStorage storage;
    StoredRecords stored;
    // What was in the file before comes back in `stored`, which isn't needed: the last step reads
    // it again along with the additions.
    if (!storage.Open(Path(".pipelines"), stored)) return kCannotWrite;
    for (const StoredShader& shader : listed.shaders) {
      storage.AppendShader(shader.kind, shader.hash, shader.ucode.data(), static_cast<uint32_t>(shader.ucode.size()));
    }
    // These name their shader by its hash, so they follow the shaders.
    for (const StoredTranslation& translation : listed.translations) {
      storage.AppendTranslation(translation.kind, translation.shader_hash, translation.modification);
    }
    for (const StoredPipeline& pipeline : listed.pipelines) storage.AppendPipeline(pipeline);
    // The file is opened anew by its path below, so everything appended has to be in it by then.
    if (!storage.Flush()) return kCannotWrite;
    return ReadPipelineStorage(Path(".pipelines"), records) ? nullptr : "cannot read the pipeline storage";
  }

  // Makes all that the records name on a device of its own, then saves the pipeline cache and the
  // stamp.
  const char* Compile(const StoredRecords& records, Clock::time_point start) {
    // May be 0 when the number is unknown; that gives 4 threads, of which 2 translate.
    const uint32_t processors = std::thread::hardware_concurrency();
    const uint32_t threads = processors < 5 ? 4 : processors;
    // Between 2 and 4 threads translate, and the device gets the rest: 16 processors give 2 and
    // 14, 24 give 4 and 20. With the minimum of 4 threads, 2 remain for the device.
    const uint32_t translation_threads = processors < 12 ? 2 : processors < 30 ? processors / 6 : 4;
    Device device;
    if (!device.Create(nullptr, flags::antialiasing.value().starts_with("fsr"), threads - translation_threads)) {
      return "no Vulkan device";
    }
    ShaderCache shaders;
    shaders.Initialize(device.render_device, 1, 1, true, translation_threads);
    PipelineCache pipelines;
    pipelines.Initialize(device.render_device, *device.record_queue, {}, device.pipeline_libraries);
    const fs::path cache_path = Path(".vkcache");
    std::error_code error;
    // The old file is only measured for the log. If there is none, the error just leaves that line
    // out.
    const uintmax_t old_size = fs::file_size(cache_path, error);
    if (!error) {
      rex::log::Info("[velt_renderer] prepare_pipelines: the pipeline cache of {} KB made again", old_size / 1024);
    }
    // An empty one: it will hold exactly what is made now.
    const Diligent::RefPtr<Diligent::IPipelineStateCache> state_cache = OpenStateCache(device.render_device, {});
    // Has to come before the first pipeline is made, or what was compiled until then would be
    // missing from the saved file.
    pipelines.SetStateCache(state_cache);

    // Declared after the device and the caches it refers to, and so destroyed before them.
    Compilation compilation(records, device.render_device, shaders, pipelines);
    const size_t total = compilation.total();
    progress_.Write("compiling", 0, total);
    // Each round starts what has become possible, such as pipelines that waited for their
    // translations. The short sleep keeps the loop from taking a processor for itself, and
    // WriteSometimes lets through one line in 100 ms at most.
    while (compilation.Continue()) {
      progress_.WriteSometimes("compiling", compilation.done(), total);
      std::this_thread::sleep_for(std::chrono::milliseconds(2));
    }
    const double made_in = MillisecondsSince(start);
    // A pipeline can be ready while the pool still has work, so the cache is not saved before the
    // pool is empty. The time above was taken without this wait, and the one below includes it.
    if (Diligent::IThreadPool* pool = device.render_device->GetShaderCompilationThreadPool()) pool->WaitForAllTasks();
    const double whole_after = MillisecondsSince(start);
    const Diligent::PipelineLibraryStatistics linked = device.GetPipelineLibraryStatistics();
    device.record_queue->Flush();
    // Nothing may be running on the GPU when the results are saved and the device is given up.
    device.context->WaitForIdle();

    progress_.Write("saving", total, total);
    const uint64_t saved = state_cache ? WriteStateCache(*state_cache, cache_path) : 0;
    // Comes after the cache: a run that is stopped earlier leaves no new stamp. "done" is written
    // last, when both files have been dealt with.
    WriteStamp(Path(".prepared"), list_path_, device.DescribeDriver());
    progress_.Write("done", total, total);
    rex::log::Info(
        "[velt_renderer] prepare_pipelines: {} translations and {} pipelines made in {:.0f} ms ({} failed) with {} "
        "threads; pipeline cache {} KB; {} pipelines with the resource signature, {} with their own layout (D131)",
        compilation.translation_count(), compilation.pipeline_count(), made_in, compilation.failed(), threads,
        saved / 1024, pipelines.signature_pipelines(), pipelines.own_layout_pipelines());
    if (device.pipeline_libraries) {
      rex::log::Info(
          "[velt_renderer] prepare_pipelines: linked from parts (D132): {} parts made, {} reused, {} pipelines linked, "
          "{} made whole for want of parts; every whole pipeline compiled after {:.0f} ms",
          linked.PartsMade, linked.PartsReused, linked.PipelinesLinked, linked.PipelinesMadeWhole, whole_after);
    }
    return nullptr;
  }

  // Held by reference, unlike the paths, so the profile has to outlive this object.
  const Profile& profile_;
  const fs::path game_data_;
  const fs::path base_;  // of the files of this title
  const fs::path list_path_;
  ProgressFile progress_;
};

}  // namespace

bool ToolModeRequested() { return !prepare_pipelines.value().empty() || !make_pipeline_list.value().empty(); }

// True means that the job failed and false that it went well. If both jobs are asked for, just the
// list is made.
bool RunTool(const Profile& profile, const fs::path& game_data, const fs::path& cache) {
  if (!make_pipeline_list.value().empty()) return !MakeList(profile, game_data);
  // An empty cache path can't hold a storage; it is passed on as a flag, so that the progress file
  // gets the reason.
  return !Preparation(profile, game_data, cache).Run(!cache.empty());
}

}  // namespace velt_renderer
