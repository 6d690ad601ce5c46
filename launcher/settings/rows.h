// What the categories of the Settings and Mods pages make their rows from, in every frame anew.
#pragma once

#include <cstdint>
#include <string>
#include <utility>
#include <vector>

#include "launcher/app.h"
#include "launcher/options/game_settings.h"
#include "launcher/parts/setting_row.h"
#include "launcher/texts/texts.h"

namespace launcher {

struct RowList {
  std::vector<SettingRow> rows;
  std::string pending_heading;  // the next row takes it
};

// An index beyond the choices becomes the nearest.
void AppendRow(RowList& list, SettingRow row);

// What a category makes its rows from.
struct RowContext {
  App& app;
  RowList& list;
  Size output;    // the game's, in pixels
  double aspect;  // width / height of the game's image
};

std::vector<RowChoice> OnAndOff(const App& app);

// An option that is on or off, with a switch.
struct SwitchSetting {
  const char* key;
  bool StoredOptions::*value;
  text::Id name;
  text::Id description;
  text::Id help;
};
SettingRow SwitchRow(App& app, const SwitchSetting& setting);

std::string SizeText(Size size);                                           // 1920 × 1080
std::string ScaleText(const App& app, std::pair<int32_t, int32_t> scale);  // 2560 × 1440 (2×)

namespace game {

void AddToggleRow(const RowContext& context, int32_t toggle, bool indented);
// The switches of the group, then its choices, each with the switches that depend on it.
void AddGroupRows(const RowContext& context, ToggleGroup group, bool indented);

}  // namespace game
}  // namespace launcher
