/*
 * Gives the game one channel of 16-bit samples from each of its microphones, which are recording
 * devices chosen by name. Under its own lock, each microphone first looks for its device, and a
 * changed device drops the old stream. Reading opens the stream when it is first needed, throws
 * away sound that has waited too long and lets MixVoice pick or average the channels. Asking
 * whether a microphone is connected looks for the device but opens nothing.
 */
#include "rex/audio/microphone.h"

#include <SDL3/SDL.h>

#include <algorithm>
#include <array>
#include <chrono>
#include <cmath>
#include <mutex>
#include <vector>

#include "audio_flags.h"
#include "controllers/sdl_sound_devices.h"
#include "rex/logging.h"
#include "rules/mixing.h"
#include "sdl_devices.h"

namespace rex::audio {
namespace {

using Clock = std::chrono::steady_clock;

// In frames: half a second of sound.
constexpr size_t kMostWaiting = kMicrophoneRate / 2;

class Microphone {
 public:
  bool IsConnected(const MicrophoneFlags& flags);
  size_t Read(const MicrophoneFlags& flags, std::span<int16_t> samples);
  void Close();

 private:
  void Look(const std::string& name);
  void Open();

  std::mutex mutex_;  // guards what follows
  std::string name_;  // of the device that was looked for
  SDL_AudioDeviceID device_ = 0;
  SDL_AudioDeviceID refused_ = 0;  // the log has told of it; it is tried again with every look
  SDL_AudioStream* stream_ = nullptr;
  int channels_ = 1;
  Clock::time_point next_look_{};
};

std::array<Microphone, kMicrophones> microphones;

// A device may be plugged in while the game runs.
void Microphone::Look(const std::string& name) {
  // A new name is looked for at once, the same one at most once a second.
  if (name == name_ && Clock::now() < next_look_) return;
  next_look_ = Clock::now() + std::chrono::seconds(1);
  // Zero means no device: none is named, or SDL's sound isn't running.
  const SDL_AudioDeviceID device =
      name.empty() || !SDL_WasInit(SDL_INIT_AUDIO) ? 0 : controllers::FindRecordingDevice(name);
  // An unchanged device keeps its stream. After a refusal device_ is 0, so finding the device
  // again counts as a change and leads to another try.
  if (name == name_ && device == device_) return;
  if (stream_) SDL_DestroyAudioStream(std::exchange(stream_, nullptr));
  name_ = name;
  device_ = device;
}

void Microphone::Open() {
  // One channel is assumed where SDL can't tell the format.
  channels_ = std::clamp(FormatOf(device_, {1, 0}).channels, 1, 8);
  const SDL_AudioSpec spec{SDL_AUDIO_S16LE, channels_, kMicrophoneRate};
  stream_ = SDL_OpenAudioDeviceStream(device_, &spec, nullptr, nullptr);
  if (stream_) {
    // SDL opens such a stream paused.
    SDL_ResumeAudioStreamDevice(stream_);
    log::Info("Microphone: {} ({} channels)", name_, channels_);
    refused_ = 0;
    return;
  }
  if (refused_ != device_) log::Warn("The microphone {} can't be opened: {}", name_, SDL_GetError());
  // Without a device, IsConnected says no until a later look finds it again.
  refused_ = std::exchange(device_, 0);
}

bool Microphone::IsConnected(const MicrophoneFlags& flags) {
  std::lock_guard lock(mutex_);
  Look(flags.device.value());
  return device_ != 0;
}

size_t Microphone::Read(const MicrophoneFlags& flags, std::span<int16_t> samples) {
  std::lock_guard lock(mutex_);
  Look(flags.device.value());
  if (!stream_ && device_) Open();
  if (!stream_) return 0;
  const size_t frame_bytes = sizeof(int16_t) * channels_;
  const size_t waiting = std::max(0, SDL_GetAudioStreamAvailable(stream_)) / frame_bytes;
  std::vector<int16_t> recorded;
  const auto read = [&](size_t frames) {
    recorded.resize(frames * channels_);
    const int bytes = SDL_GetAudioStreamData(stream_, recorded.data(), static_cast<int>(frames * frame_bytes));
    // Shrinks to what really came; an error, which is negative, leaves nothing.
    recorded.resize(std::max(0, bytes) / sizeof(int16_t));
  };
  // The stream gives its oldest sound first: of 0.8 seconds waiting, 0.3 go here, and the next
  // read overwrites them.
  if (waiting > kMostWaiting) read(waiting - kMostWaiting);  // too old
  // No more than the caller has room for, since MixVoice writes one sample for each frame.
  read(std::min({waiting, kMostWaiting, samples.size()}));
  // From decibels to a factor: 20 gives 10, 0 gives 1, -40 gives 0.01.
  const float gain = std::pow(10.0f, static_cast<float>(std::clamp(flags.gain.load(), -40, 20)) / 20.0f);
  MixVoice(recorded, channels_, flags.channel, gain, samples.data());
  return recorded.size() / channels_;
}

void Microphone::Close() {
  std::lock_guard lock(mutex_);
  if (stream_) SDL_DestroyAudioStream(std::exchange(stream_, nullptr));
  device_ = 0;
  // Lets the next look happen at once, even for the same name.
  next_look_ = {};
}

}  // namespace

bool IsMicrophoneConnected(uint32_t microphone) {
  return microphone < kMicrophones && microphones[microphone].IsConnected(Flags().microphones[microphone]);
}

size_t ReadMicrophone(uint32_t microphone, int16_t* samples, size_t capacity) {
  return microphone < kMicrophones ? microphones[microphone].Read(Flags().microphones[microphone], {samples, capacity})
                                   : 0;
}

void CloseMicrophones() {
  for (Microphone& microphone : microphones) microphone.Close();
}

}  // namespace rex::audio
