// Which of the files in the log folder belong to runs that are too old to keep.
#pragma once

#include <cstdint>
#include <optional>
#include <string_view>

namespace launcher {

inline constexpr uint32_t kKeptLogs = 20;

// The run that a log or dump belongs to: "launcher_010_stall.dmp" gives 10. Other files have no number.
constexpr std::optional<uint32_t> LogFileNumber(std::wstring_view name) {
  constexpr std::wstring_view kPrefix = L"launcher_";
  if (!name.starts_with(kPrefix)) return {};
  uint32_t number = 0;
  for (size_t digits = 0; digits + kPrefix.size() < name.size(); ++digits) {
    const wchar_t letter = name[kPrefix.size() + digits];
    if (letter == L'_' || letter == L'.') return digits > 0 ? std::optional(number) : std::nullopt;
    if (letter < L'0' || letter > L'9' || digits == 9) return {};
    number = number * 10 + (letter - L'0');
  }
  return {};
}

// With the run to come, 20 are left.
constexpr bool IsOldLog(uint32_t number, uint32_t newest) { return uint64_t{number} + (kKeptLogs - 1) <= newest; }

}  // namespace launcher
