#include "app/window_settings.h"

#include <gtest/gtest.h>

TEST(WindowSettings, ReadNumbersAndSizes) {
  const std::pair<const char*, int32_t> numbers[] = {
      {"2", 2}, {"0x2", 2}, {"2h", 2}, {"1Fh", 31}, {"-1", -1}, {"two", 0}, {"", 0}, {"99999999999", 0}, {"2nd", 2}};
  for (const auto& [text, number] : numbers) EXPECT_EQ(rex::ReadInteger(text), number) << text;

  EXPECT_EQ(rex::ToLogicalLength(1920, 144), 1280u);
  EXPECT_EQ(rex::ToLogicalLength(1081, 144), 721u);
  EXPECT_EQ(rex::ToLogicalLength(1080, 0), 1080u);
}
