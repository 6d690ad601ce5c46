// SDL's controllers, asked for in the same way by both programs. What the launcher sets up for one, the game finds only
// while both see it through the same driver, take it for the same kind and call it by the same key.
#pragma once

#include <cstdint>
#include <string>

namespace controllers {

void ChooseSdlDrivers();       // before SDL looks for controllers
void KeepControllerLibrary();  // once it does

// Puts the frets of the PS3's guitars in their place. Before gamepads are listed: a guitar without a mapping is none.
// Tells of every guitar that it changes: null, or why SDL refused.
void CorrectPs3GuitarMappings(void (*tell)(const char* error));

// By SDL's joystick id.
bool IsPs3Guitar(uint32_t joystick);
int32_t JoystickTypeOf(uint32_t joystick);  // SDL_JoystickType, but for the PS3's guitar, which SDL doesn't know
std::string JoystickGuidText(uint32_t joystick);
std::string DeviceKeyOf(uint32_t joystick);  // a gamepad's, see device_key.h

std::string GamepadTypeText(int32_t gamepad_type);  // as the options name it: "ps4"

}  // namespace controllers
