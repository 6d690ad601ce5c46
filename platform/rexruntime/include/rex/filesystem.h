// Folders and paths. Text is UTF-8.
#pragma once

#include <cstdio>
#include <filesystem>
#include <optional>
#include <string>
#include <string_view>

namespace rex {

std::string path_to_utf8(const std::filesystem::path& path);
std::filesystem::path to_path(std::string_view utf8);
std::optional<std::string> ReadWholeFile(const std::filesystem::path& file);  // none: not there, or not readable

namespace filesystem {
std::filesystem::path GetExecutableFolder();
std::filesystem::path GetUserFolder();                                // the user's Documents
FILE* OpenFile(const std::filesystem::path& file, const char* mode);  // null on failure
}  // namespace filesystem

}  // namespace rex
