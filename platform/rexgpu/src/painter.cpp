/*
 * Sets up a Vulkan device and draws lists of textured triangles with it. Initialize makes the
 * shaders, samplers, vertex buffers and a white texture once, while pipelines are made when a draw
 * first needs their state and are then kept. Draw looks up the pipeline, binds the texture and
 * copies the vertices through dynamic buffers. The helpers before it translate the console's
 * register bits into the kit's descriptions.
 */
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

// The message goes in as an argument, so braces in it aren't taken for format fields.
void LogMessage(DEBUG_MESSAGE_SEVERITY severity, const char* message, const char*, const char*, int) {
  if (!message) return;
  if (severity >= DEBUG_MESSAGE_SEVERITY_WARNING) {
    rex::log::Warn("[gpu] {}", message);
  } else {
    rex::log::Info("[gpu] {}", message);
  }
}

// Empty code gives null, which Initialize turns into a failure once all its objects are made.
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

// The position in the table is the console's number: 6 is source alpha, 7 its inverse. The field
// has five bits, so 17 to 31 can occur, and they count as zero.
BLEND_FACTOR FactorOf(uint32_t number) {  // as the console counts them
  constexpr BLEND_FACTOR kFactors[] = {BLEND_FACTOR_ZERO,         BLEND_FACTOR_ONE,
                                       BLEND_FACTOR_ZERO,         BLEND_FACTOR_ZERO,
                                       BLEND_FACTOR_SRC_COLOR,    BLEND_FACTOR_INV_SRC_COLOR,
                                       BLEND_FACTOR_SRC_ALPHA,    BLEND_FACTOR_INV_SRC_ALPHA,
                                       BLEND_FACTOR_DEST_COLOR,   BLEND_FACTOR_INV_DEST_COLOR,
                                       BLEND_FACTOR_DEST_ALPHA,   BLEND_FACTOR_INV_DEST_ALPHA,
                                       BLEND_FACTOR_BLEND_FACTOR, BLEND_FACTOR_INV_BLEND_FACTOR,
                                       BLEND_FACTOR_BLEND_FACTOR, BLEND_FACTOR_INV_BLEND_FACTOR,
                                       BLEND_FACTOR_SRC_ALPHA_SAT};
  return number < std::size(kFactors) ? kFactors[number] : BLEND_FACTOR_ZERO;
}

// For the alpha channel a colour factor means the alpha of the same source, so the replacement
// doesn't change the result.
BLEND_FACTOR AlphaFactor(BLEND_FACTOR factor) {
  switch (factor) {
    case BLEND_FACTOR_SRC_COLOR:
      return BLEND_FACTOR_SRC_ALPHA;
    case BLEND_FACTOR_INV_SRC_COLOR:
      return BLEND_FACTOR_INV_SRC_ALPHA;
    case BLEND_FACTOR_DEST_COLOR:
      return BLEND_FACTOR_DEST_ALPHA;
    case BLEND_FACTOR_INV_DEST_COLOR:
      return BLEND_FACTOR_INV_DEST_ALPHA;
    default:
      return factor;
  }
}

// The low half of the word describes colour and the high half alpha, each with a source factor, an
// operation at bit 5 and a destination factor at bit 8. For 0x07060706 both halves give source
// alpha, add and inverse source alpha.
void SetBlend(RenderTargetBlendDesc& desc, const PaintState& state) {
  constexpr BLEND_OPERATION kOperations[] = {BLEND_OPERATION_ADD, BLEND_OPERATION_SUBTRACT, BLEND_OPERATION_MIN,
                                             BLEND_OPERATION_MAX, BLEND_OPERATION_REV_SUBTRACT};
  const auto operation = [&](uint32_t first_bit) {
    const uint32_t number = state.blend >> first_bit & 7;
    return number < std::size(kOperations) ? kOperations[number] : BLEND_OPERATION_ADD;
  };
  desc.BlendEnable = state.blend != kReplaceColours;
  desc.SrcBlend = FactorOf(state.blend & 31);
  desc.DestBlend = FactorOf(state.blend >> 8 & 31);
  desc.BlendOp = operation(5);
  desc.SrcBlendAlpha = AlphaFactor(FactorOf(state.blend >> 16 & 31));
  desc.DestBlendAlpha = AlphaFactor(FactorOf(state.blend >> 24 & 31));
  desc.BlendOpAlpha = operation(21);
  desc.RenderTargetWriteMask = static_cast<COLOR_MASK>(state.colours_written);
}

