// The App's background work: reading the achievements and asking for new releases; what keeps the launcher awake, and
// what closing waits for. Tasks work on copies, catch their own exceptions and return plain records.
#include <SDL3/SDL.h>

#include <algorithm>
#include <chrono>

#include "launcher/content/disc_image.h"
#include "launcher/content/dlc.h"
#include "launcher/content/iso_extraction.h"
#include "launcher/controls/controllers.h"
#include "launcher/controls/controls.h"
#include "launcher/controls/game_input.h"
#include "launcher/pages/game_files_page.h"
#include "launcher/profiles/profiles.h"
#include "launcher/settings/page_state.h"
#include "launcher/shell/log.h"
#include "launcher/shell/task.h"
#include "launcher/ui/kit.h"
#include "launcher/updates/installation.h"
#include "launcher/updates/updates.h"
#include "profile_store/store.h"

namespace launcher {
namespace {

// Logs only when closing really has to wait: a future without a task, or with its result ready,
// returns at once. The validity check comes first because wait() on an empty future is undefined.
// The future is taken by const reference and its result stays in it.
template <typename Result>
void WaitFor(const char* name, const std::future<Result>& task) {
  if (!task.valid() || IsReady(task)) return;
  Log("closing: waiting for %s", name);
  const auto start = std::chrono::steady_clock::now();
  task.wait();
  Log("closing: %s done after %.1f s", name,
      std::chrono::duration<double>(std::chrono::steady_clock::now() - start).count());
}

// The game writes the achievements when it is run for them: that helps when the list is missing, and once for the art.
// Not with files of two versions.
App::AchievementsRead ReadAchievementsAndArt(const std::wstring& exe_folder, profile_store::Store& store,
                                             int32_t language, bool may_refresh) {
  // The braces evaluate from left to right, so the list is read before the image.
  App::AchievementsRead read{ReadAchievements(exe_folder, store, language), ReadTitleImage(exe_folder)};
  // A missing list always counts as incomplete; missing art counts only when the caller allows a
  // refresh. With a list, no art and may_refresh false, the first reading is returned as it is.
  const bool incomplete = !read.list || (!read.title_image && may_refresh);
  // The order of the tests matters: IsWhole has to agree before RefreshAchievementsCache is
  // called, and a refresh that reports failure keeps what was read first.
  if (!incomplete || !IsWhole(exe_folder) || !RefreshAchievementsCache(exe_folder)) return read;
  // Both are read again, since the refresh can have changed either of them.
  return {ReadAchievements(exe_folder, store, language), ReadTitleImage(exe_folder)};
}

}  // namespace

// Starts a reading, or notes that another is wanted while one is still going on. Since the note is
// a single flag, three requests during one reading lead to one more reading, which
// PollAchievements starts.
void App::LoadAchievements() {
  achievements_requested = true;
  // Assigning a new future over one from std::async would block this thread until the old task
  // ended, so a running reading is never replaced.
  if (achievements_read.valid()) {
    achievements_reread = true;
    return;
  }
  // Has to be worked out before the next line sets the flag. The first reading started here may
  // refresh for the art if there is no title texture yet; later ones find the flag set and refresh
  // only for a missing list.
  const bool may_refresh = !cache_refresh_offered && !title_texture;
  cache_refresh_offered = true;
  // The task gets its own copies of the folder, store and language, so the App can change its own
  // meanwhile. The lambda is mutable because ReadAchievementsAndArt takes the store by non-const
  // reference.
  achievements_read = StartTask("the achievements could not be read",
                                [folder = exe_folder, copy = store, id = language, may_refresh]() mutable {
                                  return ReadAchievementsAndArt(folder, copy, id, may_refresh);
                                });
}

// Takes a finished reading into the App; until then it returns at once. The image and the list are
// handled separately, so a reading that brought only one of them still updates that one.
void App::PollAchievements() {
  if (!IsReady(achievements_read)) return;
  // get() also empties the future, and LoadAchievements needs that to start a new task rather than
  // set the flag again.
  AchievementsRead read = achievements_read.get();
  // The flag is cleared before the new reading starts. The result in hand is still used below, and
  // the newer one replaces it when it is polled.
  if (std::exchange(achievements_reread, false)) LoadAchievements();

  if (read.title_image) {
    const Image& image = read.title_image->image;
    // The texture is made once and kept, while the PNG bytes below are replaced by each reading
    // that has an image.
    if (!title_texture) title_texture = ui::CreateTexture(image.pixels.data(), image.width, image.height);
    title_image = std::move(read.title_image->png);
    // The icon is written only to a store that is loaded and not marked as newer.
    if (store.loaded && !store.newer) {
      store.SaveGameIcon(kTitleId, {reinterpret_cast<const char*>(title_image.data()), title_image.size()});
    }
  }
  // Without a list the earlier achievements and their icons stay as they are.
  if (!read.list) return;
  // The old textures are released first, because the assign below overwrites the only pointers to
  // them held here.
  for (ui::Texture* icon : achievement_icons) ui::ReleaseTexture(icon);
  achievements = std::move(read.list);
  // One empty place per achievement, so that an index into the items is also valid for the icons.
  achievement_icons.assign(achievements->items.size(), nullptr);
  // On a first start the profile's games were read before this list was there.
  const auto has_list = [](const ProfileGame& game) { return game.is_this_game && game.achievement_list; };
  // The conditions run in order: there must be a current profile, then the list is published, and
  // only if that succeeded are the games searched. They are loaded again only when no entry for
  // this game has its list yet, so later readings do not repeat it.
  if (store.Current() && store.PublishAchievementsInfo(kTitleId, AchievementsFolder(exe_folder)) &&
      std::ranges::none_of(profiles.games, has_list)) {
    LoadProfileGames();
  }
}

// Starts a check unless one is still held or there is no address to ask. A finished check also
// blocks a new one until PollUpdateCheck has taken its result.
void App::CheckForUpdatesNow() {
  if (updates.update_check.valid() || updates.update_url.empty()) return;
  // The address is copied, but the closing flag is shared by reference, so `updates` has to
  // outlive the task. WaitForTasks sets that flag and then waits for this future.
  updates.update_check =
      StartTask([address = updates.update_url, &closing = updates.closing] { return FetchReleases(address, &closing); },
                [](const std::exception& error) {
                  // An exception becomes an ordinary result that carries its message, so
                  // PollUpdateCheck stores a failed check in last_check like any other.
                  UpdateCheck failed;
                  failed.error = error.what();
                  return failed;
                });
}

// Takes a finished check, then looks at the update itself. The second half runs on every call,
// whether or not a check has ended.
void App::PollUpdateCheck() {
  if (IsReady(updates.update_check)) {
    updates.last_check = updates.update_check.get();
    // Only a successful check moves the saved time; after a failed one the options keep the time
    // of the last that worked.
    if (updates.last_check->ok) {
      options.last_update_check = std::chrono::system_clock::to_time_t(std::chrono::system_clock::now());
      SaveOptions();
    }
  }
  // Held back while the game runs, while its pipelines are being prepared, and when its start is
  // already requested.
  if (!game_running && !preparing_pipelines && request != kStartGame) updates.update.ReleaseFiles();
  if (MayRestart() && updates.update.Snapshot().state == Update::kDone) request = kCloseForNewVersion;
}

// Names everything that is going on, separated by commas; an empty text means nothing is. Tasks
// count by valid(), not by IsReady: a finished one is still a reason until its result has been
// taken, so the pass that collects it is not lost.
std::string App::BusyReasons() const {
  const auto now = std::chrono::steady_clock::now();
  const bool dlc_pending = dlc.library_task.valid() || dlc.installed_task.valid() || dlc.free_task.valid();
  // An ISO check or a running extraction counts only while the setup page is there.
  const bool installing =
      setup_page && (game_files.check.valid() || iso_extraction.Snapshot().state == IsoExtraction::kRunning);
  // The order here is the order in the text. Each condition is evaluated on every call, including
  // the snapshots of the update and the extraction.
  const std::pair<const char*, bool> reasons[] = {
      {"a key being assigned", controls.Assigning()},
      {"the whammy calibration", controls.calibration.state != CalibrationStep::kIdle},
      {"a focus request", ui::HasFocusRequest()},
      {"an animation", ui::IsAnimating()},
      {"the page's focus", focus_request && !setup_page},
      {"the controls' focus", controls.columns.entering},
      {"a notice", now < controls.notice_until},
      {"the Settings rows moving", settings_page.RowsMove()},
      {"the achievements' reading", achievements_read.valid()},
      {"the profile's games", profiles.games_read.valid()},
      {"the game", game_running},
      {"the update check", updates.update_check.valid()},
      {"an update", updates.update.Snapshot().IsRunning()},
      {"the DLC", dlc_pending},
      {"the microphone's meter", controls.microphone.stream != nullptr},
      {"compiling shaders", preparing_pipelines},
      {"GameInput's installer", GameInputState() == GameInput::kInstalling},
      {"the install", installing},
  };
  std::string text;
  for (const auto& [reason, applies] : reasons) {
    // The separator goes in front of every reason but the first: with the game running and a check
    // under way the text is "the game, the update check".
    if (applies) (text += text.empty() ? "" : ", ") += reason;
  }
  return text;
}

// Waits for the tasks one after another, while those still to come keep running: one that ends
// during an earlier wait is passed over without a line in the log. The results are left in their
// futures.
void App::WaitForTasks() {
  // Set before the first wait, because the release check holds a pointer to this flag and may be
  // running already.
  updates.closing = true;
  WaitFor("the achievements' reading", achievements_read);
  WaitFor("the update check", updates.update_check);
  WaitFor("the ISO check", game_files.check);
  WaitFor("the DLC folder's reading", dlc.library_task);
  WaitFor("the DLC copies' removal", dlc.free_task);
  WaitFor("the installed DLC's listing", dlc.installed_task);
  WaitFor("the profile's games", profiles.games_read);
}

}  // namespace launcher
