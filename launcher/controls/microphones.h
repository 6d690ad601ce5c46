// The microphone's panel and its level meter. App's functions for them are declared in app.h.
#pragma once

#include <chrono>
#include <cstdint>
#include <string>

struct SDL_AudioStream;

namespace launcher {

struct MicrophoneMeter {
  using Clock = std::chrono::steady_clock;

  SDL_AudioStream* stream = nullptr;  // null when closed
  std::string device;                 // for which it was opened
  uint32_t device_id = 0;
  int32_t channels = 1;
  float level = 0.0f;  // 0 to 1, falls slowly
  Clock::time_point last_update{};
  Clock::time_point retry_at{};
  int32_t frame = 0;  // Dear ImGui's frame that last drew the meter
};

// Of an entry in the Controls page's list of devices.
struct DeviceStatus {
  std::string text;
  uint32_t colour = 0;  // of the dot before it
};

bool StartAudio();                           // SDL's, unless it runs already
int32_t RecordingChannels(uint32_t device);  // 1 to 8

}  // namespace launcher