// The kit's numbers are the console's, plus one.
StencilOpDesc StencilOf(uint32_t word) {
  // The console has the pass operation at bit 6 and the depth-fail one at bit 9, but the kit
  // expects depth-fail first, so the shifts are out of order here.
  return {static_cast<STENCIL_OP>((word >> 3 & 7) + 1), static_cast<STENCIL_OP>((word >> 9 & 7) + 1),
          static_cast<STENCIL_OP>((word >> 6 & 7) + 1), static_cast<COMPARISON_FUNCTION>((word & 7) + 1)};
}

void SetDepthStencil(DepthStencilStateDesc& desc, const PaintState& state) {
  const uint32_t word = state.depth_stencil;
  constexpr uint32_t kStencil = 1, kDepthTest = 2, kDepthWrite = 4, kBackStencil = 0x80;
  desc.DepthEnable = word & kDepthTest;
  // Depth is written only while the depth test is on, whatever the write bit says.
  desc.DepthWriteEnable = desc.DepthEnable && (word & kDepthWrite);
  desc.DepthFunc = static_cast<COMPARISON_FUNCTION>((word >> 4 & 7) + 1);
  desc.StencilEnable = word & kStencil;
  // The read mask is the lowest byte and the write mask the next: 0x0FF0 reads with 0xF0 and
  // writes with 0x0F.
  desc.StencilReadMask = static_cast<uint8_t>(state.stencil_masks);
  desc.StencilWriteMask = static_cast<uint8_t>(state.stencil_masks >> 8);
  desc.FrontFace = StencilOf(word >> 8);
  // The front face's twelve bits start at bit 8 and the back face's at bit 20. Unless bit 7 asks
  // for separate ones, both faces share the front's.
  desc.BackFace = word & kBackStencil ? StencilOf(word >> 20) : desc.FrontFace;
}

void SetRasterizer(RasterizerStateDesc& desc, const PaintState& state) {
  constexpr uint32_t kCullFront = 1, kCullBack = 2, kFrontIsClockwise = 4;
  desc.CullMode = state.faces & kCullBack    ? CULL_MODE_BACK
                  : state.faces & kCullFront ? CULL_MODE_FRONT
                                             : CULL_MODE_NONE;
  desc.FrontCounterClockwise = !(state.faces & kFrontIsClockwise);
  // With this on for every pipeline, a scissor rectangle must be set on the context before
  // drawing.
  desc.ScissorEnable = true;
  desc.DepthBias = static_cast<int32_t>(state.depth_bias);
  desc.SlopeScaledDepthBias = state.slope_bias;
}

// The graphics card that the player has chosen.
uint32_t ChosenAdapter(IEngineFactoryVk& factory) {
  const std::string chosen = rex::cvar::Query<std::string>("gpu_adapter");
  unsigned vendor = 0, device = 0;
  char rest;
  // The setting is two hexadecimal numbers, such as 1a:2b. The extra %c catches trailing
  // characters: 1a:2bx yields three matches instead of two and falls back to the default card, as
  // does an empty setting.
  if (std::sscanf(chosen.c_str(), "%x:%x%c", &vendor, &device, &rest) != 2 || vendor == 0) return DEFAULT_ADAPTER_ID;
  const std::vector<GraphicsAdapterInfo> adapters = factory.EnumerateAdapters();
  // The kit names a card by its position in this list, so of two identical cards the first is
  // taken.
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
  // Set before the device is created, so that messages about its creation reach the log too.
  factory->SetMessageCallback(LogMessage);
  EngineVkCreateInfo info;
  info.AdapterId = ChosenAdapter(*factory);
  factory->CreateDeviceAndContextsVk(info, &device_, &context_);
  if (!device_ || !context_) return false;
  vertex_shader_ = MakeShader(device_, SHADER_TYPE_VERTEX, VertexShader());
  pixel_shader_ = MakeShader(device_, SHADER_TYPE_PIXEL, PixelShader());
  testing_pixel_shader_ = MakeShader(device_, SHADER_TYPE_PIXEL, TestingPixelShader());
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
      // Draw uses the same index order, filtering first and then wrapping.
      samplers_[linear][wraps] = device_->CreateSampler(sampler);
    }
  }
  constexpr uint8_t kWhite[] = {255, 255, 255, 255};
  white_ = MakeTexture("White", 1, 1, kWhite);
  return vertex_shader_ && pixel_shader_ && testing_pixel_shader_ && white_;
}

