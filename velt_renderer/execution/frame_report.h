// The figures that the log gets every so many frames.
#pragma once

#include <cstdint>

#include "velt_renderer/device/record_queue.h"
#include "velt_renderer/draws/draw_statistics.h"
#include "velt_renderer/execution/frame_statistics.h"

namespace velt_renderer::renderer {

struct RendererObjects;

class FrameReport {
 public:
  void AddDraws(const DrawStatistics& frame);
  // Takes, and so clears, what it writes down.
  void Write(RendererObjects& renderer, uint32_t frame, uint32_t frame_commands);
  void WriteSummaries(uint32_t frame);  // of all reports so far

 private:
  struct Processor {  // cycles and time stamps at the last report
    uint64_t process = 0, thread = 0, record_thread = 0, time_stamp = 0;
  };
  struct Summary {
    explicit Summary(const char* of) : name(of) {}
    const char* name;
    uint64_t windows = 0;
    FrameIntervals intervals;
    double renderer_ms = 0, record_thread_ms = 0, gpu_ms = 0, cores = 0;
    uint64_t not_shown = 0, draws_not_compiled = 0, texture_loads = 0;
    uint64_t most_device_memory_mb = 0;
  };

  struct Draws {  // of the frames since the last report
    uint64_t frames = 0;
    uint64_t uploads = 0;
    uint32_t most_uploads = 0;
    DrawStatistics sums;
    DrawStatistics last;
  };

  void WriteDraws(RendererObjects& renderer, uint32_t frame);
  void WritePictures(RendererObjects& renderer, uint32_t frame);
  void WriteView(RendererObjects& renderer, uint32_t frame);
  void WriteUpscaler(RendererObjects& renderer, uint32_t frame);
  static void WriteCameraVote(const RendererObjects& renderer, uint32_t frame);
  void WritePausedViews(RendererObjects& renderer, uint32_t frame);
  void WriteGuestMemory(RendererObjects& renderer, uint32_t frame);
  void WriteMade(RendererObjects& renderer, uint32_t frame);
  void WriteTargets(RendererObjects& renderer, uint32_t frame);
  void WritePasses(RendererObjects& renderer, uint32_t frame);
  void WriteMemory(RendererObjects& renderer, uint32_t frame);
  void WriteIntervals(RendererObjects& renderer, uint32_t frame, const FrameStatistics::Window& window,
                      uint32_t frame_commands);
  void WriteQueries(RendererObjects& renderer, uint32_t frame);
  void AddTo(Summary& summary, const FrameStatistics::Window& window, double record_thread_ms, double cores) const;
  static void WriteSummary(const Summary& summary, uint32_t frame);
  static void WriteSubmissions(RendererObjects& renderer, uint32_t frame);
  void WriteMeasured(RendererObjects& renderer, uint32_t frame, const FrameStatistics::Window& window);

  Processor last_;
  Summary main_activity_{"the game's main activity"};
  Summary all_frames_{"all frames"};
  Draws draws_;
  double cpu_ms_ = 0;         // of the renderer up to the last report
  double window_cpu_ms_ = 0;  // since then
  double window_gpu_ms_ = 0;  // a frame
  uint64_t window_not_shown_ = 0;
  uint64_t texture_loads_ = 0;  // up to the last report
  uint64_t window_texture_loads_ = 0;
  RecordQueue::Statistics window_recorded_;
  uint64_t device_memory_mb_ = 0;
};

}  // namespace velt_renderer::renderer
