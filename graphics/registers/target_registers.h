// What is drawn into: the targets in EDRAM, their formats, and which of their channels are written.
#pragma once

#include <array>

#include "graphics/registers/register_value.h"

namespace rex::graphics {

constexpr uint32_t kColorTargets = 4;

enum EdramMode : uint32_t { kColorAndDepth = 4, kDepthOnly = 5 };  // in the others nothing is drawn

struct ModeControl : RegisterValue<RB_MODECONTROL> {
  using RegisterValue::RegisterValue;
  constexpr EdramMode mode() const { return static_cast<EdramMode>(Bits(0, 3)); }
  constexpr bool draws() const { return mode() == kColorAndDepth || mode() == kDepthOnly; }
};

struct SurfaceInfo : RegisterValue<RB_SURFACE_INFO> {
  using RegisterValue::RegisterValue;
  constexpr uint32_t pitch() const { return Bits(0, 14); }         // pixels
  constexpr uint32_t log2_samples() const { return Bits(16, 2); }  // of a pixel: 1, 2 or 4
  constexpr SurfaceInfo WithOneSample() const { return word & ~(3u << 16); }
};

// Of colour targets. Those "as" another are drawn like the first and resolved as the second.
namespace color_format {
enum ColorFormat : uint32_t {
  k_8_8_8_8 = 0,
  k_8_8_8_8_GAMMA = 1,
  k_2_10_10_10 = 2,
  k_2_10_10_10_FLOAT = 3,
  k_16_16 = 4,
  k_16_16_16_16 = 5,
  k_16_16_FLOAT = 6,
  k_16_16_16_16_FLOAT = 7,
  k_2_10_10_10_AS_10_10_10_10 = 10,
  k_2_10_10_10_FLOAT_AS_16_16_16_16 = 12,
  k_32_FLOAT = 14,
  k_32_32_FLOAT = 15,
};
}
using color_format::ColorFormat;

// Every target has one of these.
struct ColorInfo : RegisterValue<RB_COLOR_INFO> {
  using RegisterValue::RegisterValue;
  constexpr uint32_t edram_base() const { return Bits(0, 12); }
  constexpr ColorFormat format() const { return static_cast<ColorFormat>(Bits(16, 4)); }
  constexpr int32_t exponent_bias() const { return SignedBits(20, 6); }  // colours are written times 2 to this
};

enum DepthFormat : uint32_t { kD24S8 = 0, kD24FS8 = 1 };

struct DepthInfo : RegisterValue<RB_DEPTH_INFO> {
  using RegisterValue::RegisterValue;
  constexpr uint32_t edram_base() const { return Bits(0, 12); }
  constexpr DepthFormat format() const { return static_cast<DepthFormat>(Bits(16, 1)); }
  constexpr bool is_float() const { return format() == kD24FS8; }
};

struct ColorMask : RegisterValue<RB_COLOR_MASK> {
  using RegisterValue::RegisterValue;
  constexpr uint32_t channels(uint32_t target) const { return Bits(4 * target, 4); }
};

// Of a resolve.
struct CopyDestinationInfo : RegisterValue<RB_COPY_DEST_INFO> {
  using RegisterValue::RegisterValue;
  constexpr int32_t exponent_bias() const { return SignedBits(16, 6); }
  constexpr bool swaps_red_and_blue() const { return Bit(24); }
};

}  // namespace rex::graphics
