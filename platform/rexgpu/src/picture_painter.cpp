/*
 * Replays a picture's operations on the GPU in the order in which they were recorded. Draws and
 * clears go into targets that are kept per surface from picture to picture. Resolves copy a part
 * of such a target into a texture kept by its destination, which later draws can sample and which
 * ResolvedTexture hands out. Draws and clears stamp their targets from one running counter, and a
 * resolve compares those stamps to find the newest contents. Order matters throughout, as a
 * resolve reads what the operations before it left.
 */
#include "picture_painter.h"

#include <algorithm>

using namespace Diligent;

namespace rexgpu {
namespace {

constexpr auto kTransition = RESOURCE_STATE_TRANSITION_MODE_TRANSITION;
// Stencil has to be part of the format, since draws and clears use it as well as depth.
constexpr TEXTURE_FORMAT kDepthFormat = TEX_FORMAT_D32_FLOAT_S8X24_UINT;
constexpr uint32_t kHeight = 1024;  // of all targets: the GPU is not told where a surface ends

// Formats 0 to 2 take eight bits a channel and 14 and 15 full floats. The rest, 3 for example, get
// half floats, which also hold values above 1.
TEXTURE_FORMAT ColourFormat(uint32_t surface_format) {
  constexpr uint32_t kFirstWhole = 0, kLastWhole = 2, kOneFloat = 14, kTwoFloats = 15;
  if (surface_format >= kFirstWhole && surface_format <= kLastWhole) return TEX_FORMAT_RGBA8_UNORM;
  return surface_format == kOneFloat || surface_format == kTwoFloats ? TEX_FORMAT_RGBA32_FLOAT
                                                                     : TEX_FORMAT_RGBA16_FLOAT;
}

// Depth goes into one full float channel, because half floats would round it too coarsely.
TEXTURE_FORMAT TexelFormat(uint32_t texture_format) {
  constexpr uint32_t kBytes = 6, kDepth = 22, kFloatDepth = 23, kOneFloat = 36;
  if (texture_format == kBytes) return TEX_FORMAT_RGBA8_UNORM;
  const bool wide = texture_format == kDepth || texture_format == kFloatDepth || texture_format == kOneFloat;
  return wide ? TEX_FORMAT_R32_FLOAT : TEX_FORMAT_RGBA16_FLOAT;
}

// Two triangles over an area of a picture of that size.
std::array<PaintVertex, 6> Rectangle(const Area& area, float width, float height, const std::array<float, 4>& colour,
                                     float depth, const std::array<float, 4>& texture = {}) {
  const auto [left, top, right, bottom] = texture;
  // Pixels count down from the top left, clip space counts up from the middle: in a picture of
  // 1280 by 1024, pixel (320, 256) becomes (-0.5, 0.5).
  const auto corner = [&](int32_t x, int32_t y, float u, float v) {
    return PaintVertex{
        2 * static_cast<float>(x) / width - 1, 1 - 2 * static_cast<float>(y) / height, depth, 1, u, v, colour};
  };
  const PaintVertex a = corner(area.left, area.top, left, top), b = corner(area.right, area.top, right, top),
                    c = corner(area.right, area.bottom, right, bottom),
                    d = corner(area.left, area.bottom, left, bottom);
  return {a, b, c, a, c, d};
}

}  // namespace

void PicturePainter::Execute(const Picture& picture) {
  for (const PaintOperation& operation : picture.operations) {
    if (operation.kind == PaintOperation::kDraw) {
      Draw(operation);
    } else if (operation.kind == PaintOperation::kResolve) {
      Resolve(operation);
    } else {
      Clear(operation);
    }
  }
  // The map holds the pixels weakly. The picture being executed still owns its own, so their
  // textures can go in a later call at the earliest.
  std::erase_if(decoded_, [](const auto& entry) { return entry.second.pixels.expired(); });
}

// Makes the target at its first use and keeps it. The pointer stays valid while other targets are
// added, since a std::map doesn't move its entries. Null means no target, a pitch of zero or a
// failed creation.
PicturePainter::Target* PicturePainter::TargetFor(const PaintSurface& surface, bool depth) {
  if (surface.place == kNoTarget || surface.pitch == 0) return nullptr;
  Target& target = (depth ? depth_targets_ : colour_targets_)[surface];
  if (target.texture) return &target;
  TextureDesc desc;
  desc.Name = depth ? "Simple picture's depth" : "Simple picture's colours";
  desc.Width = surface.pitch;
  desc.Height = kHeight;
  desc.Format = depth ? kDepthFormat : ColourFormat(surface.format);
  desc.BindFlags = (depth ? BIND_DEPTH_STENCIL : BIND_RENDER_TARGET) | BIND_SHADER_RESOURCE;
  target.texture = painter_.device()->CreateTexture(desc);
  // After a failure the entry stays without a texture, so the next call tries again.
  return target.texture ? &target : nullptr;
}

// Binds the targets and returns a state whose formats are those just bound. An absent target
// counts as TEX_FORMAT_UNKNOWN.
Painter::State PicturePainter::SetTargets(const PaintOperation& operation) {
  Target* const colour = TargetFor(operation.colour_target, false);
  Target* const depth = TargetFor(operation.depth_target, true);
  ITextureView* colour_view = colour ? colour->texture->GetDefaultView(TEXTURE_VIEW_RENDER_TARGET) : nullptr;
  painter_.context()->SetRenderTargets(colour ? 1 : 0, &colour_view,
                                       depth ? depth->texture->GetDefaultView(TEXTURE_VIEW_DEPTH_STENCIL) : nullptr,
                                       kTransition);
  for (Target* const target : {colour, depth}) {
    // Binding counts as writing, whatever the state lets through. Depth gets the later stamp of
    // the two, which does no harm: Resolve compares stamps within one map only.
    if (target) target->last_write = ++writes_;
  }
  return {colour ? colour->texture->GetDesc().Format : TEX_FORMAT_UNKNOWN, depth ? kDepthFormat : TEX_FORMAT_UNKNOWN,
          operation.state};
}

void PicturePainter::Draw(const PaintOperation& operation) {
  ITextureView* const texture = TextureOf(operation);
  const Painter::State state = SetTargets(operation);
  const auto& v = operation.viewport;
  const Viewport viewport{v[0], v[1], v[2], v[3], v[4], v[5]};
  const Rect scissor{operation.area.left, operation.area.top, operation.area.right, operation.area.bottom};
  // These follow SetTargets because Diligent resets the viewport when render targets are bound.
  painter_.context()->SetViewports(1, &viewport);
  painter_.context()->SetScissorRects(1, &scissor);
  painter_.context()->SetStencilRef(operation.stencil_reference);
  painter_.context()->SetBlendFactors(operation.blend_factors.data());
  painter_.Draw(state, operation.vertices, {texture, operation.linear, operation.wraps}, operation.test);
}

// A part is painted over.
void PicturePainter::Clear(const PaintOperation& operation) {
  const bool depth = operation.kind == PaintOperation::kClearDepth;
  // The other target is emptied in a copy, so that it is neither bound, painted nor stamped as
  // newer.
  PaintOperation targets = operation;
  (depth ? targets.colour_target : targets.depth_target) = {};
  // Depth is written only while the depth test is on, so the test is enabled with a function that
  // lets everything pass. The stencil likewise passes and is replaced by the reference.
  constexpr uint32_t kAlways = 7u << 4, kWriteDepth = 6, kReplaceStencil = 1 | 7u << 8 | 2u << 14;
  targets.state = {.depth_stencil = depth ? kAlways | kWriteDepth | kReplaceStencil : 0, .stencil_masks = 0xFFFF};
  const Painter::State state = SetTargets(targets);
  Target* const target = TargetFor(depth ? operation.depth_target : operation.colour_target, depth);
  if (!target) return;
  const TextureDesc& desc = target->texture->GetDesc();
  painter_.context()->SetViewports(0, nullptr);
  // Rectangle places the area by the size of the whole target, so the scissor must not cut it by
  // what an earlier draw left behind.
  const Rect all{0, 0, static_cast<int32_t>(desc.Width), static_cast<int32_t>(desc.Height)};
  painter_.context()->SetScissorRects(1, &all);
  painter_.context()->SetStencilRef(operation.stencil_reference);
  painter_.Draw(state,
                Rectangle(operation.area, static_cast<float>(desc.Width), static_cast<float>(desc.Height),
                          operation.colour, operation.depth),
                {painter_.white()});
}

// Reuses the texture while size and format stay the same, so that resolves of single parts add up
// in it. Any change replaces it and loses the earlier contents. The map owns the result, which is
// null if creation failed.
ITexture* PicturePainter::Destination(const PaintOperation& operation) {
  RefPtr<ITexture>& texture = resolved_[operation.destination];
  const TEXTURE_FORMAT format = TexelFormat(operation.destination_format);
  if (texture && texture->GetDesc().Width == operation.width && texture->GetDesc().Height == operation.height &&
      texture->GetDesc().Format == format)
    return texture;
  TextureDesc desc;
  desc.Name = "Simple picture, resolved";
  desc.Width = operation.width;
  desc.Height = operation.height;
  desc.Format = format;
  desc.BindFlags = BIND_RENDER_TARGET | BIND_SHADER_RESOURCE;
  texture = painter_.device()->CreateTexture(desc);
  return texture;
}

// Paints a part of the source as a rectangle into the destination. Pixels outside the area keep
// what earlier resolves put there.
void PicturePainter::Resolve(const PaintOperation& operation) {
  const bool depth = operation.colour_target.place == kNoTarget;
  const PaintSurface& surface = depth ? operation.depth_target : operation.colour_target;
  Target* source = TargetFor(surface, depth);
  // A surface with several samples to a pixel may be a view of what was drawn at the same place with one.
  float across = 1, down = 1;
  for (auto& [other, target] : depth ? depth_targets_ : colour_targets_) {
    // With samples of 2 and a pitch of 640, a target of pitch 1280 without samples matches: each
    // pixel covers two of its texels across and two down. With samples of 1 the pitch is the same
    // and only the rows double.
    const uint32_t factor = surface.samples == 2 ? 2 : 1;
    const bool same = surface.samples > 0 && other.samples == 0 && other.place == surface.place &&
                      other.format == surface.format && other.pitch == surface.pitch * factor;
    // Only a view written later than the current source replaces it. A source made just now has
    // stamp 0 and loses to any view that was written.
    if (!same || !source || target.last_write <= source->last_write) continue;
    source = &target;
    across = static_cast<float>(factor), down = 2;
  }
  ITexture* const texture = Destination(operation);
  if (!source || !texture) return;

  const TextureDesc& from = source->texture->GetDesc();
  // The size in the resolved surface's pixels: a target of 1280 by 1024 seen with two samples
  // across counts as 640 by 512, so source_x = 320 gives 0.5, which is texel 640.
  const float width = static_cast<float>(from.Width) / across, height = static_cast<float>(from.Height) / down;
  const auto& area = operation.area;
  const std::array<float, 4> part = {static_cast<float>(operation.source_x) / width,
                                     static_cast<float>(operation.source_y) / height,
                                     static_cast<float>(operation.source_x + area.right - area.left) / width,
                                     static_cast<float>(operation.source_y + area.bottom - area.top) / height};
  ITextureView* target = texture->GetDefaultView(TEXTURE_VIEW_RENDER_TARGET);
  painter_.context()->SetRenderTargets(1, &target, nullptr, kTransition);
  painter_.context()->SetViewports(0, nullptr);
  const Rect all{0, 0, static_cast<int32_t>(operation.width), static_cast<int32_t>(operation.height)};
  painter_.context()->SetScissorRects(1, &all);
  // The factor travels as the colour of the vertices.
  const std::array<float, 4> factors = {operation.factor, operation.factor, operation.factor, operation.factor};
  painter_.Draw(
      {texture->GetDesc().Format},
      Rectangle(area, static_cast<float>(operation.width), static_cast<float>(operation.height), factors, 0, part),
      {source->texture->GetDefaultView(TEXTURE_VIEW_SHADER_RESOURCE), down != 1});
}

ITextureView* PicturePainter::ResolvedTexture(uint32_t address) {
  const auto found = resolved_.find(address);
  // An entry can exist without a texture when its creation failed.
  return found != resolved_.end() && found->second ? found->second->GetDefaultView(TEXTURE_VIEW_SHADER_RESOURCE)
                                                   : nullptr;
}

ITextureView* PicturePainter::TextureOf(const PaintOperation& operation) {
  if (operation.resolved_texture) {
    // A resolved texture goes before decoded pixels, and white stands in where there is none.
    ITextureView* const view = ResolvedTexture(operation.resolved_texture);
    return view ? view : painter_.white();
  }
  if (!operation.texture) return painter_.white();
  Decoded& decoded = decoded_[operation.texture.get()];
  // The key is a bare address, which new pixels may get once the old ones are freed. Comparing the
  // owner tells them apart, and a new entry, whose pointer is empty, is filled here too.
  if (decoded.pixels.lock() != operation.texture) {
    const TexturePixels& pixels = *operation.texture;
    decoded = {operation.texture,
               painter_.MakeTexture("Guest texture", pixels.width, pixels.height, pixels.rgba.data())};
  }
  // A failed upload isn't repeated for the same pixels; they stay white.
  return decoded.texture ? decoded.texture->GetDefaultView(TEXTURE_VIEW_SHADER_RESOURCE) : painter_.white();
}

}  // namespace rexgpu
