// Where the runtime may ask the player whether to quit.
#pragma once

namespace quor {

void RegisterQuitPrompt();  // once; later calls do nothing

bool IsOnTitleScreen();  // any thread

}  // namespace quor
