// The formats of the console GPU's render targets: their names, and the 24-bit floating-point depth.
#pragma once

#include <cstdint>

namespace rex::graphics::xenos {

const char* ColorTargetFormatName(uint32_t format);  // "kUnknown" where the GPU has none
const char* DepthTargetFormatName(uint32_t format);

// 20e4: 4 bits of exponent and 20 of mantissa, for values from 0 to just below 2. What lies outside is clamped, NaN
// becomes 0. Without rounding the value is cut.
uint32_t EncodeFloat20e4(float value, bool round_to_nearest_even);
float DecodeFloat20e4(uint32_t value);  // the low 24 bits

}  // namespace rex::graphics::xenos
