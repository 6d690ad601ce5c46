/*
 * Draws one triangle per copy or fill, with a pipeline chosen by kind, target format and write
 * option. Initialize must come first, because a pipeline takes the shaders and the constant buffer
 * from it. A blit or fill then looks its pipeline up, sets the textures, and hands its constants
 * to Draw, which writes them to the one shared buffer and records the draw. Pipelines are cached
 * in pipelines_ and can be started ahead of time through Prepare. A call whose target, pipeline or
 * needed texture is missing draws nothing.
 */
#include "velt_renderer/post/blitter.h"

#include <fmt/format.h>

#include <cstring>

#include "rex/logging.h"
#include "velt_renderer/device/glsl.h"
#include "velt_renderer/post/blit_shaders.h"

namespace velt_renderer {
namespace {

using namespace Diligent;

// Bits, so that both can be set: 3 writes depth and stencil.
constexpr uint8_t kWriteDepth = 1, kWriteStencil = 2;  // options of kFillDepthStencil

// Decides whether the target is bound as depth or as colour. CreatePipeline and Draw must agree on
// this, or the pipeline's formats would not match the bound target.
bool DrawsDepth(BlitKind kind) {
  return kind == BlitKind::kDepthToDepth || kind == BlitKind::kPackedToDepth || kind == BlitKind::kFillDepthStencil;
}

bool HasSource(BlitKind kind) { return kind != BlitKind::kFillColor && kind != BlitKind::kFillDepthStencil; }

// The second texture that a kind reads; null: none.
const char* SecondTexture(BlitKind kind) {
  // The names must be those of the samplers in the shaders, as the variables are looked up by
  // them.
  if (kind == BlitKind::kGamma) return "ramp";
  return kind == BlitKind::kDepthStencilPacked ? "stencil" : nullptr;
}

}  // namespace

// Only four-component members, so that the C++ layout equals std140 without padding: seven of 16
// bytes make the 112 that Initialize asserts.
struct Blitter::Constants {  // as BlitConstants in the shaders
  int32_t source_origin[4];
  int32_t target_origin[4];
  int32_t options[4];
  float scale[4];
  int32_t gamma[4];
  int32_t depth[4];
  float fill[4];
};

bool Blitter::Initialize(IRenderDevice* device) {
  static_assert(sizeof(Constants) == 112);
  device_ = device;
  vertex_shader_ = MakeShader(device, SHADER_TYPE_VERTEX, kFullScreenVertexShader, "VeltRenderer blit VS");
  for (const BlitShader& shader : kBlitShaders) {
    // Filed by kind and not by position, since the table is not in the order of the enum.
    RefPtr<IShader>& made = pixel_shaders_[size_t(shader.kind)];
    made = MakeShader(device, SHADER_TYPE_PIXEL, std::string(kBlitHeader).append(shader.text), shader.name);
    if (!made) return false;
  }
  return vertex_shader_ && constants_.Create(device, "VeltRenderer blit constants", sizeof(Constants));
}

void Blitter::Blit(IDeviceContext* context, ITextureView* source, BlitKind kind, const BlitRect& from,
                   ITextureView* target, const BlitRect& to, const BlitOptions& options) {
  if (!source || !target || to.width == 0 || to.height == 0) return;
  const char* second_name = SecondTexture(kind);
  // For kinds without a second texture this picks the stencil view, which then goes unused because
  // second_name is null.
  ITextureView* second = kind == BlitKind::kGamma ? options.ramp : options.stencil;
  if (second_name && !second) return;
  const Pipeline* pipeline = GetPipeline(kind, target->GetDesc().Format, 0);
  if (!pipeline) return;
  // 0 leaves colours as they are, 1 clamps them to the guest's range and rounds alpha to thirds, 2
  // clamps without that rounding. An alpha of 0.4 becomes 1/3 with 1 and stays 0.4 with 2.
  const float range = !options.guest_range ? 0.0f : options.alpha_2bit ? 1.0f : 2.0f;
  const Constants constants{
      {from.x, from.y, int32_t(from.width), int32_t(from.height)},
      {to.x, to.y, int32_t(to.width), int32_t(to.height)},
      {options.swap_red_blue, options.samples, options.sample, options.swizzle},
      {options.color_factor, range, options.tile_scale, 0},
      {options.ramp_kind & 1, options.round_to_half, 0, 0},
      {options.float24_depth, 0, 0, 0},
      {},
  };
  // The binding belongs to the cached pipeline and still holds the views of its last blit, so they
  // are replaced before Draw commits them.
  pipeline->binding->GetVariableByName(SHADER_TYPE_PIXEL, "source")->Set(source);
  if (second_name) pipeline->binding->GetVariableByName(SHADER_TYPE_PIXEL, second_name)->Set(second);
  Draw(context, *pipeline, constants, target, DrawsDepth(kind), to);
}

void Blitter::FillColor(IDeviceContext* context, ITextureView* target, const BlitRect& rect,
                        const std::array<float, 4>& color) {
  if (!target || rect.width == 0 || rect.height == 0) return;
  const Pipeline* pipeline = GetPipeline(BlitKind::kFillColor, target->GetDesc().Format, 0);
  if (!pipeline) return;
  Constants constants{};
  std::memcpy(constants.fill, color.data(), sizeof constants.fill);
  Draw(context, *pipeline, constants, target, false, rect);
}

void Blitter::FillDepthStencil(IDeviceContext* context, ITextureView* target, const BlitRect& rect, bool write_depth,
                               float depth, bool write_stencil, uint8_t stencil) {
  if (!target || rect.width == 0 || rect.height == 0) return;
  const TEXTURE_FORMAT format = target->GetDesc().Format;
  // A format without stencil drops the stencil write. If depth was not asked for either, option is
  // 0 and nothing is drawn.
  write_stencil &= GetTextureFormatAttribs(format).ComponentType == COMPONENT_TYPE_DEPTH_STENCIL;
  const uint8_t option = (write_depth ? kWriteDepth : 0) | (write_stencil ? kWriteStencil : 0);
  const Pipeline* pipeline = option != 0 ? GetPipeline(BlitKind::kFillDepthStencil, format, option) : nullptr;
  if (!pipeline) return;
  // The stencil value is state of the context, not of the pipeline, so one pipeline serves any
  // value: its REPLACE operation writes this reference.
  if (write_stencil) context->SetStencilRef(stencil);
  Constants constants{};
  // The shader writes this to gl_FragDepth. In a fill of stencil alone the pipeline's depth write
  // is off, and the value has no effect.
  constants.fill[0] = depth;
  Draw(context, *pipeline, constants, target, true, rect);
}

void Blitter::Draw(IDeviceContext* context, const Pipeline& pipeline, const Constants& constants, ITextureView* target,
                   bool target_is_depth, const BlitRect& rect) {
  // Without its constants the draw would use those of an earlier one, so it is left out.
  if (!constants_.Write(context, &constants, sizeof constants)) return;
  context->SetRenderTargets(target_is_depth ? 0 : 1, target_is_depth ? nullptr : &target,
                            target_is_depth ? target : nullptr, RESOURCE_STATE_TRANSITION_MODE_TRANSITION);
  // Set after the render targets, since binding those can reset the viewport to the target's full
  // size. The triangle is stretched over the viewport, which makes v_uv run across just this
  // rectangle.
  const Viewport viewport{float(rect.x), float(rect.y), float(rect.width), float(rect.height)};
  context->SetViewports(1, &viewport);
  // The scissor takes edges where the viewport takes a size: 16 by 16 at (8, 4) gives 8, 4, 24,
  // 20.
  const Rect scissor{rect.x, rect.y, rect.x + int32_t(rect.width), rect.y + int32_t(rect.height)};
  context->SetScissorRects(1, &scissor);
  context->SetPipelineState(pipeline.state);
  context->CommitShaderResources(pipeline.binding, RESOURCE_STATE_TRANSITION_MODE_TRANSITION);
  // No vertex buffer is bound; the vertex shader makes its three corners by itself.
  context->Draw({.NumVertices = 3});
}

const Blitter::Pipeline* Blitter::GetPipeline(BlitKind kind, TEXTURE_FORMAT target_format, uint8_t option) {
  // Testing the state is enough, as CreatePipeline returns either both state and binding or
  // neither.
  const Pipeline& pipeline = FindPipeline(kind, target_format, option).Get();
  return pipeline.state ? &pipeline : nullptr;
}

void Blitter::Prepare(BlitKind kind, TEXTURE_FORMAT target_format) {
  // Option 0 is the one that Blit and FillColor look up; the depth and stencil fills use 1 to 3
  // and are not prepared by this.
  FindPipeline(kind, target_format, 0).Start(device_);
}

// Holds its own references, so that the making of a pipeline touches no member of the Blitter
// while the recording thread goes on using it.
struct Blitter::Wanted {
  BlitKind kind;
  TEXTURE_FORMAT target_format;
  uint8_t option;
  RefPtr<IRenderDevice> device;
  RefPtr<IShader> vertex_shader, pixel_shader;
  RefPtr<IBuffer> constants;
};

MadeAhead<Blitter::Pipeline>& Blitter::FindPipeline(BlitKind kind, TEXTURE_FORMAT target_format, uint8_t option) {
  // A known key leaves its entry alone. std::map doesn't move its entries, so the returned
  // reference stays good while others are added.
  const auto [entry, is_new] = pipelines_.try_emplace({kind, target_format, option});
  if (is_new) {
    const Wanted wanted{
        kind, target_format, option, device_, vertex_shader_, pixel_shaders_[size_t(kind)], constants_.buffer()};
    entry->second = MadeAhead<Pipeline>([wanted] { return CreatePipeline(wanted); });
  }
  return entry->second;
}

Blitter::Pipeline Blitter::CreatePipeline(const Wanted& wanted) {
  const auto [kind, target_format, option, device, vertex_shader, pixel_shader, constants] = wanted;
  const std::string name = fmt::format("VeltRenderer blit {}/{}/{}", int(kind), int(target_format), int(option));
  GraphicsPipelineStateCreateInfo info;
  info.Name = name.c_str();
  info.pVS = vertex_shader;
  info.pPS = pixel_shader;
  GraphicsPipelineDesc& desc = info.GraphicsPipeline;
  desc.RasterizerDesc.CullMode = CULL_MODE_NONE;
  desc.RasterizerDesc.ScissorEnable = true;
  DepthStencilStateDesc& depth = desc.DepthStencilDesc;
  // Depth is written only where the depth test is on, so kinds that write it enable the test and
  // let everything pass. For colour kinds it has to be turned off, since Diligent's default is on.
  depth.DepthEnable = DrawsDepth(kind);
  depth.DepthFunc = COMPARISON_FUNC_ALWAYS;
  depth.DepthWriteEnable = DrawsDepth(kind) && (kind != BlitKind::kFillDepthStencil || option & kWriteDepth);
  if (kind == BlitKind::kFillDepthStencil && option & kWriteStencil) {
    depth.StencilEnable = true;
    // Replaced whatever the outcome of the tests, and on both faces, since nothing is culled.
    depth.FrontFace =
        depth.BackFace = {STENCIL_OP_REPLACE, STENCIL_OP_REPLACE, STENCIL_OP_REPLACE, COMPARISON_FUNC_ALWAYS};
  }
  if (DrawsDepth(kind)) {
    desc.DSVFormat = target_format;
  } else {
    desc.NumRenderTargets = 1;
    desc.RTVFormats[0] = target_format;
  }

  SamplerDesc linear, point;
  // The ramp and the stencil are integer textures, which can't be filtered linearly. Linear
  // filtering of the source matters to kScaled and kBox; the others fetch single texels.
  point.MinFilter = point.MagFilter = point.MipFilter = FILTER_TYPE_POINT;
  const char* second = SecondTexture(kind);
  const ShaderResourceVariableDesc variables[] = {
      {SHADER_TYPE_PIXEL, "source", SHADER_RESOURCE_VARIABLE_TYPE_DYNAMIC},
      {SHADER_TYPE_PIXEL, second, SHADER_RESOURCE_VARIABLE_TYPE_DYNAMIC},
  };
  const ImmutableSamplerDesc samplers[] = {{SHADER_TYPE_PIXEL, "source", linear}, {SHADER_TYPE_PIXEL, second, point}};
  if (HasSource(kind)) {
    info.ResourceLayout.Variables = variables;
    info.ResourceLayout.ImmutableSamplers = samplers;
    // Without a second texture its entries have a null name, and the count of 1 keeps them out.
    info.ResourceLayout.NumVariables = info.ResourceLayout.NumImmutableSamplers = second ? 2 : 1;
  }
  Pipeline pipeline;
  pipeline.state = device->CreateGraphicsPipelineState(info);
  if (pipeline.state) {
    // A pixel shader that uses none of the constants has no such variable.
    IShaderResourceVariable* variable = pipeline.state->GetStaticVariableByName(SHADER_TYPE_PIXEL, "BlitConstants");
    if (variable) variable->Set(constants);
    // True copies the static variables into the binding, so the constants must have been set
    // before this.
    pipeline.binding = pipeline.state->CreateShaderResourceBinding(true);
  }
  if (pipeline.binding) return pipeline;
  rex::log::Error("[velt_renderer] blit: no pipeline for source {} and target format {}", int(kind),
                  int(target_format));
  return {};
}

}  // namespace velt_renderer
