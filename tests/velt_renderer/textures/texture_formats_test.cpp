// Every texture format, sampled on the device, shows what a plain decoder reads from the same blocks.
#include <cmath>

#include "graphics/textures/target_format.h"
#include "textures_test.h"

namespace velt_renderer {
namespace {

// Bits of a block, from the lowest of its first byte on.
struct Block {
  const uint8_t* bytes;
  // Always reads five bytes: a field of 32 bits that starts at bit 7 of a byte covers 39 bits. It
  // can thus read up to four bytes past the field, which the caller's buffer must have. For bits
  // 21 to 31 it starts at byte 2, shifts by 5 and keeps 11 bits.
  uint32_t operator()(uint32_t first, uint32_t count) const {
    uint64_t word = 0;
    for (uint32_t byte = 0; byte < 5; ++byte) word |= uint64_t{bytes[first / 8 + byte]} << 8 * byte;
    return static_cast<uint32_t>(word >> first % 8 & ((uint64_t{1} << count) - 1));
  }
  // Maps the largest value to 1, so 31 of 5 bits gives 1. The division is done in double, which
  // keeps 24-bit values exact until the final rounding.
  float Unit(uint32_t first, uint32_t count) const {
    return static_cast<float>((*this)(first, count) / (std::exp2(double(count)) - 1));
  }
  // An exponent of 15 with no mantissa gives 1024 * 2^-10 = 1. Exponent 0 has no implied leading
  // bit and counts in steps of 2^-24. Exponent 31 gets no treatment as infinity, so blocks must
  // not contain it.
  float Half(uint32_t first) const {
    const uint32_t bits = (*this)(first, 16), exponent = bits >> 10 & 31, mantissa = bits & 1023;
    const float size = exponent ? std::ldexp(1024.0f + mantissa, int(exponent) - 25) : std::ldexp(float(mantissa), -24);
    return bits >> 15 ? -size : size;
  }
  float Float(uint32_t first) const { return std::bit_cast<float>((*this)(first, 32)); }

