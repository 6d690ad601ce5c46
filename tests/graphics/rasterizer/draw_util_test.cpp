/*
 * Checks how guest register values are turned into host draw state: what may be written, depth
 * control, polygon offset, colour mask, viewport and scissor. The fixture fills the registers with
 * a plain draw that does write, and a test changes a few of them before calling the function under
 * test. Google Test builds a new fixture for each test, so nothing carries over between tests.
 * Within a test the changes pile up, so the order of its steps matters.
 */
#include "graphics/rasterizer/draw_util.h"

#include <gtest/gtest.h>

#include <bit>

#include "tests/graphics/microcode/shaders.h"

using namespace rex::graphics;
using namespace rex::graphics::draw_util;

namespace {

// The cull bits belong to PA_SU_SC_MODE_CNTL and the depth test bit to the depth control, so the
// equal values of kCullBack and kDepthTest don't clash.
constexpr uint32_t kCullFront = 1 << 0, kCullBack = 1 << 1, kDepthTest = 1 << 1;

// A draw into colour and depth, 1280 pixels wide, with a viewport over all of it.
class DrawUtil : public testing::Test {
 protected:
  DrawUtil() {
    registers[RB_MODECONTROL] = kColorAndDepth;
    registers[RB_SURFACE_INFO] = 1280;
    registers[PA_CL_VTE_CNTL] = 0x3F;
    registers[PA_SU_VTX_CNTL] = 1;  // pixel centres as on the host, whatever the flag for the others says
    registers[PA_CL_CLIP_CNTL] = 1 << 19;
    // Guest x from -1 to 1 lands on pixels 0 to 1280. The y scale is negative because guest y
    // points up while rows count down: y = 1 gives 360 - 360 = row 0.
    SetFloats(PA_CL_VPORT_XSCALE, {640, 640, -360, 360, 1, 0});  // scale and offset of x, y and z
    // 8192 in both halves, far beyond the target, so that the window scissor below is the one that
    // cuts.
    registers[PA_SC_SCREEN_SCISSOR_BR] = 0x20002000;
    registers[PA_SC_WINDOW_SCISSOR_BR] = Corner(1280, 720);
    registers[RB_COLOR_MASK] = 0xFFFF;
  }
  // Stores the bits of the floats in neighbouring registers. A short list leaves the registers
  // behind it as they were, so two values from PA_CL_VPORT_XSCALE on replace the scale and offset
  // of x alone.
  void SetFloats(uint32_t first, std::initializer_list<float> values) {
    for (const float value : values) registers[first++] = std::bit_cast<uint32_t>(value);
  }
  // Packs two signed 15-bit numbers, x in the low half: -256 becomes 0x7F00. Bit 31 stays clear,
  // which matters for the scissor's top left corner, where it turns the window offset off.
  static uint32_t Corner(int x, int y) { return (uint32_t(x) & 0x7FFF) | (uint32_t(y) & 0x7FFF) << 16; }

