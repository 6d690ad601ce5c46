/*
 * Works out where the blocks of a texture lie in guest memory and how many bytes they span. A
 * fetch constant is decoded to an extent, and Layout then pads each level, places the mips one
 * after another and measures how far the last block reaches. For that measure it asks
 * PackedMipPosition about levels in the tail and the TiledEnd functions about tiled storage.
 * Swizzle signs and clamp modes are read from the constant separately.
 */
#include "graphics/textures/texture_layout.h"

#include <algorithm>
#include <bit>

#include "graphics/textures/texture_format.h"

namespace rex::graphics::texture_layout {
namespace {

constexpr uint32_t kTileSize = 32;  // blocks, each way
constexpr uint32_t kPageSize = 4096;

// Neither logarithm may be given 0: the floor would wrap to 0xFFFFFFFF and the ceiling would be
// 32. For 5 they are 2 and 3, for 1 both are 0.
uint32_t Log2Floor(uint32_t value) { return static_cast<uint32_t>(std::bit_width(value)) - 1; }
uint32_t Log2Ceil(uint32_t value) { return static_cast<uint32_t>(std::bit_width(value - 1)); }
uint64_t RoundUp(uint64_t value, uint64_t unit) { return (value + unit - 1) / unit * unit; }
// A partly filled block counts whole: 5 texels in blocks of 4 take 2.
uint32_t Divide(uint32_t texels, uint32_t block) { return (texels + block - 1) / block; }
uint32_t AtLevel(uint32_t texels, uint32_t level) { return std::max(texels >> level, 1u); }
// A byte count beyond 32 bits stays huge this way, where a plain cast would wrap it to a small
// one.
uint32_t Capped(uint64_t bytes) { return static_cast<uint32_t>(std::min<uint64_t>(bytes, kTooLarge)); }

// Compute fills result_ while Level and SetExtent read it, so last_level and packed_level must be
// set before the first call of Level.
class Layout {
 public:
  explicit Layout(const TextureShape& shape)
      : shape_(shape),
        format_(*LookupTextureFormat(shape.format)),
        bytes_per_block_(std::max(format_.bytes_per_block(), 1u)),
        is_3d_(shape.dimension == TextureDimension::k3D) {
    if (shape.dimension == TextureDimension::k1D) shape_.height = 1;
    // For a 2D texture the shape's depth is its layer count. It has to be taken here, before the
    // next statement overwrites it with 1.
    layers_ = shape.dimension == TextureDimension::k2D     ? shape.depth
              : shape.dimension == TextureDimension::kCube ? 6
                                                           : 1;
    if (!is_3d_) shape_.depth = 1;
  }

  GuestLayout Compute() {
    if (!layers_ || !shape_.width || !shape_.height || !shape_.depth) return {};
    result_.layers = layers_;
    // A longest side of 300 texels allows levels up to 8. The last bound, 13, keeps the level a
    // valid index into mips.
    result_.last_level =
        std::min({Log2Floor(std::max({shape_.width, shape_.height, shape_.depth})), shape_.last_level, kMaxLevels - 1});
    // The tail begins where the shorter side, rounded up to a power of two, is down to 16 texels:
    // 256 by 64 gives 6 - 4 = 2. Sides up to 16 give 0.
    result_.packed_level =
        shape_.packed_mips ? std::max(Log2Ceil(std::min(shape_.width, shape_.height)), 4u) - 4 : kNoPackedLevel;

    if (shape_.has_base) result_.base = Level(0, 0);
    const bool tail_holds_all = result_.packed_level == 0;
    // The loop runs at most once if the tail holds everything, and otherwise ends with the tail's
    // first level, whose record covers the smaller ones too.
    const uint32_t end =
        tail_holds_all ? std::min(result_.last_level, 1u) : std::min(result_.packed_level, result_.last_level);
    uint64_t offset = 0;
    for (uint32_t level = 1; level <= end; ++level) {
      const uint32_t record = tail_holds_all ? 0 : level;
      const LevelLayout& stored = result_.mips[record] = Level(level, record);
      result_.mip_offsets[record] = Capped(offset);
      // The total ends with the last block in use, yet the next level starts only after the full
      // strides of all layers.
      result_.mips_size = Capped(std::max<uint64_t>(result_.mips_size, offset + stored.size));
      offset += uint64_t{layers_} * stored.array_slice_stride;
    }
    return result_;
  }

