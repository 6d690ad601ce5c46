/*
 * Writes a small text file from which a change of the programs, the pipeline list or the driver
 * can be seen. After a heading comes one line for each file that is found, with its size, its last
 * write time and its path relative to the executable's folder, and then the driver's line.
 */
#include "velt_renderer/preparation/stamp.h"

#include <windows.h>

#include <fstream>

#include "files/texts.h"
#include "rex/filesystem.h"

namespace velt_renderer {

namespace fs = std::filesystem;

namespace {

// A runtime library of the game program's.
bool IsRuntimeLibrary(const fs::path& file) {
  const std::string name = files::ToLower(rex::path_to_utf8(file.filename()));
  return name.starts_with("rex") && name.ends_with(".dll");
}

// Nothing for a file that can't be read. Times are the file system's own.
void WriteFileLine(std::ostream& stamp, const fs::path& folder, const fs::path& file) {
  WIN32_FILE_ATTRIBUTE_DATA data;
  // A missing list leaves its line out, so a list that appears later changes the stamp too.
  if (!GetFileAttributesExW(file.c_str(), GetFileExInfoStandard, &data)) return;
  const uint64_t size = uint64_t{data.nFileSizeHigh} << 32 | data.nFileSizeLow;
  const uint64_t time = uint64_t{data.ftLastWriteTime.dwHighDateTime} << 32 | data.ftLastWriteTime.dwLowDateTime;
  stamp << "file " << size << ' ' << time << ' ' << rex::path_to_utf8(file.lexically_relative(folder)) << '\n';
}

fs::path ExecutablePath() {
  std::wstring path(32768, L'\0');
  // The call returns the length without the terminator, which cuts the buffer down to the path.
  path.resize(GetModuleFileNameW(nullptr, path.data(), static_cast<DWORD>(path.size())));
  return path;
}

}  // namespace

void WriteStamp(const fs::path& stamp, const fs::path& list, const std::string& driver) {
  const fs::path executable = ExecutablePath(), folder = executable.parent_path();
  std::ofstream file(stamp, std::ios::binary | std::ios::trunc);
  file << "velt_renderer prepared 1\n";
  WriteFileLine(file, folder, executable);
  std::error_code error;
  // With the error code, a folder that can't be opened gives no entries instead of an exception.
  for (const fs::directory_entry& entry : fs::directory_iterator(folder, error)) {
    if (IsRuntimeLibrary(entry.path())) WriteFileLine(file, folder, entry.path());
  }
  WriteFileLine(file, folder, list);
  file << "driver " << driver << '\n';
}

}  // namespace velt_renderer
