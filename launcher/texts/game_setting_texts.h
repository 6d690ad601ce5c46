// The texts of the game's own settings, each setting's in all languages side by side.
#pragma once

#include <array>
#include <cstdint>

namespace launcher::game {

struct SettingTexts {
  const char* name;
  const char* description;
  const char* help = nullptr;              // without one the description is shown
  std::array<const char*, 4> values = {};  // a choice's first ones in words; one without shows itself and its unit
};

// Of a setting in kToggles or kChoices (options/game_settings.h).
const SettingTexts& TextsOf(const char* key, int32_t language);

}  // namespace launcher::game
