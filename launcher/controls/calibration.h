// Finding out which of a controller's axes is its whammy bar or its tilt, and how far it goes: the player moves it out
// and lets it go. App::CalibrationRow is declared in app.h.
#pragma once

#include <array>
#include <chrono>
#include <cstdint>
#include <string>
#include <string_view>

namespace launcher {

enum class CalibrationStep : int32_t { kIdle = 0, kHold = 1, kRelease = 2, kDone = 3, kFailed = 4 };
enum class CalibrationKind : uint8_t { kWhammy = 0, kTilt = 1 };

struct Calibration {
  static constexpr int32_t kInputs = 10;
  using Clock = std::chrono::steady_clock;

  CalibrationStep state = CalibrationStep::kIdle;
  uint32_t joystick = 0;
  CalibrationKind kind = CalibrationKind::kWhammy;
  Clock::time_point since{};               // of the step
  std::array<int32_t, kInputs> rest{};     // when it started
  std::array<int32_t, kInputs> settled{};  // without the small movements
  std::array<Clock::time_point, kInputs> changed_at{};
  int32_t input = -1;  // the chosen one
  int32_t peak = 0;    // its value while it was held

  bool Listening() const { return state == CalibrationStep::kHold || state == CalibrationStep::kRelease; }
};

// A list of device=value entries with the device's own replaced; an empty value only removes it.
std::string SetDeviceString(std::string_view list, std::string_view device_key, std::string_view value);

}  // namespace launcher
