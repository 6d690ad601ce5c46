// Controllers and input: what the Controls page keeps, and the controllers that the whole launcher is driven with.
#pragma once

#include <chrono>
#include <cstdint>
#include <string>

struct SDL_AudioStream;

namespace launcher {

struct App;

// Of the whammy bar or the tilt: the player holds it, lets it go, and it is done.
enum class CalibrationStep : int32_t { kIdle = 0, kHold = 1, kRelease = 2, kDone = 3, kFailed = 4 };

struct ControlsState {
  int32_t key_slot = -1;     // the keyboard control whose key is being assigned
  int32_t remap_slot = -1;   // the controller button being assigned
  int32_t song_action = -1;  // the song action or stick being assigned
  CalibrationStep calibration = CalibrationStep::kIdle;
  bool wait_for_release = false;  // the press that ended an assignment must not act on the page as well
  bool focus_pending = false;
  bool row_changes_value = false;  // the focused row, for the footer
  std::chrono::steady_clock::time_point notice_until{};
  SDL_AudioStream* microphone = nullptr;  // of the level meter, null when closed
  int32_t microphone_frame = 0;           // Dear ImGui's frame that last drew the meter

  bool Assigning() const { return key_slot >= 0 || remap_slot >= 0 || song_action >= 0; }
  // Input belongs to the assignment or calibration, not to the pages.
  bool Capturing() const {
    return Assigning() || calibration == CalibrationStep::kHold || calibration == CalibrationStep::kRelease;
  }
};

enum class GameInput : int32_t { kUntried = 0, kUsable = 1, kMissing = 2, kInstalling = 3 };

void ApplyControllerSetup();
void CloseControllers();
std::string DescribeControllers();  // one line for the log
// True once, when GameInput's installer has ended.
bool PollGameInputInstaller(bool& success);
void RestartGameInput();
void UpdateGameInputRawHint();  // before the gamepad subsystem starts
GameInput GameInputState();
bool IsGameInputTwin(uint32_t joystick);  // a second view of a device that SDL lists already
// SDL's gamepads without the twins; freed with SDL_free. Null when there are none.
uint32_t* ListGamepads(int32_t& count);
void UseGamepadForNavigation(uint32_t joystick);
bool IsNavigationGamepad(uint32_t joystick);

}  // namespace launcher
