#include "launcher/options/game_settings.h"

#include <algorithm>
#include <string_view>
#include <utility>

namespace launcher::game {
namespace {

constexpr const char* kScales[] = {"80", "85", "90", "95", "100", "105", "110", "115", "120"};
// The game draws no further: see kLanesEnd in src/highway.cpp.
constexpr const char* kLengths[] = {"100", "125", "150"};
constexpr const char* kPerspectives[] = {"25", "50", "75", "100", "125", "150"};
constexpr const char* kHitWindows[] = {"original", "nimbrell", "jesmoor", "wide"};
constexpr const char* kSustainLeniencies[] = {
    "0",   "5",   "10",  "15",  "20",  "25",  "30",  "35",  "40",  "45",  "50",  "55",  "60",  "65",
    "70",  "75",  "80",  "85",  "90",  "95",  "100", "105", "110", "115", "120", "125", "130", "135",
    "140", "145", "150", "155", "160", "165", "170", "175", "180", "185", "190", "195", "200"};
constexpr const char* kLeniencies[] = {"0", "30", "60", "90", "120"};
constexpr const char* kAutoplays[] = {"none", "others", "all"};
constexpr const char* kStrengths[] = {"100", "75", "50", "25"};

template <typename Table>
int32_t IndexOfKey(const Table& table, const char* key) {
  if (!key) return -1;
  const auto found = std::ranges::find_if(table, [&](const auto& entry) { return std::string_view(entry.key) == key; });
  return found == table.end() ? -1 : static_cast<int32_t>(found - table.begin());
}

using enum ToggleGroup;
using namespace slot;

// The description's place follows the name's.
consteval RowTexts TextsAt(slot::Id name, slot::Id help) { return {name, static_cast<slot::Id>(name + 1), help}; }

}  // namespace

constexpr std::array<Toggle, kToggleCount> kToggles{{
    {"quor_fx_bloom", true, kEffects, TextsAt(kBloom, kBloomHelp)},
    {"quor_fx_depth_of_field", true, kEffects, TextsAt(kDepthOfField, kDepthOfFieldHelp)},
    {"quor_fx_color", true, kEffects, TextsAt(kColorLooks, kColorLooksHelp)},
    {"quor_fx_grain", true, kEffects, TextsAt(kFilmGrain, kFilmGrainHelp)},
    {"quor_fx_trails", true, kEffects, TextsAt(kTrails, kTrailsHelp)},
    {"quor_fx_low_fps", false, kEffects, TextsAt(kFilmFrameRate, kFilmFrameRateHelp)},
    {"quor_menu_bars", true, kMenus, TextsAt(kMenuBars, kMenuBarsHelp)},
    {"quor_mic_monitor", true, kSound, TextsAt(kVoiceInSpeakers, kVoiceInSpeakersHelp)},
    {"quor_highway_keep_speed", false, kHighwayShape, TextsAt(kKeepSpeed, kKeepSpeedHelp), "quor_highway_perspective"},
    {"quor_no_strum_limit", false, kGameplay, TextsAt(kNoStrumLimit, kNoStrumLimitHelp)},
    {"quor_infinite_front_end", false, kGameplay, TextsAt(kInfiniteFrontEnd, kInfiniteFrontEndHelp)},
    {"quor_anti_ghosting", true, kGameplay, TextsAt(kHammerOnLock, kHammerOnLockHelp)},
    {"quor_overstrum_keeps_sustain", false, kGameplay, TextsAt(kOverstrumKeepsSustain, kOverstrumKeepsSustainHelp)},
    {"quor_chord_hopos", false, kGameplay, TextsAt(kChordHopos, kChordHoposHelp)},
    {"quor_skip_intro", false, kStart, TextsAt(kSkipIntro, kSkipIntroHelp)},
}};

constexpr std::array<Choice, kChoiceCount> kChoices{{
    {"quor_highway_scale", kScales, "100", kHighwayShape, TextsAt(kHighwayScale, kHighwayScaleHelp), " %"},
    {"quor_highway_length", kLengths, "100", kHighwayShape, TextsAt(kHighwayLength, kHighwayLengthHelp), " %"},
    {"quor_highway_perspective", kPerspectives, "100", kHighwayShape,
     TextsAt(kHighwayPerspective, kHighwayPerspectiveHelp), " %"},
    {"quor_hit_window", kHitWindows, "original", kGameplay, TextsAt(kHitWindow, kHitWindowHelp), "", true,
     kHitWindowOriginal},
    {"quor_sustain_leniency_ms", kSustainLeniencies, "0", kGameplay, TextsAt(kSustainLeniency, kSustainLeniencyHelp),
     " ms", false, kSustainLeniencyOff},
    {"quor_strum_leniency_ms", kLeniencies, "60", kGameplay, TextsAt(kStrumLeniency, kStrumLeniencyHelp), " ms"},
    {"quor_hopo_leniency_ms", kLeniencies, "60", kGameplay, TextsAt(kHopoLeniency, kHopoLeniencyHelp), " ms"},
    {"quor_autoplay", kAutoplays, "none", kTools, TextsAt(kAutoplay, kAutoplayHelp), "", true, kAutoplayNone},
    {"quor_fx_depth_of_field_strength", kStrengths, "100", kEffects,
     TextsAt(kDepthOfFieldStrength, kDepthOfFieldStrengthHelp), " %", false, kNone, "quor_fx_depth_of_field"},
}};

namespace {

// A row that is cut short, or copied and left half changed, would show another setting's texts.
consteval bool HaveTextsOfTheirOwn() {
  std::array<bool, slot::kCount> used{};
  used[slot::kNone] = true;
  const auto take = [&](slot::Id text) { return !std::exchange(used[text], true); };
  const auto take_all = [&](const auto& row) {
    return take(row.texts.name) && take(row.texts.description) && take(row.texts.help);
  };
  return std::ranges::all_of(kToggles, take_all) && std::ranges::all_of(kChoices, take_all);
}
static_assert(HaveTextsOfTheirOwn(), "a setting of the game lacks texts of its own");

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
  return static_cast<int32_t>(found - choice.values.begin());
}

std::array<int32_t, kChoiceCount> DefaultChoices() {
  std::array<int32_t, kChoiceCount> choices;
  std::ranges::transform(kChoices, choices.begin(), DefaultChoice);
  return choices;
}

}  // namespace launcher::game
