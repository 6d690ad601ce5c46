/*
 * Turns an Options record into the text of the options file, and judges whether rewriting a file
 * would drop keys. FormatOptions hands one Lines buffer to the Format functions in turn, so call
 * order is key order, and line ends become Windows ones in a last pass. LosesSettings reads a
 * file's keys and looks them up in WrittenKeys, which learns its list by running FormatOptions on
 * a made-up record. A key written under a condition needs that record to meet the condition, or
 * files holding it count as losing settings.
 */
#include <algorithm>
#include <array>
#include <cmath>
#include <cstdio>

#include "files/texts.h"
#include "files/window_size.h"
#include "launcher/options/languages.h"
#include "launcher/options/options_file.h"

namespace launcher {
namespace {

constexpr const char* kHeader =
    R"(# Velloran Corvenna Launcher options ("Velloran Corvenna Launcher.exe"): written whenever a
# setting changes. Quorvane.exe loads them at startup, after quor.toml, without
# showing any window.
# Command line options (for example those of a Steam shortcut) win over these.
# monitor: 1 = primary, 2.. = the others (SDL order).
# launcher_*: launcher only. launcher_render_scale is the choice ("auto" or 1-3); the
# actual scale is draw_resolution_scale_x/y (with "auto", computed for the monitor or the
# window). launcher_window_*: the chosen window size, kept even when playing fullscreen
# (window_width/height are not written then: they are the console video mode).
# launcher_ui_*: the launcher's own window. launcher_language: its texts' language (1 English,
# 3 German, 4 French, 5 Spanish, 6 Italian; 0 = the Windows display language's).
)";

constexpr const char* kAboutSize =
    R"(# velt_renderer_fill_screen: VeltRenderer fills a screen or window that is not 16:9 (true), or keeps
# 16:9 with bars (false). velt_renderer_aspect: with it, the image's aspect ratio (0 = the screen's;
# 2.3889 = 21:9, 3.5556 = 32:9, with bars where the screen differs). velt_renderer_resolution_scale: its
# internal resolution, as a multiple of the game's frame height (2 = twice its lines); 0 = the screen's or
# the window's.
)";

constexpr const char* kAboutScaling =
    R"(# velt_renderer_scaling: bilinear, fsr (AMD FSR 1) or nis (NVIDIA Image Scaling), when the internal
# resolution is lower than the screen's. velt_renderer_sharpness: 0 to 1 (0 none), or -1 for the
# filter's default (bilinear none, fsr RCAS at 0.2 stops, nis 0.5); AMD CAS sharpens the bilinear image.
# launcher_upscaling_quality: the launcher's Quality row (native, ultra_quality, quality, balanced,
# performance, ultra_performance), which sets the internal resolution with fsr and nis.
)";

constexpr const char* kAboutAntialiasing = "# velt_renderer_antialiasing: smaa, fxaa or off.\n";

constexpr const char* kAboutKeyboard =
    R"(# Keyboard and mouse: mnk_mode plays with them; mnk_mouse moves the camera (the right stick) with the
# mouse, mnk_sensitivity its speed; keybind_*: each control's keys, comma-separated alternatives.
)";

constexpr const char* kAboutMicrophones =
    R"(# Singing: usb_microphone_1/2 are the recording devices of the game's two microphones ("default" = the
# system's, empty = none); usb_microphone_*_channel the channel each takes (0 = all mixed), *_gain its
# gain in dB;
# gamepad_device_subtypes (below) each controller's part.
)";