// With pixels, they must be width * height * 4 bytes without gaps between rows, and the texture
// can't change afterwards. With null, it starts without defined content and can be filled later.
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
  // The entry is added before anything is made. If a step fails, it stays behind without a picture
  // variable, so later draws with this state are skipped instead of trying again. References to
  // map entries survive later insertions.
  const auto [entry, added] = pipelines_.try_emplace(state);
  Pipeline& pipeline = entry->second;
  if (!added) return pipeline;
  // Position, texture coordinates and colour, in the order of PaintVertex: 4 + 2 + 4 floats make
  // its 40 bytes.
  constexpr LayoutElement kLayout[] = {{0, 0, 4, VT_FLOAT32}, {1, 0, 2, VT_FLOAT32}, {2, 0, 4, VT_FLOAT32}};
  GraphicsPipelineStateCreateInfo info;
  info.Name = "Simple picture";
  info.pVS = vertex_shader_;
  info.pPS = state.tests_pixels ? testing_pixel_shader_ : pixel_shader_;
  // Dynamic variables may be set anew between draws, which one binding shared by all draws of a
  // pipeline needs.
  info.ResourceLayout.DefaultVariableType = SHADER_RESOURCE_VARIABLE_TYPE_DYNAMIC;
  GraphicsPipelineDesc& desc = info.GraphicsPipeline;
  desc.InputLayout = {kLayout, std::size(kLayout)};
  // A draw that only touches depth has an unknown colour format and so no render target.
  desc.NumRenderTargets = state.colour != TEX_FORMAT_UNKNOWN;
  desc.RTVFormats[0] = state.colour;
  desc.DSVFormat = state.depth;
  SetRasterizer(desc.RasterizerDesc, state.paint);
  SetDepthStencil(desc.DepthStencilDesc, state.paint);
  SetBlend(desc.BlendDesc.RenderTargets[0], state.paint);
  pipeline.state = device_->CreateGraphicsPipelineState(info);
  if (!pipeline.state) return pipeline;
  pipeline.binding = pipeline.state->CreateShaderResourceBinding();
  if (!pipeline.binding) return pipeline;
  pipeline.picture = pipeline.binding->GetVariableByName(SHADER_TYPE_PIXEL, "picture");
  pipeline.test = pipeline.binding->GetVariableByName(SHADER_TYPE_PIXEL, "Test");
  return pipeline;
}

// Viewport, scissor, stencil reference and blend factors are not set here; the caller puts them on
// the context first.
void Painter::Draw(State state, std::span<const PaintVertex> vertices, const Texture& texture, const PixelTest& test) {
  // Replaces whatever the caller put there, so that pipeline and test always agree.
  state.tests_pixels = test != PixelTest();
  Pipeline& pipeline = PipelineFor(state);
  if (!pipeline.picture || !texture.view) return;
  context_->SetPipelineState(pipeline.state);
  pipeline.picture->Set(texture.view);
  pipeline.picture->Set(samplers_[texture.linear][texture.wraps]);
  if (pipeline.test) pipeline.test->SetInlineConstants(&test, 0, sizeof test / 4);
  context_->CommitShaderResources(pipeline.binding, RESOURCE_STATE_TRANSITION_MODE_TRANSITION);
  while (!vertices.empty()) {
    // Takes the smallest buffer that holds the rest, or the largest when none does. 63000 vertices
    // become parts of 30000, 30000 and 3000, the last in the buffer for 3600. As the sizes are
    // multiples of three, no triangle is cut.
    size_t size = 0;
    while (size + 1 < std::size(kBufferVertices) && vertices.size() > kBufferVertices[size]) ++size;
    const std::span<const PaintVertex> part = vertices.first(std::min(vertices.size(), kBufferVertices[size]));
    vertices = vertices.subspan(part.size());
    IBuffer* const buffer = vertices_[size];
    // Discarding gives the buffer fresh memory, so draws recorded earlier from it keep their
    // vertices.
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
