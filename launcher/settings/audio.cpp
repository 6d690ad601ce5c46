// Settings: Audio. Where the game's sound plays and how.
#include <SDL3/SDL_timer.h>

#include "launcher/settings/categories.h"
#include "launcher/settings/device_choice.h"
#include "launcher/settings/page_state.h"

namespace launcher {
namespace {

// The options field named here is the one that the switch row changes. The row itself is built by
// SwitchRow in AddAudioRows.
constexpr SwitchSetting kMuteInBackground = {"audio_mute_unfocused", &Options::mute_unfocused, text::kMuteInBackground,
                                             text::kMuteInBackgroundDescription, text::kMuteInBackgroundHelp};
constexpr SwitchSetting kLowLatency = {"audio_exclusive", &Options::wasapi_exclusive, text::kLowLatencyAudio,
                                       text::kLowLatencyAudioDescription, text::kLowLatencyAudioHelp};

// Offers the default output followed by the playback devices known at this moment. A name serves
// both as the text shown and as the value stored, so a device is recognised again by its name
// alone.
void AddOutput(const RowContext& context) {
  const Strings& strings = context.app.strings;
  SettingRow row = {.key = "audio_output",
                    .label = strings[text::kOutputDevice],
                    .description = strings[text::kOutputDeviceDescription],
                    .help = strings[text::kOutputDeviceHelp]};
  // The default goes in first, so it is choice 0 and the row has something to offer even when no
  // device is found.
  std::vector<DeviceChoice> devices = {{strings[text::kOutputDefault], ""}};
  for (const std::string& name : context.app.settings_page.playback_devices.Names(SDL_GetTicks()))
    devices.push_back({name, name});
  // The option is passed by reference because the row writes to it later, when the player picks a
  // device.
  OfferDevices(row, context.app, std::move(devices), context.app.options.audio_output_device);
  AppendRow(context.list, std::move(row));
}

void AddChannels(const RowContext& context) {
  const Strings& strings = context.app.strings;
  Options& options = context.app.options;
  // The order of the choices must follow the numbers of AudioChannels: the index is cast from the
  // option and back into it without a table between them.
  AppendRow(context.list, {.key = "audio_channels",
                           .label = strings[text::kAudioChannels],
                           .help = strings[text::kChannelsHelp],
                           .choices = {{strings[text::kChannelsAutomatic], strings[text::kChannelsAutomaticChoice]},
                                       {strings[text::kChannelsStereo], strings[text::kChannelsStereoChoice]},
                                       {strings[text::kChannelsMono], strings[text::kChannelsMonoChoice]}},
                           .index = static_cast<int32_t>(options.audio_channels),
                           .apply = [&options](int32_t index) { options.audio_channels = AudioChannels{index}; }});
}

// Offers the volume in steps of ten percent, so that a choice's index times kStep is its
// percentage.
void AddVolume(const RowContext& context) {
  constexpr int32_t kStep = 10, kLoudest = 200;  // percent
  const Strings& strings = context.app.strings;
  Options& options = context.app.options;
  // Adding half a step rounds a stored volume that lies between two choices to the nearest one: 74
  // gives 79 / 10 = 7, shown as 70 %, and 75 gives 8, shown as 80 %. The option keeps its exact
  // value until apply runs.
  SettingRow row = {.key = "audio_volume",
                    .label = strings[text::kVolume],
                    .description = strings[text::kVolumeDescription],
                    .help = strings[text::kVolumeHelp],
                    .index = (options.audio_volume + kStep / 2) / kStep,
                    .apply = [&options](int32_t index) { options.audio_volume = index * kStep; }};
  // Includes both ends: 0 % to 200 % makes 21 choices, with 200 % at index 20.
  for (int32_t percent = 0; percent <= kLoudest; percent += kStep)
    row.choices.push_back({.text = std::to_string(percent) + " %"});
  AppendRow(context.list, std::move(row));
}

}  // namespace

// The order of the calls is the order in which the rows are added to the list.
void AddAudioRows(const RowContext& context) {
  AddOutput(context);
  AddChannels(context);
  AddVolume(context);
  AppendRow(context.list, SwitchRow(context.app, kMuteInBackground));
  AppendRow(context.list, SwitchRow(context.app, kLowLatency));
}

}  // namespace launcher
