// Plain answers for what is not built yet: controllers and microphones. Each function leaves this file when its own
// arrives.
#include <SDL3/SDL.h>

#include "launcher/controls/controllers.h"
#include "launcher/controls/controls.h"
#include "launcher/controls/gamepad_bindings.h"
#include "launcher/controls/panel_rows.h"
#include "launcher/texts/text_ids.h"

namespace launcher {

// Joins the names with commas, with "?" for a device without one: a named "A" and a nameless one
// give "A, ?". Without devices the answer is "none".
std::string DescribeControllers() {
  int count = 0;
  // The array is the caller's to free. On failure it is null and `count` stays 0, so the loop is
  // skipped, and SDL_free accepts null.
  SDL_JoystickID* joysticks = SDL_GetJoysticks(&count);
  std::string text;
  for (int i = 0; i < count; ++i) {
    // The separator is appended first, and the name then goes onto the same string. The test for
    // empty leaves it out before the first name.
    const char* name = SDL_GetJoystickNameForID(joysticks[i]);
    (text += text.empty() ? "" : ", ") += name ? name : "?";
  }
  SDL_free(joysticks);
  return text.empty() ? "none" : text;
}

// Leaves the caller's bool as it was.
bool PollGameInputInstaller(bool&) { return false; }
void RestartGameInput() {}
void UpdateGameInputRawHint() {}
GameInput GameInputState() { return GameInput::kMissing; }
bool GameInputStillMissing() { return false; }
bool HasGameInputInstaller() { return false; }
bool InstallGameInput() { return false; }
bool IsGameInputTwin(uint32_t) { return false; }
// SDL allocates the array: the caller has to release it with SDL_free and be ready for null on
// failure.
uint32_t* ListGamepads(int32_t& count) { return SDL_GetGamepads(&count); }

// The caption is the bare number, whatever the gamepad type: button 3 reads "3".
ButtonCaption CaptionForButton(int32_t button, int32_t) { return {std::to_string(button)}; }

const SongBinds kSongBindDefaults{};
GamepadRemap ReadBaseRemap(std::string_view, std::string_view, bool) { return {}; }
// Hands the list back as it came, so storing the result changes no setting. WriteSongBinds and
// SetDeviceString do the same.
std::string WriteDeviceRemap(std::string_view list, std::string_view, const GamepadRemap&, const GamepadRemap&) {
  return std::string(list);
}
std::string WriteSongBinds(std::string_view list, std::string_view, const SongBinds&) { return std::string(list); }
// With no list looked at, the caller's default decides.
bool DevicePlaysZn3Layout(std::string_view, std::string_view, bool default_value) { return default_value; }
std::string SetDeviceString(std::string_view list, std::string_view, std::string_view) { return std::string(list); }

bool App::CaptureControllerInput(const SDL_Event&) { return false; }
// Draws nothing and takes no height.
float App::ControllerPanel(ImVec2, float, uint32_t, int32_t, int32_t) { return 0.0f; }

void App::StopMicMeter() {}
float App::MicrophonesPage(ImVec2, float) { return 0.0f; }
DeviceStatus App::MicrophoneStatus() const { return {strings[text::kMicrophoneOff], ui::colours::kDimText}; }
std::string App::SingersText() { return strings[text::kNobodySings]; }

}  // namespace launcher
