#include "graphics/memory/check_threads.h"

#include <gtest/gtest.h>

using rex::graphics::CheckThreads;

TEST(CheckThreads, TakeEveryItemOnce) {
  for (const uint32_t thread_count : {0u, 3u}) {
    CheckThreads threads(thread_count);
    for (uint32_t count : {0u, 1u, 8u, 50u, 1000u}) {
      // Again and again: a thread that wakes up late must not work for a caller that has gone on.
      for (int round = 0; round < 200; ++round) {
        std::vector<std::atomic<uint32_t>> taken(count);
        std::atomic<bool> is_aligned = true;
        threads.Run(count, 8, [&](uint32_t begin, uint32_t end) {
          is_aligned = is_aligned && (thread_count == 0 || (begin % 8 == 0 && end == std::min(begin + 8, count)));
          for (uint32_t item = begin; item < end; ++item) ++taken[item];
        });
        ASSERT_TRUE(is_aligned);
        for (const auto& times : taken) ASSERT_EQ(times, 1u);
      }
    }
  }
}
