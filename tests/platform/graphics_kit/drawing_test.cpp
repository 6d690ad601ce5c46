// Draws with changing textures, constants and vertices within one command buffer.
#include "copying_upscaler.h"
#include "kit_test.h"

namespace {

class DrawingTest : public KitTest {};

// The block Tint is a single vec4, which is why its buffer has 16 bytes.
const char* const kTinted = R"(#version 450
layout(location = 0) in vec2 uv;
layout(location = 0) out vec4 color;
uniform sampler2D picture;
layout(std140) uniform Tint { vec4 factor; };
void main() { color = texture(picture, uv) * factor; })";

// One binding and one constant buffer are changed between four draws that are recorded one after
// the other. If a draw saw the state of a later one, its pixel would have the wrong colour.
TEST_F(DrawingTest, EachDrawShowsItsOwnTextureAndConstants) {
  const auto pipeline = device->CreateGraphicsPipelineState(
      PipelineInfo(Shader(SHADER_TYPE_VERTEX, kFullScreen), Shader(SHADER_TYPE_PIXEL, kTinted)));
  ASSERT_TRUE(pipeline);
  const auto binding = pipeline->CreateShaderResourceBinding();
  const auto tint = Constants(16);
  binding->GetVariableByName(SHADER_TYPE_PIXEL, "Tint")->Set(tint);
  // White and cyan take turns. Cyan has no red, so the factor {1, 1, 0, 1} leaves pure green in
  // the second pixel; that shows both the texture and the constants of that draw.
  const RefPtr<ITexture> pictures[] = {Texture(1, 1, {{255, 255, 255, 255}}), Texture(1, 1, {{0, 255, 255, 255}})};
  const float factors[4][4] = {{1, 0, 0, 1}, {1, 1, 0, 1}, {0, 0, 1, 1}, {0, 0.2f, 1, 1}};

  const auto target = Target(4, 1);
  SetTarget(target);
  context->SetPipelineState(pipeline);
  for (int i = 0; i < 4; ++i) {
    // The triangle fills its viewport, and a viewport one pixel wide keeps each draw to its own
    // column.
    const Viewport viewport{float(i), 0, 1, 1};
    context->SetViewports(1, &viewport);
    Write(tint, factors[i], 16);
    IDeviceObject* view = pictures[i % 2]->GetDefaultView(TEXTURE_VIEW_SHADER_RESOURCE);
    binding->GetVariableByName(SHADER_TYPE_PIXEL, "picture")->Set(view);
    // Comes after the texture and the constants are set and before the draw, which uses what has
    // been committed.
    context->CommitShaderResources(binding, RESOURCE_STATE_TRANSITION_MODE_TRANSITION);
    context->Draw({3});
  }
  // The last pixel is cyan times {0, 0.2, 1}, and 0.2 * 255 is 51.
  const std::vector<Pixel> expected = {{255, 0, 0, 255}, {0, 255, 0, 255}, {0, 0, 255, 255}, {0, 51, 255, 255}};
  EXPECT_EQ(Read(target), expected);
}

// With render pass objects as with dynamic rendering: clears before, between and without draws, a depth test, and a
// pipeline that leaves out a target.
class RenderPassTest : public KitTest, public testing::WithParamInterface<bool> {};

