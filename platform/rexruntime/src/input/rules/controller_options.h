// What the player has set for controllers: which buttons press what, where a whammy bar rests, who plays which
// instrument. The options are texts; entries that say nothing known are passed over. Plain C++.
//
// A controller is named by its device key: its serial number, else its GUID in hexadecimal digits. Letter case does not
// matter in it.
#pragma once

#include <array>
#include <cstdint>
#include <optional>
#include <string>
#include <string_view>

namespace rex::input {

// Controls of a controller as bits: SDL's button numbers, then the triggers and the sticks.
using ControlMask = uint64_t;
inline constexpr int kLeftTriggerControl = 32;
inline constexpr int kRightTriggerControl = 33;
inline constexpr int kLeftStickControl = 34;
inline constexpr int kRightStickControl = 35;
constexpr ControlMask ControlBit(int control) { return ControlMask{1} << control; }

// The console controller's buttons that a controller's buttons are assigned to.
enum PadSlot {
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
  kPadSlots
};
using PadRemap = std::array<ControlMask, kPadSlots>;

// `remap` holds entries for all controllers ("*") and for types ("ps4"), `device_remap` for single ones; each wins over
// the ones before.
PadRemap ReadRemap(std::string_view remap, std::string_view device_remap, std::string_view type,
                   std::string_view device);

// What a controller that plays guitar like a controller does in a song.
enum SongAction { kGreen, kRed, kYellow, kBlue, kOrange, kOpenNote, kStar, kWhammy, kSongActions };
using SongBinds = std::array<ControlMask, kSongActions>;
SongBinds ReadSongBinds(std::string_view song_binds, std::string_view device);

// An analogue input and its values at rest and pushed all the way.
enum class AnalogueInput { kLx, kLy, kRx, kRy, kLt, kRt, kAx, kAy, kAz, kGip };
struct Calibration {
  AnalogueInput input;
  int32_t rest;
  int32_t full;
  float Fraction(int32_t value) const;  // 0 at rest, 1 pushed all the way
};
std::optional<Calibration> ReadCalibration(std::string_view calibrations, std::string_view device);

// The value of a device in a list "KEY=VALUE,KEY=VALUE"; the last one counts. "" without one.
std::string_view FindDeviceValue(std::string_view list, std::string_view device);
bool ReadZn3Layout(std::string_view device_layouts, std::string_view device, std::string_view usual_layout);
// 8 drum kit, 1 gamepad; 0 when the device has no entry, or any other.
uint8_t ReadSubtype(std::string_view device_subtypes, std::string_view device);

}  // namespace rex::input
