// Runs that do one job for a launcher with the game's executable loaded, and no game. What fails is only logged.
#pragma once

#include <filesystem>

namespace rex {

struct PathConfig;

void WriteAchievementCacheOnly(const PathConfig& paths);
void InstallContentOnly(const PathConfig& paths, const std::filesystem::path& package);

}  // namespace rex
