/*
 * Reads the list of achievements from TOML, joins it with a file of unlocks and formats the result
 * for display. AchievementsFolder settles where the list lies; ReadAchievements picks the unlock
 * file that belongs to it and leaves the parsing to ReadAchievementList. Nothing is kept between
 * calls, so a reader sees what is on disk at that moment, and RefreshAchievementsCache has to come
 * first when the list is still to be written. Missing files, texts and icons lead to empty values
 * or fallbacks instead of errors.
 */
#include "launcher/content/achievements.h"

#include <windows.h>

#include <knownfolders.h>
#include <shlobj.h>

#include <ctime>
#include <filesystem>

#include "files/folders.h"
#include "launcher/content/content_folders.h"
#include "launcher/content/disc_image.h"
#include "launcher/programs.h"
#include "launcher/shell/log.h"
#include "profile_store/files.h"
#include "profile_store/history.h"
#include "profile_store/migration.h"

namespace launcher {

namespace {

using Path = std::filesystem::path;
using profile_store::TitleIdName;

constexpr uint64_t kUnixStart = 116444736000000000;  // 1970 as a FILETIME
// A FILETIME counts steps of 100 nanoseconds.
constexpr uint64_t kTicksPerSecond = 10000000;
// With the 5 seconds allowed after a forced stop this makes the 35 s promised in the header; the
// log text below also names the 30 s.
constexpr DWORD kMostMilliseconds = 30000;

// The number is the index into the table: 3 gives "de", 8 gives "zh-Hant". Both 0 and 1 give
// English, as does a number outside the table, so the result is never null.
const char* LanguageCode(int32_t language) {
  constexpr const char* kCodes[] = {"en", "en",      "ja", "de",      "fr", "es", "it",
                                    "ko", "zh-Hant", "pt", "zh-Hans", "pl", "ru"};
  return language >= 0 && language < static_cast<int32_t>(std::size(kCodes)) ? kCodes[language] : "en";
}

// Tries the wanted language, then the list's default, then English. An empty string that is
// present counts as found and ends the search.
std::string AchievementText(std::string_view code, std::string_view default_language, const toml::table& achievement,
                            std::string_view key) {
  const toml::table* texts = achievement[key].as_table();
  if (!texts) return {};
  for (const std::string_view language : {code, default_language, std::string_view("en")}) {
    if (const auto* text = (*texts)[language].as_string()) return text->get();
  }
  // None of the three is there: the first string in the table's key order is better than no text.
  for (const auto& [language, text] : *texts) {
    if (text.is_string()) return text.as_string()->get();
  }
  return {};
}

// Icons are only read from inside the achievements folder.
std::optional<Image> ReadIcon(const Path& folder, const toml::table& achievement) {
  const auto* name = achievement["icon"].as_string();
  if (!name) return std::nullopt;
  // Joining with an absolute name drops the folder, and ".." parts are resolved here in the text
  // of the path, so the check has to look at the joined, normalized result and not at the name.
  const Path file = (folder / profile_store::FromUtf8(name->get())).lexically_normal();
  const Path relative = file.lexically_relative(folder.lexically_normal());
  // A path on another drive has no relative form and gives an empty one; "..\other.png" still
  // begins with ".." after normalizing.
  if (relative.empty() || *relative.begin() == L"..") return std::nullopt;
  return DecodeImageFile(file);
}

// Unlocks are keyed by the id in decimal, so id 12 is looked up as "12". An entry whose time reads
// as 0 is turned into 1, because 0 would make the achievement count as locked.
int64_t UnlockTime(const toml::table* unlocked, uint32_t id) {
  const toml::table* entry = unlocked ? (*unlocked)[std::to_string(id)].as_table() : nullptr;
  if (!entry) return 0;
  const int64_t time = profile_store::ReadInteger(*entry, "filetime");
  return time ? time : 1;
}

std::vector<uint8_t> ReadFileBytes(const Path& file) {
  std::string bytes;
  files::ReadWhole(file, bytes);
  return {bytes.begin(), bytes.end()};
}

}  // namespace

// The folder beside the program wins if it holds the list, then the one in Documents. If neither
// has it, the first is returned all the same, so callers get a path that may not exist.
std::wstring AchievementsFolder(const std::wstring& exe_folder) {
  const std::wstring list = TitleIdName(kTitleId) + L".info.toml";
  const Path beside = Path(exe_folder) / L"userdata" / L"achievements";
  if (files::Exists(beside / list)) return beside;
  wchar_t* documents = nullptr;
  const bool found = SUCCEEDED(SHGetKnownFolderPath(FOLDERID_Documents, 0, nullptr, &documents));
  const Path in_documents = found ? Path(documents) / L"quor" / L"achievements" : Path();
  // Only after the path has been copied out of the buffer. Null is allowed here.
  CoTaskMemFree(documents);
  return found && files::Exists(in_documents / list) ? in_documents : beside;
}

std::optional<AchievementList> ReadAchievements(const std::wstring& exe_folder, profile_store::Store& store,
                                                int32_t language) {
  const Path folder = AchievementsFolder(exe_folder);
  const profile_store::Profile* const player = store.Current();
  // Without a current player, or when HasOwnSaves is true, the unlocks come from the file next to
  // the list. The player is only dereferenced when this is true.
  const bool plays = player && !profile_store::HasOwnSaves(UserDataFolder(exe_folder), store);
  const Path unlocks =
      plays ? profile_store::AchievementsFile(*player, kTitleId) : folder / (TitleIdName(kTitleId) + L".toml");
  return ReadAchievementList(folder, kTitleId, unlocks, language);
}

std::optional<AchievementList> ReadAchievementList(const std::wstring& folder, uint32_t title_id,
                                                   const std::wstring& unlock_file, int32_t language) {
  const auto file = profile_store::ParseFile(Path(folder) / (TitleIdName(title_id) + L".info.toml"));
  const toml::array* achievements = file ? (*file)["achievements"].as_array() : nullptr;
  // Only a list without an achievements array gives no result; an unlock file that can't be read
  // just leaves everything locked.
  if (!achievements) return std::nullopt;
  const std::string default_language = profile_store::ReadText(*file, "default_language", "en");
  const auto unlocks = profile_store::ParseFile(unlock_file);
  const toml::table* unlocked = unlocks ? (*unlocks)["unlocked"].as_table() : nullptr;

  AchievementList list;
  for (const toml::node& node : *achievements) {
    const toml::table* table = node.as_table();
    if (!table) continue;
    // The reference stays valid because nothing else is added to the vector during this round.
    Achievement& achievement = list.items.emplace_back();
    const auto text = [&](std::string_view key) {
      return AchievementText(LanguageCode(language), default_language, *table, key);
    };
    achievement.id = static_cast<uint32_t>(profile_store::ReadInteger(*table, "id"));
    achievement.gamerscore = static_cast<int32_t>(profile_store::ReadInteger(*table, "gamerscore"));
    achievement.flags = static_cast<int32_t>(profile_store::ReadInteger(*table, "flags"));
    achievement.label = text("label");
    achievement.description = text("description");
    achievement.unachieved_description = text("unachieved_description");
    // Needs the id that was read above.
    achievement.unlock_time = UnlockTime(unlocked, achievement.id);
    if (auto icon = ReadIcon(folder, *table)) {
      achievement.icon_pixels = std::move(icon->pixels);
      achievement.icon_width = icon->width;
      achievement.icon_height = icon->height;
    }
    // Locked ones count here too: with 10 points unlocked and 20 locked, the total is 30 and the
    // unlocked sum 10.
    list.total_gamerscore += achievement.gamerscore;
    if (achievement.unlock_time) {
      ++list.unlocked_count;
      list.unlocked_gamerscore += achievement.gamerscore;
    }
  }
  return list;
}

std::optional<TitleImage> ReadTitleImage(const std::wstring& exe_folder) {
  std::vector<uint8_t> png;
  const std::wstring game_data = DefaultGameDataRoot(exe_folder);
  if (!game_data.empty()) png = ReadPackageThumbnail(Path(game_data) / L"nxeart");
  // Tried only when the package gave no bytes, not when its bytes fail to decode.
  if (png.empty()) png = ReadFileBytes(Path(AchievementsFolder(exe_folder)) / TitleIdName(kTitleId) / L"title.png");
  auto image = DecodeImage(png);
  if (!image) return std::nullopt;
  // The encoded bytes are handed on along with the pixels; they may be moved only now, after
  // decoding.
  return TitleImage{std::move(png), std::move(*image)};
}

bool RefreshAchievementsCache(const std::wstring& exe_folder) {
  const std::wstring program = Path(exe_folder) / kGameProgramFile;
  // CreateProcessW may write into the command line, so it has to be a string that can be changed.
  // The quotes keep a path with spaces in one piece.
  std::wstring command = L"\"" + program + L"\" --achievements_cache_only=true";
  STARTUPINFOW start{};
  start.cb = sizeof start;
  PROCESS_INFORMATION process{};
  if (!CreateProcessW(program.c_str(), command.data(), nullptr, nullptr, FALSE, CREATE_NO_WINDOW, nullptr,
                      exe_folder.c_str(), &start, &process)) {
    Log("achievements: the game could not be started to write their list (%lu)", GetLastError());
    return false;
  }
  CloseHandle(process.hThread);
  Log("achievements: the game writes their list (process %lu)", process.dwProcessId);
  if (WaitForSingleObject(process.hProcess, kMostMilliseconds) == WAIT_OBJECT_0) {
    Log("achievements: the list written");
  } else {
    Log("achievements: the game did not finish in 30 s: stopped");
    TerminateProcess(process.hProcess, 1);
    // TerminateProcess returns before the process is gone, so wait for its end, but not without
    // limit.
    WaitForSingleObject(process.hProcess, 5000);
  }
  CloseHandle(process.hProcess);
  // True means that the game was started, even if it had to be stopped.
  return true;
}

std::string FormatDate(uint64_t filetime, int32_t language) {
  // Also catches the special values 0 and 1 of unlock_time, which are no dates.
  if (filetime < kUnixStart) return {};
  // One day after the start, 864000000000 ticks, gives 86400 seconds: 2 January 1970 in UTC, shown
  // as 02.01.1970 in German, 01/02/1970 in English and 02/01/1970 otherwise.
  const std::time_t time = static_cast<std::time_t>((filetime - kUnixStart) / kTicksPerSecond);
  const std::tm* local = std::localtime(&time);
  if (!local) return {};
  constexpr int32_t kEnglish = 1;
  constexpr int32_t kGerman = 3;
  const char* format = language == kGerman ? "%d.%m.%Y" : language == kEnglish ? "%m/%d/%Y" : "%d/%m/%Y";
  char text[32];
  return std::string(text, std::strftime(text, sizeof text, format, local));
}

}  // namespace launcher
