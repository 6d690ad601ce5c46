/*
 * Turns the text of an options file into a map of keys and values, and the map into a
 * StoredOptions record. ReadKeyValues takes the text line by line and lets later pairs win, so a
 * second file read into the same map overrides the first. ParseOptions then starts from a default
 * record, and each helper picks its keys from the map, keeping or choosing a default where a value
 * is missing. Values stay escaped in the map, and the backslashes come off once, when a text is
 * taken out.
 */
#include <algorithm>
#include <array>
#include <cmath>
#include <cstdlib>
#include <initializer_list>

#include "files/toml_edit.h"
#include "files/window_size.h"
#include "launcher/options/languages.h"
#include "launcher/options/options_file.h"
#include "launcher/options/words.h"

namespace launcher {
namespace {

// An absent key and an empty value look alike here; where the difference matters, the map is
// searched directly. The view points into the map and must not outlive the entry.
std::string_view Raw(const KeyValueMap& map, std::string_view key) {
  const auto found = map.find(key);
  return found == map.end() ? std::string_view() : std::string_view(found->second);
}

// An absent key leaves the record's own value, which is the setting's default.
void Read(const KeyValueMap& map, std::string_view key, bool& value) { value = ValueAsBool(map, key, value); }
void Read(const KeyValueMap& map, std::string_view key, int32_t& value) { value = ValueAsInt(map, key, value); }

// Whether the key has this word.
bool HasWord(const KeyValueMap& map, std::string_view key, std::string_view word, bool otherwise) {
  const std::string_view value = Raw(map, key);
  // Another word gives false, not the default; only a missing or empty value gives that.
  return value.empty() ? otherwise : value == word;
}

// Takes the value whose word the key has; another word changes nothing.
template <typename Value, size_t count>
void ReadWord(const KeyValueMap& map, std::string_view key, const std::array<const char*, count>& words, Value& value) {
  // The position of the word becomes the enum's number, so the words must stand in the order of
  // the enum's values.
  const auto found = std::ranges::find(words, Raw(map, key));
  if (found != words.end()) value = Value{static_cast<int32_t>(found - words.begin())};
}

// As strtod reads it; `whole`: only when nothing follows the number.
std::optional<double> Number(std::string_view text, bool whole = false) {
  // strtod needs a closing zero, which a view doesn't promise.
  const std::string copy(text);
  char* end = nullptr;
  const double number = std::strtod(copy.c_str(), &end);
  // NaN is refused because clamping would let it through. Infinity is not, so callers limit or
  // test the number themselves. "1.5x" gives 1.5, or nothing when `whole` is set.
  if (end == copy.c_str() || (whole && *end != '\0') || std::isnan(number)) return {};
  return number;
}

// Clamping before rounding keeps a huge or infinite number from overflowing: 1e300 within 0 to
// 1000 gives 1000. Halves go away from zero, so 2.5 gives 3. The value must not be NaN, which
// Number sees to.
int32_t RoundWithin(double value, int32_t least, int32_t most) {
  return static_cast<int32_t>(std::lround(std::clamp<double>(value, least, most)));
}

std::string Unescaped(std::string_view value) {
  std::string text;
  for (size_t i = 0; i < value.size(); ++i) {
    // The letter after a backslash is kept as it is, so a backslash and n give n and not a line
    // end. A backslash at the very end stays.
    if (value[i] == '\\' && i + 1 < value.size()) ++i;
    text += value[i];
  }
  return text;
}

// What stands between the quotes. Single ones know no escapes.
std::string Unquoted(std::string_view value) {
  // Equal ends alone don't make quotes: 11 passes this test and is returned whole below. A single
  // quote mark on its own is too short and stays too.
  if (value.size() < 2 || value.front() != value.back()) return std::string(value);
  const std::string_view inner = value.substr(1, value.size() - 2);
  // Single-quoted text gets escapes here so that the map has one form and Unescaped gives the text
  // back as it was.
  return value.front() == '"' ? std::string(inner) : value.front() == '\'' ? EscapeQuoted(inner) : std::string(value);
}

DisplayMode ParseDisplayMode(const KeyValueMap& map, DisplayMode otherwise) {
  // Window mode is settled first and overrides both keys below. Of those, fullscreen_exclusive is
  // asked before fullscreen_borderless_window, and the first that is present decides.
  if (!ValueAsBool(map, "fullscreen", otherwise != DisplayMode::kWindow)) return DisplayMode::kWindow;
  if (const auto exclusive = Raw(map, "fullscreen_exclusive"); !exclusive.empty()) {
    return exclusive == "true" ? DisplayMode::kExclusive : DisplayMode::kBorderless;
  }
  if (const auto borderless = Raw(map, "fullscreen_borderless_window"); !borderless.empty()) {
    return borderless == "true" ? DisplayMode::kBorderless : DisplayMode::kExclusive;
  }
  // Neither key is there but fullscreen is on, so a default of window mode can't stand and becomes
  // borderless.
  return otherwise == DisplayMode::kWindow ? DisplayMode::kBorderless : otherwise;
}

void ParseWindowSize(const KeyValueMap& map, int32_t dpi, StoredOptions& options) {
  // The launcher's own key goes before the game's, for width and height separately.
  const int32_t width = ValueAsInt(map, "launcher_window_width", ValueAsInt(map, "window_width", 0));
  const int32_t height = ValueAsInt(map, "launcher_window_height", ValueAsInt(map, "window_height", 0));
  // One usable side is not enough: both defaults stay unless both sides are above 0.
  if (width <= 0 || height <= 0) return;
  constexpr int32_t kLargest = 100000;
  // The cap comes before the conversion, so ToDevicePixels gets 100000 at most.
  options.window_width = files::ToDevicePixels(std::min(width, kLargest), dpi);
  options.window_height = files::ToDevicePixels(std::min(height, kLargest), dpi);
}

int32_t ParseFrameRate(const KeyValueMap& map, int32_t otherwise) {
  const int32_t rate = RoundWithin(Number(Raw(map, "quor_frame_rate")).value_or(0), 0, 1000);
  // A rate counts only if NearestFrameRate gives it back unchanged. One that lies between the
  // offered rates becomes the default, not its neighbour.
  return NearestFrameRate(rate) == rate ? rate : otherwise;
}

int32_t ParseAnisotropy(const KeyValueMap& map, int32_t otherwise) {
  const int32_t value = ValueAsInt(map, "anisotropic_override", otherwise);
  // Brings any number to 0, 2, 3, 4 or 5: below 0 gives 3, 1 gives 0, and 9 gives 5.
  return value < 0 ? 3 : value == 1 ? 0 : std::min(value, 5);
}

int32_t ParseRenderScale(const KeyValueMap& map, int32_t otherwise) {
  // The launcher's key decides if it says "auto" or a number from 1 up. Otherwise the game's two
  // scales count, but only when they agree: 2 and 2 give 2, while 2 and 1 leave the default.
  if (Raw(map, "launcher_render_scale") == "auto") return 0;
  const int32_t scale = ValueAsInt(map, "launcher_render_scale", 0);
  if (scale >= 1) return std::min(scale, 3);
  const int32_t x = ValueAsInt(map, "draw_resolution_scale_x", 0);
  const int32_t y = ValueAsInt(map, "draw_resolution_scale_y", 0);
  return x == y && x > 0 ? std::min(x, 3) : otherwise;
}

double ParseAspect(const KeyValueMap& map, double otherwise) {
  // Without filling the screen the shape is 16:9, whatever velt_renderer_aspect says.
  if (!ValueAsBool(map, "velt_renderer_fill_screen", true)) return 16.0 / 9.0;
  const double aspect = ValueAsDouble(map, "velt_renderer_aspect", otherwise);
  // Zero, negative and infinite values become 0, which stands for the screen's own shape.
  return aspect > 0 && std::isfinite(aspect) ? aspect : 0;
}

// A number may be written in another way than the table writes it; the last match counts.
int32_t ParseChoice(const KeyValueMap& map, const game::Choice& choice) {
  const std::string_view value = Raw(map, choice.key);
  // Read as a whole number text, "60.0" finds "60", but "60x" finds nothing and leaves the
  // default.
  const auto number = choice.words ? std::nullopt : Number(value, true);
  int32_t index = game::DefaultChoice(choice);
  for (size_t i = 0; i < choice.values.size(); ++i) {
    // The test of `number` matters for words: two failed reads compare equal, so without it every
    // word of quor_hit_window would match and the last one would win.
    if (value == choice.values[i] || (number && Number(choice.values[i]) == number)) index = static_cast<int32_t>(i);
  }
  return index;
}

void ParseRenderer(const KeyValueMap& map, StoredOptions& options) {
  Read(map, "velt_renderer", options.velt_renderer);
  ReadWord(map, "velt_renderer_ao", kAmbientOcclusionWords, options.ambient_occlusion);
  options.aspect = ParseAspect(map, options.aspect);
  ReadWord(map, "velt_renderer_antialiasing", kAntialiasingWords, options.antialiasing);
  // Scaling must be read before the resolution and the sharpness, since both depend on it.
  ReadWord(map, "velt_renderer_scaling", kScalingWords, options.scaling);
  ReadWord(map, "launcher_upscaling_quality", kUpscalingQualityWords, options.upscaling_quality);
  // With FSR 1 and NIS the quality decides the resolution.
  const double resolution =
      ValueAsDouble(map, "launcher_resolution_scale", ValueAsDouble(map, "velt_renderer_resolution_scale", 0));
  // The scale counts in units of 720 lines: 1.5 gives 1080. Any other scaling, or no scale, gives
  // 0.
  options.resolution_lines =
      options.scaling == Scaling::kBilinear && resolution > 0 ? RoundWithin(resolution * 720, 0, 100000) : 0;
  options.sharpness_index = NearestSharpnessIndex(options.scaling, ValueAsDouble(map, "velt_renderer_sharpness", -1));
  options.anisotropic_override = ParseAnisotropy(map, options.anisotropic_override);
  options.render_scale = ParseRenderScale(map, options.render_scale);
}

void ParseAudio(const KeyValueMap& map, StoredOptions& options) {
  Read(map, "audio_wasapi_exclusive", options.wasapi_exclusive);
  options.audio_output_device = ValueAsString(map, "audio_output_device");
  // For the output, "default" and empty mean the same. The microphones below keep the word, since
  // empty means none for them.
  if (options.audio_output_device == "default") options.audio_output_device.clear();
  ReadWord(map, "audio_channels", kAudioChannelsWords, options.audio_channels);
  options.audio_volume = std::clamp(ValueAsInt(map, "audio_volume", options.audio_volume), 0, 200);
  Read(map, "audio_mute_unfocused", options.mute_unfocused);
  for (int32_t i = 0; i < 2; ++i) {
    // Keys count from 1 and the arrays from 0, so usb_microphone_1 fills the first entry.
    const std::string key = "usb_microphone_" + std::to_string(i + 1);
    options.usb_microphone[i] = ValueAsString(map, key);
    options.usb_microphone_channel[i] =
        std::clamp(ValueAsInt(map, key + "_channel", options.usb_microphone_channel[i]), 0, 8);
    // The gain may be written with a fraction but is kept in whole decibels: 3.6 gives 4.
    options.usb_microphone_gain[i] =
        RoundWithin(ValueAsDouble(map, key + "_gain", options.usb_microphone_gain[i]), -40, 20);
  }
}

// A list that is present counts even when it is empty: the player took every key away.
template <typename Default>
void ParseKeyLists(const KeyValueMap& map, const std::string& prefix, KeyLists& lists, Default otherwise) {
  for (int32_t slot = 0; slot < kKeybindCount; ++slot) {
    // Raw would not do here, since it can't tell an empty list from a missing one, and only a
    // missing one may take the default.
    const auto found = map.find(prefix + kKeybindSlots[slot].name);
    lists[slot] = found == map.end() ? otherwise(slot) : Unescaped(found->second);
  }
}

void ParseControls(const KeyValueMap& map, StoredOptions& options) {
  Read(map, "mnk_mode", options.mnk_mode);
  Read(map, "mnk_mouse", options.mnk_mouse);
  options.mnk_sensitivity =
      static_cast<float>(std::clamp(ValueAsDouble(map, "mnk_sensitivity", options.mnk_sensitivity), 0.01, 10.0));
  // Only whether a target is there matters, not which one. Either of the two keys turns the tap
  // on.
  options.mnk_tap = !Raw(map, "mnk_tap_target").empty() || !Raw(map, "launcher_guitar_tap_target").empty();
  options.gamepad_tap = !Raw(map, "gamepad_tap_target").empty();
  // The flag is the opposite of the word: "guitar" gives false and another word true. The default
  // goes in negated and comes out negated again, so a missing key leaves it unchanged.
  options.gamepad_zn3_layout = !HasWord(map, "gamepad_guitar_layout", "guitar", !options.gamepad_zn3_layout);
  options.keyboard_zn3_layout = !HasWord(map, "keyboard_guitar_layout", "guitar", !options.keyboard_zn3_layout);
  options.gamepad_remap = ValueAsString(map, "gamepad_remap");
  options.gamepad_device_remap = ValueAsString(map, "gamepad_device_remap");
  options.gamepad_song_binds = ValueAsString(map, "gamepad_song_binds");
  options.gamepad_device_guitar_layout = ValueAsString(map, "gamepad_device_guitar_layout");
  options.gamepad_whammy_calibration = ValueAsString(map, "gamepad_whammy_calibration");
  options.gamepad_tilt_calibration = ValueAsString(map, "gamepad_tilt_calibration");
  options.gamepad_device_subtypes = ValueAsString(map, "gamepad_device_subtypes");

  KeyLists plain;
  // Keys without a prefix are read first because they are the fallback of the guitar lists:
  // launcher_guitar_keybind_a, then keybind_a, then the built-in keys. Drums and gamepad skip them
  // and go straight to their own defaults.
  ParseKeyLists(map, "", plain, DefaultKeyBinding);
  ParseKeyLists(map, "launcher_guitar_", options.keybinds, [&](int32_t slot) { return plain[slot]; });
  ParseKeyLists(map, "launcher_drums_", options.drum_keybinds, DrumKeyBinding);
  ParseKeyLists(map, "launcher_pad_", options.pad_keybinds,
                [](int32_t slot) { return kKeyboardPresets[0].keys[slot]; });
}

void ParseLauncher(const KeyValueMap& map, StoredOptions& options) {
  const int32_t language = ValueAsInt(map, "launcher_language", options.launcher_language);
  // The test asks whether the language is listed, not for its position, so Deutsch at position 0
  // passes. An unlisted number gives 0, the language of Windows.
  options.launcher_language = GameLanguageOfConsole(language) ? language : 0;
  Read(map, "launcher_check_updates", options.check_updates);
  Read(map, "launcher_beta_updates", options.beta_updates);
  // Read as 64 bits, since seconds since 1970 outgrow 32. A missing key gives 0, which means
  // never.
  options.last_update_check = std::strtoll(std::string(Raw(map, "launcher_last_update_check")).c_str(), nullptr, 10);
  Read(map, "launcher_ui_fullscreen", options.ui_fullscreen);
  Read(map, "launcher_ui_maximized", options.ui_maximized);
  Read(map, "launcher_ui_width", options.ui_width);
  Read(map, "launcher_ui_height", options.ui_height);
}

// Line ends of another kind, or what a failing disk leaves: the lines are not what they seem to be.
bool HasStrayControlBytes(std::string_view file) {
  for (size_t i = 0; i < file.size(); ++i) {
    // A carriage return is let off only right before a line feed. At the last byte substr gives
    // just that byte, so the look ahead stays within the text.
    const bool ends_line = file[i] == '\n' || file.substr(i, 2) == "\r\n";
    if (IsControlByte(file[i]) && file[i] != '\t' && !ends_line) return true;
  }
  return false;
}

}  // namespace

bool ReadKeyValues(std::string_view file, KeyValueMap& map) {
  constexpr std::string_view kByteOrderMark = "\xEF\xBB\xBF";
  // Left in place, the mark would become part of the first key, which would then not be found.
  if (file.starts_with(kByteOrderMark)) file.remove_prefix(kByteOrderMark.size());
  std::string section;
  // Stray bytes only lower the result; the lines are still read for what they hold.
  bool understood = !HasStrayControlBytes(file);
  while (!file.empty()) {
    const size_t end = file.find('\n');
    const std::string_view line = Trim(files::WithoutTomlComment(file.substr(0, end)));
    file = end == file.npos ? std::string_view() : file.substr(end + 1);
    if (line.starts_with('[') && line.ends_with(']')) {
      // The section becomes a prefix of the keys that follow: "vsync" under [video] is stored as
      // "video_vsync". It lasts until the next header.
      section = Trim(line.substr(1, line.size() - 2));
      continue;
    }
    // The first equals sign divides the line, so a value may hold more of them, as "keyboard=8"
    // does.
    const size_t equals = line.find('=');
    if (equals == line.npos) {
      // A line without an equals sign is fine only when nothing is left of it, as with a blank
      // line or a comment.
      understood &= line.empty();
      continue;
    }
    std::string key = Unquoted(Trim(line.substr(0, equals)));
    if (!section.empty()) key = section + "_" + key;
    // PlainText runs while the quotes are still on, and a key that came earlier, from this file or
    // one before, takes the new value.
    map.insert_or_assign(std::move(key), Unquoted(PlainText(Trim(line.substr(equals + 1)))));
  }
  return understood;
}

int32_t ValueAsInt(const KeyValueMap& map, std::string_view key, int32_t otherwise) {
  return LeadingNumber(Raw(map, key), otherwise);
}

bool ValueAsBool(const KeyValueMap& map, std::string_view key, bool otherwise) {
  const std::string_view value = Raw(map, key);
  // Only the exact words count. Anything else, such as "True" or 1, gives the default.
  return value == "true" || (value != "false" && otherwise);
}

double ValueAsDouble(const KeyValueMap& map, std::string_view key, double otherwise) {
  return Number(Raw(map, key)).value_or(otherwise);
}

std::string ValueAsString(const KeyValueMap& map, std::string_view key) { return Unescaped(Raw(map, key)); }

StoredOptions ParseOptions(const KeyValueMap& map, int32_t dpi) {
  StoredOptions options;
  // Only the lower end is limited, as the number of monitors isn't known here; ChosenMonitor
  // handles one that is too high.
  options.monitor = std::max(ValueAsInt(map, "monitor", options.monitor), 1);
  options.display_mode = ParseDisplayMode(map, options.display_mode);
  ParseWindowSize(map, dpi, options);
  options.use_vulkan = HasWord(map, "gpu_backend", "vulkan", options.use_vulkan);
  // Negated twice, as with the layouts: "immediate" turns vsync off, another word turns it on, and
  // a missing key keeps the default.
  options.vsync = !HasWord(map, "velt_renderer_present_mode", "immediate", !options.vsync);
  options.frame_rate = ParseFrameRate(map, options.frame_rate);
  Read(map, "launcher_any_frame_rate", options.any_frame_rate);
  options.game_language = GameLanguageOfConsole(ValueAsInt(map, "user_language", 0)).value_or(DefaultGameLanguage());
  options.gpu_adapter = ValueAsString(map, "gpu_adapter");
  Read(map, "debug_hotkeys", options.debug_hotkeys);
  for (int32_t i = 0; i < game::kToggleCount; ++i) {
    // The default comes from the table, because the record's own array starts with every toggle
    // off.
    options.game_toggles[i] = ValueAsBool(map, game::kToggles[i].key, game::kToggles[i].initial);
  }
  // Results land in the order of kChoices, so a position from ChoiceIndex fits both arrays.
  std::ranges::transform(game::kChoices, options.game_choices.begin(),
                         [&](const game::Choice& choice) { return ParseChoice(map, choice); });
  ParseRenderer(map, options);
  ParseAudio(map, options);
  ParseControls(map, options);
  ParseLauncher(map, options);
  return options;
}

}  // namespace launcher
