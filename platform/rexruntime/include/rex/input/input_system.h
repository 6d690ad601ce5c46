// Controllers, keyboard and mouse as the game's four controllers.
#pragma once

#include <cstdint>
#include <functional>
#include <memory>

namespace rex::ui {
class Window;
}

namespace rex::input {

// Button bits of the console's gamepad.
enum : uint16_t {
  kDpadUp = 0x0001, kDpadDown = 0x0002, kDpadLeft = 0x0004, kDpadRight = 0x0008,
  kStart = 0x0010, kBack = 0x0020, kLeftThumb = 0x0040, kRightThumb = 0x0080,
  kLeftShoulder = 0x0100, kRightShoulder = 0x0200, kGuide = 0x0400,
  kA = 0x1000, kB = 0x2000, kX = 0x4000, kY = 0x8000,
};

struct Gamepad {  // host byte order
  uint16_t buttons = 0;
  uint8_t left_trigger = 0, right_trigger = 0;
  int16_t left_x = 0, left_y = 0, right_x = 0, right_y = 0;
};

struct GamepadState {
  uint32_t packet = 0;  // changes with every change of the gamepad
  Gamepad gamepad;
};

struct Capabilities {
  uint8_t type = 1;
  uint8_t subtype = 1;  // 1 gamepad, 6 guitar, 8 drum kit
  Gamepad gamepad;      // the controls that exist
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

bool PlaysZn3Layout(uint32_t port);  // 0 to 3: a fret press plays without a strum
void SetTapGateFunction(bool (*open)());  // asked before a fret press strums by itself; null: always open

namespace mnk {
void ReleaseSystemShortcuts();
}

}  // namespace rex::input
