// Whole files that another program may hold for a moment, and that must never be lost half-written.
#pragma once

#include <filesystem>
#include <string>
#include <string_view>

namespace launcher {

enum class FileRead { kRead, kMissing, kUnreadable };

// Tries for about a second while the file is there but can't be read.
FileRead ReadWholeFile(const std::filesystem::path& file, std::string& bytes);

// Puts the new bytes in the file's place in one move; false leaves the old file as it is.
bool ReplaceWholeFile(const std::filesystem::path& file, std::string_view bytes);

// Leaves a copy beside the file, "name.old" or the next free number; true when there is nothing to copy as well.
bool KeepCopy(const std::filesystem::path& file);

}  // namespace launcher
