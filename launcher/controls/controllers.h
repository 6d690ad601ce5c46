// The controllers that the launcher is driven with and sets up: every one that is connected is open, and one of them
// moves the focus. While the game runs they are all the game's.
#pragma once

#include <cstdint>
#include <optional>
#include <span>
#include <string>
#include <vector>

#include "controllers/sdl_controllers.h"

namespace launcher {

// ---- Which there are: gamepad_list.cpp ----

// SDL's gamepads without the twins; freed with SDL_free. Null when SDL doesn't look for any.
uint32_t* ListGamepads(int32_t& count);

// A pad that is seen twice, through GameInput and through another driver: GameInput's view of it is its twin.
std::vector<uint32_t> FindGameInputTwins(std::span<const uint32_t> gamepads);
bool IsGameInputTwin(uint32_t joystick);

// The letter by which SDL tells its drivers apart, 'g' for GameInput's. A test may put another answer in its place.
extern uint8_t (*JoystickDriver)(uint32_t joystick);

// ---- Setting them up: controller_setup.cpp ----

void ApplyControllerSetup();  // at the start, and whenever one may have come or gone
void CloseControllers();
std::string DescribeControllers();  // one line for the log

void UseGamepadForNavigation(uint32_t joystick);
bool IsNavigationGamepad(uint32_t joystick);

using controllers::GamepadTypeText, controllers::IsPs3Guitar, controllers::JoystickGuidText,
    controllers::JoystickTypeOf, controllers::KeepControllerLibrary;
bool IsXboxOneInstrument(uint32_t joystick);              // a guitar that comes through GameInput
std::optional<uint8_t> GameInputTilt(uint32_t joystick);  // of such a guitar's neck
void StopGameInputReaders();                              // lets go of GameInput's devices

}  // namespace launcher
