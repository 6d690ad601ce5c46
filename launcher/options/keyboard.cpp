/*
 * Holds the keyboard's key lists for each way of playing, and edits the text that says what each
 * device plays. The plain table names the slots and gives each its keys; the guitar table lays its
 * own lists over it by name, and the drum table lays its lists over that result. A slot therefore
 * falls from drums to guitar to plain until a table has an entry for it. Presets go by position
 * instead.
 */
#include "launcher/options/keyboard.h"

#include <algorithm>
#include <charconv>
#include <iterator>

#include "controllers/controller_options.h"
#include "controllers/device_key.h"
#include "launcher/options/words.h"

namespace launcher {
namespace {

// Rows are found by name, so their order is free. An empty list is an entry too and takes the
// plain keys away: keybind_rstick_up loses "Up" here, which keybind_dpad_up takes over.
constexpr KeybindSlot kGuitarKeys[] = {
    {"keybind_a", "D"},
    {"keybind_b", "F"},
    {"keybind_y", "J"},
    {"keybind_x", "K"},
    {"keybind_left_shoulder", "L"},
    {"keybind_dpad_up", "Up"},
    {"keybind_dpad_down", "Down"},
    {"keybind_back", "Space,Backspace"},
    {"keybind_start", "Return,X"},
    {"keybind_rstick_right", "Right"},
    {"keybind_rstick_up", ""},
    {"keybind_rstick_down", ""},
    {"keybind_rstick_left", ""},
    {"keybind_rstick_press", ""},
    {"keybind_lstick_up", ""},
    {"keybind_lstick_down", ""},
    {"keybind_lstick_left", ""},
    {"keybind_lstick_right", ""},
    {"keybind_lstick_press", ""},
};

// Only what differs from the guitar stands here. keybind_start has no row and so keeps the
// guitar's "Return,X", while the empty keybind_rstick_right takes away the guitar's "Right".
constexpr KeybindSlot kDrumKeys[] = {
    {"keybind_b", "D"},
    {"keybind_y", "F"},
    {"keybind_x", "J"},
    {"keybind_right_shoulder", ""},
    {"keybind_a", "K"},
    {"keybind_left_shoulder", "Space"},
    {"keybind_back", "Backspace"},
    {"keybind_rstick_right", ""},
};

// Null means that the table has no row for the slot; an empty text is a row without keys, and
// callers must not mix up the two. The slot isn't checked and must lie from 0 to kKeybindCount -
// 1.
template <size_t count>
const char* Override(const KeybindSlot (&table)[count], int32_t slot) {
  const std::string_view name = kKeybindSlots[slot].name;
  const auto found = std::ranges::find_if(table, [&](const KeybindSlot& entry) { return entry.name == name; });
  return found == std::end(table) ? nullptr : found->keys;
}

}  // namespace

// The position is the slot number that KeyLists and the presets share, so moving a row here means
// moving the same column in every preset.
constinit const std::array<KeybindSlot, kKeybindCount> kKeybindSlots{{
    {"keybind_lstick_up", "W"},
    {"keybind_lstick_down", "S"},
    {"keybind_lstick_left", "A"},
    {"keybind_lstick_right", "D"},
    {"keybind_lstick_press", "F"},
    {"keybind_rstick_up", "Up"},
    {"keybind_rstick_down", "Down"},
    {"keybind_rstick_left", "Left"},
    {"keybind_rstick_right", "Right"},
    {"keybind_rstick_press", "K"},
    {"keybind_a", "Semicolon,Space"},
    {"keybind_b", "Quote,Backspace"},
    {"keybind_x", "L"},
    {"keybind_y", "P"},
    {"keybind_left_shoulder", "1"},
    {"keybind_right_shoulder", "3"},
    {"keybind_left_trigger", "Q,I"},
    {"keybind_right_trigger", "E,O"},
    {"keybind_dpad_up", "Shift+Up"},
    {"keybind_dpad_down", "Shift+Down"},
    {"keybind_dpad_left", "Shift+Left"},
    {"keybind_dpad_right", "Shift+Right"},
    {"keybind_start", "X,Return"},
    {"keybind_back", "Z,Tab"},
}};

// In the order of the slots: left stick and its press, right stick and its press, A, B, X, Y, shoulders, triggers,
// d-pad, Start, Back.
// clang-format off
constinit const std::array<KeyboardPreset, 5> kKeyboardPresets{{
    {"recommended",
     {"W", "S", "A", "D", "2", "", "", "", "", "", "Return", "Backspace", "X", "Z", "Q", "E", "1", "3", "Up,W", "Down,S",
      "Left,A", "Right,D", "Escape", "Tab"}},
    {"menus",
     {"W", "S", "A", "D", "F", "I", "K", "J", "L", "H", "Return", "Escape", "Backspace", "Delete", "PageUp", "PageDown",
      "Home", "End", "Up", "Down", "Left", "Right", "Space", "Tab"}},
    {"pcsx2",
     {"W", "S", "A", "D", "2", "T", "G", "F", "H", "4", "K", "L", "J", "I", "Q", "E", "1", "3", "Up", "Down", "Left",
      "Right", "Return", "Backspace"}},
    {"retro",
     {"I", "K", "J", "L", "H", "Home", "End", "Delete", "PageDown", "PageUp", "Z", "X", "A", "S", "Q", "W", "1", "2",
      "Up", "Down", "Left", "Right", "Return", "Backspace"}},
    {"emulator",
     {"W", "S", "A", "D", "F", "Up", "Down", "Left", "Right", "K", "Semicolon,Space", "Quote,Backspace", "L", "P", "1",
      "3", "Q,I", "E,O", "Shift+Up", "Shift+Down", "Shift+Left", "Shift+Right", "X,Return", "Z,Tab"}},
}};
// clang-format on

const char* DefaultKeyBinding(int32_t slot) {
  const char* keys = Override(kGuitarKeys, slot);
  return keys ? keys : kKeybindSlots[slot].keys;
}

const char* DrumKeyBinding(int32_t slot) {
  const char* keys = Override(kDrumKeys, slot);
  return keys ? keys : DefaultKeyBinding(slot);
}

// The numbers match what SetDeviceEntry writes: 8 for a drum kit, 1 for a gamepad. Any other
// number plays as a guitar.
DeviceKind LookUpDeviceSubtype(std::string_view devices, std::string_view device_key) {
  switch (controllers::ReadSubtype(devices, device_key)) {
    case 8:
      return DeviceKind::kDrumKit;
    case 1:
      return DeviceKind::kGamepad;
    default:
      return DeviceKind::kGuitar;
  }
}

// Drops the device's old entry and appends the new one at the end, so the order can change:
// "keyboard=1,pad=8" with the keyboard as a drum kit in its second layout gives
// "pad=8,keyboard=8:1". The variant counts for drum kits only.
std::string SetDeviceEntry(std::string_view devices, std::string_view device_key, DeviceKind kind, bool variant) {
  std::string result;
  const auto append = [&](std::string_view entry) {
    if (!result.empty()) result += ',';
    result += entry;
  };
  for (const std::string_view entry : SplitAtCommas(devices)) {
    const size_t equals = entry.find('=');  // an entry without one has no say
    if (equals != entry.npos && !controllers::IsSameDevice(Trim(entry.substr(0, equals)), device_key))
      append(Trim(entry));
  }
  if (kind == DeviceKind::kDrumKit) append(std::string(device_key) + (variant ? "=8:1" : "=8"));
  if (kind == DeviceKind::kGamepad) append(std::string(device_key) + "=1");
  return result;
}

}  // namespace launcher
