/*
 * Walks a folder tree with a stack of its own instead of recursion, so deep trees don't use up the
 * call stack.
 */
#include "files/folders.h"

#include <utility>

namespace files {

uint32_t WalkTree(const Path& folder, const std::function<bool(const FolderEntry&, const Path&)>& visit,
                  const WalkLimits& limits) {
  struct Pending {
    FolderEntry entry;
    Path relative;
    size_t depth;
  };
  std::vector<Pending> pending;
  const auto enter = [&pending](const Path& inner, const Path& relative, size_t depth) {
    std::vector<FolderEntry> entries;
    const uint32_t error = ListFolder(inner, entries);
    // Pushed in reverse, since the last one pushed is visited first; so entries come in the order
    // listed, each folder's contents right behind it.
    for (auto entry = entries.rbegin(); entry != entries.rend(); ++entry) {
      Path inner_relative = relative / entry->path.filename();
      pending.push_back({std::move(*entry), std::move(inner_relative), depth});
    }
    return error;
  };
  if (const uint32_t error = enter(folder, {}, 0)) return error;
  while (!pending.empty()) {
    const Pending next = std::move(pending.back());
    pending.pop_back();
    if (!visit(next.entry, next.relative)) return 0;
    if (next.entry.kind != FolderEntry::Kind::kFolder || next.entry.link || next.depth == limits.depth) continue;
    const uint32_t error = enter(next.entry.path, next.relative, next.depth + 1);
    // Only folders below the first can be passed over; an error in the first one has already ended
    // the walk. What was listed before the error is still visited.
    if (error && !limits.pass_closed) return error;
  }
  return 0;
}

}  // namespace files
