/*
 * Learns a view's depth range, scale and, if wanted, camera from its open draws, then shifts the
 * viewports of jittered draws, including later ones that use depth, until Begin clears it all for
 * the next view.
 */
#include "velt_renderer/motion/view_placement.h"

namespace velt_renderer {

bool ViewPlacement::Place(const ViewDraw& draw, bool uses_depth, Scale scale, const VertexConstants& constants,
                          Diligent::Viewport& viewport) {
  const Range range = {viewport.MinDepth, viewport.MaxDepth};
  float factor = 1;
  if (draw.phase == ViewDraw::Phase::kOpen) {
    if (!range_) {
      range_ = range;
      scale_ = scale;
    }
    const std::optional<ProjectionPlace> place =
        draw.wants_camera && uses_depth && !camera_ ? constants.FindProjection() : std::nullopt;
    if (place) {
      const Matrix4 projection = VertexConstants::ReadMatrix(constants.values.data(), *place);
      if (const std::optional<ViewCamera> camera = ViewFromProjection(projection)) camera_ = Camera{*camera, range};
    }
  } else {
    // The HUD and the game's effects stay where they are.
    if (!draw.is_jittered || !uses_depth || !range_ || !constants.FindProjection()) return false;
    // The jitter is in texels of the view: 0.5 in a view of scale 2 becomes 0.25 in a target of
    // scale 1.
    factor = scale.x / scale_.x;
  }
  if (!draw.is_jittered) return false;
  viewport.TopLeftX += draw.jitter_x * factor;
  viewport.TopLeftY += draw.jitter_y * factor;
  return true;
}

}  // namespace velt_renderer
