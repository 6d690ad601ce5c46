/*
 * Turns the gameplay flags into one settings record, and applies its strum limit, hit window, and
 * strum and HOPO leniencies to the game's registers and memory. ReadGameplaySettings reads the
 * flags afresh at each call, while GetGameplaySettings keeps its first reading for the rest of the
 * run, and the hooks and overrides go by that copy. At the console's values they leave the game's
 * own numbers alone. A window preset acts in three places that must agree: the stored window, the
 * hit test and the early limit.
 */
#include "src/patches/gameplay.h"

#include <algorithm>

#include "rex/flag.h"
#include "rex/logging.h"
#include "src/guest_functions.h"
#include "src/patches/note_matcher.h"

using namespace quor;

namespace {

using rex::cvar::Describe;
using rex::cvar::FlagRegistrar;

// The defaults from here on are the console's behaviour, so a player who sets nothing gets the
// unchanged game.
std::atomic<bool> no_strum_limit{false};
rex::cvar::TextFlag hit_window("original");
std::atomic<int32_t> sustain_leniency_ms{0};
std::atomic<bool> infinite_front_end{false};
std::atomic<bool> anti_ghosting{true};
std::atomic<int32_t> strum_leniency_ms{60};
std::atomic<int32_t> hopo_leniency_ms{60};
std::atomic<bool> overstrum_keeps_sustain{false};
std::atomic<bool> chord_hopos{false};

// Must stay below the variables: objects of one file are initialised in the order of their
// definition, and the registrars are handed these.
const FlagRegistrar flags[] = {
    FlagRegistrar(
        Describe("quor_no_strum_limit", "QUOR",
                 "No strum limit: the guitar's strums are all taken (the console drops a strum within 52 ms of the "
                 "last one taken); false = as on the console",
                 no_strum_limit)),
    FlagRegistrar(
        Describe("quor_hit_window", "QUOR",
                 "The hit window for guitar, bass and drums: original (100 ms early, 100 late), nimbrell (ZNR "
                 "Nimbrell's 116 / 100), jesmoor (70 / 70), wide (130 / 130)",
                 hit_window)),
    FlagRegistrar(
        Describe("quor_sustain_leniency_ms", "QUOR",
                 "Sustain drop leniency in milliseconds (0-200 by 5 in the launcher): a sustained note's fret let go "
                 "is still held for that long, so letting go a moment early or lifting a fret for an instant does not "
                 "drop the sustain; 0 = as on the console",
                 sustain_leniency_ms)),
    FlagRegistrar(Describe("quor_infinite_front_end", "QUOR",
                           "HOPOs fretted before they reach the hit window count as they enter it, as in Krosmet and "
                           "Jesmoor (a miss clears it); false = as on the console",
                           infinite_front_end)),
    FlagRegistrar(Describe("quor_anti_ghosting", "QUOR",
                           "A wrong fret pressed while a HOPO is in the hit window locks its hammer-on (it must be "
                           "strummed), as on the console; false = never locked",
                           anti_ghosting)),
    FlagRegistrar(Describe("quor_strum_leniency_ms", "QUOR",
                           "How long a strum with the wrong frets inside a note's window waits for the right ones, in "
                           "milliseconds (60 = as on the console)",
                           strum_leniency_ms)),
    FlagRegistrar(
        Describe("quor_hopo_leniency_ms", "QUOR",
                 "How long after the hit window a HOPO can still be hammered, in milliseconds (60 = as on the console)",
                 hopo_leniency_ms)),
    FlagRegistrar(
        Describe("quor_overstrum_keeps_sustain", "QUOR",
                 "An overstrum while a sustain is held does not end it (guitar and bass); false = it ends, as on the "
                 "console",
                 overstrum_keeps_sustain)),
    FlagRegistrar(Describe("quor_chord_hopos", "QUOR",
                           "HOPOs on chords (the developers' chord_hopos): any note close enough to the previous one "
                           "whose frets differ from it is a HOPO; false = single notes only, as on the console",
                           chord_hopos)),
};

// Name, then the early and the late limit in milliseconds. "original" is left out on purpose of
// the lookup: a name not found here means no preset, and the game's own window.
constexpr HitWindowPreset kPresets[] = {{"nimbrell", 116, 100}, {"jesmoor", 70, 70}, {"wide", 130, 130}};
constexpr int32_t kConsoleLeniency = 60;
constexpr int32_t kLongestLeniency = 500;

// Keeps a flag's number within 0 to 500: -20 becomes 0 and 900 becomes 500.
int32_t Leniency(int32_t milliseconds) { return std::clamp(milliseconds, 0, kLongestLeniency); }

void Log(const GameplaySettings& settings) {
  const auto on_off = [](bool on) { return on ? "on" : "off"; };
  // The 100 / 100 here is only for the log line; without a preset no window is written to the
  // game.
  const HitWindowPreset window = settings.preset ? *settings.preset : HitWindowPreset{"original", 100, 100};
  rex::log::Info(
      "[gameplay] strum limit {}; hit window {} ({} ms early, {} late); sustain leniency {} ms; infinite front-end {}; "
      "hammer-on lock {}; strum leniency {} ms; HOPO leniency {} ms; overstrum keeps the sustain {}; chord HOPOs {}",
      settings.no_strum_limit ? "off" : "52 ms (console)", window.name, window.early, window.late,
      settings.sustain_leniency_ms, on_off(settings.infinite_front_end), on_off(settings.anti_ghosting),
      settings.strum_leniency_ms, settings.hopo_leniency_ms, settings.overstrum_keeps_sustain ? "yes" : "no",
      on_off(settings.chord_hopos));
}

// At 60 the register keeps whatever the game loaded; any other number, 0 included, replaces it.
void ReplaceLeniency(double& milliseconds, int32_t wanted) {
  if (wanted != kConsoleLeniency) milliseconds = wanted;
}

}  // namespace

