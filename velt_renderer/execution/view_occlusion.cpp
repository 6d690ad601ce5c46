/*
 * Darkens the main 3D view by ambient occlusion at its end, from the view's color, depth and
 * camera. While the view is drawn, KeepSurfaces queues copies of color and depth ahead of
 * translucent draws; ApplyAmbientOcclusion then asks for targets by the same size and tells the
 * pass whether such copies were made. Both go through the record queue, and share the copy count
 * and flag in ViewState.
 */
#include "velt_renderer/execution/view_occlusion.h"

#include <cmath>
#include <utility>

#include "rex/logging.h"
#include "velt_renderer/draws/fixed_state.h"

namespace velt_renderer::renderer {
namespace {

using namespace Diligent;

constexpr uint32_t kMostCopies = 32;  // in a view
constexpr double kDegrees = 57.29578;

// Callers read scene_color's size without a further null check, so this must have passed first.
// Multisampled targets, or color and depth of different sizes, count as no surfaces.
bool HasSurfaces(const ViewState& view) {
  const HostTarget *const color = view.scene_color, *const depth = view.scene_depth;
  return color && depth && color->target_view && color->shader_view && depth->shader_view && color->samples == 1 &&
         depth->samples == 1 && color->host_width == depth->host_width && color->host_height == depth->host_height;
}

// Without the game's hooks the camera is that of the view's draws. A view whose draws give none is taken to be seen as
// the last one.
std::optional<ViewPlacement::Camera> FindCamera(RendererObjects& renderer) {
  ViewState& view = renderer.view;
  if (!renderer.startup.auto_views) {
    // With hooks there is no falling back to an earlier camera: without a matrix, or with one that
    // gives no camera, the view goes without occlusion.
    const auto camera = view.hook_matrix ? ViewFromProjection(*view.hook_matrix) : std::nullopt;
    if (!camera) return std::nullopt;
    const DrawPath* const path = renderer.draws.path();
    return ViewPlacement::Camera{*camera, path ? path->view().range() : ViewPlacement::Range()};
  }
  if (const DrawPath* path = renderer.draws.path(); path && path->view().camera()) {
    view.last_camera = path->view().camera();
  } else if (view.last_camera) {
    ++view.counts.with_last_camera;
  }
  // Still empty until some view's draws have given a camera; ViewState::Open leaves it alone, so
  // it carries over between frames.
  return view.last_camera;
}

// Logs once per run, for the first view that has a camera. The camera holds tangents of half
// angles, so a tangent of 1 is logged as 90.0 degrees.
void LogCamera(const RendererObjects& renderer, const ViewPlacement::Camera& seen) {
  static bool logged = false;
  if (std::exchange(logged, true)) return;
  const ViewCamera& camera = seen.camera;
  rex::log::Info(
      "[velt_renderer] ambient occlusion: the camera from {}: near {:.3f}, far {:.1f}, fields of view {:.1f} x {:.1f} "
      "degrees{}, depth range {:.2f}-{:.2f}; at {}x{} (D178)",
      renderer.startup.auto_views ? "the view's draws" : "the view hook's matrix", camera.near_plane, camera.far_plane,
      2 * std::atan(camera.tan_half_fov_x) * kDegrees, 2 * std::atan(camera.tan_half_fov_y) * kDegrees,
      camera.reversed ? ", reversed depth" : "", seen.range.depth_min, seen.range.depth_max,
      renderer.view.scene_color->host_width, renderer.view.scene_color->host_height);
}

}  // namespace

void KeepSurfaces(RendererObjects& renderer, const GuestDraw& draw) {
  ViewState& view = renderer.view;
  if (!renderer.startup.ambient_occlusion_on || !renderer.ambient_occlusion.settings().spare_translucent ||
      draw.targets[0] != view.scene_color || draw.targets[GuestDraw::kDepth] != view.scene_depth) {
    return;
  }
  // Solid draws make the last copy stale, but a new one waits for the next translucent draw.
  // Solid, translucent, translucent, solid, translucent thus takes two copies, not three. After
  // kMostCopies the view keeps the copies it has.
  if (WritesDepth(renderer.registers)) view.surfaces_are_copied = false;
  if (view.surfaces_are_copied || view.surface_copies == kMostCopies || !IsTranslucentDraw(renderer.registers) ||
      !HasSurfaces(view)) {
    return;
  }
  const auto targets =
      renderer.ambient_occlusion.TargetsFor(view.scene_color->host_width, view.scene_color->host_height);
  if (!targets) return;
  // The closure holds its own references to both texture views. is_first is worked out here, so
  // the count may only go up afterwards.
  renderer.device.record_queue->Call(
      [&occlusion = renderer.ambient_occlusion, targets, color = RefPtr<ITextureView>(view.scene_color->shader_view),
       depth = RefPtr<ITextureView>(view.scene_depth->shader_view), is_first = view.surface_copies == 0](
          IDeviceContext* context) { occlusion.CopySurfaces(context, *targets, color, depth, is_first); });
  view.surfaces_are_copied = true;
  ++view.surface_copies;
  ++view.counts.surface_copies;
  renderer.draws.ForgetBoundState();
}

bool ApplyAmbientOcclusion(RendererObjects& renderer) {
  ViewState& view = renderer.view;
  // Reset ahead of every early return, so that copies from this view are never taken for the next
  // one's.
  const bool surfaces_copied = std::exchange(view.surface_copies, 0) != 0;
  view.surfaces_are_copied = false;
  if (!renderer.startup.ambient_occlusion_on || !HasSurfaces(view)) return false;
  if (!view.depth_written) {
    ++view.counts.without_surface;
    return false;
  }
  const std::optional<ViewPlacement::Camera> seen = FindCamera(renderer);
  if (!seen) {
    ++view.counts.without_camera;
    return false;
  }
  LogCamera(renderer, *seen);
  const auto targets =
      renderer.ambient_occlusion.TargetsFor(view.scene_color->host_width, view.scene_color->host_height);
  if (!targets) return false;
  const ViewSurfaces surfaces{view.scene_color->target_view, view.scene_color->shader_view,
                              view.scene_depth->shader_view, seen->camera,
                              seen->range.depth_min,         seen->range.depth_max};
  // The frame number moves on only when the pass is really queued, not for views skipped above.
  const AmbientOcclusion::Moment moment{view.occlusion_frames++, renderer.startup.upscaler_on, surfaces_copied};
  const PassTimer::Scope pass(renderer.pass_timer, PassKind::kAmbientOcclusion, *renderer.device.record_queue);
  renderer.device.record_queue->Call(
      [&occlusion = renderer.ambient_occlusion, targets, surfaces, moment](IDeviceContext* context) {
        occlusion.Apply(context, *targets, surfaces, moment);
      });
  renderer.draws.ForgetBoundState();
  return true;
}

}  // namespace velt_renderer::renderer
