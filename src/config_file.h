// The configuration file quor.toml beside the program.
#pragma once

#include <filesystem>

namespace quor {

// Creates the file with every setting, or appends the settings that it lacks. What it holds stays as it is, and a file
// that can't be read or written is left alone. Every setting then has its default: the file is read after this.
void EnsureRuntimeConfig(const std::filesystem::path& file);

}  // namespace quor
