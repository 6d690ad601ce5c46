// The host's target for a surface of the game, as the view, shadow maps and scales have it now; and what writes a
// target without drawing.
#pragma once

#include "velt_renderer/execution/renderer_objects.h"

namespace velt_renderer::renderer {

enum class TargetUse : uint32_t {
  kLookUp = 0,     // for a resolve or a clear
  kDepthOnly = 1,  // of a draw without colour targets: its depth surface may become a shadow map
  kWithColor = 2,
};

// In guest pixels.
// Whether surfaces of the output's size have targets of the main 3D view's own scale now.
bool InReducedView(const RendererObjects& renderer);
GuestSurface GrowToTiledPass(const TiledPass& pass, GuestSurface surface);
HostTarget* TargetFor(RendererObjects& renderer, const GuestSurface& surface, TargetUse use);  // null: there is none
// A shadow map's surface that is also drawn into with a colour target has a second copy, at the other scale. What was
// written last holds. Null: there is no other copy.
HostTarget* FindOtherDepthCopy(RendererObjects& renderer, const GuestSurface& surface, const HostTarget& copy);

// A depth target takes the words that the game wrote as colours at the same place in EDRAM.
void CarryColorIntoDepth(RendererObjects& renderer, const GuestSurface& depth_surface, HostTarget& depth);

void ClearTargetColor(RendererObjects& renderer, HostTarget& target, const GuestRect& rect,
                      const std::array<float, 4>& color);
struct DepthStencilClear {
  bool clear_depth = false;
  float depth = 0;
  bool clear_stencil = false;
  uint8_t stencil = 0;
};
void ClearTargetDepthStencil(RendererObjects& renderer, HostTarget& target, const GuestRect& rect,
                             const DepthStencilClear& clear);

// Clears a target as the other one was last.
void CopyClear(RendererObjects& renderer, const HostTarget& from, HostTarget& to);

// A blit in the order of the recorded work.
void RecordBlit(RendererObjects& renderer, Diligent::ITextureView* source, BlitKind kind, const BlitRect& from,
                Diligent::ITextureView* target, const BlitRect& to, const BlitOptions& options = {});

BlitRect ScaleRect(const GuestRect& rect, Scale scale);  // to host pixels, edge by edge

}  // namespace velt_renderer::renderer
