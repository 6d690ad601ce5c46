#include "controllers/sdl_controllers.h"

#include <windows.h>

#include <SDL3/SDL.h>

#include "controllers/device_key.h"
#include "controllers/ps3_guitar.h"

namespace controllers {
namespace {

std::string SerialOf(SDL_JoystickID joystick) {
  SDL_Gamepad* const gamepad = SDL_OpenGamepad(joystick);
  if (!gamepad) return {};
  const char* const serial = SDL_GetGamepadSerial(gamepad);
  std::string copy = serial ? serial : "";
  SDL_CloseGamepad(gamepad);
  return copy;
}

std::optional<std::string> CorrectedMapping(SDL_JoystickID joystick) {
  char* const mapping = SDL_GetGamepadMappingForID(joystick);
  const auto corrected = CorrectPs3GuitarMapping(mapping ? mapping : "", JoystickGuidText(joystick));
  SDL_free(mapping);
  return corrected;
}

}  // namespace

// With its raw input driver, which is on unless it is told otherwise, SDL leaves XInput alone. Only XInput tells that
// an Xbox 360 controller is a guitar or a drum kit.
void ChooseSdlDrivers() { SDL_SetHint(SDL_HINT_JOYSTICK_RAWINPUT, "0"); }

// SDL lets go of XInput's library when the program ends, and when the launcher hands the controllers to the game.
// Wine's has a thread that may still be in there then, and the program would crash.
void KeepControllerLibrary() {
  HMODULE library = nullptr;
  GetModuleHandleExW(GET_MODULE_HANDLE_EX_FLAG_PIN, L"XInput1_4.dll", &library);
}

void CorrectPs3GuitarMappings(void (*tell)(const char* error)) {
  int count = 0;
  SDL_JoystickID* const joysticks = SDL_GetJoysticks(&count);
  for (int i = 0; i < count; ++i) {
    if (!IsPs3Guitar(joysticks[i])) continue;
    if (const auto corrected = CorrectedMapping(joysticks[i]))
      tell(SDL_SetGamepadMapping(joysticks[i], corrected->c_str()) ? nullptr : SDL_GetError());
  }
  SDL_free(joysticks);
}

bool IsPs3Guitar(uint32_t joystick) {
  return IsPs3Guitar(SDL_GetJoystickVendorForID(joystick), SDL_GetJoystickProductForID(joystick));
}

int32_t JoystickTypeOf(uint32_t joystick) {
  return IsPs3Guitar(joystick) ? SDL_JOYSTICK_TYPE_GUITAR : SDL_GetJoystickTypeForID(joystick);
}

std::string JoystickGuidText(uint32_t joystick) {
  char text[33] = {};
  SDL_GUIDToString(SDL_GetJoystickGUIDForID(joystick), text, sizeof text);
  return text;
}

std::string DeviceKeyOf(uint32_t joystick) { return DeviceKey(SerialOf(joystick), JoystickGuidText(joystick)); }

std::string GamepadTypeText(int32_t gamepad_type) {
  const char* const text = SDL_GetGamepadStringForType(static_cast<SDL_GamepadType>(gamepad_type));
  return text && *text ? text : "standard";
}

}  // namespace controllers
