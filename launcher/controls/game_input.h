// Microsoft's GameInput, through which SDL reads the guitars and drum kits of the Xbox One. SDL does so only when it is
// told to; the tilt of their necks it doesn't read at all. A PC may lack GameInput: its installer lies beside the
// launcher.
//
// The SDL that the launcher is built with today has no driver for GameInput: none of its gamepads is one of GameInput's
// devices, so that no tilt is read. What tells SDL of the instruments and looks for their devices waits for one that
// has.
#pragma once

#include <gameinput/gameinput.h>
#include <wrl/client.h>

#include <cstdint>
#include <optional>
#include <string>

namespace launcher {

enum class GameInput : int32_t { kUntried = 0, kUsable = 1, kMissing = 2, kInstalling = 3 };

GameInput GameInputState();
void StartGameInput();         // loads it, the first time; the log tells what came of it
void RestartGameInput();       // loads it anew, after its installer
bool GameInputStillMissing();  // after its installer as well

// Tells SDL whether instruments that need it are connected; before SDL's gamepad subsystem starts.
void UpdateGameInputRawHint();
int32_t CountGameInputInstruments(std::string& list);  // the list is for the log

using GameInputDevice = Microsoft::WRL::ComPtr<gameinput::IDevice>;
GameInputDevice FindGameInputDevice(const char* gamepad_path);  // SDL's path of the gamepad; null when it is none
std::optional<uint8_t> ReadGameInputTilt(gameinput::IDevice* device);  // of an Xbox One guitar

bool HasGameInputInstaller();
bool InstallGameInput();        // starts the installer: Windows asks the player for permission
bool PollGameInputInstaller();  // true once, when it has ended

}  // namespace launcher
