// The faces that all text is set in. They lie in the program's own resources; system fonts fill in the scripts that
// they lack.
#pragma once

#include <cstddef>
#include <cstdint>
#include <span>
#include <vector>

struct ImFont;

namespace launcher::ui {

enum Face : int32_t {
  kRegular = 0,
  kMedium = 1,
  kSemiBold = 2,
  kBold = 3,
  kDisplayMedium = 4,
  kDisplaySemiBold = 5,
  kDisplayBold = 6,
  kFaceCount = 7,
};

bool LoadFonts();  // once, before the first frame; false when a face is missing
ImFont* FontOf(int32_t face);

// System fonts for what the languages' own names need. They stay mapped.
const std::vector<std::span<const std::byte>>& FallbackFonts();
std::span<const std::byte> MapSystemFont(const wchar_t* file_name);  // empty when it can't be had

}  // namespace launcher::ui
