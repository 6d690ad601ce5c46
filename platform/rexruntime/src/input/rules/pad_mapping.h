// From a controller's controls to what the game reads. Plain C++.
#pragma once

#include <array>
#include <optional>

#include "controllers/controller_options.h"
#include "rex/input/gamepad.h"
#include "strum_taps.h"

namespace rex::input {

using controllers::AnalogueInput, controllers::AnalogueRange, controllers::ButtonMask, controllers::ControlBit,
    controllers::GamepadRemap;
using controllers::kLeftStickControl, controllers::kLeftTriggerControl, controllers::kRightStickControl,
    controllers::kRightTriggerControl;
using enum controllers::RemapSlot;
using enum controllers::SongAction;

struct PadSample {  // as SDL gives it: sticks are positive to the right and down
  ButtonMask buttons = 0;
  std::array<int32_t, 10> analogue{};  // by AnalogueInput
  int32_t value(AnalogueInput input) const { return analogue[static_cast<size_t>(input)]; }
};

using SongControls = std::array<ButtonMask, kSongActions>;
SongControls ControlsOf(const controllers::SongBinds& binds);

struct PadProfile {
  GamepadRemap remap{};
  SongControls song_binds{};
  std::optional<AnalogueRange> whammy;
  std::optional<AnalogueRange> tilt;
  uint8_t subtype = kSubtypeGamepad;
  bool instrument = false;          // a real guitar or drum kit
  bool zn3_layout = false;          // its frets play without a strum
  bool guitar_whammy_rest = true;   // a real guitar's bar rests until it first moves
  bool gamepad_whammy_rest = true;  // a stick's bar rests in the centre
};

Gamepad MapPad(const PadSample& sample, const PadProfile& profile);  // as a plain gamepad
// What a guitar's analogue controls read: the whammy bar and the tilt.
void MapGuitarAxes(const PadSample& sample, const PadProfile& profile, float whammy, Gamepad* gamepad);
// In a song, in the layout without a strum. Gives the open note's button too.
StrumTaps::Held MapSongBinds(const PadSample& sample, const PadProfile& profile, Gamepad* gamepad);

inline constexpr uint16_t kFrets = kA | kB | kY | kX | kLeftShoulder;
uint16_t ParsePadButtons(std::string_view names);  // "a,b,y,x,lb", "dpad_down"

}  // namespace rex::input
