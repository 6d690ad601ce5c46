// The devices that the Controls page lists: every controller, the keyboard with the mouse, the microphone, and where
// Xbox One instruments can't be read yet, what installs that.
#pragma once

#include <cstdint>
#include <string>
#include <vector>

#include "launcher/app.h"
#include "launcher/controls/controls.h"

namespace launcher {

struct ControllerRow {
  uint32_t id = 0;            // SDL's joystick id
  std::string name;           // may be empty
  int32_t pad_type = 0;       // SDL_GamepadType
  int32_t joystick_type = 0;  // SDL_JoystickType

  bool IsGuitar() const;
  bool IsDrumKit() const;
};

std::vector<ControllerRow> ListControllers();
std::string ControllerName(const App& app, const ControllerRow& controller);
const char* InstrumentName(const App& app, DeviceKind kind);

// What the page shows of them: the chosen one, or what takes its place while that is away.
struct ShownDevice {
  Device device = Device::kKeyboard;
  ControllerRow controller;  // where it is one
};
ShownDevice FindShownDevice(const ControlsState& state, const std::vector<ControllerRow>& controllers);

// The left column. The player's choice goes into the state.
void DrawDeviceList(App& app, const std::vector<ControllerRow>& controllers, const ShownDevice& shown,
                    const ImRect& page);

// What the player can read about the device, and back to its defaults with all that is set up for it.
void ShowDeviceTips(App& app, const ShownDevice& shown);
void ResetDevice(App& app, const ShownDevice& shown);

}  // namespace launcher
