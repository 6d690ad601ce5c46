// What lies in a folder on Windows, and removing it whole. Links are seen as links: whatever walks or removes a folder
// never enters one, since what it leads to belongs to somebody else.
#pragma once

#include <cstdint>
#include <functional>
#include <vector>

#include "files/files.h"

namespace files {

struct FolderEntry {
  enum class Kind { kFile, kFolder, kOther, kUnknown };  // of what a link leads to; unknown: it leads nowhere
  Path path;
  Kind kind = Kind::kUnknown;
  uint64_t size = 0;   // of a file
  bool link = false;   // a symbolic link or junction
  uint32_t error = 0;  // why the kind is unknown
};

FolderEntry LookAt(const Path& path);
bool Exists(const Path& path);         // be it a link that leads nowhere
bool IsFolder(const Path& path);       // links followed
bool IsRegularFile(const Path& path);  // links followed

// Both give a Windows error code, 0 when the end was reached. Links to folders are listed, never entered.
uint32_t ListFolder(const Path& folder, std::vector<FolderEntry>& entries);

struct WalkLimits {
  size_t depth = SIZE_MAX;   // how many folders below the first are entered
  bool pass_closed = false;  // go on past folders in it that can't be listed, whose error ends the walk otherwise
};
// Parents before their contents, until `visit` gives false.
uint32_t WalkTree(const Path& folder, const std::function<bool(const FolderEntry& entry, const Path& relative)>& visit,
                  const WalkLimits& limits = {});

// As files::Move, but without waiting for whoever holds something in the folder.
bool MoveAtOnce(const Path& from, const Path& to);
bool MayBeReplaced(const Path& file);  // true as well where nothing is; false for a folder

// As far as it goes; false when something stays. Links are removed, not what they lead to.
bool RemoveTree(const Path& folder);

// Where Windows programs run on another system, its links are not theirs: what such a link leads to is moved or removed
// in its place. Moving and removing leave them alone. Those to files look like plain files otherwise.
bool IsForeignLink(const Path& path);

}  // namespace files
