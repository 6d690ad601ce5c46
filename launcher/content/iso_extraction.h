// Copies every file of a disc image into the game data folder, on a thread of its own. A run that does not finish
// removes what it wrote, and the folder counts as game data only when everything is there: the game's executable comes
// last.
#pragma once

#include <atomic>
#include <cstdint>
#include <mutex>
#include <string>
#include <thread>

#include "launcher/content/disc_volume.h"

namespace launcher {

class IsoExtraction {
 public:
  enum State : int32_t { kIdle = 0, kRunning = 1, kDone = 2, kFailed = 3, kCancelled = 4 };
  struct Progress {
    State state = kIdle;
    uint64_t done = 0;  // bytes
    uint64_t total = 0;
    std::string current_file;
    std::string error;       // the system's text
    std::string error_path;  // what it is about
  };

  ~IsoExtraction() { Cancel(); }

  void Start(const std::wstring& image_path, const DiscListing& listing, const std::wstring& target_folder);
  void Cancel();  // returns when the worker has cleaned up
  // Returns at once. The run goes on until the worker has seen it and cleaned up: the state tells when, and how it
  // ended.
  void RequestCancel() { cancel_ = true; }
  bool IsCancelRequested() const { return cancel_; }
  Progress Snapshot() const;

 private:
  void Run(const std::wstring& image_path, DiscListing listing, const std::wstring& target_folder);

  std::thread worker_;
  mutable std::mutex mutex_;  // guards progress_
  Progress progress_;
  std::atomic<bool> cancel_{false};
};

// Gives the room back that a launcher took which was ended amid its work. Not while the folder holds a game, or another
// launcher extracts one.
void RemoveExtractionLeftovers(const DiscListing& listing, const std::wstring& target_folder);

}  // namespace launcher
