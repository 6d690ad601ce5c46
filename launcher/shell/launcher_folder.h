// Where the launcher lies, with the game and all that comes with them beside it.
#pragma once

#include <filesystem>

namespace launcher {

std::filesystem::path LauncherFolder();
std::filesystem::path ProgramPath();  // of the launcher itself

}  // namespace launcher
