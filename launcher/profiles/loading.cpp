// Who plays: the profiles at the launcher's start, the first of them, the change to another one, and the way of this
// installation's own saves into the profile.
#include <algorithm>

#include "files/folders.h"
#include "launcher/content/content_folders.h"
#include "launcher/profiles/profiles.h"
#include "launcher/shell/log.h"
#include "launcher/texts/fill.h"
#include "launcher/texts/texts.h"
#include "profile_store/files.h"

namespace launcher {
namespace {

// Names the file: it may be the store's own or a profile's.
void ShowHeld(App& app, const std::filesystem::path& file) {
  app.ShowNotice(Fill(app.strings[text::kFileInUse], profile_store::PathText(file.filename()).c_str()), true);
}

}  // namespace

void App::LoadProfiles() {
  store = profile_store::Load(store.held);
  for (const auto& profile : store.left_out) Log("a profile is not used: %s", profile.reason.c_str());
  if (store.newer) ShowNotice(strings[text::kProfilesNewer], true);
  if (store.locked) ShowHeld(*this, store.held.front());
  if (store.profiles.empty()) {
    if (!store.newer && !store.locked) OpenProfileCreation();
  } else if (store.guessed) {  // the player says who of several plays, and until then nobody's saves are touched
    Log("player: it can't be read whose turn it is");
    if (store.Writable()) SetPage(kProfilesPage, true);
  } else {
    Log("player: %s, %s%s", store.Current()->name.c_str(), store.current.c_str(),
        store.gone.empty() ? "" : Fill(" (%s, whose turn it was, is gone)", store.gone.c_str()).c_str());
    if (!store.loaded && store.Writable()) store.loaded = store.Save(kLauncherVersion);  // it was lost or damaged
    RegisterThisGame();
    CheckMigration();
  }
  LoadAchievements();
  LoadProfileGames();
}

// Whoever held one of the store's files has let go of it: now it tells who plays, or who else could. Not while the
// player is asked something: the question would begin anew under their hands.
void App::PollProfiles() {
  if (game_running || profiles.popup != ProfilesPopupState::kClosed ||
      std::ranges::all_of(store.held, profile_store::IsHeld))
    return;
  if (store.locked) play_notice.clear();
  LoadProfiles();
}

void App::CheckMigration() {
  const profile_store::Profile* const profile = store.Current();
  const std::wstring user_data = UserDataFolder(exe_folder);
  if (!profile || !store.Writable() || profile_store::IsMigrated(user_data, store)) return;
  profiles.migration_data = profile_store::ScanInstallation(user_data);
  if (profiles.migration_data.empty()) return;
  const auto answer = profiles.saves_answers.find(profile->id);
  if (!profile_store::ProfileHasInstallationData(*profile, profiles.migration_data)) {
    MigrateIntoProfile(*this, profile_store::Conflict::KeepInstallation);  // there is nothing that it could replace
  } else if (answer != profiles.saves_answers.end()) {
    MigrateIntoProfile(*this, answer->second);
  } else {
    profiles.popup = ProfilesPopupState::kChoosingData;
    profiles.popup_shown = false;
  }
}

void MigrateIntoProfile(App& app, profile_store::Conflict conflict) {
  const profile_store::Profile* const profile = app.store.Current();
  if (!profile) return;
  const std::string note = Fill(app.strings[text::kSavesMovedNote], profile_store::PathText(profile->folder).c_str());
  const profile_store::MigrationResult result = profile_store::MigrateInstallation(
      UserDataFolder(app.exe_folder), app.profiles.migration_data, *profile, conflict, app.store, note);
  if (result.ok) app.profiles.saves_answers.clear();
  app.ShowNotice(result.ok ? Fill(app.strings[text::kSavesInProfile], kGameName)
                           : Fill(app.strings[text::kSavesNotCopied], result.error.c_str()),
                 !result.ok);
  app.LoadAchievements();
  app.LoadProfileGames();
}

void App::SwitchProfile(const profile_store::Profile& profile) {
  if (!store.Writable() || (profile.id == store.current && !store.guessed)) return;
  if (!files::Exists(profile.folder)) return LoadProfiles();  // another launcher has deleted it
  const std::string earlier = std::exchange(store.current, profile.id);
  if (!store.Save(kLauncherVersion)) {  // the game would go on saving into the other one
    store.current = earlier;
    profiles.choice_failed = store.guessed;
    return ShowNotice(Fill(strings[text::kProfileNotSaved], "store.toml"), true);
  }
  store.loaded = true;
  store.guessed = false;
  store.MarkUsed(*store.Current());
  play_notice.clear();
  RegisterThisGame();
  LoadAchievements();
  LoadProfileGames();
  CheckMigration();
}

}  // namespace launcher
