/*
 * Puts play times and moments into short texts for the player. Moments are seconds since 1970
 * here, while FormatDate and the achievements use FILETIME ticks, so the conversion is done in
 * both directions, each with its limits. Today and yesterday are told by local calendar days, not
 * by 24 hours.
 */
#include "launcher/profiles/time_texts.h"

#include <algorithm>
#include <cmath>
#include <ctime>

#include "launcher/app.h"
#include "launcher/profiles/play_statistics.h"
#include "launcher/texts/fill.h"

namespace launcher {
namespace {

constexpr int64_t kTicksPerSecond = 10000000, kUnixStart = 116444736000000000;  // of a FILETIME

std::string DateText(int64_t time, Language language) {
  // A later time would overflow when it is multiplied back into ticks.
  constexpr int64_t kLatest = (INT64_MAX - kUnixStart) / kTicksPerSecond;
  return FormatDate(std::clamp(time, int64_t{0}, kLatest) * kTicksPerSecond + kUnixStart, language);
}

}  // namespace

std::string DurationText(const Strings& strings, int64_t seconds) {
  constexpr int64_t kHour = 3600;
  if (seconds <= 0) return "0 h";
  if (seconds < kHour) return std::to_string(std::max(seconds / 60, int64_t{1})) + " min";
  const double hours = static_cast<double>(seconds) / kHour;
  // From 9.95 on the tenths would round to 10.0, so whole hours take over. Below that 5400 s are
  // 15 tenths, shown as 1 and 5 around the language's separator.
  if (hours >= 9.95) return std::to_string(std::llround(hours)) + " h";
  const long long tenths = std::llround(hours * 10);
  std::string text = std::to_string(tenths / 10);
  if (tenths % 10 != 0) text += strings[text::kDecimalSeparator] + std::to_string(tenths % 10);
  return text + " h";
}

std::string DayText(const Strings& strings, Language language, int64_t time, int64_t now) {
  if (time <= 0) return strings[text::kNever];
  const auto day = LocalDay(time), today = LocalDay(now);
  // A time ahead of the clock is today as well.
  if (day && today && *day >= *today) return strings[text::kToday];
  if (day && today && *day == *today - 1) return strings[text::kYesterday];
  return DateText(time, language);
}

int64_t UnixTimeOf(int64_t filetime) { return std::max((filetime - kUnixStart) / kTicksPerSecond, int64_t{0}); }

std::string Capitalized(std::string text) {
  if (!text.empty() && text[0] >= 'a' && text[0] <= 'z') text[0] += 'A' - 'a';
  return text;
}

std::string App::PlayTimeText(int64_t seconds) const { return DurationText(strings, seconds); }

// The qualifier is needed: inside the member its own name hides the free function.
std::string App::DayText(int64_t time) const { return launcher::DayText(strings, language, time, std::time(nullptr)); }

}  // namespace launcher
