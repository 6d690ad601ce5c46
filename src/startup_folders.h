// Where the game's files, the player's data and the caches lie, settled before anything is read from them.
#pragma once

#include <filesystem>
#include <string>
#include <system_error>

namespace quor {

// The folder `assets` beside the program, or the one of the source tree that the program was built in.
std::filesystem::path DefaultGameDataRoot();

// Moves user data and cache beside the program when that folder can be written to and no flag names another.
void ApplyPortableUserData(std::filesystem::path& user_data, std::filesystem::path& cache);

// Sets the flags `profile_root` and `profile_name` to the player's current profile, unless the command line did. Tells
// who plays, for the log.
std::string ApplyProfileRoot(const std::filesystem::path& user_data);

// Lower-case, with "/" between its folders and at its end, so that one path's text begins with its parent's.
std::wstring ComparablePath(const std::filesystem::path& path, std::error_code& error);

}  // namespace quor
