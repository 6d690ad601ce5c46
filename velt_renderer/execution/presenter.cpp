/*
 * Brings the game's finished pictures to the window. ExecutePresent finds the front buffer and
 * ends the frame's view, then either leaves the rest to the record thread, through ShowFrame, or
 * takes the queue over and goes on in PresentInOrder. With present_with_swaps, pictures are drawn
 * into images that wait until the swap count reaches their number; OnSwapExecuted reports that
 * count and PresentDue picks what to show. Shown frames end in PresentFrame, which keeps timers,
 * recorded work and frame counts in step.
 */
#include "velt_renderer/execution/presenter.h"

#include <algorithm>
#include <cmath>

#include "graphics/textures/fetch_constant.h"
#include "velt_renderer/execution/renderer_objects.h"
#include "velt_renderer/execution/view_end.h"
#include "velt_renderer/flags.h"

namespace velt_renderer::renderer {
namespace {

using namespace Diligent;
using rex::graphics::TextureFetchConstant;
using std::chrono::steady_clock;

// How long a picture may wait for its swap before PresentDue, where time-outs are allowed, shows
// it regardless.
constexpr auto kLongestWait = std::chrono::milliseconds(100);

}  // namespace

BlitRect Letterbox(uint32_t width, uint32_t height, uint32_t window_width, uint32_t window_height) {
  // The smaller ratio wins, so that the picture fits both ways: 1280x720 in 1920x1200 has 1.5 and
  // 1.67, becomes 1920x1080 and starts at y 60. The limits below keep float rounding from going
  // past the window.
  const float scale = std::min(float(window_height) / float(height), float(window_width) / float(width));
  const auto picture_width = std::min(window_width, uint32_t(std::floor(float(width) * scale)));
  const auto picture_height = std::min(window_height, uint32_t(std::floor(float(height) * scale)));
  return {int32_t((window_width - picture_width) / 2), int32_t((window_height - picture_height) / 2), picture_width,
          picture_height};
}

// An empty result is no error: DrawToTarget then shows black.
FrontBuffer Presenter::FindFrontBuffer(const Command& present) {
  if (!present.has_texture) return {};
  const TextureFetchConstant fetch{present.texture};
  ResolvedTexture* texture = renderer_.resolved_textures.FindNewest(fetch.physical_base_address());
  if (!texture) return {};
  texture->last_used_frame = renderer_.resolved_textures.frame();
  return {texture->view_2d, texture->host_width, texture->host_height, fetch.format(), int32_t(fetch.swizzle())};
}

void Presenter::ExecutePresent(const Command& present) {
  const auto now = steady_clock::now();
  if (last_present_command_ != steady_clock::time_point()) {
    spacing_ms_ = std::chrono::duration<double, std::milli>(now - last_present_command_).count();
    // Gaps of 100 ms or more are kept as the last spacing but don't enter the smoothed one.
    if (spacing_ms_ < 100) smoothed_spacing_ms_ += (spacing_ms_ - smoothed_spacing_ms_) * 0.1;
  }
  last_present_command_ = now;
  RecordQueue& queue = *renderer_.device.record_queue;
  if (CanShowFromRecordThread(present)) {
    const FrontBuffer picture = FindFrontBuffer(present);
    EndFrameOfView(renderer_);
    // Runs later on the record thread; the extra reference keeps the view alive until then.
    queue.Call([this, picture, view = RefPtr<ITextureView>(picture.view)](IDeviceContext*) { ShowFrame(picture); });
    queue.SubmitPending();
    // Counted here and not when shown, so ShowFrame tells PresentFrame that the frame is already
    // counted.
    ++renderer_.device.frames_recorded;
    renderer_.statistics.AddGpuWait(renderer_.device.WaitForRecordedFrames());
    return;
  }
  const RecordQueue::Direct direct(queue);
  // Makes room before a new picture is drawn. With two waiting, the older one goes even if its
  // swap has not come.
  if (renderer_.startup.present_with_swaps && present.swap_number != 0) PresentDue(true, true);
  const FrontBuffer picture = FindFrontBuffer(present);
  EndFrameOfView(renderer_);
  if (renderer_.device.WindowMatchesSwapChain() || renderer_.device.ResizeSwapChainToWindow()) {
    PresentInOrder(present, picture);
  } else {
    EndUnseenFrame();
  }
}

// The record thread may present only what needs no order with other presents: a picture that is
// still waiting would otherwise be overtaken, and generated frames and swaps are handled on the
// direct path.
bool Presenter::CanShowFromRecordThread(const Command& present) const {
  return renderer_.device.record_queue->HasThread() && !renderer_.startup.frame_generation_on &&
         !(renderer_.startup.present_with_swaps && present.swap_number != 0) && waiting_.empty() &&
         renderer_.device.WindowMatchesSwapChain();
}

void Presenter::PresentInOrder(const Command& present, const FrontBuffer& picture) {
  ISwapChain* chain = renderer_.device.swap_chain;
  IDeviceContext* context = renderer_.device.context;
  FrameImage& image = images_[next_image_];
  const bool has_swap = renderer_.startup.present_with_swaps && present.swap_number != 0;
  if (renderer_.startup.frame_generation_on && !has_swap && EnsureFrameImage(frame_)) {
    return PresentWithGenerated(picture);
  }
  // If the image can't be made, the picture goes straight to the back buffer and is presented
  // without waiting for its swap.
  const bool waits = has_swap && EnsureFrameImage(image);
  ITextureView* target = waits ? image.target_view : chain->GetCurrentBackBufferRTV();
  renderer_.pass_timer.SwitchTo(renderer_.pass_timer.NamePass(PassKind::kPresent), *renderer_.device.record_queue);
  DrawToTarget(picture, target);
  renderer_.overlay.Present(context, target, chain->GetDesc().Width, chain->GetDesc().Height, renderer_.startup.window);
  if (!waits) return PresentFrame(false, true);
  waiting_.push_back({present.swap_number, next_image_, steady_clock::now()});
  next_image_ = (next_image_ + 1) % images_.size();
  first_due_swap_ = waiting_.front().due_swap;
  // The swap may have run already while the picture was drawn, so it is checked at once.
  PresentDue(false, true);
}

// The window has no size: nothing can be shown, but the GPU's work goes on.
void Presenter::EndUnseenFrame() {
  // The same steps as in PresentFrame around a frame that ends without a present, so that the
  // timers still see a start and an end.
  renderer_.pass_timer.CloseFrame(renderer_.device.context, 0, 0);
  renderer_.frame_timer.BeforePresent(renderer_.device.context);
  ++renderer_.device.frames_recorded;
  renderer_.device.EndFrameWithoutPresent();
  renderer_.frame_timer.AfterPresent(renderer_.device.context);
  renderer_.pass_timer.StartFrame(renderer_.device.context);
  renderer_.upscaler.FlushLateEvaluation(renderer_.device.context);
  if (renderer_.startup.frame_generation_on) SkipGenerated();
}

void Presenter::ShowFrame(const FrontBuffer& picture) {
  // A dropped frame still goes through PresentFrame, so its recorded work is submitted and the
  // timers and statistics go on.
  if (DropForDisplayQueue()) return PresentFrame(true, false);
  ISwapChain* chain = renderer_.device.swap_chain;
  ITextureView* target = chain->GetCurrentBackBufferRTV();
  DrawToTarget(picture, target);
  renderer_.overlay.Present(renderer_.device.context, target, chain->GetDesc().Width, chain->GetDesc().Height,
                            renderer_.startup.window);
  PresentFrame(true, true);
}

// With V-Sync the display's queue can stay one frame too deep for good: every frame is then shown one refresh late,
// though the GPU has time to spare. One frame that is not shown empties it.
bool Presenter::DropForDisplayQueue() {
  constexpr uint32_t kPatience = 15;
  constexpr double kIdleGpu = 0.8;
  const Device& device = renderer_.device;
  if (!renderer_.statistics.drains_display_queue || (!device.force_vsync && device.applied_present_mode != "vsync")) {
    return false;
  }
  // The GPU has finished all that was submitted, so there is no backlog and the count starts
  // again.
  if (device.frame_fence->GetCompletedValue() >= device.frames_submitted) {
    unfinished_presents_ = 0;
    return false;
  }
  if (++unfinished_presents_ <= kPatience) return false;
  unfinished_presents_ = 0;
  const double interval = renderer_.statistics.smoothed_interval_ms();
  const double gpu = renderer_.frame_timer.smoothed_ms();
  // The GPU must have time to spare: at an interval of 16.7 ms it has to need less than about 13.3
  // ms. Otherwise the backlog is the GPU's own, and leaving out a frame would not help. The count
  // was reset above, so the next check is at least 16 presents away.
  if (interval <= 0 || gpu <= 0 || gpu >= kIdleGpu * interval) return false;
  ++frames_not_shown_;
  return true;
}

// Returns the part of the window that the picture covers, which frame generation needs. A picture
// of exactly the window's size can get its gamma and reach the target in one pass; otherwise the
// ramp comes first, then the window scaling, or a plain scaled blit if that does not apply.
BlitRect Presenter::DrawToTarget(const FrontBuffer& picture, ITextureView* target) {
  const RecordQueue::Direct context(*renderer_.device.record_queue);
  const SwapChainDesc& window = renderer_.device.swap_chain->GetDesc();
  if (picture && picture.width == window.Width && picture.height == window.Height &&
      !renderer_.window_scaling.active() && flags::present_one_pass &&
      renderer_.display_gamma.ApplyToWindow(context.context(), renderer_.blitter, picture, target)) {
    return {0, 0, window.Width, window.Height};
  }
  ITextureView* after_ramp =
      picture ? renderer_.display_gamma.Apply(context.context(), renderer_.blitter, picture) : nullptr;
  constexpr float kBlack[] = {0, 0, 0, 1};
  context->SetRenderTargets(1, &target, nullptr, RESOURCE_STATE_TRANSITION_MODE_TRANSITION);
  // Gives the bars beside the picture, or the whole window when there is none.
  context->ClearRenderTarget(target, kBlack, RESOURCE_STATE_TRANSITION_MODE_TRANSITION);
  if (!picture) return {0, 0, window.Width, window.Height};
  const BlitRect place = Letterbox(picture.width, picture.height, window.Width, window.Height);
  if (after_ramp && renderer_.window_scaling.Apply(context.context(), renderer_.blitter, after_ramp, picture.width,
                                                   picture.height, target, place)) {
    return place;
  }
  BlitOptions options;
  // Without the ramp's pass the picture still has its own channel order, so the blit has to apply
  // the swizzle.
  if (!after_ramp) options.swizzle = picture.swizzle;
  renderer_.blitter.Blit(context.context(), after_ramp ? after_ramp : picture.view, BlitKind::kScaled,
                         {0, 0, picture.width, picture.height}, target, place, options);
  return place;
}

// An image is kept as long as the window's size stays the same. On failure it is left empty, and
// callers fall back to the back buffer.
bool Presenter::EnsureFrameImage(FrameImage& image) {
  const SwapChainDesc& window = renderer_.device.swap_chain->GetDesc();
  if (image.texture && image.texture->GetDesc().Width == window.Width &&
      image.texture->GetDesc().Height == window.Height) {
    return true;
  }
  TextureDesc desc;
  desc.Name = "VeltRenderer frame image";
  desc.Width = window.Width;
  desc.Height = window.Height;
  desc.Format = window.ColorBufferFormat;
  desc.BindFlags = BIND_RENDER_TARGET | BIND_SHADER_RESOURCE;
  image = {renderer_.device.render_device->CreateTexture(desc)};
  if (!image.texture) return false;
  image.target_view = image.texture->GetDefaultView(TEXTURE_VIEW_RENDER_TARGET);
  image.shader_view = image.texture->GetDefaultView(TEXTURE_VIEW_SHADER_RESOURCE);
  return true;
}

void Presenter::OnSwapExecuted(uint64_t swap_count) {
  // Stored before the wake, so that PresentDue compares with the new count. A first_due_swap_ of 0
  // means that nothing waits.
  swap_count_ = swap_count;
  const uint64_t due = first_due_swap_;
  if (due != 0 && swap_count >= due) renderer_.ring.Wake();
}

void Presenter::PresentDue(bool two_waiting_are_enough, bool allow_time_out) {
  if (waiting_.empty()) return;
  const uint64_t swaps = swap_count_;
  const auto not_due =
      std::find_if(waiting_.begin(), waiting_.end(), [&](const Waiting& frame) { return frame.due_swap > swaps; });
  // The last picture that is due is shown and older ones are skipped: with 5 and 6 waiting at a
  // count of 6, index is 1, so 6 is shown and one counts as overtaken.
  if (not_due != waiting_.begin()) {
    const size_t index = size_t(not_due - waiting_.begin()) - 1;
    ++swap_counters_.at_their_swap;
    swap_counters_.overtaken += index;
    PresentWaiting(index);
  } else if (waiting_.size() == 2 && two_waiting_are_enough) {
    ++swap_counters_.two_waiting;
    PresentWaiting(0);
  } else if (allow_time_out && steady_clock::now() - waiting_.front().since > kLongestWait) {
    ++swap_counters_.timed_out;
    PresentWaiting(0);
  }
}

void Presenter::PresentWaiting(size_t index) {
  // Work recorded so far must reach the context before the blit below, which uses the context
  // directly.
  renderer_.device.record_queue->Flush();
  const FrameImage& image = images_[waiting_[index].image];
  const SwapChainDesc& window = renderer_.device.swap_chain->GetDesc();
  if (image.texture) {
    const TextureDesc& kept = image.texture->GetDesc();
    const BlitRect from{0, 0, kept.Width, kept.Height}, to{0, 0, window.Width, window.Height};
    // The window may have changed its size while the picture waited; then it is stretched.
    const bool same_size = from.width == to.width && from.height == to.height;
    renderer_.blitter.Blit(renderer_.device.context, image.shader_view,
                           same_size ? BlitKind::kColor : BlitKind::kScaled, from,
                           renderer_.device.swap_chain->GetCurrentBackBufferRTV(), to);
  }
  PresentFrame(false, true);
  renderer_.draws.ForgetBoundState();
  // Drops the shown picture together with those it overtook, then moves the mark for
  // OnSwapExecuted to the next one.
  waiting_.erase(waiting_.begin(), waiting_.begin() + ptrdiff_t(index) + 1);
  first_due_swap_ = waiting_.empty() ? 0 : waiting_.front().due_swap;
}

void Presenter::PresentFrame(bool counted, bool show) {
  Device& device = renderer_.device;
  if (!counted) ++device.frames_recorded;
  const double cpu_ms = renderer_.statistics.CpuTime();
  // The processor time since the last present: the exchange returns the old total and stores the
  // new one.
  renderer_.pass_timer.CloseFrame(device.context, cpu_ms - std::exchange(last_cpu_ms_, cpu_ms), spacing_ms_);
  // The timer's closing commands are flushed with the frame, before BeforePresent and EndFrame.
  device.record_queue->Flush();
  renderer_.frame_timer.BeforePresent(device.context);
  const double waited = device.EndFrame(!counted, show);
  renderer_.frame_timer.AfterPresent(device.context);
  renderer_.pass_timer.StartFrame(device.context);
  renderer_.upscaler.FlushLateEvaluation(device.context);
  renderer_.statistics.NotePresent(waited);
}

}  // namespace velt_renderer::renderer
