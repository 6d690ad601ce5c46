// From a controller's controls to what the game reads. Plain C++.
#pragma once

#include <array>
#include <optional>

#include "controller_options.h"
#include "rex/input/gamepad.h"
#include "strum_taps.h"

namespace rex::input {

struct PadSample {  // as SDL gives it: sticks are positive to the right and down
  ControlMask buttons = 0;
  std::array<int32_t, 10> analogue{};  // by AnalogueInput
  int32_t value(AnalogueInput input) const { return analogue[static_cast<size_t>(input)]; }
};

struct PadProfile {
  PadRemap remap{};
  SongBinds song_binds{};
  std::optional<Calibration> whammy;
  std::optional<Calibration> tilt;
  uint8_t subtype = kSubtypeGamepad;
  bool instrument = false;          // a real guitar or drum kit
  bool zn3_layout = false;          // its frets play without a strum
  bool guitar_whammy_rest = true;   // a real guitar's bar rests until it first moves
  bool gamepad_whammy_rest = true;  // a stick's bar rests in the centre
};

// Where a whammy bar without a calibration rests, told from how it moves. Times are microseconds.
class WhammyGuess {
 public:
  float Fraction(int32_t right_x, const PadProfile& profile, uint64_t now);

 private:
  enum class Rest { kUnknown, kCentre, kLowEnd } rest_ = Rest::kUnknown;
  bool moved_ = false;
  int32_t candidate_ = 0;
  std::optional<uint64_t> candidate_since_;
};

Gamepad MapPad(const PadSample& sample, const PadProfile& profile);  // as a plain gamepad
// What a guitar's analogue controls read: the whammy bar and the tilt.
void MapGuitarAxes(const PadSample& sample, const PadProfile& profile, float whammy, Gamepad* gamepad);
// In a song, in the layout without a strum. Gives the open note's button too.
StrumTaps::Held MapSongBinds(const PadSample& sample, const PadProfile& profile, Gamepad* gamepad);

inline constexpr uint16_t kFrets = kA | kB | kY | kX | kLeftShoulder;
uint16_t ParsePadButtons(std::string_view names);  // "a,b,y,x,lb", "dpad_down"

}  // namespace rex::input
