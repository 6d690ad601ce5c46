#include "launcher/settings/playback_devices.h"

#include <memory>

#include <SDL3/SDL.h>

namespace launcher {

std::vector<std::string> ListPlaybackDevices() {
  std::vector<std::string> names;
  if (!SDL_WasInit(SDL_INIT_AUDIO) && !SDL_InitSubSystem(SDL_INIT_AUDIO)) return names;
  int count = 0;
  const std::unique_ptr<SDL_AudioDeviceID, decltype(&SDL_free)> ids(SDL_GetAudioPlaybackDevices(&count), SDL_free);
  for (int i = 0; ids && i < count; ++i) {
    const char* const name = SDL_GetAudioDeviceName(ids.get()[i]);
    if (name && *name) names.emplace_back(name);
  }
  return names;
}

const std::vector<std::string>& PlaybackDevices::Names(uint64_t now) {
  constexpr uint64_t kLifetime = 2000;
  if (listed_at_ == 0 || now - listed_at_ >= kLifetime) {
    listed_at_ = now;
    names_ = list_();
  }
  return names_;
}

}  // namespace launcher
