/*
 * Tells what a path is, lists folders and deletes them whole, with links kept apart from what they
 * lead to. LookAt and ListFolder take the link flag from the directory entry itself, while Follow
 * opens the path for the target's kind and size. Under Wine, IsForeignLink also compares resolved
 * paths, and RemoveTree leaves alone what it finds that way.
 */
#include <algorithm>
#include <iterator>
#include <string_view>

#include "files/file_handle.h"
#include "files/folders.h"

namespace files {
namespace {

FolderEntry::Kind KindOf(DWORD attributes) {
  if (attributes & FILE_ATTRIBUTE_DIRECTORY) return FolderEntry::Kind::kFolder;
  return attributes & FILE_ATTRIBUTE_DEVICE ? FolderEntry::Kind::kOther : FolderEntry::Kind::kFile;
}

// Widened before the shift, or the high half would be lost: high 1 and low 5 give 4294967301.
uint64_t SizeOf(DWORD high, DWORD low) { return uint64_t{high} << 32 | low; }

// Placeholders of cloud folders are reparse points too, but no links.
bool IsLink(const WIN32_FIND_DATAW& found) {
  // dwReserved0 holds the reparse tag only when the attribute is set, so that is tested first. A
  // tag of 0 counts as a link too.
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

// Windows itself knows all its links.
bool IsRealWindows() {
  // Wine's ntdll exports this function, that of Windows doesn't.
  static const bool real = !GetProcAddress(GetModuleHandleW(L"ntdll.dll"), "wine_get_version");
  return real;
}

// Where a path leads in the end; empty when that can't be told.
Path FinalPath(const Path& path) {
  const FileHandle handle(path, FILE_READ_ATTRIBUTES, FileHandle::kShareAll, OPEN_EXISTING, FILE_FLAG_BACKUP_SEMANTICS);
  std::wstring text(32768, L'\0');
  const DWORD size = static_cast<DWORD>(text.size());
  text.resize(handle ? GetFinalPathNameByHandleW(handle.get(), text.data(), size, VOLUME_NAME_NT) : 0);
  if (text.ends_with(L'\\')) text.pop_back();  // the root of a drive
  return text;
}

// What the entry's path leads to.
void Follow(FolderEntry& entry) {
  const FileHandle handle(entry.path, FILE_READ_ATTRIBUTES, FileHandle::kShareAll, OPEN_EXISTING,
                          FILE_FLAG_BACKUP_SEMANTICS);
  BY_HANDLE_FILE_INFORMATION information;
  if (!handle || !GetFileInformationByHandle(handle.get(), &information)) {
    // A link to nowhere ends here, with the error noted and kind and size as they were.
    entry.error = GetLastError();
    return;
  }
  entry.kind = KindOf(information.dwFileAttributes);
  entry.size = SizeOf(information.nFileSizeHigh, information.nFileSizeLow);
}

}  // namespace

FolderEntry LookAt(const Path& path) {
  FolderEntry entry{.path = path, .link = IsLink(path)};
  Follow(entry);
  return entry;
}

bool Exists(const Path& path) { return GetFileAttributesW(path.c_str()) != INVALID_FILE_ATTRIBUTES; }

bool IsFolder(const Path& path) { return LookAt(path).kind == FolderEntry::Kind::kFolder; }

bool IsRegularFile(const Path& path) { return LookAt(path).kind == FolderEntry::Kind::kFile; }

uint32_t ListFolder(const Path& folder, std::vector<FolderEntry>& entries) {
  WIN32_FIND_DATAW found;
  const HANDLE search = FindFirstFileW((folder / L"*").c_str(), &found);
  // Any other folder that can be listed has at least "." in it, an empty drive's nothing at all.
  if (search == INVALID_HANDLE_VALUE) return GetLastError() == ERROR_FILE_NOT_FOUND ? 0 : GetLastError();
  do {
    const std::wstring_view name = found.cFileName;
    // This goes on to FindNextFileW in the loop's condition, so the search still advances.
    if (name == L"." || name == L"..") continue;
    FolderEntry entry{.path = folder / name, .link = IsLink(found)};
    if (entry.link) {
      Follow(entry);
    } else {
      entry.kind = KindOf(found.dwFileAttributes);
      entry.size = SizeOf(found.nFileSizeHigh, found.nFileSizeLow);
    }
    entries.push_back(std::move(entry));
  } while (FindNextFileW(search, &found));
  // Read before FindClose can change it. Entries found before an error stay in the list.
  const uint32_t error = GetLastError();
  FindClose(search);
  return error == ERROR_NO_MORE_FILES ? 0 : error;
}

bool IsForeignLink(const Path& path) {
  if (IsRealWindows()) return false;
  WIN32_FIND_DATAW found;
  const HANDLE search = FindFirstFileW(path.c_str(), &found);
  if (search == INVALID_HANDLE_VALUE) return false;
  FindClose(search);
  if (found.dwFileAttributes & FILE_ATTRIBUTE_REPARSE_POINT) return found.dwReserved0 == 0;
  // An ordinary entry resolves to a place right in its resolved folder. If \x\a resolves to \y\a,
  // the parent \y isn't \x, so it is a link.
  const Path end = FinalPath(path), folder = FinalPath(path.parent_path());
  return !end.empty() && !folder.empty() && end.parent_path() != folder;
}

bool RemoveTree(const Path& folder) {
  if (IsForeignLink(folder)) return false;
  // Removes an empty folder, or a link without touching what it leads to.
  if (RemoveDirectoryW(folder.c_str())) return true;
  // A link that couldn't be removed must not be listed, or the files of its target would be
  // deleted.
  if (IsLink(folder)) return false;
  std::vector<FolderEntry> entries;
  ListFolder(folder, entries);
  for (const FolderEntry& entry : entries) {
    if (entry.kind == FolderEntry::Kind::kFolder && !entry.link) {
      RemoveTree(entry.path);
    } else if (!IsForeignLink(entry.path) && !DeleteFileW(entry.path.c_str())) {
      // A read-only file can be deleted once its attributes are reset. What still refuses may be a
      // link to a folder, which takes RemoveDirectoryW.
      SetFileAttributesW(entry.path.c_str(), FILE_ATTRIBUTE_NORMAL);
      if (!DeleteFileW(entry.path.c_str())) RemoveDirectoryW(entry.path.c_str());
    }
  }
  // Failures further down aren't collected: whatever is left keeps this folder from being removed.
  // One that is already gone counts as a success.
  return RemoveDirectoryW(folder.c_str()) || !Exists(folder);
}

}  // namespace files
