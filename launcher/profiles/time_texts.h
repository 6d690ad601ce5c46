// How long and when, in the launcher's words.
#pragma once

#include <cstdint>
#include <string>

#include "launcher/texts/language.h"
#include "launcher/texts/texts.h"

namespace launcher {

std::string DurationText(const Strings& strings, int64_t seconds);
// Today, yesterday, or the date; never for 0.
std::string DayText(const Strings& strings, Language language, int64_t time, int64_t now);

// Of a FILETIME, as unlocked achievements have them; 0 when the time is not known.
int64_t UnixTimeOf(int64_t filetime);

std::string Capitalized(std::string text);  // letters beyond A to Z stay as they are

}  // namespace launcher
