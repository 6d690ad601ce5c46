// Counts how long the game runs, into the profile that it plays with: every minute, so that little is lost when the
// launcher ends, and once more at the end. A run of a few seconds doesn't count.
#pragma once

#include <cstdint>
#include <filesystem>

namespace launcher {

class PlayTimeCount {
 public:
  // `ticks` are 100 ns of a clock that stands still while the PC sleeps; `now` is seconds since 1970.
  void Start(const std::filesystem::path& profile_folder, uint64_t ticks);
  void Count(uint64_t ticks, int64_t now);
  void End(uint64_t ticks, int64_t now);

 private:
  void Write(uint64_t ticks, int64_t now);

  std::filesystem::path folder_;  // empty: nothing is counted
  uint64_t start_ = 0;            // of what is not written yet
  bool written_ = false;          // a part of this run
};

}  // namespace launcher
