// Looks through the player's folder for packages, and finds out which of them are installed as extracted copies too.
#include <algorithm>
#include <map>
#include <stdexcept>

#include "files/folders.h"
#include "files/texts.h"
#include "launcher/content/content_folders.h"
#include "launcher/content/dlc_copies.h"
#include "launcher/content/package_file.h"
#include "launcher/content/package_info.h"

namespace launcher {
namespace {

using files::FolderEntry;
using files::Path;
using files::ToLower;
using files::ToUtf8;

// Counts everything the walk shows, packages or not; the visit gives false at the 20000th entry.
constexpr size_t kMostEntries = 20000;
constexpr size_t kDepth = 6;  // of folders

// content_size serves PairByTitle alone and is dropped when the packages go into the library.
struct FoundPackage {
  LibraryPackage package;
  uint64_t content_size = 0;
};

// paired keeps PairByTitle from giving one package a copy that PairByName gave to another.
struct Copy {
  CopyFolder folder;
  bool paired = false;
};

std::optional<FoundPackage> ReadPackage(const FolderEntry& entry, const Path& relative) {
  // Kind and size are checked before the file is opened: one smaller than a package's head can't
  // be a package.
  if (entry.kind != FolderEntry::Kind::kFile || entry.size < kPackageHeadSize) return std::nullopt;
  const files::ReadBytes read = OpenPackageFile(entry.path);
  const std::optional<PackageInfo> info = read ? ReadPackageInfo(read) : std::nullopt;
  if (!info) return std::nullopt;
  LibraryPackage package{.path = entry.path, .key = ToUtf8(relative.native()), .title = info->title};
  // An untitled package is listed under its file name.
  if (package.title.empty()) package.title = ToUtf8(relative.filename().native());
  package.title_id = info->title_id;
  package.title_name = info->title_name;
  package.size = entry.size;
  package.for_this_game = HasGameOrigin(info->song_list, kGameOrigin);
  return FoundPackage{std::move(package), info->content_size};
}

void Pair(LibraryPackage& package, Copy& copy, uint64_t size) {
  copy.paired = true;
  package.copy = ToUtf8(copy.folder.name.native());
  package.copy_size = size;
}

// Matches a package's file name with a copy's folder name, in any case. Runs before PairByTitle,
// which skips what is paired here. by_name points into copies, so that vector must not grow
// meanwhile.
void PairByName(const std::wstring& exe_folder, std::vector<FoundPackage>& found, std::vector<Copy>& copies) {
  const auto key_of = [](const Path& name) { return ToLower(ToUtf8(name.native())); };
  std::multimap<std::string, Copy*> by_name;
  for (Copy& copy : copies) by_name.emplace(key_of(copy.folder.name), &copy);
  std::map<std::string, int> packages_of;
  for (const FoundPackage& entry : found) ++packages_of[key_of(entry.package.path.filename())];
  for (FoundPackage& entry : found) {
    const std::string name = key_of(entry.package.path.filename());
    const auto copy = by_name.find(name);
    if (copy == by_name.end()) continue;
    // Files of one name may lie in several subfolders, so the title must agree as well. With two
    // packages called "dlc", titled One and Two, and a copy "DLC" titled Two, the first is passed
    // over and the copy stays for the second.
    if (packages_of[name] > 1 && copy->second->folder.title != entry.package.title) continue;
    Pair(entry.package, *copy->second, CopySize(exe_folder, copy->second->folder));
    // A copy belongs to one package at most.
    by_name.erase(copy);
  }
}

// A title that several packages or several copies have tells nothing; nor does one whose copy is larger than the
// package, or lacks more of it than the package's own bookkeeping.
void PairByTitle(const std::wstring& exe_folder, std::vector<FoundPackage>& found, std::vector<Copy>& copies) {
  std::map<std::string, int> packages_of;
  std::map<std::string, std::vector<Copy*>> copies_of;
  for (const FoundPackage& entry : found) ++packages_of[ToLower(entry.package.title)];
  for (Copy& copy : copies) copies_of[ToLower(copy.folder.title)].push_back(&copy);
  for (auto& [package, content_size] : found) {
    const std::string title = ToLower(package.title);
    // packages_of counts packages already paired by name too, so a title shared with one of them
    // still rules out the match.
    if (!package.copy.empty() || title.empty() || packages_of[title] != 1) continue;
    const std::vector<Copy*>& candidates = copies_of[title];
    if (candidates.size() != 1 || candidates[0]->paired) continue;
    const uint64_t size = CopySize(exe_folder, candidates[0]->folder);
    // For a content_size of 1000 a copy of 950 to 1000 bytes fits. The division comes first and
    // rounds down: 1099 also gives 950 as the lower bound.
    if (size <= content_size && size >= content_size / 100 * 95) Pair(package, *candidates[0], size);
  }
}

}  // namespace

DlcLibrary ReadDlcLibrary(const std::wstring& exe_folder) {
  constexpr const char* kNoChoices = "the player's choices can't be read";
  const std::optional<DlcLibraryFile> choices = TryReadDlcLibraryFile(exe_folder);
  if (!choices) throw std::runtime_error(kNoChoices);
  DlcLibrary library{.folder = choices->folder};
  std::vector<FoundPackage> found;
  // With no folder chosen nothing is found, and FollowDlcChoices below removes the game's list.
  if (!library.folder.empty()) {
    size_t examined = 0;
    const auto visit = [&](const FolderEntry& entry, const Path& relative) {
      if (auto package = ReadPackage(entry, relative)) found.push_back(std::move(*package));
      return ++examined < kMostEntries;
    };
    const uint32_t error = files::WalkTree(library.folder, visit, {.depth = kDepth, .pass_closed = true});
    // A drive that went meanwhile took its packages with it; the game's list stays as it was.
    library.folder_available = error == 0 && files::IsFolder(library.folder);
    if (!library.folder_available) return library;
  }
  std::vector<Copy> copies;
  for (CopyFolder& folder : ListCopyFolders(exe_folder)) copies.push_back({std::move(folder)});
  PairByName(exe_folder, found, copies);
  PairByTitle(exe_folder, found, copies);
  for (FoundPackage& entry : found) library.packages.push_back(std::move(entry.package));
  // Packages of the same title keep the order in which the walk found them.
  std::ranges::stable_sort(library.packages, {}, &LibraryPackage::title);
  // Reads the choices a second time, so that switches made during the walk count.
  if (!FollowDlcChoices(exe_folder, library)) throw std::runtime_error(kNoChoices);
  return library;
}

}  // namespace launcher
