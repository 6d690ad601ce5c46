#pragma once

#include <condition_variable>
#include <map>
#include <memory>
#include <mutex>

#include "formats/achievement_files.h"
#include "rex/system/image_format.h"
#include "rex/system/kernel_state.h"
#include "system/data_folders.h"

namespace rex::system {

class Achievements final : public AchievementManager {
 public:
  // The title's list, its icons and what the player has unlocked so far. Writes the files that launchers read.
  void SetTitle(const TitleImage& image, const DataFolders& folders);

  std::vector<Achievement> GetTitleAchievements() override;
  bool Unlock(uint32_t id) override;
  uint64_t RegisterNotificationCallback(NotificationCallback callback) override;
  void UnregisterCallback(uint64_t handle) override;

  void StoreReached();  // at the title's end: what could not be stored when it was reached

 private:
  std::vector<Achievement> Store();
  void Notify(const Achievement& achievement);

  std::mutex mutex_;                       // guards the list and its file
  std::vector<Achievement> achievements_;  // one that is reached and not stored yet has its time, but isn't unlocked
  std::filesystem::path unlock_file_;

  std::recursive_mutex callbacks_mutex_;  // held while callbacks run; one may unregister itself
  std::map<uint64_t, std::shared_ptr<NotificationCallback>> callbacks_;
  uint64_t next_handle_ = 1;
};

}  // namespace rex::system
