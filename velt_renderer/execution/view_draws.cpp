/*
 * Follows the main 3D view from draw to draw and tells each draw what the view wants of it.
 * LookForView runs before a draw's targets are chosen and may open the view; FollowView runs once
 * they are known, remembers the scene's color and depth while the view is open, and fills in the
 * draw's description. Both work on the ViewState in RendererObjects, which the code for the view's
 * end also changes. With auto_views the draws open the view, otherwise the game's hooks do so
 * through ExecuteViewEvent.
 */
#include "velt_renderer/execution/view_draws.h"

#include <algorithm>

#include "graphics/registers/primitive_registers.h"
#include "rex/logging.h"
#include "velt_renderer/draws/fixed_state.h"
#include "velt_renderer/execution/host_targets.h"
#include "velt_renderer/execution/view_end.h"
#include "velt_renderer/execution/view_occlusion.h"

namespace velt_renderer::renderer {
namespace {

using namespace rex::graphics;

bool HasViewFeature(const StartupState& startup) {
  return startup.upscaler_on || startup.scene_scaling || startup.ambient_occlusion_on || startup.mip_bias != 0;
}

void RememberTargets(RendererObjects& renderer, const Command& command, const GuestDraw& draw) {
  ViewState& view = renderer.view;
  HostTarget *const color = draw.targets[0], *const depth = draw.targets[GuestDraw::kDepth];
  // Only a color target of the output's size is taken for the scene. A draw into another size
  // leaves the remembered targets alone, and one without depth leaves the remembered depth.
  if (!color || !renderer.startup.profile->HasOutputSize(color->guest_width, color->guest_height)) return;
  view.scene_color = color;
  view.scene_color_surface = GrowToTiledPass(renderer.tiled_pass, command.surfaces[0]);
  if (!depth) return;
  view.scene_depth = depth;
  view.scene_depth_surface = GrowToTiledPass(renderer.tiled_pass, command.surfaces[Command::kDepthStencil]);
}

// The second frame of a pair draws in 3D without touching the view's depth: no part of the view.
void NoteEarlyDraw(RendererObjects& renderer) {
  constexpr int kMostLogged = 3;
  static int logged = 0;
  ++renderer.view.counts.early_draws;
  if (logged == kMostLogged) return;
  ++logged;
  const auto initiator = renderer.registers.Get<DrawInitiator>();
  const DepthControl depth_control = draw_util::NormalizedDepthControl(renderer.registers);
  rex::log::Info(
      "[velt_renderer] a second frame's 3D draw into the scene before its view (D159, not jittered): primitive {:#x}, "
      "{} vertices, depth test {}, depth write {}",
      uint32_t{initiator.primitive_type()}, initiator.count(), depth_control.tests_depth(),
      depth_control.tests_and_writes_depth());
}

}  // namespace

void LookForView(RendererObjects& renderer, DrawPath& path, const Command& command) {
  const StartupState& startup = renderer.startup;
  ViewState& view = renderer.view;
  if (!startup.auto_views || view.stage != ViewStage::kAwaited) return;
  // The first surface with an address stands for the whole draw. The depth surface is among them,
  // so a draw with depth alone can start the view too.
  const auto first =
      std::ranges::find_if(command.surfaces, [](const GuestSurface& surface) { return surface.address != 0; });
  if (first == command.surfaces.end()) return;
  // Grown before its size is tested, so that the test sees the whole tiled pass and not just one
  // tile.
  const GuestSurface surface = GrowToTiledPass(renderer.tiled_pass, *first);
  if (!startup.profile->HasOutputSize(surface.width, surface.height)) return;

  const ViewSign sign = path.LookForView(command.vertex_program);
  if (sign == ViewSign::kNone) return;
  // The second frame of a pair may find the view's solid parts drawn.
  const bool starts = sign == ViewSign::kWritesDepth || (sign == ViewSign::kTestsDepth && view.paused_pair);
  if (!starts) {
    if (view.paused_pair) NoteEarlyDraw(renderer);
    return;
  }
  path.BeginView();
  if (view.paused_pair)
    ++(sign == ViewSign::kWritesDepth ? view.counts.started_by_writing : view.counts.started_by_testing);
  // True only in the second frame of a pair whose first frame already wrote the view's depth.
  view.Open(view.paused_pair && view.paused_depth_written);
}

void FollowView(RendererObjects& renderer, const Command& command, GuestDraw& draw) {
  const StartupState& startup = renderer.startup;
  ViewState& view = renderer.view;
  // These are set before the early return, so a draw outside the view carries nothing over from an
  // earlier one.
  draw.camera_is_widened = view.widened_by_game;
  draw.mip_bias = 0;
  draw.view = {};
  if (!HasViewFeature(startup)) return;
  using Phase = ViewDraw::Phase;
  ViewDraw& described = draw.view;
  if (view.IsOpen()) {
    RememberTargets(renderer, command, draw);
    described.phase = Phase::kOpen;
    // A view found from the draws is jittered only if EndFrameOfView expected it; one opened by
    // the game's hooks needs no forecast.
    described.is_jittered = startup.upscaler_on && (view.is_expected || !startup.auto_views);
    view.is_jittered |= described.is_jittered;
    described.wants_camera = startup.ambient_occlusion_on && startup.auto_views;
    described.wants_motion = startup.object_motion;
    described.wants_vote = startup.camera_vote;
    draw.mip_bias = startup.mip_bias;
  } else if (view.stage == ViewStage::kOver && startup.jitter_after_upscale_point && view.is_jittered &&
             command.surfaces[Command::kDepthStencil].address == view.scene_depth_surface.address) {
    // A later draw over the scene's depth surface keeps the view's jitter, so that it lines up
    // with depth that was drawn jittered.
    described.phase = Phase::kOver;
    described.is_jittered = true;
  }
  if (described.is_jittered) std::tie(described.jitter_x, described.jitter_y) = renderer.upscaler.jitter();
  if (!view.IsOpen()) return;

  const HostTarget* const depth = draw.targets[GuestDraw::kDepth];
  KeepSurfaces(renderer, draw);
  // Counts only writes into the scene's own depth target. PauseView hands the result on to the
  // second frame of a pair.
  view.depth_written |= depth && depth == view.scene_depth && WritesDepth(renderer.registers);
}

void ExecuteViewEvent(RendererObjects& renderer, const Command& event) {
  const StartupState& startup = renderer.startup;
  ViewState& view = renderer.view;
  switch (event.kind) {
    case CommandKind::kViewMatrix:
      // Kept also with auto_views, where the hook opens nothing: the upscaler still gets this
      // matrix as its projection.
      if (event.has_matrix) view.hook_matrix = MatrixFromRowVectors(event.matrix);
      if (startup.auto_views) return;
      if (!event.has_matrix) {
        // A hook without a matrix withdraws an open view, which then waits again without having
        // been enlarged.
        if (view.IsOpen()) view.stage = ViewStage::kAwaited;
        return;
      }
      view.Open();
      if (DrawPath* path = renderer.draws.path()) path->BeginView();
      return;
    case CommandKind::kEndViewGeometry:
      if (!startup.auto_views) UpscaleScene(renderer);
      return;
    default:
      // Every kind not named above ends here and is read as word of whether the game widened its
      // camera.
      view.widened_by_game = startup.camera_widening != 1 && event.camera_is_widened;
  }
}

}  // namespace velt_renderer::renderer
