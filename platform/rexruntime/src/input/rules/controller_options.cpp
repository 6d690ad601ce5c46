/*
 * Reads the player's option texts into control masks, calibrations, layouts and subtypes. The
 * public readers start from a default, walk the text with the ForEach helpers, pick the entries
 * whose key matches the device or type, and let later valid entries replace earlier ones.
 * ForEachPiece does the splitting and trimming at each level, so the formats differ only in their
 * separators. Nothing is stored between calls, and the pieces handed around are views into the
 * caller's text.
 */
#include "controller_options.h"

#include <algorithm>
#include <charconv>

namespace rex::input {
namespace {

struct NamedControl {
  std::string_view name;
  int control;
};

constexpr NamedControl kButtons[] = {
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

// Builds the default masks at compile time. A name that is not in kButtons adds no bit and raises
// no error, so a typing mistake in a table below would go unnoticed.
constexpr ControlMask Buttons(std::initializer_list<std::string_view> names) {
  ControlMask mask = 0;
  for (const std::string_view name : names) {
    for (const NamedControl& button : kButtons) {
      if (button.name == name) mask |= ControlBit(button.control);
    }
  }
  return mask;
}

// Same order as PadSlot, because the index that FindName returns is used as the index into the
// masks.
constexpr std::string_view kSlotNames[kPadSlots] = {"a",  "b",  "x",  "y",     "lb",   "rb",   "lt",
                                                    "rt", "ls", "rs", "start", "back", "guide"};
// One mask for each slot, in PadSlot order. Several bits in a mask are alternatives: south or
// paddle4 presses A.
constexpr PadRemap kUsualRemap = {Buttons({"south", "paddle4"}),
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

// Same order as SongAction, for the same reason as kSlotNames.
constexpr std::string_view kActionNames[kSongActions] = {"green",  "red",  "yellow", "blue",
                                                         "orange", "open", "star",   "whammy"};
constexpr ControlMask kDpad = Buttons({"dpup", "dpdown", "dpleft", "dpright"});
constexpr SongBinds kUsualSongBinds = {
    Buttons({"lt"}),           Buttons({"lb"}),
    Buttons({"rb"}),           Buttons({"rt"}),
    Buttons({"south"}),        Buttons({"east"}),
    Buttons({"back"}) | kDpad, ControlBit(kLeftStickControl) | ControlBit(kRightStickControl)};

// Same order as AnalogueInput, since ParseCalibration casts the index to that enum.
constexpr std::string_view kAnalogueNames[] = {"lx", "ly", "rx", "ry", "lt", "rt", "ax", "ay", "az", "gip"};

// Text of white space alone gives an empty view, which ForEachPiece then leaves out.
std::string_view Trim(std::string_view text) {
  constexpr std::string_view kSpaces = " \t\n\v\f\r";
  const size_t first = text.find_first_not_of(kSpaces);
  return first == std::string_view::npos ? std::string_view()
                                         : text.substr(first, text.find_last_not_of(kSpaces) - first + 1);
}

// Changes ASCII letters only and does not depend on the locale.
char Lower(char c) { return c >= 'A' && c <= 'Z' ? static_cast<char>(c - 'A' + 'a') : c; }

bool SameText(std::string_view a, std::string_view b) {
  return std::ranges::equal(a, b, [](char x, char y) { return Lower(x) == Lower(y); });
}

// Calls `take` with every piece that holds more than white space, trimmed.
template <typename Take>
void ForEachPiece(std::string_view text, char separator, Take take) {
  while (!text.empty()) {
    const size_t end = std::min(text.find(separator), text.size());
    const std::string_view piece = Trim(text.substr(0, end));
    if (!piece.empty()) take(piece);
    // The last piece has no separator behind it, so the step is cut to what is left; remove_prefix
    // past the end would be undefined. "a,,b" gives "a" and "b".
    text.remove_prefix(std::min(end + 1, text.size()));
  }
}

template <size_t Count>
int FindName(const std::string_view (&names)[Count], std::string_view name) {
  for (size_t i = 0; i < Count; ++i) {
    if (SameText(names[i], name)) return static_cast<int>(i);
  }
  return -1;
}

// Gives 0 for an unknown name, which ApplyItems takes as a value to pass over.
ControlMask FindButton(std::string_view name) {
  for (const NamedControl& button : kButtons) {
    if (SameText(button.name, name)) return ControlBit(button.control);
  }
  return 0;
}

ControlMask FindSongControl(std::string_view name) {
  if (name == "lstick") return ControlBit(kLeftStickControl);
  if (name == "rstick") return ControlBit(kRightStickControl);
  return name == "dpad" ? kDpad : FindButton(name);
}

// "name=value|value,name=value": every item replaces what its name had.
template <size_t Count>
void ApplyItems(std::string_view items, const std::string_view (&names)[Count], std::array<ControlMask, Count>& masks,
                ControlMask (*find)(std::string_view), int most_values) {
  ForEachPiece(items, ',', [&](std::string_view item) {
    const size_t equals = item.find('=');
    if (equals == std::string_view::npos) return;
    const int name = FindName(names, Trim(item.substr(0, equals)));
    if (name < 0) return;
    // Cleared before the values are read, so "a=" leaves the slot without a button. Items without
    // "=" or with an unknown name have returned by now and keep the mask as it was.
    masks[name] = 0;
    int values = 0;
    ForEachPiece(item.substr(equals + 1), '|', [&](std::string_view value) {
      const ControlMask mask = find(value);
      // Only known values count towards the limit: with a limit of 2, "green=foo|lt|rb|south"
      // gives lt and rb.
      if (mask && values++ < most_values) masks[name] |= mask;
    });
  });
}

// Calls `apply` with the item list of every entry "KEY:ITEMS" of the device.
template <typename Apply>
void ForEachDeviceEntry(std::string_view entries, std::string_view device, Apply apply) {
  ForEachPiece(entries, ';', [&](std::string_view entry) {
    // Splits at the last colon, so the device key may itself contain colons while the items may
    // not.
    const size_t colon = entry.rfind(':');
    if (colon != std::string_view::npos && SameText(Trim(entry.substr(0, colon)), device))
      apply(entry.substr(colon + 1));
  });
}

// Calls `take` with every value of the device in "KEY=VALUE,KEY=VALUE".
template <typename Take>
void ForEachDeviceValue(std::string_view list, std::string_view device, Take take) {
  ForEachPiece(list, ',', [&](std::string_view entry) {
    // Splits at the last "=", so the value cannot contain one. The value may hold colons, as
    // calibrations do.
    const size_t equals = entry.rfind('=');
    if (equals != std::string_view::npos && SameText(Trim(entry.substr(0, equals)), device))
      take(Trim(entry.substr(equals + 1)));
  });
}

// Reads "NAME:REST:FULL", such as "lt:0:32767". from_chars skips no spaces and accepts no plus
// sign, so the numbers must follow the colons directly.
std::optional<Calibration> ParseCalibration(std::string_view text) {
  const size_t colon = text.find(':');
  if (colon == std::string_view::npos) return std::nullopt;
  const auto name = std::ranges::find(kAnalogueNames, text.substr(0, colon));
  if (name == std::end(kAnalogueNames)) return std::nullopt;
  Calibration calibration{static_cast<AnalogueInput>(name - std::begin(kAnalogueNames)), 0, 0};
  const char* end = text.data() + text.size();
  const auto [rest_end, rest_error] = std::from_chars(text.data() + colon + 1, end, calibration.rest);
  // The test against end must come before the character is read, because a text such as "lt:0"
  // stops right there.
  if (rest_error != std::errc() || rest_end == end || *rest_end != ':') return std::nullopt;
  const auto [full_end, full_error] = std::from_chars(rest_end + 1, end, calibration.full);
  // Equal values are refused because Fraction divides by their difference.
  if (full_error != std::errc() || calibration.rest == calibration.full) return std::nullopt;
  return calibration;
}

}  // namespace

PadRemap ReadRemap(std::string_view remap, std::string_view device_remap, std::string_view type,
                   std::string_view device) {
  PadRemap masks = kUsualRemap;
  const auto apply = [&](std::string_view items) { ApplyItems(items, kSlotNames, masks, FindButton, 64); };
  // One pass for "*" and then one for the type, so the type wins wherever it stands in the text:
  // "ps4:a=west;*:a=east" still gives west on a ps4. The entries of the single device come last.
  for (const std::string_view wanted : {std::string_view("*"), type}) {
    ForEachPiece(remap, ';', [&](std::string_view entry) {
      const size_t colon = entry.find(':');
      if (colon != std::string_view::npos && SameText(Trim(entry.substr(0, colon)), wanted))
        apply(entry.substr(colon + 1));
    });
  }
  ForEachDeviceEntry(device_remap, device, apply);
  return masks;
}

// An action takes two named values at most. "dpad" counts as one of them although it sets four
// bits, and the defaults are not bound by the limit.
SongBinds ReadSongBinds(std::string_view song_binds, std::string_view device) {
  SongBinds masks = kUsualSongBinds;
  ForEachDeviceEntry(song_binds, device,
                     [&](std::string_view items) { ApplyItems(items, kActionNames, masks, FindSongControl, 2); });
  return masks;
}

float Calibration::Fraction(int32_t value) const {
  // Doubles keep the differences from overflowing int32_t. An input that falls when pushed works
  // too: with rest 32767 and full -32768, a value of -1 gives about 0.5, as both differences are
  // negative. rest and full must differ.
  const double fraction = (static_cast<double>(value) - rest) / (static_cast<double>(full) - rest);
  return static_cast<float>(std::clamp(fraction, 0.0, 1.0));
}

std::optional<Calibration> ReadCalibration(std::string_view calibrations, std::string_view device) {
  std::optional<Calibration> found;
  ForEachDeviceValue(calibrations, device, [&](std::string_view value) {
    // An entry that cannot be parsed does not undo a good one before it.
    if (const std::optional<Calibration> calibration = ParseCalibration(value)) found = calibration;
  });
  return found;
}

// The result points into `list` and is valid only as long as that text is. An entry "KEY=" counts
// as well and replaces an earlier value with an empty one.
std::string_view FindDeviceValue(std::string_view list, std::string_view device) {
  std::string_view last;
  ForEachDeviceValue(list, device, [&](std::string_view value) { last = value; });
  return last;
}

// The usual layout holds until an entry of the device names "zn3" or "guitar"; the last such entry
// decides, and other values change nothing.
bool ReadZn3Layout(std::string_view device_layouts, std::string_view device, std::string_view usual_layout) {
  bool zn3 = SameText(Trim(usual_layout), "zn3");
  ForEachDeviceValue(device_layouts, device, [&](std::string_view value) {
    if (SameText(value, "zn3")) zn3 = true;
    if (SameText(value, "guitar")) zn3 = false;
  });
  return zn3;
}

uint8_t ReadSubtype(std::string_view device_subtypes, std::string_view device) {
  const std::string_view value = FindDeviceValue(device_subtypes, device);
  // Only what stands before the first colon counts, so "8:x" reads as 8. Without a colon, find
  // gives npos and substr keeps the whole value.
  const std::string_view subtype = Trim(value.substr(0, value.find(':')));
  return subtype == "8" ? 8 : subtype == "1" ? 1 : 0;
}

}  // namespace rex::input
