/*
 * Changes a controller's button layout in memory and writes it as text. The AssignControl
 * functions move a control to a new place in the masks or the song binds; WriteDeviceRemap and
 * WriteSongBinds then compare the result with the base or the defaults and store just the
 * differences. Both writers replace the device's entry through WithDeviceEntry and keep those of
 * other devices.
 */
#include "launcher/controls/gamepad_bindings.h"

#include <bit>

#include "files/texts.h"

namespace launcher {
namespace {

using controllers::ControlBit;

void Append(std::string& list, char separator, std::string_view piece) {
  if (!list.empty()) list += separator;
  list += piece;
}

// The device's entry comes last; without items it has none.
std::string WithDeviceEntry(std::string_view entries, std::string_view device_key, const std::string& items) {
  std::string result;
  files::ForEachPiece(entries, ';', [&](std::string_view entry) {
    if (!controllers::IsDeviceEntry(entry, device_key)) Append(result, ';', entry);
  });
  if (!items.empty()) Append(result, ';', std::string(device_key) + ':' + items);
  return result;
}

// Each round names the lowest set bit and then clears it: 0b1010 gives the names of buttons 1 and
// 3, with '|' between them.
std::string ButtonNames(ButtonMask mask) {
  std::string names;
  for (; mask != 0; mask &= mask - 1) Append(names, '|', controllers::FindButtonName(std::countr_zero(mask)));
  return names;
}

}  // namespace

// The zero check is needed because countr_zero would return the mask's width for it.
int32_t PrimaryButton(ButtonMask mask) { return mask == 0 ? -1 : std::countr_zero(mask); }

std::string WriteDeviceRemap(std::string_view device_remap, std::string_view device_key, const GamepadRemap& masks,
                             const GamepadRemap& base) {
  std::string items;
  for (int32_t slot = 0; slot < kRemapSlots; ++slot) {
    if (masks[slot] != base[slot])
      Append(items, ',', std::string(controllers::kRemapSlotNames[slot]) + '=' + ButtonNames(masks[slot]));
  }
  return WithDeviceEntry(device_remap, device_key, items);
}

std::string WriteSongBinds(std::string_view song_binds, std::string_view device_key, const SongBinds& binds) {
  std::string items;
  for (int32_t action = 0; action < kSongActions; ++action) {
    // An action at its defaults is left out. One whose bindings have all been emptied is still
    // written, as its name and '=', which keeps it apart from the defaults.
    if (binds[action] == kSongBindDefaults[action]) continue;
    std::string controls;
    for (const std::string& name : binds[action]) {
      if (!name.empty()) Append(controls, '|', name);
    }
    Append(items, ',', std::string(controllers::kSongActionNames[action]) + '=' + controls);
  }
  return WithDeviceEntry(song_binds, device_key, items);
}

// Swaps by button. If slot 0 has button 0 and slot 1 has button 1, giving control 1 to slot 0
// leaves button 0 on slot 1.
bool AssignControl(GamepadRemap& masks, int32_t slot, int32_t control, const GamepadRemap& usual) {
  const ButtonMask mask = ControlBit(control);
  if (masks[slot] == mask) return false;
  const int32_t old = PrimaryButton(masks[slot]);
  // Without an old button, or when the slot's lowest button is the control itself, there is
  // nothing to swap and the control is just taken from the other slots.
  const ButtonMask replacement = old < 0 || old == control ? 0 : ControlBit(old);
  for (ButtonMask& other : masks) {
    // This may change the chosen slot too, so its own mask is set after the loop.
    if (other & mask) other = (other & ~mask) | replacement;
  }
  masks[slot] = mask;

  const auto has_usual_button = [&](int32_t i) { return PrimaryButton(masks[i]) == PrimaryButton(usual[i]); };
  ButtonMask moved = 0;  // to slots that usually have other buttons
  // Collected in a loop of its own, before any companion is restored, so that the result doesn't
  // depend on the order of the slots.
  for (int32_t i = 0; i < kRemapSlots; ++i) {
    if (!has_usual_button(i)) moved |= masks[i] & ~usual[i];
  }
  for (int32_t i = 0; i < kRemapSlots; ++i) {
    if (has_usual_button(i)) masks[i] = usual[i] & ~moved;
  }
  return true;
}

// Nothing is swapped here. Bindings are compared by mask, so different names for overlapping
// controls clear each other as well. `control_name` must not point into `binds`, because the
// strings are cleared before it is copied.
bool AssignControl(SongBinds& binds, int32_t action, int32_t binding, std::string_view control_name) {
  if (binds[action][binding] == control_name) return false;
  const ButtonMask mask = ControlMask(control_name);
  for (auto& pair : binds) {
    for (std::string& other : pair) {
      if (ControlMask(other) & mask) other.clear();
    }
  }
  binds[action][binding] = control_name;
  return true;
}

}  // namespace launcher
