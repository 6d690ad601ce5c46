/*
 * Parses key lists into KeyChoice records and decides from the held keys which controls are
 * pressed. ParseKeyList yields the alternatives for one control and Assign stores them under its
 * number. IsPressed compares a control's choices with those of all the other controls, so its
 * answer depends on the whole set of bindings.
 */
#include "key_list.h"

#include <algorithm>
#include <optional>

namespace rex::input {
namespace {

struct Modifier {
  std::string_view name;
  uint8_t bit;
  int left;
  int right;
};

constexpr Modifier kModifiers[] = {
    {"Shift", kShift, 225, 229}, {"Ctrl", kCtrl, 224, 228}, {"Control", kCtrl, 224, 228}, {"Alt", kAlt, 226, 230}};

const Modifier* FindModifier(std::string_view name) {
  const auto found = std::ranges::find(kModifiers, name, &Modifier::name);
  return found == std::end(kModifiers) ? nullptr : found;
}

// "Shift+Ctrl+Up" collects modifiers 1 | 2 = 3 and leaves "Up" as the key. One unknown part before
// a plus rejects the whole text, and spaces around the plus are not trimmed.
std::optional<KeyChoice> ParseKey(std::string_view text) {
  KeyChoice choice;
  for (size_t plus = text.find('+'); plus != std::string_view::npos; plus = text.find('+')) {
    const Modifier* modifier = FindModifier(text.substr(0, plus));
    if (!modifier) return std::nullopt;
    choice.modifiers |= modifier->bit;
    text.remove_prefix(plus + 1);
  }
  // A modifier in the last place is the key itself, and either side may press it.
  if (const Modifier* modifier = FindModifier(text)) {
    choice.key = modifier->left;
    choice.other_side = modifier->right;
    return choice;
  }
  std::optional<int> key = text == "LMB"   ? kLeftMouseButton
                           : text == "MMB" ? kMiddleMouseButton
                           : text == "RMB" ? kRightMouseButton
                                           : controllers::FindScancode(text);
  if (!key) return std::nullopt;
  choice.key = choice.other_side = *key;
  return choice;
}

bool IsHeld(const KeyChoice& choice, const HeldKeys& held) { return held[choice.key] || held[choice.other_side]; }

}  // namespace

std::vector<KeyChoice> ParseKeyList(std::string_view text) {
  std::vector<KeyChoice> choices;
  while (!text.empty()) {
    const size_t comma = std::min(text.find(','), text.size());
    std::string_view name = text.substr(0, comma);
    text.remove_prefix(std::min(comma + 1, text.size()));
    const size_t first = name.find_first_not_of(' ');
    if (first == std::string_view::npos) continue;
    name = name.substr(first, name.find_last_not_of(' ') - first + 1);
    if (const std::optional<KeyChoice> choice = ParseKey(name)) choices.push_back(*choice);
  }
  return choices;
}

void KeyBindings::Assign(size_t control, std::vector<KeyChoice> choices) {
  // Numbers skipped over get empty lists, which are never pressed.
  if (controls_.size() <= control) controls_.resize(control + 1);
  controls_[control] = std::move(choices);
}

bool KeyBindings::Uses(int key) const {
  return std::ranges::any_of(controls_, [&](const std::vector<KeyChoice>& choices) {
    return std::ranges::any_of(choices, [&](const KeyChoice& c) { return c.key == key || c.other_side == key; });
  });
}

uint8_t KeyBindings::HeldModifiers(const HeldKeys& held) const {
  uint8_t bits = 0;
  for (const Modifier& modifier : kModifiers) {
    for (const int key : {modifier.left, modifier.right}) {
      // Checked for each side: with only 228 bound to a control, holding 228 gives no kCtrl, but
      // holding 224 does.
      if (held[key] && !Uses(key)) bits |= modifier.bit;
    }
  }
  return bits;
}

// With "Up" on one control and "Shift+Up" on another, holding both keys makes strongest(Up) 1, so
// only the second is pressed. Without Shift the second is ruled out, strongest is 0, and the first
// is pressed. If only "Up" is bound, Shift does not get in its way.
bool KeyBindings::IsPressed(size_t control, const HeldKeys& held) const {
  if (control >= controls_.size() || held.none()) return false;
  const uint8_t modifiers = HeldModifiers(held);
  // The combinations of this key that are held now; the one with the most modifiers counts.
  const auto strongest = [&](int key) {
    int most = 0;
    for (const std::vector<KeyChoice>& choices : controls_) {
      for (const KeyChoice& choice : choices) {
        // No bit may be left over once the held modifiers are masked out, so every modifier of the
        // choice is held.
        if (choice.key == key && (choice.modifiers & ~modifiers) == 0) {
          most = std::max(most, __builtin_popcount(choice.modifiers));
        }
      }
    }
    return most;
  };
  return std::ranges::any_of(controls_[control], [&](const KeyChoice& choice) {
    return IsHeld(choice, held) && (choice.modifiers & ~modifiers) == 0 &&
           __builtin_popcount(choice.modifiers) == strongest(choice.key);
  });
}

}  // namespace rex::input
