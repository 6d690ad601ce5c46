#include "painter.h"

#include <algorithm>
#include <cstdio>
#include <cstring>

#include "rex/cvar.h"
#include "rex/logging.h"
#include "shaders.h"

using namespace Diligent;

namespace rexgpu {
namespace {

constexpr size_t kBufferVertices[] = {240, 3600, 30000};  // whole triangles

void LogMessage(DEBUG_MESSAGE_SEVERITY severity, const char* message, const char*, const char*, int) {
  if (!message) return;
  if (severity >= DEBUG_MESSAGE_SEVERITY_WARNING) {
    rex::log::Warn("[gpu] {}", message);
  } else {
    rex::log::Info("[gpu] {}", message);
  }
}

RefPtr<IShader> MakeShader(IRenderDevice* device, SHADER_TYPE type, const std::vector<uint32_t>& code) {
  if (code.empty()) return nullptr;
  ShaderCreateInfo info;
  info.ByteCode = code.data();
  info.ByteCodeSize = 4 * code.size();
  info.Desc.Name = "Simple picture";
  info.Desc.ShaderType = type;
  info.Desc.UseCombinedTextureSamplers = true;
  return device->CreateShader(info);
}

void SetBlend(RenderTargetBlendDesc& desc, PaintBlend blend) {
  if (blend == PaintBlend::kNone) return;
  desc.BlendEnable = true;
  desc.SrcBlend = BLEND_FACTOR_SRC_ALPHA;
  desc.DestBlend = blend == PaintBlend::kAlpha ? BLEND_FACTOR_INV_SRC_ALPHA : BLEND_FACTOR_ONE;
  desc.DestBlendAlpha = BLEND_FACTOR_INV_SRC_ALPHA;
}

// The graphics card that the player has chosen.
uint32_t ChosenAdapter(IEngineFactoryVk& factory) {
  const std::string chosen = rex::cvar::Query<std::string>("gpu_adapter");
  unsigned vendor = 0, device = 0;
  char rest;
  if (std::sscanf(chosen.c_str(), "%x:%x%c", &vendor, &device, &rest) != 2 || vendor == 0) return DEFAULT_ADAPTER_ID;
  const std::vector<GraphicsAdapterInfo> adapters = factory.EnumerateAdapters();
  for (uint32_t i = 0; i < adapters.size(); ++i) {
    if (adapters[i].VendorId == vendor && adapters[i].DeviceId == device) return i;
  }
  rex::log::Warn("[gpu] there is no graphics card {}: the default one draws", chosen);
  return DEFAULT_ADAPTER_ID;
}

}  // namespace

std::unique_ptr<Painter> Painter::Create() {
  std::unique_ptr<Painter> painter(new Painter);
  return painter->Initialize() ? std::move(painter) : nullptr;
}

bool Painter::Initialize() {
  IEngineFactoryVk* const factory = GetEngineFactoryVk();
  factory->SetMessageCallback(LogMessage);
  EngineVkCreateInfo info;
  info.AdapterId = ChosenAdapter(*factory);
  factory->CreateDeviceAndContextsVk(info, &device_, &context_);
  if (!device_ || !context_) return false;
  vertex_shader_ = MakeShader(device_, SHADER_TYPE_VERTEX, VertexShader());
  pixel_shader_ = MakeShader(device_, SHADER_TYPE_PIXEL, PixelShader());
  for (size_t i = 0; i < std::size(kBufferVertices); ++i) {
    BufferDesc vertices;
    vertices.Name = "Simple picture's vertices";
    vertices.Size = kBufferVertices[i] * sizeof(PaintVertex);
    vertices.BindFlags = BIND_VERTEX_BUFFER;
    vertices.Usage = USAGE_DYNAMIC;
    vertices.CPUAccessFlags = CPU_ACCESS_WRITE;
    vertices_[i] = device_->CreateBuffer(vertices);
    if (!vertices_[i]) return false;
  }
  for (const bool linear : {false, true}) {
    for (const bool wraps : {false, true}) {
      SamplerDesc sampler;
      sampler.MinFilter = sampler.MagFilter = linear ? FILTER_TYPE_LINEAR : FILTER_TYPE_POINT;
      sampler.AddressU = sampler.AddressV = wraps ? TEXTURE_ADDRESS_WRAP : TEXTURE_ADDRESS_CLAMP;
      samplers_[linear][wraps] = device_->CreateSampler(sampler);
    }
  }
  constexpr uint8_t kWhite[] = {255, 255, 255, 255};
  white_ = MakeTexture("White", 1, 1, kWhite);
  return vertex_shader_ && pixel_shader_ && white_;
}

RefPtr<ITexture> Painter::MakeTexture(const char* name, uint32_t width, uint32_t height, const uint8_t* rgba) {
  TextureDesc desc;
  desc.Name = name;
  desc.Width = width;
  desc.Height = height;
  desc.Format = TEX_FORMAT_RGBA8_UNORM;
  desc.BindFlags = BIND_SHADER_RESOURCE;
  desc.Usage = rgba ? USAGE_IMMUTABLE : USAGE_DEFAULT;
  TextureSubResData pixels;
  pixels.pData = rgba;
  pixels.Stride = 4ull * width;
  const TextureData data{&pixels, 1};
  return device_->CreateTexture(desc, rgba ? &data : nullptr);
}

Painter::Pipeline& Painter::PipelineFor(const State& state) {
  const auto [entry, added] = pipelines_.try_emplace(state);
  Pipeline& pipeline = entry->second;
  if (!added) return pipeline;
  constexpr LayoutElement kLayout[] = {{0, 0, 4, VT_FLOAT32}, {1, 0, 2, VT_FLOAT32}, {2, 0, 4, VT_UINT8, true}};
  GraphicsPipelineStateCreateInfo info;
  info.Name = "Simple picture";
  info.pVS = vertex_shader_;
  info.pPS = pixel_shader_;
  info.ResourceLayout.DefaultVariableType = SHADER_RESOURCE_VARIABLE_TYPE_DYNAMIC;
  GraphicsPipelineDesc& desc = info.GraphicsPipeline;
  desc.InputLayout = {kLayout, std::size(kLayout)};
  desc.NumRenderTargets = state.colour != TEX_FORMAT_UNKNOWN;
  desc.RTVFormats[0] = state.colour;
  desc.DSVFormat = state.depth;
  desc.RasterizerDesc.CullMode = CULL_MODE_NONE;
  desc.RasterizerDesc.ScissorEnable = true;
  desc.DepthStencilDesc.DepthEnable = state.depth_test;
  desc.DepthStencilDesc.DepthWriteEnable = state.depth_write;
  desc.DepthStencilDesc.DepthFunc = COMPARISON_FUNC_LESS_EQUAL;
  SetBlend(desc.BlendDesc.RenderTargets[0], state.blend);
  pipeline.state = device_->CreateGraphicsPipelineState(info);
  if (!pipeline.state) return pipeline;
  pipeline.binding = pipeline.state->CreateShaderResourceBinding();
  if (pipeline.binding) pipeline.picture = pipeline.binding->GetVariableByName(SHADER_TYPE_PIXEL, "picture");
  return pipeline;
}

void Painter::Draw(const State& state, std::span<const PaintVertex> vertices, ITextureView* texture, bool linear,
                   bool wraps) {
  Pipeline& pipeline = PipelineFor(state);
  if (!pipeline.picture || !texture) return;
  context_->SetPipelineState(pipeline.state);
  pipeline.picture->Set(texture);
  pipeline.picture->Set(samplers_[linear][wraps]);
  context_->CommitShaderResources(pipeline.binding, RESOURCE_STATE_TRANSITION_MODE_TRANSITION);
  while (!vertices.empty()) {
    size_t size = 0;
    while (size + 1 < std::size(kBufferVertices) && vertices.size() > kBufferVertices[size]) ++size;
    const std::span<const PaintVertex> part = vertices.first(std::min(vertices.size(), kBufferVertices[size]));
    vertices = vertices.subspan(part.size());
    IBuffer* const buffer = vertices_[size];
    void* const mapped = context_->MapBuffer(buffer, MAP_WRITE, MAP_FLAG_DISCARD);
    if (!mapped) return;
    std::memcpy(mapped, part.data(), part.size_bytes());
    context_->UnmapBuffer(buffer, MAP_WRITE);
    const uint64_t offset = 0;
    context_->SetVertexBuffers(1, &buffer, &offset, RESOURCE_STATE_TRANSITION_MODE_TRANSITION);
    DrawAttribs draw;
    draw.NumVertices = static_cast<uint32_t>(part.size());
    context_->Draw(draw);
  }
}

}  // namespace rexgpu
