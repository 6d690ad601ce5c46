/*
 * Turns the dialogs' draw calls into triangle lists on the UI thread and draws the newest list on
 * the presenting thread. Present drives the cycle: it attaches to the SDK's drawer once there is
 * one, posts DrawDialogs to the UI thread and draws the list it has, without waiting for the new
 * one. Begin, UploadBatch, DrawElement and End fill building_ and publish it as finished_. The
 * mutex covers only that hand-over, since building_ belongs to one thread and presented_ to the
 * other. Textures cross as pixels and get their GPU side when first drawn.
 */
#include "velt_renderer/post/overlay.h"

#include <algorithm>
#include <cmath>
#include <cstring>
#include <utility>

#include "rex/logging.h"
#include "rex/system/kernel_state.h"
#include "rex/ui/app_context.h"
#include "velt_renderer/device/glsl.h"

namespace velt_renderer {
namespace {

using namespace Diligent;

constexpr uint32_t kTriangles = 1;

constexpr std::string_view kVertexShader = R"(#version 450
layout(set = 0, binding = 0, std140) uniform OverlayConstants { vec4 scale_offset; };
layout(location = 0) in vec2 in_position;
layout(location = 1) in vec2 in_uv;
layout(location = 2) in vec4 in_color;
layout(location = 0) out vec2 v_uv;
layout(location = 1) out vec4 v_color;
void main() {
  v_uv = in_uv;
  v_color = in_color;
  gl_Position = vec4(in_position * scale_offset.xy + scale_offset.zw, 0.0, 1.0);
}
)";

constexpr std::string_view kPixelShader = R"(#version 450
layout(set = 0, binding = 1) uniform sampler2D overlay_texture;
layout(location = 0) in vec2 v_uv;
layout(location = 1) in vec4 v_color;
layout(location = 0) out vec4 color;
void main() { color = v_color * texture(overlay_texture, v_uv); }
)";

int32_t Pixel(float value, uint32_t limit) {
  return std::isfinite(value) ? int32_t(std::clamp(value, 0.0f, float(limit))) : 0;
}

}  // namespace

struct Overlay::Texture final : rex::ui::ImmediateTexture {
  Texture(uint32_t width, uint32_t height, std::shared_ptr<TextureEntry> entry)
      : ImmediateTexture(width, height), entry(std::move(entry)) {}
  const std::shared_ptr<TextureEntry> entry;  // lists that draw it keep it too
};

// Rounds outwards, so that a pixel the rectangle covers in part is kept. With a scale of 2, left
// 10.3 and right 20.3 give 20 and 41. A rectangle that is turned round or lies wholly outside the
// target collapses to Rect{}, which DrawPresented takes as nothing to draw.
Rect ScissorInPixels(float left, float top, float right, float bottom, float scale_x, float scale_y, uint32_t width,
                     uint32_t height) {
  const Rect pixels{Pixel(std::floor(left * scale_x), width), Pixel(std::floor(top * scale_y), height),
                    Pixel(std::ceil(right * scale_x), width), Pixel(std::ceil(bottom * scale_y), height)};
  return pixels.right > pixels.left && pixels.bottom > pixels.top ? pixels : Rect{};
}

bool Overlay::Initialize(IRenderDevice* device, TEXTURE_FORMAT target_format) {
  device_ = device;
  white_ = std::make_shared<TextureEntry>(TextureEntry{1, 1, {0xFF, 0xFF, 0xFF, 0xFF}, nullptr, nullptr});
  // The buffer has to exist first, since CreatePipeline fixes it in the pipeline as a static
  // variable. Its size is that of the shader's one vec4.
  return constants_.Create(device, "VeltRenderer overlay constants", 4 * sizeof(float)) &&
         CreatePipeline(target_format);
}

