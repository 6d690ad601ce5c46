// Names and paths that the game, its packages and its saves bring along.
#pragma once

#include <optional>
#include <string>
#include <string_view>
#include <vector>

namespace rex::formats {

// Whether a name from outside may become the name of one file or folder of this machine.
bool IsFileName(std::string_view name);

struct GuestPath {
  std::string root;                // "game" in "game:\songs\songs.dta", in small letters
  std::vector<std::string> names;  // {"songs", "songs.dta"}
};
// None for a path without a root, or with a part that is no file name.
std::optional<GuestPath> ParseGuestPath(std::string_view path);

std::string ToLower(std::string_view text);  // ASCII letters only

}  // namespace rex::formats
