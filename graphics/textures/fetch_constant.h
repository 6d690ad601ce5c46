// The console GPU's texture fetch constant: six words that say where a texture lies and how it is read.
#pragma once

#include <array>
#include <cstdint>

#include "graphics/registers/endianness.h"
#include "graphics/registers/physical_address.h"
#include "graphics/textures/texture_format.h"

namespace rex::graphics {

// Gives the six raw words of a texture fetch constant named fields. Each accessor cuts its field
// out of one word when it is called, nearly all of them through Bits(), so no decoded state is
// kept that could disagree with the words. The enums list their values in the order of the stored
// codes, because the accessors cast the bits straight to them.
enum class TextureDimension : uint32_t { k1D, k2D, k3D, kCube };

enum TextureSign : uint32_t { kUnsigned, kSigned, kUnsignedBiased, kGamma };

// Equality compares all six words, so a change counts even in bits that no accessor reads.
struct TextureFetchConstant {
  std::array<uint32_t, 6> words{};
  bool operator==(const TextureFetchConstant&) const = default;

  static constexpr uint32_t kTypeTexture = 2;
  uint32_t type() const { return Bits(0, 0, 2); }
  TextureSign sign(uint32_t component) const {  // of the texture's own component
    // Two bits a component from bit 2 on: component 3 lies in bits 8 and 9, just below the clamp
    // fields.
    return static_cast<TextureSign>(Bits(0, 2 + 2 * component, 2));
  }
  uint32_t clamp(uint32_t axis) const { return Bits(0, 10 + 3 * axis, 3); }
  uint32_t pitch() const { return Bits(0, 22, 9); }  // in units of 32 texels
  bool tiled() const { return Bits(0, 31, 1); }

  TextureFormat format() const { return static_cast<TextureFormat>(Bits(1, 0, 6)); }
  Endianness endianness() const { return static_cast<Endianness>(Bits(1, 6, 2)); }
  bool stacked() const { return Bits(1, 10, 1); }
  uint32_t base_page() const { return Bits(1, 12, 17); }
  // Clears the low 12 bits, which hold the format, endianness and other fields, and keeps the
  // upper 20 in place; base_page() takes only 17 of those.
  uint32_t base_address() const { return words[1] & 0xFFFFF000; }
  uint32_t physical_base_address() const { return PhysicalOfGuest(base_address()); }

  uint32_t size() const { return words[2]; }  // DecodeFetchExtent reads it

  uint32_t swizzle() const { return Bits(3, 1, 12); }  // 3 bits a component: 0 to 3 one of the texture's, 4 zero, 5 one
  uint32_t magnification_filter() const { return Bits(3, 19, 2); }
  uint32_t minification_filter() const { return Bits(3, 21, 2); }
  uint32_t mip_filter() const { return Bits(3, 23, 2); }
  uint32_t anisotropic_filter() const { return Bits(3, 25, 3); }

  uint32_t min_mip_level() const { return Bits(4, 2, 4); }
  uint32_t max_mip_level() const { return Bits(4, 6, 4); }

  uint32_t border_color() const { return Bits(5, 0, 2); }
  TextureDimension dimension() const { return static_cast<TextureDimension>(Bits(5, 9, 2)); }
  bool packed_mips() const { return Bits(5, 11, 1); }
  uint32_t mip_page() const { return Bits(5, 12, 17); }

 private:
  uint32_t Bits(uint32_t word, uint32_t first, uint32_t count) const {
    return words[word] >> first & ((1u << count) - 1);
  }
};

}  // namespace rex::graphics
