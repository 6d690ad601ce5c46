// Has the game program compile its graphics pipelines, hidden, and follows its progress.
#pragma once

#include <cstdint>
#include <mutex>
#include <string>
#include <thread>

namespace launcher {

class PipelinePreparation {
 public:
  enum State : int32_t { kIdle = 0, kRunning = 1, kCompiled = 2, kFailed = 3, kSkipped = 4 };
  struct Progress {
    State state = kIdle;
    uint64_t done = 0;
    uint64_t total = 0;  // 0: not known yet
    std::string text;    // the game's last note, or why it did not start
  };

  ~PipelinePreparation();

  void Start(const std::wstring& exe_folder, std::wstring game_arguments);
  void RequestSkip();
  Progress Snapshot() const;
  void Reset();  // forgets a run that has ended

 private:
  void Run(const std::wstring& exe_folder, const std::wstring& game_arguments);
  Progress Follow(class GameProcess& game, const std::wstring& progress_file);
  void ReadProgress(const std::wstring& file, std::string& step, std::string& note);

  std::thread thread_;
  mutable std::mutex mutex_;  // guards the two below
  Progress progress_;
  bool skip_ = false;
};

}  // namespace launcher
