// Which files of a release's archive go where in the installation. Their names come from outside: none leads out of the
// installation, and none to a file that belongs to the player.
#pragma once

#include <string>
#include <vector>

#include "launcher/programs.h"
#include "launcher/updates/zip_archive.h"

namespace launcher {

// What a replaced file's name gets behind it, and a number where that is taken.
inline constexpr const char* kOldCopyMark = ".old-update";

// Below any folder, with "/" between components, and meaning to Windows what it says.
bool IsSafeRelativePath(const std::string& path);

struct ReleaseFile {
  const ZipEntry* entry = nullptr;
  std::string path;  // in the installation
};

// The archive may have one folder around everything. False, with an English text: it is not a release.
bool ListReleaseFiles(const ZipArchive& archive, std::vector<ReleaseFile>& files, std::string& error);

}  // namespace launcher
