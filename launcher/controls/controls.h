// What the Controls page keeps between frames: the device that it shows, and the assignments, lists and meters of that
// device's panel, each declared in a header of its own.
#pragma once

#include <chrono>
#include <cstdint>
#include <map>
#include <string>
#include <utility>
#include <vector>

#include "controllers/whammy_guess.h"
#include "launcher/controls/calibration.h"
#include "launcher/controls/choice_row.h"
#include "launcher/controls/controller_capture.h"
#include "launcher/controls/key_capture.h"
#include "launcher/controls/microphones.h"
#include "launcher/parts/columns.h"

namespace launcher {

// What the page lists. Choosing the last one offers to install it.
enum class Device : int32_t { kController = 0, kKeyboard = 1, kMicrophone = 2, kGameInput = 3 };

struct ControlsState {
  Device chosen = Device::kController;  // the keyboard stands in where no controller is connected
  uint32_t controller = 0;              // the player's, also while it is away
  std::pair<Device, uint32_t> shown{};  // in the last frame
  bool keyboard_stands_in = false;      // with the ring, too
  Columns columns;                      // the devices and the panel of the current one
  std::vector<ui::RowIds> panel_rows;   // of this frame: see panel_rows.h
  bool row_changes_value = false;       // the focused one, for the footer

  KeyCapture key_capture;
  ControllerCapture controller_capture;
  Calibration calibration;
  bool wait_for_release = false;  // the press that ended an assignment must not act on the page as well
  OpenChoiceList choice_list;
  std::string notice;  // after an assignment
  std::chrono::steady_clock::time_point notice_until{};

  std::map<uint32_t, std::string> device_keys;                  // by controller: see App::DeviceKey
  std::map<uint32_t, controllers::WhammyGuess> whammy_guesses;  // by controller
  MicrophoneMeter microphone;

  bool Assigning() const { return key_capture.slot >= 0 || controller_capture.Running(); }
  // Input belongs to the assignment or calibration, not to the pages.
  bool Capturing() const { return Assigning() || calibration.Listening(); }
};

}  // namespace launcher