bool Overlay::CreatePipeline(TEXTURE_FORMAT target_format) {
  const RefPtr<IShader> vertex_shader =
      MakeShader(device_, SHADER_TYPE_VERTEX, kVertexShader, "VeltRenderer overlay VS");
  const RefPtr<IShader> pixel_shader = MakeShader(device_, SHADER_TYPE_PIXEL, kPixelShader, "VeltRenderer overlay PS");
  if (!vertex_shader || !pixel_shader) return false;
  // Without offsets Diligent packs the elements in order: 8 bytes, 8 bytes, then 4 of colour.
  // rex::ui::ImmediateVertex must have that layout. Integers are normalized by default, so a
  // colour byte of 255 arrives as 1.0.
  const LayoutElement elements[] = {{.InputIndex = 0, .NumComponents = 2},
                                    {.InputIndex = 1, .NumComponents = 2},
                                    {.InputIndex = 2, .NumComponents = 4, .ValueType = VT_UINT8}};
  const ShaderResourceVariableDesc texture{SHADER_TYPE_PIXEL, "overlay_texture", SHADER_RESOURCE_VARIABLE_TYPE_MUTABLE};
  const ImmutableSamplerDesc sampler{SHADER_TYPE_PIXEL, "overlay_texture", {}};
  GraphicsPipelineStateCreateInfo info;
  info.Name = "VeltRenderer overlay";
  info.pVS = vertex_shader;
  info.pPS = pixel_shader;
  info.ResourceLayout.Variables = &texture;
  info.ResourceLayout.NumVariables = 1;
  info.ResourceLayout.ImmutableSamplers = &sampler;
  info.ResourceLayout.NumImmutableSamplers = 1;
  GraphicsPipelineDesc& desc = info.GraphicsPipeline;
  desc.InputLayout = {elements, uint32_t(std::size(elements))};
  desc.NumRenderTargets = 1;
  desc.RTVFormats[0] = target_format;
  desc.RasterizerDesc.CullMode = CULL_MODE_NONE;
  // With the scissor test on, a draw without a scissor still needs a rectangle; DrawPresented
  // gives it the whole target.
  desc.RasterizerDesc.ScissorEnable = true;
  desc.DepthStencilDesc.DepthEnable = desc.DepthStencilDesc.DepthWriteEnable = false;
  RenderTargetBlendDesc& blend = desc.BlendDesc.RenderTargets[0];
  blend.BlendEnable = true;
  blend.SrcBlend = BLEND_FACTOR_SRC_ALPHA;
  blend.DestBlend = BLEND_FACTOR_INV_SRC_ALPHA;
  blend.SrcBlendAlpha = BLEND_FACTOR_ONE;
  blend.DestBlendAlpha = BLEND_FACTOR_INV_SRC_ALPHA;
  pipeline_ = device_->CreateGraphicsPipelineState(info);
  if (!pipeline_) return false;
  pipeline_->GetStaticVariableByName(SHADER_TYPE_VERTEX, "OverlayConstants")->Set(constants_.buffer());
  return true;
}

// Returns false until the kernel, its drawer and the window are there, so Present tries again with
// the next picture. The drawer itself is left to the function posted to the UI thread.
bool Overlay::Attach(rex::ui::Window* window) {
  rex::system::KernelState* kernel = rex::system::kernel_state();
  rex::ui::ImGuiDrawer* drawer = kernel ? kernel->imgui_drawer() : nullptr;
  if (!drawer || !window) return false;
  drawer_ = drawer;
  window->app_context().CallInUIThreadDeferred([this] {
    // Read again here, because Detach may have cleared it between the post and this call.
    rex::ui::ImGuiDrawer* attached = drawer_;
    if (!attached) return;
    attached->SetPresenter(nullptr);
    attached->SetImmediateDrawer(this);
  });
  rex::log::Info("[velt_renderer] the SDK's dialogs (ImGui) are drawn over VeltRenderer's frames");
  return true;
}

void Overlay::Detach() {
  // Set first, so that a Present that finds drawer_ empty doesn't attach again. A second call
  // finds null and does nothing more.
  detached_ = true;
  if (rex::ui::ImGuiDrawer* drawer = drawer_.exchange(nullptr)) drawer->SetImmediateDrawer(nullptr);
}

void Overlay::Present(IDeviceContext* context, ITextureView* target, uint32_t width, uint32_t height,
                      rex::ui::Window* window) {
  if (!pipeline_ || detached_ || (!drawer_ && !Attach(window))) return;
  // At most one request is pending: when the UI thread is slower than the pictures, later ones go
  // on with the list they have.
  if (!queued_.exchange(true)) window->app_context().CallInUIThreadDeferred([this, window] { DrawDialogs(window); });
  if (!has_dialogs_) {
    presented_.draws.clear();
    return;
  }
  {
    std::lock_guard lock(mutex_);
    // Swapping instead of copying keeps the lock short. The flag prevents a second swap, which
    // would bring back the older list left in finished_.
    if (std::exchange(is_newer_, false)) std::swap(finished_, presented_);
  }
  if (target && width != 0 && height != 0 && !presented_.draws.empty()) DrawPresented(context, target, width, height);
}

