// How the Controls page changes what a controller's buttons do. The texts that it writes are read, by the launcher and
// by the game, through controllers/controller_options.h. A controller that has everything in its usual place has no
// entry.
#pragma once

#include <string>
#include <string_view>

#include "controllers/controller_options.h"

namespace launcher {

using controllers::ButtonMask, controllers::GamepadRemap, controllers::SongBinds;
using controllers::ControlMask, controllers::ReadBaseRemap, controllers::ReadGamepadRemap, controllers::ReadSongBinds;
using controllers::DevicePlaysZn3Layout, controllers::kRemapSlots, controllers::kSongActions,
    controllers::kSongBindDefaults;

int32_t PrimaryButton(ButtonMask mask);  // its lowest button or trigger, -1 for none

// The new `device_remap` and `song_binds`. `base` is what the controller has without an entry of its own.
std::string WriteDeviceRemap(std::string_view device_remap, std::string_view device_key, const GamepadRemap& masks,
                             const GamepadRemap& base);
std::string WriteSongBinds(std::string_view song_binds, std::string_view device_key, const SongBinds& binds);

// From now on the control alone presses the slot, and whatever it pressed gets the slot's old button. Slots that have
// their usual button get its companions back (paddles, touchpad), but for those that press something else now. False
// when nothing changes.
bool AssignControl(GamepadRemap& masks, int32_t slot, int32_t control, const GamepadRemap& usual);
// Every other binding that has the control is emptied. False when nothing changes.
bool AssignControl(SongBinds& binds, int32_t action, int32_t binding, std::string_view control_name);

}  // namespace launcher
