/*
 * Decides for each page whether writes to it are caught or it is compared at each use. Prepare
 * counts the rewrites and unwatches a page when they come too often; NoteCompared watches it again
 * once it has stayed the same for long enough. Both measure in frames, with windows that
 * BeginFrame fits to the frame rate.
 */
#include "graphics/memory/page_history.h"

#include <algorithm>
#include <cmath>

namespace rex::graphics {
namespace {

constexpr double kFrameAt60Hz = 1000.0 / 60;
constexpr uint32_t kRewritesToUnwatch = 8;

}  // namespace

void PageHistory::BeginFrame(int64_t now_ns, bool unwatch_rewritten) {
  ++frame_;
  unwatch_rewritten_ = unwatch_rewritten;
  const double interval_ms = static_cast<double>(now_ns - last_frame_ns_) / 1e6;
  // The first frame and gaps of 100 ms or more don't count; others move the average by a 64th of
  // the difference.
  if (last_frame_ns_ != 0 && interval_ms > 0 && interval_ms < 100) {
    frame_time_ms_ += (interval_ms - frame_time_ms_) / 64;
  }
  last_frame_ns_ = now_ns;
  // At 120 frames a second the scale is 2 and the windows are 32 and 240 frames, as long in time
  // as 16 and 120 at 60.
  const double scale = std::clamp(kFrameAt60Hz / frame_time_ms_, 1.0, kFrameAt60Hz);
  rewrite_window_ = static_cast<uint32_t>(std::lround(16 * scale));
  unchanged_window_ = static_cast<uint32_t>(std::lround(120 * scale));
}

void PageHistory::Watch(Record& record) {
  if (record.state == State::kUnwatched) --unwatched_pages_;
  record.state = State::kWatched;
  record.rewrite_count = 0;
  record.rewrite_stamp = 0;
}

// True when it was one too many.
bool PageHistory::CountRewrite(Record& record) {
  // With a window of 16, a rewrite in frame 116 still follows one in frame 100, but one in frame
  // 117 starts again at 1.
  const bool goes_on = record.rewrite_stamp != 0 && frame_ + 1 - record.rewrite_stamp <= rewrite_window_;
  record.rewrite_count = goes_on ? static_cast<uint8_t>(std::min(record.rewrite_count + 1, 255)) : 1;
  record.rewrite_stamp = frame_ + 1;
  return record.rewrite_count >= kRewritesToUnwatch;
}

PageHistory::Preparation PageHistory::Prepare(uint32_t page, bool for_texture) {
  Record& record = records_[page];
  if (record.is_resolved) return {};
  if (for_texture || !unwatch_rewritten_) {
    const Preparation preparation{.is_watched_again = record.state == State::kUnwatched};
    if (preparation.is_watched_again) Watch(record);
    if (for_texture) {
      record.state = State::kKept;
      record.is_texture = true;
      record.kept_stamp = frame_ + 1;
    }
    return preparation;
  }
  if (record.state == State::kUnwatched) return {.stays_stale = true};
  // Rewrites soon after a texture has read the page aren't counted, so it stays kept.
  const bool was_just_kept = record.state == State::kKept && frame_ + 1 - record.kept_stamp <= rewrite_window_;
  if (was_just_kept || !CountRewrite(record)) return {};
  record.state = State::kUnwatched;
  record.is_texture = false;
  // The time without changes starts now, or NoteCompared could watch the page again too soon.
  record.change_frame = frame_;
  ++unwatched_pages_;
  return {.stays_stale = true};
}

bool PageHistory::NoteCompared(uint32_t page, bool is_unchanged) {
  Record& record = records_[page];
  if (!is_unchanged) {
    record.change_frame = frame_;
    return false;
  }
  if (frame_ - record.change_frame < unchanged_window_) return false;
  Watch(record);
  return true;
}

void PageHistory::MarkResolved(uint32_t page) {
  Record& record = records_[page];
  // Watch comes first because it also takes an unwatched page out of the count.
  Watch(record);
  record.state = State::kKept;
  record.is_resolved = true;
}

void PageHistory::UnmarkResolved(uint32_t page) {
  Record& record = records_[page];
  record.is_resolved = false;
  // A page that a texture has read stays kept for that reason.
  if (record.state == State::kKept && !record.is_texture) Watch(record);
}

}  // namespace rex::graphics
