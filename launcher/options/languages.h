// The languages of the game and of the launcher as the options list them, and the console's numbers for them.
#pragma once

#include <array>
#include <cstdint>
#include <optional>

#include "launcher/texts/language.h"

namespace launcher {

// Deutsch, English, Español, Français, Italiano.
inline constexpr std::array<int32_t, 5> kConsoleLanguages{kGerman, kEnglish, kSpanish, kFrench, kItalian};
inline constexpr int32_t kGameEnglish = 1;

constexpr std::optional<int32_t> GameLanguageOfConsole(int32_t console_language) {
  for (size_t i = 0; i < kConsoleLanguages.size(); ++i) {
    if (kConsoleLanguages[i] == console_language) return static_cast<int32_t>(i);
  }
  return {};
}

}  // namespace launcher
