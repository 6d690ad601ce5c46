// What becomes of a pixel behind its shader: the tests that it must pass, and how it is mixed with the target.
#pragma once

#include <array>

#include "graphics/registers/register_value.h"
#include "graphics/registers/target_registers.h"

namespace rex::graphics {

// Whether the new value passes, compared with the one that is there.
enum class Comparison : uint32_t {
  kNever = 0,
  kLess = 1,
  kEqual = 2,
  kLessOrEqual = 3,
  kGreater = 4,
  kNotEqual = 5,
  kGreaterOrEqual = 6,
  kAlways = 7,
};

enum class StencilOperation : uint32_t {
  kKeep = 0,
  kZero = 1,
  kReplace = 2,
  kIncrementAndClamp = 3,
  kDecrementAndClamp = 4,
  kInvert = 5,
  kIncrementAndWrap = 6,
  kDecrementAndWrap = 7,
};

struct StencilFace {
  uint32_t bits;
  constexpr Comparison function() const { return static_cast<Comparison>(bits & 7); }
  constexpr StencilOperation on_fail() const { return static_cast<StencilOperation>(bits >> 3 & 7); }
  constexpr StencilOperation on_pass() const { return static_cast<StencilOperation>(bits >> 6 & 7); }
  constexpr StencilOperation on_depth_fail() const { return static_cast<StencilOperation>(bits >> 9 & 7); }
};

struct DepthControl : RegisterValue<RB_DEPTHCONTROL> {
  using RegisterValue::RegisterValue;
  constexpr bool tests_stencil() const { return Bit(0); }
  constexpr bool tests_depth() const { return Bit(1); }
  // Only counts with the test.
  constexpr bool writes_depth() const { return Bit(2); }
  constexpr Comparison function() const { return static_cast<Comparison>(Bits(4, 3)); }
  constexpr bool has_back_stencil() const { return Bit(7); }  // else the front's counts for all faces
  constexpr StencilFace front_stencil() const { return {Bits(8, 12)}; }
  constexpr StencilFace back_stencil() const { return {Bits(20, 12)}; }

  constexpr bool tests_and_writes_depth() const { return tests_depth() && writes_depth(); }
  constexpr DepthControl WithoutDepth() const { return word & ~(1u << 1 | 1u << 2); }
};

// The register for the back faces is alike.
struct StencilValues : RegisterValue<RB_STENCILREFMASK> {
  using RegisterValue::RegisterValue;
  constexpr uint8_t reference() const { return static_cast<uint8_t>(Bits(0, 8)); }
  constexpr uint8_t read_mask() const { return static_cast<uint8_t>(Bits(8, 8)); }
  constexpr uint8_t write_mask() const { return static_cast<uint8_t>(Bits(16, 8)); }
};

// What happens by a pixel's alpha.
struct AlphaControl : RegisterValue<RB_COLORCONTROL> {
  using RegisterValue::RegisterValue;
  // Always passes where there is no test.
  constexpr Comparison function() const { return Bit(3) ? static_cast<Comparison>(Bits(0, 3)) : Comparison::kAlways; }
  constexpr bool tests() const { return function() != Comparison::kAlways; }
  constexpr bool chooses_samples() const { return Bit(4); }          // to be written: more with more alpha
  constexpr uint32_t sample_offsets() const { return Bits(24, 8); }  // two bits for each pixel of 2 x 2
};

enum class BlendFactor : uint32_t {
  kZero = 0,
  kOne = 1,
  kSourceColor = 4,
  kOneMinusSourceColor = 5,
  kSourceAlpha = 6,
  kOneMinusSourceAlpha = 7,
  kTargetColor = 8,
  kOneMinusTargetColor = 9,
  kTargetAlpha = 10,
  kOneMinusTargetAlpha = 11,
  kConstantColor = 12,
  kOneMinusConstantColor = 13,
  kConstantAlpha = 14,
  kOneMinusConstantAlpha = 15,
  kSaturatedSourceAlpha = 16,
};

enum class BlendOperation : uint32_t { kAdd = 0, kSubtract = 1, kMinimum = 2, kMaximum = 3, kSubtractFromTarget = 4 };

struct BlendEquation {
  uint32_t bits;
  constexpr BlendFactor source() const { return static_cast<BlendFactor>(bits & 31); }
  constexpr BlendOperation operation() const { return static_cast<BlendOperation>(bits >> 5 & 7); }
  constexpr BlendFactor target() const { return static_cast<BlendFactor>(bits >> 8 & 31); }
  // The new value stands, whatever was there.
  constexpr bool replaces() const {
    return source() == BlendFactor::kOne && operation() == BlendOperation::kAdd && target() == BlendFactor::kZero;
  }
};

// Every colour target has one of these.
struct BlendControl : RegisterValue<RB_BLENDCONTROL0> {
  using RegisterValue::RegisterValue;
  constexpr BlendEquation color() const { return {Bits(0, 13)}; }
  constexpr BlendEquation alpha() const { return {Bits(16, 13)}; }
};

}  // namespace rex::graphics
