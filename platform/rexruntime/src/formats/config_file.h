// Configuration files: what a TOML text says at its top level.
#pragma once

#include <map>
#include <string>
#include <string_view>
#include <vector>

namespace rex::formats {

// Every top-level key whose value is a text, a number or a boolean, the value as text.
using ConfigValues = std::map<std::string, std::string, std::less<>>;

// Players edit these files. Where the whole is no TOML, each line that is some counts for itself, the last one for a
// key, and `faults` tells of the others.
ConfigValues ReadConfigValues(std::string_view toml, std::vector<std::string>* faults = nullptr);

}  // namespace rex::formats
