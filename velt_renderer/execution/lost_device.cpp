#include "velt_renderer/execution/lost_device.h"

#include "rex/logging.h"
#include "rex/ui/app_context.h"

namespace velt_renderer::renderer {
namespace {

// On the thread that executes commands, so that the game stands still behind the message.
void EndGame(rex::ui::Window& window) {
  rex::ShowSimpleMessageBox(rex::MessageBoxType::kError,
                            "The graphics card has stopped answering, so the game can't go on.\n\nIf this happens "
                            "again, install the newest driver for it. The log says what was lost.");
  window.app_context().CallInUIThread([&window] { window.RequestClose(); });
}

}  // namespace

void CheckDevice(RendererObjects& renderer) {
  constexpr uint64_t kLostBehind = 64;  // submissions
  // To ask how far the queue is holds up the record thread: only where there is a reason to.
  if (renderer.frame_end.device_is_lost || !renderer.device.HasWaitedInVain()) return;
  const FenceStatus status = renderer.device.GetFenceStatus();
  if (status.next_queue_value <= status.completed_queue_value + kLostBehind) return;
  renderer.frame_end.device_is_lost = true;
  rex::log::Error(
      "[velt_renderer] DiligentCore's command queue is {} submissions behind while frames complete: the "
      "Vulkan device is probably lost (DiligentCore does not report it in release builds)",
      status.next_queue_value - status.completed_queue_value);
  renderer.device.ReportDeviceFault();
  if (renderer.startup.window) EndGame(*renderer.startup.window);
}

}  // namespace velt_renderer::renderer
