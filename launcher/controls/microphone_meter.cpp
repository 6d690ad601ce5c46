// How loud the microphone is: the recording runs while its panel shows.
#include <SDL3/SDL.h>

#include <algorithm>
#include <cmath>
#include <cstdlib>
#include <span>

#include "controllers/sdl_sound_devices.h"
#include "launcher/controls/controls.h"

namespace launcher {
namespace {

using namespace std::chrono_literals;

constexpr int32_t kMostChannels = 8;
// Without this pause a device that fails to open would be tried again on every frame.
constexpr auto kRetryPeriod = 1s;

void Open(MicrophoneMeter& meter, const std::string& name, MicrophoneMeter::Clock::time_point now) {
  if (const uint32_t device = StartAudio() ? controllers::FindRecordingDevice(name) : 0) {
    meter.device_id = device;
    meter.channels = RecordingChannels(device);
    const SDL_AudioSpec format = {SDL_AUDIO_S16LE, meter.channels, 48000};
    // No callback is given, so the samples wait in the stream until UpdateMicMeter fetches them.
    // SDL converts to this format from the device's own.
    meter.stream = SDL_OpenAudioDeviceStream(device, &format, nullptr, nullptr);
  }
  if (meter.stream) {
    // SDL opens such a stream paused; without this no samples would arrive.
    SDL_ResumeAudioStreamDevice(meter.stream);
    meter.device = name;
    meter.last_update = now;
  } else {
    meter.retry_at = now + kRetryPeriod;
  }
}

// The loudest sample of one channel, or of all of them mixed (0); 0 to 32768.
int32_t Peak(std::span<const int16_t> samples, int32_t channels, int32_t channel) {
  // Channels count from 1 here. Mixing takes the average: 1000 and -3000 sum to -2000, so the
  // frame counts as 1000. The 32-bit sum has room for eight channels, and for the absolute value
  // of -32768.
  int32_t peak = 0;
  for (size_t frame = 0; frame + channels <= samples.size(); frame += channels) {
    int32_t sample = 0;
    if (channel > 0)
      sample = samples[frame + channel - 1];
    else
      for (int32_t i = 0; i < channels; ++i) sample += samples[frame + i];
    peak = std::max(peak, std::abs(channel > 0 ? sample : sample / channels));
  }
  return peak;
}

}  // namespace

bool StartAudio() { return SDL_WasInit(SDL_INIT_AUDIO) || SDL_InitSubSystem(SDL_INIT_AUDIO); }

int32_t RecordingChannels(uint32_t device) {
  SDL_AudioSpec format{};
  return SDL_GetAudioDeviceFormat(device, &format, nullptr) ? std::clamp(format.channels, 1, kMostChannels) : 1;
}

void App::StopMicMeter() {
  if (controls.microphone.stream) SDL_DestroyAudioStream(controls.microphone.stream);
  // Also clears retry_at, so the next attempt to open needn't wait.
  controls.microphone = {};
}

void App::UpdateMicMeter() {
  MicrophoneMeter& meter = controls.microphone;
  const std::string& device = options.usb_microphone[0];
  const auto now = MicrophoneMeter::Clock::now();
  // The name is looked up anew each time, so a device that was unplugged, or came back under
  // another id, has its stream closed.
  const bool is_there = meter.device == device && meter.device_id == controllers::FindRecordingDevice(device);
  if (meter.stream && !is_there) StopMicMeter();
  meter.frame = ImGui::GetFrameCount();
  if (!meter.stream && !game_running && !device.empty() && now >= meter.retry_at) Open(meter, device, now);

  constexpr float kHalvingsPerSecond = 4.0f;
  const float seconds = std::chrono::duration<float>(now - meter.last_update).count();
  // Depends on the time passed and not on the frame rate: after a quarter of a second the level is
  // half.
  meter.level *= std::exp2(-kHalvingsPerSecond * seconds);
  meter.last_update = now;
  if (!meter.stream) return;

  const float gain = std::pow(10.0f, static_cast<float>(options.usb_microphone_gain[0]) / 20.0f);
  const int32_t channel = std::min(options.usb_microphone_channel[0], meter.channels);
  int16_t samples[4096];
  // With 3 channels, 4096 / 3 * 3 = 4095 samples, or 8190 bytes.
  const int32_t wanted =
      static_cast<int32_t>(std::size(samples)) / meter.channels * meter.channels * 2;  // whole frames
  // Empties the stream, so the level doesn't lag behind; an error gives a negative count and ends
  // the loop too.
  for (int32_t bytes; (bytes = SDL_GetAudioStreamData(meter.stream, samples, wanted)) > 0;) {
    const int32_t peak = Peak({samples, static_cast<size_t>(bytes) / 2}, meter.channels, channel);
    meter.level = std::max(meter.level, std::min(1.0f, static_cast<float>(peak) * gain / 32768.0f));
  }
}

}  // namespace launcher
