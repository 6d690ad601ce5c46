// The game's own settings: one table of switches and one of choices. A setting is one row: its key and values in the
// options file, its default, and the part of a page that shows it. Reading, writing, resets and the rows of the pages
// all follow these tables.
//
// A new setting takes its row here, its texts in texts/game_setting_texts.cpp, and in src/ a flag of the key's name,
// which the game reads.
#pragma once

#include <array>
#include <cstdint>
#include <span>

namespace launcher::game {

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

struct Toggle {
  const char* key;
  bool initial;
  ToggleGroup group;
  const char* linked_choice = nullptr;  // the row stands under this choice's, and is off while it has its default
};

struct Choice {
  const char* key;
  std::span<const char* const> values;
  const char* initial;
  ToggleGroup group;
  const char* unit = "";                  // follows a value where it is shown
  bool words = false;                     // values are words, quoted in the options file
  const char* required_toggle = nullptr;  // the row is off while this toggle is
};

inline constexpr auto kToggles = std::to_array<Toggle>({
    {"quor_fx_bloom", true, ToggleGroup::kEffects},
    {"quor_fx_depth_of_field", true, ToggleGroup::kEffects},
    {"quor_fx_color", true, ToggleGroup::kEffects},
    {"quor_fx_grain", true, ToggleGroup::kEffects},
    {"quor_fx_trails", true, ToggleGroup::kEffects},
    {"quor_fx_low_fps", false, ToggleGroup::kEffects},
    {"quor_menu_bars", true, ToggleGroup::kMenus},
    {"quor_mic_monitor", true, ToggleGroup::kSound},
    {"quor_highway_keep_speed", false, ToggleGroup::kHighwayShape, "quor_highway_perspective"},
    {"quor_no_strum_limit", false, ToggleGroup::kGameplay},
    {"quor_infinite_front_end", false, ToggleGroup::kGameplay},
    {"quor_anti_ghosting", true, ToggleGroup::kGameplay},
    {"quor_overstrum_keeps_sustain", false, ToggleGroup::kGameplay},
    {"quor_chord_hopos", false, ToggleGroup::kGameplay},
    {"quor_skip_intro", false, ToggleGroup::kStart},
});

inline constexpr const char* kScales[] = {"80", "85", "90", "95", "100", "105", "110", "115", "120"};
// The game draws no further: see kLanesEnd in src/patches/highway.cpp.
inline constexpr const char* kLengths[] = {"100", "125", "150"};
inline constexpr const char* kPerspectives[] = {"25", "50", "75", "100", "125", "150"};
inline constexpr const char* kHitWindows[] = {"original", "nimbrell", "jesmoor", "wide"};
inline constexpr const char* kSustainLeniencies[] = {
    "0",   "5",   "10",  "15",  "20",  "25",  "30",  "35",  "40",  "45",  "50",  "55",  "60",  "65",
    "70",  "75",  "80",  "85",  "90",  "95",  "100", "105", "110", "115", "120", "125", "130", "135",
    "140", "145", "150", "155", "160", "165", "170", "175", "180", "185", "190", "195", "200"};
inline constexpr const char* kLeniencies[] = {"0", "30", "60", "90", "120"};
inline constexpr const char* kAutoplays[] = {"none", "others", "all"};
inline constexpr const char* kStrengths[] = {"100", "75", "50", "25"};

inline constexpr auto kChoices = std::to_array<Choice>({
    {"quor_highway_scale", kScales, "100", ToggleGroup::kHighwayShape, " %"},
    {"quor_highway_length", kLengths, "100", ToggleGroup::kHighwayShape, " %"},
    {"quor_highway_perspective", kPerspectives, "100", ToggleGroup::kHighwayShape, " %"},
    {"quor_hit_window", kHitWindows, "original", ToggleGroup::kGameplay, "", true},
    {"quor_sustain_leniency_ms", kSustainLeniencies, "0", ToggleGroup::kGameplay, " ms"},
    {"quor_strum_leniency_ms", kLeniencies, "60", ToggleGroup::kGameplay, " ms"},
    {"quor_hopo_leniency_ms", kLeniencies, "60", ToggleGroup::kGameplay, " ms"},
    {"quor_autoplay", kAutoplays, "none", ToggleGroup::kTools, "", true},
    {"quor_fx_depth_of_field_strength", kStrengths, "100", ToggleGroup::kEffects, " %", false,
     "quor_fx_depth_of_field"},
});

inline constexpr int32_t kToggleCount = kToggles.size();
inline constexpr int32_t kChoiceCount = kChoices.size();

// Position in kChoices, -1 for null or an unknown key.
int32_t ChoiceIndex(const char* key);
int32_t ToggleIndex(const char* key);
bool AnyInGroups(std::span<const ToggleGroup> groups);
int32_t DefaultChoice(const Choice& choice);  // the position of its default value
std::array<int32_t, kChoiceCount> DefaultChoices();

}  // namespace launcher::game