GameplaySettings quor::ReadGameplaySettings() {
  const std::string window = hit_window.value();
  // The match is exact, so "Wide" finds nothing. The pointer stays valid in copies of the settings
  // because kPresets lives as long as the program.
  const auto* const preset = std::ranges::find(kPresets, window, &HitWindowPreset::name);
  return {
      .no_strum_limit = no_strum_limit,
      .preset = preset == std::end(kPresets) ? nullptr : preset,
      .sustain_leniency_ms = Leniency(sustain_leniency_ms),
      .infinite_front_end = infinite_front_end,
      .anti_ghosting = anti_ghosting,
      .strum_leniency_ms = Leniency(strum_leniency_ms),
      .hopo_leniency_ms = Leniency(hopo_leniency_ms),
      .overstrum_keeps_sustain = overstrum_keeps_sustain,
      .chord_hopos = chord_hopos,
  };
}

const GameplaySettings& quor::GetGameplaySettings() {
  // Initialised once, even when several threads come here first. A flag changed after that no
  // longer reaches the users of this copy.
  static const GameplaySettings settings = [] {
    const GameplaySettings read = ReadGameplaySettings();
    Log(read);
    return read;
  }();
  return settings;
}

// A strum's time never lies a millisecond before the last one's, so -1 lets every strum through.
void StrumLimitHook(double& f12) {
  if (GetGameplaySettings().no_strum_limit) f12 = -1.0;
}

// The game has one window for both sides of a note. It gets the late limit; the places that test the early side follow.
GUEST_OVERRIDE(82994CC0) {
  // Read before the call, since the game's function may overwrite r3.
  const uint32_t matcher = context.r3.u32;
  // Runs first so that the preset's limit is the last value stored.
  __imp__sub_82994CC0(context, base);
  if (const HitWindowPreset* preset = GetGameplaySettings().preset) {
    guest::Store<float>(base, matcher + note_matcher::kWindow, preset->late);
  }
}

GUEST_OVERRIDE(829936B8) {
  const HitWindowPreset* const preset = GetGameplaySettings().preset;
  if (!preset) return __imp__sub_829936B8(context, base);
  const float note_time = static_cast<float>(context.f[1]), song_time = static_cast<float>(context.f[2]);
  // Negative is early, positive late. With nimbrell, a note at 1000 and no offset, song time 890
  // gives -110, a hit as -116 is the limit; 1101 gives 101, a miss.
  const float lateness = song_time + guest::Load<float>(base, context.r3.u32 + note_matcher::kTimeOffset) - note_time;
  // Both limits count as hits. The result goes back in r3 as 1 or 0, in place of the game's own
  // test.
  context.r3.u64 = -preset->early <= lateness && lateness <= preset->late;
}

void EarlyWindowHook(double& f12) {
  // Negated because early is kept as a positive number: nimbrell's 116 becomes -116, the same
  // lower limit as in the hit test above.
  if (const HitWindowPreset* preset = GetGameplaySettings().preset) f12 = -preset->early;
}

// The game keeps one leniency for strums and hammer-ons.
void HopoLeniencyHook(double& f12) { ReplaceLeniency(f12, GetGameplaySettings().hopo_leniency_ms); }
// The same setting for a place that holds the number in f0 instead of f12; both must get the same
// value.
void HopoLeniencyHook2(double& f0) { ReplaceLeniency(f0, GetGameplaySettings().hopo_leniency_ms); }
void StrumLeniencyHook(double& f0) { ReplaceLeniency(f0, GetGameplaySettings().strum_leniency_ms); }
