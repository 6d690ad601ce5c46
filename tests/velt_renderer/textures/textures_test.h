// The renderer's textures over guest memory, for tests that write textures and look at what the host has of them.
#pragma once

#include "tests/velt_renderer/memory/draws_test.h"
#include "texture_writer.h"
#include "velt_renderer/textures/guest_textures.h"

namespace velt_renderer {

using Color = std::array<float, 4>;

// Joins guest registers, guest memory and the host's texture cache, so that a test can go from
// written guest bytes to colours. Request puts a texture's fetch constant into slot 0 and lets the
// cache make the host texture. Sample then draws a view into a float target and reads it back. It
// uses the swizzle bound to slot 0, so that slot must still hold the texture the view belongs to.
class TexturesTest : public DrawsTest {
 protected:
  explicit TexturesTest(bool has_bc = true) : DrawsTest(has_bc) {
    resolved.Initialize(device);
    resolved.SetGuestMemory({memory.get(),
                             [this](uint32_t address, uint32_t size) { guest.MarkResolved(address, size); },
                             [this](uint32_t address, uint32_t size) { guest.UnmarkResolved(address, size); }});
    textures.Initialize();
    // Opens the first frame here, so a test can request textures at once.
    NextFrame();
  }

  void NextFrame() {
    guest.BeginFrame();
    // The first call passes 2 and 1, and the count goes up after each.
    textures.BeginFrame(frame + 1, frame);
    ++frame;
  }
  void SetFetch(uint32_t slot, const rex::graphics::TextureFetchConstant& fetch) {
    // A fetch constant takes six registers, so slot 2 starts 12 registers after the first.
    std::ranges::copy(fetch.words, &registers[rex::graphics::SHADER_CONSTANT_FETCH_00_0 + slot * 6]);
  }
  // The host's texture of slot 0; null when there is none.
  ITexture* Request(const TextureWriter& texture) {
    SetFetch(0, texture.fetch);
    textures.RequestTextures(1);
    ITextureView* view = textures.TextureViewFor(0, texture.key.dimension(), false).view;
    queue.Flush();
    return view ? view->GetTexture() : nullptr;
  }
  // A view of slot 0's texture, as a shader gets it that asks for all components in their order.
  std::vector<Color> Sample(ITextureView* view, uint32_t width, uint32_t height) {
    // The pipeline is made on first use and kept for later calls.
    if (!sampling_) MakeSampling();
    const auto target = Target(width, height, TEX_FORMAT_RGBA32_FLOAT);
    SetTarget(target);
    context->SetPipelineState(sampling_);
    sampled_->GetVariableByName(SHADER_TYPE_PIXEL, "picture")->Set(view);
    context->CommitShaderResources(sampled_, RESOURCE_STATE_TRANSITION_MODE_TRANSITION);
    context->Draw({3});
    const std::vector<uint8_t> bytes = ReadBytes(target);
    std::vector<Color> colors(bytes.size() / sizeof(Color));
    std::memcpy(colors.data(), bytes.data(), bytes.size());
    for (Color& color : colors) {
      // The copy is needed because the components are replaced in place while they are still being
      // read.
      const Color host = color;
      // Each component takes three bits of the swizzle, of which the low two choose the host's:
      // with 0x688, component 2 reads 0x688 >> 6 & 3, which is 2.
      for (int i = 0; i < 4; ++i) color[i] = host[textures.binding(0).host_swizzle >> 3 * i & 3];
    }
    return colors;
  }

  rex::graphics::GuestRegisters registers;
  ResolvedTextures resolved;
  // Built from the registers and the resolved textures, so it has to stay declared behind them.
  GuestTextures textures{registers, guest, &resolved, device, queue};
  uint64_t frame = 1;

 private:
  void MakeSampling() {
    // The shader fetches the texel under each pixel without filtering, from the view's first layer
    // and level.
    GraphicsPipelineStateCreateInfo info =
        PipelineInfo(Shader(SHADER_TYPE_VERTEX, kFullScreen), Shader(SHADER_TYPE_PIXEL, R"(#version 450
          #extension GL_EXT_samplerless_texture_functions : require
          uniform texture2DArray picture;
          layout(location = 0) out vec4 color;
          void main() { color = texelFetch(picture, ivec3(gl_FragCoord.xy, 0), 0); })",
                                                                     false));
    // Has to match the format of the target that Sample makes.
    info.GraphicsPipeline.RTVFormats[0] = TEX_FORMAT_RGBA32_FLOAT;
    sampling_ = device->CreateGraphicsPipelineState(info);
    sampled_ = sampling_->CreateShaderResourceBinding();
  }

  RefPtr<IPipelineState> sampling_;
  RefPtr<IShaderResourceBinding> sampled_;
};

}  // namespace velt_renderer