 private:
  // The level tells the base (0) from the mips, the record gives the size. They differ only when
  // level 1 is stored as record 0: sized like level 0, but padded like a mip.
  LevelLayout Level(uint32_t level, uint32_t record) const {
    LevelLayout stored;
    // Only the base uses the stored pitch. A mip derives its own: a width of 100 in record 1 gives
    // 128 >> 1 = 64 texels.
    const uint32_t texels_wide = level == 0 ? shape_.pitch * 32 : AtLevel(std::bit_ceil(shape_.width), record);
    uint64_t row_pitch = RoundUp(Divide(texels_wide, format_.block_width), kTileSize) * bytes_per_block_;
    if (level > 0 && !shape_.tiled) row_pitch = RoundUp(row_pitch, 256);
    const uint32_t texels_high = level == 0 ? shape_.height : AtLevel(std::bit_ceil(shape_.height), record);
    const uint64_t slice_rows =
        shape_.dimension == TextureDimension::k1D ? 1 : RoundUp(Divide(texels_high, format_.block_height), kTileSize);
    // Slices of a volume take room in fours, so 5 of them need that of 8.
    const uint64_t stride = RoundUp(slice_rows * row_pitch * (is_3d_ ? RoundUp(shape_.depth, 4) : 1), kPageSize);

    stored.row_pitch = Capped(row_pitch);
    stored.slice_rows = static_cast<uint32_t>(slice_rows);
    stored.array_slice_stride = Capped(stride);
    SetExtent(stored, level, record);
    // Reads the pitch, the rows and the extent, so it must come after them.
    stored.layer_size = LayerSize(stored);
    stored.size = Capped(stored.layer_size + (layers_ - 1) * stride);
    return stored;
  }

  // Outside the tail the extent is the level's own size. For the tail it is a box from the tile's
  // origin that encloses each level packed there, offsets included.
  void SetExtent(LevelLayout& stored, uint32_t level, uint32_t record) const {
    if (record != result_.packed_level) {
      stored.width = Divide(AtLevel(shape_.width, record), format_.block_width);
      stored.height = Divide(AtLevel(shape_.height, record), format_.block_height);
      stored.depth = AtLevel(shape_.depth, record);
      return;
    }
    // The base record encloses level 0 alone, even if that level has its place in a tail.
    const uint32_t last = level == 0 ? 0 : result_.last_level;
    for (uint32_t packed = record; packed <= last; ++packed) {
      const TailPosition position = PackedMipPosition(shape_.width, shape_.height, shape_.depth, shape_.format, packed);
      stored.width = std::max(stored.width, position.x + Divide(AtLevel(shape_.width, packed), format_.block_width));
      stored.height =
          std::max(stored.height, position.y + Divide(AtLevel(shape_.height, packed), format_.block_height));
      stored.depth = std::max(stored.depth, position.z + AtLevel(shape_.depth, packed));
    }
  }

  uint32_t LayerSize(const LevelLayout& stored) const {
    if (!stored.width || !stored.height || !stored.depth) return 0;
    // The padding after the last row is left out: 3 rows of 10 four-byte blocks at a pitch of 256
    // end at 2 * 256 + 40 = 552.
    if (!shape_.tiled) {
      return Capped(uint64_t{stored.slice_rows} * stored.row_pitch * (stored.depth - 1) +
                    uint64_t{bytes_per_block_} * stored.width + uint64_t{stored.height - 1} * stored.row_pitch);
    }
    const uint32_t pitch = stored.row_pitch / bytes_per_block_;
    const uint32_t log2_bytes = Log2Floor(bytes_per_block_);
    return is_3d_ ? TiledEnd3D(stored.width, stored.height, stored.depth, pitch, stored.slice_rows, log2_bytes)
                  : TiledEnd2D(stored.width, stored.height, pitch, log2_bytes);
  }

