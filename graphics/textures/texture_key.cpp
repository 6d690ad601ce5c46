/*
 * Turns a texture fetch constant into a compact key that can be compared, hashed and expanded into
 * a guest layout. TextureKeyOf refuses constants that name nothing readable, decodes the extent
 * and folds together formats that are read alike. A refused constant gives a default key, whose
 * is_valid is 0. WithoutBaseLevel derives a key for the next smaller level, and
 * ComposeFetchSwizzle merges two swizzles without needing a key.
 */
#include "graphics/textures/texture_key.h"

#define XXH_INLINE_ALL
#include <xxhash.h>

#include <algorithm>
#include <bit>

#include "graphics/registers/gpu_log.h"
#include "graphics/textures/texture_format.h"

namespace rex::graphics {
namespace {

// Decoding reads 24 bits of 1D width, but the key has 13 for width_minus_1: 8191 still fits, a
// longer row would be cut off.
constexpr uint32_t kLongestRow = 8192;  // texels of a 1D texture

// Formats that are read as others are: they differ only in how the console filters or writes them.
constexpr struct {
  TextureFormat format, read_as;
} kSubstitutes[] = {
    {TextureFormat::k_16_EXPAND, TextureFormat::k_16_FLOAT},
    {TextureFormat::k_16_16_EXPAND, TextureFormat::k_16_16_FLOAT},
    {TextureFormat::k_16_16_16_16_EXPAND, TextureFormat::k_16_16_16_16_FLOAT},
    {TextureFormat::k_8_8_8_8_AS_16_16_16_16, TextureFormat::k_8_8_8_8},
    {TextureFormat::k_DXT1_AS_16_16_16_16, TextureFormat::k_DXT1},
    {TextureFormat::k_DXT2_3_AS_16_16_16_16, TextureFormat::k_DXT2_3},
    {TextureFormat::k_DXT4_5_AS_16_16_16_16, TextureFormat::k_DXT4_5},
    {TextureFormat::k_2_10_10_10_AS_16_16_16_16, TextureFormat::k_2_10_10_10},
    {TextureFormat::k_10_11_11_AS_16_16_16_16, TextureFormat::k_10_11_11},
    {TextureFormat::k_11_11_10_AS_16_16_16_16, TextureFormat::k_11_11_10},
    {TextureFormat::k_8_8_8_8_GAMMA_EDRAM, TextureFormat::k_8_8_8_8},
};

uint32_t FormatToRead(uint32_t format) {
  const auto* substitute =
      std::ranges::find(kSubstitutes, format, [](const auto& row) { return uint32_t{row.format}; });
  return substitute == std::end(kSubstitutes) ? format : uint32_t{substitute->read_as};
}

bool HasReadableType(const TextureFetchConstant& fetch, bool allow_invalid_type) {
  const auto& [a, b, c, d, e, f] = fetch.words;
  if (fetch.type() == TextureFetchConstant::kTypeTexture) return true;
  // The flag can excuse type 0 only; another wrong type is refused whatever it says.
  if (fetch.type() != 0) {
    gpu_log::Warn("Texture fetch constant ({:08X} {:08X} {:08X} {:08X} {:08X} {:08X}) is completely invalid!", a, b, c,
                  d, e, f);
    return false;
  }
  if (allow_invalid_type) return true;
  gpu_log::Debug(
      "Texture fetch constant ({:08X} {:08X} {:08X} {:08X} {:08X} {:08X}) has the \"invalid\" type: this is incorrect "
      "behavior; the check can be bypassed with --gpu_allow_invalid_fetch_constants=true",
      a, b, c, d, e, f);
  return false;
}

bool IsReadableRow(const TextureFetchConstant& fetch, const texture_layout::FetchExtent& extent) {
  bool is_readable = true;
  if (extent.width_minus_1 >= kLongestRow) {
    gpu_log::Error("1D texture is too wide ({}): ignored", extent.width_minus_1 + 1);
    is_readable = false;
  }
  if (fetch.tiled()) {
    gpu_log::Error("1D texture has tiling enabled, which is wrong: ignored");
    is_readable = false;
  }
  if (fetch.packed_mips()) {
    gpu_log::Error("1D texture has packed mips enabled, which is wrong: ignored");
    is_readable = false;
  }
  return is_readable;
}

}  // namespace

texture_layout::GuestLayout TextureKey::Layout() const {
  // The shape's depth means depth or layers, as depth_minus_1 does, so the raw count goes in;
  // depth() would give 1 for an array.
  return texture_layout::ComputeGuestLayout({dimension(), pitch, width(), height(), depth_minus_1 + 1u, tiled != 0,
                                             format, packed_mips != 0, base_page != 0, last_level});
}

size_t TextureKeyHash::operator()(const TextureKey& key) const {
  // The fields fill three words without gaps (17+2+13, 13+1+1+17 and 10+9+4+6+2+1 bits), so equal
  // keys have equal words.
  const auto words = std::bit_cast<std::array<uint32_t, 3>>(key);
  return XXH3_64bits(words.data(), sizeof words);
}

TextureKey TextureKeyOf(const TextureFetchConstant& fetch, bool allow_invalid_type) {
  if (!HasReadableType(fetch, allow_invalid_type)) return {};
  const texture_layout::FetchExtent extent = texture_layout::DecodeFetchExtent(fetch);
  // Decoding clears the base page when reading starts at a smaller level, so a single page of 0 is
  // no fault.
  if (extent.base_page == 0 && extent.mip_page == 0) return {};
  if (fetch.dimension() == TextureDimension::k1D && !IsReadableRow(fetch, extent)) return {};

  TextureKey key;
  key.base_page = extent.base_page;
  key.dimension_bits = static_cast<uint32_t>(fetch.dimension());
  key.width_minus_1 = extent.width_minus_1;
  key.height_minus_1 = extent.height_minus_1;
  key.tiled = fetch.tiled();
  key.packed_mips = fetch.packed_mips();
  key.mip_page = extent.mip_page;
  key.depth_minus_1 = extent.depth_minus_1;
  key.pitch = fetch.pitch();
  key.last_level = extent.last_level;
  key.format = FormatToRead(fetch.format());
  key.endianness = fetch.endianness();
  key.is_valid = true;
  return key;
}

// Level 1 becomes the base of a key with a single level. It lies at the start of the mips, so
// mip_page serves as its address.
std::optional<TextureKey> WithoutBaseLevel(const TextureKey& key) {
  if (key.mip_page == 0 || key.last_level == 0) return std::nullopt;
  if (key.width() == 1 && key.height() == 1 && key.depth() == 1) return std::nullopt;
  const TextureFormatInfo& format = *LookupTextureFormat(key.format);
  const auto round_up = [](uint32_t value, uint32_t unit) { return (value + unit - 1) / unit * unit; };
  // A mip's pitch follows from the width, rounded up to a power of two: 100 texels give 128 / 2 =
  // 64.
  uint32_t pitch = round_up(round_up(std::max(std::bit_ceil(key.width()) / 2, 1u), format.block_width), 32);
  // Rows of linear mips are padded to 256 bytes. With 4-byte texels a pitch of 32 gives 128 bytes,
  // so it grows to 64.
  if (!key.tiled) {
    while (pitch / format.block_width * format.bytes_per_block() % 256 != 0) pitch += 32;
  }
  // 16383 / 32 is 511, the most that the key's 9 bits of pitch can hold.
  if (pitch > 16383) return std::nullopt;

  const auto halved = [](uint32_t size) { return std::max(size / 2, 1u) - 1; };
  TextureKey smaller = key;
  smaller.base_page = key.mip_page;
  smaller.mip_page = 0;
  smaller.packed_mips = false;
  smaller.last_level = 0;
  smaller.width_minus_1 = halved(key.width());
  smaller.height_minus_1 = halved(key.height());
  if (key.is_3d()) smaller.depth_minus_1 = halved(key.depth());
  smaller.pitch = pitch / 32;
  return smaller;
}

// A component is looked up in the host's swizzle: blue (2) through kSwizzleRGGG gives 1, green.
// Constants pass through without their middle bit, so 6 becomes 4 and 7 becomes 5.
uint32_t ComposeFetchSwizzle(uint32_t fetch_swizzle, uint32_t host_swizzle) {
  uint32_t swizzle = 0;
  for (uint32_t shift = 0; shift < 12; shift += 3) {
    const uint32_t source = fetch_swizzle >> shift & 7;
    swizzle |= (source < 4 ? host_swizzle >> 3 * source & 7 : source & 5) << shift;
  }
  return swizzle;
}

}  // namespace rex::graphics
