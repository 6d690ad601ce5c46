// Keys as the options write them, and as the player reads them. One alternative of a control is "Semicolon",
// "Shift+Up", "LMB" or "RCtrl"; its list is "Semicolon,Shift+Up". The names of the keys are those of
// controllers/key_names.h.
#pragma once

#include <cstdint>
#include <string>
#include <string_view>
#include <vector>

#include "launcher/controls/button_caption.h"
#include "launcher/texts/binding_labels.h"
#include "launcher/texts/texts.h"

namespace launcher {

struct App;

enum KeyModifier : uint8_t { kShiftKey = 1, kCtrlKey = 2, kAltKey = 4 };

// A modifier that presses a control by itself.
struct ModifierKey {
  std::string_view name;
  KeyModifier modifier;
  int32_t side;  // -1 left, 0 either, 1 right
};
const ModifierKey* FindModifierKey(std::string_view name);

struct StrippedKey {
  std::string_view key;
  uint8_t modifiers = 0;
};
StrippedKey StripModifiers(std::string_view key);

std::vector<std::string> SplitKeyList(std::string_view keys);   // empty entries stay in their place
std::string JoinKeyList(const std::vector<std::string>& keys);  // without the empty ones

// As the keys of the current keyboard layout are labelled. What names no key is shown as it is written.
ButtonCaption KeyLabel(std::string_view key, const Strings& strings);
const char* ModifierLabel(KeyModifier modifier, const Strings& strings);

// What the keyboard's controls are called on the instrument that it plays. Empty while it sings: then they go by their
// ordinary names.
const std::vector<BindingGroup>& KeyboardGroups(const App& app);

}  // namespace launcher
