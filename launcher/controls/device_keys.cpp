/*
 * Gives a controller the key under which its settings are kept, and tells from that key whether
 * the player has set the device to sing or to drum.
 */
#include "controllers/sdl_controllers.h"
#include "launcher/controls/controls.h"

namespace launcher {

// Worked out once for each id and then remembered; the reference stays good while other
// controllers are added.
const std::string& App::DeviceKey(uint32_t joystick) {
  const auto [entry, is_new] = controls.device_keys.try_emplace(joystick);
  if (is_new) entry->second = controllers::DeviceKeyOf(joystick);
  return entry->second;
}

bool App::IsDeviceGamepad(std::string_view device_key) const {
  return LookUpDeviceSubtype(options.gamepad_device_subtypes, device_key) == DeviceKind::kGamepad;
}

bool App::IsDeviceDrumKit(std::string_view device_key) const {
  return LookUpDeviceSubtype(options.gamepad_device_subtypes, device_key) == DeviceKind::kDrumKit;
}

}  // namespace launcher
