// A row of a page's list: a name with a value that the player changes, or a switch. A page makes its rows anew in every
// frame; what a row changes when the player changes it is its apply action.
#pragma once

#include <cstdint>
#include <functional>
#include <string>
#include <vector>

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

}  // namespace launcher
