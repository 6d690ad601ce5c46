/*
 * Checks how a fetch constant and a texture's shape turn into places in guest memory: sizes and
 * levels are decoded, blocks get their tiled offsets, small levels share a packed tail, and
 * ComputeGuestLayout puts these together into strides, offsets and sizes. Two further tests read
 * the signs and clamp modes from the same constants. Expected sizes are mostly written as
 * products, so that the padded width and height can be read from them.
 */
#include "graphics/textures/texture_layout.h"

#include <gtest/gtest.h>

#include <set>

#include "graphics/textures/texture_format.h"

using namespace rex::graphics;
using namespace rex::graphics::texture_layout;

namespace {

constexpr uint32_t k8888 = 6, kDxt1 = 18;

// Base page and mip page, mip range and dimension.
TextureFetchConstant Fetch(uint32_t base, uint32_t mips, uint32_t first, uint32_t last, uint32_t dimension,
                           uint32_t size) {
  // Pages are 4 KiB, so their numbers begin at bit 12. The size is passed as a raw word because
  // its fields differ between dimensions.
  return {{2, base << 12, size, 0, first << 2 | last << 6, dimension << 9 | mips << 12}};
}

TextureFetchConstant Fetch2D(uint32_t base, uint32_t mips, uint32_t first, uint32_t last, uint32_t size) {
  // A 2D size has 13 bits for each side, stored less one.
  return Fetch(base, mips, first, last, 1, (size - 1) | (size - 1) << 13);
}

}  // namespace

TEST(TextureLayout, DecodesSizesByDimension) {
  const FetchExtent cube = DecodeFetchExtent(Fetch(1, 0, 0, 0, 3, 63 | 63 << 13));
  EXPECT_EQ(cube.width_minus_1, 63u);
  // A cube has six faces although the constant's own depth bits are 0.
  EXPECT_EQ(cube.depth_minus_1, 5u);
  // A volume's size is split into 11, 11 and 10 bits.
  const FetchExtent volume = DecodeFetchExtent(Fetch(1, 0, 0, 0, 2, 2047 | 1023 << 11 | 511u << 22));
  EXPECT_EQ(volume.height_minus_1, 1023u);
  EXPECT_EQ(volume.depth_minus_1, 511u);
  // Asks for four slices from bit 26 on. They count only when bit 10 of the second word marks the
  // texture as a stack, as it does below.
  TextureFetchConstant stack = Fetch(1, 0, 0, 0, 1, 7 | 7 << 13 | 3 << 26);
  EXPECT_EQ(DecodeFetchExtent(stack).depth_minus_1, 0u);
  stack.words[1] |= 1 << 10;
  EXPECT_EQ(DecodeFetchExtent(stack).depth_minus_1, 3u);
}

TEST(TextureLayout, DecodesWhichLevelsAreRead) {
  const struct {
    TextureFetchConstant fetch;
    uint32_t base_page, mip_page, first, last;
  } cases[] = {
      {Fetch2D(5, 0, 2, 7, 256), 5, 0, 0, 0},  // no mips, whatever the fields say
      {Fetch2D(5, 9, 0, 15, 256), 5, 9, 0, 8}, {Fetch2D(5, 9, 0, 0, 256), 5, 0, 0, 0},
      {Fetch2D(5, 9, 2, 1, 256), 0, 9, 2, 2},  {Fetch2D(0, 9, 0, 3, 256), 0, 9, 1, 3},
  };
  // A last level of 15 is cut to 8, the 1 x 1 level of 256 texels. A last level below the first is
  // raised to it. When the range begins after level 0 the base page is dropped, and when there is
  // no base page the range begins at 1.
  for (const auto& [fetch, base_page, mip_page, first, last] : cases) {
    const FetchExtent extent = DecodeFetchExtent(fetch);
    EXPECT_EQ(extent.base_page, base_page);
    EXPECT_EQ(extent.mip_page, mip_page);
    EXPECT_EQ(extent.first_level, first);
    EXPECT_EQ(extent.last_level, last);
  }
}