TEST_P(RenderPassTest, ClearsAndDepthComeInOrder) {
  EngineVkCreateInfo info = LinkingInfo();
  info.FeaturesVk.DynamicRendering = GetParam() ? DEVICE_FEATURE_STATE_ENABLED : DEVICE_FEATURE_STATE_DISABLED;
  Open(info);
  // The three corners are (-1, -1), (3, -1) and (-1, 3), a triangle that covers the whole target.
  // Its depth is the same everywhere and comes from the push constant.
  const auto vertex = Shader(SHADER_TYPE_VERTEX, R"(#version 450
    layout(push_constant) uniform Where { float depth; };
    void main() { gl_Position = vec4(vec2((gl_VertexIndex << 1) & 2, gl_VertexIndex & 2) * 2 - 1, depth, 1); })");
  const auto white =
      Shader(SHADER_TYPE_PIXEL, "#version 450\nlayout(location = 0) out vec4 c; void main() { c = vec4(1); }");
  GraphicsPipelineStateCreateInfo pipeline_info = PipelineInfo(vertex, white);
  pipeline_info.Flags = PSO_CREATE_FLAG_LINK_FROM_PARTS;
  pipeline_info.GraphicsPipeline.RasterizerDesc.ScissorEnable = true;
  const auto flat = device->CreateGraphicsPipelineState(pipeline_info);
  // Both pipelines come from the same description, so deep differs from flat only by its depth
  // format and test.
  pipeline_info.GraphicsPipeline.DSVFormat = TEX_FORMAT_D32_FLOAT;
  pipeline_info.GraphicsPipeline.DepthStencilDesc.DepthEnable = true;
  const auto deep = device->CreateGraphicsPipelineState(pipeline_info);
  ASSERT_TRUE(flat && deep);
  PipelineLibraryStatistics statistics;
  QueryInterface<IRenderDeviceVk>(device)->GetPipelineLibraryStatistics(statistics);
  // The flag asks for linking from parts, but that is expected with dynamic rendering only. With
  // render pass objects the same two pipelines are made whole.
  EXPECT_EQ(statistics.PipelinesLinked, GetParam() ? 2u : 0u);
  EXPECT_EQ(statistics.PipelinesMadeWhole, GetParam() ? 0u : 2u);

  const auto target = Target(4, 1), other = Target(1, 1);
  const auto depth = Target(4, 1, TEX_FORMAT_D32_FLOAT, BIND_DEPTH_STENCIL);
  ITextureView* depth_view = depth->GetDefaultView(TEXTURE_VIEW_DEPTH_STENCIL);
  // The triangle would cover everything, so the scissor holds it to one column.
  const auto draw = [&](IPipelineState* pipeline, int column, float z) {
    const Rect column_rect{column, 0, column + 1, 1};
    context->SetScissorRects(1, &column_rect);
    context->SetPipelineState(pipeline);
    const auto binding = pipeline->CreateShaderResourceBinding();
    binding->GetVariableByName(SHADER_TYPE_VERTEX, "Where")->SetInlineConstants(&z, 0, 1);
    context->CommitShaderResources(binding, RESOURCE_STATE_TRANSITION_MODE_TRANSITION);
    context->Draw({3});
  };
  SetTarget(target, {1, 0, 0, 1}, depth);
  // With 0.5 in the depth texture, 0.4 passes and 0.6 does not, so the second column keeps the red
  // of the clear.
  context->ClearDepthStencil(depth_view, CLEAR_DEPTH_FLAG, 0.5f, 0, RESOURCE_STATE_TRANSITION_MODE_TRANSITION);
  draw(deep, 0, 0.4f);
  draw(deep, 1, 0.6f);  // behind
  // A clear between draws of the same target: now 0.6 passes, and the colours drawn before have to
  // survive.
  context->ClearDepthStencil(depth_view, CLEAR_DEPTH_FLAG, 1, 0, RESOURCE_STATE_TRANSITION_MODE_TRANSITION);
  draw(deep, 2, 0.6f);
  // This pipeline knows no depth texture although one is set, and draws regardless of it.
  draw(flat, 3, 0.9f);
  EXPECT_EQ(Read(target),
            (std::vector<Pixel>{{255, 255, 255, 255}, {255, 0, 0, 255}, {255, 255, 255, 255}, {255, 255, 255, 255}}));
  SetTarget(other, {0, 1, 0, 1});  // and nothing drawn
  const float blue[4] = {0, 0, 1, 1};
  // The target is no longer the one being drawn to, so this clear has to work apart from the
  // current pass, and must not swallow the green clear that still has no draw.
  context->ClearRenderTarget(target->GetDefaultView(TEXTURE_VIEW_RENDER_TARGET), blue,
                             RESOURCE_STATE_TRANSITION_MODE_TRANSITION);
  EXPECT_EQ(Read(other)[0], (Pixel{0, 255, 0, 255}));
  EXPECT_EQ(Read(target)[0], (Pixel{0, 0, 255, 255}));
}

