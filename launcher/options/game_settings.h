// The game's own settings: one table of switches and one of choices. A setting is one row: its key and values in the
// options file, its default, the part of a page that shows it, and its texts there. Reading, writing, resets and the
// rows of the pages all follow these tables.
//
// A new setting: its row here, its texts in launcher/texts/ (an id and five languages), and in src/ a flag of the key's
// name, which the game reads.
#pragma once

#include <array>
#include <cstdint>
#include <span>

#include "launcher/texts/text_ids.h"

namespace launcher::game {

inline constexpr int32_t kToggleCount = 15;
inline constexpr int32_t kChoiceCount = 9;

// The part of a page that shows a setting; some are empty.
enum class ToggleGroup : int32_t {
  kMenus = 0,
  kEffects = 1,
  kStart = 2,
  kDisplay = 3,
  kGraphics = 4,
  kSound = 5,
  kTools = 6,
  kHighwayShape = 7,
  kStage = 8,
  kHighwayLook = 9,
  kHighwayExtras = 10,
  kStageExtras = 11,
  kGameplay = 12,
};

struct RowTexts {
  slot::Id name;
  slot::Id description;
  slot::Id help;  // a language without it shows the description
};

struct Toggle {
  const char* key;
  bool initial;
  ToggleGroup group;
  RowTexts texts;
  const char* linked_choice = nullptr;  // the row stands under this choice's, and is off while it has its default
};

struct Choice {
  const char* key;
  std::span<const char* const> values;
  const char* initial;
  ToggleGroup group;
  RowTexts texts;
  const char* unit = "";                  // follows a value where it is shown
  bool words = false;                     // values are words, quoted in the options file
  slot::Id first_value = slot::kNone;     // the text of the first value, those of the next ones follow it
  const char* required_toggle = nullptr;  // the row is off while this toggle is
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
