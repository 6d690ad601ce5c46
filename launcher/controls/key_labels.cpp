/*
 * Splits the stored key lists into names and turns the names into captions for the player. A list
 * has commas between its alternatives, and each of these may begin with modifiers such as
 * "Shift+". TakeModifier cuts off the modifiers for both StripModifiers and KeyLabel; the rest is
 * looked up in the tables here, and what they lack gets its name from the keyboard's layout.
 */
#include "launcher/controls/key_labels.h"

#include <SDL3/SDL.h>

#include <algorithm>
#include <iterator>

#include "controllers/key_names.h"
#include "launcher/app.h"
#include "launcher/texts/fill.h"

namespace launcher {
namespace {

// The last value is the side: -1 left, 1 right, 0 either. Those with 0 can stand in front of
// another key; the others are keys of their own.
constexpr ModifierKey kModifierKeys[] = {
    {"LShift", kShiftKey, -1}, {"RShift", kShiftKey, 1}, {"Shift", kShiftKey, 0},  {"LCtrl", kCtrlKey, -1},
    {"RCtrl", kCtrlKey, 1},    {"Ctrl", kCtrlKey, 0},    {"Control", kCtrlKey, 0}, {"LAlt", kAltKey, -1},
    {"RAlt", kAltKey, 1},      {"Alt", kAltKey, 0},
};

struct TranslatedKey {
  std::string_view name;
  text::Id label;
};

constexpr TranslatedKey kTranslatedKeys[] = {
    {"Space", text::kKeyNameSpace},
    {"Return", text::kKeyNameEnter},
    {"Backspace", text::kKeyNameBackspace},
    {"Delete", text::kKeyNameDelete},
    {"Insert", text::kKeyNameInsert},
    {"Home", text::kKeyNameHome},
    {"End", text::kKeyNameEnd},
    {"PageUp", text::kKeyNamePageUp},
    {"PageDown", text::kKeyNamePageDown},
    {"CapsLock", text::kKeyNameCapsLock},
    {"NumLock", text::kKeyNameNumLock},
    {"ScrollLock", text::kKeyNameScrollLock},
    {"PrintScreen", text::kKeyNamePrintScreen},
    {"Pause", text::kKeyNamePause},
    {"LMB", text::kMouseLeftClick},
    {"RMB", text::kMouseRightClick},
    {"MMB", text::kMouseMiddleClick},
};

// A key has either a text or an icon; the arrows leave the text empty.
struct PlainKey {
  std::string_view name;
  std::string_view text;
  int32_t icon;
};

// The same in every language and on every keyboard.
constexpr PlainKey kPlainKeys[] = {
    {"Up", "", ui::kIconArrowUp},       {"Down", "", ui::kIconArrowDown}, {"Left", "", ui::kIconArrowLeft},
    {"Right", "", ui::kIconArrowRight}, {"Tab", "Tab", ui::kIconNone},    {"Escape", "Esc", ui::kIconNone},
};

constexpr std::pair<std::string_view, std::string_view> kNumpadKeys[] = {
    {"Minus", "-"}, {"Slash", "/"}, {"Plus", "+"}, {"Star", "*"}};

// Searches one column of a table and returns the row, or null when no row has the name.
template <typename Row, size_t count>
const Row* Find(const Row (&rows)[count], std::string_view name, std::string_view Row::*column) {
  const auto found = std::ranges::find(rows, name, column);
  return found != std::end(rows) ? found : nullptr;
}

// Gets the name without its "Numpad". Signs and Enter are translated; anything else, such as the 7
// of "Numpad7", is shown as it is.
std::string NumpadLabel(std::string_view key, const Strings& strings) {
  std::string_view name = key;
  if (key == "Enter") name = strings[text::kKeyNameEnter];
  if (const auto* const sign = Find(kNumpadKeys, key, &std::pair<std::string_view, std::string_view>::first))
    name = sign->second;
  return std::string(strings[text::kKeyNameNumpad]) + " " + std::string(name);
}

std::string LabelOfSide(const ModifierKey& key, const Strings& strings) {
  const char* const name = ModifierLabel(key.modifier, strings);
  if (key.side == 0) return name;
  return Fill(strings[key.side < 0 ? text::kKeyNameLeftOf : text::kKeyNameRightOf], name);
}

// What is printed on the key, where the keyboard's layout tells.
std::string LabelOfLayout(std::string_view key) {
  // A binding means a place on the keyboard, so its name may differ from the print: on a French
  // keyboard the key bound as Q is labelled A. Names without a scancode, and keys that SDL can't
  // name, keep the stored name.
  const auto scancode = controllers::FindScancode(key);
  if (!scancode) return std::string(key);
  const SDL_Keycode code = SDL_GetKeyFromScancode(static_cast<SDL_Scancode>(*scancode), SDL_KMOD_NONE, false);
  const std::string name = SDL_GetKeyName(code);
  return name.empty() ? std::string(key) : name;
}

// The tables go before the layout, because SDL's key names are English and would otherwise replace
// the translated ones.
ButtonCaption LabelWithoutModifiers(std::string_view key, const Strings& strings) {
  constexpr std::string_view kNumpad = "Numpad";
  if (const auto* const translated = Find(kTranslatedKeys, key, &TranslatedKey::name))
    return {strings[translated->label]};
  if (const ModifierKey* const modifier = FindModifierKey(key)) return {LabelOfSide(*modifier, strings)};
  if (const auto* const plain = Find(kPlainKeys, key, &PlainKey::name)) return {std::string(plain->text), plain->icon};
  if (key.starts_with(kNumpad)) return {NumpadLabel(key.substr(kNumpad.size()), strings)};
  return {LabelOfLayout(key)};
}

// The text is cut off in front of the key, one modifier at a time.
const ModifierKey* TakeModifier(std::string_view& key) {
  const size_t plus = key.find('+');
  if (plus == key.npos) return nullptr;
  const ModifierKey* const modifier = FindModifierKey(key.substr(0, plus));
  // A name with a side is no prefix: "LShift+F" stays whole. `key` is changed only when a modifier
  // is returned, which ends the callers' loops.
  if (!modifier || modifier->side != 0) return nullptr;
  key.remove_prefix(plus + 1);
  return modifier;
}

}  // namespace

const ModifierKey* FindModifierKey(std::string_view name) { return Find(kModifierKeys, name, &ModifierKey::name); }

// "Shift+Ctrl+F" gives the bits of Shift and Ctrl, and the key F.
StrippedKey StripModifiers(std::string_view key) {
  StrippedKey stripped;
  while (const ModifierKey* const modifier = TakeModifier(key)) stripped.modifiers |= modifier->modifier;
  stripped.key = key;
  return stripped;
}

std::vector<std::string> SplitKeyList(std::string_view keys) {
  std::vector<std::string> list;
  // The `<=` lets an empty text give one empty key, and a comma at the end another: "W, Up,"
  // becomes "W", "Up" and "". Empty pieces keep their place, so an index into the result is the
  // number of the alternative.
  for (size_t start = 0; start <= keys.size();) {
    const size_t comma = std::min(keys.find(',', start), keys.size());
    std::string_view key = keys.substr(start, comma - start);
    key.remove_prefix(std::min(key.find_first_not_of(' '), key.size()));
    // In a piece of nothing but spaces both searches fail; the minimum above and npos + 1, which
    // is 0, then make it empty.
    list.emplace_back(key.substr(0, key.find_last_not_of(' ') + 1));
    start = comma + 1;
  }
  return list;
}

// Empty keys are dropped, so the alternatives behind them move up and the result has no stray
// commas.
std::string JoinKeyList(const std::vector<std::string>& keys) {
  std::string list;
  for (const std::string& key : keys) {
    if (!key.empty()) (list += list.empty() ? "" : ",") += key;
  }
  return list;
}

const char* ModifierLabel(KeyModifier modifier, const Strings& strings) {
  switch (modifier) {
    case kShiftKey:
      return strings[text::kKeyNameShift];
    case kCtrlKey:
      return strings[text::kKeyNameCtrl];
    default:
      return strings[text::kKeyNameAlt];
  }
}

// The modifiers go into the text even when the key itself is an icon: "Shift+Up" gives the label
// of Shift with " + " behind it, and the arrow as icon.
ButtonCaption KeyLabel(std::string_view key, const Strings& strings) {
  std::string modifiers;
  while (const ModifierKey* const modifier = TakeModifier(key))
    (modifiers += ModifierLabel(modifier->modifier, strings)) += " + ";
  ButtonCaption label = LabelWithoutModifiers(key, strings);
  label.text.insert(0, modifiers);
  return label;
}

const std::vector<BindingGroup>& KeyboardGroups(const App& app) {
  // Static because the function returns a reference, which must stay valid after the call.
  static const std::vector<BindingGroup> kNone;
  if (app.options.KeyboardIsDrumKit()) return DrumBindingGroups(app.language, false);
  return app.options.KeyboardIsGamepad() ? kNone : GuitarBindingGroups(app.language);
}

}  // namespace launcher
