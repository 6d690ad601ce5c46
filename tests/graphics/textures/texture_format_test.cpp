/*
 * Checks the lookup of guest texture formats by number, the names of render target formats, and
 * the 24-bit float with 4 exponent and 20 mantissa bits that depth values are packed into. The
 * float is tested from both ends: chosen values are encoded with rounding and with cutting, then
 * the whole 24-bit range is decoded and encoded again.
 */
#include "graphics/textures/texture_format.h"

#include <gtest/gtest.h>

#include <limits>

#include "graphics/textures/target_format.h"

using namespace rex::graphics;

TEST(TextureFormats, KnowTheirBlocks) {
  // The number is also the place in the table, so a row that is missing or out of order shows
  // here.
  for (uint32_t format = 0; format < 64; ++format) EXPECT_EQ(LookupTextureFormat(format)->format, format);
  EXPECT_STREQ(LookupTextureFormat(6)->name, "k_8_8_8_8");
  EXPECT_EQ(LookupTextureFormat(18)->bytes_per_block(), 8u);
  EXPECT_EQ(LookupTextureFormat(57)->bytes_per_block(), 12u);
  EXPECT_EQ(LookupTextureFormat(40)->block_width, 2u);
}

TEST(TargetFormats, HaveNames) {
  EXPECT_STREQ(xenos::ColorTargetFormatName(12), "k_2_10_10_10_FLOAT_AS_16_16_16_16");
  EXPECT_STREQ(xenos::ColorTargetFormatName(9), "kUnknown");
  EXPECT_STREQ(xenos::ColorTargetFormatName(16), "kUnknown");
  EXPECT_STREQ(xenos::DepthTargetFormatName(1), "kD24FS8");
  EXPECT_STREQ(xenos::DepthTargetFormatName(2), "kUnknown");
}

// An exponent e above 0 stands for 2^(e-15), so 1.0 is 0xF00000; with exponent 0 the lowest bit is
// worth 2^-34. What lies above the range ends at 0xFFFFFF, while negative values and NaN become 0.
TEST(Float20e4, IsEncodedWithAndWithoutRounding) {
  constexpr float kInfinity = std::numeric_limits<float>::infinity();
  const struct {
    float value;
    uint32_t rounded, cut;
  } cases[] = {
      {1.0f, 0xF00000, 0xF00000},
      {0.5f, 0xE00000, 0xE00000},
      {0x1p-14f, 0x100000, 0x100000},
      {0x1p-15f, 0x080000, 0x080000},
      {0x1p-34f, 0x000001, 0x000001},
      {0x1p-60f, 0, 0},
      {0.1f, 0xB9999A, 0xB99999},
      {1.99999f, 0xFFFFF6, 0xFFFFF5},
      {2.0f, 0xFFFFFF, 0xFFFFFF},
      {kInfinity, 0xFFFFFF, 0xFFFFFF},
      {-0.0f, 0, 0},
      {-1.0f, 0, 0},
      {std::numeric_limits<float>::quiet_NaN(), 0, 0},
  };
  // 0.1 is 1.6 x 2^-4: exponent 11, and 0.6 x 2^20 = 629145.6 as mantissa, which rounds to 0x9999A
  // and is cut to 0x99999.
  for (const auto& [value, rounded, cut] : cases) {
    EXPECT_EQ(xenos::EncodeFloat20e4(value, true), rounded) << value;
    EXPECT_EQ(xenos::EncodeFloat20e4(value, false), cut) << value;
  }
}

TEST(Float20e4, SurvivesBothWays) {
  EXPECT_EQ(xenos::DecodeFloat20e4(0xFFFFFF), 1.9999990463256836f);
  // The top eight bits, 0xAB here, don't count.
  EXPECT_EQ(xenos::DecodeFloat20e4(0xAB000001), 0x1p-34f);
  for (uint32_t value = 0; value <= 0xFFFFFF; ++value) {
    const float decoded = xenos::DecodeFloat20e4(value);
    // A plain comparison instead of an expectation for each of the 16.7 million values; the first
    // one that fails ends the loop.
    if (xenos::EncodeFloat20e4(decoded, true) != value || xenos::EncodeFloat20e4(decoded, false) != value) {
      FAIL() << std::hex << value;
    }
  }
}
