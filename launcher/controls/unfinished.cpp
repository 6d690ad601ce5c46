// Plain answers for what is not built yet. Each function leaves this file when its own arrives.
#include <SDL3/SDL.h>

#include "launcher/controls/controls.h"
#include "launcher/parts/unfinished_page.h"
#include "launcher/shell/pages.h"
#include "launcher/ui/focus.h"

namespace launcher {

std::string DescribeControllers() {
  int count = 0;
  SDL_JoystickID* joysticks = SDL_GetJoysticks(&count);
  std::string text;
  for (int i = 0; i < count; ++i) {
    const char* name = SDL_GetJoystickNameForID(joysticks[i]);
    (text += text.empty() ? "" : ", ") += name ? name : "?";
  }
  SDL_free(joysticks);
  return text.empty() ? "none" : text;
}

bool PollGameInputInstaller(bool&) { return false; }
void RestartGameInput() {}
void UpdateGameInputRawHint() {}
GameInput GameInputState() { return GameInput::kMissing; }
bool IsGameInputTwin(uint32_t) { return false; }
uint32_t* ListGamepads(int32_t& count) { return SDL_GetGamepads(&count); }

void App::CancelCapture() { controls.key_slot = controls.remap_slot = controls.song_action = -1; }
void App::StopMicMeter() {}
bool App::CaptureKeyForBinding(const SDL_Event&) { return false; }
bool App::CaptureControllerInput(const SDL_Event&) { return false; }
std::string App::DebugKeyClashes() const { return {}; }

void App::ControlsPage(const ImRect& rect) { DrawUnfinishedPage(*this, rect); }

Hints ControlsHints(const App& app) {
  using enum HintGlyph;
  if (ui::IsEditingAny()) return EditingHints(app);
  const text::Id accept = app.controls.row_changes_value ? text::kHintChangeValue : text::kReassign;
  return MakeHints(app, {{kA, accept}, {kX, text::kClear}, {kY, text::kHintTips}, {kB, text::kHintBack}});
}

}  // namespace launcher
