// The sound devices that SDL lists.
#pragma once

#include <SDL3/SDL.h>

#include <string>
#include <vector>

namespace rex::audio {

struct AudioDevice {
  SDL_AudioDeviceID id;
  std::string name;
};

std::vector<AudioDevice> ListPlaybackDevices();
std::vector<AudioDevice> ListRecordingDevices();

struct DeviceFormat {
  int channels;
  int buffer_frames;  // what the device takes at once
};
DeviceFormat FormatOf(SDL_AudioDeviceID device, DeviceFormat otherwise);

}  // namespace rex::audio
