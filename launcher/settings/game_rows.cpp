// The rows of the game's own settings, made from their tables.
#include <algorithm>

#include "launcher/settings/rows.h"
#include "launcher/texts/fill.h"
#include "launcher/texts/game_setting_texts.h"

namespace launcher::game {
namespace {

// A setting without a help text of its own shows its description there too.
std::string HelpOf(const SettingTexts& texts) { return texts.help ? texts.help : texts.description; }

// Prefers the word that the texts have for a value. The list of words may be shorter than the
// values or have null gaps; then the value from the table is shown with its unit. The value must
// be a valid index of the choice, as the table is read unchecked.
std::string ValueText(const SettingTexts& texts, int32_t choice, size_t value) {
  const char* const word = value < texts.values.size() ? texts.values[value] : nullptr;
  return word ? word : std::string(kChoices[choice].values[value]) + kChoices[choice].unit;
}

// Brings a stored index into the range of the table: with four values, 7 becomes 3 and -1 becomes
// 0. The choice needs at least one value, or the upper bound would fall below the lower.
int32_t CurrentValue(const Options& options, int32_t choice) {
  return std::clamp<int32_t>(options.game_choices[choice], 0, static_cast<int32_t>(kChoices[choice].values.size()) - 1);
}

// The switch does nothing while the choice that it belongs to has its default value.
void LockToDefaultOf(int32_t choice, const RowContext& context, SettingRow& row) {
  const int32_t initial = DefaultChoice(kChoices[choice]);
  if (CurrentValue(context.app.options, choice) != initial) return;
  // Only the row is locked and shown as off. The stored toggle keeps its value, which shows again
  // when the choice leaves its default.
  row.disabled = true;
  row.fixed_value = context.app.strings[text::kOff];
  const SettingTexts& texts = TextsOf(kChoices[choice].key, context.app.language);
  row.description =
      Fill(context.app.strings[text::kOnlyWhenNot], texts.name, ValueText(texts, choice, initial).c_str());
}

// Locks a choice while the toggle that it requires is off. The row goes on showing its own value,
// not "off" as in LockToDefaultOf, so it must have its choices and index before this call.
void LockToToggle(int32_t toggle, const RowContext& context, SettingRow& row) {
  if (context.app.options.game_toggles[toggle]) return;
  row.fixed_value = row.DisplayText();
  row.disabled = true;
  row.description = Fill(context.app.strings[text::kNeeds], TextsOf(kToggles[toggle].key, context.app.language).name);
}

void AddChoiceRow(const RowContext& context, int32_t choice, bool indented) {
  const Choice& setting = kChoices[choice];
  const SettingTexts& texts = TextsOf(setting.key, context.app.language);
  Options& options = context.app.options;
  SettingRow row = {.key = setting.key,
                    .label = texts.name,
                    .description = texts.description,
                    .help = HelpOf(texts),
                    .index = CurrentValue(options, choice),
                    .indented = indented || setting.required_toggle,
                    .apply = [&options, choice](int32_t index) { options.game_choices[choice] = index; }};
  for (int32_t value = 0; value < static_cast<int32_t>(setting.values.size()); ++value)
    row.choices.push_back({.text = ValueText(texts, choice, value)});
  // Comes after the loop, because the lock reads the text of the current value from the row.
  if (setting.required_toggle) LockToToggle(ToggleIndex(setting.required_toggle), context, row);
  AppendRow(context.list, std::move(row));
}

}  // namespace

// The row lists on before off, so index 0 means on, both when the index is set and in apply.
void AddToggleRow(const RowContext& context, int32_t toggle, bool indented) {
  const Toggle& setting = kToggles[toggle];
  const SettingTexts& texts = TextsOf(setting.key, context.app.language);
  Options& options = context.app.options;
  // Negative when the toggle belongs to no choice. Otherwise the row is indented and may be locked
  // by that choice's value.
  const int32_t linked = ChoiceIndex(setting.linked_choice);
  SettingRow row = {.key = setting.key,
                    .label = texts.name,
                    .description = texts.description,
                    .help = HelpOf(texts),
                    .choices = OnAndOff(context.app),
                    .index = options.game_toggles[toggle] ? 0 : 1,
                    .indented = indented || linked >= 0,
                    .is_switch = true,
                    .apply = [&options, toggle](int32_t index) { options.game_toggles[toggle] = index == 0; }};
  if (linked >= 0) LockToDefaultOf(linked, context, row);
  AppendRow(context.list, std::move(row));
}

// Adds the group's independent toggles first, then each choice with the toggles linked to it right
// below. Within these, the rows follow the order of the tables.
void AddGroupRows(const RowContext& context, ToggleGroup group, bool indented) {
  for (int32_t toggle = 0; toggle < kToggleCount; ++toggle) {
    // Linked toggles are left to the second loop, or they would appear twice.
    if (kToggles[toggle].group == group && !kToggles[toggle].linked_choice) AddToggleRow(context, toggle, indented);
  }
  for (int32_t choice = 0; choice < kChoiceCount; ++choice) {
    if (kChoices[choice].group != group) continue;
    AddChoiceRow(context, choice, indented);
    // Looks through all toggles without regard to their group: a linked toggle appears wherever
    // its choice does.
    for (int32_t toggle = 0; toggle < kToggleCount; ++toggle)
      if (ChoiceIndex(kToggles[toggle].linked_choice) == choice) AddToggleRow(context, toggle, true);
  }
}

}  // namespace launcher::game
