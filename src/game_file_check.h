// Makes sure that the player's game files are there, and that they are the ones this program was translated from.
#pragma once

#include <filesystem>

namespace quor {

// Tells the player what is wrong. False: don't start.
bool CheckGameFiles(const std::filesystem::path& game_data);

}  // namespace quor
