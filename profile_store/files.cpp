/*
 * Inspects, compares, copies and writes files and folder trees for the store, and parses its TOML.
 * Copying and checking are separate passes over the source: CopyTree writes the files, and
 * VerifyCopy then reads both sides again and flushes the copies, so it has to run second.
 * Questions about a folder's content go through LookThrough, which keeps "holds no files" apart
 * from "could not look". Windows error codes travel as numbers, 0 for success, until a message is
 * built from them.
 */
#include "profile_store/files.h"

#include <windows.h>

#include "files/file_handle.h"
#include "files/windows_error.h"

namespace profile_store {

using files::FileHandle;

namespace {

bool MeansMissing(DWORD error) { return error == ERROR_FILE_NOT_FOUND || error == ERROR_PATH_NOT_FOUND; }

std::string SystemMessage(uint32_t error) {
  const std::string text = files::WindowsErrorText(error);
  return text.empty() ? "unknown error" : text;
}

std::string FolderError(const Path& folder, uint32_t error) { return PathText(folder) + ": " + SystemMessage(error); }

uint32_t CreateFolders(const Path& folder) {
  if (folder.empty() || IsFolder(folder)) return 0;
  // The root of a path is its own parent, so without this test a drive that isn't there would
  // recurse without end.
  if (folder.has_relative_path()) {
    if (const uint32_t code = CreateFolders(folder.parent_path())) return code;
  }
  if (CreateDirectoryW(folder.c_str(), nullptr)) return 0;
  const uint32_t error = GetLastError();
  return IsFolder(folder) ? 0 : error;  // another program may have made it
}

bool SameBytes(const Path& a, const Path& b) {
  constexpr size_t kBlock = 65536;
  const FileHandle first = FileHandle::ForReading(a);
  const FileHandle second = FileHandle::ForReading(b);
  if (!first || !second || first.Size() != second.Size()) return false;
  std::vector<char> first_block(kBlock);
  std::vector<char> second_block(kBlock);
  // A file of 100000 bytes takes three rounds: 65536 bytes, 34464, and then 0, where the sum has
  // to equal the size.
  for (uint64_t compared = 0;;) {
    const size_t size = first.Read(first_block.data(), kBlock);
    if (second.Read(second_block.data(), kBlock) != size ||
        std::memcmp(first_block.data(), second_block.data(), size) != 0) {
      return false;
    }
    if (size == 0) return compared == first.Size();  // otherwise the rest could not be read
    compared += size;
  }
}

}  // namespace

// A file may open and still refuse to be read, as under a byte-range lock, so one byte is tried as
// well. A missing file isn't held, nor is an empty one that opens.
bool IsHeld(const Path& file) {
  const FileHandle handle(file, GENERIC_READ, FileHandle::kShareAll, OPEN_EXISTING);
  char letter;
  if (!handle) return !MeansMissing(GetLastError());
  return handle.Size() > 0 && handle.Read(&letter, 1) == 0;
}

// No table together with kRead means that the bytes came in but are not valid TOML.
std::optional<toml::table> ParseFile(const Path& file, ReadResult& read) {
  std::string bytes;
  read = files::ReadWhole(file, bytes);
  return read == ReadResult::kRead ? files::ParseToml(bytes) : std::nullopt;
}

std::optional<toml::table> ParseFile(const Path& file) {
  ReadResult read;
  return ParseFile(file, read);
}

bool WriteTomlFile(const Path& file, std::string_view toml) {
  return files::ParseToml(toml) && WriteFileAtomically(file, toml);
}

namespace {

struct Contents {
  bool has_files = false;
  bool complete = true;  // false: something could not be looked at
};

Contents LookThrough(const Path& folder) {
  Contents contents;
  const FolderEntry top = files::LookAt(folder);
  if (top.kind != FolderEntry::Kind::kFolder) {
    // A folder that isn't there was looked at completely and holds nothing; any other error leaves
    // the answer open.
    contents.complete = top.kind != FolderEntry::Kind::kUnknown || MeansMissing(top.error);
    return contents;
  }
  contents.complete = WalkTree(folder, [&](const FolderEntry& entry, const Path&) {
                        // Plain assignment is enough, since the walk ends at the first file and
                        // has_files can't be reset by a later entry.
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

bool CopyTree(const Path& source, const Path& target, int32_t& copied_files, std::string& error) {
  bool copied = true;
  // The false it returns also ends the walk when a callback passes it on; `copied` remembers the
  // failure, as the walk's own error is separate.
  auto fail = [&](std::string text) {
    error = std::move(text);
    copied = false;
    return false;
  };
  if (const uint32_t code = CreateFolders(target)) return fail(FolderError(source, code));
  const uint32_t walk_error = WalkTree(source, [&](const FolderEntry& entry, const Path& relative) {
    const Path to = target / relative;
    switch (entry.kind) {
      case FolderEntry::Kind::kFolder:
        if (const uint32_t code = CreateFolders(to)) return fail(FolderError(source, code));
        return true;
      case FolderEntry::Kind::kFile:
        if (!files::Copy(entry.path, to)) return fail("copy " + FolderError(entry.path, GetLastError()));
        ++copied_files;
        return true;
      case FolderEntry::Kind::kUnknown:
        return fail(FolderError(source, entry.error));
      default:
        return true;
    }
  });
  if (walk_error) return fail(FolderError(source, walk_error));
  return copied;
}

// The check goes one way: files that only `copy` has don't matter. BackUp in migration.cpp relies
// on this.
bool VerifyCopy(const Path& source, const Path& copy, std::string& error) {
  bool same = true;
  const uint32_t walk_error = WalkTree(source, [&](const FolderEntry& entry, const Path& relative) {
    if (entry.kind != FolderEntry::Kind::kFile) return true;
    if (SameBytes(entry.path, copy / relative) && files::Flush(copy / relative)) return true;
    error = "check " + PathText(entry.path) + ": the copy differs";
    return same = false;
  });
  if (walk_error) error = FolderError(source, walk_error);
  return same && walk_error == 0;
}

}  // namespace profile_store
