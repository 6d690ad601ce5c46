// What the sanitizers' build needs of folders.
#include "files/folders.h"

namespace files {

// Adds to `entries` without clearing them; those found before an error stay in.
uint32_t ListFolder(const Path& folder, std::vector<FolderEntry>& entries) {
  using Kind = FolderEntry::Kind;
  std::error_code error;
  std::filesystem::directory_iterator found(folder, error);
  for (const std::filesystem::directory_iterator end; !error && found != end; found.increment(error)) {
    std::error_code none;
    FolderEntry entry{.path = found->path(), .link = found->is_symlink(none)};
    // These tests follow links, so a link to a folder gets kFolder and `link` together, and one
    // that leads nowhere ends up as kUnknown. Their errors go to `none`, so that one odd entry
    // doesn't end the listing.
    entry.kind = found->is_directory(none)      ? Kind::kFolder
                 : found->is_regular_file(none) ? Kind::kFile
                 : found->exists(none)          ? Kind::kOther
                                                : Kind::kUnknown;
    if (entry.kind == Kind::kFile) entry.size = found->file_size(none);
    entries.push_back(std::move(entry));
  }
  return static_cast<uint32_t>(error.value());
}

}  // namespace files