void Overlay::DrawDialogs(rex::ui::Window* window) {
  // Cleared before drawing, so that a picture presented meanwhile can ask for the next list.
  queued_ = false;
  rex::ui::ImGuiDrawer* drawer = drawer_;
  if (!drawer || drawer->dialogs().empty()) {
    has_dialogs_ = false;
    return;
  }
  const bool shown = window->HasPhysicalSize();
  rex::ui::AppUIDrawContext draw_context(nullptr, shown ? window->client_width() : 0,
                                         shown ? window->client_height() : 0);
  drawer->Draw(draw_context);
  // Set only after Draw, when End has published the list; earlier, Present could pick up one left
  // from before.
  has_dialogs_ = true;
}

// The pixels are copied because the GPU texture is made later, on the presenting thread. With rgba
// null the entry has no pixels, PrepareTexture refuses it and draws with it are skipped. The
// filter and repeat arguments have no effect: the pipeline's one immutable sampler serves every
// texture.
std::unique_ptr<rex::ui::ImmediateTexture> Overlay::MakeTexture(uint32_t width, uint32_t height,
                                                                rex::ui::ImmediateTextureFilter, bool,
                                                                const uint8_t* rgba) {
  auto entry = std::make_shared<TextureEntry>();
  entry->width = width;
  entry->height = height;
  if (rgba) entry->pixels.assign(rgba, rgba + size_t(width) * height * 4);
  return std::make_unique<Texture>(width, height, std::move(entry));
}

void Overlay::Begin(rex::ui::UIDrawContext& context, float width, float height) {
  ImmediateDrawer::Begin(context, width, height);
  building_ = {};
  building_.width = width;
  building_.height = height;
}

// Appends the batch to the list's arrays; DrawElement adds the batch's start to its offsets. After
// a batch of 300 vertices and 900 indices, a draw at index 6 with base vertex 0 becomes index 906
// with base vertex 300. The indices themselves stay relative to the batch, so 16 bits are enough
// for a long list.
void Overlay::UploadBatch(const rex::ui::ImmediateBatch& batch) {
  first_vertex_ = building_.vertices.size();
  first_index_ = building_.indices.size();
  const int32_t vertex_count = std::max(batch.vertex_count, 0);
  if (batch.vertices) {
    building_.vertices.insert(building_.vertices.end(), batch.vertices, batch.vertices + vertex_count);
  }
  if (batch.indices && batch.index_count > 0) {
    building_.indices.insert(building_.indices.end(), batch.indices, batch.indices + batch.index_count);
    return;
  }
  // A batch without indices gets 0, 1, 2 and so on, so that DrawIndexed serves both kinds. The
  // count stops at 65536, past which uint16_t would wrap round.
  constexpr int32_t kIndexValues = 65536;
  for (int32_t index = 0; index < std::min(vertex_count, kIndexValues); ++index) {
    building_.indices.push_back(uint16_t(index));
  }
}

void Overlay::DrawElement(const rex::ui::ImmediateDraw& draw) {
  if (draw.primitive_type != kTriangles || draw.index_count <= 0) return;
  const auto* const texture = dynamic_cast<const Texture*>(draw.texture);
  if (draw.texture && !texture) return;  // of another drawer
  building_.draws.push_back({uint32_t(draw.index_offset + first_index_), uint32_t(draw.index_count),
                             int32_t(draw.base_vertex + first_vertex_), texture ? texture->entry : nullptr,
                             draw.scissor, draw.scissor_left, draw.scissor_top, draw.scissor_right,
                             draw.scissor_bottom});
}

void Overlay::End() {
  ImmediateDrawer::End();
  std::lock_guard lock(mutex_);
  // Replaces a list that the presenting thread hasn't taken yet, so only the latest one is shown,
  // and leaves building_ empty.
  finished_ = std::exchange(building_, {});
  is_newer_ = true;
}

// Writes the data anew even for an unchanged list, because what a dynamic buffer holds in Diligent
// is good only for the frame it was mapped in. The buffer grows when needed: from 65536 bytes, a
// list of 70000 leads to max(70000, 131072) = 131072.
bool Overlay::Fill(IDeviceContext* context, StreamBuffer& stream, const char* name, BIND_FLAGS bind, const void* data,
                   size_t size) {
  constexpr size_t kLeastCapacity = 65536;
  if (stream.capacity < size) {
    BufferDesc desc;
    desc.Name = name;
    desc.Size = std::max({size, size_t(stream.capacity) * 2, kLeastCapacity});
    desc.BindFlags = bind;
    desc.Usage = USAGE_DYNAMIC;
    desc.CPUAccessFlags = CPU_ACCESS_WRITE;
    stream.buffer = device_->CreateBuffer(desc);
    stream.capacity = stream.buffer ? uint32_t(desc.Size) : 0;
  }
  void* mapped = stream.buffer ? context->MapBuffer(stream.buffer, MAP_WRITE, MAP_FLAG_DISCARD) : nullptr;
  if (!mapped) return false;
  std::memcpy(mapped, data, size);
  context->UnmapBuffer(stream.buffer, MAP_WRITE);
  return true;
}

