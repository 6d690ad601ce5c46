// What the renderer decides once, before the game's main thread starts. Every thread may read it from then on.
#pragma once

#include <cstdint>
#include <filesystem>

#include "rex/system/graphics_system.h"
#include "rex/ui/window.h"
#include "velt_renderer/device/render_targets.h"
#include "velt_renderer/velt_renderer.h"

namespace velt_renderer::renderer {

struct StartupState {
  const Profile* profile = nullptr;
  std::filesystem::path cache_folder;
  rex::ui::Window* window = nullptr;
  rex::system::IGraphicsSystem* graphics_system = nullptr;

  Scale render_scale;
  double camera_widening = 1.0;       // the render scale's x by its y
  bool render_scale_below_1 = false;  // on either axis
  bool shadow_scale_on = false;       // shadow maps are drawn above the render scale
  Scale shadow_scale;
  bool float_alpha_kept = false;           // resolves of 2_10_10_10_FLOAT targets keep the host's alpha
  bool unscaled_screen_fractions = false;  // reduced copies of the screen are drawn at scale 1

  bool queries_measured = false;
  bool queries_per_use = false;
  bool query_submit = false;  // each query's end submits what is recorded

  bool upscaler_on = false;
  bool object_motion = false;
  bool camera_vote = false;
  bool auto_views = false;    // the main 3D view is found from the draws
  bool reduced_view = false;  // and drawn at a scale of its own
  Scale reduced_view_scale;
  bool jitter_after_upscale_point = false;
  bool pause_view = false;  // the main 3D view may span two frames
  bool scene_scaling = false;
  bool ambient_occlusion_on = false;
  float mip_bias = 0;
  bool frame_generation_on = false;

  bool present_with_swaps = false;  // frames are shown when the command processor executes their swaps
  uint64_t swap_counts[2] = {};     // issued and executed, as the command processor gave them at start
};

}  // namespace velt_renderer::renderer