// Builds the file line by line.
class Lines {
 public:
  void Comment(const char* lines) { text_ += lines; }
  // The value goes in as it is, so the caller must pass something the file's syntax takes: a
  // number, true or false, or text already quoted.
  void Bare(std::string_view key, std::string_view value) { (((text_ += key) += " = ") += value) += '\n'; }
  void Number(std::string_view key, int64_t value) { Bare(key, std::to_string(value)); }
  void Switch(std::string_view key, bool value) { Bare(key, value ? "true" : "false"); }
  // EscapeQuoted drops line feeds and escapes quotes, so a value can't end its own line or string
  // early.
  void Quoted(std::string_view key, std::string_view value) { Bare(key, '"' + EscapeQuoted(value) + '"'); }
  void Decimals(std::string_view key, const char* format, double value) {
    char text[64];
    std::snprintf(text, sizeof text, format, value);
    Bare(key, text);
  }
  void KeyLists(std::string_view prefix, const launcher::KeyLists& lists) {
    for (int32_t slot = 0; slot < kKeybindCount; ++slot) {
      Quoted(std::string(prefix) + kKeybindSlots[slot].name, lists[slot]);
    }
  }

  // Puts a return before every line feed; text that already held returns would get them twice, so
  // the lines are built with plain line feeds.
  std::string WithWindowsLineEnds() const {
    std::string result;
    result.reserve(text_.size() + 256);
    for (const char letter : text_) {
      if (letter == '\n') result += '\r';
      result += letter;
    }
    return result;
  }

 private:
  std::string text_;
};

template <typename Value, size_t count>
const char* Word(const std::array<const char*, count>& words, Value value) {
  // A value outside the list takes the nearest end: with three words, 7 gives the last and -1 the
  // first. The words must stand in the enum's order, and the list can't be empty.
  return words[std::clamp<int32_t>(static_cast<int32_t>(value), 0, count - 1)];
}

// "2", "1.5", "0.694444"
std::string ShortNumber(double value) {
  char text[32];
  std::snprintf(text, sizeof text, "%.6f", value);
  std::string number = text;
  // Trailing zeros go up to the point, then the point itself: 1.500000 gives 1.5, 2.000000 gives
  // "2." and then 2. The point stops the trimming, so 10 keeps its zero.
  number.erase(number.find_last_not_of('0') + 1);
  if (number.ends_with('.')) number.pop_back();
  return number;
}

void FormatDisplay(const Options& options, Lines& lines) {
  const bool windowed = options.display_mode == DisplayMode::kWindow;
  // The file takes logical pixels; the 16:9 test below uses the record's own sizes, before
  // conversion.
  const int32_t width = files::ToLogicalPixels(options.window_width, options.dpi);
  const int32_t height = files::ToLogicalPixels(options.window_height, options.dpi);
  lines.Number("monitor", options.monitor);
  lines.Switch("fullscreen", !windowed);
  lines.Switch("fullscreen_exclusive", options.display_mode == DisplayMode::kExclusive);
  if (windowed) {
    lines.Number("window_width", width);
    lines.Number("window_height", height);
    // A 2560x1080 window is not 16:9, so the video mode is written as 1920x1080; a 1600x900 window
    // leaves these two keys out.
    if (!IsSixteenByNine({options.window_width, options.window_height})) {
      lines.Number("video_mode_width", 1920);
      lines.Number("video_mode_height", 1080);
    }
  }
  lines.Number("launcher_window_width", width);
  lines.Number("launcher_window_height", height);
  if (options.render_scale == 0) {
    lines.Quoted("launcher_render_scale", "auto");
  } else {
    lines.Number("launcher_render_scale", options.render_scale);
  }
  lines.Number("resolution_scale", 1);
  // VeltRenderer has its own resolution key, so the draw scale stays 1 by 1 with it, whatever
  // launcher_render_scale says.
  const auto [x, y] = options.velt_renderer ? std::pair(1, 1) : options.XenosScale();
  lines.Number("draw_resolution_scale_x", x);
  lines.Number("draw_resolution_scale_y", y);
  lines.Quoted("gpu_backend", options.use_vulkan ? "vulkan" : "d3d12");
  lines.Quoted("velt_renderer_present_mode", options.vsync ? "vsync" : "immediate");
  // One vsync choice sets the keys of both backends, so it holds when gpu_backend changes;
  // vblank_follows_display runs opposite to the three switches before it.
  lines.Switch("d3d12_allow_variable_refresh_rate_and_tearing", !options.vsync);
  lines.Switch("vulkan_allow_present_mode_immediate", !options.vsync);
  lines.Switch("vulkan_allow_present_mode_fifo_relaxed", !options.vsync);
  lines.Switch("vblank_follows_display", options.vsync);
  if (options.any_frame_rate) lines.Switch("launcher_any_frame_rate", true);
  lines.Number("quor_frame_rate", options.frame_rate);
  // This and present_letterbox are exact opposites: at 16:9 false and true, at 2.3889 true and
  // false.
  lines.Switch("quor_ultrawide", !RatiosEqual(options.aspect, 16.0 / 9.0));
  lines.Switch("present_letterbox", RatiosEqual(options.aspect, 16.0 / 9.0));
}

