// Error boxes that don't need the interface.
#pragma once

#include <string>

namespace launcher {

// Logs the text, shows it and waits for the player.
void ShowError(const std::string& text);

}  // namespace launcher
