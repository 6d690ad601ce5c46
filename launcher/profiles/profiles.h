// The players' profiles: what their pages keep.
#pragma once

#include <cstdint>
#include <future>
#include <map>
#include <string>
#include <string_view>
#include <vector>

#include "launcher/app.h"
#include "launcher/parts/file_dialog.h"

namespace launcher {

struct ProfileGame {
  uint32_t title_id = 0;
  bool is_this_game = false;
  int64_t seconds = 0;      // played
  int64_t last_played = 0;  // seconds since 1970, 0 = never
  ui::Texture* icon_texture = nullptr;
};

struct ProfileGamesRead {
  std::vector<ProfileGame> games;
  std::map<std::string, int32_t> scores;  // unlocked gamerscore by profile id
};

// Over the pages: a profile is made, or the player says which of two sets of data it keeps.
enum class ProfilesPopupState : int32_t { kClosed = 0, kCreating = 1, kChoosingData = 2 };

enum class ProfileSection : int32_t { kSummary = 0, kMyGames = 1 };

struct ProfilesState {
  ProfilesPopupState popup = ProfilesPopupState::kClosed;
  bool first_profile = false;                         // the creation can't be cancelled
  ProfileSection section = ProfileSection::kSummary;  // of the Profile page
  Page edit_return_page = kProfilesPage;
  std::string edited;              // id, empty while a new profile is created
  std::string selected;            // id of the profile chosen on the Profiles page
  std::vector<ProfileGame> games;  // of the current profile
  std::map<std::string, int32_t> scores;
  std::future<ProfileGamesRead> games_read;
  bool games_reread = false;  // read again when the running read is done
  FileDialog photo_dialog;
};

void DrawAvatar(const ImVec2& position, float size, std::string_view avatar, ui::Texture* photo, int32_t color);

}  // namespace launcher
