#include "formats/guest_path.h"

#include <algorithm>

namespace rex::formats {
namespace {

bool IsDeviceName(std::string_view name) {  // reserved with any extension
  constexpr std::string_view kDevices[] = {"con", "prn", "aux", "nul"};
  const std::string stem = ToLower(name.substr(0, name.find('.')));
  const bool numbered =
      stem.size() == 4 && (stem.starts_with("com") || stem.starts_with("lpt")) && stem[3] >= '0' && stem[3] <= '9';
  return numbered || std::ranges::find(kDevices, stem) != std::end(kDevices);
}

}  // namespace

std::string ToLower(std::string_view text) {
  std::string lower(text);
  for (char& letter : lower) {
    if (letter >= 'A' && letter <= 'Z') letter = static_cast<char>(letter - 'A' + 'a');
  }
  return lower;
}

bool IsFileName(std::string_view name) {
  if (name.empty() || name.size() > 255 || name.back() == '.' || name.back() == ' ' || IsDeviceName(name)) return false;
  return std::ranges::none_of(name, [](unsigned char letter) {
    return letter < 0x20 || std::string_view("<>:\"/\\|?*").find(static_cast<char>(letter)) != std::string_view::npos;
  });
}

std::optional<GuestPath> ParseGuestPath(std::string_view path) {
  const size_t colon = path.find(':');
  if (colon == std::string_view::npos || colon == 0) return std::nullopt;
  GuestPath parsed{ToLower(path.substr(0, colon)), {}};
  std::string_view rest = path.substr(colon + 1);
  while (!rest.empty()) {
    const size_t end = std::min(rest.find_first_of("\\/"), rest.size());
    const std::string_view name = rest.substr(0, end);
    rest.remove_prefix(std::min(end + 1, rest.size()));
    if (name.empty()) continue;
    if (!IsFileName(name)) return std::nullopt;
    parsed.names.emplace_back(name);
  }
  return parsed;
}

}  // namespace rex::formats
