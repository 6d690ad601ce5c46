// What pixel shaders do in place of the console's render backend.
#include <bit>
#include <cmath>

#include "guest_draw.h"

using namespace rex::graphics;

namespace {

class RenderBackendTest : public GuestDrawTest {};

// Red tells the pixels that were drawn, and alpha comes from c0.
const char* const kAlphaShader = "alloc colors\nexece\n   max oC0, c0, c0";

TEST_F(RenderBackendTest, TestsAlpha) {
  const float alphas[] = {0.25f, 0.5f, 0.75f, NAN};
  // By function, then by alpha. Bit 0 passes what is less than the reference, bit 1 what is equal,
  // bit 2 what is greater: 3 draws 0.25 and 0.5. NaN passes just 5, which therefore means "not
  // equal", and 7.
  const char* const drawn[] = {"----", "x---", "-x--", "xx--", "--x-", "x-xx", "-xx-", "xxxx"};
  for (uint32_t function = 0; function < 8; ++function) {
    std::string result;
    for (const float alpha : alphas) {
      GuestDraw draw;
      draw.vertex = std::string(kFullScreenVertices) + "exece\n";
      draw.pixel = kAlphaShader;
      draw.pixel_constants[0] = {1, 0, 0, alpha};
      draw.constants.alpha_test_reference = 0.5f;
      // Replaces the flags that a draw starts with, so kPositionHasW has to be given again.
      draw.constants.flags = system_flags::kPositionHasW | function << system_flags::kAlphaTestShift;
      result += Draw(draw)[0].at(0)[0] == 1 ? 'x' : '-';
    }
    EXPECT_EQ(result, drawn[function]) << function;
  }
}

TEST_F(RenderBackendTest, TurnsAlphaIntoCoverage) {
  struct Case {
    uint32_t sample_count_log2;
    float alpha;
    uint32_t offsets;     // two bits for each pixel of a 2 x 2 block
    const char* covered;  // samples, by pixel
  };
  // With one sample, alpha 0.5 covers two pixels of the block and 0.75 a third, so the offsets
  // spread the thresholds over neighbours. With four, 0.5 covers two samples in each pixel, and
  // the slightly lower 0.4375 takes one from the first pixel alone. NaN covers nothing.
  const Case cases[] = {
      {0, 0.5f, 0b11'10'01'00, "--xx"},
      {0, 0.75f, 0b11'10'01'00, "-xxx"},
      {0, NAN, 0b11'10'01'00, "----"},
      {2, 0.5f, 0, "-xx--xx--xx--xx-"},
      {2, 0.4375f, 0b11'10'01'00, "--x--xx--xx--xx-"},
      {2, 1, 0, "xxxxxxxxxxxxxxxx"},
  };
  for (const Case& row : cases) {
    GuestDraw draw;
    draw.vertex = std::string(kFullScreenVertices) + "exece\n";
    draw.pixel = kAlphaShader;
    draw.pixel_constants[0] = {1, 0, 0, row.alpha};
    draw.width = draw.height = 2;
    draw.sample_count = 1u << row.sample_count_log2;
    draw.constants.flags |= row.sample_count_log2 << system_flags::kMsaaSamplesShift;
    // The offsets fill the lowest eight bits, two for each of four pixels, so 0x100 doesn't touch
    // them.
    draw.constants.alpha_to_mask = 0x100 | row.offsets;
    std::string covered;
    const std::vector<Float4> samples = Draw(draw)[0];
    for (const Float4& sample : samples) covered += sample[0] == 1 ? 'x' : '-';
    EXPECT_EQ(covered, row.covered) << "alpha " << row.alpha << ", " << draw.sample_count << " samples";
  }
}

// A shader that may kill, and so declares its coverage, covers all samples where it doesn't.
TEST_F(RenderBackendTest, KillsWholePixels) {
  GuestDraw draw;
  draw.vertex = std::string(kFullScreenVertices) + "exece\n";
  // r0.y is the pixel's row from the generated parameters: 0 > 0.5 keeps the first row, 1 > 0.5
  // kills the second.
  draw.pixel = "exec\n   kill_gt r1, r0.y, c0\nalloc colors\nexece\n   max oC1, c1, c1";
  draw.pixel_constants[0].fill(0.5f);  // row 0 stays
  draw.pixel_constants[1].fill(1);
  draw.pixel_modification.param_gen_enable = 1;
  draw.pixel_modification.depth_stencil_mode = DepthStencilMode::kEarlyTests;
  draw.height = 2;
  draw.sample_count = 4;
  const std::vector<Float4> samples = Draw(draw)[1];
  // Two rows of one pixel with four samples each: 0 to 3 belong to row 0 and hold 1, 4 to 7 keep
  // the background's 0.
  for (size_t i = 0; i < 8; ++i) EXPECT_EQ(samples.at(i)[0], i < 4) << i;
}

TEST_F(RenderBackendTest, ConvertsColors) {
  GuestDraw draw;
  draw.vertex = std::string(kFullScreenVertices) + "exece\n";
  draw.pixel = "alloc colors\nexece\n   max oC0, c0, c0\n   max oC2, c0, c0";
  // The bias is the factor itself, not an exponent, so the division by 4 cancels it. Blue becomes
  // 1.2, which the gamma target has to limit to 1.
  draw.pixel_constants[0] = {64 / 1023.f / 4, 512 / 1023.f / 4, 0.3f, 0.25f};
  draw.constants.color_exp_bias[0] = draw.constants.color_exp_bias[2] = 4;
  // The flags of the targets are neighbouring bits; the shift by 2 picks target 2. Target 0 gets
  // the same colour and stays linear: 512 / 1023 there is 192 / 255 here.
  draw.constants.flags |= system_flags::kConvertColor0ToGamma << 2;
  const auto targets = Draw(draw);
  EXPECT_FLOAT_EQ(targets[0].at(0)[1], 512 / 1023.f);
  EXPECT_FLOAT_EQ(targets[2].at(0)[0], 64 / 255.f);
  EXPECT_FLOAT_EQ(targets[2].at(0)[1], 192 / 255.f);
  EXPECT_FLOAT_EQ(targets[2].at(0)[2], 1);
  EXPECT_FLOAT_EQ(targets[2].at(0)[3], 1);
}

// The guest's 24-bit floating-point depth has fewer bits than the host's, which stands for half of it.
TEST_F(RenderBackendTest, RoundsDepth) {
  for (const bool is_written : {false, true}) {  // by the shader
    GuestDraw draw;
    draw.has_depth = true;
    draw.vertex = std::string(kFullScreenVertices) + "exece\n";
    draw.pixel = is_written ? "alloc colors\nexece\n   max oC0, c0, c0\n   maxs oDepth.x, c0.xx" : kAlphaShader;
    // Guest codes near 0.5 are 0x1p-21 apart, so this is one and a half steps above it. Truncating
    // gives one step and rounding two, and halved for the host these are 0x1p-22 and 0x2p-22 above
    // 0.25.
    const float guest_depth = 0.5f + 0x3p-22f;  // between two codes
    draw.pixel_constants[0].fill(guest_depth);
    // Depth from the position is already the host's, hence the half. Depth that the shader writes
    // is the guest's, and c0 holds it whole.
    draw.constants.ndc_offset[2] = guest_depth / 2;
    draw.pixel_modification.depth_stencil_mode = DepthStencilMode::kFloat24Truncating;
    Draw(draw);
    EXPECT_EQ(depth.at(0), 0.25f + 0x1p-22f);
    draw.pixel_modification.depth_stencil_mode = DepthStencilMode::kFloat24Rounding;
    Draw(draw);
    EXPECT_EQ(depth.at(0), 0.25f + 0x2p-22f);
  }
}

}  // namespace
