/*
 * Lists SDL's sound devices without those that a removal event has reported. An event watch, added
 * by the first listing, writes the ids of removed devices to `gone`, and each listing filters by
 * them.
 */
#include "controllers/sdl_sound_devices.h"

#include <SDL3/SDL.h>

#include <algorithm>
#include <mutex>

namespace controllers {
namespace {

// SDL may call the watch on another thread than the one that lists.
std::mutex mutex;  // guards what follows
std::vector<SDL_AudioDeviceID> gone;

// SDL lists a device that is gone for as long as a stream is open on it. Only this event tells.
bool SDLCALL NoteRemoval(void*, SDL_Event* event) {
  if (event->type != SDL_EVENT_AUDIO_DEVICE_REMOVED) return true;
  std::lock_guard lock(mutex);
  gone.push_back(event->adevice.which);
  return true;
}

std::vector<SoundDevice> List(SDL_AudioDeviceID* (*get)(int*)) {
  // Being static, this adds the watch once, however often devices are listed. It comes before the
  // query so that a removal in between is still noted.
  [[maybe_unused]] static const bool watches = SDL_AddEventWatch(NoteRemoval, nullptr);
  std::vector<SoundDevice> devices;
  int count = 0;
  SDL_AudioDeviceID* const ids = get(&count);
  std::lock_guard lock(mutex);
  for (int i = 0; i < count; ++i) {
    const char* const name = SDL_GetAudioDeviceName(ids[i]);
    // A device without a name is left out.
    if (name && *name && std::ranges::find(gone, ids[i]) == gone.end()) devices.push_back({ids[i], name});
  }
  SDL_free(ids);
  return devices;
}

}  // namespace

std::vector<SoundDevice> ListPlaybackDevices() { return List(SDL_GetAudioPlaybackDevices); }
std::vector<SoundDevice> ListRecordingDevices() { return List(SDL_GetAudioRecordingDevices); }

uint32_t FindRecordingDevice(const std::string& name) {
  const std::vector<SoundDevice> devices = ListRecordingDevices();
  // Without any device the default one can't be opened either, so this gives 0 too.
  if (name == "default") return devices.empty() ? 0 : SDL_AUDIO_DEVICE_DEFAULT_RECORDING;
  // Of several devices with one name, the first counts.
  const auto found = std::ranges::find(devices, name, &SoundDevice::name);
  return found == devices.end() ? 0 : found->id;
}

}  // namespace controllers
