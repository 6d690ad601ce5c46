/*
 * Plays frames and rewrites to PageHistory and checks when it gives up watching a page and when it
 * takes the watch up again. BeginFrame tells it the time and the player's setting, Prepare reports
 * a use of a page and NoteCompared a comparison. The limits are times, so the tests count frames
 * of a known length and try both sides of a limit.
 */
#include "graphics/memory/page_history.h"

#include <gtest/gtest.h>

using rex::graphics::PageHistory;

namespace {

struct Pages : testing::Test {
  // The clock moves on before the frame begins. A change to interval_us or unwatch reaches the
  // history with the next frame and not earlier.
  void NextFrames(int count) {
    for (int frame = 0; frame < count; ++frame) history.BeginFrame(now_ns += interval_us * 1000, unwatch);
  }
  // Rewrites page 1 every so many frames until it is no longer watched.
  int RewritesUntilUnwatched(int frames_between, int limit = 20) {
    // Returns the number of the rewrite that ended the watch, counted from 1, or 0 if the page is
    // still watched after the limit.
    for (int rewrite = 1; rewrite <= limit; ++rewrite) {
      if (history.Prepare(1, false).stays_stale) return rewrite;
      NextFrames(frames_between);
    }
    return 0;
  }

  PageHistory history{4};
  int64_t now_ns = 1;
  int64_t interval_us = 16667;
  bool unwatch = true;
};

}  // namespace

TEST_F(Pages, AreNoLongerWatchedAfterEightQuickRewrites) {
  // 16 frames of 16.667 ms are 267 ms and still count as quick; the 17 frames of the next test,
  // 283 ms, don't.
  EXPECT_EQ(RewritesUntilUnwatched(16), 8);
  EXPECT_EQ(history.unwatched_pages(), 1);
  EXPECT_TRUE(history.Prepare(1, false).stays_stale);
  EXPECT_FALSE(history.Prepare(2, false).stays_stale);
}

TEST_F(Pages, StayWatchedWhenRewrittenNowAndThen) { EXPECT_EQ(RewritesUntilUnwatched(17), 0); }

TEST_F(Pages, AreWatchedAgainWhenLeftAlone) {
  RewritesUntilUnwatched(1);
  NextFrames(50);
  // A comparison with false starts the wait anew, so the 50 frames before it don't count. 119
  // frames later it is 1.98 s, one more makes it 2 s.
  EXPECT_FALSE(history.NoteCompared(1, false));
  NextFrames(119);
  EXPECT_FALSE(history.NoteCompared(1, true));
  NextFrames(1);
  EXPECT_TRUE(history.NoteCompared(1, true));
  EXPECT_EQ(history.unwatched_pages(), 0);
  // The earlier rewrites are forgotten: it takes eight again.
  EXPECT_EQ(RewritesUntilUnwatched(1), 8);
}

TEST_F(Pages, CountInTimeRatherThanFrames) {
  interval_us = 4167;  // 240 frames a second
  NextFrames(1000);
  // 60 frames of 4.167 ms are 250 ms, quick enough although there are more than 16 of them.
  EXPECT_EQ(RewritesUntilUnwatched(60), 8);
  interval_us = 200000;  // a pause, no frame's time
  NextFrames(100);
  interval_us = 4167;
  history.NoteCompared(1, false);
  // 400 frames are 1.67 s; the 80 that follow bring it to 2 s.
  NextFrames(400);
  EXPECT_FALSE(history.NoteCompared(1, true));
  NextFrames(80);
  EXPECT_TRUE(history.NoteCompared(1, true));
}

TEST_F(Pages, OfTexturesAreWatched) {
  RewritesUntilUnwatched(1);
  EXPECT_TRUE(history.Prepare(1, true).is_watched_again);
  EXPECT_TRUE(history.IsKept(1));
  // Twice the eight rewrites that would otherwise end the watch.
  for (int rewrite = 0; rewrite < 16; ++rewrite) {
    NextFrames(1);
    EXPECT_FALSE(history.Prepare(1, false).stays_stale);
  }
  NextFrames(1);
  EXPECT_EQ(RewritesUntilUnwatched(1), 8);  // no texture has read it for long
}

TEST_F(Pages, OfResolvesAreWatchedUntilTheResolveIsGone) {
  history.MarkResolved(1);
  EXPECT_EQ(RewritesUntilUnwatched(1), 0);
  history.UnmarkResolved(1);
  EXPECT_FALSE(history.IsKept(1));
  EXPECT_EQ(RewritesUntilUnwatched(1), 8);
  // Page 1 is held by a texture and a resolve at once, and letting go of one must not let go of
  // the other.
  history.Prepare(1, true);
  history.MarkResolved(1);
  history.UnmarkResolved(1);
  EXPECT_TRUE(history.IsKept(1));  // a texture still has it
}

TEST_F(Pages, AreAllWatchedWhenThePlayerWantsIt) {
  RewritesUntilUnwatched(1);
  unwatch = false;
  NextFrames(1);
  EXPECT_TRUE(history.Prepare(1, false).is_watched_again);
  EXPECT_EQ(RewritesUntilUnwatched(1), 0);
}
