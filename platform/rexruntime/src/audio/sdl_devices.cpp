#include "sdl_devices.h"

namespace rex::audio {
namespace {

std::vector<AudioDevice> List(SDL_AudioDeviceID* (*get)(int*)) {
  std::vector<AudioDevice> devices;
  int count = 0;
  SDL_AudioDeviceID* ids = get(&count);
  for (int i = 0; i < count; ++i) {
    if (const char* name = SDL_GetAudioDeviceName(ids[i])) devices.push_back({ids[i], name});
  }
  SDL_free(ids);
  return devices;
}

}  // namespace

std::vector<AudioDevice> ListPlaybackDevices() { return List(SDL_GetAudioPlaybackDevices); }
std::vector<AudioDevice> ListRecordingDevices() { return List(SDL_GetAudioRecordingDevices); }

DeviceFormat FormatOf(SDL_AudioDeviceID device, DeviceFormat otherwise) {
  SDL_AudioSpec spec;
  int frames = 0;
  if (!SDL_GetAudioDeviceFormat(device, &spec, &frames) || spec.channels <= 0) return otherwise;
  return {spec.channels, frames};
}

}  // namespace rex::audio
