/*
 * Checks how window settings are read from text and how pixels become logical lengths.
 */
#include "app/window_settings.h"

#include <gtest/gtest.h>

#include "rex/cvar.h"

TEST(WindowSettings, ReadNumbersAndSizes) {
  const std::pair<const char*, int32_t> numbers[] = {
      {"2", 2}, {"0x2", 2}, {"2h", 2}, {"1Fh", 31}, {"-1", -1}, {"two", 0}, {"", 0}, {"99999999999", 0}, {"2nd", 2}};
  for (const auto& [text, number] : numbers) EXPECT_EQ(rex::ReadInteger(text), number) << text;

  EXPECT_EQ(rex::ToLogicalLength(1920, 144), 1280u);
  // 1081 * 96 / 144 is 720.67, which must not be cut to 720. A DPI of 0 leaves the length as it
  // is.
  EXPECT_EQ(rex::ToLogicalLength(1081, 144), 721u);
  EXPECT_EQ(rex::ToLogicalLength(1080, 0), 1080u);
}

TEST(WindowSettings, ChangesArriveAsTheyWereWritten) {
  // Static, because the lambda captures nothing.
  static int32_t monitor = -1;
  rex::cvar::RegisterChangeCallback("monitor", [](auto, std::string_view text) { monitor = rex::ReadInteger(text); });
  rex::cvar::SetFlagByName("monitor", "0x2");
  EXPECT_EQ(monitor, 2);
  rex::cvar::SetFlagByName("monitor", "two");  // refused: it is no number
  EXPECT_EQ(monitor, 2);
}
