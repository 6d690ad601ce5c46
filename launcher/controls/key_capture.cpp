#include "launcher/controls/key_capture.h"

#include "launcher/controls/controls.h"

namespace launcher {

void App::CancelCapture() {
  controls.key_capture = {};
  controls.controller_capture = {};
  if (controls.calibration.Listening()) controls.calibration.state = CalibrationStep::kIdle;
}

KeyLists& App::KeyboardBindings() {
  return options.KeyboardIsDrumKit()   ? options.drum_keybinds
         : options.KeyboardIsGamepad() ? options.pad_keybinds
                                       : options.keybinds;
}

const KeyLists& App::KeyboardBindings() const { return const_cast<App&>(*this).KeyboardBindings(); }

bool App::CaptureKeyForBinding(const SDL_Event&) { return false; }
std::string App::DebugKeyClashes() const { return {}; }

}  // namespace launcher
