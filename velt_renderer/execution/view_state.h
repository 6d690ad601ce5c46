// The main 3D view, from its first draw to the copy that takes it out of EDRAM. Of the renderer's thread.
#pragma once

#include <bitset>
#include <cstdint>
#include <memory>
#include <optional>

#include "velt_renderer/device/guest_surface.h"
#include "velt_renderer/device/render_targets.h"
#include "velt_renderer/motion/view_placement.h"

namespace velt_renderer::renderer {

// The view's way through a frame.
enum class ViewStage : uint8_t {
  kAwaited,
  kOpen,    // from its first solid draw on, or from the game's own word
  kPaused,  // copied half drawn: the game goes on with it in the next frame
  kOver,    // past the upscale point, where it was finished for the copy: the HUD follows
};

// Tells whether the next frame will have a view that ends at the copy: other 3D draws must not be taken for one. Some
// of the game's looks draw it in every other frame, or in two of five; what followed the same frames before follows
// them again.
class ViewForecast {
 public:
  // Of a frame that has ended. True when it left the view out, as was to be expected between others that have one.
  bool Note(bool had_view) {
    const bool is_left_out = !had_view && !Next() && history_ != 0;
    followed_[history_] = had_view;
    is_known_[history_] = true;
    history_ = static_cast<uint8_t>(history_ << 1 | had_view);
    return is_left_out;
  }
  bool Next() const {
    const bool is_steady = history_ == 0 || history_ == 0xFF;
    return is_steady || !is_known_[history_] ? history_ & 1 : followed_[history_];
  }

 private:
  uint8_t history_ = 0;  // a bit for each frame, the last one lowest
  std::bitset<256> is_known_, followed_;
};

struct ViewState {
  ViewStage stage = ViewStage::kAwaited;
  bool IsOpen() const { return stage == ViewStage::kOpen; }
  void Open(bool has_depth = false) {
    stage = ViewStage::kOpen;
    scene_color = scene_depth = nullptr;
    depth_written = has_depth;
    surface_copies = 0;
    surfaces_are_copied = false;
  }

  // What its draws go into.
  HostTarget* scene_color = nullptr;
  HostTarget* scene_depth = nullptr;
  GuestSurface scene_color_surface;
  GuestSurface scene_depth_surface;
  bool depth_written = false;          // the view has drawn something solid
  std::optional<Matrix4> hook_matrix;  // the projection that the game's view hook told

  // Its surfaces before translucent draws, for ambient occlusion.
  uint32_t surface_copies = 0;
  bool surfaces_are_copied = false;  // and nothing solid was drawn since

  // In this frame.
  bool is_expected = false;  // the frame will reach the view's end: it may be drawn smaller, and off its place
  bool is_jittered = false;
  bool widened_by_game = false;  // the game has widened the view's camera itself
  bool antialiased_by_scene_scaling = false;
  bool antialiased = false;  // the finished scene

  // From frame to frame.
  ViewForecast forecast;
  bool was_left_out = false;                         // of the last frame: the next view follows the one before it
  std::optional<ViewPlacement::Camera> last_camera;  // of the last view whose draws gave one
  uint32_t occlusion_frames = 0;                     // that ambient occlusion was applied in

  // A view that the game spreads over two frames.
  bool paused_pair = false;     // this frame is the second one
  bool paused_pending = false;  // the first one has drawn something of it
  bool paused_depth_written = false;
  GuestSurface paused_depth_surface;
  uint32_t pause_run = 0;  // frames in a row that paused

  // For the log.
  struct Counts {
    uint32_t scaled_up = 0;
    uint32_t surface_copies = 0;
    uint32_t with_last_camera = 0, without_camera = 0, without_surface = 0;
    uint32_t pauses = 0, in_second_frame = 0, taken_up_at_copy = 0, in_one_frame = 0;
    uint32_t started_by_writing = 0, started_by_testing = 0, early_draws = 0;
    uint32_t views = 0, voted_views = 0;
    uint64_t offers = 0, votes = 0;
    uint32_t compared = 0;
    double difference_sum = 0, largest_difference = 0;  // pixels
  } counts;
};

}  // namespace velt_renderer::renderer
