/*
 * Wraps the Windows calls for paths, folders and environment variables, so that callers deal in
 * UTF-8 text and std::filesystem paths while the wide strings stay in here.
 */
#include "rex/filesystem.h"

#include <windows.h>

#include <knownfolders.h>
#include <shlobj.h>

#include "environment.h"
#include "files/texts.h"

namespace rex {

std::string path_to_utf8(const std::filesystem::path& path) { return files::ToUtf8(path.native()); }
std::filesystem::path to_path(std::string_view utf8) { return files::FromUtf8(utf8); }

namespace filesystem {

std::filesystem::path GetExecutableFolder() {
  std::wstring file(MAX_PATH, L'\0');
  for (;;) {
    const DWORD length = GetModuleFileNameW(nullptr, file.data(), static_cast<DWORD>(file.size()));
    // A filled buffer means that the path was cut off, so the size goes from 260 to 520 and on. A
    // failed call returns 0 and ends as an empty folder.
    if (length < file.size()) {
      file.resize(length);
      return std::filesystem::path(file).parent_path();
    }
    file.resize(file.size() * 2);
  }
}

std::filesystem::path GetUserFolder() {
  PWSTR documents = nullptr;
  const HRESULT result = SHGetKnownFolderPath(FOLDERID_Documents, KF_FLAG_DONT_VERIFY, nullptr, &documents);
  std::filesystem::path folder = SUCCEEDED(result) ? std::filesystem::path(documents) : GetExecutableFolder();
  CoTaskMemFree(documents);
  return folder;
}

FILE* OpenFile(const std::filesystem::path& file, const char* mode) {
  return _wfopen(file.c_str(), files::FromUtf8(mode).c_str());
}

}  // namespace filesystem

std::optional<std::string> EnvironmentText(std::string_view name) {
  const std::wstring wide_name = files::FromUtf8(name);
  // Cleared first, because a length of 0 alone doesn't say that the variable is missing; only the
  // error code does, and an old one would mislead.
  SetLastError(ERROR_SUCCESS);
  std::wstring text(GetEnvironmentVariableW(wide_name.c_str(), nullptr, 0), L'\0');
  if (text.empty()) {
    return GetLastError() == ERROR_ENVVAR_NOT_FOUND ? std::nullopt : std::optional<std::string>(std::in_place);
  }
  // The first call counts the closing null and this one doesn't: for the value "ab", 3 and then 2.
  text.resize(GetEnvironmentVariableW(wide_name.c_str(), text.data(), static_cast<DWORD>(text.size())));
  return files::ToUtf8(text);
}

}  // namespace rex
