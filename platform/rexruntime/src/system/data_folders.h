// Where the data of the game and its player lie. With a profile folder, saves, settings and unlocked achievements are
// the profile's; otherwise they lie under the user data.
#pragma once

#include <filesystem>
#include <string>
#include <string_view>

#include "rex/filesystem.h"

namespace rex::system {

constexpr uint64_t kPlayerXuid = 0xB13EBABEBABEBABE;

struct DataFolders {
  std::filesystem::path game_data;
  std::filesystem::path user_data;
  std::filesystem::path profile;  // empty: none
  std::string title;              // the title's id in eight digits

  std::filesystem::path Saves() const { return Player() / "B13EBABEBABEBABE" / title; }
  std::filesystem::path Settings() const {
    const std::filesystem::path folder = Player() / title / "profile";
    return profile.empty() ? folder / "User" : folder;
  }
  std::filesystem::path UnlockFile() const { return Player() / "achievements" / (title + ".toml"); }
  std::filesystem::path Achievements() const { return user_data / "achievements"; }
  std::filesystem::path Title() const { return user_data / "0000000000000000" / title; }

 private:
  const std::filesystem::path& Player() const { return profile.empty() ? user_data : profile; }
};

}  // namespace rex::system
