#include "picture_painter.h"

#include <algorithm>

using namespace Diligent;

namespace rexgpu {
namespace {
constexpr TEXTURE_FORMAT kColourFormat = TEX_FORMAT_RGBA8_UNORM, kDepthFormat = TEX_FORMAT_D32_FLOAT;
constexpr auto kTransition = RESOURCE_STATE_TRANSITION_MODE_TRANSITION;
}  // namespace

void PicturePainter::Execute(const Picture& picture) {
  for (const PaintOperation& operation : picture.operations) {
    if (operation.width == 0 || operation.height == 0) continue;
    switch (operation.kind) {
      case PaintOperation::kDraw:
        Draw(operation);
        break;
      case PaintOperation::kResolve:
        Resolve(operation);
        break;
      case PaintOperation::kClearColour:
        SetTargets(operation);
        if (ITexture* target = TargetFor(colour_targets_, operation.colour_target, operation, false)) {
          painter_.context()->ClearRenderTarget(target->GetDefaultView(TEXTURE_VIEW_RENDER_TARGET),
                                                operation.colour.data(), kTransition);
        }
        break;
      case PaintOperation::kClearDepth:
        SetTargets(operation);
        if (ITexture* target = TargetFor(depth_targets_, operation.depth_target, operation, true)) {
          painter_.context()->ClearDepthStencil(target->GetDefaultView(TEXTURE_VIEW_DEPTH_STENCIL), CLEAR_DEPTH_FLAG,
                                                operation.depth, 0, kTransition);
        }
        break;
    }
  }
  std::erase_if(decoded_, [](const auto& entry) { return entry.second.pixels.expired(); });
}

ITexture* PicturePainter::TargetFor(std::map<uint32_t, Target>& targets, uint32_t place,
                                    const PaintOperation& operation, bool depth) {
  if (place == kNoTarget) return nullptr;
  RefPtr<ITexture>& texture = targets[place].texture;
  if (texture && texture->GetDesc().Width == operation.width && texture->GetDesc().Height == operation.height)
    return texture;
  TextureDesc desc;
  desc.Name = depth ? "Simple picture's depth" : "Simple picture's colours";
  desc.Width = operation.width;
  desc.Height = operation.height;
  desc.Format = depth ? kDepthFormat : kColourFormat;
  desc.BindFlags = depth ? BIND_DEPTH_STENCIL : BIND_RENDER_TARGET | BIND_SHADER_RESOURCE;
  texture = painter_.device()->CreateTexture(desc);
  return texture;
}

void PicturePainter::SetTargets(const PaintOperation& operation) {
  ITexture* const colour = TargetFor(colour_targets_, operation.colour_target, operation, false);
  ITexture* const depth = TargetFor(depth_targets_, operation.depth_target, operation, true);
  ITextureView* colour_view = colour ? colour->GetDefaultView(TEXTURE_VIEW_RENDER_TARGET) : nullptr;
  painter_.context()->SetRenderTargets(
      colour ? 1 : 0, &colour_view, depth ? depth->GetDefaultView(TEXTURE_VIEW_DEPTH_STENCIL) : nullptr, kTransition);
}

void PicturePainter::Draw(const PaintOperation& operation) {
  ITextureView* const texture = TextureOf(operation);
  SetTargets(operation);
  const auto& v = operation.viewport;
  const Viewport viewport{v[0], v[1], v[2], v[3], v[4], v[5]};
  const Rect scissor{operation.area.left, operation.area.top,
                     std::min(operation.area.right, static_cast<int32_t>(operation.width)),
                     std::min(operation.area.bottom, static_cast<int32_t>(operation.height))};
  painter_.context()->SetViewports(1, &viewport);
  painter_.context()->SetScissorRects(1, &scissor);
  const TEXTURE_FORMAT colour = operation.colour_target == kNoTarget ? TEX_FORMAT_UNKNOWN : kColourFormat;
  painter_.Draw({colour, kDepthFormat, operation.blend, operation.depth_test, operation.depth_write},
                operation.vertices, texture, operation.linear, operation.wraps);
}

void PicturePainter::Resolve(const PaintOperation& operation) {
  ITexture* const source = TargetFor(colour_targets_, operation.colour_target, operation, false);
  ITexture* const target = TargetFor(resolved_, operation.destination, operation, false);
  if (!source || !target) return;
  painter_.context()->SetRenderTargets(0, nullptr, nullptr, RESOURCE_STATE_TRANSITION_MODE_NONE);
  painter_.context()->CopyTexture(source, 0, 0, target, 0, 0, kTransition);
}

ITextureView* PicturePainter::ResolvedTexture(uint32_t address) {
  const auto found = resolved_.find(address);
  return found != resolved_.end() && found->second.texture
             ? found->second.texture->GetDefaultView(TEXTURE_VIEW_SHADER_RESOURCE)
             : nullptr;
}

ITextureView* PicturePainter::TextureOf(const PaintOperation& operation) {
  if (operation.resolved_texture) {
    ITextureView* const view = ResolvedTexture(operation.resolved_texture);
    return view ? view : painter_.white();
  }
  if (!operation.texture) return painter_.white();
  Decoded& decoded = decoded_[operation.texture.get()];
  if (decoded.pixels.lock() != operation.texture) {
    const TexturePixels& pixels = *operation.texture;
    decoded = {operation.texture,
               painter_.MakeTexture("Guest texture", pixels.width, pixels.height, pixels.rgba.data())};
  }
  return decoded.texture ? decoded.texture->GetDefaultView(TEXTURE_VIEW_SHADER_RESOURCE) : painter_.white();
}

}  // namespace rexgpu
