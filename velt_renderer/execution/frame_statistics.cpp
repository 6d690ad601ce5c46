/*
 * Times the frames for the log: a present adds the gap since the one before to a window, and GPU
 * waits are summed beside it, until TakeWindow hands the window over and leaves an empty one. A
 * mutex covers these figures, since whoever presents may be on another thread. The renderer's work
 * is counted in time stamps, which become milliseconds by comparison with the steady clock since
 * the program's start.
 */
#include "velt_renderer/execution/frame_statistics.h"

#include <algorithm>
#include <chrono>
#include <cmath>
#include <utility>

#include "velt_renderer/device/elapsed_time.h"

namespace velt_renderer::renderer {
namespace {

constexpr double kBucketMs = 0.1;

int64_t Now() { return std::chrono::steady_clock::now().time_since_epoch().count(); }

// Both clocks are read together at start-up, so that later differences cover the same span.
const struct Start {
  uint64_t time_stamp = TimeStamp();
  std::chrono::steady_clock::time_point time = std::chrono::steady_clock::now();
} start;

}  // namespace

double MillisecondsPerTimeStamp() {
  const double ms = MillisecondsSince(start.time);
  const uint64_t ticks = TimeStamp() - start.time_stamp;
  return ticks != 0 ? ms / double(ticks) : 0;
}

void FrameIntervals::Add(double ms) {
  ++count;
  sum_ms += ms;
  longest_ms = std::max(longest_ms, ms);
  // 16.67 ms falls into bucket 166; 250 ms would be bucket 2500 and is clamped to the last, 1000.
  ++histogram[size_t(std::clamp(ms / kBucketMs, 0.0, double(kBuckets - 1)))];
}

void FrameIntervals::Merge(const FrameIntervals& other) {
  count += other.count;
  sum_ms += other.sum_ms;
  longest_ms = std::max(longest_ms, other.longest_ms);
  for (size_t i = 0; i < kBuckets; ++i) histogram[i] += other.histogram[i];
}

double FrameIntervals::Percentile(double part) const {
  // With 250 frames and a part of 0.99 this asks for 248. Without frames it asks for one, which no
  // bucket reaches, and the result is longest_ms, 0.
  const uint64_t wanted = std::max<uint64_t>(1, uint64_t(std::ceil(double(count) * part)));
  uint64_t reached = 0;
  for (size_t bucket = 0; bucket + 1 < kBuckets; ++bucket) {
    reached += histogram[bucket];
    if (reached >= wanted) return std::min(double(bucket + 1) * kBucketMs, longest_ms);
  }
  return longest_ms;
}

void FrameStatistics::NotePresent(double waited_for_gpu_ms) {
  constexpr double kPause = 100;  // ms: what takes longer says nothing of the game's pace
  // Before the lock: AddGpuWait takes the same mutex, which one thread can't lock twice.
  AddGpuWait(waited_for_gpu_ms);
  const int64_t now = Now();
  std::lock_guard lock(mutex_);
  if (const int64_t before = std::exchange(last_present_ns_, now); before != 0) {
    const double ms = double(now - before) / 1e6;
    window_.intervals.Add(ms);
    window_.each_ms.push_back(float(ms));
    window_.main_activity_frames += is_main_activity;
    // From 16 ms, a frame of 26 ms moves the smoothed value to 17.
    if (ms < kPause) {
      smoothed_interval_ms_ =
          smoothed_interval_ms_ == 0 ? ms : smoothed_interval_ms_ + (ms - smoothed_interval_ms_) * 0.1;
    }
  }
}

void FrameStatistics::AddGpuWait(double ms) {
  std::lock_guard lock(mutex_);
  window_.gpu_wait_ms += ms;
  window_.longest_gpu_wait_ms = std::max(window_.longest_gpu_wait_ms, ms);
  all_gpu_waits_ms_ += ms;
}

double FrameStatistics::smoothed_interval_ms() const {
  std::lock_guard lock(mutex_);
  return smoothed_interval_ms_;
}

FrameStatistics::Window FrameStatistics::TakeWindow() {
  std::lock_guard lock(mutex_);
  return std::exchange(window_, {});
}

std::pair<uint64_t, double> FrameStatistics::CountedIntervals() const {
  std::lock_guard lock(mutex_);
  return {window_.intervals.count, window_.intervals.sum_ms};
}

double FrameStatistics::CpuTime() const {
  const double working = double(cpu_ticks_) * MillisecondsPerTimeStamp();
  std::lock_guard lock(mutex_);
  // The counted work includes the waits, so they come off here.
  return working - all_gpu_waits_ms_;
}

}  // namespace velt_renderer::renderer
