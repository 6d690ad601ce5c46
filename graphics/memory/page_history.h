// How the game writes each page of its memory, and what follows for keeping the GPU's copy current.
//
// Most pages are written now and then: the first write after an upload is caught, which costs a page fault. A page that
// is written every frame costs less when it isn't watched but compared at each use. Pages that hold what the GPU made
// of them (a resolve's range, a loaded texture) stay watched: a write means that the game has replaced it.
#pragma once

#include <cstdint>
#include <vector>

namespace rex::graphics {

class PageHistory {
 public:
  explicit PageHistory(uint32_t page_count) : records_(page_count) {}

  // Counts frames, and measures the time between them: what counts as "every frame" is meant in time.
  void BeginFrame(int64_t now_ns, bool unwatch_rewritten);

  struct Preparation {
    bool stays_stale = false;       // compare it, now and at each further use
    bool is_watched_again = false;  // it was unwatched until now
  };
  // The page changed, or was never seen, and is about to be brought over: for a texture, or for a draw to read.
  Preparation Prepare(uint32_t page, bool for_texture);
  // An unwatched page was compared. True when it has been the same for so long that it is watched again.
  bool NoteCompared(uint32_t page, bool is_unchanged);

  void MarkResolved(uint32_t page);  // a resolve wrote it
  void UnmarkResolved(uint32_t page);

  bool IsUnwatched(uint32_t page) const { return records_[page].state == State::kUnwatched; }
  bool IsKept(uint32_t page) const { return records_[page].state == State::kKept; }
  int32_t unwatched_pages() const { return unwatched_pages_; }

 private:
  enum class State : uint8_t { kWatched, kUnwatched, kKept };
  struct Record {
    uint32_t rewrite_stamp = 0;  // frame + 1 of the last rewrite that counted; 0: none
    uint32_t change_frame = 0;   // of an unwatched page: when it last changed
    uint32_t kept_stamp = 0;     // frame + 1 in which a texture last read it
    uint8_t rewrite_count = 0;   // in a row, each soon after the one before
    State state = State::kWatched;
    bool is_texture = false;  // why it is kept
    bool is_resolved = false;
  };
  void Watch(Record& record);
  bool CountRewrite(Record& record);

  std::vector<Record> records_;
  uint32_t frame_ = 0;
  bool unwatch_rewritten_ = true;
  int32_t unwatched_pages_ = 0;

  double frame_time_ms_ = 1000.0 / 60;
  int64_t last_frame_ns_ = 0;
  // In frames: 16 and 120 at 60 frames a second and below, more above.
  uint32_t rewrite_window_ = 16;
  uint32_t unchanged_window_ = 120;
};

}  // namespace rex::graphics
