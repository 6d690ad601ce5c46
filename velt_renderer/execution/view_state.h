// The main 3D view, from its first draw to the copy that takes it out of EDRAM. Of the renderer's thread.
#pragma once

#include <array>

#include "velt_renderer/capture/guest_surface.h"
#include "velt_renderer/device/render_targets.h"

namespace velt_renderer::renderer {

struct ViewState {
  bool scene_targets_held = false;  // the view's targets are known
  HostTarget* scene_color = nullptr;
  HostTarget* scene_depth = nullptr;
  GuestSurface scene_color_surface;
  GuestSurface scene_depth_surface;
  bool depth_written = false;           // the view has drawn something solid
  bool open = false;                    // surfaces of the output's size get targets of the view's own scale
  std::array<float, 16> hook_matrix{};  // the projection that the game's view hook told
  bool widened_by_game = false;         // it has widened this view's camera itself

  // In this frame.
  bool after_upscale_point = false;
  bool upscale_point_passed = false;
  bool antialiased_by_scene_scaling = false;
  bool antialiased = false;  // the finished scene

  // A view that the game spreads over two frames.
  bool paused_pair = false;  // this frame is the second one
  bool paused_pending = false;
  bool paused_depth_written = false;
  bool paused_reduced = false;
  GuestSurface paused_depth_surface;
  bool paused_this_frame = false;
  uint32_t pause_run = 0;  // frames in a row that paused
};

}  // namespace velt_renderer::renderer
