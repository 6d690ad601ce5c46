// Windows' one string of arguments: what the launcher reads of it and what it hands on, each argument exactly as it was
// typed.
#pragma once

#include <span>
#include <string>
#include <string_view>

namespace launcher {

// What follows the program's name, its first blank included.
std::wstring_view WithoutProgramName(std::wstring_view command_line);

// The arguments without those that begin with one of the prefixes, each after one blank.
std::wstring PassedArguments(std::wstring_view command_line, std::span<const std::wstring_view> dropped_prefixes);

// What follows the first place that holds `prefix`, up to the next blank, or between quotes.
std::wstring_view ArgumentValue(std::wstring_view command_line, std::wstring_view prefix);

}  // namespace launcher
