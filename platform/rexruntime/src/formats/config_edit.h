// Changes one setting in the text of a configuration file; the player's other lines stay as they are.
#pragma once

#include <string>
#include <string_view>

namespace rex::formats {

std::string TomlText(std::string_view text);  // quoted

// `value` is written as it stands. A key that the text lacks goes to the end of its top level.
std::string SetConfigValue(std::string_view toml, std::string_view key, std::string_view value);

}  // namespace rex::formats
