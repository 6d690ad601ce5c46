// Controllers, keyboard and mouse as the game's four controllers.
#pragma once

#include <cstdint>
#include <functional>
#include <memory>

#include "rex/input/gamepad.h"

namespace rex::ui {
class Window;
}

namespace rex::input {

struct GamepadState {
  uint32_t packet = 0;  // changes with every change of the gamepad
  Gamepad gamepad;
};

struct Capabilities {
  uint8_t type = 1;
  uint8_t subtype = kSubtypeGamepad;
  Gamepad gamepad;  // the controls that exist
};

constexpr uint32_t kNotConnected = 0x48F;

class InputSystem {
 public:
  virtual ~InputSystem() = default;
  virtual void AttachWindow(ui::Window* window) = 0;
  // Both are called on the threads that ask for input. Setting one waits for running calls of the one before, so an
  // empty function takes it back for good.
  virtual void SetActiveCallback(std::function<bool()> active) = 0;
  virtual void SetHostInputFilter(std::function<bool(uint32_t user, const Gamepad& gamepad)> swallows) = 0;
  virtual void AddUIInputBlocker() = 0;  // while there is one, the game sees controllers at rest
  virtual void RemoveUIInputBlocker() = 0;
  virtual uint32_t GetStateForUI(uint32_t user, GamepadState* state) = 0;  // 0: ok; never blocked

  // What the game's kernel calls reach.
  virtual uint32_t GetState(uint32_t user, GamepadState* state) = 0;
  virtual uint32_t GetCapabilities(uint32_t user, Capabilities* capabilities) = 0;
  virtual uint32_t SetVibration(uint32_t user, uint16_t left, uint16_t right) = 0;
};

std::unique_ptr<InputSystem> CreateDefaultInputSystem(bool one_shot);

// Port 0 to 3: a guitar whose player never strums. While a song runs the runtime presses the D-pad's down for each fret
// press, so that the game needs no rule of its own for it, and the whammy bar is how far right_x and right_y are from
// their centre.
bool PlaysZn3Layout(uint32_t port);
// Whether a song runs, so that a fret press may strum by itself; null: always. Any thread.
void SetTapGateFunction(bool (*open)());

namespace mnk {
void ReleaseSystemShortcuts();
}

}  // namespace rex::input
