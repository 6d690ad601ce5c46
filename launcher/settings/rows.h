// The rows of the Settings and Mods pages. A category makes its rows anew in every frame, from the options; what a row
// changes when the player changes it is its apply action.
#pragma once

#include <cstdint>
#include <functional>
#include <string>
#include <utility>
#include <vector>

#include "launcher/app.h"
#include "launcher/options/game_settings.h"
#include "launcher/texts/texts.h"

namespace launcher {

struct RowChoice {
  std::string text;
  std::string description;  // in place of the row's while this is the current choice; may be empty
  std::string badge;        // beside the text; may be empty
  bool badge_highlighted = false;
};

struct SettingRow {
  std::string key;  // tells the row from the others of its category
  std::string label;
  std::string description;
  std::string help;  // of the information sheet; empty: the current description
  std::vector<RowChoice> choices;
  int32_t index = 0;      // of the current choice
  bool disabled = false;  // it shows the fixed value, with a padlock
  std::string fixed_value;
  std::string heading;                  // of the section that this row begins
  bool indented = false;                // belongs to the row above
  std::string note;                     // a box under the row
  bool is_switch = false;               // choice 0 is on
  std::function<void(int32_t)> apply;   // takes the new index and changes the options, no more
  std::function<void()> activate;       // in place of a change of the choice; may be empty
  int32_t icon = 0;                     // left of the value
  std::vector<std::string> info_lines;  // of the information sheet

  bool CanChange() const { return choices.size() >= 2 && !disabled; }
  const RowChoice& CurrentChoice() const;  // an empty one when there are none
  std::string DisplayText() const;
  std::string CurrentDescription() const;
};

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
  const game::Texts& game_texts;
  Size output;    // the game's, in pixels
  double aspect;  // width / height of the game's image
};

std::vector<RowChoice> OnAndOff(const App& app);
std::string SizeText(Size size);                                           // 1920 × 1080
std::string ScaleText(const App& app, std::pair<int32_t, int32_t> scale);  // 2560 × 1440 (2×)

namespace game {

void AddToggleRow(const RowContext& context, int32_t toggle, bool indented);
// The switches of the group, then its choices, each with the switches that depend on it.
void AddGroupRows(const RowContext& context, ToggleGroup group, bool indented);

}  // namespace game
}  // namespace launcher
