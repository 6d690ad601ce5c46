// The App's share of the window's events: which device is in use, dropped files, and the keys and buttons that an
// assignment waits for.
#include <SDL3/SDL.h>

#include "launcher/content/dlc.h"
#include "launcher/controls/controllers.h"
#include "launcher/controls/controls.h"
#include "launcher/pages/game_files_page.h"
#include "launcher/shell/pad_look.h"
#include "launcher/shell/pages.h"
#include "launcher/ui/actions.h"

namespace launcher {
namespace {

constexpr int32_t kDeflected = 16001;  // of 32767

struct PadLook {
  ui::PadFamily family;
  const char* view_button_label;
};

PadLook LookOf(SDL_GamepadType type) {
  switch (type) {
    case SDL_GAMEPAD_TYPE_XBOXONE:
      return {ui::kPadXbox, "View"};
    case SDL_GAMEPAD_TYPE_PS3:
      return {ui::kPadPlayStation, "Select"};
    case SDL_GAMEPAD_TYPE_PS4:
      return {ui::kPadPlayStation, "Share"};
    case SDL_GAMEPAD_TYPE_PS5:
      return {ui::kPadPlayStation, "Create"};
    case SDL_GAMEPAD_TYPE_NINTENDO_SWITCH_PRO:
    case SDL_GAMEPAD_TYPE_NINTENDO_SWITCH_JOYCON_LEFT:
    case SDL_GAMEPAD_TYPE_NINTENDO_SWITCH_JOYCON_RIGHT:
    case SDL_GAMEPAD_TYPE_NINTENDO_SWITCH_JOYCON_PAIR:
      return {ui::kPadNintendo, "\u2212"};
    default:
      return {ui::kPadXbox, "Back"};
  }
}

// Whether an axis has been pushed out. Where it rests is not known before its second event.
bool IsNewDeflection(App& app, const SDL_GamepadAxisEvent& event) {
  const bool deflected = event.value >= kDeflected || event.value <= -kDeflected;
  const auto [axis, is_first] = app.axis_deflected.try_emplace(int64_t{event.which} << 8 | event.axis, deflected);
  const bool was_deflected = std::exchange(axis->second, deflected);
  return deflected && !was_deflected && !is_first;
}

void NoteGamepadPress(App& app, uint32_t gamepad) {
  if (!IsNavigationGamepad(gamepad)) return;
  app.pad_input = true;
  ShowGlyphsOf(gamepad, app);
  app.pad_family_from_input = true;
}

void NoteInputDevice(App& app, const SDL_Event& event) {
  switch (event.type) {
    case SDL_EVENT_KEY_DOWN:
    case SDL_EVENT_MOUSE_BUTTON_DOWN:
    case SDL_EVENT_MOUSE_WHEEL:
      app.pad_input = false;
      app.pad_family = ui::kPadKeyboard;
      app.pad_family_from_input = true;
      app.glyph_gamepad = 0;
      return;
    case SDL_EVENT_MOUSE_MOTION:
      app.pad_input = false;
      return;
    case SDL_EVENT_GAMEPAD_AXIS_MOTION:
      if (IsNewDeflection(app, event.gaxis)) NoteGamepadPress(app, event.gaxis.which);
      return;
    case SDL_EVENT_GAMEPAD_BUTTON_DOWN:
      UseGamepadForNavigation(event.gbutton.which);
      NoteGamepadPress(app, event.gbutton.which);
      return;
    default:
      return;
  }
}

void TakeDroppedFile(App& app, const char* path) {
  if (!path) return;
  if (app.setup_page) {
    if (app.game_files.step == SetupStep::kDiscImage) app.StartIsoCheck(path);
  } else if (const auto take_file = InfoOf(app.page).take_file) {
    (app.*take_file)(path);
  }
}

// The second click of the double click that began an assignment isn't the button that the player assigns.
bool IsClickThatBegan(const App& app, const SDL_Event& event) {
  return app.controls.Capturing() && event.type == SDL_EVENT_MOUSE_BUTTON_DOWN && event.button.clicks > 1;
}

// Dear ImGui hears of every release: the press that began the assignment was meant for it.
bool IsForAssignment(App& app, const SDL_Event& event) {
  if (IsClickThatBegan(app, event)) return true;
  const bool taken = app.CaptureKeyForBinding(event) || app.CaptureControllerInput(event);
  return taken && event.type != SDL_EVENT_KEY_UP;
}

}  // namespace

void ShowGlyphsOf(uint32_t gamepad, App& app) {
  const PadLook look = LookOf(SDL_GetGamepadTypeForID(gamepad));
  app.pad_family = look.family;
  app.view_button_label = look.view_button_label;
  app.glyph_gamepad = gamepad;
}

bool App::HandleEvent(const SDL_Event& event) {
  if (event.type == SDL_EVENT_DROP_FILE) {
    TakeDroppedFile(*this, event.drop.data);
    return true;
  }
  // Dear ImGui repeats keys by itself. What took the press, as an assignment does, has taken them all.
  if (event.type == SDL_EVENT_KEY_DOWN && event.key.repeat) return true;
  if (event.type == SDL_EVENT_WINDOW_FOCUS_GAINED) LookForDlcChanges(*this);
  NoteInputDevice(*this, event);
  return IsForAssignment(*this, event);
}

}  // namespace launcher
