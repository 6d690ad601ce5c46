/*
 * Encodes pictures the way the console's GPU reads them: texel format, byte order, tiling, and the
 * fetch constant that describes the result. Encode looks up the format's row and has a
 * LayoutWriter append a stretch of memory for the picture and for its larger levels, while the
 * smallest levels share the last stretch. Begin has to come before Write, because Write fills the
 * stretch that was begun last. EncodeSlices puts pictures of one size behind each other, takes the
 * fetch constant that Encode makes for the first, and changes the words that tell a cube, a stack
 * or a volume.
 */
#include "platform/title/image/texture_format.h"

#include <algorithm>
#include <array>
#include <bit>
#include <cstring>

#define STB_DXT_IMPLEMENTATION
#include <stb/stb_dxt.h>

namespace title::image {
namespace {

using Block = std::array<uint8_t, 16>;  // its first bytes, as the GPU wants them after its swap

// Keeps the top bits of an 8-bit channel. A width of 0 shifts them all out, which is how k565 goes
// without alpha.
uint32_t Channel(uint32_t argb, uint32_t shift, uint32_t bits) { return (argb >> shift & 0xFF) >> (8 - bits); }

void PutWord(Block& block, uint32_t value) { std::memcpy(block.data(), &value, 4); }

// One texel of a format that has them singly.
void EncodeTexel(uint32_t argb, PixelFormat format, Block& block) {
  const auto pack = [&](uint32_t alpha, uint32_t red, uint32_t green, uint32_t blue) {
    // Alpha takes the highest bits and blue the lowest: pure red in k565 is 31 << 11 = 0xF800.
    PutWord(block, Channel(argb, 24, alpha) << (red + green + blue) | Channel(argb, 16, red) << (green + blue) |
                       Channel(argb, 8, green) << blue | Channel(argb, 0, blue));
  };
  switch (format) {
    case PixelFormat::k8888:
      return PutWord(block, argb);
    case PixelFormat::k565:
      return pack(0, 5, 6, 5);
    case PixelFormat::k1555:
      return pack(1, 5, 5, 5);
    case PixelFormat::k4444:
      return pack(4, 4, 4, 4);
    case PixelFormat::k8:
      return PutWord(block, argb >> 8 & 0xFF);
    default:
      // Only k88 gets here, since block formats go through EncodeBlock. Green goes into the low
      // byte and alpha into the high one, which the swizzle {0, 0, 0, 1} spreads over the colours
      // and alpha again.
      return PutWord(block, (argb >> 8 & 0xFF) | (argb >> 24) << 8);
  }
}

// 4 x 4 texels.
void EncodeBlock(const Picture& picture, uint32_t x, uint32_t y, PixelFormat format, Block& block) {
  uint8_t rgba[64];
  for (uint32_t i = 0; i < 16; ++i) {
    // Levels smaller than a block repeat their last column and row: a 1 x 1 level fills all 16
    // texels with its one colour.
    const uint32_t px = std::min(x + i % 4, picture.width - 1), py = std::min(y + i / 4, picture.height - 1);
    const uint32_t argb = picture.pixels[py * picture.width + px];
    // stb_dxt wants red, green, blue, alpha, so the shifts are 16, 8, 0 and then 24.
    for (uint32_t k = 0; k < 4; ++k) rgba[4 * i + k] = static_cast<uint8_t>(argb >> (k == 3 ? 24 : 16 - 8 * k));
  }
  if (format == PixelFormat::kDxt1) return stb_compress_dxt_block(block.data(), rgba, 0, STB_DXT_HIGHQUAL);
  if (format == PixelFormat::kDxt45) return stb_compress_dxt_block(block.data(), rgba, 1, STB_DXT_HIGHQUAL);
  // This format keeps four bits of alpha for each texel: byte i has texel 2i in its low half and
  // texel 2i + 1 in its high half. The colour block follows at byte 8.
  for (uint32_t i = 0; i < 8; ++i) block[i] = static_cast<uint8_t>(rgba[8 * i + 3] >> 4 | (rgba[8 * i + 7] & 0xF0));
  stb_compress_dxt_block(block.data() + 8, rgba, 0, STB_DXT_HIGHQUAL);
}

struct Format {
  uint32_t number;
  uint32_t block_size;  // in texels, both ways
  uint32_t bytes;       // of a block
  uint32_t swap;        // 1: the bytes of each 16-bit half, 2: of each word
  uint32_t swizzle[4];  // 0 to 3: a component, 5: the constant 1
};
// In the order of PixelFormat, which is the index into it. The packed colour formats hold blue in
// their lowest bits, so their swizzle begins 2, 1, 0 to fetch red from the third component; the
// DXT formats need no such turn.
constexpr Format kFormats[] = {
    {6, 1, 4, 2, {2, 1, 0, 3}},  {4, 1, 2, 1, {2, 1, 0, 5}},   {3, 1, 2, 1, {2, 1, 0, 3}},
    {15, 1, 2, 1, {2, 1, 0, 3}}, {2, 1, 1, 0, {0, 0, 0, 5}},   {10, 1, 2, 1, {0, 0, 0, 1}},
    {18, 4, 8, 1, {0, 1, 2, 3}}, {19, 4, 16, 1, {0, 1, 2, 3}}, {20, 4, 16, 1, {0, 1, 2, 3}},
};
static_assert(std::size(kFormats) == static_cast<size_t>(PixelFormat::kCount));

uint32_t RoundUp(uint32_t value, uint32_t unit) { return (value + unit - 1) / unit * unit; }

// The console keeps textures in tiles of 32 x 32 blocks with an order of their own inside.
uint32_t TiledOffset(uint32_t x, uint32_t y, uint32_t pitch, uint32_t log2_bytes) {
  // The number of the tile, counted in rows of pitch / 32 tiles, so the pitch must be a multiple
  // of 32.
  const uint32_t macro = ((x >> 5) + (y >> 5) * (pitch >> 5)) << (log2_bytes + 7);
  const uint32_t micro = ((x & 7) + ((y & 0xE) << 2)) << log2_bytes;
  const uint32_t offset = macro + ((micro & ~0xFu) << 1) + (micro & 0xF) + ((y & 1) << 4);
  // The result is in bytes. With 4-byte blocks, x = 1 lies at 4, y = 1 at 16, x = 4 at 32 and x =
  // 8 at 64, and the next tile, x = 32, begins at 4096.
  return ((offset & ~0x1FFu) << 3) + ((y & 16) << 7) + ((offset & 0x1C0) << 2) +
         (((((y & 8) >> 2) + (x >> 3)) & 3) << 6) + (offset & 0x3F);
}

// Small levels share one tile: where each of them begins there, in texels.
struct Place {
  uint32_t x = 0, y = 0;
};
Place PackedPlace(uint32_t width, uint32_t height, uint32_t level) {
  const uint32_t log_width = std::bit_width(width - 1), log_height = std::bit_width(height - 1);
  // The first level whose shorter side is at most 16 texels; for 64 x 64 that is level 2. Calls
  // must not ask for a level before it, as `packed` would wrap around.
  const uint32_t first = std::max<int32_t>(static_cast<int32_t>(std::min(log_width, log_height)) - 4, 0),
                 packed = level - first;
  const bool wide = log_width > log_height;
  if (packed < 3) return wide ? Place{0, 16u >> packed} : Place{16u >> packed, 0};
  // For 64 x 64, levels 2, 3 and 4 lie at x = 16, 8 and 4 in the top row; level 5 then goes to y =
  // 16 >> 1 = 8 and level 6 to y = 4, where nothing else lies.
  const uint32_t longer = (1u << ((wide ? log_width : log_height) - first)) >> (packed - 2);
  return wide ? Place{longer, 0} : Place{0, longer};
}

class LayoutWriter {
 public:
  LayoutWriter(const Format& format, PixelFormat name, bool tiled) : format_(format), name_(name), tiled_(tiled) {}

