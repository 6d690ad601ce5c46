#include "launcher/options/game_settings.h"

#include <algorithm>
#include <string_view>

namespace launcher::game {
namespace {

constexpr const char* kScale[] = {"80", "85", "90", "95", "100", "105", "110", "115", "120"};
constexpr const char* kLength[] = {"100", "125", "150"};
constexpr const char* kPerspective[] = {"25", "50", "75", "100", "125", "150"};
constexpr const char* kHitWindow[] = {"original", "nimbrell", "jesmoor", "wide"};
constexpr const char* kSustainLeniency[] = {
    "0",   "5",   "10",  "15",  "20",  "25",  "30",  "35",  "40",  "45",  "50",  "55",  "60",  "65",
    "70",  "75",  "80",  "85",  "90",  "95",  "100", "105", "110", "115", "120", "125", "130", "135",
    "140", "145", "150", "155", "160", "165", "170", "175", "180", "185", "190", "195", "200"};
constexpr const char* kLeniency[] = {"0", "30", "60", "90", "120"};
constexpr const char* kAutoplay[] = {"none", "others", "all"};
constexpr const char* kStrength[] = {"100", "75", "50", "25"};

template <typename Table>
int32_t IndexOfKey(const Table& table, const char* key) {
  if (!key) return -1;
  const auto found = std::ranges::find_if(table, [&](const auto& entry) { return std::string_view(entry.key) == key; });
  return found == table.end() ? -1 : static_cast<int32_t>(found - table.begin());
}

}  // namespace

constinit const std::array<Toggle, kToggleCount> kToggles{{
    {"quor_fx_bloom", true, 1, nullptr},
    {"quor_fx_depth_of_field", true, 1, nullptr},
    {"quor_fx_color", true, 1, nullptr},
    {"quor_fx_grain", true, 1, nullptr},
    {"quor_fx_trails", true, 1, nullptr},
    {"quor_fx_low_fps", false, 1, nullptr},
    {"quor_menu_bars", true, 0, nullptr},
    {"quor_mic_monitor", true, 5, nullptr},
    {"quor_highway_keep_speed", false, 7, "quor_highway_perspective"},
    {"quor_no_strum_limit", false, 12, nullptr},
    {"quor_infinite_front_end", false, 12, nullptr},
    {"quor_anti_ghosting", true, 12, nullptr},
    {"quor_overstrum_keeps_sustain", false, 12, nullptr},
    {"quor_chord_hopos", false, 12, nullptr},
    {"quor_skip_intro", false, 2, nullptr},
}};

constinit const std::array<Choice, kChoiceCount> kChoices{{
    {"quor_highway_scale", kScale, "100", 7, " %", false, nullptr},
    {"quor_highway_length", kLength, "100", 7, " %", false, nullptr},
    {"quor_highway_perspective", kPerspective, "100", 7, " %", false, nullptr},
    {"quor_hit_window", kHitWindow, "original", 12, "", true, nullptr},
    {"quor_sustain_leniency_ms", kSustainLeniency, "0", 12, " ms", false, nullptr},
    {"quor_strum_leniency_ms", kLeniency, "60", 12, " ms", false, nullptr},
    {"quor_hopo_leniency_ms", kLeniency, "60", 12, " ms", false, nullptr},
    {"quor_autoplay", kAutoplay, "none", 6, "", true, nullptr},
    {"quor_fx_depth_of_field_strength", kStrength, "100", 1, " %", false, "quor_fx_depth_of_field"},
}};

int32_t ChoiceIndex(const char* key) { return IndexOfKey(kChoices, key); }
int32_t ToggleIndex(const char* key) { return IndexOfKey(kToggles, key); }

bool AnyInGroups(std::span<const ToggleGroup> groups) {
  const auto in_groups = [&](const auto& entry) { return std::ranges::find(groups, entry.group) != groups.end(); };
  return std::ranges::any_of(kToggles, in_groups) || std::ranges::any_of(kChoices, in_groups);
}

int32_t DefaultChoice(const Choice& choice) {
  const auto found = std::ranges::find(choice.values, std::string_view(choice.initial),
                                       [](const char* value) { return std::string_view(value); });
  return static_cast<int32_t>(found - choice.values.begin());
}

std::array<int32_t, kChoiceCount> DefaultChoices() {
  std::array<int32_t, kChoiceCount> choices;
  std::ranges::transform(kChoices, choices.begin(), DefaultChoice);
  return choices;
}

}  // namespace launcher::game
