/*
 * Feeds ViewForecast a known sequence of frames with and without a view: Next is asked before Note
 * tells it the truth about the frame, and both answers are compared with the sequence.
 */
#include <gtest/gtest.h>

#include <string_view>

#include "velt_renderer/execution/view_state.h"

namespace velt_renderer::renderer {
namespace {

TEST(ViewForecast, KnowsTheRhythmOfAFilmsFrames) {
  for (const std::string_view rhythm : {"1", "0", "10", "110", "10100"}) {
    ViewForecast forecast;
    int wrong = 0;
    for (size_t frame = 0; frame < 100; ++frame) {
      const bool has_view = rhythm[frame % rhythm.size()] == '1';
      wrong += frame >= 20 && forecast.Next() != has_view;
      const bool is_left_out = forecast.Note(has_view);
      // In "10" each odd frame must be reported as left out; in "0" no frame may be, since no view
      // is to be expected.
      wrong += frame >= 20 && is_left_out != (!has_view && rhythm != "0");
    }
    EXPECT_EQ(wrong, 0) << rhythm;
  }
}

TEST(ViewForecast, ExpectsWhatWasThereLastWhenItIsNew) {
  ViewForecast forecast;
  for (int round = 0; round < 3; ++round) {
    for (const bool has_view : {true, false}) {
      for (int frame = 0; frame < 20; ++frame) {
        if (frame > 8) {
          EXPECT_EQ(forecast.Next(), has_view);
        }
        const bool is_left_out = forecast.Note(has_view);
        if (frame == 0) {  // the view is over
          EXPECT_FALSE(is_left_out);
        }
      }
    }
  }
}

}  // namespace
}  // namespace velt_renderer::renderer
