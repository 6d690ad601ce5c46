/*
 * Merges the statistics of a later span into those of an earlier one: counts, bytes and times are
 * summed, the longest wait, analysis, job and pipeline creation keep the larger value, and the
 * motion counts merge through their own Add.
 */
#include "velt_renderer/draws/draw_statistics.h"

#include <algorithm>

namespace velt_renderer {

void DrawStatistics::Add(const DrawStatistics& later) {
  not_translated += later.not_translated;
  not_compiled += later.not_compiled;
  waits += later.waits;
  wait_ms += later.wait_ms;
  // The larger one, as a sum would tell of a wait that never took place: 40 ms and then 25 ms
  // leave 40 here, while wait_ms grows to 65.
  longest_wait_ms = std::max(longest_wait_ms, later.longest_wait_ms);
  skipped_in_steady_passes += later.skipped_in_steady_passes;
  memory.compared_bytes += later.memory.compared_bytes;
  memory.unchanged_bytes += later.memory.unchanged_bytes;
  memory.uploaded_bytes += later.memory.uploaded_bytes;
  memory.uploads += later.memory.uploads;
  memory.unbarriered_uploads += later.memory.unbarriered_uploads;
  inline_writes += later.inline_writes;
  upload_ahead_batches += later.upload_ahead_batches;
  upload_ahead_draws += later.upload_ahead_draws;
  shaders.analyses += later.shaders.analyses;
  shaders.analysis_time += later.shaders.analysis_time;
  shaders.longest_analysis = std::max(shaders.longest_analysis, later.shaders.longest_analysis);
  shaders.jobs += later.shaders.jobs;
  shaders.job_time += later.shaders.job_time;
  shaders.longest_job = std::max(shaders.longest_job, later.shaders.longest_job);
  pipelines.count += later.pipelines.count;
  pipelines.total += later.pipelines.total;
  pipelines.longest = std::max(pipelines.longest, later.pipelines.longest);
  motion.Add(later.motion);
  jittered_after_view += later.jittered_after_view;
}

}  // namespace velt_renderer
