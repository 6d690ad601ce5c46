/*
 * Checks that the sink trims line breaks and overwrites its oldest line when full.
 */
#include "app/log_capture_sink.h"

#include <gtest/gtest.h>
#include <spdlog/logger.h>

TEST(LogCaptureSink, KeepsTheLatestLinesWithoutTheirLineBreaks) {
  auto sink = std::make_shared<rex::LogCaptureSink>();
  spdlog::logger logger("core", sink);
  sink->set_pattern("%v");
  logger.warn("first\r\n\n");
  EXPECT_EQ(sink->ring[0].line, "first");
  EXPECT_EQ(sink->ring[0].level, spdlog::level::warn);
  EXPECT_EQ(sink->ring[0].logger, "core");

  // With "first" these make 2049 lines for 2048 places: the last one lands in slot 0, and next
  // moves to 1.
  for (int line = 2; line <= 2049; ++line) logger.info("line {}", line);
  EXPECT_EQ(sink->ring[0].line, "line 2049");
  EXPECT_EQ(sink->ring[1].line, "line 2");
  EXPECT_EQ(sink->next, 1u);
  EXPECT_EQ(sink->count, 2048u);
  EXPECT_EQ(sink->total, 2049u);
}
