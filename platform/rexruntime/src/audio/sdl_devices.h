// What a sound device takes.
#pragma once

#include <SDL3/SDL.h>

namespace rex::audio {

struct DeviceFormat {
  int channels;
  int buffer_frames;  // what the device takes at once
};
DeviceFormat FormatOf(SDL_AudioDeviceID device, DeviceFormat otherwise);

}  // namespace rex::audio
