/*
 * Opens content packages for reading at any offset, tells whether a folder holds one, and checks
 * an extracted copy against its package. The check goes through the copy's files, finds each by
 * its lowercase path in a map of the package's files, and compares size and sampled contents. Both
 * walks end at the first find or difference, by giving false to WalkTree.
 */
#include "launcher/content/package_file.h"

#include <algorithm>
#include <map>
#include <memory>

#include "files/content_package.h"
#include "files/file_handle.h"
#include "files/folders.h"
#include "files/texts.h"
#include "launcher/content/package_info.h"

namespace launcher {
namespace {

using files::FileHandle;
using files::FolderEntry;

// A path within a package or a copy, in any case.
std::string KeyOf(const files::Path& relative) { return files::ToLower(files::ToUtf8(relative.native())); }

// Joins the names into a path first, so that both sides give the same key.
std::string KeyOf(const files::PackageFile& file) {
  files::Path path;
  for (const std::string& name : file.path) path /= files::FromUtf8(name);
  return KeyOf(path);
}

// A large file is compared in places all over it: one that was downloaded in part, or changed, shows there.
bool IsSameFile(const files::ContentPackage& package, const files::PackageFile& packaged, const files::Path& path) {
  constexpr size_t kBlock = 1 << 16;
  constexpr uint64_t kPlaces = 32;
  const FileHandle file = FileHandle::ForReading(path);
  if (!file || file.Size() != packaged.size) return false;
  std::vector<uint8_t> ours(kBlock), theirs(kBlock);
  // Up to 2 MiB the blocks follow each other without gaps, so everything is compared. A file of 64
  // MiB gives steps of 2 MiB, thus 32 blocks of 64 KiB. An empty file passes by its size alone.
  const uint64_t step = std::max<uint64_t>(kBlock, packaged.size / kPlaces);
  for (uint64_t at = 0; at < packaged.size; at += step) {
    const size_t count = std::min<uint64_t>(kBlock, packaged.size - at);
    if (package.Read(packaged, at, theirs) != count || !file.Seek(at) || file.Read(ours.data(), count) != count ||
        !std::equal(ours.begin(), ours.begin() + count, theirs.begin())) {
      return false;
    }
  }
  return true;
}

}  // namespace

// The function shares the open file with its copies, so it closes with the last of them. They also
// share its position, so two threads must not read at once. Empty when the file can't be opened.
files::ReadBytes OpenPackageFile(const files::Path& path) {
  const auto file = std::make_shared<FileHandle>(path, GENERIC_READ, FileHandle::kShareAll, OPEN_EXISTING);
  if (!*file) return nullptr;
  return [file](uint64_t offset, std::span<uint8_t> bytes) {
    return file->Seek(offset) && file->Read(bytes.data(), bytes.size()) == bytes.size();
  };
}

bool HoldsPackages(const files::Path& folder) {
  bool found = false;
  files::WalkTree(folder,
                  [&found](const FolderEntry& entry, const files::Path&) {
                    uint8_t head[4];
                    if (entry.kind != FolderEntry::Kind::kFile || entry.link || entry.size < kPackageHeadSize)
                      return true;
                    const files::ReadBytes read = OpenPackageFile(entry.path);
                    found = read && read(0, head) && files::IsContentPackage(head);
                    return !found;
                  },
                  {.pass_closed = true});
  return found;
}

// An empty reason means true. Only files in the copy are looked up, so one that the package has
// and the copy lacks doesn't count as a difference.
bool PackageHoldsCopy(const files::Path& path, const files::Path& copy, std::string& reason) {
  const files::ReadBytes read = OpenPackageFile(path);
  reason = "the package can't be opened";
  const auto package = read ? files::ContentPackage::Open(read, files::LookAt(path).size, &reason) : std::nullopt;
  if (!package) return false;
  std::map<std::string, const files::PackageFile*> packaged;
  for (const files::PackageFile& file : package->files()) packaged.emplace(KeyOf(file), &file);

  reason.clear();
  const uint32_t error = files::WalkTree(copy, [&](const FolderEntry& entry, const files::Path& relative) {
    if (entry.link || entry.kind == FolderEntry::Kind::kFolder) return true;
    const auto file = packaged.find(KeyOf(relative));
    if (file == packaged.end() || file->second->is_folder || !IsSameFile(*package, *file->second, entry.path)) {
      reason = files::ToUtf8(relative.native()) + " differs from the package's";
    }
    return reason.empty();
  });
  // A difference found earlier keeps its own text.
  if (error && reason.empty()) reason = "it can't be looked through";
  return reason.empty();
}

}  // namespace launcher
