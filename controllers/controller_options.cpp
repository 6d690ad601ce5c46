/*
 * Splits the option texts at their separators and lays what they say over defaults, in the order
 * of the text, so that a later entry replaces an earlier one. Lists with items inside an entry go
 * through ForEachDeviceEntry and ForEachItem, plain lists of values through ForEachDeviceValue.
 * Items that can't be read are skipped without an error. Only constant tables are shared, and
 * names and values are passed around as views into the caller's text.
 */
#include "controllers/controller_options.h"

#include <algorithm>
#include <charconv>

#include "controllers/device_key.h"
#include "files/texts.h"

namespace controllers {

using files::EqualsIgnoringCase;
using files::ForEachPiece;
using files::Trim;
namespace {

// `control` is a bit's place for ControlBit, so it has to stay below 64.
struct ButtonName {
  std::string_view name;
  int control;
};

// The sticks are left out on purpose of lookup: FindButton gives 0 for them, so a remap can't use
// them, and only ControlMask knows their names.
constexpr ButtonName kButtonNames[] = {
    {"south", 0},
    {"east", 1},
    {"west", 2},
    {"north", 3},
    {"back", 4},
    {"guide", 5},
    {"start", 6},
    {"ls", 7},
    {"rs", 8},
    {"lb", 9},
    {"rb", 10},
    {"dpup", 11},
    {"dpdown", 12},
    {"dpleft", 13},
    {"dpright", 14},
    {"misc1", 15},
    {"paddle1", 16},
    {"paddle2", 17},
    {"paddle3", 18},
    {"paddle4", 19},
    {"touchpad", 20},
    {"misc2", 21},
    {"misc3", 22},
    {"misc4", 23},
    {"misc5", 24},
    {"misc6", 25},
    {"lt", kLeftTriggerControl},
    {"rt", kRightTriggerControl},
};

// Runs at compile time for the tables below. A name that isn't in kButtonNames adds no bit and
// raises no error. Buttons({"south", "paddle4"}) sets bits 0 and 19, which is 1 + 524288 = 524289.
constexpr ButtonMask Buttons(std::initializer_list<std::string_view> names) {
  ButtonMask mask = 0;
  for (const std::string_view name : names) {
    for (const ButtonName& button : kButtonNames) {
      if (button.name == name) mask |= ControlBit(button.control);
    }
  }
  return mask;
}

// One mask for each RemapSlot, in that order. The place in the array is all that ties a mask to
// its slot, so the enum, kRemapSlotNames and this table must change together.
constexpr GamepadRemap kRemapDefaults = {Buttons({"south", "paddle4"}),
                                         Buttons({"east", "paddle2"}),
                                         Buttons({"west", "paddle3"}),
                                         Buttons({"north", "paddle1"}),
                                         Buttons({"lb"}),
                                         Buttons({"rb"}),
                                         Buttons({"lt"}),
                                         Buttons({"rt"}),
                                         Buttons({"ls"}),
                                         Buttons({"rs"}),
                                         Buttons({"start"}),
                                         Buttons({"back"}),
                                         Buttons({"guide", "misc1", "touchpad"})};

// An unknown name gives 0, which callers can OR into a mask without checking.
ButtonMask FindButton(std::string_view name) {
  const auto found = std::ranges::find_if(
      kButtonNames, [&](const ButtonName& button) { return EqualsIgnoringCase(button.name, name); });
  return found == std::end(kButtonNames) ? 0 : ControlBit(found->control);
}

// "name=value|value,name=value": calls `take` with the place of every item's name and its values.
template <size_t count, typename Take>
void ForEachItem(std::string_view items, const std::array<std::string_view, count>& names, Take take) {
  // For "a=east|south" `take` gets 0 and "east|south" when "a" is the first of the names. The
  // values are handed on unsplit, and an item without an equals sign or with an unknown name never
  // reaches `take`.
  ForEachPiece(items, ',', [&](std::string_view item) {
    const size_t equals = item.find('=');
    if (equals == item.npos) return;
    const std::string_view name = Trim(item.substr(0, equals));
    const auto found =
        std::ranges::find_if(names, [&](std::string_view other) { return EqualsIgnoringCase(other, name); });
    if (found != names.end()) take(found - names.begin(), item.substr(equals + 1));
  });
}

// An item replaces its slot's mask and doesn't add to it: after "a=east" slot a holds only bit 1,
// without the south and paddle4 of the defaults. Slots that the text doesn't name keep what they
// had, which lets callers apply several texts in turn.
void ApplyRemapText(std::string_view items, GamepadRemap& masks) {
  ForEachItem(items, kRemapSlotNames, [&](size_t slot, std::string_view buttons) {
    masks[slot] = 0;  // also when no button follows
    ForEachPiece(buttons, '|', [&](std::string_view name) { masks[slot] |= FindButton(name); });
  });
}

void ApplyTypeEntries(std::string_view remap, std::string_view type, GamepadRemap& masks) {
  // The first colon ends the type. Several entries for one type are all applied, one after the
  // other.
  ForEachPiece(remap, ';', [&](std::string_view entry) {
    const size_t colon = entry.find(':');
    if (colon != entry.npos && EqualsIgnoringCase(Trim(entry.substr(0, colon)), type))
      ApplyRemapText(entry.substr(colon + 1), masks);
  });
}

// Calls `take` with the items of every entry "KEY:ITEMS" of the device. Earlier versions kept a controller's buttons
// for every place of XInput: those set up last count. All of them together would leave some control without a button.
template <typename Take>
void ForEachDeviceEntry(std::string_view entries, std::string_view device_key, Take take) {
  // Only used on entries that IsDeviceEntry has accepted, so there is a colon to find.
  const auto key_of = [](std::string_view entry) { return Trim(entry.substr(0, entry.rfind(':'))); };
  std::string_view last_key;
  // Two passes, since the key that counts is known only at the end: this one keeps the key of the
  // last matching entry, the next one takes every entry with that very key. IsSameDevice alone is
  // too loose for this, as it also matches keys that differ in XInput's place.
  ForEachPiece(entries, ';', [&](std::string_view entry) {
    if (IsDeviceEntry(entry, device_key)) last_key = key_of(entry);
  });
  ForEachPiece(entries, ';', [&](std::string_view entry) {
    if (IsDeviceEntry(entry, device_key) && EqualsIgnoringCase(key_of(entry), last_key))
      take(entry.substr(entry.rfind(':') + 1));
  });
}

// Calls `take` with every value of the device in "KEY=VALUE,KEY=VALUE".
template <typename Take>
void ForEachDeviceValue(std::string_view list, std::string_view device_key, Take take) {
  ForEachPiece(list, ',', [&](std::string_view entry) {
    const size_t equals = entry.rfind('=');
    if (equals != entry.npos && IsSameDevice(Trim(entry.substr(0, equals)), device_key))
      take(Trim(entry.substr(equals + 1)));
  });
}

// Reads "NAME:REST:FULL": "rx:128:32767" becomes kRx, 128 and 32767. Gives nothing when a part is
// missing or isn't a number.
std::optional<AnalogueRange> ParseRange(std::string_view text) {
  const size_t colon = text.find(':');
  if (colon == text.npos) return std::nullopt;
  const auto name = std::ranges::find(kAnalogueInputNames, text.substr(0, colon));
  if (name == kAnalogueInputNames.end()) return std::nullopt;
  // The place of the name is the enum's value, so kAnalogueInputNames must keep the order of
  // AnalogueInput.
  AnalogueRange range{static_cast<AnalogueInput>(name - kAnalogueInputNames.begin()), 0, 0};
  const char* end = text.data() + text.size();
  const auto [rest_end, rest_error] = std::from_chars(text.data() + colon + 1, end, range.rest);
  // The end is checked before the character is read, because a view needn't have anything readable
  // behind it.
  if (rest_error != std::errc() || rest_end == end || *rest_end != ':') return std::nullopt;
  const auto [full_end, full_error] = std::from_chars(rest_end + 1, end, range.full);
  // Fraction divides by the difference of the two, so equal ones are refused here.
  if (full_error != std::errc() || range.rest == range.full) return std::nullopt;
  return range;
}

}  // namespace

// In the order of RemapSlot: ForEachItem passes on a name's place, and ApplyRemapText uses it as
// the index of the mask.
constinit const std::array<std::string_view, kRemapSlots> kRemapSlotNames = {
    "a", "b", "x", "y", "lb", "rb", "lt", "rt", "ls", "rs", "start", "back", "guide"};
constinit const std::array<std::string_view, kSongActions> kSongActionNames = {"green",  "red",  "yellow", "blue",
                                                                               "orange", "open", "star",   "whammy"};
// In the order of SongAction. An empty name is a place without a control.
const SongBinds kSongBindDefaults = {{{"lt", ""},
                                      {"lb", ""},
                                      {"rb", ""},
                                      {"rt", ""},
                                      {"south", ""},
                                      {"east", ""},
                                      {"back", "dpad"},
                                      {"lstick", "rstick"}}};

std::string_view FindButtonName(int control) {
  const auto found = std::ranges::find(kButtonNames, control, &ButtonName::control);
  return found == std::end(kButtonNames) ? std::string_view() : found->name;
}

// "dpad" stands for four buttons at once, bits 11 to 14.
ButtonMask ControlMask(std::string_view control_name) {
  constexpr ButtonMask kDpad = Buttons({"dpup", "dpdown", "dpleft", "dpright"});
  if (control_name == "lstick") return ControlBit(kLeftStickControl);
  if (control_name == "rstick") return ControlBit(kRightStickControl);
  return control_name == "dpad" ? kDpad : FindButton(control_name);
}

// The entries for every controller go in before those for the type, wherever they stand in the
// text: "ps4:a=west;*:a=east" still gives a ps4 controller west for a.
GamepadRemap ReadBaseRemap(std::string_view remap, std::string_view type, bool with_type_entries) {
  GamepadRemap masks = kRemapDefaults;
  ApplyTypeEntries(remap, "*", masks);
  if (with_type_entries) ApplyTypeEntries(remap, type, masks);
  return masks;
}

// The device's own entries come last and so override both "*" and its type, slot by slot.
GamepadRemap ReadGamepadRemap(std::string_view remap, std::string_view device_remap, std::string_view type,
                              std::string_view device_key) {
  GamepadRemap masks = ReadBaseRemap(remap, type, true);
  ForEachDeviceEntry(device_remap, device_key, [&](std::string_view items) { ApplyRemapText(items, masks); });
  return masks;
}

SongBinds ReadSongBinds(std::string_view song_binds, std::string_view device_key) {
  SongBinds binds = kSongBindDefaults;
  ForEachDeviceEntry(song_binds, device_key, [&](std::string_view items) {
    ForEachItem(items, kSongActionNames, [&](size_t action, std::string_view controls) {
      // Naming an action drops both of its default controls, even when nothing usable follows.
      binds[action] = {};
      size_t count = 0;
      ForEachPiece(controls, '|', [&](std::string_view name) {
        // An unknown name takes up no place, and names beyond the second are dropped:
        // "star=nothing|back|dpad|lb" leaves back and dpad.
        if (count < binds[action].size() && ControlMask(name) != 0) binds[action][count++] = name;
      });
    });
  });
  return binds;
}

// A device's key may hold a colon of its own: the last one ends it.
bool IsDeviceEntry(std::string_view entry, std::string_view device_key) {
  const size_t colon = entry.rfind(':');
  return colon != entry.npos && IsSameDevice(Trim(entry.substr(0, colon)), device_key);
}

// Doubles keep the differences from overflowing 32 bits. It works as well when full lies below
// rest: with rest 100 and full -100, a value of 0 gives -100 / -200 = 0.5. Values beyond either
// end are held at 0 or 1. The two must differ.
float AnalogueRange::Fraction(int32_t value) const {
  const double fraction = (static_cast<double>(value) - rest) / (static_cast<double>(full) - rest);
  return static_cast<float>(std::clamp(fraction, 0.0, 1.0));
}

std::optional<AnalogueRange> ReadCalibration(std::string_view calibrations, std::string_view device_key) {
  std::optional<AnalogueRange> found;
  ForEachDeviceValue(calibrations, device_key, [&](std::string_view value) {
    // A value that can't be read doesn't displace an earlier one that could.
    if (const std::optional<AnalogueRange> range = ParseRange(value)) found = range;
  });
  return found;
}

// The result points into `list` and lasts no longer than its text.
std::string_view FindDeviceValue(std::string_view list, std::string_view device_key) {
  std::string_view last;
  ForEachDeviceValue(list, device_key, [&](std::string_view value) { last = value; });
  return last;
}

bool IsZn3Layout(std::string_view layout) { return EqualsIgnoringCase(Trim(layout), "zn3"); }

// A value that is neither layout changes nothing, so an earlier entry or the default stands.
bool DevicePlaysZn3Layout(std::string_view device_layouts, std::string_view device_key, bool default_value) {
  bool zn3 = default_value;
  ForEachDeviceValue(device_layouts, device_key, [&](std::string_view value) {
    if (IsZn3Layout(value))
      zn3 = true;
    else if (EqualsIgnoringCase(value, "guitar"))
      zn3 = false;
  });
  return zn3;
}

uint8_t ReadSubtype(std::string_view device_subtypes, std::string_view device_key) {
  const std::string_view value = FindDeviceValue(device_subtypes, device_key);
  int32_t subtype = 0;  // of "8:1" or "08" too
  // Reading stops at the first character that isn't a digit, so "8:1" gives 8. Where there is no
  // number, or one too large, subtype stays 0.
  std::from_chars(value.data(), value.data() + value.size(), subtype);
  return subtype == 8 || subtype == 1 ? static_cast<uint8_t>(subtype) : 0;
}

}  // namespace controllers
