/*
 * Reads, replaces, moves, copies and deletes whole files that other programs may have open. The
 * attempts go through TryPatiently, which repeats them as long as the error is one that may pass,
 * and leaves the last error for the caller. ReplaceWhole writes and flushes a temporary file
 * beside the target before it moves it there, so a failed write leaves the old file alone.
 */
#include <algorithm>

#include "files/file_handle.h"
#include "files/files.h"
#include "files/folders.h"

namespace files {
namespace {

// One first try and 100 repeats, 20 ms apart: about two seconds until a held file counts as a
// failure.
constexpr int kAttempts = 100;
constexpr DWORD kPause = 20;  // ms

bool IsHeld(DWORD error) {
  return error == ERROR_SHARING_VIOLATION || error == ERROR_LOCK_VIOLATION || error == ERROR_USER_MAPPED_FILE;
}

// GetLastError tells why it did not work.
template <typename Attempt, typename MayPass>
bool TryPatiently(Attempt attempt, MayPass may_pass) {
  for (int left = kAttempts; !attempt(); --left) {
    const DWORD error = GetLastError();
    if (left == 0 || !may_pass(error)) {
      // may_pass can call Windows itself and change the last error, as MayBeReplaced does.
      SetLastError(error);
      return false;
    }
    Sleep(kPause);
  }
  return true;
}

bool Write(const FileHandle& file, std::string_view bytes) {
  while (!bytes.empty()) {
    const size_t written = file.Write(bytes.data(), std::min<size_t>(bytes.size(), 1 << 20));
    // No progress counts as a failure, or the loop would not end.
    if (written == 0) return false;
    bytes.remove_prefix(written);
  }
  return FlushFileBuffers(file.get());  // or a file that has already taken the old one's place is lost with the power
}

}  // namespace

FileHandle FileHandle::Patiently(const Path& path, DWORD access, DWORD sharing, DWORD creation, DWORD flags) {
  FileHandle handle;
  const auto open = [&] {
    handle = FileHandle(path, access, sharing, creation, flags);
    return static_cast<bool>(handle);
  };
  // The result can be dropped: after a failure the handle tests false, and callers find the reason
  // in GetLastError.
  TryPatiently(open, IsHeld);
  return handle;
}

FileHandle FileHandle::ForReading(const Path& path, DWORD flags) {
  return Patiently(path, GENERIC_READ, kShareAll, OPEN_EXISTING, flags);
}

ReadResult ReadWhole(const Path& file, std::string& bytes) {
  bytes.clear();
  const FileHandle handle = FileHandle::ForReading(file);
  if (!handle) {
    const DWORD error = GetLastError();
    return error == ERROR_FILE_NOT_FOUND || error == ERROR_PATH_NOT_FOUND ? ReadResult::kMissing
                                                                          : ReadResult::kUnreadable;
  }
  char block[65536];
  DWORD size = 0;
  const auto read = [&] { return ReadFile(handle.get(), block, sizeof block, &size, nullptr) != FALSE; };
  do {
    if (!TryPatiently(read, IsHeld)) {
      // What was read so far goes too, so a failure gives no bytes rather than half a file.
      bytes.clear();
      return ReadResult::kUnreadable;
    }
    bytes.append(block, size);
  } while (size > 0);
  return ReadResult::kRead;
}

bool ReplaceWhole(const Path& file, std::string_view bytes) {
  std::error_code ignored;
  std::filesystem::create_directories(file.parent_path(), ignored);
  Path temporary = file;
  temporary += L".tmp";
  // No second writer gets in before the file is in its place: the handle stays open over the move.
  const FileHandle handle =
      FileHandle::Patiently(temporary, GENERIC_WRITE, FILE_SHARE_READ | FILE_SHARE_DELETE, CREATE_ALWAYS);
  if (!handle) return false;
  // The file can be moved or deleted under its open handle because that shares it for deletion. It
  // isn't shared for writing, so a second writer waits in Patiently.
  if (Write(handle, bytes) && Move(temporary, file)) return true;
  const DWORD error = GetLastError();
  DeleteFileW(temporary.c_str());  // while no other writer can have it
  SetLastError(error);
  return false;
}

bool MoveAtOnce(const Path& from, const Path& to) {
  if (IsForeignLink(from)) {
    // Move doesn't wait on this error but gives up at once.
    SetLastError(ERROR_NOT_SUPPORTED);
    return false;
  }
  return MoveFileExW(from.c_str(), to.c_str(), MOVEFILE_REPLACE_EXISTING | MOVEFILE_WRITE_THROUGH) != FALSE;
}

bool MayBeReplaced(const Path& file) {
  const DWORD attributes = GetFileAttributesW(file.c_str());
  // A missing target passes, since then the source may be what is held. A read-only file or a
  // folder would refuse however long one waits.
  return attributes == INVALID_FILE_ATTRIBUTES || !(attributes & (FILE_ATTRIBUTE_READONLY | FILE_ATTRIBUTE_DIRECTORY));
}

bool Move(const Path& from, const Path& to) {
  const auto move = [&] { return MoveAtOnce(from, to); };
  // A file that somebody looks into can't be replaced, nor can its folder be moved: Windows calls that "access denied".
  return TryPatiently(
      move, [&](DWORD error) { return IsHeld(error) || (error == ERROR_ACCESS_DENIED && MayBeReplaced(to)); });
}

bool Remove(const Path& file) {
  // A file that is already gone counts as removed.
  const auto remove = [&] { return DeleteFileW(file.c_str()) || GetLastError() == ERROR_FILE_NOT_FOUND; };
  return TryPatiently(remove, IsHeld);
}

bool Copy(const Path& from, const Path& to) {
  return TryPatiently([&] { return CopyFileW(from.c_str(), to.c_str(), FALSE) != FALSE; }, IsHeld);
}

bool Flush(const Path& path) {
  const DWORD attributes = GetFileAttributesW(path.c_str());
  const bool read_only = attributes != INVALID_FILE_ATTRIBUTES && (attributes & FILE_ATTRIBUTE_READONLY);
  // Flushing needs write access, which a read-only file refuses, so the attribute is lifted until
  // the flush is done.
  if (read_only) SetFileAttributesW(path.c_str(), attributes & ~FILE_ATTRIBUTE_READONLY);
  const FileHandle file = FileHandle::Patiently(path, GENERIC_WRITE, FileHandle::kShareAll, OPEN_EXISTING);
  const bool flushed = file && FlushFileBuffers(file.get());
  if (read_only) SetFileAttributesW(path.c_str(), attributes);
  return flushed;
}

}  // namespace files