TEST(TextureLayout, TilesBlocksWithoutCollision) {
  EXPECT_EQ(TiledOffset2D(1, 0, 32, 2), 4u);
  EXPECT_EQ(TiledOffset2D(0, 1, 32, 2), 16u);
  EXPECT_EQ(TiledOffset2D(0, 2, 32, 2), 256u);
  EXPECT_EQ(TiledOffset2D(8, 0, 32, 2), 64u);
  // A tile is 32 x 32 blocks, so at 4 bytes a block the next one to the right begins at 4096. With
  // a pitch of 64 two tiles stand side by side, and the next row of tiles begins at 8192.
  EXPECT_EQ(TiledOffset2D(32, 0, 64, 2), 4096u);
  EXPECT_EQ(TiledOffset2D(0, 32, 64, 2), 8192u);

  // Visits each block of the area: its place must be a multiple of the block's size, end no later
  // than the end that was computed, and belong to no other block.
  const auto check = [](uint32_t width, uint32_t height, uint32_t depth, uint32_t log2_bytes, uint32_t end,
                        auto offset) {
    std::set<uint32_t> seen;
    for (uint32_t z = 0; z < depth; ++z) {
      for (uint32_t y = 0; y < height; ++y) {
        for (uint32_t x = 0; x < width; ++x) {
          const uint32_t place = offset(x, y, z);
          EXPECT_EQ(place % (1u << log2_bytes), 0u);
          EXPECT_LE(place + (1u << log2_bytes), end);
          // The insertion fails if an earlier block has the same place.
          EXPECT_TRUE(seen.insert(place).second) << x << ' ' << y << ' ' << z;
        }
      }
    }
  };
  // Blocks of 1 to 16 bytes.
  for (uint32_t log2_bytes = 0; log2_bytes <= 4; ++log2_bytes) {
    // 40 x 50 leaves tiles partly filled at the right and at the bottom, and the computed end has
    // to cover those too.
    check(40, 50, 1, log2_bytes, TiledEnd2D(40, 50, 64, log2_bytes),
          [&](uint32_t x, uint32_t y, uint32_t) { return TiledOffset2D(x, y, 64, log2_bytes); });
    // Two tiles and three tiles a row, so an even and an odd count are both covered.
    for (const uint32_t pitch : {64u, 96u}) {
      check(64, 25, 9, log2_bytes, TiledEnd3D(64, 25, 9, pitch, 25, log2_bytes),
            [&](uint32_t x, uint32_t y, uint32_t z) { return TiledOffset3D(x, y, z, pitch, 25, log2_bytes); });
    }
  }
}

TEST(TextureLayout, PacksSmallLevels) {
  // Level 1 is 128 x 32 and stands by itself. Level 2 is 64 x 16 and goes into the tail, 16 rows
  // down.
  EXPECT_FALSE(PackedMipPosition(256, 64, 1, k8888, 1).is_packed);
  const TailPosition first = PackedMipPosition(256, 64, 1, k8888, 2);
  EXPECT_TRUE(first.is_packed);
  EXPECT_EQ(first.x, 0u);
  EXPECT_EQ(first.y, 16u);
  // Positions count blocks: the same 16 rows are 4 blocks of DXT1, which are 4 texels high.
  EXPECT_EQ(PackedMipPosition(256, 64, 1, kDxt1, 2).y, 4u);
  EXPECT_EQ(PackedMipPosition(16, 16, 1, k8888, 1).x, 8u);
  EXPECT_EQ(PackedMipPosition(16, 16, 1, k8888, 3).y, 8u);
}

