// What a profile has done in a game: achievements unlocked and time played.
#pragma once

#include <cstdint>
#include <map>
#include <string>

#include "profile_store/store.h"

namespace profile_store {

// Unlock times by achievement id, as Windows FILETIMEs; 0: unlocked, the time is not known.
using Unlocked = std::map<uint32_t, int64_t>;

Path AchievementsFile(const Profile& profile, uint32_t title_id);
Unlocked ReadUnlocked(const Path& file);
Unlocked LoadUnlocked(const Path& file);
// Adds what another file has unlocked; the earliest known time wins.
bool MergeUnlocked(const Path& file, const Path& other);

struct TimePlayed {
  int64_t seconds = 0;
  int64_t first = 0;  // seconds since 1970 UTC; 0: never played
  int64_t last = 0;
  int32_t sessions = 0;
  std::map<std::string, int64_t> days;  // seconds by local date, "2026-12-25"
};

Path TimePlayedFile(const Path& profile_folder, uint32_t title_id);
TimePlayed ReadTimePlayed(const Path& file);
// Adds one piece of a session, `start` to `end` in seconds since 1970 UTC. False when nothing was counted: the caller
// keeps the piece and adds it later.
bool AddTimePlayed(const Path& profile_folder, uint32_t title_id, int64_t start, int64_t end, bool new_session);

}  // namespace profile_store
