/*
 * Turns the player's next key, mouse button or lone modifier into a binding of the keyboard.
 * BeginKeyCapture opens a capture; CaptureKeyForBinding gets the events and gathers the held
 * modifiers in KeyCapture. AssignCapturedKey writes the result into the key lists now in force,
 * ends the capture, saves, and may set a notice. The notice and DebugKeyClashes tell of keys that
 * have another use too.
 */
#include "launcher/controls/key_capture.h"

#include <SDL3/SDL.h>

#include <algorithm>

#include "controllers/key_names.h"
#include "launcher/controls/controls.h"
#include "launcher/controls/key_labels.h"
#include "launcher/texts/fill.h"

namespace launcher {
namespace {

constexpr std::string_view kDebugKeys[] = {"Backtick", "F3", "F4"};
constexpr std::string_view kAchievementsKey = "F7";
constexpr std::chrono::seconds kNoticeTime{6};

bool IsDebugKey(std::string_view key) { return std::ranges::find(kDebugKeys, key) != std::end(kDebugKeys); }

// A template, so that it serves both the const and the changeable options. The drum kit is asked
// first and wins over the gamepad.
template <typename AnyOptions>
auto& KeysInForce(AnyOptions& options) {
  if (options.KeyboardIsDrumKit()) return options.drum_keybinds;
  return options.KeyboardIsGamepad() ? options.pad_keybinds : options.keybinds;
}

// A modifier is only noted, as a combination may follow; another key is assigned at once with the
// prefix of those held. A key without a name is ignored and the capture goes on.
void PressKey(App& app, int32_t scancode) {
  KeyCapture& capture = app.controls.key_capture;
  const std::string name(controllers::KeyName(scancode));
  if (const ModifierKey* const modifier = FindModifierKey(name)) {
    // Remembered for a release without any other key: after left Ctrl, then left Shift, and both
    // released, left Ctrl is assigned.
    if (capture.modifiers == 0) capture.first_modifier = scancode;
    capture.modifiers |= modifier->modifier;
    capture.lone_modifier = true;
  } else if (!name.empty()) {
    app.AssignCapturedKey(app.HeldModifierPrefix() + name);
  }
}

// When the window loses the keyboard SDL lets all keys go, as if the player had: with Alt+Tab for example.
bool HasKeyboard(const App& app) { return !app.window || SDL_GetWindowFlags(app.window) & SDL_WINDOW_INPUT_FOCUS; }

// A modifier by itself is assigned when it is released: until then it may be the first part of a combination.
void ReleaseKey(App& app, int32_t scancode) {
  KeyCapture& capture = app.controls.key_capture;
  const ModifierKey* const modifier = FindModifierKey(controllers::KeyName(scancode));
  if (!modifier) return;
  capture.modifiers &= ~modifier->modifier;
  // Waits until no modifier is held. A modifier that was down before the capture began has not set
  // lone_modifier, so its release assigns nothing.
  if (capture.modifiers != 0 || !std::exchange(capture.lone_modifier, false) || !HasKeyboard(app)) return;
  app.AssignCapturedKey(std::string(controllers::KeyName(capture.first_modifier)));
}

void PressMouseButton(App& app, uint8_t button) {
  constexpr const char* kNames[] = {"LMB", "MMB", "RMB"};  // SDL counts from 1
  // Further mouse buttons have no name here and leave the capture running.
  if (button >= 1 && button <= std::size(kNames)) app.AssignCapturedKey(app.HeldModifierPrefix() + kNames[button - 1]);
}

// Looks through all controls and all their alternatives, not just the one being assigned.
bool IsPartOfCombination(const KeyLists& lists, KeyModifier modifier) {
  return std::ranges::any_of(lists, [&](const std::string& list) {
    return std::ranges::any_of(SplitKeyList(list),
                               [&](const std::string& key) { return StripModifiers(key).modifiers & modifier; });
  });
}

// What the player should know about the key that has just been assigned; mostly nothing.
std::string NoticeFor(const App& app, std::string_view key) {
  const std::string label = KeyLabel(key, app.strings).text;
  if (const ModifierKey* const modifier = FindModifierKey(key)) {
    if (!IsPartOfCombination(app.KeyboardBindings(), modifier->modifier)) return {};
    return Fill(app.strings[text::kModifierIsButtonNow], label.c_str(), ModifierLabel(modifier->modifier, app.strings));
  }
  if (app.options.debug_hotkeys && IsDebugKey(key)) return Fill(app.strings[text::kIsDebugKey], label.c_str());
  if (key == kAchievementsKey) return Fill(app.strings[text::kIsAchievementsKey], label.c_str());
  return {};
}

}  // namespace

KeyLists& App::KeyboardBindings() { return KeysInForce(options); }

const KeyLists& App::KeyboardBindings() const { return KeysInForce(options); }

void App::BeginKeyCapture(int32_t slot, int32_t alternative) {
  // The fields not named here return to their defaults, so modifiers from an earlier capture don't
  // carry over.
  controls.key_capture = {.slot = slot, .alternative = alternative, .started = std::chrono::steady_clock::now()};
}

void App::CancelCapture() {
  controls.key_capture = {};
  controls.controller_capture = {};
  controls.calibration.state = CalibrationStep::kIdle;  // its result too: only its row would end that
}

// The order is fixed whatever was pressed first: Ctrl, then Shift, then F gives "Shift+Ctrl+F".
// The names are without a side, as StripModifiers and KeyLabel need them in a prefix.
std::string App::HeldModifierPrefix() const {
  const uint8_t held = controls.key_capture.modifiers;
  std::string prefix;
  if (held & kShiftKey) prefix += "Shift+";
  if (held & kCtrlKey) prefix += "Ctrl+";
  if (held & kAltKey) prefix += "Alt+";
  return prefix;
}

// True means that the event is used up and the page must not act on it. Key repeats are swallowed
// too, without assigning anything.
bool App::CaptureKeyForBinding(const SDL_Event& event) {
  if (controls.key_capture.slot < 0) return false;
  switch (event.type) {
    case SDL_EVENT_KEY_DOWN:
      if (!event.key.repeat) PressKey(*this, event.key.scancode);
      return true;
    case SDL_EVENT_KEY_UP:
      ReleaseKey(*this, event.key.scancode);
      return true;
    case SDL_EVENT_MOUSE_BUTTON_DOWN:
      PressMouseButton(*this, event.button.button);
      return true;
    case SDL_EVENT_GAMEPAD_BUTTON_DOWN:
      // Other gamepad buttons are swallowed; this one cancels.
      if (event.gbutton.button != SDL_GAMEPAD_BUTTON_EAST) return true;
      CancelCapture();
      controls.wait_for_release = true;  // it is also the button that leaves the page
      return true;
    case SDL_EVENT_WINDOW_FOCUS_LOST:  // the click that brings the player back is not for the control
      CancelCapture();
      // False, so that the rest of the launcher still learns of the lost focus.
      return false;
    case SDL_EVENT_TEXT_INPUT:
    case SDL_EVENT_MOUSE_BUTTON_UP:
    case SDL_EVENT_GAMEPAD_BUTTON_UP:
      return true;
    default:
      return false;
  }
}

// Replaces one alternative and keeps the others: "W,Up" with alternative 1 and F becomes "W,F".
// Other controls that have the same key keep it.
void App::AssignCapturedKey(const std::string& key) {
  const KeyCapture capture = controls.key_capture;
  std::string& list = KeyboardBindings()[capture.slot];
  std::vector<std::string> keys = SplitKeyList(list);
  // The alternative may lie behind the list's end. The gaps are filled with empty keys, which
  // JoinKeyList drops: "W" with alternative 3 and F also becomes "W,F".
  keys.resize(std::max<size_t>(keys.size(), capture.alternative + 1));
  keys[capture.alternative] = key;
  list = JoinKeyList(keys);
  CancelCapture();
  SaveOptions();

  // Asked after the list has changed, so the new binding is considered too. The prefix is cut off
  // first: Shift+F3 still counts as the debug key F3.
  std::string notice = NoticeFor(*this, StripModifiers(key).key);
  if (notice.empty()) return;
  controls.notice = std::move(notice);
  controls.notice_until = std::chrono::steady_clock::now() + kNoticeTime;
}

std::string App::BindingLabel(int32_t slot) const {
  for (const BindingGroup& group : KeyboardGroups(*this)) {
    const auto found = std::ranges::find(group.slots, slot, &BindingSlot::binding);
    if (found != group.slots.end()) return found->label;
  }
  // For slots in no group, as when the keyboard plays a gamepad and there are no groups. The texts
  // from kKeyMoveForward on must stay in the order of the slots.
  return strings[text::kKeyMoveForward + slot];
}

// Gives "label (key)" pieces with commas between them, one for each clashing alternative, so a
// control may appear twice. Modifiers don't matter here. Empty when nothing clashes or mnk_mode is
// off.
std::string App::DebugKeyClashes() const {
  std::string clashes;
  if (!options.mnk_mode) return clashes;
  for (int32_t slot = 0; slot < kKeybindCount; ++slot) {
    for (const std::string& choice : SplitKeyList(KeyboardBindings()[slot])) {
      const std::string_view key = StripModifiers(choice).key;
      if (!IsDebugKey(key)) continue;
      clashes += (clashes.empty() ? "" : ", ") + BindingLabel(slot) + " (" + KeyLabel(key, strings).text + ")";
    }
  }
  return clashes;
}

}  // namespace launcher
