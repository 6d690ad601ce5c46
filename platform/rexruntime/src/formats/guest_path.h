// Names and paths that the game, its packages and its saves bring along.
#pragma once

#include <optional>
#include <string>
#include <string_view>
#include <vector>

#include "files/file_name.h"
#include "files/texts.h"

namespace rex::formats {

using files::IsFileName;
using files::ToLower;

struct GuestPath {
  std::string root;                // "game" in "game:\songs\songs.dta", in small letters
  std::vector<std::string> names;  // {"songs", "songs.dta"}
};
// None for a path without a root, or with a part that is no file name.
std::optional<GuestPath> ParseGuestPath(std::string_view path);

}  // namespace rex::formats
