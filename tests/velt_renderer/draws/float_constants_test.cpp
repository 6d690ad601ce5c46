// Constants that speak of a texture's size follow the size that the host has drawn it in.
#include "velt_renderer/draws/float_constants.h"

#include "tests/velt_renderer/textures/textures_test.h"

namespace velt_renderer {
namespace {

using Constant = std::array<float, 4>;

// The shader counts as using one constant, number 0, so whatever Write puts into the register of
// the first pixel constant is the four floats it gets back. TexturesTest brings the fetch
// constants and resolved textures that the bindings are asked about.
class FloatConstantsTest : public TexturesTest {
 protected:
  FloatConstantsTest() {
    EXPECT_TRUE(bindings.Initialize(device, &resolved, &textures));
    shader.float_constants_used = {1};
    shader.float_constant_count = 1;
  }

  // The first constant of the pixel shader, as the host's shader gets it.
  Constant Write(const Constant& guest) {
    std::memcpy(&registers[rex::graphics::SHADER_CONSTANT_256_X], guest.data(), sizeof guest);
    Constant host;
    constants.Write(host.data(), shader, registers, bindings);
    return host;
  }

  TextureBindings bindings;
  rex::graphics::Shader shader{rex::graphics::ShaderType::kPixel, 0, nullptr, 0, false};
  FloatConstants constants;
};

TEST_F(FloatConstantsTest, SampleOffsetsAreTexelsOfEitherSide) {
  constexpr uint32_t kWidth = 64, kHeight = 48;
  constexpr float kColumn = 1.0f / kWidth, kRow = 1.0f / kHeight;
  // The constants keep a view of this local, so it has to outlive the calls of Write.
  const Profile::SampleOffsetConstants offsets = {.stage = 1, .first_register = 0, .register_count = 1};
  constants.sample_offsets = {&offsets, 1};
  SetFetch(0, TextureWriter(physical(), {.width = kWidth, .height = kHeight}).fetch);
  ResolvedTexture* drawn =
      resolved.GetOrCreate({.address = 0x400000, .format = 6, .width = kWidth, .height = kHeight}, {2, 2});
  ASSERT_TRUE(drawn);
  resolved.NoteResolve(*drawn, kWidth * kHeight * 4);

  // The texture is drawn at twice its size, so a guest texel spans two host texels: 1/64 becomes
  // 1/128, and three columns to the left become one and a half.
  EXPECT_EQ(Write({kColumn, kRow, -3 * kColumn, 0}), (Constant{kColumn / 2, kRow / 2, -1.5f * kColumn, 0}));
  // Zeros, half a row and nine rows stay as they are. The last two have a whole column in x, so
  // one part that doesn't fit leaves the other alone, too.
  for (const Constant& other : {Constant{}, Constant{kColumn, kRow / 2}, Constant{kColumn, 9 * kRow}}) {
    EXPECT_EQ(Write(other), other);
  }
}

}  // namespace
}  // namespace velt_renderer
