// What the renderer counts of its frames, for the log.
#pragma once

#include <array>
#include <atomic>
#include <cstdint>
#include <mutex>
#include <utility>
#include <vector>

namespace velt_renderer::renderer {

// The processor's time-stamp counter.
inline uint64_t TimeStamp() { return __builtin_ia32_rdtsc(); }
double MillisecondsPerTimeStamp();  // as measured since the program's start

// From one present to the next.
struct FrameIntervals {
  static constexpr size_t kBuckets = 1001;  // of 0.1 ms; the last holds all that took longer
  uint64_t count = 0;
  double sum_ms = 0;
  double longest_ms = 0;
  std::array<uint32_t, kBuckets> histogram{};

  void Add(double ms);
  void Merge(const FrameIntervals& other);
  // What that part of the frames did not exceed, in ms.
  double Percentile(double part) const;
};

class FrameStatistics {
 public:
  // Of the current frame; on the thread that executes commands, as all that has no other word.
  struct Frame {
    uint32_t clears = 0;
    uint32_t resolves = 0;
    uint32_t resolves_skipped = 0;
  } frame;
  uint64_t query_submissions = 0;
  // Copies of the scene that were not smoothed, since the last report.
  uint32_t copies_in_mid_scene = 0;
  uint32_t copies_after_the_first = 0;
  std::atomic<bool> drains_display_queue{false};
  std::atomic<bool> is_main_activity{false};  // what the player plays, as the game tells it

  struct Window {  // since the last report
    FrameIntervals intervals;
    std::vector<float> each_ms;
    uint64_t main_activity_frames = 0;
    double gpu_wait_ms = 0;
    double longest_gpu_wait_ms = 0;
  };

  // At each present, by whoever presents.
  void NotePresent(double waited_for_gpu_ms);
  void AddGpuWait(double ms);                            // of the thread that executes commands
  double smoothed_interval_ms() const;                   // without pauses
  std::pair<uint64_t, double> CountedIntervals() const;  // since the last report: how many, and their sum in ms
  Window TakeWindow();

  // Processor time of the renderer's work in ms, without its waits for the GPU; since the program's start.
  double CpuTime() const;
  // Around the renderer's work. Draws in a row are one piece: reading the counter takes as long as a part of a draw.
  void BeginWork() {
    if (work_start_ == 0) work_start_ = TimeStamp();
  }
  void EndWork() {
    if (work_start_ != 0) cpu_ticks_ += TimeStamp() - std::exchange(work_start_, 0);
  }

 private:
  uint64_t work_start_ = 0;  // 0: nothing is under way
  std::atomic<uint64_t> cpu_ticks_{0};
  mutable std::mutex mutex_;  // guards what follows
  double all_gpu_waits_ms_ = 0;
  Window window_;
  double smoothed_interval_ms_ = 0;
  int64_t last_present_ns_ = 0;  // 0: there was none
};

}  // namespace velt_renderer::renderer
