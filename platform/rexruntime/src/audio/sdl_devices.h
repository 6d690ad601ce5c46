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
int DeviceChannels(SDL_AudioDeviceID device, int otherwise);

}  // namespace rex::audio
