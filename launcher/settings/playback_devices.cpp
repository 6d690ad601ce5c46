/*
 * Names the connected sound outputs through SDL and keeps the list for two seconds, so that a page
 * drawn in every frame doesn't query the devices each time.
 */
#include "launcher/settings/playback_devices.h"

#include <SDL3/SDL.h>

#include "controllers/sdl_sound_devices.h"

namespace launcher {

std::vector<std::string> ListPlaybackDevices() {
  std::vector<std::string> names;
  // Starts SDL's audio if it isn't running yet; if that fails, the list is empty.
  if (!SDL_WasInit(SDL_INIT_AUDIO) && !SDL_InitSubSystem(SDL_INIT_AUDIO)) return names;
  for (controllers::SoundDevice& device : controllers::ListPlaybackDevices()) names.push_back(std::move(device.name));
  return names;
}

const std::vector<std::string>& PlaybackDevices::Names(uint64_t now) {
  constexpr uint64_t kLifetime = 2000;
  // Names listed at 5000 are kept up to 6999 and renewed at 7000.
  if (listed_at_ == 0 || now - listed_at_ >= kLifetime) {
    listed_at_ = now;
    names_ = list_();
  }
  return names_;
}

}  // namespace launcher
