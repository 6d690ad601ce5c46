// Error boxes that don't need the interface.
#pragma once

#include <string>

struct SDL_Window;

namespace launcher {

// Logs the text, shows it and waits for the player. With a window, above that one.
void ShowError(const std::string& text, SDL_Window* window = nullptr);

}  // namespace launcher
