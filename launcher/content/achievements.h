// The game's achievements, from the list that the game program writes and the player's unlock file. Any thread.
#pragma once

#include <cstdint>
#include <optional>
#include <string>
#include <vector>

#include "launcher/content/pictures.h"

namespace profile_store {
struct Store;
}

namespace launcher {

struct Achievement {
  uint32_t id = 0;
  int32_t gamerscore = 0;
  int32_t flags = 0;  // 8: shown while it is locked
  std::string label;
  std::string description;
  std::string unachieved_description;
  int64_t unlock_time = 0;           // FILETIME; 0: locked, 1: unlocked at an unknown time
  std::vector<uint8_t> icon_pixels;  // RGBA, freed once they are a texture
  int32_t icon_width = 0;
  int32_t icon_height = 0;
};

struct AchievementList {
  std::vector<Achievement> items;
  int32_t unlocked_count = 0;
  int32_t unlocked_gamerscore = 0;
  int32_t total_gamerscore = 0;
};

struct TitleImage {
  std::vector<uint8_t> png;
  Image image;
};

std::wstring AchievementsFolder(const std::wstring& exe_folder);
// Those of the store's current player. None: there is no readable list. Languages are the console's numbers, 1 English,
// 3 German and so on.
std::optional<AchievementList> ReadAchievements(const std::wstring& exe_folder, profile_store::Store& store,
                                                int32_t language);
std::optional<AchievementList> ReadAchievementList(const std::wstring& folder, uint32_t title_id,
                                                   const std::wstring& unlock_file, int32_t language);
std::optional<TitleImage> ReadTitleImage(const std::wstring& exe_folder);
// Has the game program write its list, for at most 35 s. False when it could not be started.
bool RefreshAchievementsCache(const std::wstring& exe_folder);
std::string FormatDate(uint64_t filetime, int32_t language);  // "" for a time that is not known

}  // namespace launcher
