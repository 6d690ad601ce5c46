// Puts a new version's files in the place of the old ones while the launcher runs, so that the installation is whole
// whenever the program is ended, be it by force or with the power.
//
// All that lies in the work folder beside the launcher:
//
//   update/files/        the new files, in place before anything is replaced
//   update/journal.txt   what is being replaced; there from before the first file moves until the last one is in place
//
// Replaced files stand aside as "name.old-update" until then. The launcher itself is replaced last: so whichever
// launcher the next start finds tells which version the other files must have. It needs none of them to start.
#pragma once

#include <cstdint>
#include <filesystem>
#include <string>
#include <vector>

#include "files/file_handle.h"

namespace launcher {

using Folder = std::filesystem::path;

Folder WorkFolder(const Folder& exe_folder);
Folder NewFilesFolder(const Folder& exe_folder);

// Only one launcher at a time works on an installation, however many are open.
files::FileHandle LockInstallation(const Folder& exe_folder);

struct ReplaceFailure {
  std::string file;
  uint32_t code = 0;            // Windows' error
  bool old_file_stays = false;  // it could not make way; else the new one could not come
};

// The files are paths in both folders. False: the installation is as it was, or will be after the next start.
bool ReplaceFiles(const Folder& exe_folder, std::vector<std::string> files, ReplaceFailure& failure);

// All files are of one version: none are being replaced, and no update was ended amid that.
bool IsWhole(const Folder& exe_folder);

// An update that was ended by force, as the next start leaves it.
enum class Interrupted {
  kNone,
  kOldVersion,
  kNewVersion,
  kBlocked  // a file, named in `in_use`, can't be put back yet: a later try goes on
};
Interrupted FinishInterruptedUpdate(const Folder& exe_folder, std::string* in_use = nullptr);

void RemoveWorkFolder(const Folder& exe_folder);  // but not what an interrupted update still needs

// Replaced files that could not be deleted yet are in a list: tries again.
void RemoveListedFiles(const Folder& exe_folder);

// All of that, at the launcher's start. Does nothing while another update works there.
Interrupted RemoveUpdateLeftovers(const Folder& exe_folder, std::string* in_use = nullptr);

}  // namespace launcher
