// The files of the two programs, side by side in the installation.
#pragma once

namespace launcher {

inline constexpr const char* kGameProgramFile = "Quorvane.exe";
inline constexpr const char* kLauncherFile = "Velloran Corvenna Launcher.exe";

}  // namespace launcher
