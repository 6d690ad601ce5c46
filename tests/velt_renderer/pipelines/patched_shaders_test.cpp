// Translated shaders after the passes over their modules, drawn on the device.
#include <array>
#include <vector>

#include "tests/graphics/spirv/guest_draw.h"
#include "velt_renderer/pipelines/motion_outputs.h"
#include "velt_renderer/pipelines/specialization.h"
#include "velt_renderer/pipelines/spirv_names.h"

using namespace rex::graphics;
using namespace velt_renderer;
using Words = std::vector<uint32_t>;

namespace {

class PatchedShadersTest : public GuestDrawTest {};

// Draws one triangle whose position is moved by c7 and whose own output is c9, with other values
// of both for the previous frame. The pixel shader put in by patch_module shows both positions and
// the shader's own output as colors, so that they can be read from the targets.
TEST_F(PatchedShadersTest, TellWhereVerticesWere) {
  GuestDraw draw;
  // Both the position and an output of the shader's own move with constants.
  draw.vertex = R"(
exec
   vfetch_full r0.xy01, r0.x, vf95, DataFormat=FMT_32_32_FLOAT, Stride=2
alloc position
exec
   add oPos, r0, c7
alloc interpolators
exece
   max o0, c9, c9
)";
  // Only its three color outputs matter: patch_module drops this module for one that writes to the
  // same three locations.
  draw.pixel = "alloc colors\nexece\nmax oC0, r0, r0\nmax oC1, r0, r0\nmax oC2, r0, r0";
  draw.vertex_constants[7] = {0, 0, 0, 0};
  draw.vertex_constants[9] = {1, 2, 3, 4};
  // Packed: the buffer holds just the registers that the shader uses, in ascending order, so c7
  // comes first and c9 follows at once.
  const std::array<Float4, 2> previous = {{{0.25f, -0.5f, 0, 0}, {5, 6, 7, 8}}};
  BufferDesc desc;
  desc.Name = "previous constants";
  desc.Size = sizeof previous;
  desc.BindFlags = BIND_UNIFORM_BUFFER;
  desc.Usage = USAGE_IMMUTABLE;
  const BufferData data{previous.data(), sizeof previous};
  draw.resources["XeFloatConstantsPrevious"] = device->CreateBuffer(desc, &data);

  patch_module = [](ShaderType type, Words words) {
    return type == ShaderType::kVertex ? AddMotionOutputs(words, 30, 31)
                                       : CompileGlsl(SHADER_TYPE_PIXEL, R"(#version 450
layout(location = 0) in vec4 own;
layout(location = 30) in vec4 previous;
layout(location = 31) in vec4 current;
layout(location = 0) out vec4 colors[3];
void main() {
  colors[0] = previous;
  colors[1] = current;
  colors[2] = own;
})");
  };
  const auto colors = Draw(draw);
  // At the middle r0 is (0, 0, 0, 1), so each position is that plus its frame's c7.
  EXPECT_EQ(colors[0].at(0), (Float4{0.25f, -0.5f, 0, 1}));  // of the target's middle
  EXPECT_EQ(colors[1].at(0), (Float4{0, 0, 0, 1}));
  // The run with the previous constants must not leave its 5, 6, 7, 8 in the shader's own output.
  EXPECT_EQ(colors[2].at(0), (Float4{1, 2, 3, 4}));
}

TEST_F(PatchedShadersTest, KeepTheValuesThatTheyWereSpecializedFor) {
  const RefPtr<ITexture> texture = Texture(1, 1, {{51, 102, 153, 204}});
  TextureViewDesc view_desc;
  view_desc.ViewType = TEXTURE_VIEW_SHADER_RESOURCE;
  view_desc.TextureDim = RESOURCE_DIM_TEX_2D_ARRAY;
  const RefPtr<ITextureView> view = texture->CreateView(view_desc);
  GuestDraw draw;
  draw.vertex = std::string(kFullScreenVertices) + "exece\n";
  draw.pixel = "exec\ntfetch2D r0, r0.xy, tf1, UseComputedLOD=false\nalloc colors\nexece\nmax oC0, r0, r0";
  // The shader fetches from one guest texture, but it is bound twice, as signed and as unsigned,
  // so both places need a view.
  for (const char* const name : {"xe_ps_t0", "xe_ps_t1"}) draw.resources[name] = view;
  draw.resources["xe_ps_s0"] = device->CreateSampler({});
  draw.constants.texture_swizzles[0][0] = 0x688 << 12;
  draw.constants.texture_swizzled_signs[0][0] = 0b10 << 8;  // the first component is biased

  // As for every draw, the resources have their names by place.
  constexpr char kBlock[] = "xe_uniform_system_constants";
  // In bytes, with the end not included. The indices found later count words of four bytes, so
  // byte 172 is index 43.
  const SpecializationRange ranges[] = {{0, 4}, {172, 176}, {176, 208}, {208, 272}};
  // A copy, so that the changes to draw.constants below do not reach the values that are built
  // into the module.
  const SystemConstantBlock specialized_for = draw.constants;
  bool specializes = false;
  patch_module = [&](ShaderType type, Words words) {
    if (type == ShaderType::kVertex) return words;
    EXPECT_TRUE(PrefixSpirvResources(words, 3, "xe_ps_", 32, 16));
    if (!specializes) return words;
    const Words indices = FindSpecializableWords(words, kBlock, ranges);
    EXPECT_FALSE(indices.empty());
    Words values;
    for (const uint32_t index : indices) {
      values.push_back(reinterpret_cast<const uint32_t*>(&specialized_for)[index]);
    }
    return SpecializeSystemConstants(words, kBlock, ranges, indices, values);
  };
  const auto draw_pixel = [&] { return Draw(draw)[0].at(0); };

  const Float4 generic = draw_pixel();
  // 51 of 255 is 0.2, and the bias makes 2 * 0.2 - 1 = -0.6 of it.
  EXPECT_NEAR(generic[0], -0.6f, 0.01f);
  specializes = true;
  EXPECT_EQ(draw_pixel(), generic);
  // A specialized shader no longer reads these two, so clearing them must not change the picture.
  draw.constants.texture_swizzled_signs[0][0] = 0;
  draw.constants.texture_swizzles[0][0] = 0;
  EXPECT_EQ(draw_pixel(), generic);
  draw.constants.color_exp_bias[0] = 2;  // this one still counts
  EXPECT_EQ(draw_pixel()[1], 2 * generic[1]);
  // The counter-check: the generic shader still reads the cleared constants, so its color has to
  // differ. The exponent bias goes back to 1 first, or it alone would explain the difference.
  specializes = false;
  draw.constants.color_exp_bias[0] = 1;
  EXPECT_NE(draw_pixel(), generic);
}

}  // namespace
