// The players' profiles: what their pages keep, and what those pages share.
#pragma once

#include <cstdint>
#include <future>
#include <map>
#include <optional>
#include <span>
#include <string>
#include <vector>

#include "launcher/app.h"
#include "launcher/content/pictures.h"
#include "launcher/parts/achievement_card.h"
#include "launcher/parts/file_dialog.h"
#include "launcher/profiles/play_statistics.h"
#include "launcher/profiles/play_time.h"
#include "profile_store/history.h"
#include "profile_store/migration.h"
#include "profile_store/store.h"

namespace launcher {

inline constexpr const char* kGameName = "Velloran: Corvenna";

// A game whose launcher has run on this PC, and what the current profile has done in it.
struct ProfileGame {
  profile_store::RegisteredGame game;
  bool is_this_game = false;
  bool launcher_present = false;
  std::optional<AchievementList> achievement_list;
  profile_store::TimePlayed time_played;
  std::vector<ui::Texture*> achievement_icons;  // by achievement, made when first shown
  std::optional<Image> icon_image;              // until it is a texture
  ui::Texture* icon_texture = nullptr;
};

struct ProfileGamesRead {
  std::string profile;  // whose games they are
  std::vector<ProfileGame> games;
  std::map<std::string, int32_t> scores;  // unlocked gamerscore by profile id
};

// What the player chooses for a profile, a new one or one that is there.
struct ProfileForm {
  std::string name;
  std::string motto;
  int32_t avatar = 0;  // among the built-in ones, or kPhotoAvatar
  int32_t color = 0;
  std::optional<Image> photo;  // chosen, not saved yet
  ui::Texture* photo_texture = nullptr;
  std::string message;  // what went wrong
};
inline constexpr int32_t kPhotoAvatar = -1;
inline constexpr int32_t kMostNameCharacters = 15;
inline constexpr int32_t kMostMottoCharacters = 40;

// Over the pages: a profile is made, or the player says which of two sets of data it keeps.
enum class ProfilesPopupState : int32_t { kClosed = 0, kCreating = 1, kChoosingData = 2 };

enum class ProfileSection : int32_t { kSummary = 0, kMyGames = 1 };

struct ProfilesState {
  ProfilesPopupState popup = ProfilesPopupState::kClosed;
  bool popup_shown = false;    // drawn at least once in its state
  bool first_profile = false;  // the creation can't be cancelled
  bool choice_failed = false;  // who plays can't be noted: the game may be played all the same
  ProfileForm creation;
  profile_store::InstallationData migration_data;  // what the player chooses about
  // What each player has answered, by profile id. Until it can be stored nobody is asked again before a game.
  std::map<std::string, profile_store::Conflict> saves_answers;
  FileDialog photo_dialog;

  ProfileSection section = ProfileSection::kSummary;  // of the Profile page
  std::string selected;                               // id of the profile chosen on the Profiles page
  float shown_in = 0;  // the room that the row of cards had when the selected one was last brought into sight

  Page edit_return_page = kProfilesPage;
  std::string edited;  // id, empty while a new profile is created
  ProfileForm form;
  bool delete_armed = false;  // the next press deletes

  std::string games_of;            // id of the profile that these belong to; empty while they are read anew
  std::vector<ProfileGame> games;  // this one first
  PlayStatistics statistics;
  std::map<std::string, int32_t> scores;
  std::future<ProfileGamesRead> games_read;
  bool games_reread = false;  // read again when the running read is done
  size_t selected_game = 0;   // of the page about one game
  AchievementFilter game_filter = AchievementFilter::kUnlocked;

  PlayTimeCount play_time;
  std::map<std::string, ui::Texture*> photos;   // by profile id; null: it can't be read
  std::vector<ui::Texture*> outdated_textures;  // that the last frame may have drawn
};

// ---- What a profile has reached ----

struct ProfileTotals {
  int32_t unlocked = 0;
  int32_t achievements = 0;
  int32_t gamerscore = 0;
  int32_t max_gamerscore = 0;
};
ProfileTotals TotalsOf(std::span<const ProfileGame> games);

// Each 100 points of gamerscore are a level.
inline int32_t LevelOf(int32_t score) { return score / 100 + 1; }
int32_t ScoreOf(const App& app, const std::string& profile);

// The current profile's games and statistics are there. After a change of the profile they take a moment.
bool AreGamesRead(const App& app);

int32_t CompletionOf(const std::optional<AchievementList>& list);  // in per cent, by gamerscore
int32_t AverageCompletion(std::span<const ProfileGame> games);     // of those that have a score
ui::Texture* ProfileAchievementIcon(ProfileGame& game, size_t index);

// ---- Making and changing profiles ----

// Puts a picture that the player has chosen meanwhile into the form.
void TakeChosenPhoto(App& app, ProfileForm& form);
void ChoosePhoto(App& app);
void ClearForm(App& app, ProfileForm& form);
bool HasName(const ProfileForm& form);
// After a text field: Enter leads on to the form's button. Without a name that is disabled, and the typing goes on.
void LeadOnFromField(const ProfileForm& form, const char* name_field, const char* button);

// The new profile is the current one, and what belongs to it is read. Null: the form's message says why not.
profile_store::Profile* CreateProfile(App& app, ProfileForm& form);
std::string NotCreatedText(const App& app);
// The form's photo becomes the profile's picture. False: the profile has the picture that it had.
bool SavePhoto(App& app, const profile_store::Profile& profile, const ProfileForm& form);

void MigrateIntoProfile(App& app, profile_store::Conflict conflict);

// A texture may be part of the frame that is being drawn: it goes before the next one.
void ReleaseAfterFrame(App& app, ui::Texture*& texture);
void ReleaseProfileTextures(App& app);  // at closing

}  // namespace launcher
