// The categories of the Settings and Mods pages: where each is listed, what it says, which rows it has and how they go
// back to their defaults.
#pragma once

#include <cstdint>
#include <span>
#include <vector>

#include "launcher/options/game_settings.h"
#include "launcher/settings/rows.h"

namespace launcher {

// Positions in SettingsPageState::lists.
enum class SettingsCategory : int32_t {
  kHighway = 0,
  kGameplay = 1,
  kStage = 2,
  kSound = 3,
  kTools = 4,
  kDisplay = 7,
  kGraphics = 8,
  kEffects = 9,
  kAudio = 10,
  kGame = 11,
  kUpdates = 13,
};

struct CategoryInfo {
  SettingsCategory category;
  Page page;
  text::Id label;
  text::Id description;
  std::vector<game::ToggleGroup> groups;        // listed while the game has settings in one of them; empty: always
  void (*add_rows)(const RowContext& context);  // null for Updates, which draws itself
  void (*reset)(Options& options);

  bool IsMod() const { return category < SettingsCategory::kDisplay; }
};

// Of a page of either section; for a Mods page without settings the first one that has some.
const CategoryInfo& CategoryOfPage(Page page);
// Those of the section that the category belongs to, as the page lists them.
std::vector<const CategoryInfo*> ListedBeside(const CategoryInfo& category);

// One file each: settings/display.cpp and so on, the Mods categories together in settings/mods.cpp.
void AddHighwayRows(const RowContext& context);
void AddGameplayRows(const RowContext& context);
void AddStageRows(const RowContext& context);
void AddSoundRows(const RowContext& context);
void AddToolsRows(const RowContext& context);
void AddDisplayRows(const RowContext& context);
void AddGraphicsRows(const RowContext& context);
void AddEffectsRows(const RowContext& context);
void AddAudioRows(const RowContext& context);
void AddGameRows(const RowContext& context);

}  // namespace launcher
