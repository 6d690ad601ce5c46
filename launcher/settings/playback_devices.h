// The sound outputs that are connected just now, by name.
#pragma once

#include <cstdint>
#include <functional>
#include <string>
#include <vector>

namespace launcher {

std::vector<std::string> ListPlaybackDevices();

class PlaybackDevices {
 public:
  explicit PlaybackDevices(std::function<std::vector<std::string>()> list = ListPlaybackDevices)
      : list_(std::move(list)) {}

  // Listed again when two seconds have passed since the last time; `now` in milliseconds.
  const std::vector<std::string>& Names(uint64_t now);

 private:
  std::function<std::vector<std::string>()> list_;
  std::vector<std::string> names_;
  uint64_t listed_at_ = 0;  // 0 never
};

}  // namespace launcher
