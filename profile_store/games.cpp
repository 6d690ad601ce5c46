// The games that the launchers have registered in the store, for the other launchers to show.
#include <windows.h>

#include <algorithm>

#include "profile_store/files.h"
#include "profile_store/store.h"

namespace profile_store {

namespace {

// FILETIME as a number; 0 when it can't be read.
uint64_t LastWriteTime(const Path& file) {
  WIN32_FILE_ATTRIBUTE_DATA data;
  if (!GetFileAttributesExW(file.c_str(), GetFileExInfoStandard, &data)) return 0;
  // The cast has to come before the shift, as the high half is a 32-bit value and shifting that by
  // 32 bits is undefined.
  return static_cast<uint64_t>(data.ftLastWriteTime.dwHighDateTime) << 32 | data.ftLastWriteTime.dwLowDateTime;
}

}  // namespace

std::wstring TitleIdName(uint32_t title_id) {
  // Eight digits and the terminator. Small ids are padded, so 0x1F becomes "0000001F" and passes
  // IsTitleIdName.
  wchar_t name[9];
  std::swprintf(name, std::size(name), L"%08X", title_id);
  return name;
}

// Takes lower case too, although TitleIdName writes upper case.
bool IsTitleIdName(std::wstring_view name) {
  return name.size() == 8 && name.find_first_not_of(L"0123456789ABCDEFabcdef") == name.npos;
}

Path GameAchievementsFolder(const Path& root, uint32_t title_id) {
  return root / L"games" / TitleIdName(title_id) / L"achievements";
}

// Folders with other names, and those whose game.toml is missing or can't be parsed, are passed
// over, so one damaged entry doesn't hide the other games.
std::vector<RegisteredGame> ReadGames(const Path& root) {
  std::vector<RegisteredGame> games;
  std::vector<FolderEntry> entries;
  ListFolder(root / L"games", entries);
  for (const FolderEntry& entry : entries) {
    const std::wstring name = entry.path.filename().native();
    if (!IsTitleIdName(name)) continue;
    const auto table = ParseFile(entry.path / L"game.toml");
    if (!table) continue;
    RegisteredGame game;
    game.title_id = std::wcstoul(name.c_str(), nullptr, 16);
    game.name = ReadText(*table, "name");
    // Written as an unsigned decimal, up to 4294967295, so it is read as 64 bits and then
    // narrowed.
    game.accent = static_cast<uint32_t>(ReadInteger(*table, "accent"));
    game.icon = ReadText(*table, "icon");
    game.launcher = FromUtf8(ReadText(*table, "launcher"));
    game.version = ReadText(*table, "version");
    game.seen = ReadInteger(*table, "seen");
    game.folder = entry.path;
    if (IsRegularFile(game.folder / L"icon.png")) game.icon_file = game.folder / L"icon.png";
    games.push_back(std::move(game));
  }
  return games;
}

bool Store::RegisterGame(const RegisteredGame& game) const {
  if (!Writable() || game.title_id == 0) return false;
  return WriteTomlFile(root / L"games" / TitleIdName(game.title_id) / L"game.toml",
                       "# A game whose launcher ran: what the other launchers show of it.\n"
                       "name = " +
                           TomlString(game.name) + "\naccent = " + std::to_string(game.accent) +
                           "\nicon = " + TomlString(game.icon) + "\nlauncher = " + TomlString(PathText(game.launcher)) +
                           "\nversion = " + TomlString(game.version) + "\nseen = " + std::to_string(game.seen) + "\n");
}

bool Store::SaveGameIcon(uint32_t title_id, std::string_view png) const {
  if (!Writable() || title_id == 0 || png.empty()) return false;
  const Path file = root / L"games" / TitleIdName(title_id) / L"icon.png";
  std::string present;
  files::ReadWhole(file, present);
  // An icon that is already the same isn't written again. `present` starts empty and `png` is not
  // empty here, so a missing icon can't pass for the same one.
  return present == png || WriteFileAtomically(file, png);
}

bool Store::PublishAchievementsInfo(uint32_t title_id, const Path& source) const {
  if (!Writable()) return false;
  const std::wstring id = TitleIdName(title_id);
  const Path list = source / (id + L".info.toml");
  const Path folder = GameAchievementsFolder(root, title_id);
  const Path published = folder / (id + L".info.toml");
  if (!Exists(list)) return false;
  const uint64_t published_time = LastWriteTime(published);
  // A time of 0 means that nothing readable is published yet, so the work goes on. An equal time
  // counts as up to date.
  if (published_time && published_time >= LastWriteTime(list)) return true;
  // The list comes last, and whole: while it is missing or old, the next call tries everything again.
  int32_t icons = 0;
  std::string error;
  // The icons are optional: without their folder only the list is published. If they can't be
  // copied or don't match, the old list stays, and its age brings the next call back here.
  if (IsFolder(source / id) &&
      !(CopyTree(source / id, folder / id, icons, error) && VerifyCopy(source / id, folder / id, error))) {
    return false;
  }
  std::error_code ignored;
  // Without icons nothing has made this folder yet. An error needs no look here, as the copy below
  // fails without the folder.
  std::filesystem::create_directories(folder, ignored);
  Path incoming = published;
  incoming += L".tmp";
  // The list is copied under another name and flushed before it gets its own. A copy cut short
  // thus leaves a .tmp, and not a broken list whose new time would make the next call return
  // early.
  return files::Copy(list, incoming) && files::Flush(incoming) && files::Move(incoming, published);
}

}  // namespace profile_store
