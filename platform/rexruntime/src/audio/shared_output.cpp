/*
 * Plays sound through an SDL stream, or keeps its time where there is no device. OpenSharedOutput
 * finds the device, fits the layout to its channels and starts a stream, which SharedOutput then
 * owns and feeds. SilentOutput drops the samples and just remembers when they would have ended, so
 * that its queue drains at the pace of a real one.
 */
#include <SDL3/SDL.h>

#include <algorithm>
#include <chrono>
#include <vector>

#include "audio_flags.h"
#include "controllers/sdl_sound_devices.h"
#include "sample_output.h"
#include "sdl_devices.h"

namespace rex::audio {
namespace {

using Clock = std::chrono::steady_clock;
using controllers::SoundDevice;

class SharedOutput final : public SampleOutput {
 public:
  SharedOutput(SDL_AudioStream* stream, SDL_AudioDeviceID device, SpeakerLayout layout, size_t buffer_blocks)
      : stream_(stream), device_(device), layout_(layout), buffer_blocks_(buffer_blocks), last_look_(Clock::now()) {}
  // Also closes the device, which SDL opened together with the stream.
  ~SharedOutput() override { SDL_DestroyAudioStream(stream_); }

  SpeakerLayout layout() const override { return layout_; }
  size_t most_queued_blocks() const override {
    // A device with a large buffer may exceed the setting's 64: 20,480 frames at once need 80
    // blocks.
    return std::max<size_t>(std::clamp(Flags().maxqframes.load(), 4, 64), buffer_blocks_);
  }
  void Queue(std::span<const float> interleaved) override {
    SDL_PutAudioStreamData(stream_, interleaved.data(), static_cast<int>(interleaved.size_bytes()));
  }
  size_t QueuedSamples() override {
    // From bytes to frames: 8192 bytes in stereo are 1024. SDL's -1 for an error counts as empty.
    return std::max(0, SDL_GetAudioStreamQueued(stream_)) / (sizeof(float) * ChannelsOf(layout_));
  }
  bool IsLost() override {
    // The default device is never lost here, as SDL moves the stream when the default changes.
    // Others are checked at most once a second.
    if (device_ == SDL_AUDIO_DEVICE_DEFAULT_PLAYBACK || Clock::now() - last_look_ < std::chrono::seconds(1))
      return false;
    last_look_ = Clock::now();
    const std::vector<SoundDevice> devices = controllers::ListPlaybackDevices();
    return std::ranges::find(devices, device_, &SoundDevice::id) == devices.end();
  }

 private:
  SDL_AudioStream* const stream_;
  const SDL_AudioDeviceID device_;
  const SpeakerLayout layout_;
  const size_t buffer_blocks_;  // what the device takes at once
  Clock::time_point last_look_;
};

class SilentOutput final : public SampleOutput {
 public:
  SpeakerLayout layout() const override { return SpeakerLayout::kStereo; }
  size_t most_queued_blocks() const override { return 4; }
  void Queue(std::span<const float> interleaved) override {
    // Two floats make a frame: 512 of them last 5,333,333 nanoseconds. Multiplying first keeps the
    // fraction of a second.
    const auto length = std::chrono::nanoseconds(interleaved.size() / 2 * 1'000'000'000 / kSampleRate);
    // After a gap the end lies in the past, and new sound starts now.
    ends_ = std::max(ends_, Clock::now()) + length;
  }
  size_t QueuedSamples() override {
    // Negative once all has ended or before anything was queued; the next line makes that 0.
    const double seconds = std::chrono::duration<double>(ends_ - Clock::now()).count();
    return static_cast<size_t>(std::max(0.0, seconds * kSampleRate));
  }
  bool has_device() const override { return false; }
  bool IsLost() override {
    // True about once a second if asked steadily, which invites the caller to try for a real
    // device.
    if (Clock::now() - last_look_ < std::chrono::seconds(1)) return false;
    last_look_ = Clock::now();
    return true;
  }

 private:
  Clock::time_point ends_{};
  Clock::time_point last_look_ = Clock::now();
};

}  // namespace

std::unique_ptr<SampleOutput> OpenSharedOutput(const std::string& name) {
  SDL_AudioDeviceID device = SDL_AUDIO_DEVICE_DEFAULT_PLAYBACK;
  if (!name.empty()) {
    const std::vector<SoundDevice> devices = controllers::ListPlaybackDevices();
    const auto found = std::ranges::find(devices, name, &SoundDevice::name);
    // A named device that is missing isn't replaced by the default.
    if (found == devices.end()) return nullptr;
    device = found->id;
  }
  // Stereo and no known buffer where SDL can't tell.
  const DeviceFormat format = FormatOf(device, {2, 0});
  const SpeakerLayout layout = ChooseLayout(Flags().channels.value(), format.channels);
  const SDL_AudioSpec spec{SDL_AUDIO_F32LE, ChannelsOf(layout), kSampleRate};
  SDL_AudioStream* stream = SDL_OpenAudioDeviceStream(device, &spec, nullptr, nullptr);
  if (!stream) return nullptr;
  SDL_ResumeAudioStreamDevice(stream);
  // Rounded up to whole blocks: 1000 frames need 4, and an unknown 0 stays 0.
  return std::make_unique<SharedOutput>(stream, device, layout,
                                        (format.buffer_frames + kBlockSamples - 1) / kBlockSamples);
}

std::unique_ptr<SampleOutput> OpenSilentOutput() { return std::make_unique<SilentOutput>(); }

}  // namespace rex::audio
