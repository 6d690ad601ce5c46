#include "launcher/shell/launcher_folder.h"

#include <windows.h>

#include <string>

namespace launcher {

std::filesystem::path LauncherFolder() {
  std::wstring path(MAX_PATH, L'\0');
  while (true) {
    const DWORD length = GetModuleFileNameW(nullptr, path.data(), static_cast<DWORD>(path.size()));
    if (length < path.size()) return std::filesystem::path(path.substr(0, length)).parent_path();
    path.resize(path.size() * 2);
  }
}

}  // namespace launcher
