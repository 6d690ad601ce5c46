/*
 * Asks Windows for the path of the running program and takes the folder from it.
 */
#include "launcher/shell/launcher_folder.h"

#include <windows.h>

#include <string>

namespace launcher {

std::filesystem::path ProgramPath() {
  std::wstring path(MAX_PATH, L'\0');
  while (true) {
    const DWORD length = GetModuleFileNameW(nullptr, path.data(), static_cast<DWORD>(path.size()));
    // A filled buffer means a truncated path, so 260 characters become 520, then 1040.
    if (length < path.size()) return path.substr(0, length);
    path.resize(path.size() * 2);
  }
}

std::filesystem::path LauncherFolder() { return ProgramPath().parent_path(); }

}  // namespace launcher
