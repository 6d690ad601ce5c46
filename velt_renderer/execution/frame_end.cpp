/*
 * Does the work due once per executed frame: applies the record switches, frees targets and
 * textures left unused, feeds the report and writes it at intervals. The order matters at the end:
 * the report reads the draw path's and the frame's statistics, so both are closed or zeroed after
 * it. The device check comes last.
 */
#include "velt_renderer/execution/frame_end.h"

#include <algorithm>
#include <cmath>

#include "graphics/registers/cached_flag.h"
#include "rex/logging.h"
#include "velt_renderer/execution/lost_device.h"
#include "velt_renderer/flags.h"

namespace velt_renderer::renderer {
namespace {

constexpr uint32_t kReportInterval = 600;    // frames
// A multiple of the report interval, so at frame 3000 the fifth regular report is added to the
// summaries just before they are written.
constexpr uint32_t kSummaryInterval = 3000;  // frames

// Runs every frame, so each message is tied to a change of state, not to the flag's value.
void ApplyRecordSwitches(RendererObjects& renderer) {
  FrameEndState& state = renderer.frame_end;
  RecordQueue& queue = *renderer.device.record_queue;
  const uint32_t delay = uint32_t(std::max<int32_t>(flags::record_delay, 0));
  if (delay != std::exchange(state.record_delay, delay)) {
    rex::log::Info(
        "[velt_renderer] record queue: DiligentCore operations run every {} commands (a test of the record "
        "stage)",
        delay);
  }
  queue.SetDelay(delay);

  const bool measures = renderer.pass_timer.on();
  // The exchange is reached only when both flags conflict, so the message comes once and not
  // before it applies.
  if (flags::record_thread && measures && !std::exchange(state.has_told_measuring, true)) {
    rex::log::Info("[velt_renderer] record thread (D154): kept off while velt_renderer_gpu_passes measures (D162)");
  }
  const bool wants_thread = flags::record_thread && !measures;
  if (queue.HasThread() != wants_thread) {
    queue.SetThread(wants_thread);
    rex::log::Info("[velt_renderer] record thread (D154): {}", wants_thread ? "on" : "off");
  }
  const bool drains = wants_thread && flags::display_queue_drain;
  if (renderer.statistics.drains_display_queue.exchange(drains) != drains) {
    rex::log::Info("[velt_renderer] display queue drain (D172): {}", drains ? "on, with V-Sync" : "off");
  }
}

// Scales the measured rate to a minute: 7200 intervals in 60000 ms give 7200 frames. At 30 FPS the
// result would be 1800, which the lower bound lifts to 3600.
uint64_t FramesOfAMinute(const FrameStatistics& statistics) {
  constexpr uint64_t kAtLeast = 3600;
  const auto [count, sum_ms] = statistics.CountedIntervals();
  if (count == 0 || sum_ms <= 0) return kAtLeast;
  return std::max(kAtLeast, uint64_t(double(count) * 60000.0 / sum_ms));
}

void ReleaseUnused(RendererObjects& renderer, uint32_t frame) {
  const uint64_t frames = FramesOfAMinute(renderer.statistics);
  const uint64_t budget = uint64_t(std::max<int32_t>(flags::resolved_memory_mb, 0)) << 20;
  const ReleaseStats targets = renderer.targets.ReleaseUnused(frames);
  // The draw path may still hold a freed target, so the next draw has to look its targets up
  // again.
  if (targets.count != 0) renderer.draws.ForgetTargets();
  const ReleaseStats textures = renderer.resolved_textures.ReleaseUnused(frames, budget);
  if (targets.count == 0 && textures.count == 0) return;
  rex::log::Info(
      "[velt_renderer] renderer: frame {}: freed after a minute unused: {} render targets ({} MB), {} "
      "resolved textures ({} MB); {} and {} left",
      frame, targets.count, targets.bytes >> 20, textures.count, textures.bytes >> 20, renderer.targets.count(),
      renderer.resolved_textures.count());
}

}  // namespace

void ExecuteFrameEnd(RendererObjects& renderer, const Command& frame_end) {
  const uint32_t frame = frame_end.frame_number;
  const uint32_t executed = ++renderer.frame_end.frames_executed;
  ApplyRecordSwitches(renderer);
  rex::graphics::InvalidateCvarCache();
  ReleaseUnused(renderer, frame);
  if (renderer.startup.queries_measured) {
    const RecordQueue::Direct direct(*renderer.device.record_queue);
    renderer.queries.EndFrame();
  }
  if (DrawPath* path = renderer.draws.path()) renderer.frame_end.report.AddDraws(path->TakeFrameStatistics());
  // The first frame reports at once; after that come frames 600, 1200 and so on.
  if (executed == 1 || executed % kReportInterval == 0) {
    renderer.frame_end.report.Write(renderer, frame, frame_end.frame_commands);
  }
  if (executed % kSummaryInterval == 0) renderer.frame_end.report.WriteSummaries(frame);
  renderer.draws.EndFrame();
  renderer.statistics.frame = {};
  CheckDevice(renderer);
}

}  // namespace velt_renderer::renderer
