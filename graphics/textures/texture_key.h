// What tells one texture from another: where it lies in guest memory and how it is laid out there.
#pragma once

#include <cstddef>
#include <cstdint>
#include <optional>

#include "graphics/textures/texture_layout.h"

namespace rex::graphics {

struct TextureKey {
  uint32_t base_page : 17 = 0;  // 0: there is no base level
  uint32_t dimension_bits : 2 = 0;
  uint32_t width_minus_1 : 13 = 0;

  uint32_t height_minus_1 : 13 = 0;
  uint32_t tiled : 1 = 0;
  uint32_t packed_mips : 1 = 0;
  uint32_t mip_page : 17 = 0;  // 0: there are no mips

  uint32_t depth_minus_1 : 10 = 0;  // or layers
  uint32_t pitch : 9 = 0;           // of the base level, in units of 32 texels
  uint32_t last_level : 4 = 0;
  uint32_t format : 6 = 0;
  uint32_t endianness : 2 = 0;
  uint32_t is_valid : 1 = 0;

  bool operator==(const TextureKey&) const = default;

  TextureDimension dimension() const { return static_cast<TextureDimension>(dimension_bits); }
  bool is_3d() const { return dimension() == TextureDimension::k3D; }
  uint32_t width() const { return width_minus_1 + 1; }
  uint32_t height() const { return height_minus_1 + 1; }
  uint32_t depth() const { return is_3d() ? depth_minus_1 + 1 : 1; }
  uint32_t layers() const { return is_3d() ? 1 : depth_minus_1 + 1; }
  uint32_t base_address() const { return base_page << 12; }
  uint32_t mip_address() const { return mip_page << 12; }

  texture_layout::GuestLayout Layout() const;
};

struct TextureKeyHash {
  size_t operator()(const TextureKey& key) const;
};

// Not valid when the constant names no texture that could be read; the log tells why.
TextureKey TextureKeyOf(const TextureFetchConstant& fetch, bool allow_invalid_type);

// The same texture without its base level; nothing when it has no smaller level.
std::optional<TextureKey> WithoutBaseLevel(const TextureKey& key);

// Component swizzles: 3 bits for each of red, green, blue and alpha. 0 to 3 is a component, 4 zero, 5 one.
constexpr uint32_t kSwizzleRGBA = 0x688;
constexpr uint32_t kSwizzleRGGG = 0x248;
constexpr uint32_t kSwizzleRRRR = 0x000;
constexpr uint32_t kSwizzleZero = 0x924;
// What the shader asks for, told in the components of the host's texture.
uint32_t ComposeFetchSwizzle(uint32_t fetch_swizzle, uint32_t host_swizzle);

}  // namespace rex::graphics
