/*
 * Splits a guest path into its root and its checked names: "game:\songs/a.dta" gives "game" and
 * {"songs", "a.dta"}.
 */
#include "formats/guest_path.h"

#include <algorithm>

namespace rex::formats {

std::optional<GuestPath> ParseGuestPath(std::string_view path) {
  const size_t colon = path.find(':');
  if (colon == std::string_view::npos || colon == 0) return std::nullopt;
  GuestPath parsed{ToLower(path.substr(0, colon)), {}};
  std::string_view rest = path.substr(colon + 1);
  while (!rest.empty()) {
    const size_t end = std::min(rest.find_first_of("\\/"), rest.size());
    const std::string_view name = rest.substr(0, end);
    rest.remove_prefix(std::min(end + 1, rest.size()));
    // Doubled and trailing separators leave empty names, which are skipped.
    if (name.empty()) continue;
    if (!IsFileName(name)) return std::nullopt;
    parsed.names.emplace_back(name);
  }
  return parsed;
}

}  // namespace rex::formats
