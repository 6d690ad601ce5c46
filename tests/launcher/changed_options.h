// Options that a player has changed, every one of them: a key that is misspelt in the reader or the writer shows, and
// so does a reset that takes too much or too little.
#pragma once

#include "launcher/options/options.h"

// Gives the options values that a player could have set, so that a round trip through the file or
// a reset can be compared field by field. An option shows a mistake only if its value here differs
// from its default: a new field needs a line here, and a changed default may need another value.
// Toggles and choices are changed relative to what they hold, so a second call would turn them
// back.
inline void ChangeAll(launcher::StoredOptions& options) {
  using namespace launcher;
  options.monitor = 2;
  options.display_mode = DisplayMode::kWindow;
  options.window_width = 2800;
  options.window_height = 1500;
  options.render_scale = 3;
  options.frame_rate = 144;
  options.any_frame_rate = true;
  options.anisotropic_override = 2;
  options.use_vulkan = true;
  options.vsync = false;
  options.velt_renderer = false;
  options.antialiasing = Antialiasing::kFxaa;
  options.aspect = 2.3889;
  options.resolution_lines = 900;
  options.upscaling_quality = UpscalingQuality::kUltraQuality;
  options.sharpness_index = 2;
  options.ambient_occlusion = AmbientOcclusion::kHigh;
  options.game_language = 2;
  for (bool& toggle : options.game_toggles) toggle = !toggle;
  for (int32_t i = 0; i < game::kChoiceCount; ++i) {
    // A choice at its first value goes to its last one, any other goes to the first, so the index
    // stays in range whatever the default is.
    options.game_choices[i] = options.game_choices[i] == 0 ? game::kChoices[i].values.size() - 1 : 0;
  }
  options.wasapi_exclusive = true;
  // Quotes, backslashes and a number sign mean something in TOML; the text comes back whole only
  // if the writer escapes them.
  options.audio_output_device = R"(A 12" \loud\ # device)";
  options.audio_channels = AudioChannels::kMono;
  options.audio_volume = 150;
  options.mute_unfocused = true;
  options.gpu_adapter = "10DE:2684";
  options.debug_hotkeys = true;
  options.mnk_mode = options.mnk_mouse = options.mnk_tap = options.gamepad_tap = true;
  options.gamepad_zn3_layout = options.keyboard_zn3_layout = false;
  options.mnk_sensitivity = 2.5f;
  for (int32_t slot = 0; slot < kKeybindCount; ++slot) {
    // Each slot has its own key and each of the three lists its own modifier, so a mix-up of slots
    // or lists shows.
    const std::string key = "F" + std::to_string(slot);
    options.keybinds[slot] = key;
    options.drum_keybinds[slot] = "Shift+" + key;
    options.pad_keybinds[slot] = "Ctrl+" + key;
  }
  options.gamepad_remap = "a:b";
  options.gamepad_device_remap = "pad=a:b";
  options.gamepad_song_binds = "pad=star:x";
  options.gamepad_device_guitar_layout = "pad=zn3";
  options.gamepad_whammy_calibration = "pad=rx:1:2";
  options.gamepad_tilt_calibration = "pad=ax:1:2";
  // The two microphones differ in name, channel and gain, so it shows when they are swapped.
  options.usb_microphone = {"default", "Mic"};
  options.usb_microphone_channel = {1, 8};
  options.usb_microphone_gain = {-12, 6};
  options.gamepad_device_subtypes = "keyboard=1";
  options.launcher_language = 3;
  options.check_updates = false;
  options.beta_updates = true;
  // More than 32 bits can hold, so a reader that cuts the number shows.
  options.last_update_check = 5'000'000'000;
  options.ui_fullscreen = false;
  options.ui_maximized = true;
  options.ui_width = 1200;
  options.ui_height = 800;
}
