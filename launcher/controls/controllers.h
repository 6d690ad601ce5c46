// The controllers that the launcher is driven with and sets up: every one that is connected is open, and one of them
// moves the focus. Xbox One instruments come through Microsoft's GameInput, which a PC may lack.
#pragma once

#include <cstdint>
#include <string>

namespace launcher {

enum class GameInput : int32_t { kUntried = 0, kUsable = 1, kMissing = 2, kInstalling = 3 };

void ApplyControllerSetup();
void CloseControllers();
std::string DescribeControllers();  // one line for the log
void UseGamepadForNavigation(uint32_t joystick);
bool IsNavigationGamepad(uint32_t joystick);

// SDL's gamepads without the second views of one device; freed with SDL_free. Null when there are none.
uint32_t* ListGamepads(int32_t& count);
bool IsGameInputTwin(uint32_t joystick);

// True once, when GameInput's installer has ended.
bool PollGameInputInstaller(bool& success);
void RestartGameInput();
void UpdateGameInputRawHint();  // before the gamepad subsystem starts
GameInput GameInputState();
bool GameInputStillMissing();  // after its installer has run
bool HasGameInputInstaller();  // beside the launcher
bool InstallGameInput();

}  // namespace launcher
