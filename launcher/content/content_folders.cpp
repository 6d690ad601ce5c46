/*
 * Works out where user data and add-on content lie on disk, and reads two things out of content: a
 * package's picture and the origin named in a song list. The content paths are built on
 * TitleFolder, which stands on UserDataFolder, so one decision about a writable place carries
 * through to all of them. That decision is made once per program folder and kept, under a lock,
 * until the process ends. The two readers keep no state and answer damaged input with an empty or
 * false result.
 */
#include "launcher/content/content_folders.h"

#include <windows.h>

#include <knownfolders.h>
#include <shlobj.h>

#include <algorithm>
#include <filesystem>
#include <map>
#include <mutex>

#include "files/file_handle.h"
#include "files/package_blocks.h"
#include "launcher/content/disc_image.h"

namespace launcher {

using files::FileHandle;

namespace {

std::filesystem::path TitleFolder(const std::wstring& exe_folder) {
  wchar_t title[9];
  // Always eight digits, padded with zeros, which with the terminator fill the nine characters.
  std::swprintf(title, std::size(title), L"%08X", kTitleId);
  return std::filesystem::path(UserDataFolder(exe_folder)) / L"0000000000000000" / title;
}

// Finds out by really writing a file. This creates the folder if it is missing and leaves it
// there.
bool CanWrite(const std::filesystem::path& folder) {
  std::error_code ignored;
  std::filesystem::create_directories(folder, ignored);
  // The process id keeps two running copies from using the same test file.
  const std::wstring test = folder / (L".launcher_write_test_" + std::to_wstring(GetCurrentProcessId()));
  FileHandle file(test, GENERIC_WRITE, 0, CREATE_ALWAYS, FILE_ATTRIBUTE_NORMAL);
  if (!file) return false;
  // The file was opened without sharing, so it can't be deleted until this handle is closed.
  file.Close();
  DeleteFileW(test.c_str());  // a scanner may hold it: the folder can be written all the same
  return true;
}

bool IsSpace(char letter) { return letter == ' ' || (letter >= '\t' && letter <= '\r'); }
bool IsQuote(char letter) { return letter == '"' || letter == '\''; }
char Lower(char letter) { return letter >= 'A' && letter <= 'Z' ? static_cast<char>(letter + 32) : letter; }

constexpr std::string_view kOriginKey = "game_origin";

// The entry whose key stands at `at`: "(game_origin value)".
bool IsOriginEntry(std::string_view text, size_t at, std::string_view origin) {
  const std::string_view before = text.substr(0, at);
  // Walks back over spaces to the bracket: "(my_game_origin" fails because the letter before the
  // key is an underscore.
  const auto opening = std::find_if_not(before.rbegin(), before.rend(), IsSpace);
  if (opening == before.rend() || *opening != '(') return false;

  std::string_view rest = text.substr(at + kOriginKey.size());
  if (rest.empty() || !IsSpace(rest.front())) return false;
  while (!rest.empty() && IsSpace(rest.front())) rest.remove_prefix(1);
  if (!rest.empty() && IsQuote(rest.front())) rest.remove_prefix(1);
  // A rest shorter than the origin makes the lengths differ and fails here, so the removal below
  // can't run past the end.
  if (!std::ranges::equal(rest.substr(0, origin.size()), origin, {}, Lower, Lower)) return false;
  rest.remove_prefix(origin.size());
  // The value has to end here: when looking for "one", "one_dlc" is refused.
  return rest.empty() || rest.front() == ')' || IsQuote(rest.front()) || IsSpace(rest.front());
}

}  // namespace

std::wstring UserDataFolder(const std::wstring& exe_folder) {
  static std::mutex mutex;  // guards folders
  static std::map<std::wstring, std::wstring> folders;
  // Held during the write test as well, so a second thread waits for the finished answer and never
  // sees the empty new entry.
  std::lock_guard lock(mutex);
  const auto [entry, added] = folders.try_emplace(exe_folder);
  if (!added) return entry->second;
  const std::filesystem::path beside = std::filesystem::path(exe_folder) / L"userdata";
  // Stays the answer if the folder can be written, and also if Documents can't be found.
  entry->second = beside;
  wchar_t* documents = nullptr;
  if (!CanWrite(beside) && SUCCEEDED(SHGetKnownFolderPath(FOLDERID_Documents, 0, nullptr, &documents))) {
    entry->second = std::filesystem::path(documents) / L"quor";
  }
  CoTaskMemFree(documents);
  return entry->second;
}

std::wstring DlcContentFolder(const std::wstring& exe_folder) { return TitleFolder(exe_folder) / L"00000002"; }
std::wstring DisabledDlcFolder(const std::wstring& exe_folder) { return TitleFolder(exe_folder) / L"Disabled DLC"; }
std::wstring DlcHeaderFile(const std::wstring& exe_folder, const std::wstring& name) {
  return TitleFolder(exe_folder) / L"Headers" / L"00000002" / (name + L".header");
}
std::wstring DlcLibraryFilePath(const std::wstring& exe_folder) { return TitleFolder(exe_folder) / L"dlc_library.txt"; }
std::wstring ContentPackagesFilePath(const std::wstring& exe_folder) {
  return TitleFolder(exe_folder) / L"content_packages.txt";
}
std::wstring TurnedOnFilePath(const std::wstring& exe_folder) {
  return std::filesystem::path(DisabledDlcFolder(exe_folder)) / L"turned on by the player.txt";
}

std::vector<uint8_t> ReadPackageThumbnail(const std::wstring& package) {
  struct Place {
    size_t size_at;
    size_t data_at;
  };
  // The first place must have the larger data offset, since it sets how much is read. The second
  // picture's 16384 bytes end just where the first begins: 0x171A + 0x4000 = 0x571A.
  constexpr Place kPlaces[] = {{0x1716, 0x571A}, {0x1712, 0x171A}};  // the title's picture, then the content's
  constexpr size_t kMostBytes = 16384;
  constexpr std::string_view kPng = "\x89PNG\r\n\x1A\n";

  const FileHandle file = FileHandle::ForReading(package, 0);
  std::vector<uint8_t> head(kPlaces[0].data_at + kMostBytes);
  // A file shorter than 38682 bytes gives nothing, even if its pictures would fit.
  if (!file || file.Read(head.data(), head.size()) < head.size()) return {};
  if (!files::IsContentPackage(head)) return {};
  const std::string_view text(reinterpret_cast<const char*>(head.data()), head.size());
  for (const auto& [size_at, data_at] : kPlaces) {
    uint32_t size = 0;
    // The size is stored with its highest byte first: 00 00 12 34 becomes 4660.
    for (size_t index = 0; index < 4; ++index) size = size << 8 | head[size_at + index];
    // The upper limit also keeps the copy below inside the buffer.
    if (size > kPng.size() && size <= kMostBytes && text.substr(data_at).starts_with(kPng)) {
      return {head.begin() + data_at, head.begin() + data_at + size};
    }
  }
  return {};
}

// Looks at every letter once: a damaged package gives a line of many megabytes, full of keys.
bool HasGameOrigin(std::string_view song_list, std::string_view origin) {
  constexpr size_t kNone = std::string_view::npos;
  bool in_comment = false;
  size_t seen = 0;
  for (size_t at = song_list.find(kOriginKey); at != kNone; at = song_list.find(kOriginKey, at + 1)) {
    // Only the text since the last key is searched. In "(game_origin a) ; (game_origin b)" the
    // second key finds the semicolon there and is skipped; a key on the next line counts again.
    std::string_view passed = song_list.substr(seen, at - seen);
    if (const size_t line_end = passed.rfind('\n'); line_end != kNone) {
      passed.remove_prefix(line_end);
      in_comment = false;
    }
    // Adds to the old value, because a comment begun before an earlier key on this line still
    // holds.
    in_comment |= passed.find(';') != kNone;
    seen = at;
    if (!in_comment && IsOriginEntry(song_list, at, origin)) return true;
  }
  return false;
}

}  // namespace launcher
