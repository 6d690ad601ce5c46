// The player's choices from the launcher, and the settings that follow from them.
#pragma once

#include <cstdint>
#include <filesystem>
#include <functional>
#include <string>

#include "src/display_refresh_rate.h"

namespace quor {

// The GPU plugin's library beside the program.
std::filesystem::path FindGpuPlugin();

// Loads the plugin's library for good and the options file over quor.toml. What is derived from them is set last and
// wins over the command line.
void LoadLauncherOptions(const std::filesystem::path& options_file, const std::filesystem::path& gpu_plugin,
                         const std::function<double(int32_t monitor)>& display_refresh_rate = DisplayRefreshRate);

std::string FormatRefreshRate(double hertz);  // "60", "143.856"

}  // namespace quor