  GuestRegisters registers;
  ViewportOptions options{.origin_bottom_left = true, .x_max = 16384, .y_max = 16384, .allow_reverse_depth = true};
};

TEST_F(DrawUtil, LeavesOutDrawsThatWriteNothing) {
  EXPECT_TRUE(RasterizationMayWrite(registers, true));
  registers[PA_SU_SC_MODE_CNTL] = kCullFront | kCullBack;
  EXPECT_FALSE(RasterizationMayWrite(registers, true));
  EXPECT_TRUE(RasterizationMayWrite(registers, false)) << "lines and points have no faces";
  for (const auto& [number, value] :
       {std::pair{RB_MODECONTROL, 6u}, {RB_SURFACE_INFO, 0u}, {SQ_PROGRAM_CNTL, 7u << 24}}) {
    // Restored after the check, so that a row has to stop the draw by itself. The cull bits are
    // still set, but don't count for a draw without polygons.
    const uint32_t old = std::exchange(registers[number], value);
    EXPECT_FALSE(RasterizationMayWrite(registers, false)) << number;
    registers[number] = old;
  }
}

TEST_F(DrawUtil, DropsDepthTestsThatDoNothing) {
  // Bit 1 is the depth test. It goes from 0x72 and 0x73, but stays where bit 2 is set as well
  // (0x76) or where bits 4 to 6 hold 3 instead of 7 (0x32). Bit 0 of 0x73 has to survive.
  for (const auto& [control, normalized] : {std::pair{0x72u, 0x70u}, {0x76u, 0x76u}, {0x32u, 0x32u}, {0x73u, 0x71u}}) {
    registers[RB_DEPTHCONTROL] = control;
    EXPECT_EQ(NormalizedDepthControl(registers), normalized);
  }
  // The depth control is still 0x73 from the last row, so this mode clears even the bits that were
  // kept there.
  registers[RB_MODECONTROL] = 6;
  EXPECT_EQ(NormalizedDepthControl(registers), 0u);
}

TEST_F(DrawUtil, TakesThePolygonOffsetOfTheFacesThatAreDrawn) {
  // Four registers in a row: scale and offset for front faces, then the same for back faces.
  SetFloats(PA_SU_POLY_OFFSET_FRONT_SCALE, {1, 2, 3, 4});
  constexpr uint32_t kFront = 1 << 11, kBack = 1 << 12, kOthers = 1 << 13;
  // With both faces drawn the front pair wins, and the back pair is taken once front faces are
  // culled. In the third row the faces left are front ones, whose offset is not enabled. Lines and
  // points ignore the front bit; they need kOthers and then use the front pair.
  const struct {
    uint32_t mode;
    bool polygonal;
    float scale, offset;
  } cases[] = {
      {kFront | kBack, true, 1, 2},    {kFront | kBack | kCullFront, true, 3, 4},
      {kBack | kCullBack, true, 0, 0}, {kFront, false, 0, 0},
      {kOthers, false, 1, 2},
  };
  for (const auto& [mode, polygonal, scale, offset] : cases) {
    registers[PA_SU_SC_MODE_CNTL] = mode;
    const PolygonOffset result = PolygonOffsetFor(registers, polygonal);
    EXPECT_EQ(result.scale, scale) << mode;
    EXPECT_EQ(result.offset, offset) << mode;
  }
}

TEST_F(DrawUtil, WritesAllHostChannelsThatTheFormatLacks) {
  constexpr uint32_t kOneChannel = 14u << 16, kTwoChannels = 4u << 16;
  registers[RB_COLOR_INFO] = kOneChannel;
  registers[RB_COLOR1_INFO] = kTwoChannels;
  registers[RB_COLOR_MASK] = 0x71'21;  // the second target: green
  // Four bits for a target. The first writes red (1) and its format lacks the other three, so 1 |
  // 0xE = 0xF; the second gives 2 | 0xC = 0xE. The later targets have bits in the register too,
  // but are not in the set passed in.
  EXPECT_EQ(NormalizedColorMask(registers, 0b0011), 0xEFu);
  EXPECT_EQ(NormalizedColorMask(registers, 0b1000), 0x7000u);
  registers[RB_COLOR_MASK] = 0xE;
  // The guest mask names just the channels that the format lacks. Nothing real is written, so the
  // target must not be filled up to a full mask.
  EXPECT_EQ(NormalizedColorMask(registers, 1), 0u);
}

TEST_F(DrawUtil, NeedsThePixelShaderForItsEffects) {
  const auto shader = AnalyzedShader(ShaderType::kPixel, "exece\nmax oC0, r0, r0");
  EXPECT_TRUE(PixelShaderNeeded(*shader, registers, true));
  // Takes away the four bits of target 0, the one target that this shader writes.
  registers[RB_COLOR_MASK] = 0xFFF0;
  EXPECT_FALSE(PixelShaderNeeded(*shader, registers, true));
  registers[RB_COLORCONTROL] = 1 << 3 | 4;  // an alpha test
  EXPECT_TRUE(PixelShaderNeeded(*shader, registers, true));
  registers[RB_MODECONTROL] = kDepthOnly;
  // The alpha test is still on, but doesn't call for the shader in this mode.
  EXPECT_FALSE(PixelShaderNeeded(*shader, registers, true));
}

TEST_F(DrawUtil, PlacesTheViewport) {
  HostViewport viewport = HostViewportFor(registers, options);
  EXPECT_EQ(std::tuple(viewport.x, viewport.y, viewport.width, viewport.height), std::tuple(0u, 0u, 1280u, 720u));
  EXPECT_EQ(viewport.ndc_scale, (std::array{1.0f, 1.0f, 1.0f}));
  EXPECT_EQ(viewport.ndc_offset, (std::array{0.0f, 0.0f, 0.0f}));

  // What lies outside of the target is cut off, and the rest stays in its place.
  SetFloats(PA_CL_VPORT_XSCALE, {100, 50});
  viewport = HostViewportFor(registers, options);
  EXPECT_EQ(std::pair(viewport.x, viewport.width), std::pair(0u, 150u));
  // The guest viewport runs from 50 - 100 = -50 to 150, and 50 pixels of it are cut. Guest x =
  // -0.5 is at 50 - 0.5 * 100 = 0, so it has to become the new left edge, -1.
  const float left_edge = -0.5f * viewport.ndc_scale[0] + viewport.ndc_offset[0];  // pixel 0
  EXPECT_FLOAT_EQ(left_edge, -1);

  // A viewport without width must come out empty with a neutral scale and offset, not with the
  // result of a division by zero.
  SetFloats(PA_CL_VPORT_XSCALE, {0, 50});
  viewport = HostViewportFor(registers, options);
  EXPECT_EQ(std::tuple(viewport.width, viewport.ndc_scale[0], viewport.ndc_offset[0]), std::tuple(0u, 1.0f, 0.0f));
}

TEST_F(DrawUtil, PlacesPixelsWithoutClipping) {
  registers[PA_CL_CLIP_CNTL] = 1 << 16;
  registers[PA_CL_VTE_CNTL] = 0;  // positions are pixels
  options.x_max = 2560;
  options.y_max = 1440;
  options.scale_x = options.scale_y = 2;
  const HostViewport viewport = HostViewportFor(registers, options);
  EXPECT_EQ(std::pair(viewport.width, viewport.height), std::pair(2560u, 1440u));
  // 1280 guest pixels span the 2560 host pixels at a scale of 2, and NDC is 2 wide, so guest pixel
  // 1280 gives 1280 * 2 / 1280 - 1 = 1.
  EXPECT_FLOAT_EQ(viewport.ndc_scale[0], 2.0f / 1280);
  EXPECT_FLOAT_EQ(viewport.ndc_offset[0], -1);
  EXPECT_FLOAT_EQ(viewport.ndc_offset[1], 1) << "the top";
}

// A triangle by the guest's own viewport transform, and on the host's road.
TEST_F(DrawUtil, PutsPointsWhereTheGuestDoes) {
  // kWindowOffset and kNoClipping are the same bit in two different registers.
  constexpr uint32_t kWindowOffset = 1 << 16, kNoClipping = 1 << 16, kFromZero = 1 << 19;
  const struct {
    int offset_x, offset_y;
    uint32_t clipping;
    float z_scale, z_offset;
  } cases[] = {
      {0, 0, kFromZero, 1, 0}, {-256, -128, kFromZero, 1, 0}, {64, 32, kFromZero, -0.75f, 1},   {0, 0, 0, 0.5f, 0.5f},
      {0, 0, 0, -0.25f, 0.5f}, {0, 0, kNoClipping, 1, 0},     {-256, 32, kNoClipping, -1, 1.0f}};
  constexpr float kTriangle[][3] = {{-0.5f, 0.75f, 0.25f}, {0.9f, 0.1f, 0.5f}, {0.25f, -0.6f, 0.75f}};
  registers[PA_SU_SC_MODE_CNTL] = kWindowOffset;
  for (const auto& test : cases) {
    registers[PA_SC_WINDOW_OFFSET] = Corner(test.offset_x, test.offset_y);
    registers[PA_CL_CLIP_CNTL] = test.clipping;
    SetFloats(PA_CL_VPORT_ZSCALE, {test.z_scale, test.z_offset});
    const HostViewport host = HostViewportFor(registers, options);
    for (const auto& point : kTriangle) {
      std::array<float, 3> ndc;
      // These lines do the host's work: first the scale and offset for the vertex, then the
      // viewport transform, where y is turned over because rows count down. The first point lands
      // on (320, 90), and with the offset of the second case on (64, -38), above the target, yet
      // still in its place relative to the others.
      for (int i = 0; i < 3; ++i) ndc[i] = point[i] * host.ndc_scale[i] + host.ndc_offset[i];
      const float x = static_cast<float>(host.x) + (1 + ndc[0]) / 2 * static_cast<float>(host.width),
                  y = static_cast<float>(host.y) + (1 - ndc[1]) / 2 * static_cast<float>(host.height),
                  depth = host.z_min + ndc[2] * (host.z_max - host.z_min);
      // The difference of the addresses is the index of the failing case, which needs the loop
      // variable to be a reference.
      EXPECT_NEAR(x, 640 + 640 * point[0] + static_cast<float>(test.offset_x), 0.01) << &test - cases;
      EXPECT_NEAR(y, 360 - 360 * point[1] + static_cast<float>(test.offset_y), 0.01) << &test - cases;
      EXPECT_NEAR(depth, test.z_offset + test.z_scale * point[2], 1e-5) << &test - cases;
    }
  }
}

TEST_F(DrawUtil, GivesTheDepthRange) {
  SetFloats(PA_CL_VPORT_ZSCALE, {-0.5, 1});
  HostViewport viewport = HostViewportFor(registers, options);
  EXPECT_EQ(std::pair(viewport.z_min, viewport.z_max), std::pair(1.0f, 0.5f));
  options.allow_reverse_depth = false;
  viewport = HostViewportFor(registers, options);
  EXPECT_EQ(std::pair(viewport.z_min, viewport.z_max), std::pair(0.5f, 1.0f));
  // The bounds are now in rising order, so the vertex depth is turned over instead: guest 0
  // becomes 1 and still ends at z_max = 1.
  EXPECT_EQ(std::pair(viewport.ndc_scale[2], viewport.ndc_offset[2]), std::pair(-1.0f, 1.0f));
  options.depth_control = kDepthTest;
  options.float24_in_half_range = true;
  registers[RB_DEPTH_INFO] = 1 << 16;
  viewport = HostViewportFor(registers, options);
  // Both bounds are halved, while the order stays as without reversed depth.
  EXPECT_EQ(std::pair(viewport.z_min, viewport.z_max), std::pair(0.25f, 0.5f));
}

TEST_F(DrawUtil, CutsTheScissor) {
  // Reads the registers anew at each call, so it sees the changes made between the checks.
  const auto scissor = [&](bool clamp) {
    const Scissor result = ScissorFor(registers, clamp);
    return std::tuple(result.left, result.top, result.width, result.height);
  };
  registers[PA_SC_WINDOW_SCISSOR_BR] = Corner(4000, 720);
  EXPECT_EQ(scissor(false), std::tuple(0u, 0u, 4000u, 720u));
  EXPECT_EQ(scissor(true), std::tuple(0u, 0u, 1280u, 720u));
  registers[PA_SC_WINDOW_OFFSET] = Corner(-100, 20);
  // The window moves to -100..3900 and 20..740, and its left side is then cut at 0.
  EXPECT_EQ(scissor(false), std::tuple(0u, 20u, 3900u, 720u));
  registers[PA_SC_WINDOW_SCISSOR_TL] = 1u << 31;  // the offset doesn't count
  registers[PA_SC_SCREEN_SCISSOR_BR] = Corner(-5, 700);
  // The screen scissor ends left of 0, which must give a width of 0 and not a wrapped unsigned
  // number.
  EXPECT_EQ(scissor(false), std::tuple(0u, 0u, 0u, 700u));
}

}  // namespace
