/*
 * Waits for a press on one controller and assigns it to a button slot or a song action.
 * ToggleCapture stores what is wanted and notes which axes are at rest; CaptureControllerInput
 * then takes the events, turns them into a control's number and hands it to AssignRemapButton or
 * AssignSongBind. Both of these update the device's entry in the options and end the capture. The
 * same event function guards a listening calibration, which gets its axis values elsewhere and
 * needs only the way to cancel.
 */
#include "launcher/controls/controller_capture.h"

#include <SDL3/SDL.h>

#include <cstdlib>

#include "launcher/controls/controllers.h"
#include "launcher/controls/controls.h"
#include "launcher/controls/gamepad_bindings.h"
#include "launcher/controls/panel_rows.h"

namespace launcher {
namespace {

// An axis must be pushed this far to assign, but Arm accepts it only near its rest. The wide gap
// keeps a light touch from doing either.
constexpr int32_t kPushed = 29492;        // 90 % of an axis
constexpr int32_t kTriggerAtRest = 3276;  // 10 %
constexpr int32_t kStickAtRest = 6553;    // 20 %

// Both give the control that the event presses, as a bit of a ButtonMask; -1 when it assigns nothing.

int32_t PushedAxis(const ControllerCapture& capture, const SDL_GamepadAxisEvent& event) {
  if (event.which != capture.joystick || event.axis >= SDL_GAMEPAD_AXIS_COUNT) return -1;
  if (event.axis >= SDL_GAMEPAD_AXIS_LEFT_TRIGGER) {
    const int32_t trigger = event.axis - SDL_GAMEPAD_AXIS_LEFT_TRIGGER;
    // A trigger that Arm found pressed assigns nothing, however far it is pushed.
    return capture.trigger_armed[trigger] && event.value >= kPushed ? controllers::kLeftTriggerControl + trigger : -1;
  }
  // Axes 0 and 1 give stick 0, axes 2 and 3 give stick 1. Either direction counts, so -30000 is a
  // push too.
  const int32_t stick = event.axis / 2;  // no button of the console's controller, but good for a song
  const bool assigns = capture.song_action >= 0 && capture.stick_armed[stick] && std::abs(event.value) >= kPushed;
  return assigns ? controllers::kLeftStickControl + stick : -1;
}

// Anything but axis motion is read as a button event, so the caller must have sorted out all other
// types first.
int32_t PressedControl(const ControllerCapture& capture, const SDL_Event& event) {
  if (event.type == SDL_EVENT_GAMEPAD_AXIS_MOTION) return PushedAxis(capture, event.gaxis);
  const SDL_GamepadButtonEvent& button = event.gbutton;
  return button.which == capture.joystick && button.button < SDL_GAMEPAD_BUTTON_COUNT ? button.button : -1;
}

std::string SongControlName(int32_t control) {
  if (control == controllers::kLeftStickControl) return "lstick";
  if (control == controllers::kRightStickControl) return "rstick";
  return std::string(controllers::FindButtonName(control));
}

// The controller's own button that cancels while the calibration listens: then none assigns.
bool IsBack(const SDL_Event& event) {
  return event.type == SDL_EVENT_GAMEPAD_BUTTON_DOWN && event.gbutton.button == SDL_GAMEPAD_BUTTON_EAST;
}

}  // namespace

// Marks the triggers and sticks that are at rest now. One that is held, or whose axis rests at an
// end such as -32768, would otherwise assign itself at its next small movement.
void ControllerCapture::Arm() {
  SDL_Gamepad* const gamepad = SDL_GetGamepadFromID(joystick);
  const auto at_rest = [&](int32_t axis, int32_t limit) {
    return std::abs(int32_t{SDL_GetGamepadAxis(gamepad, static_cast<SDL_GamepadAxis>(axis))}) <= limit;
  };
  for (int32_t i = 0; i < 2; ++i) {
    trigger_armed[i] = at_rest(SDL_GAMEPAD_AXIS_LEFT_TRIGGER + i, kTriggerAtRest);
    // Both axes of the stick must be near the middle, since either of them can assign it.
    stick_armed[i] = at_rest(2 * i, kStickAtRest) && at_rest(2 * i + 1, kStickAtRest);
  }
}

// Any earlier capture ends first. If it was this chip's own, pressing the chip again only stops
// it.
void ToggleCapture(App& app, const ControllerCapture& wanted, bool running) {
  app.CancelCapture();
  if (running) return;
  app.controls.controller_capture = wanted;
  // Arm works on the stored copy: it needs the joystick that was copied with it, and PushedAxis
  // reads the flags there.
  app.controls.controller_capture.Arm();
}

// Not with the button that has just been assigned and is still held.
bool ClearsAssignment(const App& app, const Chip& chip, uint32_t flags) {
  return !chip.pulsing && !chip.empty && !app.controls.wait_for_release && ClearRequested(flags);
}

// True means that the event is used up here and must not reach the rest of the launcher. Without a
// capture or calibration nothing is held back.
bool App::CaptureControllerInput(const SDL_Event& event) {
  const ControllerCapture& capture = controls.controller_capture;
  const bool calibrating = controls.calibration.Listening();
  if (!calibrating && !capture.Running()) return false;
  switch (event.type) {
    case SDL_EVENT_KEY_DOWN:
      if (event.key.scancode == SDL_SCANCODE_ESCAPE) CancelCapture();
      // Every key is swallowed, not only Escape, so typing can't move the page while the launcher
      // waits.
      return true;
    case SDL_EVENT_MOUSE_BUTTON_DOWN:
      // A click ends the waiting and is used up, so it doesn't also press what lies under the
      // pointer.
      CancelCapture();
      return true;
    case SDL_EVENT_KEY_UP:
    case SDL_EVENT_TEXT_INPUT:
    case SDL_EVENT_MOUSE_BUTTON_UP:
    case SDL_EVENT_GAMEPAD_BUTTON_UP:
      return true;
    case SDL_EVENT_GAMEPAD_BUTTON_DOWN:
    case SDL_EVENT_GAMEPAD_AXIS_MOTION:
      break;
    default:
      return false;
  }
  if (calibrating) {
    if (IsBack(event)) {
      CancelCapture();
      controls.wait_for_release = true;
    }
    // Button presses are kept from the page, but axis motion is passed on.
    return event.type == SDL_EVENT_GAMEPAD_BUTTON_DOWN;
  }
  const int32_t control = PressedControl(capture, event);
  // song_action decides where the control goes; below 0 the capture is for a button slot. With no
  // control found, as after a half push, the event is still used up and the waiting goes on.
  if (control >= 0 && capture.song_action >= 0)
    AssignSongBind(SongControlName(control));
  else if (control >= 0)
    AssignRemapButton(control);
  return true;
}

void App::AssignRemapButton(int32_t button) {
  const ControllerCapture capture = controls.controller_capture;
  const std::string type = GamepadTypeText(SDL_GetGamepadTypeForID(capture.joystick));
  const std::string& key = DeviceKey(capture.joystick);
  GamepadRemap masks = ReadGamepadRemap(options.gamepad_remap, options.gamepad_device_remap, type, key);
  // The options are written and saved only when AssignControl returns true; the capture ends in
  // either case.
  if (AssignControl(masks, capture.remap_slot, button, ReadBaseRemap(options.gamepad_remap, type, false))) {
    options.gamepad_device_remap =
        WriteDeviceRemap(options.gamepad_device_remap, key, masks, ReadBaseRemap(options.gamepad_remap, type, true));
    SaveOptions();
  }
  CancelCapture();
  // The button is still down at this moment. ClearsAssignment looks at this flag, so the same
  // press can't remove what it has just assigned.
  controls.wait_for_release = true;
}

void App::AssignSongBind(const std::string& control) {
  const ControllerCapture capture = controls.controller_capture;
  const std::string& key = DeviceKey(capture.joystick);
  // The device's binds are read, changed and written back as a whole, so its other song actions
  // keep theirs.
  SongBinds binds = ReadSongBinds(options.gamepad_song_binds, key);
  if (AssignControl(binds, capture.song_action, capture.song_binding, control)) {
    options.gamepad_song_binds = WriteSongBinds(options.gamepad_song_binds, key, binds);
    SaveOptions();
  }
  CancelCapture();
  controls.wait_for_release = true;
}

}  // namespace launcher
