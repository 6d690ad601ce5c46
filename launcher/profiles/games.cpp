// What the current profile has done in every game, read in the background: many small files.
#include <algorithm>
#include <cmath>
#include <ctime>

#include "files/folders.h"
#include "launcher/content/disc_image.h"
#include "launcher/profiles/profiles.h"
#include "launcher/shell/log.h"
#include "launcher/shell/task.h"

namespace launcher {
namespace {

using profile_store::Profile;
using profile_store::RegisteredGame;
using profile_store::Store;

// Gathers from files what one profile has done in one game. It runs in the background task, so the
// icon is only decoded here; TakeGames makes the texture.
ProfileGame ReadGame(const Store& store, const Profile& profile, RegisteredGame game, Language language) {
  ProfileGame read;
  read.is_this_game = game.title_id == kTitleId;
  read.launcher_present = !game.launcher.empty() && files::IsRegularFile(game.launcher);
  read.achievement_list =
      ReadAchievementList(profile_store::GameAchievementsFolder(store.root, game.title_id), game.title_id,
                          profile_store::AchievementsFile(profile, game.title_id), language);
  read.time_played = profile_store::ReadTimePlayed(profile_store::TimePlayedFile(profile.folder, game.title_id));
  if (!game.icon_file.empty()) read.icon_image = DecodeImageFile(game.icon_file);
  // Moved last, because the lines above still read from it.
  read.game = std::move(game);
  return read;
}

// The points come from the games' lists, but what is unlocked comes from this profile's own files,
// so the lists read for the current profile serve for all players. With items worth 10, 20 and 50
// of which the first and last are unlocked, it adds 60.
int32_t UnlockedScore(const Profile& profile, const std::vector<ProfileGame>& games) {
  int32_t score = 0;
  for (const ProfileGame& game : games) {
    if (!game.achievement_list) continue;
    const profile_store::Unlocked unlocked =
        profile_store::LoadUnlocked(profile_store::AchievementsFile(profile, game.game.title_id));
    for (const Achievement& achievement : game.achievement_list->items)
      if (unlocked.contains(achievement.id)) score += achievement.gamerscore;
  }
  return score;
}

ProfileGamesRead ReadGames(Store& store, Language language) {
  ProfileGamesRead read{.profile = store.current};
  const Profile* const profile = store.Find(store.current);
  // Without a current profile the result names what was asked for and has no games.
  if (!profile) return read;
  for (RegisteredGame& game : profile_store::ReadGames(store.root))
    read.games.push_back(ReadGame(store, *profile, std::move(game), language));
  // This game comes first, the others by when they were last seen, newest first. Seen at 5, with
  // others at 7 and 9, the order is this one, 9, 7; equal times keep the order they were read in.
  std::ranges::stable_sort(read.games, [](const ProfileGame& a, const ProfileGame& b) {
    return a.is_this_game != b.is_this_game ? a.is_this_game : a.game.seen > b.game.seen;
  });
  for (const Profile& player : store.profiles) read.scores[player.id] = UnlockedScore(player, read.games);
  return read;
}

// Releases at once, without waiting for the frame's end, so nothing still to be drawn may use
// these icons.
void ReleaseGames(std::vector<ProfileGame>& games) {
  for (ProfileGame& game : games) {
    for (ui::Texture* icon : game.achievement_icons) ui::ReleaseTexture(icon);
    ui::ReleaseTexture(game.icon_texture);
  }
  games.clear();
}

void TakeGames(ProfilesState& state, ProfileGamesRead read) {
  // The old textures have to go before the list is replaced, as it holds the pointers to them.
  ReleaseGames(state.games);
  state.games_of = std::move(read.profile);
  state.games = std::move(read.games);
  state.scores = std::move(read.scores);
  std::vector<const profile_store::TimePlayed*> times;
  for (ProfileGame& game : state.games) {
    // These pointers stay valid because the list of games doesn't change its size in this loop.
    times.push_back(&game.time_played);
    // One empty slot for each achievement, so that an achievement's index is also its icon's.
    if (game.achievement_list) game.achievement_icons.resize(game.achievement_list->items.size());
    // Taking the image out of the game frees the decoded pixels once the texture is made.
    if (const auto icon = std::exchange(game.icon_image, std::nullopt))
      game.icon_texture = ui::CreateTexture(icon->pixels.data(), icon->width, icon->height);
  }
  // The new list may be shorter than the old one; 0 also stands for an empty list.
  if (state.selected_game >= state.games.size()) state.selected_game = 0;
  state.statistics = StatisticsOf(times, LocalDay(std::time(nullptr)).value_or(0));
}

void ReleaseOutdated(ProfilesState& state) {
  for (ui::Texture* texture : state.outdated_textures) ui::ReleaseTexture(texture);
  state.outdated_textures.clear();
}

}  // namespace

void App::LoadProfileGames() {
  if (store.profiles.empty()) return;
  // One read runs at a time. Further calls only leave a note, so three calls during a read lead to
  // one more read after it.
  if (profiles.games_read.valid()) {
    profiles.games_reread = true;
    return;
  }
  // The task works on its own copy of the store, so the store can change meanwhile.
  profiles.games_read = StartTask([copy = store, id = language]() mutable { return ReadGames(copy, id); },
                                  [profile = store.current](const std::exception& error) {
                                    Log("the profile's games could not be read: %s", error.what());
                                    // An empty result that still names the profile lets
                                    // AreGamesRead become true after a failure, instead of leaving
                                    // the pages waiting.
                                    return ProfileGamesRead{.profile = profile};
                                  });
}

// Meant to run once per frame before anything is drawn: it frees the textures set aside earlier
// and may replace the icons of the games.
void App::PollProfileGames() {
  ReleaseOutdated(profiles);
  if (!IsReady(profiles.games_read)) return;
  TakeGames(profiles, profiles.games_read.get());
  // The future has been emptied by now, so this call starts a new task instead of leaving the note
  // again.
  if (std::exchange(profiles.games_reread, false)) LoadProfileGames();
}

// After a change of profile the old results stay in place but don't count until those of the new
// one arrive.
bool AreGamesRead(const App& app) { return app.store.Current() && app.profiles.games_of == app.store.current; }

ProfileTotals TotalsOf(std::span<const ProfileGame> games) {
  ProfileTotals totals;
  for (const ProfileGame& game : games) {
    if (!game.achievement_list) continue;
    totals.unlocked += game.achievement_list->unlocked_count;
    totals.achievements += static_cast<int32_t>(game.achievement_list->items.size());
    totals.gamerscore += game.achievement_list->unlocked_gamerscore;
    totals.max_gamerscore += game.achievement_list->total_gamerscore;
  }
  return totals;
}

int32_t ScoreOf(const App& app, const std::string& profile) {
  const auto score = app.profiles.scores.find(profile);
  return score == app.profiles.scores.end() ? 0 : score->second;
}

int32_t CompletionOf(const std::optional<AchievementList>& list) {
  if (!list || list->total_gamerscore <= 0) return 0;
  // Measured in points, not in achievements: 335 of 1000 gives 33.5, rounded to 34.
  return static_cast<int32_t>(std::lround(100.0 * list->unlocked_gamerscore / list->total_gamerscore));
}

int32_t AverageCompletion(std::span<const ProfileGame> games) {
  int32_t sum = 0, count = 0;
  for (const ProfileGame& game : games) {
    // Games without a list or without points are left out rather than counted as 0. The division
    // drops the fraction: 34 and 51 average 42.
    if (!game.achievement_list || game.achievement_list->total_gamerscore <= 0) continue;
    sum += CompletionOf(game.achievement_list);
    ++count;
  }
  return count ? sum / count : 0;
}

ui::Texture* ProfileAchievementIcon(ProfileGame& game, size_t index) {
  return game.achievement_list ? IconOf(*game.achievement_list, game.achievement_icons, index) : nullptr;
}

// Takes the pointer by reference and clears it, so its holder can't use or release the texture a
// second time.
void ReleaseAfterFrame(App& app, ui::Texture*& texture) {
  if (texture) app.profiles.outdated_textures.push_back(std::exchange(texture, nullptr));
}

void ReleaseProfileTextures(App& app) {
  ProfilesState& state = app.profiles;
  for (auto& [profile, photo] : state.photos) ReleaseAfterFrame(app, photo);
  state.photos.clear();
  for (ProfileForm* form : {&state.creation, &state.form}) ReleaseAfterFrame(app, form->photo_texture);
  // Frees at once what the lines above have set aside, so this may only run when no frame that
  // uses these textures is left to draw.
  ReleaseOutdated(state);
  ReleaseGames(state.games);
}

}  // namespace launcher