void FormatGame(const Options& options, Lines& lines) {
  // game_language is a position in kConsoleLanguages, not the number written; a position out of
  // range takes the nearest end.
  lines.Number("user_language",
               kConsoleLanguages[std::clamp<int32_t>(options.game_language, 0, kConsoleLanguages.size() - 1)]);
  for (int32_t i = 0; i < game::kToggleCount; ++i) lines.Switch(game::kToggles[i].key, options.game_toggles[i]);
  for (int32_t i = 0; i < game::kChoiceCount; ++i) {
    const game::Choice& choice = game::kChoices[i];
    const char* value = choice.values[std::clamp<int32_t>(options.game_choices[i], 0, choice.values.size() - 1)];
    choice.words ? lines.Quoted(choice.key, value) : lines.Bare(choice.key, value);
  }
}

void FormatAudio(const Options& options, Lines& lines) {
  lines.Switch("audio_wasapi_exclusive", options.wasapi_exclusive);
  lines.Quoted("audio_output_device", options.audio_output_device);
  lines.Quoted("audio_channels", Word(kAudioChannelsWords, options.audio_channels));
  lines.Number("audio_volume", std::clamp(options.audio_volume, 0, 200));
  lines.Switch("audio_mute_unfocused", options.mute_unfocused);
}

// Gives the internal height in lines, 0 standing for the output's own. Scaling other than bilinear
// derives it from the quality; bilinear uses the stored choice, or 0 if the output doesn't offer
// it.
int32_t InternalLines(const Options& options, Size output, UpscalingQuality quality) {
  if (options.scaling != Scaling::kBilinear) return LinesForQuality(output, options.aspect, quality);
  // Those that the output doesn't offer were chosen for a larger one.
  const int32_t lines = options.resolution_lines;
  const std::vector<int32_t> offered = OfferedInternalLines(output, options.aspect, lines);
  return std::ranges::find(offered, lines) == offered.end() ? 0 : lines;
}

