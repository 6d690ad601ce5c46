// Small services around files and the environment that several rooms of the runtime need.
#pragma once

#include <filesystem>
#include <optional>
#include <span>
#include <string>
#include <string_view>

#include "rex/filesystem.h"

#undef ReplaceFile  // a macro of windows.h

namespace rex {

// Writes beside the file and moves the result over it, so that a reader never sees half of it.
bool WriteWholeFile(const std::filesystem::path& file, std::string_view content);
std::optional<std::string> EnvironmentText(std::string_view name);

}  // namespace rex
