/*
 * Reads and replaces whole files so that another program's short hold on them, or a loss of power,
 * does as little harm as possible. Reading and moving are tried again after a pause, on the
 * caller's thread. A replacement is written completely to a temporary file beside the target and
 * then renamed over it, so the old content stays in place until the new one is on the disk.
 * KeepCopy puts a numbered copy aside without overwriting an earlier one.
 */
#include "launcher/options/files.h"

#ifdef _WIN32
#include <io.h>
#else
#include <unistd.h>
#endif

#include <cerrno>
#include <chrono>
#include <cstdio>
#include <memory>
#include <thread>

namespace launcher {
namespace {

constexpr std::chrono::milliseconds kPause(50);
// The first attempt has no pause before it, so a read waits 19 times 50 ms, about a second, before
// it gives up; a move waits 200 ms.
constexpr int kReadAttempts = 20;
constexpr int kMoveAttempts = 5;

struct Close {
  void operator()(FILE* file) const { std::fclose(file); }
};
using File = std::unique_ptr<FILE, Close>;

File Open(const std::filesystem::path& path, const char* mode) {
#ifdef _WIN32
  // The mode is widened character by character, which works because modes are plain ASCII.
  return File(_wfopen(path.c_str(), std::wstring(mode, mode + std::char_traits<char>::length(mode)).c_str()));
#else
  return File(std::fopen(path.c_str(), mode));
#endif
}

FileRead TryToRead(const std::filesystem::path& path, std::string& bytes) {
  const File file = Open(path, "rb");
  // A missing file is a final answer, while any other failure to open may pass and is worth
  // another try.
  if (!file) return errno == ENOENT ? FileRead::kMissing : FileRead::kUnreadable;
  char buffer[16384];
  bytes.clear();
  while (const size_t count = std::fread(buffer, 1, sizeof buffer, file.get())) bytes.append(buffer, count);
  // `fread` gives 0 at the end and on an error alike; `ferror` tells them apart.
  return std::ferror(file.get()) ? FileRead::kUnreadable : FileRead::kRead;
}

// Until the system has written it, a file that has already taken the old one's place is lost with the power.
bool WriteThrough(FILE* file) {
#ifdef _WIN32
  // First out of the C library's buffer, then from the system to the disk; the second step can't
  // reach what is still in that buffer.
  return std::fflush(file) == 0 && _commit(_fileno(file)) == 0;
#else
  return std::fflush(file) == 0 && fsync(fileno(file)) == 0;
#endif
}

// A full disk may show itself as late as when the file is closed.
bool WriteWholeFile(const std::filesystem::path& path, std::string_view bytes) {
  File file = Open(path, "wb");
  if (!file) return false;
  const bool written = std::fwrite(bytes.data(), 1, bytes.size(), file.get()) == bytes.size() && WriteThrough(file.get());
  // `release` takes the file from its owner, so it isn't closed twice and the result of closing
  // can be checked. The close stands before `written` so that it also happens after a failed
  // write.
  return std::fclose(file.release()) == 0 && written;
}

}  // namespace

FileRead ReadWholeFile(const std::filesystem::path& file, std::string& bytes) {
  FileRead result = FileRead::kUnreadable;
  for (int attempt = 0; attempt < kReadAttempts; ++attempt) {
    if (attempt > 0) std::this_thread::sleep_for(kPause);
    result = TryToRead(file, bytes);
    if (result != FileRead::kUnreadable) return result;
  }
  // A failed attempt may have left part of the file here.
  bytes.clear();
  return result;
}

bool ReplaceWholeFile(const std::filesystem::path& file, std::string_view bytes) {
  std::filesystem::path temporary = file;
  temporary += ".tmp";
  std::error_code error;
  if (WriteWholeFile(temporary, bytes)) {
    // A virus scanner looks into every new file, and Windows moves none that is open.
    for (int attempt = 0; attempt < kMoveAttempts; ++attempt) {
      if (attempt > 0) std::this_thread::sleep_for(kPause);
      std::filesystem::rename(temporary, file, error);
      if (!error) return true;
    }
  }
  // Clears up after either failure. This overwrites `error`, but the result is false in any case.
  std::filesystem::remove(temporary, error);
  return false;
}

// Tries ".old", ".old2" and so on up to ".old999". Without options `copy_file` refuses an existing
// target, and that error leads to the next number; another error ends the search. A file that
// doesn't exist counts as success, since there is nothing to keep.
bool KeepCopy(const std::filesystem::path& file) {
  for (int number = 1; number < 1000; ++number) {
    std::filesystem::path copy = file;
    copy += number == 1 ? ".old" : ".old" + std::to_string(number);
    std::error_code error;
    std::filesystem::copy_file(file, copy, error);
    if (!error || error == std::errc::no_such_file_or_directory) return true;
    if (error != std::errc::file_exists) return false;
  }
  return false;
}

}  // namespace launcher
