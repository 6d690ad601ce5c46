#include "launcher/shell/messages.h"

#include <SDL3/SDL.h>

#include "launcher/app.h"
#include "launcher/shell/log.h"
#include "launcher/shell/watchdog.h"

namespace launcher {

void ShowError(const std::string& text, SDL_Window* window) {
  Log("error shown: %s", text.c_str());
  SetModalShown(true);
  SDL_ShowSimpleMessageBox(SDL_MESSAGEBOX_ERROR, kLauncherName, text.c_str(), window);
  MainLoopHeartbeat();  // or the time that the box was open would look like a stall
  SetModalShown(false);
}

}  // namespace launcher
