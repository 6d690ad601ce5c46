/*
 * Works out the text and description that a row shows, from its current choice.
 */
#include "launcher/parts/setting_row.h"

namespace launcher {

const RowChoice& SettingRow::CurrentChoice() const {
  // Static, so that the reference returned for a row without choices outlives the call.
  static const RowChoice kNone;
  return choices.empty() ? kNone : choices[index];
}

std::string SettingRow::DisplayText() const { return disabled ? fixed_value : CurrentChoice().text; }

std::string SettingRow::CurrentDescription() const {
  const std::string& own = CurrentChoice().description;
  return own.empty() ? description : own;
}

}  // namespace launcher
