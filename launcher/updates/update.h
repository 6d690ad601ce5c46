// The update to a release: downloads its archive, proves it, unpacks it and puts it into the installation. On a thread
// of its own; the launcher starts anew when it is done.
#pragma once

#include <atomic>
#include <condition_variable>
#include <cstdint>
#include <filesystem>
#include <mutex>
#include <string>
#include <thread>

#include "launcher/updates/releases.h"

namespace launcher {

class Update {
 public:
  enum State : int32_t { kIdle, kDownloading, kVerifying, kInstalling, kDone, kFailed, kCancelled };
  enum FailureKind : int32_t { kOther, kNoChecksum, kChecksumMismatch, kInUse };
  struct Progress {
    State state = kIdle;
    uint64_t received = 0;  // bytes
    uint64_t total = 0;     // 0: not known
    std::string message;    // why it failed, in English
    FailureKind kind = kOther;
    std::string file;  // the one in use

    bool IsRunning() const { return state >= kDownloading && state <= kInstalling; }
  };

  Update() = default;
  ~Update() { Stop(); }
  Update(const Update&) = delete;
  Update& operator=(const Update&) = delete;

  void Start(const Release& release, const std::filesystem::path& exe_folder);
  void Stop();  // ends a download; waits for what comes after it
  Progress Snapshot() const;

  // From now on the installation's files stay as they are: a game that runs from them would meet those of two versions.
  // False: they are being replaced.
  bool HoldFiles();
  void ReleaseFiles();

 private:
  void Run(const Release& release, const std::filesystem::path& exe_folder);
  bool PerformAlone(const Release& release, const std::filesystem::path& exe_folder, Progress& failure);
  bool Perform(const Release& release, const std::filesystem::path& exe_folder, Progress& failure);
  void SetState(State state);
  bool BeginInstalling();  // when nobody holds the files any more; false: cancelled meanwhile

  std::thread worker_;
  std::atomic<bool> cancel_ = false;
  mutable std::mutex mutex_;  // guards the two below
  Progress progress_;
  bool files_held_ = false;
  std::condition_variable files_released_;
};

}  // namespace launcher
