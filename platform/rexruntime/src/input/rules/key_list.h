// Which keys press a control: "Semicolon,Space", "Shift+Up", "LMB", "RCtrl". Plain C++.
//
// A key with modifiers presses its control only while they are held, and the same key without them only while no
// such combination is. A modifier key that presses a control of its own is no modifier any more; the one on the other
// side is.
#pragma once

#include <bitset>
#include <string_view>
#include <vector>

#include "controllers/key_names.h"

namespace rex::input {

enum : uint8_t { kShift = 1, kCtrl = 2, kAlt = 4 };

// Mouse buttons follow the scancodes.
inline constexpr int kLeftMouseButton = controllers::kScancodeCount;
inline constexpr int kMiddleMouseButton = controllers::kScancodeCount + 1;
inline constexpr int kRightMouseButton = controllers::kScancodeCount + 2;
using HeldKeys = std::bitset<controllers::kScancodeCount + 3>;

struct KeyChoice {
  int key = 0;
  int other_side = 0;  // of a modifier that either side presses; else the key itself
  uint8_t modifiers = 0;
  bool operator==(const KeyChoice&) const = default;
};

std::vector<KeyChoice> ParseKeyList(std::string_view text);  // without the names that nobody knows

// The controls of one keyboard, each with its alternatives.
class KeyBindings {
 public:
  void Assign(size_t control, std::vector<KeyChoice> choices);
  bool IsPressed(size_t control, const HeldKeys& held) const;
  bool Uses(int key) const;

 private:
  uint8_t HeldModifiers(const HeldKeys& held) const;

  std::vector<std::vector<KeyChoice>> controls_;
};

}  // namespace rex::input
