/*
 * Cuts comma lists into pieces and reads leading integers, with a fallback instead of an error.
 */
#include "launcher/options/words.h"

#include <algorithm>
#include <cstdlib>
#include <limits>
#include <string>

namespace launcher {

// "a,,b" gives three pieces, the middle one empty; "a," gives one. The pieces point into text,
// which must outlive them.
std::vector<std::string_view> SplitAtCommas(std::string_view text) {
  std::vector<std::string_view> pieces;
  while (!text.empty()) {
    const size_t comma = text.find(',');
    pieces.push_back(text.substr(0, comma));
    text = comma == text.npos ? std::string_view() : text.substr(comma + 1);
  }
  return pieces;
}

int32_t LeadingNumber(std::string_view text, int32_t otherwise) {
  // strtoll needs an ending zero byte, which a view doesn't promise.
  const std::string copy(text);
  char* end = nullptr;
  const long long number = std::strtoll(copy.c_str(), &end, 10);
  if (end == copy.c_str()) return otherwise;
  return static_cast<int32_t>(
      std::clamp<long long>(number, std::numeric_limits<int32_t>::min(), std::numeric_limits<int32_t>::max()));
}

}  // namespace launcher
