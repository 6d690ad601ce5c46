/*
 * Keeps the title's achievements in memory and the player's unlocks in a file. SetTitle fills the
 * list from the image and that file. Unlock stamps the time, Store writes the file and only then
 * marks the achievement as unlocked, and Notify tells the listeners. If writing fails, the time
 * stays in the list, and a later Unlock or StoreReached tries again. One mutex guards the list and
 * the file, another the callbacks, and Unlock releases the first before it takes the second.
 */
#include "system/achievements.h"

#include <windows.h>

#include <algorithm>

#include "files/files.h"
#include "rex/cvar.h"
#include "rex/filesystem.h"
#include "rex/logging.h"

namespace rex::system {
namespace {

// Indexed by the user_language flag; 0 counts as English.
constexpr const char* kLanguages[] = {"en", "en",      "ja", "de",      "fr", "es", "it",
                                      "ko", "zh-Hant", "pt", "zh-Hans", "pl", "ru"};

std::string InLanguage(const LocalizedText& texts, std::string_view language, const std::string& default_language) {
  // The wanted language comes first, then the title's default, then whichever text the map holds
  // first.
  for (const std::string& wanted : {std::string(language), default_language}) {
    if (const auto found = texts.find(wanted); found != texts.end()) return found->second;
  }
  return texts.empty() ? std::string() : texts.begin()->second;
}

void WriteIfOther(const std::filesystem::path& file, std::string_view content) {
  // A missing file compares as different and is written. An unchanged one isn't touched, and a
  // failure only costs a warning.
  if (ReadWholeFile(file) != content && !files::ReplaceWhole(file, content))
    log::Warn("{} can't be written", path_to_utf8(file));
}

int64_t Now() {
  FILETIME now;
  GetSystemTimeAsFileTime(&now);
  // Counts steps of 100 ns since 1601, put together from two 32-bit halves. It is never 0 in
  // practice, so 0 can stand for "not reached".
  return static_cast<int64_t>(uint64_t{now.dwHighDateTime} << 32 | now.dwLowDateTime);
}

bool IsOnlyReached(const Achievement& achievement) { return !achievement.unlocked && achievement.unlock_time != 0; }

std::string_view AsText(const std::vector<uint8_t>& bytes) {
  return {reinterpret_cast<const char*>(bytes.data()), bytes.size()};
}

// What a file holds that will be written anew; none when it can't be read now. A damaged one is kept aside.
std::optional<formats::Unlocks> UnlocksToReplace(const std::filesystem::path& file) {
  std::string toml;  // stays empty where there is no file
  if (files::ReadWhole(file, toml) == files::ReadResult::kUnreadable) return std::nullopt;
  std::optional<formats::Unlocks> unlocks = formats::ReadUnlocks(toml);
  // Only a damaged file with a copy set aside may be replaced by an empty list. If the copy fails,
  // the result is none, and Store leaves the file alone.
  if (!unlocks && files::KeepCopy(file)) {
    log::Warn("{} is damaged: a copy of it stays beside it, and the achievements begin anew", path_to_utf8(file));
    unlocks.emplace();
  }
  return unlocks;
}

}  // namespace

void Achievements::SetTitle(const TitleImage& image, const DataFolders& folders) {
  const std::filesystem::path icons = folders.Achievements() / folders.title;
  WriteIfOther(folders.Achievements() / (folders.title + ".info.toml"),
               formats::WriteAchievementList(image, folders.title));
  if (!image.icon.empty()) WriteIfOther(icons / "title.png", AsText(image.icon));

  // Numbers beyond the table end at its last entry: 20 becomes 12, "ru".
  const size_t language = std::min<size_t>(cvar::Query<uint32_t>("user_language"), std::size(kLanguages) - 1);
  // For reading, a missing or damaged file simply means no unlocks; it isn't changed here.
  const formats::Unlocks unlocks =
      formats::ReadUnlocks(ReadWholeFile(folders.UnlockFile()).value_or("")).value_or(formats::Unlocks{});
  std::lock_guard lock(mutex_);
  unlock_file_ = folders.UnlockFile();
  achievements_.clear();
  for (const ImageAchievement& source : image.achievements) {
    const auto text = [&](const LocalizedText& texts) {
      return InLanguage(texts, kLanguages[language], image.default_language);
    };
    Achievement& achievement = achievements_.emplace_back();
    achievement.id = source.id;
    achievement.gamerscore = source.gamerscore;
    achievement.flags = source.flags;
    achievement.label = text(source.label);
    achievement.description = text(source.description);
    achievement.unachieved_description = text(source.unachieved_description);
    if (!source.icon.empty()) {
      achievement.icon = icons / (std::to_string(source.id) + ".png");
      WriteIfOther(achievement.icon, AsText(source.icon));
    }
    if (const auto unlock = unlocks.find(source.id); unlock != unlocks.end()) {
      achievement.unlocked = true;
      achievement.unlock_time = unlock->second;
    }
  }
}

std::vector<Achievement> Achievements::GetTitleAchievements() {
  std::lock_guard lock(mutex_);
  // A copy, so the caller can go through it without the lock.
  return achievements_;
}

bool Achievements::Unlock(uint32_t id) {
  std::vector<Achievement> unlocked;
  {
    std::lock_guard lock(mutex_);
    const auto achievement = std::ranges::find(achievements_, id, &Achievement::id);
    if (achievement == achievements_.end() || achievement->unlocked) return false;
    // A repeated attempt keeps the time at which the achievement was first reached.
    if (achievement->unlock_time == 0) achievement->unlock_time = Now();
    unlocked = Store();
  }
  // Store may also have finished achievements whose writing failed earlier, so each of them is
  // announced. The lock is released by now: a callback may ask for the list, which would otherwise
  // deadlock.
  for (const Achievement& achievement : unlocked) Notify(achievement);
  return !unlocked.empty();
}

// Whatever has been reached is written, and with that unlocked.
std::vector<Achievement> Achievements::Store() {
  // The file is read again, so entries in it that this title's list doesn't know are kept.
  std::optional<formats::Unlocks> unlocks = UnlocksToReplace(unlock_file_);
  for (const Achievement& achievement : achievements_) {
    // An entry already in the file keeps its time.
    if (unlocks && IsOnlyReached(achievement)) unlocks->try_emplace(achievement.id, achievement.unlock_time);
  }
  if (!unlocks || !files::ReplaceWhole(unlock_file_, formats::WriteUnlocks(*unlocks))) {
    log::Error("an achievement can't be stored in {} now", path_to_utf8(unlock_file_));
    return {};
  }
  std::vector<Achievement> unlocked;
  // Runs only after the file was replaced, so nothing counts as unlocked that isn't on disk.
  for (Achievement& achievement : achievements_) {
    if (!IsOnlyReached(achievement)) continue;
    achievement.unlocked = true;
    log::Info("achievement unlocked: {} \"{}\"", achievement.id, achievement.label);
    unlocked.push_back(achievement);
  }
  return unlocked;
}

void Achievements::StoreReached() {
  const std::unique_lock lock(mutex_, std::try_to_lock);  // a thread that was ended by force may have it for ever
  // Nobody is notified here; what Store returns is dropped.
  if (lock && std::ranges::any_of(achievements_, IsOnlyReached)) Store();
}

void Achievements::Notify(const Achievement& achievement) {
  std::lock_guard lock(callbacks_mutex_);
  std::vector<std::shared_ptr<NotificationCallback>> callbacks;
  // The copies keep each function alive and the loop valid when a callback unregisters itself and
  // so changes the map. Callbacks removed by another one during this round still run once more.
  for (const auto& [handle, callback] : callbacks_) callbacks.push_back(callback);
  for (const auto& callback : callbacks) (*callback)(achievement);
}

uint64_t Achievements::RegisterNotificationCallback(NotificationCallback callback) {
  std::lock_guard lock(callbacks_mutex_);
  callbacks_[next_handle_] = std::make_shared<NotificationCallback>(std::move(callback));
  // Handles count up from 1 and aren't reused, so an old one can't remove a newer callback.
  return next_handle_++;
}

void Achievements::UnregisterCallback(uint64_t handle) {
  // Waits for callbacks running on another thread, so once this returns there, the callback won't
  // be called again.
  std::lock_guard lock(callbacks_mutex_);
  callbacks_.erase(handle);
}

}  // namespace rex::system
