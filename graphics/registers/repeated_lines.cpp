#include "graphics/registers/repeated_lines.h"

#include <cstdint>
#include <map>
#include <mutex>
#include <string>

namespace rex::graphics {

const char* RepeatedLineEnd(std::string_view text) {
  constexpr uint32_t kMostLines = 32;
  struct Lines {
    std::mutex mutex;  // guards counts
    std::map<std::string, uint32_t, std::less<>> counts;
  };
  static Lines& lines = *new Lines;  // kept: devices that go with the process have something to say, too
  std::lock_guard lock(lines.mutex);
  auto line = lines.counts.find(text);
  if (line == lines.counts.end()) line = lines.counts.emplace(text, 0).first;
  if (line->second == kMostLines) return nullptr;
  return ++line->second == kMostLines ? " (not logged again)" : "";
}

}  // namespace rex::graphics
