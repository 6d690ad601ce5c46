#include "velt_renderer/device/queue_watch.h"

#include <gtest/gtest.h>

#include <algorithm>

namespace velt_renderer {
namespace {

// The GPU is two frames behind, as far as it may be, until it does nothing more.
TEST(QueueWatch, TellsALostDeviceFromASlowOne) {
  constexpr uint64_t kFrames = 1000, kLostAt = 500;
  struct Case {
    uint64_t submissions;  // a frame
    uint64_t found_after;  // frames
  };
  for (const Case& test : {Case{1, 62}, Case{8, 6}, Case{100, 4}}) {
    for (const bool is_lost : {false, true}) {
      QueueWatch watch;
      uint64_t found = 0;
      for (uint64_t frame = 3; frame < kFrames; ++frame) {
        const uint64_t done = is_lost ? std::min(frame - 2, kLostAt) : frame - 2;
        if (!watch.FindsLoss(frame * test.submissions + 1, done * test.submissions)) continue;
        EXPECT_EQ(found, 0u) << "told twice";
        found = frame;
      }
      EXPECT_EQ(found, is_lost ? kLostAt + 2 + test.found_after : 0) << test.submissions << " submissions a frame";
    }
  }
}

}  // namespace
}  // namespace velt_renderer
