// How kindly the game judges what is played on guitar, bass and drums.
#pragma once

#include <cstdint>
#include <string_view>

namespace quor {

struct HitWindowPreset {
  std::string_view name;
  float early, late;  // milliseconds
};

struct GameplaySettings {
  bool no_strum_limit;
  const HitWindowPreset* preset;  // null: the game's own window
  int32_t sustain_leniency_ms;
  bool infinite_front_end;
  bool anti_ghosting;
  int32_t strum_leniency_ms;
  int32_t hopo_leniency_ms;
  bool overstrum_keeps_sustain;
  bool chord_hopos;
};

// What the flags say now.
GameplaySettings ReadGameplaySettings();

// What they said at the first call: a song is judged by the same rules throughout. Any thread.
const GameplaySettings& GetGameplaySettings();

}  // namespace quor
