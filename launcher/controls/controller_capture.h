// Assigning a controller's button: the next button, trigger or stick of one controller goes to the remap slot or to the
// song action whose chip was activated. App's functions for it are declared in app.h.
#pragma once

#include <array>
#include <cstdint>

namespace launcher {

struct App;
struct Chip;

struct ControllerCapture {
  int32_t remap_slot = -1;              // the button being assigned, 0 to 12; -1 for none
  int32_t song_action = -1;             // the song action being assigned, 0 to 7; -1 for none
  int32_t song_binding = 0;             // the first or the second of the action's bindings
  uint32_t joystick = 0;                // the only controller whose input assigns
  std::array<bool, 2> trigger_armed{};  // left and right: at rest when the capture began
  std::array<bool, 2> stick_armed{};

  bool Running() const { return remap_slot >= 0 || song_action >= 0; }
  // As the capture begins: triggers and sticks that are not at rest now never assign in it.
  void Arm();
};

// The player has accepted the chip of an assignment: it begins, or ends when it was running already.
void ToggleCapture(App& app, const ControllerCapture& wanted, bool running);
// Whether the player wants the chip's assignment gone; `flags` as the chip was drawn.
bool ClearsAssignment(const App& app, const Chip& chip, uint32_t flags);

}  // namespace launcher