  TextureShape shape_;
  const TextureFormatInfo& format_;
  const uint32_t bytes_per_block_;
  const bool is_3d_;
  uint32_t layers_;
  GuestLayout result_;
};

}  // namespace

FetchExtent DecodeFetchExtent(const TextureFetchConstant& fetch) {
  const uint32_t size = fetch.size();
  const TextureDimension dimension = fetch.dimension();
  FetchExtent extent;
  // The size word is divided differently for each dimension. For 2D, 255 << 13 | 511 means 512 by
  // 256 texels, and the top 6 bits count layers only if the texture is stacked.
  switch (dimension) {
    case TextureDimension::k1D:
      extent.width_minus_1 = size & 0xFFFFFF;
      break;
    case TextureDimension::k3D:
      extent.width_minus_1 = size & 0x7FF;
      extent.height_minus_1 = size >> 11 & 0x7FF;
      extent.depth_minus_1 = size >> 22;
      break;
    case TextureDimension::k2D:
    case TextureDimension::kCube:
      extent.width_minus_1 = size & 0x1FFF;
      extent.height_minus_1 = size >> 13 & 0x1FFF;
      extent.depth_minus_1 = dimension == TextureDimension::kCube ? 5 : fetch.stacked() ? size >> 26 : 0;
      break;
  }
  extent.base_page = fetch.base_page();
  if (fetch.mip_page() == 0) return extent;

  uint32_t longest = std::max(extent.width_minus_1, extent.height_minus_1);
  // Depth shortens with the levels in a volume only; layers don't add any.
  if (dimension == TextureDimension::k3D) longest = std::max(longest, extent.depth_minus_1);
  const uint32_t levels = Log2Floor(longest + 1);
  const uint32_t first = std::min(levels, fetch.min_mip_level());
  // The last level never falls below the first: a minimum of 3 and a maximum of 1 read level 3
  // alone, if the size allows it.
  extent.last_level = std::max(first, std::min(levels, fetch.max_mip_level()));
  if (extent.last_level == 0) return extent;
  extent.mip_page = fetch.mip_page();
  // Without a base page, reading can't start before level 1. Where it starts later than level 0,
  // the base page is cleared, which tells callers that the base isn't read.
  extent.first_level = extent.base_page ? first : std::max(first, 1u);
  if (extent.first_level > 0) extent.base_page = 0;
  return extent;
}

// For 64 by 64 texels the tail begins at level 2: levels 2, 3 and 4 lie at x = 16, 8 and 4, levels
// 5 and 6 at y = 8 and 4, before the division into blocks.
TailPosition PackedMipPosition(uint32_t width, uint32_t height, uint32_t depth, uint32_t format, uint32_t level) {
  const uint32_t log2_width = Log2Ceil(width), log2_height = Log2Ceil(height);
  const uint32_t log2_size = std::min(log2_width, log2_height);
  // Besides sorting out levels before the tail, this keeps level - first_level from wrapping below
  // 0.
  if (log2_size > level + 4) return {};
  const uint32_t first_level = std::max(log2_size, 4u) - 4;
  const uint32_t packed = level - first_level;
  const bool is_wide = log2_width > log2_height;

  // The larger levels lie along the short side, the smaller ones along the long side, and the smallest of a volume
  // behind each other.
  TailPosition position{.is_packed = true};
  if (packed < 3) {
    (is_wide ? position.y : position.x) = 16 >> packed;
  } else {
    const uint32_t log2_longer = is_wide ? log2_width : log2_height;
    const uint32_t offset = (1u << (log2_longer - first_level)) >> (packed - 2);
    (is_wide ? position.x : position.y) = offset;
    if (offset < 4) {
      const uint32_t log2_depth = Log2Ceil(depth);
      // A volume of 4 by 4 by 32 has its level 3 at y = 2 and z = (5 - 3) * 4 = 8.
      position.z = packed + 1 < log2_depth ? (log2_depth - packed) * 4 : 4;
    }
  }
  // Up to here the offsets are texels; with blocks 4 texels wide, 16 becomes 4.
  const TextureFormatInfo& info = *LookupTextureFormat(format);
  position.x /= info.block_width;
  position.y /= info.block_height;
  return position;
}

GuestLayout ComputeGuestLayout(const TextureShape& shape) { return Layout(shape).Compute(); }

// The base is asked for outright, because decoding clears base_page when the constant reads from a
// smaller level. With last_level left at 0, no mips are laid out.
LevelLayout ComputeBaseLayout(const TextureFetchConstant& fetch) {
  const FetchExtent extent = DecodeFetchExtent(fetch);
  return ComputeGuestLayout({.dimension = fetch.dimension(),
                             .pitch = fetch.pitch(),
                             .width = extent.width_minus_1 + 1,
                             .height = extent.height_minus_1 + 1,
                             .depth = extent.depth_minus_1 + 1,
                             .tiled = fetch.tiled(),
                             .format = fetch.format(),
                             .packed_mips = fetch.packed_mips(),
                             .has_base = true})
      .base;
}

using uint = uint32_t;
#include "graphics/textures/tiled_address.glsl"

// Finds the start of the last tile that the region touches and adds the reach of one tile. For 64
// by 32 four-byte blocks at a pitch of 64, tile is 1 << 9, so it starts at 512 * 8 = 4096 and the
// end is 8192.
uint32_t TiledEnd2D(uint32_t width, uint32_t height, uint32_t pitch, uint32_t log2_bytes_per_block) {
  if (!width || !height) return 0;
  const uint64_t tile = (((width - 1) >> 5) + uint64_t{(height - 1) >> 5} * ((pitch + 31) >> 5))
                        << (log2_bytes_per_block + 7);
  // With blocks of 1 or 2 bytes this is more than the 1024 or 2048 bytes that a tile holds; from 4
  // bytes on both are equal.
  const uint32_t last_tile = log2_bytes_per_block == 0   ? 2560
                             : log2_bytes_per_block == 1 ? 3072
                                                         : 1024u << log2_bytes_per_block;
  return Capped(((tile & 0x1C0) << 2) + (tile & 0x3F) + (tile & ~0x1FFull) * 8 + last_tile);
}

uint32_t TiledEnd3D(uint32_t width, uint32_t height, uint32_t depth, uint32_t pitch, uint32_t slice_height,
                    uint32_t log2_bytes_per_block) {
  if (!width || !height || !depth) return 0;
  const uint64_t padded_pitch = pitch + 31;
  // Counted in steps of 16 rows: a slice of 40 rows fills 2 tiles, which makes 4.
  const uint64_t half_tiles = (slice_height + 31) / 32 * 2;  // of a slice
  if (log2_bytes_per_block == 0) {
    // Two tiles of single bytes share 4 KiB, wherever a row of them ends.
    const uint64_t rows = ((height - 1) >> 4) + half_tiles * ((depth - 1) >> 2);
    // For 64 by 32 by 1 blocks at a pitch of 64, rows is 1 and this is 1 + 1 * 2 = 3, so the end
    // is 2 * 4096.
    const uint64_t last_tile = ((width - 1) >> 5) + rows * (padded_pitch >> 5);
    return Capped((last_tile / 2 + 1) * 4096);
  }
  const uint64_t rows = half_tiles * ((depth - 1) >> 2) + ((height - 1) >> 5) * 2;
  const uint64_t tile = ((padded_pitch >> 5) * rows + ((width - 1) >> 5)) << (log2_bytes_per_block + 6);
  const uint64_t start =
      ((tile & 0x70) * 16 + ((depth - 1) & 4 ? 2176 : 0)) | (tile & ~0x7Full) << 5 | (tile * 4 & 0x3C);
  // Grows with the pitch: 32 blocks of 4 bytes give (2048 + 2048) << 2 = 16384, the size of 32 by
  // 32 by 4 blocks.
  const uint64_t last_tile = ((padded_pitch << 6 & ~0x7FFull) + 2048) << log2_bytes_per_block;
  return Capped(start + last_tile);
}

// Collects the signs of the selected components first. Constant ones stay 0 unless each selected
// one, alpha included, proves to be signed; the early returns leave before they are filled in.
uint8_t FetchSwizzleSigns(const TextureFetchConstant& fetch) {
  const auto component = [&](uint32_t output) { return fetch.swizzle() >> 3 * output & 7; };
  const auto is_constant = [&](uint32_t output) { return component(output) >= 4; };
  uint32_t signs = 0;
  bool any_selected = false, all_signed = true;  // among x, y and z
  for (uint32_t output = 0; output < 3; ++output) {
    if (is_constant(output)) continue;
    // The sign is read at the source component but stored at the output's place.
    const uint32_t sign = fetch.sign(component(output));
    signs |= sign << 2 * output;
    any_selected = true;
    all_signed &= sign == kSigned;
  }

  if (is_constant(3)) {
    // With four constants the swizzle selects no sign, and all_signed is true merely because
    // nothing was checked. Bits 2 to 9 of the first word decide instead.
    if (!any_selected) return (fetch.words[0] & 0x3FC) == kAllSigned << 2 ? kAllSigned : 0;
    if (!all_signed) return static_cast<uint8_t>(signs);
    signs |= kSigned << 6;
  } else {
    const uint32_t sign = fetch.sign(component(3));
    signs |= sign << 6;
    if (sign != kSigned || !all_signed) return static_cast<uint8_t>(signs);
  }
  for (uint32_t output = 0; output < 3; ++output) {
    if (is_constant(output)) signs |= kSigned << 2 * output;
  }
  return static_cast<uint8_t>(signs);
}

// Axes that the dimension lacks keep their default, and a cube ignores the constant's modes
// altogether, so leftover bits there make no difference.
ClampModes FetchClampModes(const TextureFetchConstant& fetch) {
  const TextureDimension dimension = fetch.dimension();
  ClampModes modes;
  if (dimension == TextureDimension::kCube) return modes;
  modes.x = fetch.clamp(0);
  if (dimension != TextureDimension::k1D) modes.y = fetch.clamp(1);
  if (dimension == TextureDimension::k3D) modes.z = fetch.clamp(2);
  return modes;
}

}  // namespace rex::graphics::texture_layout
