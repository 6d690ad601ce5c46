// Draws with changing textures, constants and vertices within one command buffer.
#include "kit_test.h"

namespace {

class DrawingTest : public KitTest {};

const char* const kTinted = R"(#version 450
layout(location = 0) in vec2 uv;
layout(location = 0) out vec4 color;
uniform sampler2D picture;
layout(std140) uniform Tint { vec4 factor; };
void main() { color = texture(picture, uv) * factor; })";

TEST_F(DrawingTest, EachDrawShowsItsOwnTextureAndConstants) {
  const auto pipeline = device->CreateGraphicsPipelineState(
      PipelineInfo(Shader(SHADER_TYPE_VERTEX, kFullScreen), Shader(SHADER_TYPE_PIXEL, kTinted)));
  ASSERT_TRUE(pipeline);
  const auto binding = pipeline->CreateShaderResourceBinding();
  const auto tint = Constants(16);
  binding->GetVariableByName(SHADER_TYPE_PIXEL, "Tint")->Set(tint);
  const RefPtr<ITexture> pictures[] = {Texture(1, 1, {{255, 255, 255, 255}}), Texture(1, 1, {{0, 255, 255, 255}})};
  const float factors[4][4] = {{1, 0, 0, 1}, {1, 1, 0, 1}, {0, 0, 1, 1}, {0, 0.2f, 1, 1}};

  const auto target = Target(4, 1);
  SetTarget(target);
  context->SetPipelineState(pipeline);
  for (int i = 0; i < 4; ++i) {
    const Viewport viewport{float(i), 0, 1, 1};
    context->SetViewports(1, &viewport);
    Write(tint, factors[i], 16);
    IDeviceObject* view = pictures[i % 2]->GetDefaultView(TEXTURE_VIEW_SHADER_RESOURCE);
    binding->GetVariableByName(SHADER_TYPE_PIXEL, "picture")->Set(view);
    context->CommitShaderResources(binding, RESOURCE_STATE_TRANSITION_MODE_TRANSITION);
    context->Draw({3});
  }
  const std::vector<Pixel> expected = {{255, 0, 0, 255}, {0, 255, 0, 255}, {0, 0, 255, 255}, {0, 51, 255, 255}};
  EXPECT_EQ(Read(target), expected);
}

}  // namespace
