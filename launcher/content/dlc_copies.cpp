/*
 * Switches, lists and deletes extracted copies. Whether a copy is on is told by which of two
 * folders it lies in, so switching is a move, and a text list remembers the names that were turned
 * on. Listing also cleans up after broken-off removals and turns off copies of other games, unless
 * that list names them. Deletion first renames a copy out of both folders while the mutex is held,
 * and the slow removal of the renamed folder follows after the lock is released.
 */
#include "launcher/content/dlc_copies.h"

#include <windows.h>

#include <algorithm>
#include <array>
#include <mutex>
#include <optional>

#include "files/file_handle.h"
#include "files/folders.h"
#include "files/texts.h"
#include "launcher/content/content_folders.h"
#include "launcher/content/package_file.h"
#include "launcher/content/package_info.h"
#include "launcher/shell/log.h"

namespace launcher {
namespace {

using files::FileHandle;
using files::Path;
using files::ToUtf8;

constexpr size_t kMostListBytes = 16 << 20;
constexpr std::wstring_view kRemoving = L".removing ";  // begins the names of folders that are on their way out

// Guards where the copies lie, and the player's list of those that were turned on. Recursive: the listing moves copies.
std::recursive_mutex copies_mutex;

// Windows drops dots and blanks at a name's end: such a name would mean another folder. So would one that holds what
// stands for characters that can't be told.
bool IsCopyName(std::wstring_view name) {
  // An empty name would mean the folder of all copies itself, and a separator or colon could lead
  // elsewhere.
  return !name.empty() && name.find_first_of(L"\\/:\uFFFD") == name.npos && name.back() != L'.' && name.back() != L' ';
}

// The place for "on" comes first and the one for "off" second; PlaceOf and MoveFolder rely on this
// order.
std::array<Path, 2> PlacesOf(const std::wstring& exe_folder, const std::wstring& name) {
  return {Path(DlcContentFolder(exe_folder)) / name, Path(DisabledDlcFolder(exe_folder)) / name};
}

// None: the list is there, but can't be read now.
std::optional<std::set<std::string>> LoadTurnedOn(const std::wstring& exe_folder) {
  std::string text;
  if (files::ReadWhole(TurnedOnFilePath(exe_folder), text) == files::ReadResult::kUnreadable) return std::nullopt;
  std::set<std::string> names;
  for (const std::string_view line : files::Lines(text)) {
    // On a blank line the search gives npos, and adding 1 makes that 0, so the line is skipped.
    // Trimming blanks harms no name, as IsCopyName refuses those that end in one.
    const size_t length = line.find_last_not_of(" \r") + 1;
    if (length > 0) names.emplace(line.substr(0, length));
  }
  return names;
}

void NoteTurnedOn(const std::wstring& exe_folder, std::span<const std::string> copies, bool on) {
  auto names = LoadTurnedOn(exe_folder);
  // Writing now would replace a list that can't be read with one that holds just these names.
  if (!names) return;
  size_t changes = 0;
  // Both calls yield 1 for a real change and 0 otherwise, so the file is left alone when nothing
  // is new.
  for (const std::string& copy : copies) changes += on ? names->insert(copy).second : names->erase(copy);
  if (changes > 0) WritePlayerTurnedOn(exe_folder, *names);
}

// Where something lies already, nothing goes.
bool MoveFolder(const std::wstring& exe_folder, const std::string& name, bool on, decltype(files::Move)* move) {
  const std::wstring folder_name = files::FromUtf8(name);
  if (!IsCopyName(folder_name)) return false;
  const auto [content, disabled] = PlacesOf(exe_folder, folder_name);
  const Path& from = on ? disabled : content;
  const Path& to = on ? content : disabled;
  std::error_code ignored;
  // An error here needs no answer of its own: without the parent folder the move fails.
  std::filesystem::create_directories(to.parent_path(), ignored);
  return !files::Exists(to) && move(from, to);
}

// None: there is one, but it can't be read now, and nobody knows whose songs these are.
std::optional<std::string> ReadSongList(const Path& copy) {
  const Path path = copy / L"songs" / L"songs.dta";
  const FileHandle file = FileHandle::ForReading(path);
  // A copy without a song list gives an empty text, which names no game; that differs from none,
  // where the caller must not judge the copy.
  if (!file) return files::Exists(path) ? std::nullopt : std::optional<std::string>("");
  std::string text(std::min<uint64_t>(file.Size(), kMostListBytes), '\0');
  return file.Read(text.data(), text.size()) == text.size() ? std::optional(std::move(text)) : std::nullopt;
}

// Half a copy must never be what the game finds: it goes out of its sight all at once, and is deleted there.
bool TakeAway(const Path& copy, const Path& aside, std::vector<Path>& left_over) {
  if (files::LookAt(copy).link) return files::RemoveTree(copy);
  // Clears what an earlier removal may have left under this name, so that the move finds its
  // target free.
  files::RemoveTree(aside);
  if (files::Move(copy, aside)) {
    left_over.push_back(aside);
    return true;
  }
  // A rename can't cross volumes, and only then is the copy deleted where it lies. After other
  // failures it stays whole. No call may come between the move and GetLastError, or the code would
  // be lost.
  return GetLastError() == ERROR_NOT_SAME_DEVICE && files::RemoveTree(copy);
}

bool TakeAwayCopy(const std::wstring& exe_folder, const std::string& name, std::vector<Path>& left_over) {
  const std::wstring folder_name = files::FromUtf8(name);
  if (!IsCopyName(folder_name)) return false;
  const std::lock_guard lock(copies_mutex);
  const auto places = PlacesOf(exe_folder, folder_name);
  const auto holds_packages = [](const Path& place) { return !files::LookAt(place).link && HoldsPackages(place); };
  // Both places are checked before either is touched, so a copy is not half removed when packages
  // lie in the second.
  if (std::ranges::any_of(places, holds_packages)) {
    Log("DLC: the copy %s stays: packages lie in it", name.c_str());
    return false;
  }
  bool removed = false;
  for (const Path& place : places) {
    // The number keeps the names apart when both places hold the copy: ".removing 0 name" and then
    // ".removing 1 name".
    const std::wstring aside = std::wstring(kRemoving) + std::to_wstring(left_over.size()) + L' ' + folder_name;
    const Path title_folder = place.parent_path().parent_path();
    // The operator |= does not stop early, so the second place is handled even after the first
    // succeeded.
    removed |= files::IsFolder(place) && TakeAway(place, title_folder / aside, left_over);
  }
  // The header file and the note in the list go only when no place holds the copy any more.
  if (std::ranges::any_of(places, files::Exists)) return false;
  files::Remove(DlcHeaderFile(exe_folder, folder_name));
  NoteTurnedOn(exe_folder, {&name, 1}, false);
  return removed;
}

// Of removals that were ended by force.
void RemoveLeftOvers(const std::wstring& exe_folder) {
  std::vector<files::FolderEntry> entries;
  files::ListFolder(Path(DlcContentFolder(exe_folder)).parent_path(), entries);
  for (const files::FolderEntry& entry : entries) {
    // The prefix is the one that TakeAwayCopy gives to folders it moves aside.
    if (entry.path.filename().native().starts_with(kRemoving)) files::RemoveTree(entry.path);
  }
}

std::string CopyTitle(const std::wstring& exe_folder, const Path& copy) {
  constexpr size_t kTitle = 8, kEnd = 264;
  uint8_t header[kEnd];
  const FileHandle file = FileHandle::ForReading(DlcHeaderFile(exe_folder, copy));
  // The title fills bytes 8 to 263 of the header; a file shorter than 264 bytes gives no title.
  return file && file.Read(header, kEnd) == kEnd ? ConsoleText(std::span(header).subspan(kTitle)) : "";
}

Path PlaceOf(const std::wstring& exe_folder, const CopyFolder& copy) {
  return PlacesOf(exe_folder, copy.name)[copy.on ? 0 : 1];
}

// For a copy that is none of this game's. False: the player wants it on.
bool TurnOffUnlessWanted(const std::wstring& exe_folder, const std::string& name) {
  // Held from reading the list to the end of the move, so that the player can't switch the copy in
  // between. MoveDlcCopy locks it again, which the recursive mutex allows.
  const std::lock_guard lock(copies_mutex);
  const auto wanted = LoadTurnedOn(exe_folder);
  // A list that can't be read counts as a wish to keep the copy on.
  if (!wanted || wanted->contains(name)) return false;
  // The player's own packages stay where they were put.
  if (HoldsPackages(Path(DlcContentFolder(exe_folder)) / files::FromUtf8(name))) return false;
  return MoveDlcCopy(exe_folder, name, false);
}

}  // namespace

std::vector<CopyFolder> ListCopyFolders(const std::wstring& exe_folder) {
  std::vector<CopyFolder> copies;
  {
    // Under the lock no copy is listed twice or missed because it moves between the two folders.
    // The titles are read after it is released.
    const std::lock_guard lock(copies_mutex);
    for (const bool on : {true, false}) {
      std::vector<files::FolderEntry> entries;
      files::ListFolder(on ? DlcContentFolder(exe_folder) : DisabledDlcFolder(exe_folder), entries);
      for (const files::FolderEntry& entry : entries) {
        if (entry.kind == files::FolderEntry::Kind::kFolder)
          copies.push_back({.name = entry.path.filename(), .on = on});
      }
    }
  }
  for (CopyFolder& copy : copies) copy.title = CopyTitle(exe_folder, copy.name);
  return copies;
}

uint64_t CopySize(const std::wstring& exe_folder, const CopyFolder& copy) {
  uint64_t size = 0;
  const auto add = [&size](const files::FolderEntry& entry, const Path&) {
    if (entry.kind == files::FolderEntry::Kind::kFile) size += entry.size;
    return true;
  };
  files::WalkTree(PlaceOf(exe_folder, copy), add, {.pass_closed = true});
  return size;
}

std::vector<InstalledDlc> ListInstalledDlc(const std::wstring& exe_folder) {
  // Comes first, so that the space of broken-off removals is freed whenever the copies are listed.
  RemoveLeftOvers(exe_folder);
  std::vector<InstalledDlc> list;
  for (CopyFolder& copy : ListCopyFolders(exe_folder)) {
    InstalledDlc record{.name = ToUtf8(copy.name.native()), .title = copy.title};
    if (record.title.empty()) record.title = record.name;
    const std::optional<std::string> songs = ReadSongList(PlaceOf(exe_folder, copy));
    record.for_this_game = songs && HasGameOrigin(*songs, kGameOrigin);
    // Without a readable song list the copy stays as it is. The new state must be in copy.on
    // before CopySize, which finds the folder by it.
    if (copy.on && songs && !record.for_this_game && TurnOffUnlessWanted(exe_folder, record.name)) copy.on = false;
    record.on = copy.on;
    record.size = CopySize(exe_folder, copy);
    list.push_back(std::move(record));
  }
  // Being stable, the sort keeps copies that are on ahead of those that are off when titles are
  // equal.
  std::ranges::stable_sort(list, {}, &InstalledDlc::title);
  return list;
}

bool MoveDlcCopy(const std::wstring& exe_folder, const std::string& name, bool on) {
  const std::lock_guard lock(copies_mutex);
  // The list is changed only after the folder has really moved, so a failed switch leaves both as
  // they were.
  if (!MoveFolder(exe_folder, name, on, files::Move)) return false;
  NoteTurnedOn(exe_folder, {&name, 1}, on);
  return true;
}

void MoveDlcCopies(const std::wstring& exe_folder, std::span<InstalledDlc* const> copies, bool on) {
  const std::lock_guard lock(copies_mutex);
  std::vector<std::string> moved;
  auto* move = files::Move;
  for (InstalledDlc* copy : copies) {
    if (!MoveFolder(exe_folder, copy->name, on, move)) {
      // From the first failure on, the remaining copies are moved this way: if the second of five
      // fails, the third to fifth use it. The failed one is not tried again and keeps its state.
      move = files::MoveAtOnce;  // the game may hold them all, and the player waits
      continue;
    }
    copy->on = on;
    moved.push_back(copy->name);
  }
  // One call for all that moved, so the list is written at most once.
  NoteTurnedOn(exe_folder, moved, on);
}

bool DeleteDlcCopy(const std::wstring& exe_folder, const std::string& name) {
  std::vector<Path> left_over;
  const bool removed = TakeAwayCopy(exe_folder, name, left_over);
  // Runs without the lock, as the folders are already out of the game's sight. What fails here
  // does not change the result, and ListInstalledDlc tries again later.
  for (const Path& folder : left_over) files::RemoveTree(folder);
  return removed;
}

FreedDlc DeleteDlcCopies(const std::wstring& exe_folder, const DlcLibrary& library) {
  FreedDlc freed;
  for (const LibraryPackage& package : library.packages) {
    if (package.copy.empty()) continue;
    const files::FolderEntry file = files::LookAt(package.path);
    std::string reason = "the package is gone or has changed";
    // The file must still have the size noted in the library; otherwise it may no longer be the
    // package that the copy came from.
    bool spare = file.kind == files::FolderEntry::Kind::kFile && file.size == package.size;
    for (const Path& place : PlacesOf(exe_folder, files::FromUtf8(package.copy))) {
      // Each place that holds the copy must pass. After one failure the rest are not compared, and
      // the reason stays that of the failure.
      spare = spare && (!files::IsFolder(place) || PackageHoldsCopy(package.path, place, reason));
    }
    if (!spare) {
      Log("DLC: the copy %s stays: %s", package.copy.c_str(), reason.c_str());
    } else if (DeleteDlcCopy(exe_folder, package.copy)) {
      ++freed.count;
      // Adds the size noted in the library, not one measured now. A copy that lay in neither place
      // is not counted, as its deletion returns false.
      freed.bytes += package.copy_size;
    }
  }
  return freed;
}

std::set<std::string> ReadPlayerTurnedOn(const std::wstring& exe_folder) {
  // A list that can't be read looks empty to the caller here, so code that writes the list back
  // uses LoadTurnedOn instead.
  return LoadTurnedOn(exe_folder).value_or(std::set<std::string>());
}

void WritePlayerTurnedOn(const std::wstring& exe_folder, const std::set<std::string>& names) {
  const std::wstring list = TurnedOnFilePath(exe_folder);
  std::string text;
  for (const std::string& name : names) text += name + "\r\n";
  // An empty set removes the file instead of writing an empty one. A failure is only logged, and
  // the caller does not learn of it.
  if (names.empty() ? !files::Remove(list) : !files::ReplaceWhole(list, text)) {
    Log("%s can't be written", ToUtf8(list).c_str());
  }
}

}  // namespace launcher
