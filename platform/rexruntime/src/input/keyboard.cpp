/*
 * Turns key and mouse events into pad samples. Keys and mouse buttons end up in Press, which sets
 * or clears a bit in held_ and runs the callback, while mouse movement feeds a virtual right stick
 * that drifts back to the centre. Sample reads both under mutex_ and works out buttons and axes
 * from the current bindings. Events arrive only between Attach with a window and Attach with null
 * or the end of that window.
 */
#include "keyboard.h"

#include <algorithm>
#include <chrono>
#include <cmath>

#include "input_flags.h"
#include "system_shortcuts.h"

namespace rex::input {
namespace {

uint64_t NowMicroseconds() {
  return std::chrono::duration_cast<std::chrono::microseconds>(std::chrono::steady_clock::now().time_since_epoch())
      .count();
}

constexpr int kSouth = 0, kEast = 1, kWest = 2, kNorth = 3, kBackButton = 4, kStartButton = 6, kLeftStick = 7,
              kRightStick = 8, kLeftBumper = 9, kRightBumper = 10, kUp = 11, kDown = 12, kLeft = 13, kRight = 14;

struct KeyButton {
  KeyControl control;
  int button;
};
constexpr KeyButton kButtons[] = {{kKeyA, kSouth},
                                  {kKeyB, kEast},
                                  {kKeyX, kWest},
                                  {kKeyY, kNorth},
                                  {kKeyBack, kBackButton},
                                  {kKeyStart, kStartButton},
                                  {kKeyLeftStickPress, kLeftStick},
                                  {kKeyRightStickPress, kRightStick},
                                  {kKeyLeftShoulder, kLeftBumper},
                                  {kKeyRightShoulder, kRightBumper},
                                  {kKeyDpadUp, kUp},
                                  {kKeyDpadDown, kDown},
                                  {kKeyDpadLeft, kLeft},
                                  {kKeyDpadRight, kRight}};

struct KeyAxis {
  AnalogueInput axis;
  KeyControl low;  // kKeyControls: none
  KeyControl high;
};
// On the Y axes up is the low key, so up gives negative values. Triggers have no low key and go
// from 0 to 32767 only.
constexpr KeyAxis kAxes[] = {{AnalogueInput::kLx, kKeyLeftStickLeft, kKeyLeftStickRight},
                             {AnalogueInput::kLy, kKeyLeftStickUp, kKeyLeftStickDown},
                             {AnalogueInput::kRx, kKeyRightStickLeft, kKeyRightStickRight},
                             {AnalogueInput::kRy, kKeyRightStickUp, kKeyRightStickDown},
                             {AnalogueInput::kLt, kKeyControls, kKeyLeftTrigger},
                             {AnalogueInput::kRt, kKeyControls, kKeyRightTrigger}};

// This many pixels of the mouse push the stick all the way, and it is back after this many microseconds.
constexpr float kFullPush = 60.0f;
constexpr float kStickReturn = 120'000.0f;

KeyBindings ReadBindings() {
  KeyBindings bindings;
  // A control's number is its index in the bindings, so IsPressed can be asked with a KeyControl
  // directly.
  for (int control = 0; control < kKeyControls; ++control) {
    bindings.Assign(control, ParseKeyList(KeyBind(static_cast<KeyControl>(control))));
  }
  return bindings;
}

}  // namespace

// Parses the bindings anew instead of reading bindings_, so it needs neither a Keyboard nor its
// lock.
bool IsPlayKey(std::string_view key) {
  const std::optional<int> scancode = controllers::FindScancode(key);
  return Flags().mnk_mode && scancode && ReadBindings().Uses(*scancode);
}

void Keyboard::Attach(ui::Window* window) {
  constexpr int kOrder = 32;  // after the dialogs, before the program
  if (window_) {
    window_->RemoveInputListener(this);
    window_->RemoveListener(this);
  }
  window_ = window;
  if (!window) return;
  window->AddInputListener(this, kOrder);
  window->AddListener(this);
  // The window may have had focus before the listener was added, so the shortcuts are taken here
  // as well.
  if (window->HasFocus()) OnFocusGained();
}

PadSample Keyboard::Sample() {
  std::lock_guard lock(mutex_);
  // The key lists are parsed again only when the generation differs. It is taken before the read,
  // so a change that comes in between is picked up by the next sample.
  if (const uint64_t generation = cvar::Generation(); generation != bindings_generation_) {
    bindings_generation_ = generation;
    bindings_ = ReadBindings();
  }
  PadSample sample;
  for (const KeyButton& key : kButtons) {
    if (bindings_.IsPressed(key.control, held_)) sample.buttons |= ControlBit(key.button);
  }
  for (const KeyAxis& axis : kAxes) {
    const bool low = axis.low != kKeyControls && bindings_.IsPressed(axis.low, held_);
    const bool high = bindings_.IsPressed(axis.high, held_);
    // Opposite keys held together cancel out to 0, just as when neither is held.
    sample.analogue[static_cast<size_t>(axis.axis)] = low == high ? 0 : high ? 32767 : -32768;
  }
  if (!Flags().mnk_mouse) return sample;
  // The push fades linearly: 60,000 microseconds after the last movement, half of it is left.
  const float left = std::max(0.0f, 1.0f - static_cast<float>(NowMicroseconds() - stick_time_) / kStickReturn);
  const auto add = [&](AnalogueInput axis, float push) {
    int32_t& value = sample.analogue[static_cast<size_t>(axis)];
    // Mouse and keys add up on the right stick. A key at 32767 with half a push to the same side
    // would pass the 16-bit range, hence the clamp.
    value = std::clamp(value + static_cast<int32_t>(push * left * 32767.0f), -32768, 32767);
  };
  add(AnalogueInput::kRx, stick_x_);
  add(AnalogueInput::kRy, stick_y_);
  return sample;
}

// Entries follow SongAction, so north (yellow) comes before west (blue), unlike in the button
// numbers.
SongControls Keyboard::KeySongBinds() {
  return {ControlBit(kSouth),      ControlBit(kEast),        ControlBit(kNorth),      ControlBit(kWest),
          ControlBit(kLeftBumper), ControlBit(kRightBumper), ControlBit(kBackButton), ControlBit(kRightStickControl)};
}

int Keyboard::MouseKey(int button) {
  return button == 1 ? kLeftMouseButton : button == 2 ? kMiddleMouseButton : button == 3 ? kRightMouseButton : -1;
}

// Negative keys, from unknown names or mouse buttons, are dropped before they can index held_. The
// lock ends before changed_ runs, because a callback that calls Sample would otherwise lock the
// same mutex twice.
void Keyboard::Press(int key, bool pressed) {
  if (key < 0) return;
  {
    std::lock_guard lock(mutex_);
    held_[key] = pressed;
  }
  changed_();
}

bool Keyboard::OnKeyEvent(const ui::KeyEvent& event) {
  if (!event.repeated) Press(controllers::FindScancode(event.key).value_or(-1), event.pressed);
  return false;
}

void Keyboard::OnMouseMovedBy(float x, float y) {
  const bool moves_stick = Flags().mnk_mode && Flags().mnk_mouse;
  if (window_) window_->HoldMouse(moves_stick);
  if (!moves_stick) return;
  std::lock_guard lock(mutex_);
  const float scale = static_cast<float>(std::max(0.01, std::min(10.0, Flags().mnk_sensitivity.load()))) / kFullPush;
  const uint64_t now = NowMicroseconds();
  const float left = std::max(0.0f, 1.0f - static_cast<float>(now - stick_time_) / kStickReturn);
  // The old push is faded up to now before the new one is added, since stick_time_ then restarts
  // the fade. At sensitivity 1, a push of 0.5 left for 60 ms counts 0.25, and 15 more pixels bring
  // it back to 0.5.
  stick_x_ = std::clamp(stick_x_ * left + x * scale, -1.0f, 1.0f);
  stick_y_ = std::clamp(stick_y_ * left + y * scale, -1.0f, 1.0f);
  stick_time_ = now;
}

void Keyboard::OnFocusGained() {
  if (Flags().mnk_mode) HoldSystemShortcuts();
}

void Keyboard::OnFocusLost() {
  ReleaseSystemShortcuts();
  {
    std::lock_guard lock(mutex_);
    // A key let go while another window has focus may never be reported here and would stay
    // pressed.
    held_.reset();
  }
  changed_();
}

}  // namespace rex::input
