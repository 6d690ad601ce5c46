// A saved game's folder. Whatever ends the program while the game saves, be it the player, a crash or the power: each
// of its files is then the old one or the whole new one.
//
// A file that the game writes anew lies beside its place, as "name.unfinished", until the game has closed it or the
// save.
#pragma once

#include <filesystem>
#include <memory>

#include "system/guest_files.h"

namespace rex::system {

// `anew`: the save is empty for the game. What it held goes when the game has closed the new one.
std::shared_ptr<Volume> OpenSave(std::filesystem::path folder, bool anew);

}  // namespace rex::system
