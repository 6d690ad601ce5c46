// How large the game is drawn for the window that it is shown in.
#pragma once

#include <cstdint>

#include "velt_renderer/device/render_targets.h"

namespace velt_renderer::renderer {

struct RenderScaleRequest {
  uint32_t guest_width = 0, guest_height = 0;    // the game's picture
  uint32_t output_width = 0, output_height = 0;  // the window's
  double aspect = 0;                             // of the picture; 0: the window's
  double resolution_scale = 0;                   // 0: as large as the window
  bool may_widen = false;                        // the game's cameras can be widened to fill the window
  uint32_t largest_texture = 0;                  // 0: not known
};

struct RenderScale {
  Scale scale;
  double camera_widening = 1.0;
  bool widened = false;
};
RenderScale ChooseRenderScale(const RenderScaleRequest& request);

}  // namespace velt_renderer::renderer
