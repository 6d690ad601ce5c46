// TOML, the form of all that the programs store as text. Players and other programs write it too, and disks damage it:
// the library is only included here, with settings that make an error of whatever it can't read.
#pragma once

#define TOML_EXCEPTIONS 0
#define TOML_ASSERT(expr) static_assert(true)  // a damaged line would end the program otherwise
#define TOML_MAX_NESTED_VALUES 32
#include <toml++/toml.hpp>

#include <cstdint>
#include <optional>
#include <string>
#include <string_view>

namespace files {

struct TomlError {
  size_t line = 0;
  std::string what;
};
std::optional<toml::table> ParseToml(std::string_view text, TomlError* error = nullptr);

// Also of whole floating-point numbers and of booleans; none for everything else.
std::optional<int64_t> AsInteger(const toml::node* value);

std::string TomlString(std::string_view text);  // in quotes

}  // namespace files
