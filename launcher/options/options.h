// Every setting that the player can change and that lasts between runs, with the facts about the machine that the
// Settings pages need. One record lives for the whole run, in the App; rows edit its fields and save it at once.
#pragma once

#include <array>
#include <cstdint>
#include <initializer_list>
#include <string>
#include <utility>
#include <vector>

#include "launcher/options/choices.h"
#include "launcher/options/displays.h"
#include "launcher/options/game_settings.h"
#include "launcher/options/keyboard.h"

namespace launcher {

inline constexpr const char* kOptionsFileName = "quor_options.toml";

enum class DisplayMode : int32_t { kExclusive = 0, kBorderless = 1, kWindow = 2 };

struct StoredOptions {
  int32_t monitor = 1;  // 1 = first entry of `monitors`
  DisplayMode display_mode = DisplayMode::kBorderless;
  int32_t window_width = 1280;  // the game's window, in device pixels
  int32_t window_height = 720;
  int32_t render_scale = 0;  // 0 automatic, 1 to 3
  int32_t frame_rate = 60;
  bool any_frame_rate = false;
  int32_t anisotropic_override = 5;  // 0, 2, 3, 4 or 5
  bool use_vulkan = false;           // the emulated GPU's interface: Vulkan, else Direct3D 12
  bool vsync = true;
  bool velt_renderer = true;
  Antialiasing antialiasing = Antialiasing::kSmaa;
  double aspect = 0.0;           // width / height; 0 = the screen's
  int32_t resolution_lines = 0;  // 0 = the screen's or the window's
  Scaling scaling = Scaling::kBilinear;
  UpscalingQuality upscaling_quality = UpscalingQuality::kQuality;
  int32_t sharpness_index = 0;  // 0 to 3, into the scaling's table
  AmbientOcclusion ambient_occlusion = AmbientOcclusion::kOff;
  int32_t game_language = 0;  // 0 Deutsch, 1 English, 2 Español, 3 Français, 4 Italiano
  std::array<bool, game::kToggleCount> game_toggles{};
  std::array<int32_t, game::kChoiceCount> game_choices = game::DefaultChoices();
  bool wasapi_exclusive = false;
  std::string audio_output_device;  // empty = the system's
  AudioChannels audio_channels = AudioChannels::kAutomatic;
  int32_t audio_volume = 100;  // percent, 0 to 200
  bool mute_unfocused = false;
  std::string gpu_adapter;  // "10DE:2684"; empty = automatic
  bool debug_hotkeys = false;
  bool mnk_mode = false;     // keyboard and mouse play
  bool mnk_mouse = false;    // the mouse moves the camera
  bool mnk_tap = false;      // keyboard play taps "dpad_down"
  bool gamepad_tap = false;  // gamepad play taps "dpad_down"
  bool gamepad_zn3_layout = true;
  bool keyboard_zn3_layout = true;
  float mnk_sensitivity = 1.0f;  // 0.01 to 10
  KeyLists keybinds;             // the keyboard as a guitar
  KeyLists drum_keybinds;        // as a drum kit
  KeyLists pad_keybinds;         // as a gamepad
  std::string gamepad_remap;
  std::string gamepad_device_remap;
  std::string gamepad_song_binds;
  std::string gamepad_device_guitar_layout;
  std::string gamepad_whammy_calibration;
  std::string gamepad_tilt_calibration;
  std::array<std::string, 2> usb_microphone;        // "default" = the system's, empty = none
  std::array<int32_t, 2> usb_microphone_channel{};  // 0 all mixed, 1 to 8
  std::array<int32_t, 2> usb_microphone_gain{};     // dB, -40 to 20
  std::string gamepad_device_subtypes;              // what each device plays: see keyboard.h
  int32_t launcher_language = 0;                    // 0 = the Windows display language's
  bool check_updates = true;
  bool beta_updates = false;
  int64_t last_update_check = 0;  // seconds since 1970, 0 = never
  bool ui_fullscreen = true;      // the launcher's own window
  bool ui_maximized = false;
  int32_t ui_width = 0;  // 0 = none recorded
  int32_t ui_height = 0;

  bool operator==(const StoredOptions&) const = default;
};

struct Options : StoredOptions {
  // What loading finds out about the machine; no file holds it.
  std::vector<MonitorEntry> monitors;  // primary first
  std::vector<AdapterEntry> adapters;
  std::vector<Size> display_modes;  // window sizes offered on the chosen monitor
  int32_t dpi = 96;                 // of the first monitor
  bool vulkan_present = false;
  std::wstring path;  // of the options file, beside the launcher
  // Not all of the options file could be read or understood: it is copied aside before the first save.
  bool file_unread = false;

  // Reads quor.toml and then quor_options.toml of the launcher's folder and lists the monitors and adapters. Never
  // fails: what can't be read keeps its default.
  static Options Load(const std::wstring& exe_folder);
  // Replaces the options file; false leaves the old file whole.
  bool Save();

  const MonitorEntry& ChosenMonitor() const;
  Size OutputSize() const;  // the window's in window mode, else the chosen monitor's
  std::pair<int32_t, int32_t> XenosScale() const;
  void OnMonitorChanged();  // brings display_modes, frame_rate and the window size into line

  void ResetGameSettings(std::initializer_list<game::ToggleGroup> groups);
  void ResetHighway();
  void ResetGameplay();
  void ResetStage();
  void ResetSound();
  void ResetTools();
  void ResetDisplay();
  void ResetGraphics();
  void ResetEffects();
  void ResetAudio();
  void ResetGame();

  void ResetKeyBindings();  // the plain set and what belongs to it
  void ApplyDrumKeys();
  int32_t MatchingKeyboardPreset() const;  // -1 = the player's own keys
  void ApplyKeyboardPreset(int32_t preset);
  bool KeyboardIsDrumKit() const;
  bool KeyboardIsGamepad() const;
};

// The game language that the Windows display language asks for.
int32_t DefaultGameLanguage();

}  // namespace launcher
