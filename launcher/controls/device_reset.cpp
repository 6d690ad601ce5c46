/*
 * Puts the options of the device on show back to their defaults and saves them. ResetDevice first
 * cancels a running assignment, so that none can write into the fresh settings, then hands the
 * options to the helper for that kind of device.
 */
#include "launcher/controls/controllers.h"
#include "launcher/controls/devices.h"
#include "launcher/controls/gamepad_bindings.h"

namespace launcher {
namespace {

void ResetMicrophone(Options& options) {
  options.usb_microphone = {};
  options.usb_microphone_channel = {};
  options.usb_microphone_gain = {};
}

void ResetKeyboard(Options& options) {
  // The keyboard keeps its instrument as well: what it plays decides which set of default keys it
  // gets.
  if (options.KeyboardIsDrumKit())
    options.ApplyDrumKeys();
  else if (options.KeyboardIsGamepad())
    options.ApplyKeyboardPreset(0);
  else
    options.ResetKeyBindings();
}

// It keeps its instrument. What is set for controllers of its type alone goes too, so it gets entries against that.
void ResetController(Options& options, const std::string& key, int32_t pad_type) {
  const std::string type = GamepadTypeText(pad_type);
  const auto forget = [&](std::string& list) { list = SetDeviceString(list, key, ""); };
  forget(options.gamepad_whammy_calibration);
  forget(options.gamepad_tilt_calibration);
  forget(options.gamepad_device_guitar_layout);
  // The masks to store are the base remap read without the type's own part, and they are compared
  // with the base that includes it. Where the two differ, the device needs an entry.
  options.gamepad_device_remap =
      WriteDeviceRemap(options.gamepad_device_remap, key, ReadBaseRemap(options.gamepad_remap, type, false),
                       ReadBaseRemap(options.gamepad_remap, type, true));
  options.gamepad_song_binds = WriteSongBinds(options.gamepad_song_binds, key, kSongBindDefaults);
}

}  // namespace

void ResetDevice(App& app, const ShownDevice& shown) {
  app.CancelCapture();
  if (shown.device == Device::kMicrophone)
    ResetMicrophone(app.options);
  else if (shown.device == Device::kKeyboard)
    ResetKeyboard(app.options);
  else
    ResetController(app.options, app.DeviceKey(shown.controller.id), shown.controller.pad_type);
  app.SaveOptions();
}

}  // namespace launcher
