// How textures lie in guest memory: tiles of 32 by 32 blocks with an order of their own, small mip levels packed into
// one tile, and every size padded.
#pragma once

#include <cstdint>

#include "graphics/textures/fetch_constant.h"

namespace rex::graphics::texture_layout {

constexpr uint32_t kMaxLevels = 14;
constexpr uint32_t kNoPackedLevel = 0xFFFFFFFF;

struct FetchExtent {
  uint32_t width_minus_1 = 0;
  uint32_t height_minus_1 = 0;
  uint32_t depth_minus_1 = 0;  // or layers
  uint32_t base_page = 0;      // 0: the base level is not read
  uint32_t mip_page = 0;
  uint32_t first_level = 0;
  uint32_t last_level = 0;
};
FetchExtent DecodeFetchExtent(const TextureFetchConstant& fetch);

// Where a level lies in the packed mip tail, in blocks.
struct TailPosition {
  bool is_packed = false;
  uint32_t x = 0, y = 0, z = 0;
};
TailPosition PackedMipPosition(uint32_t width, uint32_t height, uint32_t depth, uint32_t format, uint32_t level);

// A level as it is stored. Sizes in bytes stop at kTooLarge, which no texture in physical memory reaches.
struct LevelLayout {
  uint32_t row_pitch = 0;           // bytes
  uint32_t slice_rows = 0;          // rows of blocks from one z slice to the next
  uint32_t array_slice_stride = 0;  // bytes from one layer to the next
  uint32_t width = 0;               // blocks
  uint32_t height = 0;              // blocks
  uint32_t depth = 0;
  uint32_t layer_size = 0;  // bytes of one layer up to the end of its last block
  uint32_t size = 0;        // bytes of all layers
};
constexpr uint32_t kTooLarge = 0xFFFFF000;

struct GuestLayout {
  LevelLayout base;
  // By level. When the packed tail begins at level 0, the first record holds all mips.
  LevelLayout mips[kMaxLevels];
  uint32_t mip_offsets[kMaxLevels] = {};  // from the start of the mips
  uint32_t mips_size = 0;
  uint32_t last_level = 0;
  uint32_t packed_level = 0;  // the first level in the packed tail, or kNoPackedLevel
  uint32_t layers = 0;

  bool has_packed_tail() const { return packed_level != kNoPackedLevel; }
};

struct TextureShape {
  TextureDimension dimension = TextureDimension::k2D;
  uint32_t pitch = 0;  // of the base level, in units of 32 texels
  uint32_t width = 0;
  uint32_t height = 0;
  uint32_t depth = 0;  // or layers
  bool tiled = false;
  uint32_t format = 0;
  bool packed_mips = false;
  bool has_base = false;
  uint32_t last_level = 0;
};
GuestLayout ComputeGuestLayout(const TextureShape& shape);         // all zero for a texture without texels
LevelLayout ComputeBaseLayout(const TextureFetchConstant& fetch);  // of the level that a resolve writes

// Byte offset of a block in a tiled level; sizes and positions in blocks.
uint32_t TiledOffset2D(uint32_t x, uint32_t y, uint32_t pitch, uint32_t log2_bytes_per_block);
uint32_t TiledOffset3D(uint32_t x, uint32_t y, uint32_t z, uint32_t pitch, uint32_t height,
                       uint32_t log2_bytes_per_block);
// No block of a region of that extent ends beyond.
uint32_t TiledEnd2D(uint32_t width, uint32_t height, uint32_t pitch, uint32_t log2_bytes_per_block);
uint32_t TiledEnd3D(uint32_t width, uint32_t height, uint32_t depth, uint32_t pitch, uint32_t slice_height,
                    uint32_t log2_bytes_per_block);

// The sign of each component that the shader gets, after the swizzle: 2 bits each, 1 is signed. A constant component
// counts as signed where all others are.
constexpr uint8_t kAllSigned = 0x55;
uint8_t FetchSwizzleSigns(const TextureFetchConstant& fetch);

struct ClampModes {
  uint32_t x = 2, y = 2, z = 2;
};
ClampModes FetchClampModes(const TextureFetchConstant& fetch);

}  // namespace rex::graphics::texture_layout
