/*
 * Collects draw statistics frame by frame and turns them into log lines for a window of frames,
 * then into summaries over the whole run. Most figures are taken from their owners, which starts
 * their next window, or are differences from totals kept since the last report. Write has to keep
 * its order: WriteDraws and WriteMemory store the GPU time and device memory that WriteMeasured
 * later adds to the summaries, and the collected draws are cleared after the last reader.
 */
#include "velt_renderer/execution/frame_report.h"

#include <fmt/format.h>

#include <algorithm>
#include <cmath>
#include <utility>

#include "rex/logging.h"
#include "velt_renderer/device/cycle_time.h"
#include "velt_renderer/device/machine.h"
#include "velt_renderer/execution/renderer_objects.h"

namespace velt_renderer::renderer {
namespace {

constexpr uint64_t ToMb(uint64_t bytes) { return bytes >> 20; }
// A count of 0 divides by 1, so an empty window prints its sum, normally 0, instead of NaN or
// infinity.
double Per(double sum, uint64_t count) { return sum / double(std::max<uint64_t>(count, 1)); }

// Formats the text first and hands it to the log as an argument, so braces inside a name or value
// are not read as placeholders.
template <typename... Arguments>
void Line(uint32_t frame, fmt::format_string<Arguments...> text, Arguments&&... arguments) {
  rex::log::Info("[velt_renderer] renderer: frame {}: {}", frame,
                 fmt::format(text, std::forward<Arguments>(arguments)...));
}

}  // namespace

// Called once per frame that has a draw path. Guest memory and index uploads count together:
// frames with 12 and 30 give a sum of 42, a maximum of 30 and later an average of 21.
void FrameReport::AddDraws(const DrawStatistics& frame) {
  const uint32_t uploads = frame.memory.uploads + frame.index_uploads;
  ++draws_.frames;
  draws_.uploads += uploads;
  draws_.most_uploads = std::max(draws_.most_uploads, uploads);
  draws_.sums.Add(frame);
  // The last frame is kept whole beside the sums, because figures such as the unwatched pages or
  // the size of the memory copy describe a state and mean nothing when added up.
  draws_.last = frame;
}

// Takes what several of the functions below share before calling them, since taking a figure twice
// would leave the second reader with next to nothing.
void FrameReport::Write(RendererObjects& renderer, uint32_t frame, uint32_t frame_commands) {
  const FrameStatistics::Window window = renderer.statistics.TakeWindow();
  const double cpu_ms = renderer.statistics.CpuTime();
  // The CPU time is a running total. The exchange stores the new one and returns the old: 5200 ms
  // now and 4000 ms at the last report make 1200 ms for this window.
  window_cpu_ms_ = cpu_ms - std::exchange(cpu_ms_, cpu_ms);
  window_not_shown_ = renderer.presenter.TakeFramesNotShown();
  const DrawPath* const path = renderer.draws.path();
  const uint64_t texture_loads = path ? path->textures().statistics().loads : 0;
  window_texture_loads_ = texture_loads - std::exchange(texture_loads_, texture_loads);
  // Taken once here, as both WriteIntervals and WriteMeasured read it.
  window_recorded_ = renderer.device.record_queue->TakeStatistics();
  // Also writes the draws' line, which sets window_gpu_ms_ for the summaries.
  WriteTargets(renderer, frame);
  WritePasses(renderer, frame);
  WritePictures(renderer, frame);
  WriteView(renderer, frame);
  WriteGuestMemory(renderer, frame);
  WriteMemory(renderer, frame);
  if (window.intervals.count != 0) WriteIntervals(renderer, frame, window, frame_commands);
  WriteMade(renderer, frame);
  WriteQueries(renderer, frame);
  WriteSubmissions(renderer, frame);
  WriteMeasured(renderer, frame, window);
  // Has to stay last: the functions above divide by its frame count and read its sums.
  draws_ = {};
}

// Mixes two spans: clears and resolves are those of the frame that just ended, while the events
// cover the time since they were last taken. ExecuteFrameEnd zeroes the frame's figures after this
// has run.
void FrameReport::WriteTargets(RendererObjects& renderer, uint32_t frame) {
  const ResolvedTextures::Events events = renderer.resolved_textures.TakeEvents();
  const FrameStatistics::Frame& last = renderer.statistics.frame;
  Line(
      frame,
      "{} clears, {} resolves ({} skipped); {} render targets, {} resolve targets ({} invalidated by guest memory "
      "changes, {} kept with their memory unchanged; {} fetches in 600 frames read guest memory a resolve had written)",
      last.clears, last.resolves, last.resolves_skipped, renderer.targets.count(), renderer.resolved_textures.count(),
      events.invalidated, events.kept, events.guest_reads);
  WriteDraws(renderer, frame);
}

void FrameReport::WriteDraws(RendererObjects& renderer, uint32_t frame) {
  const FrameTimer::Report gpu = renderer.frame_timer.TakeReport();
  // The average is kept beyond this line, because AddTo turns it back into a sum for the
  // summaries.
  window_gpu_ms_ = Per(gpu.sum_ms, gpu.frames);
  // The draw figures are from the last frame alone, while the GPU times in the same line cover the
  // frames of the timer's report.
  const DrawStatistics& draws = draws_.last;
  const auto textures = [&](TextureBindings::Kind kind) { return draws.texture_kinds[size_t(kind)]; };
  const DrawPath* path = renderer.draws.path();
  Line(frame,
       "{} draw calls, {} drawn, {} without targets, {} failed, {} waiting for their pipeline; {} KB uploaded in {} "
       "copies; textures: {} resolved, {} guest, {} placeholders (and {} for the other dimension); {} texture and "
       "sampler bindings set, shader resources committed in {} draws (binding sets: {} created, {} kept, D111); {} "
       "shaders, {} pipelines; specialized (D146): {} of {} draws, {} pipelines from {} shaders; GPU {:.2f} ms "
       "average, {:.2f} ms max over {} frames ({} more than 32 frames late)",
       draws.draws, draws.drawn, draws.without_targets, draws.refused, draws.not_translated + draws.not_compiled,
       draws.memory.uploaded_bytes / 1024, draws.memory.uploads + draws.index_uploads,
       textures(TextureBindings::Kind::kResolved), textures(TextureBindings::Kind::kGuest),
       textures(TextureBindings::Kind::kPlaceholder), textures(TextureBindings::Kind::kOtherDimension),
       draws.variable_writes, draws.commits, draws.new_binding_sets, draws.binding_sets,
       path ? path->shaders().shader_count() : 0, path ? path->pipelines().size() : 0, draws.specialized_draws,
       draws.specialization_requests, path ? path->pipelines().specialized_pipelines() : 0,
       path ? path->shaders().specialized_count() : 0, window_gpu_ms_, gpu.longest_ms, gpu.frames, gpu.late);
}

// Sets the applications against draws_.frames, the frames added since the last report, so that a
// step that ran in part of them shows up as a smaller number.
void FrameReport::WritePictures(RendererObjects& renderer, uint32_t frame) {
  const Antialiasing::Mode mode = renderer.antialiasing.mode();
  if (mode != Antialiasing::Mode::kOff) {
    Line(frame,
         "antialiasing ({}) applied {} times in {} frames; copies left as they are: {} in the middle of the scene "
         "(D185), {} after the frame's first (D94)",
         Antialiasing::ModeName(mode), renderer.antialiasing.TakeApplications(), draws_.frames,
         std::exchange(renderer.statistics.copies_in_mid_scene, 0),
         std::exchange(renderer.statistics.copies_after_the_first, 0));
  }
  if (renderer.window_scaling.active()) {
    Line(frame, "scaling into the window applied {} times in {} frames", renderer.window_scaling.TakeApplications(),
         draws_.frames);
  }
}

// Writes a line for each step that was switched on at startup. The functions called here read the
// view's counts without resetting them, so several lines can use the same figures.
void FrameReport::WriteView(RendererObjects& renderer, uint32_t frame) {
  const StartupState& startup = renderer.startup;
  if (startup.upscaler_on) WriteUpscaler(renderer, frame);
  if (startup.frame_generation_on) {
    const FrameGeneration::Counts made = renderer.frame_generation.TakeCounts();
    Line(frame,
         "frame generation (D123): {} frames generated, {} game frames without one; the game's frames {:.2f} ms apart",
         made.generated, made.skipped, renderer.presenter.smoothed_spacing_ms());
  }
  // The vote's line needs both switches: the camera vote alone, without the upscaler, writes
  // nothing.
  if (startup.upscaler_on && startup.camera_vote) WriteCameraVote(renderer, frame);
  if (startup.ambient_occlusion_on) {
    const ViewState::Counts& view = renderer.view.counts;
    Line(
        frame,
        "ambient occlusion (D178) applied {} times in {} frames ({} with the last view's camera, {} views without one, "
        "{} without a solid surface: D191); its surfaces copied before translucent draws {} times (D188)",
        renderer.ambient_occlusion.TakeApplications(), draws_.frames, view.with_last_camera, view.without_camera,
        view.without_surface, view.surface_copies);
  }
  if (startup.scene_scaling) {
    Line(frame, "the 3D view scaled up on its own (D174) {} times in {} frames", renderer.view.counts.scaled_up,
         draws_.frames);
  }
  if (startup.pause_view) WritePausedViews(renderer, frame);
  // Cleared once after the last reader, and also when no line was written, so that the counts do
  // not run into the next window.
  renderer.view.counts = {};
}

void FrameReport::WriteUpscaler(RendererObjects& renderer, uint32_t frame) {
  const StartupState& startup = renderer.startup;
  const Upscaler::Counts upscaler = renderer.upscaler.TakeCounts();
  const MotionDraws::Counts& motion = draws_.sums.motion;
  const char* const name = renderer.upscaler.name();
  // Written only when one of the two cases occurred, so with neither of them the log has no line
  // of zeros.
  if (upscaler.late != 0 || upscaler.at_once != 0) {
    Line(frame,
         "{} evaluated {} times first thing in the next frame, {} at once after a frame without the view "
         "(velt_renderer_upscale_late, D164)",
         name, upscaler.late, upscaler.at_once);
  }
  // Divides by applications, not by frames: 90000 matched draws over 300 applications print as
  // 300, even if the window had 600 frames.
  const auto each = [&](double sum) { return Per(sum, upscaler.applications); };
  Line(frame,
       "{} applied {} times in {} frames, its history started again {} times ({} asked for by the game, D158); object "
       "motion (D48), per application: {:.0f} draws matched with the last frame's, {:.0f} moved, {:.0f} motion draws "
       "({} max), {:.0f} with the camera's motion (D120)",
       name, upscaler.applications, draws_.frames, upscaler.restarts, upscaler.requested_restarts,
       each(motion.objects.matched), each(motion.objects.found), each(motion.replayed), motion.most_replayed,
       each(motion.left_to_camera));
  if (startup.jitter_after_upscale_point) {
    Line(frame, "{} draws after the upscale point given the view's jitter for their depth test (D161)",
         draws_.sums.jittered_after_view);
  }
}

// The averages have different divisors. Offers and votes are spread over the views that voted, the
// pixel difference over the views that were compared, so views without a vote do not pull the
// figures down.
void FrameReport::WriteCameraVote(const RendererObjects& renderer, uint32_t frame) {
  const ViewState::Counts& view = renderer.view.counts;
  Line(frame,
       "camera vote (D118): {} of {} views voted, {:.0f} offers and {:.0f} votes for the winner per view; its "
       "difference from the view hook's: {:.3f} px average, {:.3f} px max ({} views compared)",
       view.voted_views, view.views, Per(double(view.offers), view.voted_views),
       Per(double(view.votes), view.voted_views), Per(view.difference_sum, view.compared), view.largest_difference,
       view.compared);
}

void FrameReport::WritePausedViews(RendererObjects& renderer, uint32_t frame) {
  const StartupState& startup = renderer.startup;
  const ViewState::Counts& view = renderer.view.counts;
  // The first step that is on gives its name: with both the upscaler and the scene scaling on, the
  // line names the upscaler. The ambient occlusion is the remaining case and is not tested for.
  const char* const step = startup.upscaler_on     ? renderer.upscaler.name()
                           : startup.scene_scaling ? "the 3D view's scaling (D174)"
                                                   : "the ambient occlusion (D178)";
  Line(frame,
       "the view over two frames (D159): paused {} times at the first frame's copy, {} applied {} times in the second "
       "frame of a pair ({} of them taken up at its copy, the second frame having drawn nothing of the view) and {} "
       "times within one frame (a frame the game drew whole)",
       view.pauses, step, view.in_second_frame, view.taken_up_at_copy, view.in_one_frame);
  Line(frame,
       "the second frames' views (D159) started at a draw that wrote depth {} times and at one that only tested it {} "
       "times; {} 3D draws into the scene before them{}",
       view.started_by_writing, view.started_by_testing, view.early_draws,
       startup.upscaler_on ? ", without jitter" : "");
}

// Needs a draw path for the texture statistics and at least one added frame for the averages;
// without either it writes nothing.
void FrameReport::WriteGuestMemory(RendererObjects& renderer, uint32_t frame) {
  const DrawPath* path = renderer.draws.path();
  if (!path || draws_.frames == 0) return;
  const DrawStatistics& sums = draws_.sums;
  // Divides as double, so small amounts keep their fraction until they are printed: 6144000 bytes
  // over 600 frames are 10 KB per frame.
  const auto kb = [&](uint64_t bytes) { return Per(double(bytes) / 1024, draws_.frames); };
  // The unwatched pages and the memory copy come from the last frame, the other figures from the
  // window's sums. The draws of uploads ahead are divided by batches, not by frames, which gives
  // the size of a batch.
  Line(
      frame,
      "per frame, {:.1f} buffer copies average, {} max ({:.1f} with no barrier before them, D149); guest memory {:.0f} "
      "KB copied, {:.0f} KB requested again but unchanged (not copied); {} pages rewritten every frame left unwatched "
      "(D97), {:.0f} KB of them compared per frame (their copy on the CPU {} MB, D110); uploads ahead (D98): {:.1f} "
      "batches per frame, {:.1f} draws each",
      Per(double(draws_.uploads), draws_.frames), draws_.most_uploads,
      Per(double(sums.memory.unbarriered_uploads), draws_.frames), kb(sums.memory.uploaded_bytes),
      kb(sums.memory.unchanged_bytes), draws_.last.unwatched_pages, kb(sums.memory.compared_bytes),
      ToMb(draws_.last.memory_copy_bytes), Per(sums.upload_ahead_batches, draws_.frames),
      Per(sums.upload_ahead_draws, sums.upload_ahead_batches));
  // These are totals since the start and are only read here. Write works out the window's texture
  // loads from the same counter.
  const GuestTextures::Statistics& textures = path->textures().statistics();
  Line(frame,
       "since the start, {} guest texture loads ({} MB), {} skipped (data unchanged), {} textures not created "
       "(unsupported format); {} guest textures on the host ({} MB)",
       textures.loads, ToMb(textures.loaded_bytes), textures.loads_skipped, textures.not_created, textures.textures,
       ToMb(textures.texture_bytes));
}

// Gives sums and maxima for the window, so a single long analysis or wait stands out even if the
// average is low.
void FrameReport::WriteMade(RendererObjects& renderer, uint32_t frame) {
  const DrawStatistics& sums = draws_.sums;
  const ShaderCache::Stats& shaders = sums.shaders;
  Line(frame,
       "created on the render thread: {} shader analyses ({:.1f} ms, max {:.1f}), {} pipelines ({:.1f} ms, max "
       "{:.1f}); on worker threads: {} translations ({:.1f} ms, max {:.1f}); draws skipped: {} while a shader was "
       "translated, {} while their pipeline compiled; offscreen draws that waited for theirs (D101): {} ({:.1f} ms, "
       "max {:.1f}), of steady passes that did not (D126): {}",
       shaders.analyses, shaders.analysis_time, shaders.longest_analysis, sums.pipelines.count, sums.pipelines.total,
       sums.pipelines.longest, shaders.jobs, shaders.job_time, shaders.longest_job, sums.not_translated,
       sums.not_compiled, sums.waits, sums.wait_ms, sums.longest_wait_ms, sums.skipped_in_steady_passes);
  // The second line is about pipelines linked from parts and has nothing to tell on a device
  // without pipeline libraries.
  if (!renderer.device.pipeline_libraries) return;
  const Diligent::PipelineLibraryStatistics linked = renderer.device.GetPipelineLibraryStatistics();
  Line(frame,
       "pipelines linked from parts (D132), since the start: {} parts made, {} reused, {} pipelines linked, {} "
       "replaced by their whole pipeline, {} made whole for want of parts",
       linked.PartsMade, linked.PartsReused, linked.PipelinesLinked, linked.PipelinesReplaced,
       linked.PipelinesMadeWhole);
}

void FrameReport::WritePasses(RendererObjects& renderer, uint32_t frame) {
  if (!renderer.pass_timer.on()) return;
  // Not const, because the passes are sorted in place below.
  PassTimer::Report report = renderer.pass_timer.TakeReport();
  double all = 0;
  // Adds up every pass, including those too short to be listed, so the listed times can come to
  // less than the total.
  for (const PassTimer::Pass& pass : report.passes) all += pass.ms;
  std::string text =
      fmt::format("{} frames read ({} late, {} with too many passes), {:.2f} ms a frame measured:", report.frames,
                  report.late, report.overflowed, Per(all, report.frames));
  constexpr double kWorthTelling = 0.05;  // ms a frame
  // Longest first, which lets the loop below stop at the first pass under the limit. With 600
  // frames, a pass of 24 ms in all is 0.04 ms a frame and ends the list.
  std::sort(report.passes.begin(), report.passes.end(), [](const auto& a, const auto& b) { return a.ms > b.ms; });
  for (const PassTimer::Pass& pass : report.passes) {
    if (Per(pass.ms, report.frames) < kWorthTelling) break;
    text += fmt::format(" {} {:.2f} ({:.1f}x, {:.1f} draws);", pass.name, Per(pass.ms, report.frames),
                        Per(double(pass.count), report.frames), Per(double(pass.draws), report.frames));
  }
  Line(frame, "[gpu passes] {}", text);

  // The same string is used again for the second line.
  text.clear();
  // The bool is the index: element 1 holds the frames with the upscaler applied, element 0 the
  // light ones.
  for (const bool upscaled : {true, false}) {
    const PassTimer::FrameKind& kind = report.frame_kinds[upscaled];
    const double mean = Per(kind.interval_ms, kind.intervals);
    // Mean of the squares less the square of the mean: intervals of 4 and 6 ms have the means 26
    // and 5, so the variance is 1 and the deviation 1 ms. For equal intervals rounding can bring
    // it slightly below zero, so it is raised to 0 before the root.
    const double variance = Per(kind.interval_ms_squared, kind.intervals) - mean * mean;
    text += fmt::format(
        " {} {} frames: GPU {:.2f} ms average, {:.2f} max; renderer CPU {:.2f}; present commands "
        "{:.2f} ms apart; the next frame done on the GPU {:.2f} ms after it (sd {:.2f}, {} intervals);",
        upscaled ? "heavy (upscaler applied)" : "light", kind.frames, Per(kind.gpu_ms, kind.frames),
        kind.longest_gpu_ms, Per(kind.cpu_ms, kind.frames), Per(kind.spacing_ms, kind.spacings), mean,
        std::sqrt(std::max(variance, 0.0)), kind.intervals);
  }
  Line(frame, "[frame kinds]{}", text);
}

void FrameReport::WriteMemory(RendererObjects& renderer, uint32_t frame) {
  // The statistics exist on the Vulkan interface alone. Without it the function returns and
  // device_memory_mb_ keeps its earlier value.
  const auto device = Diligent::QueryInterface<Diligent::IRenderDeviceVk>(renderer.device.render_device);
  if (!device) return;
  uint64_t used = 0, pages = 0, visible_used = 0, visible_pages = 0;
  uint32_t page_count = 0;
  device->GetMemoryStatistics(&used, &pages, &visible_used, &visible_pages, &page_count);
  // Stores the size of the pages, not the part of them in use; the summaries keep the largest
  // value seen.
  device_memory_mb_ = ToMb(pages);
  const DrawPath* path = renderer.draws.path();
  Line(frame,
       "device memory {} MB used in {} MB of pages ({} pages), host-visible {} MB in {} MB; of it: guest textures {} "
       "MB, render targets {} MB ({}), resolved textures {} MB ({})",
       ToMb(used), ToMb(pages), page_count, ToMb(visible_used), ToMb(visible_pages),
       ToMb(path ? path->textures().statistics().texture_bytes : 0), ToMb(renderer.targets.MemorySize()),
       renderer.targets.count(), ToMb(renderer.resolved_textures.MemorySize()), renderer.resolved_textures.count());
}

// Called only when the window has counted an interval. Its averages divide by that count, which
// need not equal draws_.frames.
void FrameReport::WriteIntervals(RendererObjects& renderer, uint32_t frame, const FrameStatistics::Window& window,
                                 uint32_t frame_commands) {
  const uint64_t frames = window.intervals.count;
  Line(frame,
       "frame interval {:.2f} ms average, {:.2f} ms max; renderer CPU {:.2f} ms per frame; waiting for the GPU {:.2f} "
       "ms per frame, {:.2f} ms max",
       Per(window.intervals.sum_ms, frames), window.intervals.longest_ms, Per(window_cpu_ms_, frames),
       Per(window.gpu_wait_ms, frames), window.longest_gpu_wait_ms);
  if (renderer.startup.present_with_swaps) {
    const Presenter::SwapCounters swaps = renderer.presenter.TakeSwapCounters();
    Line(frame,
         "shown with the guest's swaps (D86): {} at their swap, {} before it (two newer frames waiting), {} after "
         "waiting 100 ms for it; {} skipped (a newer one's swap had executed too)",
         swaps.at_their_swap, swaps.two_waiting, swaps.timed_out, swaps.overtaken);
  }
  // The waits arise between the ring's threads, so they are taken only when it has one. The spared
  // commands are divided by the spared signals, the other figures by frames.
  if (renderer.ring.HasThread()) {
    const CommandRing::Waits room = renderer.ring.TakeWaits(CommandRing::WaitKind::kForSlot);
    const CommandRing::Waits gate = renderer.ring.TakeWaits(CommandRing::WaitKind::kForReader);
    const CommandRing::GateWaits spared = renderer.ring.TakeGateWaits();
    Line(frame,
         "on its own thread (D71): {} commands in the last frame; per frame, the game's thread waited {:.2f} ms for "
         "room in the queue ({:.1f} times), the command processor {:.2f} ms at its signals ({:.1f} times; {:.1f} of "
         "its signals spared {:.1f} commands queued after their submission, D142); {} inline draws' data restored",
         frame_commands, Per(room.milliseconds, frames), Per(double(room.count), frames),
         Per(gate.milliseconds, frames), Per(double(gate.count), frames), Per(double(spared.count), frames),
         Per(double(spared.commands_spared), spared.count), draws_.sums.inline_writes);
  }
  // Uses the statistics Write has already taken, as taking them again here would miss the window.
  if (renderer.device.record_queue->HasThread()) {
    const RecordQueue::Statistics& recorded = window_recorded_;
    Line(frame,
         "record thread (D154): per frame, {:.1f} batches of {:.1f} operations; the renderer's thread waited for it "
         "{:.1f} times, {:.3f} ms (at its synchronization points), and {:.2f} times for room; {} frames not shown, the "
         "display's queue a frame too deep (D172)",
         Per(double(recorded.lists), frames), Per(double(recorded.operations), recorded.lists),
         Per(double(recorded.idle_waits), frames), Per(recorded.idle_wait_ms, frames),
         Per(double(recorded.full_waits), frames), window_not_shown_);
  }
}

// Needs the queries to be measured. The second line, on the answers to each use, has a switch of
// its own.
void FrameReport::WriteQueries(RendererObjects& renderer, uint32_t frame) {
  if (!renderer.startup.queries_measured) return;
  constexpr size_t kMostListed = 8;
  const QueryStatistics queries = renderer.queries.TakeStatistics();
  std::string samples = queries.most_samples.empty() ? " none" : "";
  size_t listed = 0;
  for (const auto& [address, most] : queries.most_samples) {
    // Compares before it counts, so eight addresses are listed in full and a ninth is replaced by
    // the dots. The number of addresses in the line is still the whole one.
    if (listed++ == kMostListed) {
      samples += " ...";
      break;
    }
    samples += fmt::format(" {:#x}: {}", address, most);
  }
  Line(frame,
       "occlusion queries: {} begun ({} most in a frame, {} over the frame's budget), {} ended, {} results arrived for "
       "{} addresses (most samples per query:{}); {} answered to the command processor, {} before any result",
       queries.begun, queries.most_in_a_frame, queries.over_budget, queries.ended, queries.results,
       queries.most_samples.size(), samples, queries.answered_to_command_processor, queries.before_any_result);
  // Returning here also leaves query_submissions as it is, because the exchange in the last
  // argument below is what resets it.
  if (!renderer.startup.queries_per_use) return;
  const auto answers = [&](AnswerKind kind) { return queries.answers[size_t(kind)]; };
  Line(
      frame,
      "Query GetData per use (D192): {} with its count at once, {} after waiting, {} not ready, {} left to the command "
      "processor (a frame not presented); {} waits, {:.2f} ms in all, {:.2f} ms the longest; {} submissions at query "
      "ends (D193)",
      answers(AnswerKind::kAtOnce), answers(AnswerKind::kAfterWaiting), answers(AnswerKind::kNotReady),
      answers(AnswerKind::kLeftToCommandProcessor), queries.waits, queries.waited_ms, queries.longest_wait_ms,
      std::exchange(renderer.statistics.query_submissions, 0));
}

// Prints the counters as they stand at this moment, not for the window, so each completed value is
// to be read against the one before it.
void FrameReport::WriteSubmissions(RendererObjects& renderer, uint32_t frame) {
  const FenceStatus status = renderer.device.GetFenceStatus();
  Line(frame, "frames presented {}, completed {}; DiligentCore queue fence next {}, completed {}",
       status.frames_submitted, status.frames_completed, status.next_queue_value, status.completed_queue_value);
}

// Compares the processor counters with those of the last report, and adds the window to the
// running summaries.
void FrameReport::WriteMeasured(RendererObjects& renderer, uint32_t frame, const FrameStatistics::Window& window) {
  const Processor now{ProcessCycleTime(), ThreadCycleTime(), renderer.device.record_queue->ThreadCycles(), TimeStamp()};
  // Stored before the early return, so that a report which writes nothing still gives the next one
  // its starting point.
  const Processor before = std::exchange(last_, now);
  // The first call has no earlier reading to compare with. A window without intervals ends here
  // too, before the percentile and before the summaries.
  if (before.time_stamp == 0 || window.intervals.count == 0) return;
  const double elapsed = double(now.time_stamp - before.time_stamp);
  // Cycles per elapsed time stamp are cores in use: 6 billion cycles over 3 billion ticks are
  // 2.00. A counter that is lower than before gives 0, where the unsigned difference would wrap to
  // a huge number.
  const auto share = [&](uint64_t Processor::*cycles) {
    return now.*cycles >= before.*cycles ? double(now.*cycles - before.*cycles) / elapsed : 0.0;
  };
  std::vector<float> sorted = window.each_ms;
  std::sort(sorted.begin(), sorted.end());
  // Rank of the 99th percentile, less one for the index: 600 intervals give 594 and index 593, ten
  // give 9.9, rounded up to the last one. The list must hold at least one value, or the index
  // would wrap.
  const double slow = sorted[std::min(sorted.size(), size_t(std::ceil(double(sorted.size()) * 0.99))) - 1];
  uint64_t mask = 0;
  // Fills in the mask, so it has to run before the parked processors are counted within it.
  const uint32_t processors = CountProcessorsInAffinity(mask);
  // A negative result means the number is not known, and the line says so in words.
  const int32_t parked = CountParkedProcessors(mask);
  DrawPath* const path = renderer.draws.path();
  const GuestMemory::MirrorStatistics mirror = path ? path->TakeMirrorStatistics() : GuestMemory::MirrorStatistics();
  const auto each = [&](uint64_t count) { return Per(double(count), window.intervals.count); };
  Line(frame,
       "measured (D181): frame interval {:.2f} ms at the 99th percentile (1 % low {:.1f} FPS), {} of {} frames in the "
       "game's main activity; the process {:.2f} cores, on {} logical processors (mask {:#x}, {} parked now); the "
       "renderer's thread {:.1f} % of a core, the record thread {:.1f} %; per frame, the renderer's thread went to "
       "sleep {:.2f} times, the record thread {:.2f} times; per frame, {:.1f} invalidations of mirrored pages by the "
       "CPU ({:.1f} pages), {:.1f} protections again ({:.1f} pages); the mirror used up to {} MB",
       slow, slow > 0 ? 1000.0 / slow : 0.0, window.main_activity_frames, window.intervals.count,
       share(&Processor::process), processors, mask, parked < 0 ? "unknown how many" : std::to_string(parked),
       share(&Processor::thread) * 100, share(&Processor::record_thread) * 100, each(renderer.ring.TakeSleeps()),
       each(window_recorded_.thread_waits), each(mirror.cpu_invalidations), each(mirror.cpu_invalidated_pages),
       each(mirror.validated_runs), each(mirror.validated_pages), ToMb(mirror.used_bytes));

  // Share times elapsed ticks gives the thread's cycles again, and the factor makes milliseconds
  // of them: a share of 0.25 over 10000 ms is 2500 ms.
  const double record_thread_ms = share(&Processor::record_thread) * elapsed * MillisecondsPerTimeStamp();
  // More than half of the window: 301 of 600 frames are enough, 300 are not. The window then
  // counts as a whole, including its other frames.
  const bool is_main_activity = 2 * window.main_activity_frames > window.intervals.count;
  if (is_main_activity) AddTo(main_activity_, window, record_thread_ms, share(&Processor::process));
  // Every window that gets here is added, so those of the main activity are in both summaries.
  AddTo(all_frames_, window, record_thread_ms, share(&Processor::process));
}

// Relies on the window_ members and draws_ still holding this window's figures, so it must run
// before Write clears the draws.
void FrameReport::AddTo(Summary& summary, const FrameStatistics::Window& window, double record_thread_ms,
                        double cores) const {
  ++summary.windows;
  summary.intervals.Merge(window.intervals);
  summary.renderer_ms += window_cpu_ms_;
  summary.record_thread_ms += record_thread_ms;
  // Multiplies the average back into a sum, so that longer windows weigh more: 8 ms over 600
  // intervals add 4800 ms.
  summary.gpu_ms += window_gpu_ms_ * double(window.intervals.count);
  // One average per window, which is why WriteSummary divides this by windows and not by frames.
  summary.cores += cores;
  summary.not_shown += window_not_shown_;
  summary.draws_not_compiled += draws_.sums.not_compiled;
  summary.texture_loads += window_texture_loads_;
  // A peak, not a sum, since the same memory is still there in the next window.
  summary.most_device_memory_mb = std::max(summary.most_device_memory_mb, device_memory_mb_);
}

// Nothing is reset here, so each summary covers the run from its first measured window on.
void FrameReport::WriteSummaries(uint32_t frame) {
  WriteSummary(main_activity_, frame);
  WriteSummary(all_frames_, frame);
}

// Skips a summary that has no frames yet, such as the main activity's before it was reached; this
// also keeps the divisions by the interval sum and percentiles away from empty data.
void FrameReport::WriteSummary(const Summary& summary, uint32_t frame) {
  const FrameIntervals& intervals = summary.intervals;
  if (intervals.count == 0) return;
  // Long intervals are low frame rates, so the 1 % low comes from the 99th percentile: 20 ms there
  // are 50 FPS.
  const double slow = intervals.Percentile(0.99), slowest = intervals.Percentile(0.999);
  // The average rate is all frames over all time, not a mean of the windows' rates: 6000 frames in
  // 100000 ms are 60 FPS.
  Line(frame,
       "summary so far (D181), {}: {} frames, {:.1f} FPS average, 1 % low {:.1f} FPS, 0.1 % low {:.1f} FPS "
       "(frame intervals of {:.2f} and {:.2f} ms at the 99th and 99.9th percentiles), the longest {:.1f} ms; per frame "
       "(over {} windows of {} frames), the renderer's work {:.2f} ms, the record thread {:.2f} ms, the GPU {:.2f} ms; "
       "the process {:.2f} cores; {} frames not shown (D172), {} draws skipped while their pipeline compiled, {} "
       "guest texture loads; device memory up to {} MB",
       summary.name, intervals.count, double(intervals.count) * 1000.0 / intervals.sum_ms, 1000.0 / slow,
       1000.0 / slowest, slow, slowest, intervals.longest_ms, summary.windows, intervals.count,
       Per(summary.renderer_ms, intervals.count), Per(summary.record_thread_ms, intervals.count),
       Per(summary.gpu_ms, intervals.count), Per(summary.cores, summary.windows), summary.not_shown,
       summary.draws_not_compiled, summary.texture_loads, summary.most_device_memory_mb);
}

}  // namespace velt_renderer::renderer
