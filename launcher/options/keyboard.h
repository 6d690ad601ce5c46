// The keyboard as player 1's controller: its 24 controls, each with a list of keys such as "Semicolon,Shift+Up", the
// ready-made layouts, and the text that tells what each device plays.
#pragma once

#include <array>
#include <cstdint>
#include <string>
#include <string_view>

namespace launcher {

inline constexpr int32_t kKeybindCount = 24;
using KeyLists = std::array<std::string, kKeybindCount>;

struct KeybindSlot {
  const char* name;  // its options key, "keybind_a"
  const char* keys;
};
extern const std::array<KeybindSlot, kKeybindCount> kKeybindSlots;

struct KeyboardPreset {
  const char* name;
  std::array<const char*, kKeybindCount> keys;
};
extern const std::array<KeyboardPreset, 5> kKeyboardPresets;

const char* DefaultKeyBinding(int32_t slot);
const char* DrumKeyBinding(int32_t slot);

// What a device plays, from a comma list of device=subtype entries; the keyboard's device key is "keyboard".
enum class DeviceKind : int32_t { kGuitar = 0, kDrumKit = 1, kGamepad = 2 };
DeviceKind LookUpDeviceSubtype(std::string_view devices, std::string_view device_key);
// The list with the device's entry replaced; kGuitar removes it. `variant`: the drum kit's second layout.
std::string SetDeviceEntry(std::string_view devices, std::string_view device_key, DeviceKind kind,
                           bool variant = false);

}  // namespace launcher
