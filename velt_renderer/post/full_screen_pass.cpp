/*
 * Builds and draws passes that cover a rectangle of a target with one triangle and no vertex
 * buffer, and keeps the textures that such passes write to. Create makes the pipeline and one
 * resource binding; after it succeeds, SetTexture fills the binding and Draw commits it, so the
 * textures are set before the draw that reads them. PassImage keeps one texture and makes another
 * only when the wanted size or format changes.
 */
#include "velt_renderer/post/full_screen_pass.h"

#include <vector>

#include "rex/logging.h"
#include "velt_renderer/device/glsl.h"

namespace velt_renderer {

using namespace Diligent;

// Sets the filters only; the clamping at the edges is SamplerDesc's default.
SamplerDesc ClampedSampler(FILTER_TYPE filter) {
  SamplerDesc sampler;
  sampler.MinFilter = sampler.MagFilter = sampler.MipFilter = filter;
  return sampler;
}

bool FullScreenPass::Create(IRenderDevice* device, const FullScreenPassDesc& desc) {
  const std::string name = desc.name;
  const RefPtr<IShader> vertex = MakeShader(device, SHADER_TYPE_VERTEX, desc.vertex_source, (name + " VS").c_str());
  const RefPtr<IShader> pixel = MakeShader(device, SHADER_TYPE_PIXEL, desc.pixel_source, (name + " PS").c_str());
  if (!vertex || !pixel) return false;

  // The pipeline's description points into these two vectors, so they have to live, and stay
  // unchanged, until the pipeline has been created.
  std::vector<ShaderResourceVariableDesc> variables;
  std::vector<ImmutableSamplerDesc> samplers;
  for (const PassTexture& texture : desc.textures) {
    // Dynamic, because the pass has a single binding: SetTexture can then put another view in it
    // between draws. The sampler goes by the texture's name, as the two are combined in the
    // shader.
    variables.push_back({SHADER_TYPE_PIXEL, texture.name, SHADER_RESOURCE_VARIABLE_TYPE_DYNAMIC});
    samplers.push_back({SHADER_TYPE_PIXEL, texture.name, ClampedSampler(texture.filter)});
  }
  GraphicsPipelineStateCreateInfo info;
  info.Name = desc.name;
  info.pVS = vertex;
  info.pPS = pixel;
  info.ResourceLayout.Variables = variables.data();
  info.ResourceLayout.NumVariables = uint32_t(variables.size());
  info.ResourceLayout.ImmutableSamplers = samplers.data();
  info.ResourceLayout.NumImmutableSamplers = uint32_t(samplers.size());
  GraphicsPipelineDesc& pipeline = info.GraphicsPipeline;
  pipeline.NumRenderTargets = 1;
  pipeline.RTVFormats[0] = desc.target_format;
  // The target's colour is multiplied by the shader's output and its alpha is kept: a target of
  // 0.8 under an output of 0.5 becomes 0.4. An output of 1 leaves the target as it was.
  if (desc.multiplies) {
    pipeline.BlendDesc.RenderTargets[0] = {.BlendEnable = true,
                                           .SrcBlend = BLEND_FACTOR_ZERO,
                                           .DestBlend = BLEND_FACTOR_SRC_COLOR,
                                           .SrcBlendAlpha = BLEND_FACTOR_ZERO,
                                           .DestBlendAlpha = BLEND_FACTOR_ONE};
  }
  pipeline.RasterizerDesc.CullMode = CULL_MODE_NONE;
  // With this on, a draw needs a scissor rectangle, which Draw sets each time.
  pipeline.RasterizerDesc.ScissorEnable = true;
  pipeline.DepthStencilDesc.DepthEnable = pipeline.DepthStencilDesc.DepthWriteEnable = false;
  pipeline_ = device->CreateGraphicsPipelineState(info);
  if (!pipeline_) {
    rex::log::Error("[velt_renderer] {}: no pipeline", desc.name);
    return false;
  }
  for (const SHADER_TYPE stage : {SHADER_TYPE_VERTEX, SHADER_TYPE_PIXEL}) {
    // Either stage may do without the constants and then has no such variable. The buffer is set
    // once in the pipeline and can't be exchanged later, though its content may change.
    IShaderResourceVariable* constants =
        desc.constants_name ? pipeline_->GetStaticVariableByName(stage, desc.constants_name) : nullptr;
    if (constants) constants->Set(desc.constants);
  }
  // True copies the pipeline's static variables into the binding, so the constants must have been
  // set above.
  binding_ = pipeline_->CreateShaderResourceBinding(true);
  return binding_ != nullptr;
}

void FullScreenPass::SetTexture(const char* name, ITextureView* view) {
  // A texture that the shader doesn't use after all has no variable.
  if (IShaderResourceVariable* variable = binding_->GetVariableByName(SHADER_TYPE_PIXEL, name)) variable->Set(view);
}

// Leaves its target, viewport, scissor and pipeline bound; the next user of the context has to set
// its own.
void FullScreenPass::Draw(IDeviceContext* context, ITextureView* target, const BlitRect& rect) {
  context->SetRenderTargets(1, &target, nullptr, RESOURCE_STATE_TRANSITION_MODE_TRANSITION);
  const Viewport viewport{float(rect.x), float(rect.y), float(rect.width), float(rect.height)};
  context->SetViewports(1, &viewport);
  // A scissor takes edges where the viewport takes a size: a 1440x1080 picture at x 240 runs from
  // 240 to 1680. Both are needed to keep the pass inside the rectangle.
  const Rect scissor{rect.x, rect.y, rect.x + int32_t(rect.width), rect.y + int32_t(rect.height)};
  context->SetScissorRects(1, &scissor);
  context->SetPipelineState(pipeline_);
  context->CommitShaderResources(binding_, RESOURCE_STATE_TRANSITION_MODE_TRANSITION);
  context->Draw({.NumVertices = 3});
}

// Gives the kept texture while width, height and format match. The name and the bind flags count
// only when a texture is made, so one image is to be asked for with the same flags throughout. A
// new texture has no content from the old one.
ITexture* PassImage::Get(IRenderDevice* device, const char* name, uint32_t width, uint32_t height,
                         TEXTURE_FORMAT format, BIND_FLAGS bind_flags) {
  if (texture_) {
    const TextureDesc& made = texture_->GetDesc();
    if (made.Width == width && made.Height == height && made.Format == format) return texture_;
  }
  // Let go before the new one is made, so this object doesn't hold both at once. If the creation
  // fails the result is null, and the next call tries again.
  texture_ = nullptr;
  TextureDesc desc;
  desc.Name = name;
  desc.Width = width;
  desc.Height = height;
  desc.Format = format;
  desc.BindFlags = bind_flags;
  texture_ = device->CreateTexture(desc);
  return texture_;
}

}  // namespace velt_renderer
