// What the days tell on which a profile has played: its streaks and its week.
#pragma once

#include <array>
#include <cstdint>
#include <optional>
#include <span>

#include "profile_store/history.h"

namespace launcher {

struct PlayStatistics {
  int64_t total_seconds = 0;
  int32_t games_played = 0;
  int32_t current_streak = 0;  // days in a row, up to today or yesterday
  int32_t longest_streak = 0;
  std::array<int64_t, 7> week_seconds{};  // of this week, Monday first
  int64_t week_total = 0;
  int32_t weekday = 0;  // today's, Monday is 0
};

// Calendar days are counted from 1970 on.
PlayStatistics StatisticsOf(std::span<const profile_store::TimePlayed* const> games, int64_t today);
std::optional<int64_t> LocalDay(int64_t time);  // none: the time is beyond what the calendar knows

}  // namespace launcher
