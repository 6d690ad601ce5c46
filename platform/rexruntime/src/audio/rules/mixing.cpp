/*
 * Turns planar big-endian blocks into interleaved floats for the speakers, and interleaved
 * microphone frames into single 16-bit samples. The layout from ChooseLayout decides whether
 * MixBlock passes on six channels or folds them into two. No state is kept between calls.
 */
#include "mixing.h"

#include <algorithm>
#include <cmath>
#include <cstring>

namespace rex::audio {
namespace {

constexpr float kHalfPower = 0.70710678f;
// Front and centre together stay within the range of a sample.
constexpr float kFoldDown = 1.0f / (1.0f + kHalfPower);

float ReadSample(const uint8_t* planar, size_t channel, size_t index) {
  uint32_t bits;
  // Copied bytewise, as the bytes need not be aligned for a float. Channel 2, index 3 starts at (2
  // * 256 + 3) * 4 = 2060.
  std::memcpy(&bits, planar + (channel * kBlockSamples + index) * sizeof(float), sizeof(bits));
  bits = __builtin_bswap32(bits);
  float value;
  std::memcpy(&value, &bits, sizeof(value));
  // Infinity becomes silence too. Limit would let a NaN through.
  return std::isfinite(value) ? value : 0.0f;
}

float Limit(float value) { return std::clamp(value, -1.0f, 1.0f); }

}  // namespace

SpeakerLayout ChooseLayout(std::string_view setting, int device_channels) {
  if (setting == "mono") return SpeakerLayout::kMono;
  if (setting == "stereo") return SpeakerLayout::kStereo;
  return device_channels >= 6 ? SpeakerLayout::kSurround : SpeakerLayout::kStereo;
}

void MixBlock(const uint8_t* planar, SpeakerLayout layout, float gain, std::span<float> interleaved) {
  float* out = interleaved.data();
  for (size_t i = 0; i < kBlockSamples; ++i) {
    float speakers[kBlockChannels];
    for (size_t channel = 0; channel < kBlockChannels; ++channel)
      speakers[channel] = ReadSample(planar, channel, i) * gain;
    if (layout == SpeakerLayout::kSurround) {
      for (const float speaker : speakers) *out++ = Limit(speaker);
      continue;
    }
    // The bass, speakers[3], is left out. Front, centre and back all at 1 give 2.414 * 0.586 =
    // 1.414, so the result still needs Limit.
    const float left = (speakers[0] + kHalfPower * (speakers[2] + speakers[4])) * kFoldDown;
    const float right = (speakers[1] + kHalfPower * (speakers[2] + speakers[5])) * kFoldDown;
    const bool mono = layout == SpeakerLayout::kMono;
    *out++ = Limit(mono ? (left + right) / 2 : left);
    *out++ = Limit(mono ? (left + right) / 2 : right);
  }
}

void MixVoice(std::span<const int16_t> interleaved, int channels, int channel, float gain, int16_t* samples) {
  // Of two channels, a wish for the fifth gives the second; 0 stays 0 and selects the mean.
  const int chosen = std::min(channel, channels);
  for (size_t frame = 0; frame < interleaved.size() / channels; ++frame) {
    const int16_t* frame_samples = &interleaved[frame * channels];
    int sum = 0;
    for (int i = 0; i < channels; ++i) sum += frame_samples[i];
    const float value =
        chosen >= 1 ? frame_samples[chosen - 1] : static_cast<float>(sum) / static_cast<float>(channels);
    // Loud sound is clipped, not wrapped: 20000 at a gain of 2 becomes 32767.
    samples[frame] = static_cast<int16_t>(std::clamp(std::lround(value * gain), -32768L, 32767L));
  }
}

}  // namespace rex::audio
