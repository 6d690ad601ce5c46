/*
 * Keeps the player's folder and package switches in a small text file of key=value lines, and
 * derives from them the list of packages that the game reads. Only exceptions to the default are
 * stored, so FollowDlcChoices works out a package's state from its key and for_this_game, while
 * SetDlcPackagesOn turns a switch back into an exception. Both read the choices and write the
 * game's list under one mutex, so that the list matches the choices it was made from.
 */
#include "launcher/content/dlc_library.h"

#include <mutex>

#include "files/texts.h"
#include "launcher/content/content_folders.h"
#include "launcher/shell/log.h"

namespace launcher {
namespace {

using files::ToUtf8;

std::mutex choices_mutex;  // guards the player's choices together with the game's list, which follows them

void WriteList(const std::wstring& file, const std::string& text) {
  if (!files::ReplaceWhole(file, text)) Log("%s can't be written", ToUtf8(file).c_str());
}

// The packages that are on, but for those whose extracted copy the game reads instead.
void WriteContentPackages(const std::wstring& exe_folder, const DlcLibrary& library) {
  const std::wstring list = ContentPackagesFilePath(exe_folder);
  // Without a folder the list is removed, so that packages of an earlier folder don't stay listed.
  if (library.folder.empty()) {
    files::Remove(list);
    return;
  }
  std::string text = "# Written by the launcher's DLC page: the packages of " + ToUtf8(library.folder.native()) +
                     " turned on for this game, read where they are.\r\n";
  for (const LibraryPackage& package : library.packages) {
    if (package.on && package.copy.empty()) text += ToUtf8(package.path.native()) + "\r\n";
  }
  WriteList(list, text);
}

}  // namespace

std::optional<DlcLibraryFile> TryReadDlcLibraryFile(const std::wstring& exe_folder) {
  std::string text;
  DlcLibraryFile file;
  // Only an unreadable file gives none; any other result goes on to the lines, and empty text
  // yields the defaults.
  if (files::ReadWhole(DlcLibraryFilePath(exe_folder), text) == files::ReadResult::kUnreadable) return std::nullopt;
  for (const std::string_view line : files::Lines(text)) {
    const auto value_of = [line](std::string_view key) { return line.substr(key.size()); };
    if (line.starts_with("folder=")) {
      file.folder = files::FromUtf8(value_of("folder="));
    } else if (line.starts_with("on=")) {
      file.on.emplace(value_of("on="));
    } else if (line.starts_with("off=")) {
      file.off.emplace(value_of("off="));
    }
  }
  return file;
}

DlcLibraryFile ReadDlcLibraryFile(const std::wstring& exe_folder) {
  return TryReadDlcLibraryFile(exe_folder).value_or(DlcLibraryFile());
}

// Empty also when the file can't be read, which a caller can't tell from no choice.
files::Path ReadDlcFolderChoice(const std::wstring& exe_folder) { return ReadDlcLibraryFile(exe_folder).folder; }

void WriteDlcLibraryFile(const std::wstring& exe_folder, const DlcLibraryFile& file) {
  std::string text = "# The DLC page's folder and the player's choices (paths in the folder).\r\n";
  text += "folder=" + ToUtf8(file.folder.native()) + "\r\n";
  for (const std::string& key : file.on) text += "on=" + key + "\r\n";
  for (const std::string& key : file.off) text += "off=" + key + "\r\n";
  WriteList(DlcLibraryFilePath(exe_folder), text);
}

void SetDlcFolderChoice(const std::wstring& exe_folder, const files::Path& folder) {
  std::optional<DlcLibraryFile> file = TryReadDlcLibraryFile(exe_folder);
  if (!file || file->folder == folder) return;  // many packages of one folder may be dropped at once
  // The keys stay as they are: being paths within the folder, they apply in the new one to
  // packages at the same place.
  file->folder = folder;
  WriteDlcLibraryFile(exe_folder, *file);
}

bool FollowDlcChoices(const std::wstring& exe_folder, DlcLibrary& library) {
  std::lock_guard lock(choices_mutex);
  const std::optional<DlcLibraryFile> choices = TryReadDlcLibraryFile(exe_folder);
  if (!choices) return false;
  // With its key in neither set, a package for this game comes out on and another off.
  for (LibraryPackage& package : library.packages)
    package.on = package.for_this_game ? !choices->off.contains(package.key) : choices->on.contains(package.key);
  WriteContentPackages(exe_folder, library);
  return true;
}

void SetDlcPackagesOn(const std::wstring& exe_folder, DlcLibrary& library, std::span<const size_t> indices, bool on) {
  std::lock_guard lock(choices_mutex);
  std::optional<DlcLibraryFile> file = TryReadDlcLibraryFile(exe_folder);
  // Gives up before anything is changed: writing without the stored choices would drop the folder
  // and the other packages' keys.
  if (!file || indices.empty()) return;
  for (const size_t index : indices) {
    LibraryPackage& package = library.packages[index];
    package.on = on;
    file->on.erase(package.key);
    file->off.erase(package.key);
    // A package for this game that is turned off goes into off; turned on again it is in neither
    // set, as that is its default.
    if (on != package.for_this_game) (on ? file->on : file->off).insert(package.key);
  }
  WriteDlcLibraryFile(exe_folder, *file);
  WriteContentPackages(exe_folder, library);
}

void SetDlcPackageOn(const std::wstring& exe_folder, DlcLibrary& library, size_t index, bool on) {
  if (index < library.packages.size()) SetDlcPackagesOn(exe_folder, library, {&index, 1}, on);
}

}  // namespace launcher
