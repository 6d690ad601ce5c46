#include "rex/filesystem.h"

#include <windows.h>

#include <knownfolders.h>
#include <shlobj.h>

#include <memory>

#include "files.h"

namespace rex {
namespace {

std::wstring ToWide(std::string_view utf8) {
  const int length = static_cast<int>(utf8.size());
  std::wstring wide(MultiByteToWideChar(CP_UTF8, 0, utf8.data(), length, nullptr, 0), L'\0');
  MultiByteToWideChar(CP_UTF8, 0, utf8.data(), length, wide.data(), static_cast<int>(wide.size()));
  return wide;
}

std::string ToUtf8(std::wstring_view wide) {
  const int length = static_cast<int>(wide.size());
  std::string text(WideCharToMultiByte(CP_UTF8, 0, wide.data(), length, nullptr, 0, nullptr, nullptr), '\0');
  WideCharToMultiByte(CP_UTF8, 0, wide.data(), length, text.data(), static_cast<int>(text.size()), nullptr, nullptr);
  return text;
}

}  // namespace

std::string path_to_utf8(const std::filesystem::path& path) { return ToUtf8(path.native()); }
std::filesystem::path to_path(std::string_view utf8) { return ToWide(utf8); }

namespace filesystem {

std::filesystem::path GetExecutableFolder() {
  std::wstring file(MAX_PATH, L'\0');
  for (;;) {
    const DWORD length = GetModuleFileNameW(nullptr, file.data(), static_cast<DWORD>(file.size()));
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
  return _wfopen(file.c_str(), ToWide(mode).c_str());
}

}  // namespace filesystem

std::optional<std::string> ReadWholeFile(const std::filesystem::path& file) {
  const std::unique_ptr<FILE, int (*)(FILE*)> stream(filesystem::OpenFile(file, "rb"), std::fclose);
  if (!stream) return std::nullopt;
  std::string content;
  char block[65536];
  while (const size_t length = std::fread(block, 1, sizeof block, stream.get())) content.append(block, length);
  if (std::ferror(stream.get())) return std::nullopt;
  return content;
}

bool WriteWholeFile(const std::filesystem::path& file, std::string_view content) {
  std::error_code error;
  std::filesystem::create_directories(file.parent_path(), error);
  std::filesystem::path temporary = file;
  temporary += L".tmp";
  FILE* stream = filesystem::OpenFile(temporary, "wb");
  if (!stream) return false;
  const bool written = std::fwrite(content.data(), 1, content.size(), stream) == content.size();
  const bool closed = std::fclose(stream) == 0;
  // A launcher that reads the file just now holds it for a moment.
  for (int attempt = 0; written && closed && attempt < 20; ++attempt) {
    if (MoveFileExW(temporary.c_str(), file.c_str(), MOVEFILE_REPLACE_EXISTING)) return true;
    if (GetLastError() != ERROR_ACCESS_DENIED && GetLastError() != ERROR_SHARING_VIOLATION) break;
    Sleep(10);
  }
  std::filesystem::remove(temporary, error);
  return false;
}

std::optional<std::string> EnvironmentText(std::string_view name) {
  const std::wstring wide_name = ToWide(name);
  SetLastError(ERROR_SUCCESS);
  std::wstring text(GetEnvironmentVariableW(wide_name.c_str(), nullptr, 0), L'\0');
  if (text.empty()) {
    return GetLastError() == ERROR_ENVVAR_NOT_FOUND ? std::nullopt : std::optional<std::string>(std::in_place);
  }
  text.resize(GetEnvironmentVariableW(wide_name.c_str(), text.data(), static_cast<DWORD>(text.size())));
  return ToUtf8(text);
}

}  // namespace rex