  // A stretch of memory for blocks that many texels wide and high. Gives its start.
  uint32_t Begin(uint32_t width, uint32_t height) {
    // Counted in blocks: a DXT picture 64 texels wide has 16 of them and gets a pitch of 32.
    pitch_ = RoundUp(RoundUp(width, format_.block_size) / format_.block_size, 32);
    const uint32_t rows = RoundUp(RoundUp(height, format_.block_size) / format_.block_size, 32);
    start_ = static_cast<uint32_t>(bytes.size());
    // The new bytes are zero, and so is what no block covers later. 32 x 32 texels of 4 bytes fill
    // exactly 4096.
    bytes.resize(start_ + RoundUp(pitch_ * rows * format_.bytes, 4096));
    return start_;
  }

  void Write(const Picture& picture, Place place) {
    const uint32_t size = format_.block_size;
    for (uint32_t y = 0; y < picture.height; y += size) {
      for (uint32_t x = 0; x < picture.width; x += size) {
        Block block{};
        if (size == 1) {
          EncodeTexel(picture.pixels[y * picture.width + x], name_, block);
        } else {
          EncodeBlock(picture, x, y, name_, block);
        }
        const uint32_t unit = format_.swap == 2 ? 4 : format_.swap == 1 ? 2 : 1;
        // Turns the bytes around within each unit beforehand, so that the GPU's own swap puts them
        // right again.
        for (uint32_t i = 0; i < format_.bytes; i += unit) std::reverse(block.begin() + i, block.begin() + i + unit);
        const uint32_t column = (place.x + x) / size, row = (place.y + y) / size;
        // The block's bytes are a power of two, so the count of trailing zeros is the logarithm
        // that TiledOffset takes.
        const uint32_t offset =
            tiled_ ? TiledOffset(column, row, pitch_, static_cast<uint32_t>(std::countr_zero(format_.bytes)))
                   : (row * pitch_ + column) * format_.bytes;
        std::copy_n(block.begin(), format_.bytes, bytes.begin() + start_ + offset);
      }
    }
  }