// A draw reads the depth texture that it is tested against. The next one writes it again.
TEST_P(RenderPassTest, DepthIsTestedAndSampledAtOnce) {
  EngineVkCreateInfo info = DefaultInfo();
  info.FeaturesVk.DynamicRendering = GetParam() ? DEVICE_FEATURE_STATE_ENABLED : DEVICE_FEATURE_STATE_DISABLED;
  Open(info);
  const auto vertex = Shader(SHADER_TYPE_VERTEX, R"(#version 450
    layout(push_constant) uniform Where { float depth; };
    void main() { gl_Position = vec4(vec2((gl_VertexIndex << 1) & 2, gl_VertexIndex & 2) * 2 - 1, depth, 1); })");
  // Writes the depth it finds in the texture as red, so the picture tells what the draw could
  // read.
  GraphicsPipelineStateCreateInfo reading = PipelineInfo(vertex, Shader(SHADER_TYPE_PIXEL, R"(#version 450
        layout(location = 0) out vec4 color;
        uniform sampler2D depths;
        void main() { color = vec4(texelFetch(depths, ivec2(gl_FragCoord.xy), 0).r, 0, 0, 1); })"));
  reading.GraphicsPipeline.DSVFormat = TEX_FORMAT_D32_FLOAT;
  reading.GraphicsPipeline.DepthStencilDesc.DepthEnable = true;
  // Copied before writing is switched off for the reader, so the writer still changes the depth.
  // It has no pixel shader and leaves the colours alone.
  GraphicsPipelineStateCreateInfo writing = reading;
  writing.pPS = nullptr;
  reading.GraphicsPipeline.DepthStencilDesc.DepthWriteEnable = false;
  const auto reader = device->CreateGraphicsPipelineState(reading),
             writer = device->CreateGraphicsPipelineState(writing);
  ASSERT_TRUE(reader && writer);
  const auto reader_binding = reader->CreateShaderResourceBinding(),
             writer_binding = writer->CreateShaderResourceBinding();
  // Needs both flags, as it is tested against and sampled in the same draw.
  const auto depth = Target(4, 1, TEX_FORMAT_D32_FLOAT, BIND_DEPTH_STENCIL | BIND_SHADER_RESOURCE);
  reader_binding->GetVariableByName(SHADER_TYPE_PIXEL, "depths")
      ->Set(depth->GetDefaultView(TEXTURE_VIEW_SHADER_RESOURCE));
  const auto draw = [&](IPipelineState* pipeline, IShaderResourceBinding* binding, int column, float z) {
    const Viewport viewport{float(column), 0, 1, 1};
    context->SetViewports(1, &viewport);
    context->SetPipelineState(pipeline);
    binding->GetVariableByName(SHADER_TYPE_VERTEX, "Where")->SetInlineConstants(&z, 0, 1);
    context->CommitShaderResources(binding, RESOURCE_STATE_TRANSITION_MODE_TRANSITION);
    context->Draw({3});
  };
  const auto target = Target(4, 1);
  // Cleared to zero in alpha too, so a pixel whose draw was rejected differs from one that read a
  // depth of 0.
  SetTarget(target, {0, 0, 0, 0}, depth);
  context->ClearDepthStencil(depth->GetDefaultView(TEXTURE_VIEW_DEPTH_STENCIL), CLEAR_DEPTH_FLAG, 1, 0,
                             RESOURCE_STATE_TRANSITION_MODE_TRANSITION);
  draw(writer, writer_binding, 0, 0.2f);
  draw(reader, reader_binding, 0, 0.4f);  // behind what was drawn
  draw(reader, reader_binding, 1, 0.4f);
  // Reading and testing share this state; the next draw of the writer has to bring the texture
  // back to one that can be written.
  EXPECT_EQ(depth->GetState(), RESOURCE_STATE_DEPTH_READ);
  // Writes 0.6, and the reader at 0.4 is in front of it and so shows 0.6 * 255 = 153.
  draw(writer, writer_binding, 2, 0.6f);
  draw(reader, reader_binding, 2, 0.4f);
  // Only the last column is drawn after this clear and shows 0.8 * 255 = 204. The other columns
  // keep the colours they already have.
  context->ClearDepthStencil(depth->GetDefaultView(TEXTURE_VIEW_DEPTH_STENCIL), CLEAR_DEPTH_FLAG, 0.8f, 0,
                             RESOURCE_STATE_TRANSITION_MODE_TRANSITION);
  draw(reader, reader_binding, 3, 0.4f);
  EXPECT_EQ(Read(target), (std::vector<Pixel>{{0, 0, 0, 0}, {255, 0, 0, 255}, {153, 0, 0, 255}, {204, 0, 0, 255}}));
}

// The prefix is left empty, and the names tell in the results which of the two ways has failed.
INSTANTIATE_TEST_SUITE_P(, RenderPassTest, testing::Bool(),
                         [](const auto& info) { return info.param ? "DynamicRendering" : "RenderPassObjects"; });

// Half a pixel is covered: two of its four samples, of which the mask leaves one.
TEST_F(DrawingTest, MultisampledTargetsAreReadBySample) {
  // Takes over the format and uses of a plain target, so that the texture can be drawn to and then
  // read by the summing shader.
  TextureDesc desc = Target(1, 1)->GetDesc();
  desc.SampleCount = 4;
  const auto samples = device->CreateTexture(desc);
  ASSERT_TRUE(samples);
  // The corners are (0, -4), (-4, 0) and (0, 4): the long edge runs down the middle of the pixel
  // and all of its left half is inside.
  const auto half = Shader(SHADER_TYPE_VERTEX, R"(#version 450
    void main() { gl_Position = vec4(vec2(gl_VertexIndex == 1 ? -4 : 0, gl_VertexIndex * 4 - 4), 0, 1); })");
  const auto white =
      Shader(SHADER_TYPE_PIXEL, "#version 450\nlayout(location = 0) out vec4 c; void main() { c = vec4(1); }");
  // Adds a quarter of each sample, which makes the result the average of the four.
  const auto summing = device->CreateGraphicsPipelineState(
      PipelineInfo(Shader(SHADER_TYPE_VERTEX, kFullScreen), Shader(SHADER_TYPE_PIXEL, R"(#version 450
        layout(location = 0) out vec4 color;
        uniform sampler2DMS samples;
        void main() {
          color = vec4(0);
          for (int i = 0; i < 4; ++i) color += texelFetch(samples, ivec2(0), i) / 4;
        })")));
  const auto binding = summing->CreateShaderResourceBinding();
  binding->GetVariableByName(SHADER_TYPE_PIXEL, "samples")->Set(samples->GetDefaultView(TEXTURE_VIEW_SHADER_RESOURCE));
  for (const uint32_t mask : {0xFu, 0x1u}) {
    GraphicsPipelineStateCreateInfo info = PipelineInfo(half, white);
    // Has to agree with the number of samples in the target.
    info.GraphicsPipeline.SampleCount = 4;
    info.GraphicsPipeline.SampleMask = mask;
    // Both rounds use the same texture. The second can give 64 only if the samples of the first
    // are gone.
    SetTarget(samples);
    context->SetPipelineState(device->CreateGraphicsPipelineState(info));
    context->Draw({3});
    const auto target = Target(1, 1);
    SetTarget(target);
    context->SetPipelineState(summing);
    context->CommitShaderResources(binding, RESOURCE_STATE_TRANSITION_MODE_TRANSITION);
    context->Draw({3});
    // Two of four samples give 127.5, rounded to 128. The mask 0x1 leaves sample 0, which lies in
    // the covered half, and a quarter of 255 rounds to 64.
    EXPECT_EQ(Read(target)[0].r, mask == 0xF ? 128 : 64);
  }
}

TEST_F(DrawingTest, UpscalersComeFromARuntime) {
  // Without a runtime there is still a factory, but its list is empty.
  EXPECT_TRUE(CreateSuperResolutionFactory(device, false)->EnumerateVariants().empty());
  SetSuperResolutionRuntime(CreateCopyingUpscalers);
  {
    // The block ends the life of the factory and its textures before the runtime is taken away.
    const auto factory = CreateSuperResolutionFactory(device, false);
    SuperResolutionDesc desc;
    desc.VariantId = factory->EnumerateVariants().at(0).VariantId;
    desc.OutputWidth = desc.OutputHeight = 4;
    // Type 3 asks for half the size, so 4 * 50 / 100 gives an input of 2 by 2.
    ASSERT_TRUE(factory->GetSourceSettings(desc.VariantId, 4, 4, 3, desc.InputWidth, desc.InputHeight));
    EXPECT_EQ(desc.InputWidth, 2u);
    // All pixels are alike, so filtering cannot change them, while three different channels would
    // show any that were swapped.
    const auto color = Texture(2, 2, std::vector<Pixel>(4, {10, 20, 30, 255}));
    const auto output = Target(4, 4, TEX_FORMAT_RGBA8_UNORM, BIND_UNORDERED_ACCESS);
    ExecuteSuperResolutionAttribs attribs;
    attribs.pContext = context;
    attribs.pColorTextureSRV = color->GetDefaultView(TEXTURE_VIEW_SHADER_RESOURCE);
    attribs.pOutputTextureUAV = output->GetDefaultView(TEXTURE_VIEW_UNORDERED_ACCESS);
    factory->CreateSuperResolution(desc)->Execute(attribs);
    EXPECT_EQ(Read(output), std::vector<Pixel>(16, {10, 20, 30, 255}));
  }
  // The runtime is set for the whole program, not for one device, so later tests would find the
  // variant too.
  SetSuperResolutionRuntime(nullptr);
}

}  // namespace