// Runs at a texture's first visible draw. The binding is made last and marks the entry as ready;
// if the texture or the binding is refused, the pixels are kept, so that a later picture can try
// again.
bool Overlay::PrepareTexture(TextureEntry& entry) {
  if (entry.binding) return true;
  if (entry.width == 0 || entry.height == 0 || entry.pixels.size() < size_t(entry.width) * entry.height * 4)
    return false;
  TextureDesc desc;
  desc.Name = "VeltRenderer overlay texture";
  desc.Width = entry.width;
  desc.Height = entry.height;
  desc.Format = TEX_FORMAT_RGBA8_UNORM;
  desc.BindFlags = BIND_SHADER_RESOURCE;
  desc.Usage = USAGE_IMMUTABLE;
  TextureSubResData pixels;
  pixels.pData = entry.pixels.data();
  pixels.Stride = uint64_t(entry.width) * 4;
  const TextureData data{&pixels, 1};
  entry.texture = device_->CreateTexture(desc, &data);
  if (!entry.texture) return false;
  // True brings in the static OverlayConstants, which CreatePipeline must have set before.
  entry.binding = pipeline_->CreateShaderResourceBinding(true);
  if (!entry.binding) return false;
  entry.binding->GetVariableByName(SHADER_TYPE_PIXEL, "overlay_texture")
      ->Set(entry.texture->GetDefaultView(TEXTURE_VIEW_SHADER_RESOURCE));
  entry.pixels = {};
  return true;
}

void Overlay::DrawPresented(IDeviceContext* context, ITextureView* target, uint32_t width, uint32_t height) {
  const DrawList& list = presented_;
  if (!(list.width > 0) || !(list.height > 0) || list.vertices.empty() || list.indices.empty()) return;
  if (!Fill(context, vertices_, "VeltRenderer overlay vertices", BIND_VERTEX_BUFFER, list.vertices.data(),
            list.vertices.size() * sizeof list.vertices[0]) ||
      !Fill(context, indices_, "VeltRenderer overlay indices", BIND_INDEX_BUFFER, list.indices.data(),
            list.indices.size() * sizeof list.indices[0])) {
    return;
  }
  // Maps the list's space to clip space with y upwards: for a height of 720, y = 0 gives 1, 360
  // gives 0 and 720 gives -1. The viewport is the whole target, so dialogs laid out at another
  // size are stretched to it.
  const float scale_offset[4] = {2.0f / list.width, -2.0f / list.height, -1.0f, 1.0f};
  if (!constants_.Write(context, scale_offset, sizeof scale_offset)) return;

  context->SetRenderTargets(1, &target, nullptr, RESOURCE_STATE_TRANSITION_MODE_TRANSITION);
  context->SetPipelineState(pipeline_);
  const Viewport viewport{0, 0, float(width), float(height)};
  context->SetViewports(1, &viewport);
  IBuffer* const vertices = vertices_.buffer;
  const uint64_t offset = 0;
  context->SetVertexBuffers(1, &vertices, &offset, RESOURCE_STATE_TRANSITION_MODE_TRANSITION);
  context->SetIndexBuffer(indices_.buffer, 0, RESOURCE_STATE_TRANSITION_MODE_TRANSITION);

  const TextureEntry* committed = nullptr;
  for (const DrawCommand& draw : list.draws) {
    TextureEntry& texture = draw.texture ? *draw.texture : *white_;
    const Rect scissor = !draw.scissor
                             ? Rect{0, 0, int32_t(width), int32_t(height)}
                             : ScissorInPixels(draw.left, draw.top, draw.right, draw.bottom, float(width) / list.width,
                                               float(height) / list.height, width, height);
    if (scissor == Rect{} || !PrepareTexture(texture)) continue;
    context->SetScissorRects(1, &scissor);
    if (committed != &texture) {
      context->CommitShaderResources(texture.binding, RESOURCE_STATE_TRANSITION_MODE_TRANSITION);
      committed = &texture;
    }
    context->DrawIndexed({.NumIndices = draw.index_count,
                          .IndexType = VT_UINT16,
                          .FirstIndexLocation = draw.first_index,
                          .BaseVertex = draw.base_vertex});
  }
  context->SetVertexBuffers(0, nullptr, nullptr, RESOURCE_STATE_TRANSITION_MODE_NONE);  // they end with the frame
}

}  // namespace velt_renderer
