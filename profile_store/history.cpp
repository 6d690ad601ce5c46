/*
 * Keeps two TOML files for each game in a profile's folder, one for unlocked achievements and one
 * for time played. Every update reads the file, merges in memory and writes the whole file anew. A
 * file that can't be read at the moment stops the update before anything is written, whereas a
 * missing or damaged one starts from an empty table. Plain reading is lenient: whatever can't be
 * read or parsed gives empty values.
 */
#include "profile_store/history.h"

#include <algorithm>
#include <cstdlib>
#include <ctime>

#include "profile_store/files.h"

namespace profile_store {

namespace {

// What a file holds that will be written anew: nothing where there is none. None: it can't be read now. A damaged one
// is kept aside, for whoever can still make something of it.
std::optional<toml::table> ParseFileToReplace(const Path& file) {
  ReadResult read;
  std::optional<toml::table> table = ParseFile(file, read);
  if (table || read == ReadResult::kUnreadable) return table;
  // Only a damaged file gets here with kRead. If its copy can't be kept the caller gets none, and
  // so doesn't overwrite it.
  if (read == ReadResult::kRead && !files::KeepCopy(file)) return std::nullopt;
  return toml::table();
}

// AddTimePlayed writes the file from these fields alone, so a key that isn't read here is lost at
// the next update. A new one needs a place in both.
TimePlayed TimePlayedIn(const toml::table& table) {
  TimePlayed time;
  time.seconds = ReadInteger(table, "seconds");
  time.first = ReadInteger(table, "first");
  time.last = ReadInteger(table, "last");
  time.sessions = static_cast<int32_t>(ReadInteger(table, "sessions"));
  if (const toml::table* days = table["days"].as_table()) {
    for (const auto& [day, seconds] : *days) {
      if (const auto value = AsInteger(&seconds)) time.days[std::string(day.str())] = *value;
    }
  }
  return time;
}

Unlocked UnlockedIn(const toml::table& table) {
  Unlocked unlocked;
  const toml::table* entries = table["unlocked"].as_table();
  if (!entries) return unlocked;
  for (const auto& [key, entry] : *entries) {
    const uint32_t id = std::strtoul(std::string(key.str()).c_str(), nullptr, 10);
    // strtoul gives 0 for a key that doesn't begin with a number, so 0 can't serve as an id.
    if (id == 0) continue;
    const toml::table* fields = entry.as_table();
    // An entry that isn't a table still counts as unlocked, at an unknown time.
    unlocked[id] = fields ? ReadInteger(*fields, "filetime") : 0;
  }
  return unlocked;
}

std::string LocalDate(int64_t time) {
  const std::time_t seconds = time;
  char date[16] = "";
  if (const std::tm* local = std::localtime(&seconds)) std::strftime(date, sizeof date, "%Y-%m-%d", local);
  return date;
}

int64_t NextMidnight(int64_t time) {
  const std::time_t seconds = time;
  const std::tm* local = std::localtime(&seconds);
  if (!local) return -1;
  std::tm midnight = *local;
  // mktime carries the overflow, so December 32 becomes January 1.
  midnight.tm_mday += 1;
  midnight.tm_hour = midnight.tm_min = midnight.tm_sec = 0;
  // Lets mktime find out whether summer time holds at that midnight, as days of 23 or 25 hours
  // need.
  midnight.tm_isdst = -1;
  return std::mktime(&midnight);
}

}  // namespace

Path AchievementsFile(const Profile& profile, uint32_t title_id) {
  return profile.folder / L"achievements" / (TitleIdName(title_id) + L".toml");
}

Unlocked ReadUnlocked(const Path& file) { return UnlockedIn(ParseFile(file).value_or(toml::table())); }
Unlocked LoadUnlocked(const Path& file) { return ReadUnlocked(file); }

bool MergeUnlocked(const Path& file, const Path& other) {
  ReadResult read;
  const auto theirs = ParseFile(other, read);
  const auto ours = ParseFileToReplace(file);
  // A missing or damaged `other` adds nothing and is no failure; one that can't be read now is, so
  // that its unlocks aren't passed over.
  if (!ours || read == ReadResult::kUnreadable) return false;
  Unlocked unlocked = UnlockedIn(*ours);
  for (const auto& [id, time] : UnlockedIn(theirs.value_or(toml::table()))) {
    const auto [entry, added] = unlocked.try_emplace(id, time);
    // Ours 0 and theirs 500 give 500; ours 300 and theirs 500 stay 300; ours 500 and theirs 0 stay
    // 500.
    if (!added && time != 0 && (entry->second == 0 || entry->second > time)) entry->second = time;
  }
  std::string text = "# Achievement unlock state - managed by the runtime\n\n";
  for (const auto& [id, time] : unlocked) {
    text += "[unlocked." + std::to_string(id) + "]\nfiletime = " + std::to_string(time) + "\n\n";
  }
  return WriteFileAtomically(file, text);
}

Path TimePlayedFile(const Path& profile_folder, uint32_t title_id) {
  return profile_folder / L"games" / (TitleIdName(title_id) + L".toml");
}

TimePlayed ReadTimePlayed(const Path& file) { return TimePlayedIn(ParseFile(file).value_or(toml::table())); }

bool AddTimePlayed(const Path& profile_folder, uint32_t title_id, int64_t start, int64_t end, bool new_session) {
  if (start >= end || profile_folder.empty()) return false;
  const Path file = TimePlayedFile(profile_folder, title_id);
  const auto table = ParseFileToReplace(file);
  if (!table) return false;

  TimePlayed played = TimePlayedIn(*table);
  for (int64_t from = start; from < end;) {
    const int64_t midnight = NextMidnight(from);
    // From 23:50 to 00:20 the first day gets 600 seconds and the next 1200. If no later midnight
    // can be found, the rest goes to one day, so the loop moves on in any case.
    const int64_t to = midnight > from && midnight < end ? midnight : end;
    played.days[LocalDate(from)] += to - from;
    from = to;
  }
  played.seconds += end - start;
  if (played.first == 0) played.first = start;
  // A piece that is added late must not move the last time back.
  played.last = std::max(played.last, end);
  // Adds 1 or 0, so a session counted in several pieces is one session if only one of them is
  // marked new.
  played.sessions += new_session;

  std::string text =
      "# The time played in this game with this profile, counted by its launcher.\n"
      "seconds = " +
      std::to_string(played.seconds) + "\nfirst = " + std::to_string(played.first) +
      "\nlast = " + std::to_string(played.last) + "\nsessions = " + std::to_string(played.sessions) + "\n\n[days]\n";
  for (const auto& [day, seconds] : played.days) text += TomlString(day) + " = " + std::to_string(seconds) + "\n";
  return WriteFileAtomically(file, text);
}

}  // namespace profile_store
