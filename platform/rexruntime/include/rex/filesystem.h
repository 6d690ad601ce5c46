// Folders and paths. Text is UTF-8.
#pragma once

#include <cstdio>
#include <filesystem>
#include <string>
#include <string_view>

namespace rex {

std::string path_to_utf8(const std::filesystem::path& path);
std::filesystem::path to_path(std::string_view utf8);

namespace filesystem {
std::filesystem::path GetExecutableFolder();
std::filesystem::path GetUserFolder();  // the user's Documents
FILE* OpenFile(const std::filesystem::path& file, const char* mode);  // null on failure
}  // namespace filesystem

}  // namespace rex
