// The row of a controller's whammy bar or tilt: what it reads just now, and the calibration.
#include <SDL3/SDL.h>

#include <algorithm>
#include <cmath>

#include "controllers/ps3_guitar.h"
#include "launcher/controls/controllers.h"
#include "launcher/controls/controls.h"
#include "launcher/controls/panel_rows.h"
#include "launcher/shell/log.h"
#include "launcher/texts/fill.h"
#include "launcher/texts/texts.h"
#include "launcher/ui/kit.h"

namespace launcher {
namespace {

using controllers::AnalogueInput, controllers::AnalogueRange;
using ui::Scaled;

// What differs between the two rows. The member pointer chooses the option that holds the
// assignments, so the code below serves both kinds.
struct Kind {
  const char* scope;
  const char* log_name;
  std::string Options::*list;
  text::Id title, hold, release;
};
// Indexed by the value of CalibrationKind: the whammy bar must stay first and the tilt second.
constexpr Kind kKinds[] = {
    {"whammy", "whammy bar", &Options::gamepad_whammy_calibration, text::kCalibrateWhammy, text::kCalibratePushWhammy,
     text::kCalibrateReleaseWhammy},
    {"tilt", "tilt", &Options::gamepad_tilt_calibration, text::kCalibrateTilt, text::kCalibrateTiltUp,
     text::kCalibrateTiltBack},
};

int32_t& At(ControllerInputs& inputs, AnalogueInput input) { return inputs[static_cast<size_t>(input)]; }

// SDL's axes are in the order of AnalogueInput: the sticks, then the triggers.
ControllerInputs ReadInputs(uint32_t joystick, CalibrationKind kind) {
  // Inputs that are not read stay 0. For a whammy bar these are the acceleration and GameInput's
  // tilt, which therefore never move and can't be found by the calibration.
  ControllerInputs inputs{};
  SDL_Gamepad* const gamepad = SDL_GetGamepadFromID(joystick);
  for (int32_t axis = 0; axis < SDL_GAMEPAD_AXIS_COUNT; ++axis)
    inputs[axis] = SDL_GetGamepadAxis(gamepad, static_cast<SDL_GamepadAxis>(axis));
  if (kind == CalibrationKind::kWhammy) return inputs;

  float acceleration[3];
  // The sensor must be enabled before it gives data. SDL measures in m/s2, so 9.81 becomes 9810
  // mm/s2 below.
  if (SDL_GamepadHasSensor(gamepad, SDL_SENSOR_ACCEL) && SDL_SetGamepadSensorEnabled(gamepad, SDL_SENSOR_ACCEL, true) &&
      SDL_GetGamepadSensorData(gamepad, SDL_SENSOR_ACCEL, acceleration, 3)) {
    for (int32_t i = 0; i < 3; ++i)
      inputs[static_cast<int32_t>(AnalogueInput::kAx) + i] = static_cast<int32_t>(std::lround(acceleration[i] * 1000));
  }
  // Without a reading the tilt counts as 0, which is no movement.
  At(inputs, AnalogueInput::kGip) = GameInputTilt(joystick).value_or(0);
  return inputs;
}

// Gives a pair for each input, the value at rest before the present one, such as " 0>512".
std::string DescribeInputs(const ControllerInputs& rest, const ControllerInputs& now) {
  std::string text;
  for (size_t i = 0; i < now.size(); ++i) text += Fill(" %d>%d", rest[i], now[i]);
  return text;
}

// One frame of the calibration that runs for this row.
void Calibrate(App& app, const Kind& kind, const ControllerInputs& inputs) {
  Calibration& calibration = app.controls.calibration;
  const std::string& key = app.DeviceKey(calibration.joystick);
  const auto now = Calibration::Clock::now();
  // Taken before Update, which may end the listening. So a failure is logged only in the frame in
  // which it happens, not while its message stays on the row.
  const bool listening = calibration.Listening();
  // Checked before Update, because a closed controller reads as zeros, and an axis that rests
  // elsewhere would then seem to have moved.
  if (listening && !SDL_GetGamepadFromID(calibration.joystick)) {
    Log("the %s's assignment: the controller is not open", kind.log_name);
    return calibration.Enter(CalibrationStep::kFailed, now);
  }
  if (const std::optional<AnalogueRange> found = calibration.Update(inputs, now)) {
    const std::string value =
        Fill("%s:%d:%d", controllers::kAnalogueInputNames[static_cast<size_t>(found->input)].data(), found->rest,
             found->full);
    // Only this device's entry is replaced; those of other devices stay in the list.
    app.options.*kind.list = SetDeviceString(app.options.*kind.list, key, value);
    Log("the %s's assignment for %s: %s", kind.log_name, key.c_str(), value.c_str());
    app.SaveOptions();
  } else if (listening && calibration.state == CalibrationStep::kFailed) {
    Log("the %s's assignment for %s found no movement:%s", kind.log_name, key.c_str(),
        DescribeInputs(calibration.rest, inputs).c_str());
  }
}

// What these controllers read without an assignment of their own.
std::optional<AnalogueRange> UsualRange(uint32_t joystick, CalibrationKind kind) {
  if (kind == CalibrationKind::kWhammy && IsPs3Guitar(joystick)) return controllers::kPs3GuitarWhammy;
  if (kind == CalibrationKind::kTilt && IsXboxOneInstrument(joystick))
    return AnalogueRange{AnalogueInput::kGip, 0, 208};
  // No known range: Fraction then judges by the usual stick axis.
  return std::nullopt;
}

// How full the bar is, from 0 to 1. A known range decides; otherwise tilt is read from the right
// stick's vertical axis and the whammy bar from its horizontal one. The inputs come by value
// because At needs an array it may change.
float Fraction(App& app, const std::optional<AnalogueRange>& range, uint32_t joystick, bool guitar,
               CalibrationKind kind, ControllerInputs inputs) {
  constexpr float kFullTilt = 0.8f;  // the game needs no more
  const bool tilt = kind == CalibrationKind::kTilt;
  // Tilt counts as full at 0.8 of its range, so 0.6 shows as 0.75; the limit of 1 catches what
  // lies beyond.
  if (range) return std::min(range->Fraction(At(inputs, range->input)) / (tilt ? kFullTilt : 1.0f), 1.0f);
  // SDL's vertical axes are negative upwards, hence the minus: about -16384 gives 0.5, and a stick
  // pushed down gives 0.
  if (tilt) return std::clamp(-static_cast<float>(At(inputs, AnalogueInput::kRy)) / 32767.0f, 0.0f, 1.0f);
  // The guess belongs to this joystick and is fed with every frame in which the row is drawn.
  // SDL's nanoseconds are passed on as microseconds.
  return app.controls.whammy_guesses[joystick].Fraction(At(inputs, AnalogueInput::kRx), {.guitar = guitar},
                                                        SDL_GetTicksNS() / 1000);
}

// A running step or a failure takes the place of the title. kDone has no text of its own: the row
// already shows the new assignment.
std::string RowText(const Strings& strings, const Kind& kind, CalibrationStep step,
                    const std::optional<AnalogueRange>& assigned) {
  if (step == CalibrationStep::kHold) return strings[kind.hold];
  if (step == CalibrationStep::kRelease) return strings[kind.release];
  if (step == CalibrationStep::kFailed) return strings[text::kCalibrateNoMovement];
  const std::string title = std::string(strings[kind.title]) + " \u00B7 ";
  if (!assigned) return title + strings[text::kCalibrateAutomatic];
  const std::string_view input = controllers::kAnalogueInputNames[static_cast<size_t>(assigned->input)];
  return title + strings[text::kCalibrateAssigned] + " (" + ui::ToUpper(input) + ")";
}

}  // namespace

float App::CalibrationRow(ImVec2 position, float width, uint32_t joystick, int32_t joystick_type,
                          CalibrationKind kind) {
  const Kind& look = kKinds[static_cast<size_t>(kind)];
  // Read once for the whole frame: the calibration, the bar and the start of a new calibration all
  // see the same values.
  const ControllerInputs inputs = ReadInputs(joystick, kind);
  Calibration& calibration = controls.calibration;
  // All rows share one calibration, so a row must match both the joystick and the kind before it
  // may advance it or show its step.
  const bool is_this = calibration.joystick == joystick && calibration.kind == kind;
  // Runs before the step and the assignment are read below, so a range found now appears in this
  // same frame.
  if (is_this && calibration.state != CalibrationStep::kIdle) Calibrate(*this, look, inputs);
  const CalibrationStep step = is_this ? calibration.state : CalibrationStep::kIdle;
  const bool waiting = is_this && calibration.Listening();
  const std::string& key = DeviceKey(joystick);
  const std::optional<AnalogueRange> assigned = controllers::ReadCalibration(options.*look.list, key);

  const ImRect row(position, position + ImVec2(width, Scaled(kPanelRowHeight)));
  const ImRect box = ControlRect(row, Scaled(156.0f), Scaled(16.0f));
  const float bar_right = box.Min.x - Scaled(18.0f), middle = row.GetCenter().y;
  const ImRect bar(bar_right - Scaled(120.0f), middle - Scaled(3.0f), bar_right, middle + Scaled(3.0f));
  ImGui::PushID(look.scope);
  // The chip's id is needed before the chip is drawn, since the label to its left shows the focus.
  // It must be made within the same PushID scope as DrawChip's.
  const ImGuiID id = ImGui::GetID("##chip");
  DrawRowLabel(row, {.label = RowText(strings, look, step, assigned),
                     .right_limit = bar.Min.x - Scaled(16.0f),
                     .active = waiting,
                     .focused = IsNavFocused(id)});
  // The player's own assignment goes before the range that is usual for the controller.
  const std::optional<AnalogueRange> range = assigned ? assigned : UsualRange(joystick, kind);
  ui::DrawProgress(bar, Fraction(*this, range, joystick, joystick_type == SDL_JOYSTICK_TYPE_GUITAR, kind, inputs),
                   ui::colours::kField, ui::colours::kAccent);
  const char* const label = waiting ? "..." : strings[assigned ? text::kCalibrateAssignAgain : text::kCalibrateAssign];
  const uint32_t flags = DrawChip("##chip", box, {.caption = {label}, .pulsing = waiting});
  ImGui::PopID();
  // The row has a single chip, so the same id stands for both of its places.
  AddBindingRow(*this, {id, id});

  // A press while the row listens is ignored, so it can't begin the calibration anew halfway.
  // CancelCapture comes before the fields are set, so that nothing it resets can undo them.
  if (flags & ui::kItemPressed && !waiting) {
    CancelCapture();
    calibration.joystick = joystick;
    calibration.kind = kind;
    // Start leaves joystick, kind and game_input as they are, so all three are set here, before
    // the next Update relies on them.
    calibration.game_input = IsXboxOneInstrument(joystick);
    calibration.Start(inputs, Calibration::Clock::now());
  } else if (assigned && !waiting && !controls.wait_for_release && ClearRequested(flags)) {
    // The empty value removes the device's entry, and the row goes back to the usual range or the
    // automatic reading.
    options.*look.list = SetDeviceString(options.*look.list, key, "");
    SaveOptions();
  }
  return Scaled(kPanelRowHeight);
}

}  // namespace launcher
