/*
 * Runs one program at a time inside a Windows job that ends its members once its handle is closed.
 * TryStart closes the earlier program, creates the new one suspended, puts it into the job and
 * lets it run. The queries work on the handle and id it leaves behind, and Close resets both, so
 * they then answer as if nothing had been started.
 */
#include "launcher/shell/game_process.h"

#include <windows.h>

#include <filesystem>

#include "launcher/shell/messages.h"

namespace launcher {
namespace {

// What is in the job ends when its handle is closed.
void LimitJob(HANDLE job, DWORD further_limits) {
  JOBOBJECT_EXTENDED_LIMIT_INFORMATION limits{};
  // The call replaces all limits at once, so the kill flag is passed each time; otherwise
  // LetItsProgramsLive would drop it.
  limits.BasicLimitInformation.LimitFlags = JOB_OBJECT_LIMIT_KILL_ON_JOB_CLOSE | further_limits;
  SetInformationJobObject(job, JobObjectExtendedLimitInformation, &limits, sizeof limits);
}

struct WindowSearch {
  DWORD process;
  bool found = false;
};

BOOL CALLBACK FindGameWindow(HWND window, LPARAM parameter) {
  auto& search = *reinterpret_cast<WindowSearch*>(parameter);
  DWORD process = 0;
  GetWindowThreadProcessId(window, &process);
  search.found = process == search.process && IsWindowVisible(window) && !GetWindow(window, GW_OWNER) &&
                 !(GetWindowLongPtrW(window, GWL_EXSTYLE) & WS_EX_TOOLWINDOW);
  // FALSE ends the enumeration, so it stops at the first match.
  return !search.found;
}

}  // namespace

uint32_t GameProcess::TryStart(const std::wstring& program, const std::wstring& arguments, bool hidden) {
  Close();
  std::wstring command_line = L'"' + program + L'"' + arguments;
  const std::wstring folder = std::filesystem::path(program).parent_path();
  const HANDLE job = CreateJobObjectW(nullptr, nullptr);
  if (job) LimitJob(job, 0);
  STARTUPINFOW startup{};
  startup.cb = sizeof startup;
  PROCESS_INFORMATION process{};
  // Suspended, so that it can't start programs of its own before it is in the job.
  const DWORD flags = CREATE_SUSPENDED | (hidden ? CREATE_NO_WINDOW : 0);
  if (!CreateProcessW(program.c_str(), command_line.data(), nullptr, nullptr, FALSE, flags, nullptr, folder.c_str(),
                      &startup, &process)) {
    const DWORD error = GetLastError();
    if (job) CloseHandle(job);
    return error;
  }
  if (job && AssignProcessToJobObject(job, process.hProcess)) {
    job_ = job;
  } else if (job) {
    CloseHandle(job);
  }
  ResumeThread(process.hThread);
  CloseHandle(process.hThread);
  process_ = process.hProcess;
  id_ = process.dwProcessId;
  return 0;
}

bool GameProcess::Start(const std::wstring& program, const std::wstring& arguments) {
  // Lets the new program bring its window to the front, so it must come before the start.
  AllowSetForegroundWindow(ASFW_ANY);
  const uint32_t error = TryStart(program, arguments, false);
  if (error) ShowError("CreateProcess: " + std::to_string(error));
  return error == 0;
}

void GameProcess::LetItsProgramsLive() const {
  if (job_) LimitJob(job_, JOB_OBJECT_LIMIT_BREAKAWAY_OK | JOB_OBJECT_LIMIT_SILENT_BREAKAWAY_OK);
}

void GameProcess::Close() {
  if (process_) CloseHandle(process_);
  if (job_) CloseHandle(job_);
  process_ = job_ = nullptr;
  id_ = 0;
}

// A timeout of 0 only looks and doesn't wait.
bool GameProcess::HasEnded() const { return !process_ || WaitForSingleObject(process_, 0) == WAIT_OBJECT_0; }

uint32_t GameProcess::ExitCode() const {
  DWORD code = 0;
  // While the program runs, Windows gives STILL_ACTIVE (259) here; ask HasEnded first.
  return process_ && GetExitCodeProcess(process_, &code) ? code : 0;
}

bool GameProcess::HasWindow() const {
  WindowSearch search{id_};
  EnumWindows(FindGameWindow, reinterpret_cast<LPARAM>(&search));
  return search.found;
}

void GameProcess::WaitForEnd() const {
  if (process_) WaitForSingleObject(process_, INFINITE);
}

}  // namespace launcher
