/*
 * Looks up rows of the two setting tables by key or by group, and turns a choice's default text
 * into its position among that choice's values. The positions index arrays that run parallel to
 * the tables, such as game_toggles and game_choices, so a row and its stored value share one
 * number.
 */
#include "launcher/options/game_settings.h"

#include <algorithm>
#include <string_view>

namespace launcher::game {
namespace {

template <typename Table>
int32_t IndexOfKey(const Table& table, const char* key) {
  if (!key) return -1;
  const auto found = std::ranges::find_if(table, [&](const auto& entry) { return std::string_view(entry.key) == key; });
  return found == table.end() ? -1 : static_cast<int32_t>(found - table.begin());
}

}  // namespace

int32_t ChoiceIndex(const char* key) { return IndexOfKey(kChoices, key); }
int32_t ToggleIndex(const char* key) { return IndexOfKey(kToggles, key); }

bool AnyInGroups(std::span<const ToggleGroup> groups) {
  const auto in_groups = [&](const auto& entry) { return std::ranges::find(groups, entry.group) != groups.end(); };
  return std::ranges::any_of(kToggles, in_groups) || std::ranges::any_of(kChoices, in_groups);
}

int32_t DefaultChoice(const Choice& choice) {
  const auto found = std::ranges::find(choice.values, std::string_view(choice.initial),
                                       [](const char* value) { return std::string_view(value); });
  // The default must be one of the values, or this gives values.size(): "60" in kLeniencies gives
  // 2.
  return static_cast<int32_t>(found - choice.values.begin());
}

std::array<int32_t, kChoiceCount> DefaultChoices() {
  std::array<int32_t, kChoiceCount> choices;
  std::ranges::transform(kChoices, choices.begin(), DefaultChoice);
  return choices;
}

}  // namespace launcher::game
