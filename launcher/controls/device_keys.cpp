#include <SDL3/SDL.h>

#include "controllers/device_key.h"
#include "launcher/controls/controls.h"

namespace launcher {
namespace {

std::string SerialOf(SDL_JoystickID joystick) {
  SDL_Gamepad* const gamepad = SDL_OpenGamepad(joystick);
  if (!gamepad) return {};
  const char* const serial = SDL_GetGamepadSerial(gamepad);
  std::string copy = serial ? serial : "";
  SDL_CloseGamepad(gamepad);
  return copy;
}

}  // namespace

const std::string& App::DeviceKey(uint32_t joystick) {
  const auto [entry, is_new] = controls.device_keys.try_emplace(joystick);
  if (is_new) {
    char guid[33] = {};
    SDL_GUIDToString(SDL_GetGamepadGUIDForID(joystick), guid, sizeof(guid));
    entry->second = controllers::DeviceKey(SerialOf(joystick), guid);
  }
  return entry->second;
}

bool App::IsDeviceGamepad(std::string_view device_key) const {
  return LookUpDeviceSubtype(options.gamepad_device_subtypes, device_key) == DeviceKind::kGamepad;
}

bool App::IsDeviceDrumKit(std::string_view device_key) const {
  return LookUpDeviceSubtype(options.gamepad_device_subtypes, device_key) == DeviceKind::kDrumKit;
}

}  // namespace launcher
