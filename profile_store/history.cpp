#include "profile_store/history.h"

#include <algorithm>
#include <cstdlib>
#include <ctime>

#include "profile_store/files.h"

namespace profile_store {

namespace {

std::optional<TimePlayed> TryReadTimePlayed(const Path& file) {
  FileState state;
  const auto table = ParseFile(file, state);
  if (state == FileState::kUnreadable) return std::nullopt;
  TimePlayed time;
  if (!table) return time;
  time.seconds = ReadInteger(*table, "seconds");
  time.first = ReadInteger(*table, "first");
  time.last = ReadInteger(*table, "last");
  time.sessions = static_cast<int32_t>(ReadInteger(*table, "sessions"));
  if (const toml::table* days = (*table)["days"].as_table()) {
    for (const auto& [day, seconds] : *days) {
      if (const auto value = AsInteger(&seconds)) time.days[std::string(day.str())] = *value;
    }
  }
  return time;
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
  midnight.tm_mday += 1;
  midnight.tm_hour = midnight.tm_min = midnight.tm_sec = 0;
  midnight.tm_isdst = -1;
  return std::mktime(&midnight);
}

}  // namespace

Path AchievementsFile(const Profile& profile, uint32_t title_id) {
  return profile.folder / L"achievements" / (TitleIdName(title_id) + L".toml");
}

std::optional<Unlocked> TryReadUnlocked(const Path& file) {
  FileState state;
  const auto table = ParseFile(file, state);
  if (state == FileState::kUnreadable) return std::nullopt;
  Unlocked unlocked;
  const toml::table* entries = table ? (*table)["unlocked"].as_table() : nullptr;
  if (!entries) return unlocked;
  for (const auto& [key, entry] : *entries) {
    const uint32_t id = std::strtoul(std::string(key.str()).c_str(), nullptr, 10);
    if (id == 0) continue;
    const toml::table* fields = entry.as_table();
    unlocked[id] = fields ? ReadInteger(*fields, "filetime") : 0;
  }
  return unlocked;
}

Unlocked ReadUnlocked(const Path& file) { return TryReadUnlocked(file).value_or(Unlocked()); }
Unlocked LoadUnlocked(const Path& file) { return ReadUnlocked(file); }

bool WriteUnlocked(const Path& file, const Unlocked& unlocked) {
  std::string text = "# Achievement unlock state - managed by the runtime\n\n";
  for (const auto& [id, time] : unlocked) {
    text += "[unlocked." + std::to_string(id) + "]\nfiletime = " + std::to_string(time) + "\n\n";
  }
  return WriteFileAtomically(file, text);
}

Path TimePlayedFile(const Path& profile_folder, uint32_t title_id) {
  return profile_folder / L"games" / (TitleIdName(title_id) + L".toml");
}

TimePlayed ReadTimePlayed(const Path& file) { return TryReadTimePlayed(file).value_or(TimePlayed()); }

bool AddTimePlayed(const Path& profile_folder, uint32_t title_id, int64_t start, int64_t end, bool new_session) {
  if (start >= end || profile_folder.empty()) return false;
  const Path file = TimePlayedFile(profile_folder, title_id);
  std::optional<TimePlayed> played = TryReadTimePlayed(file);
  if (!played) return false;

  for (int64_t from = start; from < end;) {
    const int64_t midnight = NextMidnight(from);
    const int64_t to = midnight > from && midnight < end ? midnight : end;
    played->days[LocalDate(from)] += to - from;
    from = to;
  }
  played->seconds += end - start;
  if (played->first == 0) played->first = start;
  played->last = std::max(played->last, end);
  played->sessions += new_session;

  std::string text =
      "# The time played in this game with this profile, counted by its launcher.\n"
      "seconds = " + std::to_string(played->seconds) +
      "\nfirst = " + std::to_string(played->first) +
      "\nlast = " + std::to_string(played->last) +
      "\nsessions = " + std::to_string(played->sessions) + "\n\n[days]\n";
  for (const auto& [day, seconds] : played->days) text += TomlString(day) + " = " + std::to_string(seconds) + "\n";
  return WriteFileAtomically(file, text);
}

}  // namespace profile_store
