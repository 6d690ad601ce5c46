// Finding out which of a controller's inputs is its whammy bar or its tilt, and how far it goes: the player holds it
// out, and lets it go. App::CalibrationRow is declared in app.h.
#pragma once

#include <array>
#include <chrono>
#include <cstdint>
#include <optional>
#include <string>
#include <string_view>

#include "controllers/controller_options.h"

namespace launcher {

enum class CalibrationStep : int32_t { kIdle = 0, kHold = 1, kRelease = 2, kDone = 3, kFailed = 4 };
enum class CalibrationKind : uint8_t { kWhammy = 0, kTilt = 1 };

// What a controller's inputs read: by controllers::AnalogueInput. Sticks and triggers as SDL gives them, acceleration
// in mm/s2, GameInput's tilt from 0 to 255.
using ControllerInputs = std::array<int32_t, controllers::kAnalogueInputNames.size()>;

struct Calibration {
  using Clock = std::chrono::steady_clock;

  CalibrationStep state = CalibrationStep::kIdle;
  uint32_t joystick = 0;
  CalibrationKind kind = CalibrationKind::kWhammy;
  bool game_input = false;     // an Xbox One guitar, whose tilt GameInput reads
  Clock::time_point since{};   // of the step
  ControllerInputs rest{};     // when it began
  ControllerInputs settled{};  // without the small movements
  std::array<Clock::time_point, std::tuple_size_v<ControllerInputs>> changed_at{};
  int32_t input = -1;  // the one that moved
  int32_t peak = 0;    // its value while it was held

  bool Listening() const { return state == CalibrationStep::kHold || state == CalibrationStep::kRelease; }
  void Start(const ControllerInputs& inputs, Clock::time_point now);
  void Enter(CalibrationStep step, Clock::time_point now);

  // In every frame. Gives the range once it is found; the step tells when the player takes too long.
  std::optional<controllers::AnalogueRange> Update(const ControllerInputs& inputs, Clock::time_point now);

 private:
  void Settle(const ControllerInputs& inputs, Clock::time_point now);
  int32_t FindHeldInput(Clock::time_point now) const;
};

// A list of device=value entries with the device's own replaced; an empty value only removes it.
std::string SetDeviceString(std::string_view list, std::string_view device_key, std::string_view value);

}  // namespace launcher