  std::vector<uint8_t> bytes;

 private:
  const Format& format_;
  const PixelFormat name_;
  const bool tiled_;
  uint32_t pitch_ = 0;  // in blocks
  uint32_t start_ = 0;
};

}  // namespace

EncodedTexture Encode(const std::vector<Picture>& levels, PixelFormat name, bool tiled) {
  const Format& format = kFormats[static_cast<size_t>(name)];
  const Picture& base = levels.front();
  const uint32_t smaller = std::min(base.width, base.height);
  // Must give the same level as `first` in PackedPlace, or the levels would miss the stretch they
  // share.
  const uint32_t first_packed = std::max(static_cast<int32_t>(std::bit_width(smaller - 1)) - 4, 0);
  LayoutWriter writer(format, name, tiled);
  writer.Begin(base.width, base.height);
  writer.Write(base, {});
  EncodedTexture texture;
  for (uint32_t level = 1; level < levels.size(); ++level) {
    // Levels after first_packed begin no stretch and so land in that level's. For 64 x 64, level 1
    // has its own, and levels 2 to 6 share the next.
    if (level <= first_packed) {
      const uint32_t start = writer.Begin(base.width >> level, base.height >> level);
      if (level == 1) texture.mips = start;
    }
    writer.Write(levels[level], level >= first_packed ? PackedPlace(base.width, base.height, level) : Place{});
  }

  constexpr uint32_t kTexture = 2, kTwoDimensions = 1u << 9, kPackedMips = 1u << 11,
                     kLinear = 1u << 19 | 1u << 21 | 1u << 23;
  uint32_t swizzle = 0;
  // Three bits for each component, red lowest: {2, 1, 0, 3} gives 2 + 8 + 0 + 1536 = 0x60A.
  for (uint32_t k = 0; k < 4; ++k) swizzle |= format.swizzle[k] << (3 * k);
  // The pitch is counted in units of 32 texels, and width and height are stored less one: 64 x 64
  // gives 2, 63 and 63.
  const uint32_t fetch[6] = {kTexture | RoundUp(base.width, 32) / 32 << 22 | (tiled ? 1u << 31 : 0),
                             format.number | format.swap << 6,
                             (base.width - 1) | (base.height - 1) << 13,
                             swizzle << 1 | kLinear,
                             static_cast<uint32_t>(levels.size() - 1) << 6,
                             kTwoDimensions | (texture.mips ? kPackedMips : 0)};
  std::copy(std::begin(fetch), std::end(fetch), texture.fetch);
  texture.bytes = std::move(writer.bytes);
  return texture;
}

EncodedTexture EncodeSlices(const std::vector<Picture>& slices, SliceShape shape) {
  const Format& format = kFormats[static_cast<size_t>(PixelFormat::k8888)];
  const bool volume = shape == SliceShape::kVolume;
  LayoutWriter writer(format, PixelFormat::k8888, !volume);
  for (const Picture& slice : slices) {
    writer.Begin(slice.width, slice.height);
    writer.Write(slice, {});
  }
  // Called for its fetch constant only; the bytes of this one slice are replaced below.
  EncodedTexture texture = Encode({slices.front()}, PixelFormat::k8888, !volume);
  const uint32_t width = slices.front().width - 1, height = slices.front().height - 1;
  const uint32_t depth = static_cast<uint32_t>(slices.size()) - 1;
  constexpr uint32_t kStacked = 1u << 10, kVolumeDimension = 2u << 9, kCubeDimension = 3u << 9;
  switch (shape) {
    case SliceShape::kCube:
      texture.fetch[5] = kCubeDimension;
      break;
    case SliceShape::kStack:
      texture.fetch[1] |= kStacked;
      texture.fetch[2] |= depth << 26;
      break;
    case SliceShape::kVolume:
      // A volume divides this word differently, with 11 bits each for width and height, so it is
      // written anew. Eight slices of 32 x 32 give 31, 31 and 7.
      texture.fetch[2] = width | height << 11 | depth << 22;
      texture.fetch[5] = kVolumeDimension;
      break;
  }
  texture.bytes = std::move(writer.bytes);
  return texture;
}

}  // namespace title::image
