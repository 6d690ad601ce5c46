/*
 * Ends, pauses and resumes the main 3D view, and carries pictures between its reduced targets and
 * the full ones. UpscaleScene closes an open view: it applies ambient occlusion, enlarges the
 * color through the upscaler or scene scaling, and lets LeaveView bring the other reduced targets
 * across. PauseView and TakeUpPausedView stretch one view over two frames by way of the paused
 * fields in ViewState. EndFrameOfView closes each frame: it decides whether the next one is a
 * second half and resets what holds for a single frame. Write numbers on the targets tell which
 * copy is newer.
 */
#include "velt_renderer/execution/view_end.h"

#include <algorithm>
#include <cmath>
#include <utility>

#include "rex/logging.h"
#include "velt_renderer/execution/host_targets.h"
#include "velt_renderer/execution/view_occlusion.h"

namespace velt_renderer::renderer {
namespace {

using namespace Diligent;

constexpr double kDegrees = 57.29578;

BlitRect Whole(const HostTarget& target) { return {0, 0, target.host_width, target.host_height}; }

// A view that the game may spread over two frames is counted by how it came.
void CountApplication(ViewState& view) {
  ++(view.paused_pair ? view.counts.in_second_frame : view.counts.in_one_frame);
}

void CountVote(ViewState::Counts& counts, const CameraVote::Result& vote) {
  ++counts.views;
  // A view without votes raises only the number of views, so the sums of offers and votes cover
  // voted views alone.
  if (vote.votes == 0) return;
  ++counts.voted_views;
  counts.offers += vote.total;
  counts.votes += vote.votes;
}

// Takes the projection from the draws with auto_views, else from the game's hook. With neither, or
// with a matrix that cannot be read as a camera, the default planes are returned.
CameraPlanes PlanesOfView(const RendererObjects& renderer) {
  const DrawPath* path = renderer.draws.path();
  const auto& hook_matrix = renderer.view.hook_matrix;
  const bool by_draws = renderer.startup.auto_views && path;
  if (!by_draws && !hook_matrix) return {};
  const CameraPlanes planes =
      CameraFromProjection(by_draws ? path->view().projection() : *hook_matrix).value_or(CameraPlanes());
  static bool logged = false;
  // The exchange comes last, so the one message is not used up by a view that fails the other
  // conditions.
  if (by_draws && renderer.startup.frame_generation_on && !std::exchange(logged, true)) {
    rex::log::Info(
        "[velt_renderer] frame generation: the camera from the view's first draw: near {:.3f}, far {:.1f}, vertical "
        "field of view {:.1f} degrees (D124)",
        planes.near_plane, planes.far_plane, planes.vertical_fov * kDegrees);
  }
  return planes;
}

// The target that holds the view enlarged; null when there is none.
HostTarget* FullTarget(RendererObjects& renderer) {
  // Needs a scene color, which UpscaleScene checks before either caller runs. A color that is not
  // reduced is its own full target.
  HostTarget* const color = renderer.view.scene_color;
  if (color->kind != TargetKind::kReduced) return color;
  return renderer.targets.Get(renderer.view.scene_color_surface, TargetKind::kScaled);
}

bool ApplyUpscaler(RendererObjects& renderer, const CameraVote::Result& vote) {
  const StartupState& startup = renderer.startup;
  ViewState& view = renderer.view;
  const HostTarget *const color = view.scene_color, *const depth = view.scene_depth;
  const HostTarget* const full = FullTarget(renderer);
  if (!full) return false;
  if (startup.camera_vote) CountVote(view.counts, vote);
  DrawPath* const path = renderer.draws.path();
  const RecordQueue::Direct context(*renderer.device.record_queue);

  Upscaler::Inputs inputs;
  inputs.color = color->texture;
  inputs.depth = depth->texture;
  inputs.depth_view = depth->shader_view;
  inputs.output = full->texture;
  inputs.is_jittered = view.is_jittered;
  inputs.camera = PlanesOfView(renderer);
  inputs.projection = view.hook_matrix;
  // Without votes the camera motion stays unset, so the matrix of an empty result is not passed
  // off as a measured one.
  if (vote.votes != 0) inputs.camera_motion = vote.matrix;
  if (path) {
    inputs.depth_near = path->view().range().depth_min;
    inputs.depth_far = path->view().range().depth_max;
    // Holds local variables by reference, so it must not be called after this method has returned.
    inputs.draw_objects = [&, path](ITextureView* motion) {
      const PassTimer::Scope pass(renderer.pass_timer, PassKind::kMotionDraws, *renderer.device.record_queue);
      path->ReplayMotionDraws(motion, depth->target_view);
    };
  }
  if (!renderer.upscaler.Apply(context.context(), inputs)) return false;
  CountApplication(view);
  renderer.presenter.NoteView(renderer.upscaler.frame_generation_view());
  renderer.pass_timer.MarkUpscaled();
  if (const std::optional<double> difference = renderer.upscaler.camera_difference()) {
    ++view.counts.compared;
    view.counts.difference_sum += *difference;
    view.counts.largest_difference = std::max(view.counts.largest_difference, *difference);
  }
  return true;
}

bool ScaleScene(RendererObjects& renderer) {
  ViewState& view = renderer.view;
  const HostTarget* const color = view.scene_color;
  const HostTarget* const full = FullTarget(renderer);
  // A color that is not reduced would be scaled onto itself, since FullTarget returns it. False
  // tells UpscaleScene that nothing was written.
  if (color->kind != TargetKind::kReduced || color->samples > 1 || !full) return false;
  const bool smooths = renderer.view_antialiasing.mode() != Antialiasing::Mode::kOff;
  // The lambda carries its own rectangles and textures, so it needs neither HostTarget when the
  // queue runs it.
  renderer.device.record_queue->Call([&renderer, smooths, from = Whole(*color), to = Whole(*full),
                                      picture = color->texture,
                                      target = RefPtr<ITexture>(full->texture)](IDeviceContext* context) {
    ITextureView* const source = picture->GetDefaultView(TEXTURE_VIEW_SHADER_RESOURCE);
    ITextureView* const output = target->GetDefaultView(TEXTURE_VIEW_RENDER_TARGET);
    if (smooths)
      renderer.view_antialiasing.Apply(context, picture, picture->GetDefaultView(TEXTURE_VIEW_RENDER_TARGET));
    // The plain scaled blit is the fallback for when view_scaling did not do the work.
    if (renderer.view_scaling.Apply(context, renderer.blitter, source, from.width, from.height, output, to)) return;
    renderer.blitter.Blit(context, source, BlitKind::kScaled, from, output, to);
  });
  ++view.counts.scaled_up;
  view.antialiased_by_scene_scaling = smooths;
  CountApplication(view);
  return true;
}

}  // namespace

void UpscaleScene(RendererObjects& renderer) {
  const StartupState& startup = renderer.startup;
  ViewState& view = renderer.view;
  // A view that is awaited, paused or already over is left alone, so a second call for the same
  // view does nothing.
  if (!view.IsOpen()) return;
  view.stage = ViewStage::kOver;
  const PassTimer::Scope pass(renderer.pass_timer, PassKind::kUpscaler, *renderer.device.record_queue);
  DrawPath* const path = renderer.draws.path();
  // Taken even when nothing will use it, so that the votes of this view do not count towards the
  // next.
  const CameraVote::Result vote = path ? path->TakeCameraVote() : CameraVote::Result();

  // The upscaler and scene scaling count the view themselves; counting it here as well would count
  // it twice.
  if (ApplyAmbientOcclusion(renderer) && !startup.upscaler_on && !startup.scene_scaling) CountApplication(view);

  // With a reduced view, a color target of another kind was not drawn at the view's own scale, and
  // neither way of enlarging is tried.
  const bool has_its_size =
      view.scene_color && (!startup.reduced_view || view.scene_color->kind == TargetKind::kReduced);
  bool is_enlarged = false;
  if (has_its_size && startup.upscaler_on) {
    // ApplyUpscaler uses the depth target without a test of its own, so it is checked here.
    is_enlarged = view.scene_depth && !renderer.queries.is_measuring() && ApplyUpscaler(renderer, vote);
  } else if (has_its_size && startup.scene_scaling) {
    is_enlarged = ScaleScene(renderer);
  }
  // Once enlarged, the color's full target already holds the finished picture, and a blit from the
  // reduced one would overwrite it.
  LeaveView(renderer, is_enlarged ? view.scene_color : nullptr);
  renderer.draws.ForgetBoundState();
  // Only the pointers go. The depth surface stays, because FollowView compares later draws with
  // it.
  view.scene_color = view.scene_depth = nullptr;
}

void EnterView(RendererObjects& renderer, const GuestSurface& surface, HostTarget& reduced) {
  const HostTarget* const full = renderer.targets.Find(surface, TargetKind::kScaled);
  // Equal write numbers mean that both hold the same picture. With the full target at 12 and the
  // reduced one at 9 the copy runs and sets the latter to 12, so the next call returns here.
  if (!full || full->last_write <= reduced.last_write || full->samples > 1) return;
  // If the last write was a clear, repeating it on the reduced target replaces the blit.
  if (full->last_clear.write == full->last_write) {
    CopyClear(renderer, *full, reduced);
  } else {
    // A blit brings no stencil along. The view has the frame's clears of it; what was drawn into it since stays behind.
    const uint64_t last_write = reduced.last_write;
    // Repeats only clears newer than the reduced target: with its last write at 9, a clear at 7 is
    // skipped and one at 11 is made. The number is read before the loop, so clears made here
    // cannot shift the limit.
    for (const HostTarget::StencilClear& clear : full->stencil_clears) {
      if (clear.write <= last_write) continue;
      ClearTargetDepthStencil(renderer, reduced, clear.rect, {.clear_stencil = true, .stencil = clear.value});
    }
    RecordBlit(renderer, full->shader_view, full->depth ? BlitKind::kDepthToDepth : BlitKind::kBox, Whole(*full),
               reduced.target_view, Whole(reduced));
  }
  reduced.last_write = full->last_write;
  renderer.draws.ForgetBoundState();  // it may be a draw that joins
}

void LeaveView(RendererObjects& renderer, const HostTarget* written) {
  std::vector<ViewTarget>& left = renderer.view_targets;
  // UpscaleScene and PauseView have usually emptied the list by the time EndFrameOfView calls this
  // again.
  if (left.empty()) return;
  // The newer of two over the same EDRAM stays the newer.
  std::ranges::stable_sort(left, {}, [](const ViewTarget& entry) { return entry.target->last_write; });
  for (const auto& [surface, reduced] : left) {
    HostTarget* const full = renderer.targets.Get(surface, TargetKind::kScaled);
    if (!full) continue;
    if (reduced != written) {
      if (reduced->samples > 1) continue;
      RecordBlit(renderer, reduced->shader_view, reduced->depth ? BlitKind::kDepthToDepth : BlitKind::kScaled,
                 Whole(*reduced), full->target_view, Whole(*full));
    }
    // Both targets get the same new number, so EnterView copies nothing back until the full one is
    // written again.
    reduced->last_write = renderer.NoteWrite(*full);
    full->read_resolve_address = reduced->read_resolve_address;
    full->read_resolve_sequence = reduced->read_resolve_sequence;
  }
  left.clear();
  renderer.draws.ForgetBoundState();
}

void PauseView(RendererObjects& renderer) {
  ViewState& view = renderer.view;
  // Must be read before the stage and the pointers are reset below. A view that lacks its color or
  // depth cannot be taken up in the next frame.
  view.paused_pending = view.IsOpen() && view.scene_color && view.scene_depth;
  view.paused_depth_written = view.paused_pending && view.depth_written;
  view.paused_depth_surface = view.scene_depth_surface;
  view.stage = ViewStage::kPaused;
  view.scene_color = view.scene_depth = nullptr;
  LeaveView(renderer);
  ++view.counts.pauses;
  static bool logged = false;
  if (!renderer.startup.frame_generation_on || std::exchange(logged, true)) return;
  rex::log::Warn(
      "[velt_renderer] frame generation with the view over two frames (D159): the first frame of each pair has no view "
      "to give it, so FidelityFX starts again at every pair and generates no frame; turn the game's split off for "
      "frame generation");
}

void TakeUpPausedView(RendererObjects& renderer, const GuestSurface& source) {
  ViewState& view = renderer.view;
  // Applies only in the second frame of a pair, and only while no draw has opened the view itself.
  if (!view.paused_pair || !view.paused_pending || view.stage != ViewStage::kAwaited) return;
  view.stage = ViewStage::kOpen;
  view.scene_color_surface = source;
  view.scene_color = TargetFor(renderer, source, TargetUse::kLookUp);
  view.scene_depth_surface = view.paused_depth_surface;
  view.scene_depth = TargetFor(renderer, view.scene_depth_surface, TargetUse::kLookUp);
  if (view.scene_depth) CarryColorIntoDepth(renderer, view.scene_depth_surface, *view.scene_depth);
  view.depth_written = view.paused_depth_written;
  if (view.scene_color && view.scene_depth) {
    ++view.counts.taken_up_at_copy;
  } else {
    // One target is missing, so the opening above is undone and a later draw may still start the
    // view.
    view.stage = ViewStage::kAwaited;
  }
}

void EndFrameOfView(RendererObjects& renderer) {
  constexpr uint32_t kLongestRun = 3;  // of frames that pause: then they are no pairs
  const StartupState& startup = renderer.startup;
  ViewState& view = renderer.view;
  LeaveView(renderer);
  const bool pauses = view.stage == ViewStage::kPaused;
  // Two pausing frames in a row raise the run to 1 and 2; the third makes 2 + 1 = 3, is not taken
  // for half of a pair, and sets the run back to 0.
  const bool breaks_off = pauses && view.pause_run + 1 == kLongestRun;
  view.paused_pair = pauses && !breaks_off;
  view.pause_run = view.paused_pair ? view.pause_run + 1 : 0;
  // A paused frame counts as one with a view. Note has to take in this frame before Next is asked
  // about the coming one.
  view.was_left_out = view.forecast.Note(startup.auto_views && (pauses || view.stage == ViewStage::kOver));
  // After a pause the other half is expected without asking the forecast; after a run that was
  // broken off, nothing is.
  view.is_expected = !breaks_off && (view.paused_pair || view.forecast.Next());
  view.paused_pending &= view.paused_pair;
  // A frame that never comes to the view's end has voted too.
  if (DrawPath* path = renderer.draws.path(); path && !view.paused_pair) path->TakeCameraVote();

  view.stage = ViewStage::kAwaited;
  view.widened_by_game = view.is_jittered = false;
  view.antialiased_by_scene_scaling = view.antialiased = false;
  // Both frames of a pair draw one view and so share one jitter. It also stays where it is when a
  // view was left out.
  if (startup.upscaler_on && !view.paused_pair && !view.was_left_out) renderer.upscaler.NextJitter();
}

}  // namespace velt_renderer::renderer
