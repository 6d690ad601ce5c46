/*
 * Names render target formats by table lookup and converts depth between 32-bit floats and 20e4.
 * Both conversions work on the bits of the float: they shift the mantissa by three bits and move
 * the exponent by the difference of the biases, with a path of their own for denormal values.
 */
#include "graphics/textures/target_format.h"

#include <algorithm>
#include <bit>
#include <iterator>

namespace rex::graphics::xenos {
namespace {

constexpr const char* kUnknown = "kUnknown";

constexpr const char* kColorTargetFormats[16] = {
    "k_8_8_8_8",
    "k_8_8_8_8_GAMMA",
    "k_2_10_10_10",
    "k_2_10_10_10_FLOAT",
    "k_16_16",
    "k_16_16_16_16",
    "k_16_16_FLOAT",
    "k_16_16_16_16_FLOAT",
    kUnknown,
    kUnknown,
    "k_2_10_10_10_AS_10_10_10_10",
    kUnknown,
    "k_2_10_10_10_FLOAT_AS_16_16_16_16",
    kUnknown,
    "k_32_FLOAT",
    "k_32_32_FLOAT",
};

constexpr const char* kDepthTargetFormats[2] = {"kD24S8", "kD24FS8"};

constexpr uint32_t kLargest20e4 = 0xFFFFFF;
constexpr uint32_t kExponentDifference = 112u << 23;  // of the two formats' biases, in a float's place

}  // namespace

const char* ColorTargetFormatName(uint32_t format) {
  return format < std::size(kColorTargetFormats) ? kColorTargetFormats[format] : kUnknown;
}

const char* DepthTargetFormatName(uint32_t format) {
  return format < std::size(kDepthTargetFormats) ? kDepthTargetFormats[format] : kUnknown;
}

uint32_t EncodeFloat20e4(float value, bool round_to_nearest_even) {
  if (!(value > 0.0f)) return 0;
  const uint32_t bits = std::bit_cast<uint32_t>(value);
  // From here on the result is the largest value anyway; rounding 0x3FFFFFFC would otherwise carry
  // into a 25th bit.
  if (bits > 0x3FFFFFF7) return kLargest20e4;
  uint32_t scaled;  // with three more bits of mantissa than the result
  if (bits > 0x387FFFFF) {
    scaled = bits - kExponentDifference;
  } else {
    // Denormal: the implicit one is made explicit and shifted into the mantissa. 2^-15 has
    // exponent 112, is shifted by 1 and ends as 0x80000. A shift of 24 already leaves nothing, and
    // the cap keeps it below the 32 that C++ doesn't define.
    scaled = ((bits & 0x7FFFFF) | 0x800000) >> std::min(113 - (bits >> 23), 24u);
  }
  // A tie adds 3 to an even result, which stays, and 4 to an odd one, which goes up.
  if (round_to_nearest_even) scaled += 3 + (scaled >> 3 & 1);
  return scaled >> 3;
}

float DecodeFloat20e4(uint32_t value) {
  value &= kLargest20e4;
  if (value == 0) return 0.0f;
  uint32_t exponent = value >> 20;
  uint32_t mantissa = value & 0xFFFFF;
  if (exponent == 0) {
    const uint32_t zeros = static_cast<uint32_t>(std::countl_zero(mantissa));  // at least 12
    // May wrap below zero, which the sum at the end undoes: mantissa 1 has 31 zeros, giving -19,
    // and 112 - 19 = 93 is the float exponent of 2^-34.
    exponent = 12 - zeros;
    mantissa = mantissa << (zeros - 11) & 0xFFFFF;
  }
  return std::bit_cast<float>((exponent << 23) + (mantissa << 3) + kExponentDifference);
}

}  // namespace rex::graphics::xenos
