// The console's sound blocks for the player's speakers, and a microphone's channels for the game. Plain C++.
#pragma once

#include <cstddef>
#include <cstdint>
#include <span>
#include <string_view>

namespace rex::audio {

inline constexpr size_t kBlockSamples = 256;
inline constexpr size_t kBlockChannels = 6;  // front left and right, centre, bass, back left and right
inline constexpr int kSampleRate = 48'000;

enum class SpeakerLayout { kMono, kStereo, kSurround };  // mono: the same sound on both sides
constexpr int ChannelsOf(SpeakerLayout layout) { return layout == SpeakerLayout::kSurround ? 6 : 2; }
// "stereo" and "mono" hold everywhere; everything else follows the device.
SpeakerLayout ChooseLayout(std::string_view setting, int device_channels);

// `planar` holds the block's channels one after the other, as big-endian floats; `interleaved` gets
// kBlockSamples * ChannelsOf(layout) samples. What is not a number becomes silence.
void MixBlock(const uint8_t* planar, SpeakerLayout layout, float gain, std::span<float> interleaved);

// One sample of each frame: of channel 1 and up, or the mean of all for 0. A channel that the device lacks is its last.
void MixVoice(std::span<const int16_t> interleaved, int channels, int channel, float gain, int16_t* samples);

}  // namespace rex::audio
