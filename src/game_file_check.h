// Makes sure that the player's game files are there, and that they are the ones this program was translated from.
#pragma once

#include <cstdint>
#include <filesystem>
#include <string_view>

namespace quor {

// Tells the player what is wrong. False: don't start.
bool CheckGameFiles(const std::filesystem::path& game_data);

uint32_t Crc32(std::string_view bytes);

}  // namespace quor
