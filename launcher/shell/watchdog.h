// A thread that notices when the main loop stands still, when Windows calls the window hung, or when closing takes too
// long; it says so in the log and leaves one dump of each kind.
#pragma once

struct HWND__;

namespace launcher {

void MainLoopHeartbeat();            // each pass of the main loop
void SetModalShown(bool shown);      // the main loop may stand still: a message box is open, or the game runs
void StartWatchdog(HWND__* window);  // null: no window to watch
void MarkClosing();
void StopWatchdog();

}  // namespace launcher