  // Of compressed blocks, for a texel of 0 to 15.
  float Mixed(uint32_t first, uint32_t texel) const {
    const float a = (*this)(first, 8) / 255.0f, b = (*this)(first + 8, 8) / 255.0f;
    // Two ends of 8 bits come first, then 3 bits for each texel: texel 15 has bits 61 to 63 of the
    // 64.
    const uint32_t code = (*this)(first + 16 + 3 * texel, 3);
    if (code < 2) return code ? b : a;
    // The order of the ends chooses the palette. If a is larger, codes 2 to 7 are six steps
    // between them, code 2 being (6a + b) / 7. Otherwise, equal ends included, codes 2 to 5 are
    // four steps, code 2 being (4a + b) / 5, and 6 and 7 are plain 0 and 1.
    if (a > b) return ((8 - code) * a + (code - 1) * b) / 7;
    return code == 6 ? 0.0f : code == 7 ? 1.0f : ((6 - code) * a + (code - 1) * b) / 5;
  }
  Color Rgb(uint32_t first, uint32_t texel, bool has_transparent) const {
    // Red is in the upper 5 bits, green in the middle 6 and blue in the lower 5.
    const auto end = [&](uint32_t at) { return Color{Unit(at + 11, 5), Unit(at + 5, 6), Unit(at, 5), 1}; };
    const Color a = end(first), b = end(first + 16);
    const uint32_t code = (*this)(first + 32 + 2 * texel, 2);
    // Compares the ends as raw 16-bit numbers, not as colours. Blocks with separate alpha pass
    // false and have four colours whatever the order.
    const bool has_three = has_transparent && (*this)(first, 16) <= (*this)(first + 16, 16);
    if (has_three && code == 3) return {};
    // The share of the second end for each code. With three colours code 2 is the middle; code 3
    // has then already returned as transparent black.
    const float of_b = std::array{0.0f, 1.0f, has_three ? 0.5f : 1 / 3.0f, 2 / 3.0f}[code];
    Color mixed;
    for (int i = 0; i < 4; ++i) mixed[i] = a[i] * (1 - of_b) + b[i] * of_b;
    return mixed;
  }
};

// Components that a format lacks repeat its last one, so a format with red and green alone is
// expected as r, g, g, g.
Color Spread(float r) { return {r, r, r, r}; }
Color Spread(float r, float g) { return {r, g, g, g}; }
Color Spread(float r, float g, float b) { return {r, g, b, b}; }

// The texel counts through the block row by row; it is 0 for formats with one texel to a block. A
// format without a case is expected as all zeros, so one that becomes loadable needs its case
// here.
Color Decode(uint32_t format, const Block& block, uint32_t texel) {
  const auto rgba = [&](uint32_t bits) {
    return Color{block.Unit(0, bits), block.Unit(bits, bits), block.Unit(2 * bits, bits), block.Unit(3 * bits, bits)};
  };
  const auto with_alpha = [](Color color, float alpha) { return Color{color[0], color[1], color[2], alpha}; };
  switch (format) {
    case 2:
    case 8:
      return Spread(block.Unit(0, 8));
    case 3:
      return {block.Unit(0, 5), block.Unit(5, 5), block.Unit(10, 5), block.Unit(15, 1)};
    case 4:
      return Spread(block.Unit(0, 5), block.Unit(5, 6), block.Unit(11, 5));
    case 5:
      return Spread(block.Unit(0, 5), block.Unit(5, 5), block.Unit(10, 6));
    case 6:
      return rgba(8);
    case 7:
      return {block.Unit(0, 10), block.Unit(10, 10), block.Unit(20, 10), block.Unit(30, 2)};
    case 10:
      return Spread(block.Unit(0, 8), block.Unit(8, 8));
    case 11:
      // Two texels share these four bytes: red and blue are common to both, and each has a green
      // of its own.
      return Spread(block.Unit(24, 8), block.Unit(texel ? 16 : 0, 8), block.Unit(8, 8));
    case 12:
      return Spread(block.Unit(16, 8), block.Unit(texel ? 24 : 8, 8), block.Unit(0, 8));
    case 15:
      return rgba(4);
    case 16:
      return Spread(block.Unit(0, 11), block.Unit(11, 11), block.Unit(22, 10));
    case 17:
      return Spread(block.Unit(0, 10), block.Unit(10, 11), block.Unit(21, 11));
    case 18:
      return block.Rgb(0, texel, true);
    case 19:
      // The first 64 bits hold 4 bits of alpha for each texel, the second 64 the colours.
      return with_alpha(block.Rgb(64, texel, false), block.Unit(4 * texel, 4));
    case 20:
      return with_alpha(block.Rgb(64, texel, false), block.Mixed(0, texel));
    case 22:
      // The depth is in the upper 24 bits; the lowest 8 are not shown.
      return Spread(block.Unit(8, 24));
    case 23:
      return Spread(rex::graphics::xenos::DecodeFloat20e4(block(8, 24)));
    case 24:
      return Spread(block.Unit(0, 16));
    case 25:
      return Spread(block.Unit(0, 16), block.Unit(16, 16));
    case 26:
      return rgba(16);
    case 30:
      return Spread(block.Half(0));
    case 31:
      return Spread(block.Half(0), block.Half(16));
    case 32:
      return {block.Half(0), block.Half(16), block.Half(32), block.Half(48)};
    case 36:
      return Spread(block.Float(0));
    case 37:
      return Spread(block.Float(0), block.Float(32));
    case 38:
      return {block.Float(0), block.Float(32), block.Float(64), block.Float(96)};
    case 49:
      return Spread(block.Mixed(0, texel), block.Mixed(64, texel));
    case 58:
      return Spread(block.Unit(4 * texel, 4));
    case 59:
      return Spread(block.Mixed(0, texel));
    case 60: {
      // Each end has two components of 8 bits, the first end at bits 0 and 8, the second at 16 and
      // 24. Both components share one code, and the steps are thirds whatever the order of the
      // ends.
      const float of_b = std::array{0.0f, 1.0f, 1 / 3.0f, 2 / 3.0f}[block(32 + 2 * texel, 2)];
      const auto mix = [&](uint32_t at) { return block.Unit(at, 8) * (1 - of_b) + block.Unit(at + 16, 8) * of_b; };
      return Spread(mix(0), mix(8));
    }
    default:
      return {};
  }
}

// The parameter says whether the device samples compressed blocks itself. It goes both to the base
// class and to HostFormatFor, so that the test skips the same formats as the loading does.
class TextureFormatsTest : public TexturesTest, public testing::WithParamInterface<bool> {
 protected:
  TextureFormatsTest() : TexturesTest(GetParam()) {}
};

TEST_P(TextureFormatsTest, ShowWhatTheBlocksSay) {
  for (const uint32_t width : {8u, 6u}) {  // whole blocks, and cut ones
    for (uint32_t format = 0; format < 64; ++format) {
      const auto& info = *rex::graphics::LookupTextureFormat(format);
      const HostFormat host =
          HostFormatFor({.width_minus_1 = width - 1, .height_minus_1 = width - 1, .format = format}, GetParam());
      if (host.program == rex::graphics::LoadProgram::kNone) continue;
      SCOPED_TRACE(testing::Message() << info.name << ", " << width << " texels");
      TextureWriter writer(physical(), {.format = format, .width = width, .height = width, .endianness = 1});
      // Seeded with the format, so a failure comes back with the same blocks on the next run.
      std::minstd_rand random(format);
      const uint32_t size = info.bytes_per_block();
      // These must match exactly, with a tolerance of 0. From 36 on the values have 32 bits, below
      // that 16.
      const bool is_float = format >= 30 && format <= 38;
      TextureWriter::Bytes blocks = writer.Write(0, 0, [&](uint8_t* block) {
        for (uint32_t i = 0; i < size; ++i) block[i] = static_cast<uint8_t>(random() >> 8);
        // Neither infinities nor what is no number: the exponent's upper bit stays clear.
        for (uint32_t i = format >= 36 ? 3 : 1; i < size && is_float; i += format >= 36 ? 4 : 2) block[i] &= 0xBF;
      });
      blocks.resize(blocks.size() + 8);  // for Block's reading
      // The writer fills memory directly, so the renderer has to be told that what it knows of it
      // is out of date.
      guest.InvalidateRange(0, rex::memory::kPhysicalSize, true);
      SetFetch(0, writer.fetch);
      textures.RequestTextures(1);
      ITextureView* view = textures.TextureViewFor(0, rex::graphics::TextureDimension::k2D, false).view;
      ASSERT_NE(view, nullptr);
      const std::vector<Color> shown = Sample(view, width, width);

      // Less than a step of the host's 8 bits; compressed colours may be mixed a little otherwise.
      const float tolerance = is_float ? 0 : format == 22 ? 1e-7f : info.block_height > 1 ? 2.5f / 255 : 0.8f / 255;
      // Rounded up, so that cut blocks count: 6 texels in blocks of 4 need 2 columns.
      const uint32_t columns = (width + info.block_width - 1) / info.block_width;
      for (uint32_t y = 0; y < width; ++y) {
        for (uint32_t x = 0; x < width; ++x) {
          const Block block{&blocks[(y / info.block_height * columns + x / info.block_width) * size]};
          // In a format of 4 x 4 blocks and a width of 6, texel (5, 2) is in block 1, where it is
          // number 2 * 4 + 1 = 9.
          const Color expected = Decode(format, block, y % info.block_height * info.block_width + x % info.block_width);
          for (int i = 0; i < 4; ++i) {
            ASSERT_NEAR(shown[y * width + x][i], expected[i], tolerance) << x << ' ' << y << ' ' << i;
          }
        }
      }
      textures.ClearCache();
    }
  }
}

TEST_P(TextureFormatsTest, HaveASecondViewForSignedComponents) {
  TextureWriter writer(physical(), {.width = 4, .height = 4});
  // As signed bytes, 0x7F is 127 and 0x81 is -127, which become 1 and -1. Unsigned, the second
  // would be about 0.5.
  writer.Write(0, 0, [](uint8_t* block) { std::memcpy(block, "\x7F\x81\x40\x00", 4); });
  Request(writer);
  using enum rex::graphics::TextureDimension;
  const std::vector<Color> colors = Sample(textures.TextureViewFor(0, k2D, true).view, 4, 4);
  EXPECT_NEAR(colors[0][0], 1, 0.001);
  EXPECT_NEAR(colors[0][1], -1, 0.001);
  EXPECT_EQ(textures.TextureViewFor(0, k3D, false).view, nullptr);
  // A null view alone does not say why; the flag tells that there is a texture, but of another
  // dimension.
  EXPECT_TRUE(textures.TextureViewFor(0, k3D, false).has_other_dimension);
}

INSTANTIATE_TEST_SUITE_P(Bc, TextureFormatsTest, testing::Bool(),
                         [](const auto& info) { return info.param ? "OnTheDevice" : "Decompressed"; });

}  // namespace
}  // namespace velt_renderer
