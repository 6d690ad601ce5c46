/*
 * Asks SDL for a device's format, with the caller's fallback for a failure or no channels.
 */
#include "sdl_devices.h"

namespace rex::audio {

DeviceFormat FormatOf(SDL_AudioDeviceID device, DeviceFormat otherwise) {
  SDL_AudioSpec spec;
  int frames = 0;
  if (!SDL_GetAudioDeviceFormat(device, &spec, &frames) || spec.channels <= 0) return otherwise;
  return {spec.channels, frames};
}

}  // namespace rex::audio
