// What a translated shader says of its textures and samplers, in one word for each. The slot is the fetch constant.
#pragma once

#include <cstdint>

namespace rex::graphics {

struct TextureBindingWord {
  uint32_t word = 0;

  static constexpr TextureBindingWord Of(uint32_t slot, uint32_t dimension, bool is_signed) {
    return {slot | dimension << 5 | uint32_t{is_signed} << 7};
  }
  constexpr uint32_t slot() const { return word & 31; }
  constexpr uint32_t dimension() const { return word >> 5 & 3; }  // TextureDimension, never k1D
  constexpr bool is_signed() const { return word >> 7 & 1; }
};

// A filter at its largest value leaves it to the fetch constant.
struct SamplerBindingWord {
  uint32_t word = 0;

  static constexpr SamplerBindingWord Of(uint32_t slot, uint32_t magnification, uint32_t minification, uint32_t mip,
                                         uint32_t anisotropic) {
    return {slot | magnification << 5 | minification << 7 | mip << 9 | anisotropic << 11};
  }
  constexpr uint32_t slot() const { return word & 31; }
  constexpr uint32_t magnification_filter() const { return word >> 5 & 3; }
  constexpr uint32_t minification_filter() const { return word >> 7 & 3; }
  constexpr uint32_t mip_filter() const { return word >> 9 & 3; }
  constexpr uint32_t anisotropic_filter() const { return word >> 11 & 7; }
};

}  // namespace rex::graphics
