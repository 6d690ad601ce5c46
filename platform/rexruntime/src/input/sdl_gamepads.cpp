/*
 * Opens controllers through SDL, builds each one's profile from the flags and samples its
 * controls. ReadOptions hands the profile and the tap rule to `source`, and also decides whether
 * Sample reads the motion sensor. Sample only gathers raw values; mapping them is left to
 * `source`.
 */
#include "sdl_gamepads.h"

#include <algorithm>
#include <cmath>

#include "controllers/ps3_guitar.h"
#include "controllers/sdl_controllers.h"
#include "input_flags.h"
#include "rex/logging.h"

namespace rex::input {

std::unique_ptr<SdlGamepad> SdlGamepad::Open(SDL_JoystickID id) {
  SDL_Gamepad* gamepad = SDL_OpenGamepad(id);
  return std::unique_ptr<SdlGamepad>(gamepad ? new SdlGamepad(id, gamepad) : nullptr);
}

SdlGamepad::SdlGamepad(SDL_JoystickID id, SDL_Gamepad* gamepad)
    : id_(id),
      gamepad_(gamepad),
      device_key_(controllers::DeviceKeyOf(id)),
      type_(controllers::GamepadTypeText(SDL_GetGamepadTypeForID(id))),
      joystick_type_(controllers::JoystickTypeOf(id)),
      ps3_guitar_(controllers::IsPs3Guitar(id)) {
  const char* name = SDL_GetGamepadName(gamepad);
  log::Info("Controller: {} ({}, {})", name ? name : "without a name", type_, device_key_);
  // Comes last because it looks up the flags by type_ and device_key_ and needs the joystick type,
  // all of which the initialisers have set by now.
  ReadOptions();
}

void SdlGamepad::ReadOptions() {
  const InputFlags& flags = Flags();
  PadProfile profile;
  profile.remap = controllers::ReadGamepadRemap(flags.gamepad_remap.value(), flags.gamepad_device_remap.value(), type_,
                                                device_key_);
  profile.song_binds = ControlsOf(controllers::ReadSongBinds(flags.gamepad_song_binds.value(), device_key_));
  profile.whammy = controllers::ReadCalibration(flags.gamepad_whammy_calibration.value(), device_key_);
  profile.tilt = controllers::ReadCalibration(flags.gamepad_tilt_calibration.value(), device_key_);
  profile.guitar_whammy_rest = flags.guitar_whammy_rest;
  profile.gamepad_whammy_rest = flags.gamepad_whammy_rest;
  const uint8_t chosen = controllers::ReadSubtype(flags.gamepad_device_subtypes.value(), device_key_);
  // A chosen subtype of 0 means no choice, so the usual one is used. What SDL reports as a guitar
  // or a drum kit then overrides either, so the order of these lines matters.
  profile.subtype = chosen ? chosen : UsualSubtype();
  if (joystick_type_ == SDL_JOYSTICK_TYPE_GUITAR) profile.subtype = kSubtypeGuitar;
  if (joystick_type_ == SDL_JOYSTICK_TYPE_DRUM_KIT) profile.subtype = kSubtypeDrums;
  profile.instrument = joystick_type_ == SDL_JOYSTICK_TYPE_GUITAR || joystick_type_ == SDL_JOYSTICK_TYPE_DRUM_KIT;
  profile.zn3_layout = profile.subtype == kSubtypeGuitar && !profile.instrument &&
                       controllers::DevicePlaysZn3Layout(flags.gamepad_device_guitar_layout.value(), device_key_,
                                                         controllers::IsZn3Layout(flags.gamepad_guitar_layout.value()));
  // A calibration saved for this device wins; the preset only fills the gap.
  if (!profile.whammy && ps3_guitar_) profile.whammy = controllers::kPs3GuitarWhammy;

  // The accelerometer is switched on only when the tilt is calibrated to one of its axes. If SDL
  // can't enable it, reads_motion_ stays false and those axes read 0.
  reads_motion_ = profile.tilt && profile.tilt->input >= AnalogueInput::kAx &&
                  profile.tilt->input <= AnalogueInput::kAz &&
                  SDL_SetGamepadSensorEnabled(gamepad_, SDL_SENSOR_ACCEL, true);
  // Real instruments get target 0, which keeps their frets from strumming by themselves. The
  // window goes from milliseconds to microseconds, so 20 becomes 20000, and a negative setting
  // counts as 0; the cast comes before the multiplication to keep it in 64 bits.
  source.SetProfile(profile,
                    {.sources = ParsePadButtons(flags.gamepad_tap_sources.value()),
                     .target = profile.instrument ? uint16_t{0} : ParsePadButtons(flags.gamepad_tap_target.value()),
                     .chord_window = static_cast<uint64_t>(std::max(0, flags.mnk_tap_window_ms.load())) * 1000});
}

PadSample SdlGamepad::Sample() const {
  PadSample sample;
  for (int button = 0; button < SDL_GAMEPAD_BUTTON_COUNT; ++button) {
    if (SDL_GetGamepadButton(gamepad_, static_cast<SDL_GamepadButton>(button))) sample.buttons |= ControlBit(button);
  }
  // SDL's axes are in the order of AnalogueInput: the sticks, then the triggers.
  for (int axis = 0; axis < SDL_GAMEPAD_AXIS_COUNT; ++axis) {
    sample.analogue[axis] = SDL_GetGamepadAxis(gamepad_, static_cast<SDL_GamepadAxis>(axis));
  }
  float acceleration[3];
  // SDL gives metres per second squared; thousandths are kept as whole numbers, so 9.81 becomes
  // 9810.
  if (reads_motion_ && SDL_GetGamepadSensorData(gamepad_, SDL_SENSOR_ACCEL, acceleration, 3)) {
    for (int i = 0; i < 3; ++i) {
      sample.analogue[static_cast<size_t>(AnalogueInput::kAx) + i] =
          static_cast<int32_t>(std::lround(acceleration[i] * 1000));
    }
  }
  return sample;
}

}  // namespace rex::input
