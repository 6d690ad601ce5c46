// Configuration files: what a TOML text says at its top level.
#pragma once

#include <optional>
#include <string>
#include <string_view>
#include <utility>
#include <vector>

namespace rex::formats {

using ConfigValues = std::vector<std::pair<std::string, std::string>>;

// Every top-level key whose value is a text, a number or a boolean, the value as text. None when the text is no TOML.
std::optional<ConfigValues> ReadConfigValues(std::string_view toml, std::string* error = nullptr);

}  // namespace rex::formats
