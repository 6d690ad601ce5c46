// What a controller's buttons do, as the options keep it: which buttons press each control of the console's pad, by
// controller type and by controller, and which play each action of a song.
#pragma once

#include <array>
#include <cstdint>
#include <string>
#include <string_view>

namespace launcher {

inline constexpr int32_t kRemapSlots = 13;
inline constexpr int32_t kSongActions = 8;

using ButtonMask = uint64_t;  // SDL's gamepad buttons, 32 the left trigger, 33 the right one
using GamepadRemap = std::array<ButtonMask, kRemapSlots>;  // a b x y lb rb lt rt ls rs start back guide
using SongBinds =
    std::array<std::array<std::string, 2>, kSongActions>;  // green red yellow blue orange open star whammy

extern const SongBinds kSongBindDefaults;

// What every controller of a type starts from: "*" entries, and the type's own when they are asked for.
GamepadRemap ReadBaseRemap(std::string_view gamepad_remap, std::string_view type, bool with_type_entries);

// Both return the list with the controller's entry replaced, or without one where it only repeats the base.
std::string WriteDeviceRemap(std::string_view gamepad_device_remap, std::string_view device_key,
                             const GamepadRemap& remap, const GamepadRemap& base);
std::string WriteSongBinds(std::string_view gamepad_song_binds, std::string_view device_key, const SongBinds& binds);

// Whether a controller plays like a controller and not like a guitar: its own entry, else the default.
bool DevicePlaysZn3Layout(std::string_view gamepad_device_guitar_layout, std::string_view device_key,
                          bool default_value);

}  // namespace launcher
