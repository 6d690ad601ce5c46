/*
 * Turns the play time recorded for each game into totals, streaks and the current week. Dates
 * first become day numbers, so that neighbouring days differ by one and both streaks and weekdays
 * are plain arithmetic. The time of several games on one day is added up before anything is
 * derived from it. Today is passed in as such a number, which LocalDay makes from a clock time.
 */
#include "launcher/profiles/play_statistics.h"

#include <algorithm>
#include <chrono>
#include <cstdio>
#include <ctime>
#include <map>
#include <numeric>

namespace launcher {
namespace {

constexpr int kLastYear = 9999;

// Months and days beyond the year's and the month's end count on from there.
std::optional<int64_t> DayNumber(int year, int month, int day) {
  // The carry comes from adding to the first of the month: 2023-02-31 is 1 February plus 30 days,
  // so 3 March.
  if (year < 1970 || year > kLastYear || month < 1 || month > 99 || day < 1 || day > 99) return std::nullopt;
  const std::chrono::year_month first = std::chrono::year(year) / 1 + std::chrono::months(month - 1);
  return std::chrono::sys_days(first / 1).time_since_epoch().count() + day - 1;
}

std::optional<int64_t> DayNumber(const std::string& date) {
  int year = 0, month = 0, day = 0;
  if (std::sscanf(date.c_str(), "%d-%d-%d", &year, &month, &day) != 3) return std::nullopt;
  return DayNumber(year, month, day);
}

}  // namespace

std::optional<int64_t> LocalDay(int64_t time) {
  const std::time_t seconds = time;
  const std::tm* const local = std::localtime(&seconds);
  // At time 0 a zone west of Greenwich still has 1969, which gives none.
  return local ? DayNumber(local->tm_year + 1900, local->tm_mon + 1, local->tm_mday) : std::nullopt;
}

PlayStatistics StatisticsOf(std::span<const profile_store::TimePlayed* const> games, int64_t today) {
  PlayStatistics statistics;
  std::map<int64_t, int64_t> seconds_by_day;
  for (const profile_store::TimePlayed* game : games) {
    statistics.total_seconds += game->seconds;
    statistics.games_played += game->seconds > 0;
    for (const auto& [date, seconds] : game->days) {
      const auto day = DayNumber(date);
      if (day && seconds > 0) seconds_by_day[*day] += seconds;
    }
  }

  int32_t run = 0;
  int64_t previous = -2;
  for (const auto& [day, seconds] : seconds_by_day) {
    // The map yields the days in ascending order, each once, so a gap starts a new run: days 10,
    // 11 and 13 give 1, 2 and 1.
    run = day == previous + 1 ? run + 1 : 1;
    previous = day;
    statistics.longest_streak = std::max(statistics.longest_streak, run);
    // Today comes after yesterday and overwrites its run; with neither played the streak stays 0.
    if (day == today || day == today - 1) statistics.current_streak = run;
  }

  constexpr int64_t kFirstWeekday = 3;  // 1970 began on a Thursday
  // Day 4 was a Monday: (4 + 3) % 7 is 0.
  statistics.weekday = static_cast<int32_t>((today + kFirstWeekday) % 7);
  for (int32_t index = 0; index < 7; ++index) {
    const auto day = seconds_by_day.find(today - statistics.weekday + index);
    if (day != seconds_by_day.end()) statistics.week_seconds[index] = day->second;
  }
  statistics.week_total = std::accumulate(statistics.week_seconds.begin(), statistics.week_seconds.end(), int64_t{0});
  return statistics;
}

}  // namespace launcher
