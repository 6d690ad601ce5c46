// Where the main 3D view lies, as its draws tell it: its camera, and its depths in the viewport. Moves its draws by the
// view's jitter.
#pragma once

#include <optional>

#include "graphics_kit/device_context.h"
#include "velt_renderer/device/render_targets.h"
#include "velt_renderer/motion/vertex_constants.h"
#include "velt_renderer/motion/view_camera.h"
#include "velt_renderer/motion/view_draw.h"

namespace velt_renderer {

class ViewPlacement {
 public:
  struct Range {  // of a draw's viewport, for depths from 0 to 1
    float depth_min = 0, depth_max = 1;
  };
  struct Camera {
    ViewCamera camera;
    Range range;
  };

  void Begin(const Matrix4& projection) { *this = {}, projection_ = projection; }

  // Moves the draw's viewport. Gives whether it did.
  bool Place(const ViewDraw& draw, bool uses_depth, Scale scale, const VertexConstants& constants,
             Diligent::Viewport& viewport);

  // Of the draw that began the view, with that draw's own place in the world.
  const Matrix4& projection() const { return projection_; }
  Range range() const { return range_.value_or(Range()); }
  const std::optional<Camera>& camera() const { return camera_; }  // when a draw wanted it and had one

 private:
  Matrix4 projection_{};
  std::optional<Range> range_;  // of the view's first draw
  Scale scale_;
  std::optional<Camera> camera_;
};

}  // namespace velt_renderer