void FormatRenderer(const Options& options, Lines& lines) {
  const Size output = options.OutputSize();
  // Worked out once, so the internal lines and the quality word written below come from the same
  // value even when it differs from the stored quality.
  const UpscalingQuality quality =
      EffectiveUpscalingQuality(options.scaling, options.upscaling_quality, output, options.aspect);
  const int32_t internal_lines = InternalLines(options, output, quality);
  const bool letterboxed = RatiosEqual(options.aspect, 16.0 / 9.0);

  lines.Quoted("gpu_adapter", options.gpu_adapter);
  lines.Switch("debug_hotkeys", options.debug_hotkeys);
  lines.Number("anisotropic_override", options.anisotropic_override);
  lines.Switch("velt_renderer", options.velt_renderer);
  lines.Comment(kAboutSize);
  lines.Switch("velt_renderer_fill_screen", !letterboxed);
  lines.Decimals("velt_renderer_aspect", "%.4f", letterboxed ? 0 : std::max(options.aspect, 0.0));
  // 720 lines are a scale of 1: 1080 gives 1.5, 1440 gives 2, and 0 stays 0, the screen's.
  lines.Bare("velt_renderer_resolution_scale", ShortNumber(std::max(internal_lines, 0) / 720.0));
  // They differ only when InternalLines fell back to 0. With 2160 chosen and not offered, the
  // renderer's scale is 0 and this key keeps 3.
  if (options.scaling == Scaling::kBilinear && internal_lines != options.resolution_lines) {
    lines.Bare("launcher_resolution_scale", ShortNumber(options.resolution_lines / 720.0));  // waits for its monitor
  }
  lines.Comment(kAboutScaling);
  lines.Quoted("velt_renderer_scaling", Word(kScalingWords, options.scaling));
  lines.Decimals("velt_renderer_sharpness", "%g", SharpnessValue(options.scaling, options.sharpness_index));
  lines.Quoted("launcher_upscaling_quality", Word(kUpscalingQualityWords, quality));
  lines.Comment(kAboutAntialiasing);
  lines.Quoted("velt_renderer_antialiasing", Word(kAntialiasingWords, options.antialiasing));
  lines.Quoted("velt_renderer_ao", Word(kAmbientOcclusionWords, options.ambient_occlusion));
}

void FormatControls(const Options& options, Lines& lines) {
  const DeviceKind keyboard = LookUpDeviceSubtype(options.gamepad_device_subtypes, "keyboard");
  const auto tap_target = [](bool on) { return on ? "dpad_down" : ""; };
  const auto layout = [](bool zn3) { return zn3 ? "zn3" : "guitar"; };
  lines.Comment(kAboutKeyboard);
  lines.Switch("mnk_mode", options.mnk_mode);
  lines.Switch("mnk_mouse", options.mnk_mouse);
  // Drums leave the tap target empty even with mnk_tap on; launcher_guitar_tap_target below keeps
  // the choice.
  lines.Quoted("mnk_tap_target", tap_target(options.mnk_tap && keyboard != DeviceKind::kDrumKit));
  lines.Quoted("gamepad_tap_target", tap_target(options.gamepad_tap));
  lines.Quoted("gamepad_guitar_layout", layout(options.gamepad_zn3_layout));
  lines.Quoted("keyboard_guitar_layout", layout(options.keyboard_zn3_layout));
  lines.Decimals("mnk_sensitivity", "%.2f", options.mnk_sensitivity);
  // The game reads the plain keys: they are those of what the keyboard plays.
  lines.KeyLists("", keyboard == DeviceKind::kDrumKit   ? options.drum_keybinds
                     : keyboard == DeviceKind::kGamepad ? options.pad_keybinds
                                                        : options.keybinds);
  // These two sets are written whatever the keyboard plays, so the one not in the plain keys isn't
  // lost.
  lines.KeyLists("launcher_drums_", options.drum_keybinds);
  lines.KeyLists("launcher_pad_", options.pad_keybinds);
  // With a guitar the plain keys already hold keybinds, and mnk_tap_target the tap choice, so
  // neither needs a second copy.
  if (keyboard != DeviceKind::kGuitar) {  // what waits for it to play guitar again
    lines.KeyLists("launcher_guitar_", options.keybinds);
    lines.Quoted("launcher_guitar_tap_target", tap_target(options.mnk_tap));
  }
  lines.Quoted("gamepad_remap", options.gamepad_remap);
  lines.Quoted("gamepad_device_remap", options.gamepad_device_remap);
  lines.Quoted("gamepad_song_binds", options.gamepad_song_binds);
  lines.Quoted("gamepad_device_guitar_layout", options.gamepad_device_guitar_layout);
  lines.Quoted("gamepad_whammy_calibration", options.gamepad_whammy_calibration);
  lines.Quoted("gamepad_tilt_calibration", options.gamepad_tilt_calibration);
  lines.Comment(kAboutMicrophones);
  for (int32_t i = 0; i < 2; ++i) {
    const std::string key = "usb_microphone_" + std::to_string(i + 1);
    lines.Quoted(key, options.usb_microphone[i]);
    lines.Number(key + "_channel", options.usb_microphone_channel[i]);
    lines.Number(key + "_gain", options.usb_microphone_gain[i]);
  }
  lines.Quoted("gamepad_device_subtypes", options.gamepad_device_subtypes);
}

