/*
 * Derives values from the options record, puts parts of it back to their defaults and saves it.
 * The resets take plain fields from a fresh StoredOptions and table settings from the rows of the
 * groups they name. They change the record in memory only; Save writes it out, after a copy of any
 * file that loading could not fully understand.
 */
#include "launcher/options/options.h"

#include <algorithm>
#include <iterator>

#include "files/files.h"
#include "launcher/options/languages.h"
#include "launcher/options/options_file.h"

namespace launcher {

using enum game::ToggleGroup;

const MonitorEntry& Options::ChosenMonitor() const {
  // Static, because a reference to it is returned and must outlive the call.
  static const MonitorEntry none = [] {
    MonitorEntry entry;
    entry.size = {1280, 720};
    return entry;
  }();
  if (monitors.empty()) return none;
  // The number counts from 1 and may name a screen that is gone, so it is clamped: 3 with two
  // monitors gives the second, 0 gives the first. The reference holds only until the list changes.
  return monitors[std::min<size_t>(monitors.size(), std::max(monitor, 1)) - 1];
}

Size Options::OutputSize() const {
  return display_mode == DisplayMode::kWindow ? Size{window_width, window_height} : ChosenMonitor().size;
}

std::pair<int32_t, int32_t> Options::XenosScale() const {
  return render_scale != 0 ? std::pair(render_scale, render_scale) : AutoXenosScale(OutputSize());
}

// Settings of other groups keep their values. A group without rows may be named and changes
// nothing.
void Options::ResetGameSettings(std::initializer_list<game::ToggleGroup> groups) {
  const auto in_groups = [&](game::ToggleGroup group) { return std::ranges::find(groups, group) != groups.end(); };
  for (int32_t i = 0; i < game::kToggleCount; ++i) {
    if (in_groups(game::kToggles[i].group)) game_toggles[i] = game::kToggles[i].initial;
  }
  for (int32_t i = 0; i < game::kChoiceCount; ++i) {
    if (in_groups(game::kChoices[i].group)) game_choices[i] = game::DefaultChoice(game::kChoices[i]);
  }
}

void Options::ResetHighway() { ResetGameSettings({kHighwayShape, kHighwayLook, kHighwayExtras}); }
void Options::ResetGameplay() { ResetGameSettings({kGameplay}); }
void Options::ResetStage() { ResetGameSettings({kStage, kStageExtras}); }
void Options::ResetSound() { ResetGameSettings({kSound}); }
void Options::ResetEffects() { ResetGameSettings({kEffects}); }

void Options::ResetTools() {
  debug_hotkeys = false;
  ResetGameSettings({kTools});
}

void Options::ResetDisplay() {
  const StoredOptions initial;
  monitor = initial.monitor;
  display_mode = initial.display_mode;
  window_width = initial.window_width;
  window_height = initial.window_height;
  aspect = initial.aspect;
  frame_rate = initial.frame_rate;
  vsync = initial.vsync;
  ResetGameSettings({kDisplay});
}

void Options::ResetGraphics() {
  const StoredOptions initial;
  velt_renderer = initial.velt_renderer;
  use_vulkan = initial.use_vulkan;
  gpu_adapter = initial.gpu_adapter;
  resolution_lines = initial.resolution_lines;
  render_scale = initial.render_scale;
  antialiasing = initial.antialiasing;
  scaling = initial.scaling;
  upscaling_quality = initial.upscaling_quality;
  sharpness_index = initial.sharpness_index;
  anisotropic_override = initial.anisotropic_override;
  ambient_occlusion = initial.ambient_occlusion;
  ResetGameSettings({kGraphics});
}

// The microphones stay as they are, and so do the table settings of kSound, which ResetSound
// handles.
void Options::ResetAudio() {
  const StoredOptions initial;
  audio_output_device = initial.audio_output_device;
  audio_channels = initial.audio_channels;
  audio_volume = initial.audio_volume;
  mute_unfocused = initial.mute_unfocused;
  wasapi_exclusive = initial.wasapi_exclusive;
}

void Options::ResetGame() {
  launcher_language = 0;
  // A fresh record would say 0, which is Deutsch, so the language comes from Windows instead.
  game_language = DefaultGameLanguage();
  ResetGameSettings({kStart, kMenus});
}

// Only the guitar's lists go back; those for drums and gamepad stay, as does mnk_mode.
void Options::ResetKeyBindings() {
  for (int32_t slot = 0; slot < kKeybindCount; ++slot) keybinds[slot] = DefaultKeyBinding(slot);
  const StoredOptions initial;
  keyboard_zn3_layout = initial.keyboard_zn3_layout;
  mnk_mouse = initial.mnk_mouse;
  mnk_tap = initial.mnk_tap;
  mnk_sensitivity = initial.mnk_sensitivity;
}

void Options::ApplyDrumKeys() {
  for (int32_t slot = 0; slot < kKeybindCount; ++slot) drum_keybinds[slot] = DrumKeyBinding(slot);
}

int32_t Options::MatchingKeyboardPreset() const {
  // All 24 lists must match as text, so "Space,Semicolon" in place of "Semicolon,Space" already
  // counts as the player's own keys.
  const auto found = std::ranges::find_if(
      kKeyboardPresets, [&](const KeyboardPreset& preset) { return std::ranges::equal(preset.keys, pad_keybinds); });
  return found == kKeyboardPresets.end() ? -1 : static_cast<int32_t>(found - kKeyboardPresets.begin());
}

void Options::ApplyKeyboardPreset(int32_t preset) {
  // The -1 of MatchingKeyboardPreset is let through here and changes nothing.
  if (preset < 0 || preset >= std::ssize(kKeyboardPresets)) return;
  std::ranges::copy(kKeyboardPresets[preset].keys, pad_keybinds.begin());
}

bool Options::KeyboardIsDrumKit() const {
  return LookUpDeviceSubtype(gamepad_device_subtypes, "keyboard") == DeviceKind::kDrumKit;
}

bool Options::KeyboardIsGamepad() const {
  return LookUpDeviceSubtype(gamepad_device_subtypes, "keyboard") == DeviceKind::kGamepad;
}

bool Options::Save() {
  // The copy comes first, since the new file would drop what loading didn't understand. If it
  // fails, nothing is written and the flag stays set, so the next save tries again. Once it has
  // succeeded, a failed write below doesn't lead to a second copy.
  if (file_unread && !files::KeepCopy(path)) return false;
  file_unread = false;
  std::string saved;
  // Only an unreadable file stops the save; a missing one goes on to be written.
  if (files::ReadWhole(path, saved) == files::ReadResult::kUnreadable) return false;  // it has been waited for
  // Not without need: a program that looks into every new file would keep the game from reading it.
  const std::string text = FormatOptions(*this);
  return text == saved || files::ReplaceWhole(path, text);
}

int32_t DefaultGameLanguage() { return GameLanguageOfConsole(WindowsLanguage()).value_or(kGameEnglish); }

}  // namespace launcher
