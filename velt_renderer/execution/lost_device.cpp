/*
 * Compares the fence values of the command queue at a frame's end, and when the watch finds a
 * loss, logs it, asks for a fault report and ends the game.
 */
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
  // The message box returns first. The close request then goes to the UI thread, because this runs
  // on the one that executes commands.
  window.app_context().CallInUIThread([&window] { window.RequestClose(); });
}

}  // namespace

void CheckDevice(RendererObjects& renderer) {
  const FenceStatus status = renderer.device.ReadFences();
  if (!renderer.frame_end.queue_watch.FindsLoss(status.next_queue_value, status.completed_queue_value)) return;
  rex::log::Error(
      "[velt_renderer] DiligentCore's command queue is {} submissions behind while frames complete: the "
      "Vulkan device is probably lost (DiligentCore does not report it in release builds)",
      status.next_queue_value - status.completed_queue_value);
  renderer.device.ReportDeviceFault();
  // Without a window the loss is only logged.
  if (renderer.startup.window) EndGame(*renderer.startup.window);
}

}  // namespace velt_renderer::renderer
