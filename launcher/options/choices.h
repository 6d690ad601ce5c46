// Settings of which the options file holds a word: what each can be, with the words in the same order.
#pragma once

#include <array>
#include <cstdint>

namespace launcher {

enum class Antialiasing : int32_t { kSmaa = 0, kFxaa = 1, kOff = 2 };
inline constexpr std::array kAntialiasingWords{"smaa", "fxaa", "off"};

// Of the image into a larger window.
enum class Scaling : int32_t { kBilinear = 0, kFsr1 = 1, kNis = 2, kTemporal = 3, kTemporalOfTheCard = 4 };
inline constexpr std::array kScalingWords{"bilinear", "fsr", "nis"};  // the temporal ones are not offered

enum class UpscalingQuality : int32_t {
  kNative = 0,
  kUltraQuality = 1,
  kQuality = 2,
  kBalanced = 3,
  kPerformance = 4,
  kUltraPerformance = 5,
};
inline constexpr std::array kUpscalingQualityWords{"native",   "ultra_quality", "quality",
                                                   "balanced", "performance",   "ultra_performance"};

enum class AmbientOcclusion : int32_t { kOff = 0, kLow = 1, kMedium = 2, kHigh = 3, kUltra = 4 };
inline constexpr std::array kAmbientOcclusionWords{"off", "low", "medium", "high", "ultra"};

enum class AudioChannels : int32_t { kAutomatic = 0, kStereo = 1, kMono = 2 };
inline constexpr std::array kAudioChannelsWords{"auto", "stereo", "mono"};

}  // namespace launcher
