/*
 * Runs the game program on a thread of its own and tells how far its pipelines are. Run starts the
 * program with the path of a progress file, and Follow polls that file and the process until the
 * program ends, the player skips or the time is up. The owner's calls and the thread share
 * progress_ and skip_ under mutex_. Run sets the final state last, after the progress files are
 * deleted; an exception on the way becomes kFailed.
 */
#include "launcher/content/pipeline_preparation.h"

#include <windows.h>

#include <chrono>
#include <exception>
#include <filesystem>
#include <sstream>

#include "launcher/content/disc_image.h"
#include "launcher/content/pipeline_stamp.h"
#include "launcher/programs.h"
#include "launcher/shell/game_process.h"
#include "launcher/shell/log.h"
#include "profile_store/files.h"
#include "profile_store/store.h"

namespace launcher {

namespace {

constexpr std::chrono::minutes kLongest{15};
constexpr DWORD kPollMilliseconds = 100;
// How long to wait for a terminated program to be gone, since its files are deleted next.
constexpr DWORD kEndMilliseconds = 5000;

}  // namespace

// Without the skip the join could last until the time limit, and destroying a thread that is still
// joinable ends the launcher.
PipelinePreparation::~PipelinePreparation() {
  RequestSkip();
  if (thread_.joinable()) thread_.join();
}

void PipelinePreparation::Start(const std::wstring& exe_folder, std::wstring game_arguments) {
  // Waits for an earlier run, even one still going: assigning to a joinable thread would end the
  // launcher.
  if (thread_.joinable()) thread_.join();
  {
    std::lock_guard lock(mutex_);
    // Set before the thread exists, so that a Snapshot right after Start shows kRunning and an old
    // skip doesn't end the new run.
    progress_ = {kRunning, 0, 0, {}};
    skip_ = false;
  }
  thread_ = std::thread([this, exe_folder, arguments = std::move(game_arguments)] {
    // An exception that leaves a thread's function ends the whole process.
    try {
      Run(exe_folder, arguments);
    } catch (const std::exception& error) {
      Log("pipelines: failed: %s", error.what());
      std::lock_guard lock(mutex_);
      progress_.state = kFailed;
    }
  });
}

// Merely leaves a mark, which Follow sees at its next poll.
void PipelinePreparation::RequestSkip() {
  std::lock_guard lock(mutex_);
  skip_ = true;
}

PipelinePreparation::Progress PipelinePreparation::Snapshot() const {
  std::lock_guard lock(mutex_);
  return progress_;
}

void PipelinePreparation::Reset() {
  std::lock_guard lock(mutex_);
  if (progress_.state != kRunning) progress_ = {};
}

// The file holds a step, two counts and a note: "compile 40 200 some text" gives 40 of 200. When
// words are missing, `step`, `note` and the counts keep what an earlier poll found.
void PipelinePreparation::ReadProgress(const std::wstring& file, std::string& step, std::string& note) {
  std::string text;
  files::ReadWhole(file, text);
  std::istringstream words(text);
  uint64_t done = 0;
  uint64_t total = 0;
  std::string word;
  if (words >> word) step = word;
  if (!(words >> done >> total)) return;
  note.clear();
  std::getline(words >> std::ws, note);
  std::lock_guard lock(mutex_);
  progress_.done = done;
  progress_.total = total;
}

PipelinePreparation::Progress PipelinePreparation::Follow(GameProcess& game, const std::wstring& progress_file) {
  const auto deadline = std::chrono::steady_clock::now() + kLongest;
  Progress end;
  std::string step;
  for (bool running = true; running;) {
    running = WaitForSingleObject(game.handle(), kPollMilliseconds) == WAIT_TIMEOUT;
    // Read once more after the program has ended, or a last step written since the previous poll
    // would be missed.
    ReadProgress(progress_file, step, end.text);
    if (!running) break;
    bool skip;
    {
      std::lock_guard lock(mutex_);
      skip = skip_;
    }
    if (!skip && std::chrono::steady_clock::now() < deadline) continue;
    TerminateProcess(game.handle(), 1);
    WaitForSingleObject(game.handle(), kEndMilliseconds);
    end.state = skip ? kSkipped : kFailed;
    return end;
  }
  // The program's own word decides, not its exit code: one that ends before it wrote "done" has
  // failed.
  end.state = step == "done" ? kCompiled : kFailed;
  return end;
}

void PipelinePreparation::Run(const std::wstring& exe_folder, const std::wstring& game_arguments) {
  const std::filesystem::path program = std::filesystem::path(exe_folder) / kGameProgramFile;
  const std::filesystem::path folder = PipelineCacheFolder(exe_folder);
  const std::wstring file = folder / (profile_store::TitleIdName(kTitleId) + L".prepare_progress");
  std::error_code ignored;
  std::filesystem::create_directories(folder, ignored);
  // A file left from an earlier run could say "done" for this one.
  DeleteFileW(file.c_str());

  // The quotes go around the whole option, so that a path with blanks stays one argument.
  const std::wstring arguments = game_arguments + L" \"--velt_renderer_prepare_pipelines=" + file + L"\"";
  Log("pipelines: compiling them first: %s", ToUtf8(L'"' + program.wstring() + L'"' + arguments).c_str());
  const auto start = std::chrono::steady_clock::now();
  Progress end;
  {
    GameProcess game;
    if (const uint32_t error = game.TryStart(program, arguments, true)) {
      end = {kFailed, 0, 0, "CreateProcess " + std::to_string(error)};
    } else {
      end = Follow(game, file);
    }
  }
  DeleteFileW(file.c_str());
  DeleteFileW((file + L".tmp").c_str());  // of a game that was ended
  Log("pipelines: %s after %.1f s%s%s",
      end.state == kCompiled  ? "compiled"
      : end.state == kSkipped ? "skipped by the player"
                              : "failed",
      std::chrono::duration<double>(std::chrono::steady_clock::now() - start).count(), end.text.empty() ? "" : ": ",
      end.text.c_str());
  // The counts stay as last read; only the state and the text are new.
  std::lock_guard lock(mutex_);
  progress_.state = end.state;
  progress_.text = end.text;
}

}  // namespace launcher
