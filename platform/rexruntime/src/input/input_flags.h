// The player's settings of controllers, keyboard and mouse.
#pragma once

#include "rex/flag.h"

namespace rex::input {

struct InputFlags {
  std::atomic<int32_t> gamepad_subtype{0};
  std::atomic<bool> guitar_whammy_rest{true};
  std::atomic<bool> gamepad_whammy_rest{true};
  cvar::TextFlag gamepad_remap;
  cvar::TextFlag gamepad_device_remap;
  cvar::TextFlag gamepad_song_binds;
  cvar::TextFlag gamepad_guitar_layout{"guitar"};
  cvar::TextFlag gamepad_device_guitar_layout;
  cvar::TextFlag gamepad_whammy_calibration;
  cvar::TextFlag gamepad_tilt_calibration;
  cvar::TextFlag gamepad_device_subtypes;
  cvar::TextFlag gamepad_tap_sources{"a,b,y,x,lb"};
  cvar::TextFlag gamepad_tap_target;
  std::atomic<bool> mnk_mode{false};
  std::atomic<bool> mnk_mouse{false};
  std::atomic<double> mnk_sensitivity{1.0};
  cvar::TextFlag keyboard_guitar_layout{"guitar"};
  cvar::TextFlag mnk_tap_sources{"a,b,y,x,lb"};
  cvar::TextFlag mnk_tap_target;
  std::atomic<int32_t> mnk_tap_window_ms{20};
};
InputFlags& Flags();
uint8_t UsualSubtype();  // of a device without a setting of its own

// The controls that keys press, in the order of their flags.
enum KeyControl {
  kKeyLeftStickUp,
  kKeyLeftStickDown,
  kKeyLeftStickLeft,
  kKeyLeftStickRight,
  kKeyLeftStickPress,
  kKeyRightStickUp,
  kKeyRightStickDown,
  kKeyRightStickLeft,
  kKeyRightStickRight,
  kKeyRightStickPress,
  kKeyA,
  kKeyB,
  kKeyX,
  kKeyY,
  kKeyLeftShoulder,
  kKeyRightShoulder,
  kKeyLeftTrigger,
  kKeyRightTrigger,
  kKeyDpadUp,
  kKeyDpadDown,
  kKeyDpadLeft,
  kKeyDpadRight,
  kKeyStart,
  kKeyBack,
  kKeyControls,
};
std::string KeyBind(KeyControl control);

}  // namespace rex::input
