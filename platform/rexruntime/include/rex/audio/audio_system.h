// The console's sound output and the players' microphones.
#pragma once

#include <cstdint>
#include <memory>

namespace rex::runtime {
class FunctionDispatcher;
}

namespace rex::audio {

class AudioSystem {
 public:
  virtual ~AudioSystem() = default;
  // Starts calling the guest function `callback` with `argument` on a guest thread whenever a block of 256 samples is
  // wanted. Gives the client's number, or -1.
  virtual int32_t RegisterClient(uint32_t callback, uint32_t argument) = 0;
  virtual void UnregisterClient(int32_t client) = 0;
  // 256 samples of six channels, planar, big-endian floats at a guest address.
  virtual void SubmitFrame(int32_t client, uint32_t samples) = 0;
};

namespace sdl {
class SDLAudioSystem {
 public:
  static std::unique_ptr<AudioSystem> Create(runtime::FunctionDispatcher* dispatcher);
};
}  // namespace sdl

void SetWindowInBackground(bool background);

}  // namespace rex::audio
