/*
 * Writes a numbered log file for the run and, on a crash, a dump beside it with the same number.
 * StartLogging has to come first: until it has opened a file, Log writes nothing and WriteDump
 * returns false. Threads share one LogState, and Log holds its mutex for a whole line. Uncaught
 * exceptions and abort() are raised as Windows exceptions, so that they reach CrashFilter like
 * other crashes.
 */
#include "launcher/shell/log.h"

#include <windows.h>

#include <dbghelp.h>
#include <knownfolders.h>
#include <share.h>
#include <shlobj.h>

#include <atomic>
#include <csignal>
#include <cstdarg>
#include <cstdio>
#include <cstdlib>
#include <exception>
#include <filesystem>
#include <mutex>
#include <vector>

#include "launcher/shell/log_names.h"

namespace launcher {
namespace {

using WriteDumpFunction = decltype(&MiniDumpWriteDump);

struct LogState {
  std::mutex mutex;  // guards the file, the folder and the number
  FILE* file = nullptr;
  std::filesystem::path folder;
  uint32_t number = 0;
  WriteDumpFunction write_dump = nullptr;
  LPTOP_LEVEL_EXCEPTION_FILTER previous_filter = nullptr;
  std::atomic<bool> crashed = false;
};

// Never destroyed: threads may log until the process ends.
LogState& State() {
  static LogState& state = *new LogState;
  return state;
}

void WritePrefix(FILE* file) {
  SYSTEMTIME now;
  GetLocalTime(&now);
  fprintf(file, "[%04u-%02u-%02u %02u:%02u:%02u.%03u] [t%lu] ", now.wYear, now.wMonth, now.wDay, now.wHour, now.wMinute,
          now.wSecond, now.wMilliseconds, GetCurrentThreadId());
}

FILE* OpenLogFile(const std::filesystem::path& folder, uint32_t& number) {
  std::error_code error;
  std::filesystem::create_directories(folder, error);
  std::vector<std::pair<uint32_t, std::filesystem::path>> earlier;
  uint32_t newest = 0;
  // Errors go into `error` instead of being thrown. If the folder can't be read, the loop is
  // skipped and the number becomes 1.
  std::filesystem::directory_iterator entry(folder, error);
  for (; !error && entry != std::filesystem::directory_iterator(); entry.increment(error)) {
    const auto run = LogFileNumber(entry->path().filename().native());
    if (!run) continue;
    earlier.emplace_back(*run, entry->path());
    newest = std::max(newest, *run);
  }
  // Only now is the newest number known, which decides what is old. With runs 7, 8 and 12 on disk,
  // this run becomes 13, whichever of them are removed.
  for (const auto& [run, file] : earlier) {
    if (IsOldLog(run, newest)) std::filesystem::remove(file, error);
  }
  number = newest + 1;
  wchar_t name[32];
  swprintf(name, std::size(name), L"launcher_%03u.log", number);
  // Others may read the log while the launcher runs, but not write to it.
  return _wfsopen((folder / name).c_str(), L"wb", _SH_DENYWR);
}

std::filesystem::path DocumentsFolder() {
  PWSTR documents = nullptr;
  std::filesystem::path folder;
  if (SUCCEEDED(SHGetKnownFolderPath(FOLDERID_Documents, 0, nullptr, &documents))) folder = documents;
  // Has to be freed even when the call failed; null is allowed.
  CoTaskMemFree(documents);
  return folder;
}

bool WriteDumpFile(const char* kind, EXCEPTION_POINTERS* exception) {
  LogState& state = State();
  if (!state.write_dump || state.folder.empty()) return false;
  wchar_t name[64];
  // %hs takes a narrow string in a wide format: run 7 with "crash" gives launcher_007_crash.dmp.
  swprintf(name, std::size(name), L"launcher_%03u_%hs.dmp", state.number, kind);
  const HANDLE file = CreateFileW((state.folder / name).c_str(), GENERIC_WRITE, 0, nullptr, CREATE_ALWAYS,
                                  FILE_ATTRIBUTE_NORMAL, nullptr);
  if (file == INVALID_HANDLE_VALUE) return false;
  constexpr auto kType =
      MINIDUMP_TYPE(MiniDumpWithHandleData | MiniDumpWithUnloadedModules | MiniDumpWithIndirectlyReferencedMemory |
                    MiniDumpWithProcessThreadData | MiniDumpWithThreadInfo);
  // FALSE says that the exception's pointers belong to this process. Without an exception nothing
  // is passed, and the dump just shows the present state.
  MINIDUMP_EXCEPTION_INFORMATION information{GetCurrentThreadId(), exception, FALSE};
  const bool written = state.write_dump(GetCurrentProcess(), GetCurrentProcessId(), file, kType,
                                        exception ? &information : nullptr, nullptr, nullptr);
  CloseHandle(file);
  return written;
}

LONG WINAPI CrashFilter(EXCEPTION_POINTERS* exception) {
  LogState& state = State();
  // Only the first crash is written: a second thread that crashes, or a crash while the dump is
  // made, goes straight on to the previous filter.
  if (!state.crashed.exchange(true)) {
    // A crash inside a log call holds the mutex already.
    if (std::unique_lock lock(state.mutex, std::try_to_lock); lock && state.file) {
      WritePrefix(state.file);
      fprintf(state.file, "crashed: exception 0x%08lX at %p; writing launcher_%03u_crash.dmp\n",
              exception->ExceptionRecord->ExceptionCode, exception->ExceptionRecord->ExceptionAddress, state.number);
      fflush(state.file);
    }
    WriteDumpFile("crash", exception);
  }
  return state.previous_filter ? state.previous_filter(exception) : EXCEPTION_CONTINUE_SEARCH;
}

// Neither an exception that nobody catches nor abort() asks the crash filter: this makes them crashes.
constexpr DWORD kUncaughtException = 0xE0000001;
constexpr DWORD kAborted = 0xE0000002;

void Crash(DWORD code) { RaiseException(code, EXCEPTION_NONCONTINUABLE, 0, nullptr); }

[[noreturn]] void OnTerminate() {
  try {
    // Rethrowing is the way to get at the exception's type and so its text. One that isn't a
    // std::exception is not logged, but still ends in a dump.
    if (const auto exception = std::current_exception()) std::rethrow_exception(exception);
  } catch (const std::exception& error) {
    Log("nobody caught: %s", error.what());
  } catch (...) {
  }
  Crash(kUncaughtException);
  // Crash isn't declared as never returning, so this keeps the promise of [[noreturn]].
  std::abort();
}

}  // namespace

void StartLogging(const std::wstring& exe_folder) {
  std::filesystem::path folder = std::filesystem::path(exe_folder) / L"logs";
  uint32_t number = 0;
  FILE* file = OpenLogFile(folder, number);
  // The folder beside the program may not be writable; then the player's documents are tried. If
  // both fail, no crash handler is installed either.
  if (!file) {
    const std::filesystem::path documents = DocumentsFolder();
    if (documents.empty()) return;
    folder = documents / L"quor" / L"logs";
    file = OpenLogFile(folder, number);
  }
  if (!file) return;
  LogState& state = State();
  {
    std::lock_guard lock(state.mutex);
    state.file = file;
    state.folder = folder;
    state.number = number;
  }
  if (const HMODULE dbghelp = LoadLibraryW(L"dbghelp.dll")) {
    const auto find = [dbghelp](const char* name) { return reinterpret_cast<void*>(GetProcAddress(dbghelp, name)); };
    state.write_dump = reinterpret_cast<WriteDumpFunction>(find("MiniDumpWriteDump"));
    // A dump needs no symbols. Wine reads those of every module before it writes the first one, for a minute and more,
    // and the program can't end meanwhile: unless somebody has said that none are wanted.
    if (const auto initialize = reinterpret_cast<decltype(&SymInitialize)>(find("SymInitialize"))) {
      initialize(GetCurrentProcess(), nullptr, FALSE);
    }
  }
  // The handlers come last, when the file, the folder and the dump function that CrashFilter uses
  // are in place.
  state.previous_filter = SetUnhandledExceptionFilter(CrashFilter);
  std::set_terminate(OnTerminate);
  // Runs inside abort(), before it ends the process.
  std::signal(SIGABRT, [](int) { Crash(kAborted); });
}

void Log(const char* format, ...) {
  LogState& state = State();
  std::lock_guard lock(state.mutex);
  if (!state.file) return;
  WritePrefix(state.file);
  va_list arguments;
  va_start(arguments, format);
  vfprintf(state.file, format, arguments);
  va_end(arguments);
  fputc('\n', state.file);
  // Flushed after each line, so that what was logged before a crash is in the file.
  fflush(state.file);
}

// 0 as long as no log file has been opened.
uint32_t LogNumber() { return State().number; }

bool WriteDump(const char* kind) { return WriteDumpFile(kind, nullptr); }

}  // namespace launcher
