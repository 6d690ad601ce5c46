// What a console content package tells of itself. Packages come from outside: whatever is damaged in one only costs
// what it holds, and the work for one is bounded.
#pragma once

#include <cstdint>
#include <optional>
#include <span>
#include <string>

#include "files/package_blocks.h"

namespace launcher {

struct PackageInfo {
  std::string title;  // may be empty
  uint32_t title_id = 0;
  std::string title_name;  // of the game that it was made for
  uint64_t content_size = 0;
  std::string song_list;  // as much of it as can be read; empty when there is none
};

inline constexpr size_t kPackageHeadSize = 5905;  // a file that is shorter is no package

// None for what is no package, or holds something else than downloadable content.
std::optional<PackageInfo> ReadPackageInfo(const files::ReadBytes& read);

// A text of a fixed length as the console keeps it, without the blanks at its end.
std::string ConsoleText(std::span<const uint8_t> field);

}  // namespace launcher
