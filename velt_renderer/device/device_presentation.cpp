// The end of a frame: how it reaches the screen, and how far the GPU may fall behind.
#include <windows.h>

#include <chrono>

#include "rex/logging.h"
#include "velt_renderer/device/device.h"
#include "velt_renderer/device/elapsed_time.h"
#include "velt_renderer/flags.h"

namespace velt_renderer {
namespace {

using namespace Diligent;
using rex::cvar::Describe;
using rex::cvar::FlagRegistrar;

flags::Text present_mode;
flags::Text window_present_mode("vsync");

const FlagRegistrar registrars[] = {
    FlagRegistrar(Describe(
        "velt_renderer_present_mode", flags::kCategory,
        "How frames reach the screen (D106, D107): empty = MAILBOX (no tearing, no wait for the display), else "
        "IMMEDIATE (tearing); \"vsync\" = FIFO, each frame shown once, never torn; \"mailbox\" = MAILBOX, else FIFO; "
        "\"immediate\" = IMMEDIATE (tearing, or a variable refresh rate display following the game), else MAILBOX. "
        "FIFO where the driver offers none of them",
        present_mode)),
    FlagRegistrar(Describe(
        "velt_renderer_window_present_mode", flags::kCategory,
        "With V-Sync (velt_renderer_present_mode \"vsync\") in a window that does not cover its display (D182): "
        "\"vsync\" = FIFO as everywhere else; \"mailbox\" or \"immediate\" = that mode there, and the display queue "
        "drain (D172) not acting. Such a window is on a display plane or, with something animating the desktop behind "
        "it, composed by Windows, where FIFO held frames back. Borderless and full screen keep FIFO",
        window_present_mode)),
};

struct PresentMode {
  std::string_view name;
  std::vector<VkPresentModeKHR> preference;  // none: the swap chain's own order
  const char* label;
};
// The first entry has to stay the default, because FindPresentMode falls back to it by its index.
const PresentMode kPresentModes[] = {
    {"", {}, "default (MAILBOX, else IMMEDIATE)"},
    {"vsync", {VK_PRESENT_MODE_FIFO_KHR}, "vsync (FIFO)"},
    {"mailbox", {VK_PRESENT_MODE_MAILBOX_KHR, VK_PRESENT_MODE_FIFO_KHR}, "mailbox (MAILBOX, else FIFO)"},
    {"immediate",
     {VK_PRESENT_MODE_IMMEDIATE_KHR, VK_PRESENT_MODE_MAILBOX_KHR, VK_PRESENT_MODE_FIFO_KHR},
     "immediate (IMMEDIATE, else MAILBOX)"},
};

// Names must match exactly, upper and lower case included. ApplyPresentMode calls this only after
// the wanted mode has changed, so a wrong name is not warned about in each frame.
const PresentMode& FindPresentMode(std::string_view name) {
  for (const PresentMode& mode : kPresentModes) {
    if (mode.name == name) return mode;
  }
  rex::log::Warn("[velt_renderer] velt_renderer_present_mode \"{}\" is not one: the default", name);
  return kPresentModes[0];
}

struct Size {
  uint32_t width = 0, height = 0;
  explicit operator bool() const { return width != 0 && height != 0; }
};

// A missing window and a failed query give 0 by 0, the same as a minimised window, so callers need
// only one check for having no size.
Size ClientSize(void* window) {
  RECT client{};
  if (!window || !GetClientRect(static_cast<HWND>(window), &client)) return {};
  return {uint32_t(client.right - client.left), uint32_t(client.bottom - client.top)};
}

}  // namespace

double Device::EndFrame(bool wait, bool present) {
  record_queue->Flush();
  ApplyPresentMode();
  // The first frame signals 1, the second 2 and so on. The signal is only queued here and goes to
  // the GPU with the frame's commands, so it has to come before Present or Flush.
  context->EnqueueSignal(frame_fence, ++frames_submitted);
  if (present) {
    swap_chain->Present(0);
  } else {
    // With nothing presented, the commands are handed over and the frame is closed by hand. Were
    // the flush left out, the signal would stay queued and a wait for this frame could go on
    // forever.
    context->Flush();
    context->FinishFrame();
    render_device->ReleaseStaleResources();
  }
  return wait ? WaitForFramesInFlight() : 0;
}

// Touches neither the present mode nor the swap chain, so it also works on a device without a
// window. It counts in the same series of frame numbers as EndFrame.
double Device::EndFrameWithoutPresent() {
  record_queue->Flush();
  context->EnqueueSignal(frame_fence, ++frames_submitted);
  context->Flush();
  context->FinishFrame();
  render_device->ReleaseStaleResources();
  return WaitForFramesInFlight();
}

double Device::WaitForFramesInFlight() { return WaitUntilTwoBehind(frames_submitted); }
double Device::WaitForRecordedFrames() { return WaitUntilTwoBehind(frames_recorded); }

// After frame 5 this waits until frame 3 is done, so that at most 4 and 5 are still under way.
// Frames 1 and 2 return at once; without that check the unsigned subtraction would wrap for frame
// 1 and wait for a huge number.
double Device::WaitUntilTwoBehind(uint64_t frame) {
  constexpr uint64_t kFramesInFlight = 2;
  if (frame <= kFramesInFlight) return 0;
  const auto start = std::chrono::steady_clock::now();
  frame_fence->Wait(frame - kFramesInFlight);
  return MillisecondsSince(start);
}

// Called in each EndFrame, so it returns early unless the mode to be used has changed. That mode
// is the flag's, or "vsync" when forced, or the window's own mode when V-Sync is wanted in a
// window that leaves part of its display free.
void Device::ApplyPresentMode() {
  constexpr int32_t kFramesBetweenCoverChecks = 30;
  std::string wanted = force_vsync ? "vsync" : present_mode.value();
  bool in_window = false;
  if (wanted == "vsync" && !force_vsync) {
    // The countdown starts at 0, so the first call with V-Sync looks at the window, and then every
    // 30th one does. In between the last answer holds, so a moved window may take up to 30 frames
    // to get its mode.
    if (--cover_check_countdown <= 0) {
      covers_monitor = WindowCoversMonitor();
      cover_check_countdown = kFramesBetweenCoverChecks;
    }
    const std::string instead = window_present_mode.value();
    in_window = !covers_monitor && (instead == "immediate" || instead == "mailbox");
    if (in_window) wanted = instead;
  }
  // Compares the mode after the window's own has replaced it, so going to full screen and back
  // counts as a change. The separate bool is needed because applied_present_mode starts empty,
  // which is also the name of the default: the first call would otherwise do nothing.
  if (present_mode_applied && wanted == applied_present_mode) return;
  present_mode_applied = true;
  applied_present_mode = wanted;
  if (in_window) {
    rex::log::Info(
        "[velt_renderer] V-Sync in a window that does not cover its display (D182): presented with {} "
        "(velt_renderer_window_present_mode); the display queue drain (D172) does not act there",
        wanted);
  }
  const RefPtr<ISwapChainVk> chain = QueryInterface<ISwapChainVk>(swap_chain);
  if (!chain) return;
  const PresentMode& mode = FindPresentMode(wanted);
  chain->SetPresentModePreference(mode.preference.data(), uint32_t(mode.preference.size()));
  rex::log::Info("[velt_renderer] present mode: {}", mode.label);
}

// Compares the client area in screen coordinates with the whole display, task bar included. On a
// display from 0,0 to 1920,1080 a borderless window of that size covers it, while a title bar that
// moves the client area's top to 30 makes it false. When the system can't tell, the answer is
// true, which keeps plain V-Sync.
bool Device::WindowCoversMonitor() const {
  const HWND handle = static_cast<HWND>(window);
  RECT client{};
  if (!handle || !GetClientRect(handle, &client)) return true;
  POINT top_left{client.left, client.top}, bottom_right{client.right, client.bottom};
  MONITORINFO monitor{};
  // Windows refuses the query unless the structure states its size.
  monitor.cbSize = sizeof monitor;
  if (!ClientToScreen(handle, &top_left) || !ClientToScreen(handle, &bottom_right) ||
      !GetMonitorInfoW(MonitorFromWindow(handle, MONITOR_DEFAULTTONEAREST), &monitor)) {
    return true;
  }
  const RECT& all = monitor.rcMonitor;
  return top_left.x <= all.left && top_left.y <= all.top && bottom_right.x >= all.right && bottom_right.y >= all.bottom;
}

bool Device::WindowHasSize() const { return bool(ClientSize(window)); }

bool Device::WindowMatchesSwapChain() const {
  const Size size = ClientSize(window);
  if (!size || !swap_chain) return false;
  return swap_chain->GetDesc().Width == size.width && swap_chain->GetDesc().Height == size.height;
}

bool Device::ResizeSwapChainToWindow() {
  // Recorded commands may still use the present back buffers, so they run before Resize replaces
  // these.
  record_queue->Flush();
  const Size size = ClientSize(window);
  if (!size || !swap_chain) return false;
  if (!WindowMatchesSwapChain()) swap_chain->Resize(size.width, size.height);
  return true;
}

FenceStatus Device::GetFenceStatus() {
  record_queue->Flush();
  return ReadFences();
}

FenceStatus Device::ReadFences() const {
  FenceStatus status;
  status.frames_submitted = frames_submitted;
  status.frames_completed = frame_fence->GetCompletedValue();
  // The queue stays locked while both values are read and must be unlocked again. Without a queue
  // the two values remain 0.
  if (ICommandQueue* queue = context->LockCommandQueue()) {
    status.next_queue_value = queue->GetNextFenceValue();
    status.completed_queue_value = queue->GetCompletedFenceValue();
    context->UnlockCommandQueue();
  }
  return status;
}

}  // namespace velt_renderer
