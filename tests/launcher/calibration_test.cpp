/*
 * Drives the search for a controller's whammy bar or tilt with made-up inputs and a made-up clock,
 * so that seconds pass without waiting. Start remembers the inputs at rest, Update is called once
 * a frame, and the state goes from hold to release and ends idle or failed. The last test covers
 * the strings that keep one entry for each device.
 */
#include "launcher/controls/calibration.h"

#include <gtest/gtest.h>

using namespace launcher;
using namespace std::chrono_literals;
using controllers::AnalogueInput;

namespace {

// Inputs and time are plain members: a test sets the inputs, then lets time run, and both keep
// their values from one Run to the next.
class CalibrationTest : public testing::Test {
 protected:
  void Start(CalibrationKind kind, bool game_input = false) {
    calibration = {.kind = kind, .game_input = game_input};
    calibration.Start(inputs, now);
  }
  void Set(AnalogueInput input, int32_t value) { inputs[static_cast<size_t>(input)] = value; }
  // Frame by frame, as the panel does it.
  std::string Run(std::chrono::milliseconds time) {
    // Steps of 16 ms. It stops at the first range that is found and gives it as name, rest and
    // full value, or an empty text when the time is over.
    for (const auto end = now + time; now < end; now += 16ms) {
      if (const auto range = calibration.Update(inputs, now))
        return std::string(controllers::kAnalogueInputNames[static_cast<size_t>(range->input)]) + ' ' +
               std::to_string(range->rest) + ' ' + std::to_string(range->full);
    }
    return "";
  }

  Calibration calibration;
  ControllerInputs inputs{};
  Calibration::Clock::time_point now{1h};
};

TEST_F(CalibrationTest, FindsTheBarThatIsHeldAndLetGo) {
  Set(AnalogueInput::kRx, -32768);
  Start(CalibrationKind::kWhammy);
  Set(AnalogueInput::kRx, 32767);
  Set(AnalogueInput::kLt, 32767);  // moves along
  // Holding for 700 ms isn't enough; with the 200 ms below it is. The right stick's x moved by
  // 65,535 and the trigger by 32,767, so the larger movement wins.
  EXPECT_EQ(Run(700ms), "");
  EXPECT_EQ(calibration.state, CalibrationStep::kHold);
  Run(200ms);
  EXPECT_EQ(calibration.state, CalibrationStep::kRelease);
  Set(AnalogueInput::kRx, -32768);
  EXPECT_EQ(Run(700ms), "rx -32768 32767");
  Run(2600ms);
  EXPECT_EQ(calibration.state, CalibrationStep::kIdle);
}

TEST_F(CalibrationTest, TakesTheInputThatTiltsMost) {
  Start(CalibrationKind::kTilt);
  Set(AnalogueInput::kAx, 3000);
  // The sign doesn't matter: 9,000 is more than 3,000.
  Set(AnalogueInput::kAz, -9000);
  Run(900ms);
  EXPECT_EQ(calibration.input, static_cast<int32_t>(AnalogueInput::kAz));
  // The tilt comes back by 3,100 of 9,000 only, and the place where it settles is taken as its
  // rest.
  Set(AnalogueInput::kAz, -5900);
  EXPECT_EQ(Run(700ms), "az -5900 -9000");

  Start(CalibrationKind::kTilt, true);
  // With game_input set, a small value here goes before a far larger movement of a stick.
  Set(AnalogueInput::kGip, 40);
  Set(AnalogueInput::kRy, 20000);
  Run(900ms);
  EXPECT_EQ(calibration.input, static_cast<int32_t>(AnalogueInput::kGip));
}

TEST_F(CalibrationTest, GivesUpOnWhatNeverRests) {
  Start(CalibrationKind::kWhammy);
  // About 9.1 seconds in which the value jumps by 12,000 every 300 ms, too often for a hold to
  // count. The search goes on after that and fails within the next 1.1 seconds.
  for (int i = 0; i < 30; ++i) {
    Set(AnalogueInput::kRx, i % 2 ? 20000 : 32000);
    Run(300ms);
  }
  EXPECT_EQ(calibration.state, CalibrationStep::kHold);
  Run(1100ms);
  EXPECT_EQ(calibration.state, CalibrationStep::kFailed);
}

TEST(DeviceStrings, KeepTheOthersAndReplaceTheDevices) {
  // Names are compared without case, spaces and empty parts go, and the new entry stands at the
  // end. Without a value, as below, the entry is removed.
  EXPECT_EQ(SetDeviceString(" a=1 ,, b=2,plain", "A", "3"), "b=2,plain,A=3");
  EXPECT_EQ(SetDeviceString("a=1,b=x=2", "a", ""), "b=x=2");
}

}  // namespace
