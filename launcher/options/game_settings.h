// The game's own settings: one table of switches and one of choices. Reading, writing, resets and the rows of the
// pages all follow these tables.
#pragma once

#include <array>
#include <cstdint>
#include <span>

namespace launcher::game {

inline constexpr int32_t kToggleCount = 15;
inline constexpr int32_t kChoiceCount = 9;

// A number that ties a setting to the category that shows it.
using ToggleGroup = int32_t;

struct Toggle {
  const char* key;
  bool initial;
  ToggleGroup group;
  const char* linked_choice;  // the row stands under this choice's and is off while it has its default; may be null
};

struct Choice {
  const char* key;
  std::span<const char* const> values;
  const char* initial;
  ToggleGroup group;
  const char* unit;             // follows a value where it is shown
  bool words;                   // values are words, quoted in the options file
  const char* required_toggle;  // the row is off while this toggle is; may be null
};

extern const std::array<Toggle, kToggleCount> kToggles;
extern const std::array<Choice, kChoiceCount> kChoices;

// Position in kChoices, -1 for null or an unknown key.
int32_t ChoiceIndex(const char* key);
int32_t ToggleIndex(const char* key);
bool AnyInGroups(std::span<const ToggleGroup> groups);
int32_t DefaultChoice(const Choice& choice);  // the position of its default value
std::array<int32_t, kChoiceCount> DefaultChoices();

}  // namespace launcher::game
