#include "launcher/updates/release_files.h"

#include <algorithm>
#include <string_view>

#include "files/texts.h"

namespace launcher {
namespace {

// Windows leaves out dots and blanks at the end of a name: "quor.toml." is quor.toml. That takes care of "." and "..".
bool IsSafeName(std::string_view name) {
  if (name.empty() || name.back() == '.' || name.back() == ' ') return false;
  return std::ranges::none_of(
      name, [](char letter) { return static_cast<unsigned char>(letter) < 0x20 || letter == '\\' || letter == ':'; });
}

// Folders of the player's and of the update itself, settings, and what replaced files are called.
bool StaysAsItIs(const std::string& path) {
  constexpr std::string_view kFolders[] = {"logs", "userdata", "assets", "update"};
  const std::string lower = files::ToLower(path);
  return std::ranges::count(kFolders, std::string_view(lower).substr(0, lower.find('/'))) || lower.ends_with(".toml") ||
         lower.find(kOldCopyMark) != lower.npos;
}

// The folder that everything lies in, with its "/"; "" when there is none.
std::string CommonFolder(const std::vector<ZipEntry>& entries) {
  if (entries.empty()) return {};
  const std::string folder = entries[0].name.substr(0, entries[0].name.find('/') + 1);
  const auto lies_inside = [&](const ZipEntry& entry) { return entry.name.starts_with(folder); };
  return std::ranges::all_of(entries, lies_inside) ? folder : std::string();
}

}  // namespace

bool IsSafeRelativePath(const std::string& path) {
  for (std::string_view rest = path;;) {
    const size_t end = rest.find('/');
    if (!IsSafeName(rest.substr(0, end))) return false;
    if (end == rest.npos) return true;
    rest.remove_prefix(end + 1);
  }
}

bool ListReleaseFiles(const ZipArchive& archive, std::vector<ReleaseFile>& files, std::string& error) {
  files.clear();
  const size_t prefix = CommonFolder(archive.entries).size();
  for (const ZipEntry& entry : archive.entries) {
    std::string path = entry.name.substr(prefix);
    if (path.empty() || path.ends_with('/')) continue;
    if (!IsSafeRelativePath(path)) {
      error = "unsafe path in the archive: " + entry.name;
      return false;
    }
    if (!StaysAsItIs(path)) files.push_back({&entry, std::move(path)});
  }
  for (const char* const program : {kLauncherFile, kGameProgramFile}) {
    if (std::ranges::find(files, program, &ReleaseFile::path) != files.end()) continue;
    error = "the archive is not a release of this game";
    return false;
  }
  return true;
}

}  // namespace launcher