TEST(TextureLayout, LaysLevelsOut) {
  TextureShape shape{TextureDimension::k2D, 8, 256, 64, 1, true, k8888, true, true, 8};
  GuestLayout layout = ComputeGuestLayout(shape);
  // The pitch counts 32 texels, so 8 means 256 texels of 4 bytes.
  EXPECT_EQ(layout.base.row_pitch, 1024u);
  EXPECT_EQ(layout.base.size, 65536u);
  EXPECT_EQ(layout.packed_level, 2u);
  EXPECT_EQ(layout.mip_offsets[2], 128u * 32 * 4);
  // Level 2 has only 16 rows but lies at row 16 of the tail, so its record has 32.
  EXPECT_EQ(layout.mips[2].height, 32u);
  EXPECT_EQ(layout.mips[3].size, 0u);  // lies in the tail
  EXPECT_EQ(layout.mips_size, 128u * 32 * 4 + 64 * 32 * 4);

  // All levels of a small texture lie in one record, the base in one of its own.
  shape = {TextureDimension::kCube, 1, 16, 16, 1, true, k8888, true, true, 4};
  layout = ComputeGuestLayout(shape);
  EXPECT_EQ(layout.packed_level, 0u);
  EXPECT_EQ(layout.layers, 6u);
  EXPECT_EQ(layout.mip_offsets[0], 0u);
  // 16 x 16 texels are padded to one tile of 32 x 32 x 4 = 4096 bytes, once for each face.
  EXPECT_EQ(layout.mips_size, 6u * 4096);
  EXPECT_EQ(layout.mips[1].size, 0u);

  // Rows of linear mips begin at multiples of 256 bytes; every slice of a volume is counted as if there were 8.
  shape = {TextureDimension::k3D, 1, 32, 32, 5, false, 2, false, true, 1};
  layout = ComputeGuestLayout(shape);
  EXPECT_EQ(layout.base.row_pitch, 32u);
  // The volume has 5 slices, padded to 8, and its format takes one byte a texel.
  EXPECT_EQ(layout.base.array_slice_stride, 32u * 32 * 8);
  // Level 1 is 16 texels wide; its 16 bytes a row are padded to 256, where the base keeps the 32
  // that its pitch gives.
  EXPECT_EQ(layout.mips[1].row_pitch, 256u);
  EXPECT_EQ(layout.mips[1].array_slice_stride, 256u * 32 * 8);
  EXPECT_EQ(layout.mips[1].depth, 2u);

  // The slices of a tiled volume's smaller levels stand as far apart as the power of two above their height tells.
  shape = {TextureDimension::k3D, 2, 64, 65, 16, true, k8888, false, true, 1};
  layout = ComputeGuestLayout(shape);
  // Level 1 is 32 x 32 x 8, but 65 rows go up to 128 and are halved to 64. Its last block is
  // therefore looked for with slices 64 rows apart, and has to lie inside the level.
  EXPECT_GT(layout.mips[1].size, TiledOffset3D(31, 31, 7, 32, 64, 2));

  // A width of 0 gives a layout without layers.
  EXPECT_EQ(ComputeGuestLayout({TextureDimension::k2D, 1, 0, 16, 1}).layers, 0u);
  // 511 x 32 texels a row, 2048 rows and 1024 slices make over 34 thousand million texels, more
  // than 32 bits can count in bytes.
  EXPECT_EQ(ComputeGuestLayout({TextureDimension::k3D, 511, 2048, 2048, 1024, true, 38, false, true}).base.size,
            kTooLarge);
}

TEST(TextureLayout, FindsSignsBehindTheSwizzle) {
  const auto signs = [](uint32_t source_signs, uint32_t x, uint32_t y, uint32_t z, uint32_t w) {
    // Source signs take two bits each from bit 2 of the first word on; the swizzle begins at bit 1
    // of the fourth.
    return FetchSwizzleSigns({{source_signs << 2, 0, 0, (x | y << 3 | z << 6 | w << 9) << 1, 0, 0}});
  };
  // The swizzle turns the order round, so the signs 0, 1, 2, 3 come out as 3, 2, 1, 0.
  EXPECT_EQ(signs(0b11'10'01'00, 3, 2, 1, 0), 0b00'01'10'11);
  EXPECT_EQ(signs(0b00'00'00'01, 0, 4, 4, 5), kAllSigned);  // constants follow where all others are signed
  // Source y is unsigned, so the constants stay unsigned too.
  EXPECT_EQ(signs(0b00'00'00'01, 0, 1, 4, 5), 0b00'00'00'01);
  EXPECT_EQ(signs(0b01'00'00'00, 4, 4, 4, 3), kAllSigned);
  EXPECT_EQ(signs(0b01'00'00'00, 0, 4, 4, 3), 0b01'00'00'00);
  // With nothing but constants in the swizzle the source signs decide: here all four are signed,
  // below one isn't.
  EXPECT_EQ(signs(kAllSigned, 4, 4, 4, 4), kAllSigned);
  EXPECT_EQ(signs(0b01'01'01'00, 4, 4, 4, 4), 0);
}

TEST(TextureLayout, ReadsClampModesOfTheAxesThatThereAre) {
  const auto modes = [](uint32_t dimension) {
    // Three bits for each axis: 1 for x, 5 for y and 6 for z. An axis that the dimension lacks
    // reads as 2, and for a cube all three do.
    const ClampModes clamp = FetchClampModes({{0b110'101'001u << 10, 0, 0, 0, 0, dimension << 9}});
    return clamp.x | clamp.y << 3 | clamp.z << 6;
  };
  EXPECT_EQ(modes(0), 0b010'010'001u);
  EXPECT_EQ(modes(1), 0b010'101'001u);
  EXPECT_EQ(modes(2), 0b110'101'001u);
  EXPECT_EQ(modes(3), 0b010'010'010u);
}