void FormatLauncher(const Options& options, Lines& lines) {
  lines.Number("launcher_language", options.launcher_language);
  lines.Switch("launcher_check_updates", options.check_updates);
  lines.Switch("launcher_beta_updates", options.beta_updates);
  if (options.last_update_check > 0) lines.Number("launcher_last_update_check", options.last_update_check);
  lines.Switch("launcher_ui_fullscreen", options.ui_fullscreen);
  lines.Switch("launcher_ui_maximized", options.ui_maximized);
  // The two sizes are written together or not at all, so a lone width is never stored.
  if (options.ui_width > 0 && options.ui_height > 0) {
    lines.Number("launcher_ui_width", options.ui_width);
    lines.Number("launcher_ui_height", options.ui_height);
  }
}

// Every key that some record writes.
const KeyValueMap& WrittenKeys() {
  // Built on the first call and kept. FormatOptions doesn't call back here, so the initialization
  // can't re-enter itself.
  static const KeyValueMap keys = [] {
    Options options;
    // The values set from here on open branches that the defaults may leave closed; window mode
    // brings window_width and window_height.
    options.display_mode = DisplayMode::kWindow;
    // A square window is not 16:9, which brings the video_mode keys.
    options.window_height = options.window_width;
    options.any_frame_rate = true;
    // Too many lines for an output to offer, so launcher_resolution_scale is written; that branch
    // also needs bilinear scaling, left here at its default.
    options.resolution_lines = 10000;
    // A keyboard that is no guitar brings the launcher_guitar keys.
    options.gamepad_device_subtypes = "keyboard=1";
    options.last_update_check = options.ui_width = options.ui_height = 1;
    KeyValueMap written{{"fullscreen_borderless_window", ""}};  // what earlier versions wrote
    ReadKeyValues(FormatOptions(options), written);
    return written;
  }();
  return keys;
}

}  // namespace

// Without the cast, bytes from 0x80 up are negative where char is signed: they would count as
// below 0x20, and UTF-8 letters would be erased.
bool IsControlByte(char letter) { return static_cast<unsigned char>(letter) < 0x20 || letter == 0x7F; }

// Drops tabs and line feeds as well, so the result is one line: "a", a line feed and "b" give
// "ab".
std::string PlainText(std::string_view text) {
  std::string plain = files::WithoutInvalidUtf8(text);
  std::erase_if(plain, IsControlByte);
  return plain;
}

// Gives the inside of a quoted string, without the quotes around it: C:\mic becomes C:\\mic.
std::string EscapeQuoted(std::string_view text) {
  std::string result;
  for (const char letter : PlainText(text)) {
    if (letter == '"' || letter == '\\') result += '\\';
    result += letter;
  }
  return result;
}

// True when the text can't be parsed or has a key outside WrittenKeys. Values aren't compared, so
// a known key with an odd value doesn't count.
bool LosesSettings(std::string_view file) {
  KeyValueMap values;
  const bool understood = ReadKeyValues(file, values);
  return !understood ||
         !std::ranges::all_of(values, [](const auto& pair) { return WrittenKeys().contains(pair.first); });
}

std::string FormatOptions(const Options& options) {
  Lines lines;
  lines.Comment(kHeader);
  FormatDisplay(options, lines);
  FormatGame(options, lines);
  FormatAudio(options, lines);
  FormatRenderer(options, lines);
  FormatControls(options, lines);
  FormatLauncher(options, lines);
  return lines.WithWindowsLineEnds();
}

}  // namespace launcher
