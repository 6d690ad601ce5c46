/*
 * Maps a raw PadSample to the console's Gamepad. Travel measures how far a set of controls is
 * pressed, and IsPressed turns that into yes or no. MapPad builds an ordinary pad and MapSongBinds
 * a guitar from the player's song binds, while MapGuitarAxes overwrites just the right stick of an
 * existing Gamepad with whammy and tilt. The functions keep no state, so the result rests on the
 * arguments alone.
 */
#include "pad_mapping.h"

#include <algorithm>
#include <cmath>

namespace rex::input {
namespace {

// Integer arithmetic gives 3854, about 0.118 of the full travel.
constexpr int32_t kTriggerPress = 32767 * 30 / 255;
constexpr float kStickPress = 0.5f;

// In PadSlot order. The two trigger slots hold 0 because triggers are analogue values and not
// button bits; MapPad fills them separately.
constexpr uint16_t kSlotButtons[kRemapSlots] = {kA, kB,         kX,          kY,     kLeftShoulder, kRightShoulder, 0,
                                                0,  kLeftThumb, kRightThumb, kStart, kBack,         kGuide};
// Yellow comes before blue, hence kY before kX.
constexpr uint16_t kFretButtons[] = {kA, kB, kY, kX, kLeftShoulder};  // by SongAction
constexpr int kFirstDpadControl = 11;
constexpr uint16_t kDpadButtons[] = {kDpadUp, kDpadDown, kDpadLeft, kDpadRight};

float StickTravel(int32_t x, int32_t y) {
  // A corner such as (32767, 32767) is about 1.41 away from the centre, so the travel is cut to 1.
  return std::min(1.0f, std::hypot(static_cast<float>(x), static_cast<float>(y)) / 32767.0f);
}

// How far the farthest of these controls is pressed, 0 to 1.
float Travel(const PadSample& sample, ButtonMask controls) {
  // A pressed button has no travel of its own and counts as pushed all the way.
  if (sample.buttons & controls) return 1.0f;
  float travel = 0;
  const auto consider = [&](int control, float value) {
    if (controls & ControlBit(control)) travel = std::max(travel, value);
  };
  consider(kLeftTriggerControl, static_cast<float>(sample.value(AnalogueInput::kLt)) / 32767.0f);
  consider(kRightTriggerControl, static_cast<float>(sample.value(AnalogueInput::kRt)) / 32767.0f);
  consider(kLeftStickControl, StickTravel(sample.value(AnalogueInput::kLx), sample.value(AnalogueInput::kLy)));
  consider(kRightStickControl, StickTravel(sample.value(AnalogueInput::kRx), sample.value(AnalogueInput::kRy)));
  return travel;
}

bool IsPressed(const PadSample& sample, ButtonMask controls) {
  constexpr ButtonMask kSticks = ControlBit(kLeftStickControl) | ControlBit(kRightStickControl);
  // Sticks are measured apart because they need more travel: a stick at 0.3 would pass the trigger
  // limit but not its own 0.5. An empty mask has travel 0 and is never pressed.
  return Travel(sample, controls & ~kSticks) >= kTriggerPress / 32767.0f ||
         Travel(sample, controls & kSticks) >= kStickPress;
}

int16_t Stick(float fraction) { return static_cast<int16_t>(std::lround(std::clamp(fraction, 0.0f, 1.0f) * 32767.0f)); }

// Turns a value that grows downwards into one that grows upwards. -1 - down maps -32768 to 32767
// and back within 16 bits, where plain negation would give 32768; the centre 0 becomes -1.
int16_t Up(int32_t down) { return static_cast<int16_t>(std::clamp(-1 - down, -32768, 32767)); }

}  // namespace

Gamepad MapPad(const PadSample& sample, const PadProfile& profile) {
  Gamepad gamepad;
  for (int slot = 0; slot < kRemapSlots; ++slot) {
    if (kSlotButtons[slot] && IsPressed(sample, profile.remap[slot])) gamepad.buttons |= kSlotButtons[slot];
  }
  for (int i = 0; i < 4; ++i) {
    // The D-pad goes straight through, without the remap.
    if (sample.buttons & ControlBit(kFirstDpadControl + i)) gamepad.buttons |= kDpadButtons[i];
  }
  // Uses the travel and not IsPressed, so light pulls get through too; a button mapped to the
  // trigger gives 255 at once.
  gamepad.left_trigger = static_cast<uint8_t>(std::lround(Travel(sample, profile.remap[kSlotLt]) * 255));
  gamepad.right_trigger = static_cast<uint8_t>(std::lround(Travel(sample, profile.remap[kSlotRt]) * 255));
  gamepad.left_x = static_cast<int16_t>(sample.value(AnalogueInput::kLx));
  gamepad.left_y = Up(sample.value(AnalogueInput::kLy));
  gamepad.right_x = static_cast<int16_t>(sample.value(AnalogueInput::kRx));
  gamepad.right_y = Up(sample.value(AnalogueInput::kRy));
  return gamepad;
}

void MapGuitarAxes(const PadSample& sample, const PadProfile& profile, float whammy, Gamepad* gamepad) {
  if (profile.whammy) whammy = profile.whammy->Fraction(sample.value(profile.whammy->input));
  // Without a calibration, pushing the right stick up, which is negative in the sample, counts as
  // tilt. Tilt below 0 is cut off by Stick.
  const float tilt = profile.tilt ? profile.tilt->Fraction(sample.value(profile.tilt->input))
                                  : -static_cast<float>(sample.value(AnalogueInput::kRy)) / 32767.0f;
  // Whammy uses the whole range of the axis: 0 gives -32768, 0.5 gives 0 and 1 gives 32767.
  gamepad->right_x = static_cast<int16_t>(std::lround(std::clamp(whammy, 0.0f, 1.0f) * 65535.0f) - 32768);
  gamepad->right_y = Stick(tilt);
}

// Several names for one action are alternatives, so their masks are joined.
SongControls ControlsOf(const controllers::SongBinds& binds) {
  SongControls controls{};
  for (int action = 0; action < kSongActions; ++action) {
    for (const std::string& name : binds[action]) controls[action] |= controllers::ControlMask(name);
  }
  return controls;
}

// Starts from an empty Gamepad, so earlier contents are lost. The open note has no button bit here
// and is returned beside the buttons.
StrumTaps::Held MapSongBinds(const PadSample& sample, const PadProfile& profile, Gamepad* gamepad) {
  *gamepad = {};
  for (int action = kGreen; action <= kOrange; ++action) {
    if (IsPressed(sample, profile.song_binds[action])) gamepad->buttons |= kFretButtons[action];
  }
  if (IsPressed(sample, profile.song_binds[kStar])) gamepad->buttons |= kBack;
  ButtonMask bound = 0;
  for (const ButtonMask controls : profile.song_binds) bound |= controls;
  // A control bound to a song action must not press Start as well: if the start button is bound to
  // kStar, its bit is taken out here and it gives kBack only.
  if (IsPressed(sample, profile.remap[kSlotStart] & ~bound)) gamepad->buttons |= kStart;
  gamepad->right_x = Stick(Travel(sample, profile.song_binds[kWhammy]));
  return {gamepad->buttons, IsPressed(sample, profile.song_binds[kOpenNote])};
}

// "a, dpad_up" gives kA | kDpadUp. Names must match exactly after spaces are trimmed; unknown and
// empty ones add nothing, so an empty text gives 0.
uint16_t ParsePadButtons(std::string_view names) {
  struct Named {
    std::string_view name;
    uint16_t button;
  };
  constexpr Named kNames[] = {{"a", kA},
                              {"b", kB},
                              {"x", kX},
                              {"y", kY},
                              {"lb", kLeftShoulder},
                              {"rb", kRightShoulder},
                              {"ls", kLeftThumb},
                              {"rs", kRightThumb},
                              {"start", kStart},
                              {"back", kBack},
                              {"dpad_up", kDpadUp},
                              {"dpad_down", kDpadDown},
                              {"dpad_left", kDpadLeft},
                              {"dpad_right", kDpadRight}};
  uint16_t buttons = 0;
  while (!names.empty()) {
    const size_t comma = std::min(names.find(','), names.size());
    std::string_view name = names.substr(0, comma);
    names.remove_prefix(std::min(comma + 1, names.size()));
    while (name.starts_with(' ')) name.remove_prefix(1);
    while (name.ends_with(' ')) name.remove_suffix(1);
    const auto found = std::ranges::find(kNames, name, &Named::name);
    if (found != std::end(kNames)) buttons |= found->button;
  }
  return buttons;
}

}  // namespace rex::input
