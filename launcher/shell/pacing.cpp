#include "launcher/shell/pacing.h"

#include <SDL3/SDL.h>

#include <utility>

namespace launcher {
namespace {

constexpr int32_t kCentre = 8000;  // an axis within this rests

// One key for each axis; joysticks and gamepads report the same stick under numbers of their own.
uint64_t AxisKey(SDL_JoystickID device, uint8_t axis, bool joystick) {
  return uint64_t{device} << 8 | axis | (joystick ? 0x80 : 0);
}

}  // namespace

bool Pacing::IsActivity(const SDL_Event& event) {
  const auto crosses = [&](uint64_t key, int16_t value) {
    const bool now = value < -kCentre || value > kCentre;
    return std::exchange(deflected_[key], now) != now;
  };
  switch (event.type) {
    case SDL_EVENT_JOYSTICK_AXIS_MOTION:
      return crosses(AxisKey(event.jaxis.which, event.jaxis.axis, true), event.jaxis.value);
    case SDL_EVENT_GAMEPAD_AXIS_MOTION:
      return crosses(AxisKey(event.gaxis.which, event.gaxis.axis, false), event.gaxis.value);
    case SDL_EVENT_JOYSTICK_UPDATE_COMPLETE:  // after each movement
    case SDL_EVENT_GAMEPAD_UPDATE_COMPLETE:
    case SDL_EVENT_JOYSTICK_BATTERY_UPDATED:
    case SDL_EVENT_GAMEPAD_TOUCHPAD_MOTION:
    case SDL_EVENT_GAMEPAD_SENSOR_UPDATE:
    case SDL_EVENT_SENSOR_UPDATE:
      return false;
    default:
      return true;
  }
}

}  // namespace launcher
