#include "profile_store/files.h"

#include <windows.h>

namespace profile_store {

namespace {

constexpr DWORD kShareAll = FILE_SHARE_READ | FILE_SHARE_WRITE | FILE_SHARE_DELETE;

class FileHandle {
 public:
  explicit FileHandle(HANDLE handle) : handle_(handle) {}
  ~FileHandle() {
    if (*this) CloseHandle(handle_);
  }
  FileHandle(const FileHandle&) = delete;
  FileHandle& operator=(const FileHandle&) = delete;
  explicit operator bool() const { return handle_ != INVALID_HANDLE_VALUE; }
  HANDLE get() const { return handle_; }

 private:
  HANDLE handle_;
};

// Readers stand in nobody's way: the file may be replaced while they read. Who holds it for himself, a backup or a virus
// scanner, is done in a moment; without the wait the current profile could be missing, and another player's take its place.
HANDLE OpenForReading(const Path& file) {
  constexpr int kAttempts = 20;
  constexpr DWORD kPause = 50;  // ms
  for (int attempt = 1;; ++attempt) {
    const HANDLE handle = CreateFileW(file.c_str(), GENERIC_READ, kShareAll, nullptr, OPEN_EXISTING, 0, nullptr);
    if (handle != INVALID_HANDLE_VALUE || GetLastError() != ERROR_SHARING_VIOLATION || attempt == kAttempts) return handle;
    Sleep(kPause);
  }
}

bool MeansMissing(DWORD error) { return error == ERROR_FILE_NOT_FOUND || error == ERROR_PATH_NOT_FOUND; }

std::string SystemMessage(uint32_t error) {
  wchar_t text[512];
  DWORD length = FormatMessageW(FORMAT_MESSAGE_FROM_SYSTEM | FORMAT_MESSAGE_IGNORE_INSERTS, nullptr, error, 0, text,
                                std::size(text), nullptr);
  while (length && (text[length - 1] == L' ' || text[length - 1] == L'\r' || text[length - 1] == L'\n')) --length;
  return length ? PathText(std::wstring(text, length)) : "unknown error";
}

std::string FolderError(const Path& folder, uint32_t error) { return PathText(folder) + ": " + SystemMessage(error); }

uint32_t CreateFolders(const Path& folder) {
  std::error_code error;
  std::filesystem::create_directories(folder, error);
  return IsFolder(folder) ? 0 : error ? error.value() : ERROR_CANNOT_MAKE;
}

FolderEntry::Kind KindOf(DWORD attributes) {
  if (attributes & FILE_ATTRIBUTE_DIRECTORY) return FolderEntry::Kind::kFolder;
  return attributes & FILE_ATTRIBUTE_DEVICE ? FolderEntry::Kind::kOther : FolderEntry::Kind::kFile;
}

// The kind of what a path leads to, links followed.
FolderEntry::Kind FollowedKind(const Path& path, uint32_t& error) {
  const FileHandle handle(CreateFileW(path.c_str(), FILE_READ_ATTRIBUTES, kShareAll, nullptr, OPEN_EXISTING,
                                      FILE_FLAG_BACKUP_SEMANTICS, nullptr));
  BY_HANDLE_FILE_INFORMATION information;
  if (!handle || !GetFileInformationByHandle(handle.get(), &information)) {
    error = GetLastError();
    return FolderEntry::Kind::kUnknown;
  }
  return KindOf(information.dwFileAttributes);
}

// Placeholders of cloud folders are reparse points too, but no links.
bool IsLink(const WIN32_FIND_DATAW& found) {
  return (found.dwFileAttributes & FILE_ATTRIBUTE_REPARSE_POINT) &&
         (found.dwReserved0 == 0 || IsReparseTagNameSurrogate(found.dwReserved0));
}

bool IsLink(const Path& path) {
  WIN32_FIND_DATAW found;
  const HANDLE search = FindFirstFileW(path.c_str(), &found);
  if (search == INVALID_HANDLE_VALUE) return false;
  FindClose(search);
  return IsLink(found);
}

bool SameBytes(const Path& a, const Path& b) {
  const FileHandle first(OpenForReading(a));
  const FileHandle second(OpenForReading(b));
  LARGE_INTEGER first_size;
  LARGE_INTEGER second_size;
  if (!first || !second || !GetFileSizeEx(first.get(), &first_size) || !GetFileSizeEx(second.get(), &second_size) ||
      first_size.QuadPart != second_size.QuadPart) {
    return false;
  }
  std::vector<char> first_block(65536);
  std::vector<char> second_block(65536);
  for (;;) {
    DWORD first_read = 0;
    DWORD second_read = 0;
    if (!ReadFile(first.get(), first_block.data(), 65536, &first_read, nullptr) ||
        !ReadFile(second.get(), second_block.data(), 65536, &second_read, nullptr) || first_read != second_read ||
        std::memcmp(first_block.data(), second_block.data(), first_read) != 0) {
      return false;
    }
    if (first_read == 0) return true;
  }
}

}  // namespace

FileState ReadWholeFile(const Path& file, std::string& bytes) {
  bytes.clear();
  const FileHandle handle(OpenForReading(file));
  if (!handle) return MeansMissing(GetLastError()) ? FileState::kMissing : FileState::kUnreadable;
  char block[65536];
  DWORD size = 0;
  do {
    if (!ReadFile(handle.get(), block, sizeof block, &size, nullptr)) return FileState::kUnreadable;
    bytes.append(block, size);
  } while (size);
  return FileState::kRead;
}

std::optional<toml::table> ParseFile(const Path& file, FileState& state) {
  std::string bytes;
  state = ReadWholeFile(file, bytes);
  if (state != FileState::kRead) return std::nullopt;
  toml::parse_result result = toml::parse(bytes);
  if (!result) return std::nullopt;
  return std::move(result).table();
}

std::optional<toml::table> ParseFile(const Path& file) {
  FileState state;
  return ParseFile(file, state);
}

bool WriteFileAtomically(const Path& file, std::string_view bytes) {
  CreateFolders(file.parent_path());
  Path temporary = file;
  temporary += L".tmp";
  // No second writer gets in before the file is in its place: the handle stays open over the move.
  const FileHandle handle(CreateFileW(temporary.c_str(), GENERIC_WRITE, FILE_SHARE_READ | FILE_SHARE_DELETE, nullptr,
                                      CREATE_ALWAYS, FILE_ATTRIBUTE_NORMAL, nullptr));
  if (!handle) return false;
  while (!bytes.empty()) {
    DWORD written = 0;
    const DWORD wanted = static_cast<DWORD>(std::min<size_t>(bytes.size(), 1 << 20));
    if (!WriteFile(handle.get(), bytes.data(), wanted, &written, nullptr) || written == 0) return false;
    bytes.remove_prefix(written);
  }
  return FlushFileBuffers(handle.get()) &&
         MoveFileExW(temporary.c_str(), file.c_str(), MOVEFILE_REPLACE_EXISTING | MOVEFILE_WRITE_THROUGH);
}

bool Exists(const Path& path) { return GetFileAttributesW(path.c_str()) != INVALID_FILE_ATTRIBUTES; }

bool IsFolder(const Path& path) {
  uint32_t error = 0;
  return FollowedKind(path, error) == FolderEntry::Kind::kFolder;
}

bool IsRegularFile(const Path& path) {
  uint32_t error = 0;
  return FollowedKind(path, error) == FolderEntry::Kind::kFile;
}

bool MoveItem(const Path& from, const Path& to) { return MoveFileExW(from.c_str(), to.c_str(), MOVEFILE_WRITE_THROUGH); }

uint32_t ListFolder(const Path& folder, std::vector<FolderEntry>& entries) {
  WIN32_FIND_DATAW found;
  const HANDLE search = FindFirstFileW((folder / L"*").c_str(), &found);
  if (search == INVALID_HANDLE_VALUE) return GetLastError();
  do {
    const std::wstring_view name = found.cFileName;
    if (name == L"." || name == L"..") continue;
    FolderEntry entry;
    entry.path = folder / name;
    entry.link = IsLink(found);
    entry.kind = entry.link ? FollowedKind(entry.path, entry.error) : KindOf(found.dwFileAttributes);
    entries.push_back(std::move(entry));
  } while (FindNextFileW(search, &found));
  const uint32_t error = GetLastError();
  FindClose(search);
  return error == ERROR_NO_MORE_FILES ? 0 : error;
}

uint32_t WalkTree(const Path& folder, const std::function<bool(const FolderEntry&, const Path&)>& visit) {
  struct Pending {
    FolderEntry entry;
    Path relative;
  };
  std::vector<Pending> pending;
  auto enter = [&pending](const Path& inner, const Path& relative) {
    std::vector<FolderEntry> entries;
    const uint32_t error = ListFolder(inner, entries);
    for (auto entry = entries.rbegin(); entry != entries.rend(); ++entry) {
      Path inner_relative = relative / entry->path.filename();
      pending.push_back({std::move(*entry), std::move(inner_relative)});
    }
    return error;
  };
  if (const uint32_t error = enter(folder, {})) return error;
  while (!pending.empty()) {
    const Pending next = std::move(pending.back());
    pending.pop_back();
    if (!visit(next.entry, next.relative)) return 0;
    if (next.entry.kind != FolderEntry::Kind::kFolder || next.entry.link) continue;
    if (const uint32_t error = enter(next.entry.path, next.relative)) return error;
  }
  return 0;
}

namespace {

struct Contents {
  bool has_files = false;
  bool complete = true;  // false: something could not be looked at
};

Contents LookThrough(const Path& folder) {
  Contents contents;
  uint32_t error = 0;
  const auto kind = FollowedKind(folder, error);
  if (kind != FolderEntry::Kind::kFolder) {
    contents.complete = kind != FolderEntry::Kind::kUnknown || MeansMissing(error);
    return contents;
  }
  contents.complete = WalkTree(folder, [&](const FolderEntry& entry, const Path&) {
                        contents.has_files = entry.kind == FolderEntry::Kind::kFile;
                        return !contents.has_files;
                      }) == 0;
  return contents;
}

}  // namespace

bool HasFiles(const Path& folder) { return LookThrough(folder).has_files; }

bool MayHaveFiles(const Path& folder) {
  const Contents contents = LookThrough(folder);
  return contents.has_files || !contents.complete;
}

bool CopyTree(const Path& source, const Path& target, int32_t& files, std::string& error) {
  CreateFolders(target);
  bool copied = true;
  auto fail = [&](std::string text) {
    error = std::move(text);
    copied = false;
    return false;
  };
  const uint32_t walk_error = WalkTree(source, [&](const FolderEntry& entry, const Path& relative) {
    const Path to = target / relative;
    switch (entry.kind) {
      case FolderEntry::Kind::kFolder:
        if (const uint32_t code = CreateFolders(to)) return fail(FolderError(source, code));
        return true;
      case FolderEntry::Kind::kFile:
        CreateFolders(to.parent_path());
        if (!CopyFileW(entry.path.c_str(), to.c_str(), FALSE)) {
          return fail("copy " + FolderError(entry.path, GetLastError()));
        }
        ++files;
        return true;
      case FolderEntry::Kind::kUnknown: return fail(FolderError(source, entry.error));
      default: return true;
    }
  });
  if (walk_error) return fail(FolderError(source, walk_error));
  return copied;
}

bool VerifyCopy(const Path& source, const Path& copy, std::string& error) {
  bool same = true;
  const uint32_t walk_error = WalkTree(source, [&](const FolderEntry& entry, const Path& relative) {
    if (entry.kind != FolderEntry::Kind::kFile || SameBytes(entry.path, copy / relative)) return true;
    error = "check " + PathText(entry.path) + ": the copy differs";
    return same = false;
  });
  if (walk_error) error = FolderError(source, walk_error);
  return same && walk_error == 0;
}

void RemoveTree(const Path& folder) {
  if (RemoveDirectoryW(folder.c_str()) || IsLink(folder)) return;
  std::vector<FolderEntry> entries;
  ListFolder(folder, entries);
  for (const FolderEntry& entry : entries) {
    if (entry.kind == FolderEntry::Kind::kFolder && !entry.link) {
      RemoveTree(entry.path);
    } else if (!DeleteFileW(entry.path.c_str())) {
      SetFileAttributesW(entry.path.c_str(), FILE_ATTRIBUTE_NORMAL);
      if (!DeleteFileW(entry.path.c_str())) RemoveDirectoryW(entry.path.c_str());
    }
  }
  RemoveDirectoryW(folder.c_str());
}

}  // namespace profile_store
