// Extracted copies of downloadable content: a folder each, which lies where the game looks for it while it is on, and
// in a folder beside that while it is off.
#pragma once

#include <cstdint>
#include <set>
#include <span>
#include <string>
#include <vector>

#include "files/files.h"
#include "launcher/content/dlc_library.h"

namespace launcher {

struct InstalledDlc {
  std::string name = {};  // the folder's
  std::string title = {};
  uint64_t size = 0;
  bool on = false;
  bool for_this_game = false;
};

struct FreedDlc {
  uint64_t count = 0;
  uint64_t bytes = 0;
};

// By title. Turns copies off that are not this game's, unless the player turned them on. For a task.
std::vector<InstalledDlc> ListInstalledDlc(const std::wstring& exe_folder);

// Both are false when the copy stays as it is.
bool MoveDlcCopy(const std::wstring& exe_folder, const std::string& name, bool on);
void MoveDlcCopies(const std::wstring& exe_folder, std::span<InstalledDlc* const> copies, bool on);  // notes it in them
bool DeleteDlcCopy(const std::wstring& exe_folder, const std::string& name);

// The copies of packages that the game can read as well from the player's folder: only those whose every file is seen
// to lie in the package. For a task.
FreedDlc DeleteDlcCopies(const std::wstring& exe_folder, const DlcLibrary& library);

// Copies that are not this game's and that the player turned on.
std::set<std::string> ReadPlayerTurnedOn(const std::wstring& exe_folder);
void WritePlayerTurnedOn(const std::wstring& exe_folder, const std::set<std::string>& names);

// The copies' folders, those that are on first.
struct CopyFolder {
  files::Path name;
  std::string title;  // empty when nothing tells it
  bool on = false;
};
std::vector<CopyFolder> ListCopyFolders(const std::wstring& exe_folder);
uint64_t CopySize(const std::wstring& exe_folder, const CopyFolder& copy);

}  // namespace launcher
