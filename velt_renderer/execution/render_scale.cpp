/*
 * Chooses the scale of each axis from the game's picture, the window, the wanted aspect and the
 * largest texture.
 */
#include "velt_renderer/execution/render_scale.h"

#include <algorithm>
#include <cmath>

namespace velt_renderer::renderer {

RenderScale ChooseRenderScale(const RenderScaleRequest& request) {
  constexpr double kSameAspect = 0.01;
  constexpr double kSmallestAskedFor = 0.25;
  const double width = std::max(1u, request.guest_width), height = std::max(1u, request.guest_height);
  const double output_width = request.output_width, output_height = request.output_height;
  const double guest_aspect = width / height;
  double aspect = output_height > 0 ? output_width / output_height : guest_aspect;
  if (request.aspect > 0) aspect = request.aspect;

  RenderScale result;
  result.widened = request.may_widen && std::abs(aspect / guest_aspect - 1) > kSameAspect;
  const double widening = result.widened ? aspect / guest_aspect : 1.0;
  // A 1280x720 picture in a 3440x1440 window that may widen: widening is 1.34375, both quotients
  // are 2, and the scale becomes 2.6875 by 2.
  const double fit = std::min(output_width / (widening * width), output_height / height);
  const double cap =
      request.largest_texture > 0 ? request.largest_texture / std::max(height, std::max(1.0, widening) * width) : 1.0;
  const double upper = std::max(1.0, cap);
  const double base = request.resolution_scale > 0 ? kSmallestAskedFor : 1.0;
  // A widening below 1 shrinks the x axis, so the lower bound rises: at 0.75 and base 1 it is
  // 1.333, which keeps x at 1. The upper bound still wins.
  const double lower = std::min(upper, base / std::min(1.0, widening));
  const double scale = std::clamp(request.resolution_scale > 0 ? request.resolution_scale : fit, lower, upper);
  result.scale = {float(widening * scale), float(scale)};
  result.camera_widening = double(result.scale.x) / double(result.scale.y);
  return result;
}

}  // namespace velt_renderer::renderer
