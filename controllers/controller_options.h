// What the player has set for controllers, as the options hold it: texts with entries for single controllers. The
// launcher writes them and the game does as they say.
//
//   gamepad_remap          *:guide=guide|touchpad;ps4:a=east,b=south    for every controller, or a type of them
//   gamepad_device_remap   KEY:a=east,b=south|paddle2;...
//   gamepad_song_binds     KEY:green=lb,star=back|dpad;...
//   the other lists        KEY=VALUE,KEY=VALUE
//
// KEY names one controller: its device key. Letter case matters neither in keys nor in names; what isn't known is
// passed over, and later entries win.
#pragma once

#include <array>
#include <cstdint>
#include <optional>
#include <string>
#include <string_view>

namespace controllers {

// A set of a controller's controls. Bits 0 to 25 are SDL's gamepad buttons.
using ButtonMask = uint64_t;
inline constexpr int kLeftTriggerControl = 32;
inline constexpr int kRightTriggerControl = 33;
inline constexpr int kLeftStickControl = 34;   // in songs only
inline constexpr int kRightStickControl = 35;  // in songs only
constexpr ButtonMask ControlBit(int control) { return ButtonMask{1} << control; }

std::string_view FindButtonName(int control);           // "lb"; empty for none, and for the sticks
ButtonMask ControlMask(std::string_view control_name);  // also "lstick", "rstick" and "dpad"; 0 for none

// The buttons of the console's controller, and the player's controls that press them.
enum RemapSlot {
  kSlotA,
  kSlotB,
  kSlotX,
  kSlotY,
  kSlotLb,
  kSlotRb,
  kSlotLt,
  kSlotRt,
  kSlotLs,
  kSlotRs,
  kSlotStart,
  kSlotBack,
  kSlotGuide,
  kRemapSlots
};
using GamepadRemap = std::array<ButtonMask, kRemapSlots>;
extern const std::array<std::string_view, kRemapSlots> kRemapSlotNames;

GamepadRemap ReadBaseRemap(std::string_view remap, std::string_view type, bool with_type_entries);
GamepadRemap ReadGamepadRemap(std::string_view remap, std::string_view device_remap, std::string_view type,
                              std::string_view device_key);

// What a controller that plays guitar in a controller's way does in a song: up to two controls for each action, by
// name.
enum SongAction { kGreen, kRed, kYellow, kBlue, kOrange, kOpenNote, kStar, kWhammy, kSongActions };
using SongBinds = std::array<std::array<std::string, 2>, kSongActions>;
extern const std::array<std::string_view, kSongActions> kSongActionNames;
extern const SongBinds kSongBindDefaults;

SongBinds ReadSongBinds(std::string_view song_binds, std::string_view device_key);

bool IsDeviceEntry(std::string_view entry, std::string_view device_key);  // of "KEY:..."

// An analogue input, and its values at rest and pushed all the way.
enum class AnalogueInput { kLx, kLy, kRx, kRy, kLt, kRt, kAx, kAy, kAz, kGip };
inline constexpr std::array<std::string_view, 10> kAnalogueInputNames = {"lx", "ly", "rx", "ry", "lt",
                                                                         "rt", "ax", "ay", "az", "gip"};
struct AnalogueRange {
  AnalogueInput input;
  int32_t rest;
  int32_t full;
  float Fraction(int32_t value) const;  // 0 at rest, 1 pushed all the way
};
std::optional<AnalogueRange> ReadCalibration(std::string_view calibrations, std::string_view device_key);

// The value of a device in a list "KEY=VALUE,KEY=VALUE"; the last one counts. "" without one.
std::string_view FindDeviceValue(std::string_view list, std::string_view device_key);
// How a controller plays guitar: in a controller's way ("zn3"), or like the console's guitar ("guitar").
bool IsZn3Layout(std::string_view layout);
bool DevicePlaysZn3Layout(std::string_view device_layouts, std::string_view device_key, bool default_value);

// What a controller plays, as the console numbers its kinds: 8 a drum kit, 1 a plain gamepad; 0 when the player has
// chosen neither.
uint8_t ReadSubtype(std::string_view device_subtypes, std::string_view device_key);

}  // namespace controllers
