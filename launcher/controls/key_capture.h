// Assigning a key to one of the keyboard's controls: the next key, mouse button or lone modifier that the player
// presses becomes one alternative of the control's list. App's functions for it are declared in app.h.
#pragma once

#include <chrono>
#include <cstdint>

namespace launcher {

struct KeyCapture {
  int32_t slot = -1;        // the control; -1: no capture runs
  int32_t alternative = 0;  // in the control's list of keys
  std::chrono::steady_clock::time_point started{};
  uint8_t modifiers = 0;       // held since the capture began
  bool lone_modifier = false;  // a modifier went down, and nothing else since
  int32_t first_modifier = 0;  // its scancode
};

}  // namespace launcher
