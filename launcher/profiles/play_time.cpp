#include "launcher/profiles/play_time.h"

#include <windows.h>

#include <realtimeapiset.h>

#include <ctime>

#include "launcher/content/content_folders.h"
#include "launcher/content/disc_image.h"
#include "launcher/profiles/profiles.h"

namespace launcher {
namespace {

constexpr uint64_t kSecond = 10000000;  // ticks
constexpr uint64_t kShortestRun = 10 * kSecond;
constexpr uint64_t kInterval = 60 * kSecond;

uint64_t UnbiasedTicks() {
  ULONGLONG ticks = 0;
  QueryUnbiasedInterruptTime(&ticks);
  return ticks;
}

}  // namespace

void PlayTimeCount::Start(const std::filesystem::path& profile_folder, uint64_t ticks) {
  folder_ = profile_folder;
  start_ = ticks;
  written_ = false;
}

void PlayTimeCount::Count(uint64_t ticks, int64_t now) {
  if (!folder_.empty() && ticks - start_ >= kInterval) Write(ticks, now);
}

void PlayTimeCount::End(uint64_t ticks, int64_t now) {
  if (!folder_.empty() && (written_ || ticks - start_ >= kShortestRun)) Write(ticks, now);
  folder_.clear();
}

// What can't be written stays for the next time, and so does the fraction of a second.
void PlayTimeCount::Write(uint64_t ticks, int64_t now) {
  const uint64_t seconds = (ticks - start_) / kSecond;
  if (!profile_store::AddTimePlayed(folder_, kTitleId, now - static_cast<int64_t>(seconds), now, !written_)) return;
  written_ = true;
  start_ += seconds * kSecond;
}

void App::StartPlayTime() {
  // The game itself asks the same way whose saves it uses. Without a profile nobody's time is counted.
  const auto profile = store.newer ? std::nullopt : profile_store::FindStartupProfile(UserDataFolder(exe_folder));
  profiles.play_time.Start(profile ? profile->folder : std::filesystem::path(), UnbiasedTicks());
}

void App::CountPlayTime() { profiles.play_time.Count(UnbiasedTicks(), std::time(nullptr)); }

void App::EndPlayTime() { profiles.play_time.End(UnbiasedTicks(), std::time(nullptr)); }

}  // namespace launcher
