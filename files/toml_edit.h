// Single settings in the text of a TOML file: the player's other lines stay as they are.
#pragma once

#include <string>
#include <string_view>

namespace files {

std::string_view WithoutTomlComment(std::string_view line);  // the comment behind a value of one line

// Whether a line sets this key, be it in quotes or not.
bool HasTomlKey(std::string_view toml, std::string_view key);

// `value` is written as it stands. A key that the text lacks goes to the end of its top level.
std::string SetTomlValue(std::string_view toml, std::string_view key, std::string_view value);

}  // namespace files
