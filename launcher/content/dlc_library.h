// The folder in which the player keeps console content packages: what lies in it, and which of it is on. The game reads
// the packages there, from a list that the launcher writes; nothing is copied.
#pragma once

#include <cstdint>
#include <optional>
#include <set>
#include <span>
#include <string>
#include <vector>

#include "files/files.h"

namespace launcher {

// What the player chose. Packages for this game are on, and others off, but for these exceptions.
struct DlcLibraryFile {
  files::Path folder;        // empty: none was chosen
  std::set<std::string> on;  // keys of packages
  std::set<std::string> off;
};

struct LibraryPackage {
  files::Path path = {};
  std::string key = {};  // the path within the folder
  std::string title = {};
  uint32_t title_id = 0;
  std::string title_name = {};  // of the game that it was made for
  uint64_t size = 0;
  bool for_this_game = false;
  bool on = false;
  std::string copy = {};  // its extracted copy's name; empty without one
  uint64_t copy_size = 0;
};

struct DlcLibrary {
  files::Path folder = {};
  bool folder_available = false;
  std::vector<LibraryPackage> packages = {};  // by title
};

DlcLibraryFile ReadDlcLibraryFile(const std::wstring& exe_folder);
// None: it is there, but can't be read now. Written anew, it would lose the player's choices.
std::optional<DlcLibraryFile> TryReadDlcLibraryFile(const std::wstring& exe_folder);
files::Path ReadDlcFolderChoice(const std::wstring& exe_folder);

void WriteDlcLibraryFile(const std::wstring& exe_folder, const DlcLibraryFile& file);
void SetDlcFolderChoice(const std::wstring& exe_folder, const files::Path& folder);

// Looks through the folder, and brings the game's list up to date. For a task: throws when the choices can't be read.
DlcLibrary ReadDlcLibrary(const std::wstring& exe_folder);

// Switches on what is on by now, and brings the game's list up to date. False: the player's choices can't be read.
bool FollowDlcChoices(const std::wstring& exe_folder, DlcLibrary& library);
// Also while the folder is being read. What that finds is to be read once more: it may show them as they were.
void SetDlcPackageOn(const std::wstring& exe_folder, DlcLibrary& library, size_t index, bool on);
void SetDlcPackagesOn(const std::wstring& exe_folder, DlcLibrary& library, std::span<const size_t> indices, bool on);

}  // namespace launcher
