// Shows the game's frames in the window: at once, or when the command processor executes their swaps.
#pragma once

#include <array>
#include <atomic>
#include <chrono>
#include <cstdint>
#include <vector>

#include "graphics_kit/render_device.h"
#include "velt_renderer/capture/command.h"
#include "velt_renderer/device/resolved_textures.h"
#include "velt_renderer/post/blitter.h"
#include "velt_renderer/post/display_gamma.h"
#include "velt_renderer/post/full_screen_pass.h"
#include "velt_renderer/post/view_inputs.h"

namespace velt_renderer::renderer {

struct RendererObjects;

// An image of the swap chain's size and format, kept for later.
struct FrameImage {
  Diligent::RefPtr<Diligent::ITexture> texture;
  Diligent::ITextureView* target_view = nullptr;
  Diligent::ITextureView* shader_view = nullptr;
};

// On the thread that executes commands, but for what says otherwise.
class Presenter {
 public:
  explicit Presenter(RendererObjects& renderer) : renderer_(renderer) {}

  void ExecutePresent(const Command& present);

  // For a generated frame: what moved in this frame's 3D view, and the scene before the game draws its 2D layer over
  // it.
  void NoteView(const TemporalView& view) { temporal_view_ = view; }
  void KeepScene(const ResolvedTexture& scene);
  double smoothed_spacing_ms() const { return smoothed_spacing_ms_; }  // of the game's frames

  // Frames that wait for their swap. With `two_waiting_are_enough` the older of two is shown though its swap has not
  // come; with `allow_time_out`, one that waits too long.
  void PresentDue(bool two_waiting_are_enough, bool allow_time_out);
  bool HasWaitingFrames() const { return !waiting_.empty(); }

  // Any thread: the command processor has executed so many swaps.
  void OnSwapExecuted(uint64_t swap_count);

  // The last step of every present. `counted`: the frame counts as recorded already, and somebody else waits for the
  // frames in flight. Without `show` it ends the frame unseen.
  void PresentFrame(bool counted, bool show);

  uint32_t TakeFramesNotShown() { return frames_not_shown_.exchange(0); }
  struct SwapCounters {
    uint64_t at_their_swap = 0;
    uint64_t overtaken = 0;  // a newer frame's swap had executed too
    uint64_t two_waiting = 0;
    uint64_t timed_out = 0;
  };
  SwapCounters TakeSwapCounters() { return std::exchange(swap_counters_, {}); }

 private:
  struct Waiting {
    uint64_t due_swap;
    size_t image;
    std::chrono::steady_clock::time_point since;
  };

  FrontBuffer FindFrontBuffer(const Command& present);
  bool CanShowFromRecordThread(const Command& present) const;
  void ShowFrame(const FrontBuffer& picture);
  bool DropForDisplayQueue();
  BlitRect DrawToTarget(const FrontBuffer& picture, Diligent::ITextureView* target);  // gives where it lies
  void PresentWithGenerated(const FrontBuffer& picture);
  void SkipGenerated();
  void ShowImage(Diligent::ITextureView* image);
  void PresentInOrder(const Command& present, const FrontBuffer& picture);
  void EndUnseenFrame();
  void PresentWaiting(size_t index);
  bool EnsureFrameImage(FrameImage& image);

  RendererObjects& renderer_;
  std::array<FrameImage, 3> images_;  // used in turn
  size_t next_image_ = 0;
  FrameImage frame_, frame_without_2d_;  // for frame generation
  PassImage scene_;
  bool has_scene_ = false;  // of this frame
  TemporalView temporal_view_;
  std::vector<Waiting> waiting_;  // in their order
  std::atomic<uint64_t> swap_count_{0};
  std::atomic<uint64_t> first_due_swap_{0};  // 0: no frame waits
  SwapCounters swap_counters_;
  double last_cpu_ms_ = 0;
  double spacing_ms_ = 0;  // between the last two present commands
  double smoothed_spacing_ms_ = 0;
  std::chrono::steady_clock::time_point last_present_command_;
  uint32_t unfinished_presents_ = 0;  // in a row, with the frame before still on the GPU
  std::atomic<uint32_t> frames_not_shown_{0};
};

// Where a picture lies in the window: as large as fits, in the middle.
BlitRect Letterbox(uint32_t width, uint32_t height, uint32_t window_width, uint32_t window_height);

}  // namespace velt_renderer::renderer
