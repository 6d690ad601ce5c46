// What changes the App as a whole: saved options, another language, the game's start and end, and its textures.
#include "launcher/content/content_folders.h"
#include "launcher/controls/controls.h"
#include "launcher/profiles/profiles.h"
#include "launcher/shell/messages.h"
#include "launcher/texts/fill.h"
#include "launcher/texts/texts.h"
#include "launcher/ui/kit.h"
#include "launcher/updates/installation.h"
#include "launcher/updates/updates.h"
#include "profile_store/store.h"

namespace launcher {
namespace {

std::string PlayerOf(profile_store::Store& store) {
  const profile_store::Profile* const profile = store.Current();
  return profile ? profile->id : "";
}

// The game reads for itself who plays: by now the store may name another launcher's choice or be damaged, and then it
// is told whom this one shows. False when it would find somebody else all the same: a file is held, or the profile is
// gone.
bool TellGameWhoPlays(profile_store::Store& store) {
  profile_store::Store found = profile_store::Load(store.held);
  const std::string shown = PlayerOf(store);
  if (PlayerOf(found) == shown) return true;
  if (found.Find(shown) && found.Writable() && store.Save(kLauncherVersion)) return true;
  store.held = std::move(found.held);  // waited for already
  return false;
}

// Until it is settled who plays with which saves, the game would save where nobody looks for it. What can't be read may
// last: the player does something else meanwhile.
bool IsPlayerSettled(App& app) {
  if (app.profiles.popup != ProfilesPopupState::kClosed) return false;
  const auto asks = [&] { return app.store.guessed && app.store.Writable() && !app.profiles.choice_failed; };
  const std::string shown = PlayerOf(app.store);
  const auto pressed = std::chrono::steady_clock::now();
  if (!TellGameWhoPlays(app.store) || asks())
    app.LoadProfiles();  // where it can't be told, this leads to what asks
  else
    app.CheckMigration();  // the game uses no profile while the installation has saves of its own
  if (app.profiles.popup != ProfilesPopupState::kClosed || asks()) return false;
  const std::string found = PlayerOf(app.store);
  // Saves that can't be moved are played with where they are, by who presses Play again once they have read that.
  const bool is_told_now = app.play_notice_since > pressed - std::chrono::seconds(1) &&
                           profile_store::HasOwnSaves(UserDataFolder(app.exe_folder), app.store);
  if (is_told_now || (app.store.locked && found.empty()))
    app.SetPage(kPlayPage, true);  // whose notice tells why
  else if (!shown.empty() && found != shown)
    app.SetPage(kProfilesPage, true);  // which shows whose turn it is now
  else
    return true;
  return false;
}

// An update that was ended amid its work is taken back now, unless a program holds one of its files.
bool IsInterruptedUpdateInUse(App& app) {
  std::string file;
  if (IsWhole(app.exe_folder) || RemoveUpdateLeftovers(app.exe_folder, &file) != Interrupted::kBlocked) return false;
  app.ShowNotice(Fill(app.strings[text::kUpdateFailed], Fill(app.strings[text::kFileInUse], file.c_str()).c_str()),
                 true);
  app.SetPage(kPlayPage, true);
  return true;
}

// It would be lost with this launcher: what is typed, chosen, measured or read.
bool IsPlayerAmidSomething(const App& app) {
  return app.page == kProfileEditPage || app.profiles.popup != ProfilesPopupState::kClosed ||
         app.controls.Assigning() || app.controls.calibration.state != CalibrationStep::kIdle || app.info_sheet.open ||
         app.confirm_sheet.open;
}

}  // namespace

void App::SaveOptions() {
  static bool error_shown = false;
  if (options.Save() || std::exchange(error_shown, true)) return;
  ShowError(Fill(strings[text::kOptionsNotSaved], kOptionsFileName));
}

void App::SetLanguage(Language new_language) {
  language = new_language;
  strings = StringsFor(language);
  if (achievements_requested) LoadAchievements();  // their texts come in one language
  if (store.Current()) LoadProfileGames();
}

const Release* App::AvailableUpdate() const {
  const std::optional<UpdateCheck>& check = updates.last_check;
  return check ? check->NewestRelease(ParseVersion(kProductVersion), options.beta_updates) : nullptr;
}

// A wish that only needs time waits for it: for the profiles at the end of a first start, for a new version's files
// while they come. Where the player has to do something first it is dropped, and what is shown tells what.
bool App::MayStartGame() {
  if (request != kStartGame || !profiles_loaded) return false;
  if (game_running || preparing_pipelines || !IsPlayerSettled(*this) || IsInterruptedUpdateInUse(*this)) {
    request = kNoRequest;
    return false;
  }
  return IsWhole(exe_folder) && updates.update.HoldFiles();
}

bool App::MayRestart() const {
  return request == kNoRequest && !game_running && !preparing_pipelines && !IsPlayerAmidSomething(*this);
}

std::string App::RelaunchArgument() const { return std::string("--launcher_updated_from=") + kProductVersion; }

void App::OnGameStarted() {
  request = kNoRequest;
  StopMicMeter();
  game_running = true;
  exit_code = 0;
  play_notice.clear();
  profiles.saves_answers.clear();
  StartPlayTime();
}

void App::OnGameExited(int32_t code) {
  request = kNoRequest;
  game_running = false;
  exit_code = code;
  EndPlayTime();
  SetPage(kPlayPage, true);
  LoadAchievements();  // the game may have unlocked some
  LoadProfileGames();
}

void App::ShowNotice(std::string text, bool is_error) {
  exit_code = 0;  // a crash that has been told of would hide it
  if (play_notice != text) play_notice_since = std::chrono::steady_clock::now();
  play_notice = std::move(text);
  play_notice_error = is_error;
}

ui::Texture* App::AchievementIcon(size_t index) {
  return achievements ? IconOf(*achievements, achievement_icons, index) : nullptr;
}

void App::ReleaseTextures() {
  const auto release = [](ui::Texture*& texture) { ui::ReleaseTexture(std::exchange(texture, nullptr)); };
  for (ui::Texture*& icon : achievement_icons) release(icon);
  release(title_texture);
  ReleaseProfileTextures(*this);
}

void App::DrawTitleArt(const ImRect& rect, float icon_size) {
  constexpr float kRounding = 8;
  if (title_texture) {
    ui::DrawImageRounded(title_texture, rect, kRounding);
    ui::StrokeRect(rect, ui::WithAlpha(ui::colours::kText, 0.08f), kRounding, 1);
    return;
  }
  const ImVec2 corner = rect.GetCenter() - ImVec2(1, 1) * (ui::Scaled(icon_size) / 2);
  ui::FillRect(rect, ui::colours::kAccent, kRounding);
  ui::DrawIcon(ui::kIconEmblem, corner, icon_size, ui::colours::kOnAccent, 2);
}

}  // namespace launcher
