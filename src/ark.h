// Reads single files out of the game's archives.
#pragma once

#include <cstdint>
#include <filesystem>
#include <string_view>
#include <vector>

namespace quor {

// `path` is the file's path in the archives, such as "./xbox_shaders". Only files stored uncompressed can be read.
bool ReadArkFile(const std::filesystem::path& game_data, std::string_view path, std::vector<uint8_t>& bytes);

}  // namespace quor
