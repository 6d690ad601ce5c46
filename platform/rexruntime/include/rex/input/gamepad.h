// The console's controller, as the game reads it.
#pragma once

#include <cstdint>

namespace rex::input {

// Button bits of the console's gamepad.
enum : uint16_t {
  kDpadUp = 0x0001,
  kDpadDown = 0x0002,
  kDpadLeft = 0x0004,
  kDpadRight = 0x0008,
  kStart = 0x0010,
  kBack = 0x0020,
  kLeftThumb = 0x0040,
  kRightThumb = 0x0080,
  kLeftShoulder = 0x0100,
  kRightShoulder = 0x0200,
  kGuide = 0x0400,
  kA = 0x1000,
  kB = 0x2000,
  kX = 0x4000,
  kY = 0x8000,
};

struct Gamepad {  // host byte order; sticks are positive to the right and up
  uint16_t buttons = 0;
  uint8_t left_trigger = 0, right_trigger = 0;
  int16_t left_x = 0, left_y = 0, right_x = 0, right_y = 0;
  bool operator==(const Gamepad&) const = default;
};

// Kinds of controllers. The console's guitar has its frets (green to orange) on A, B, Y, X and the left shoulder, its
// strum bar on the D-pad's up and down, its whammy bar on right_x (from -32768 at rest) and its tilt on right_y.
enum : uint8_t { kSubtypeGamepad = 1, kSubtypeGuitar = 6, kSubtypeDrums = 8 };

}  // namespace rex::input
