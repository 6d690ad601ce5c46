#include <algorithm>
#include <cmath>

#include "src/patches/frame_pacing.h"
#include "tests/src/patches/guest_machine.h"

DECLARE_GUEST_FUNCTION(82304238);
DECLARE_GUEST_FUNCTION(8221EC60);

namespace {

constexpr uint32_t kLook = 0x82ACC198, kClock = 0x82A47B88;

// An object with two lists of positions (the second not in use), whose game function moves every position by 1.
class FramePacing : public GuestMachine {
 protected:
  static constexpr uint32_t kEntries = kObject + 0x1000, kPositions = kObject + 0x2000, kOwner = kObject + 0x4000;
  static constexpr uint32_t kFilm = kObject + 0x5000, kTimes = kObject + 0x6000;

  FramePacing() {
    Store<uint32_t>(kClock, kTimes);
    Store<float>(kTimes + 0x10, 1);
    Store<uint32_t>(kObject + 0x28, kEntries);
    Store<uint32_t>(kObject + 0x2C, kEntries + 2 * 136);
    Store<uint32_t>(kObject + 0x48, kOwner);
    Store<uint32_t>(kEntries + 0x08, 1);
    Store<uint32_t>(kEntries + 0x10, kPositions);
    Store<uint32_t>(kEntries + 0x14, kPositions + 3 * 128);
    game[0x8221EC60] = [this](PPCContext& at, uint8_t*) {
      EXPECT_EQ(at.r3.u32, kObject);
      ++steps;
      film_rate_seen = Load<float>(kFilm + 0x158);
      if (Load<float>(kTimes + 0x10) == Load<float>(kTimes + 0x14)) return;  // paused
      for (uint32_t i = 0; i < 3; ++i) Store<float>(kPositions + 128 * i, Load<float>(kPositions + 128 * i) + 1);
    };
    game[0x8221BFC0] = [this](PPCContext& at, uint8_t*) {
      EXPECT_EQ(at.r3.u32, kObject - 8);
      drawn.push_back(Load<float>(kPositions));
    };
  }

  void ShowPictures(int count, double rate) {
    for (int i = 0; i < count; ++i) {
      clock += std::llround(1e9 / rate);
      Call(sub_8221EC60, {kObject});
    }
  }
  void ChooseFilm(float rate, bool follows) {
    Store<uint32_t>(kLook, kFilm);
    Store<float>(kFilm + 0x158, rate);
    Store<uint8_t>(kObject + 0x3D, follows);
  }

  int steps = 0;
  float film_rate_seen = -1;
  std::vector<float> drawn;
};

TEST_F(FramePacing, RunsACounterSixtyTimesASecond) {
  std::string calls;
  game[0x82304238] = [&](PPCContext& at, uint8_t*) {
    EXPECT_EQ(at.r3.u32, kObject);
    at.r3.u64 = 0;  // as a game function may
    calls += 'x';
  };
  const auto show = [&](const std::string& rate, int pictures) {
    Present(rate);
    calls.clear();
    for (int i = 0; i < pictures; ++i) {
      Call(sub_82304238, {kObject});
      calls += '.';
    }
    return std::ranges::count(calls, 'x');
  };
  EXPECT_EQ(show("60", 5), 5);
  show("120", 6);
  EXPECT_EQ(calls, ".x..x..x.");
  EXPECT_EQ(show("144", 12), 5);
  SetFlag("vblank_follows_display", "true");
  EXPECT_EQ(show("120", 60), 30);  // the GPU plugin's pictures don't wait
  renderer_on = true;
  EXPECT_EQ(show("120", 60), 60);  // the display shows no more
  SetFlag("vblank_follows_display", "false");
  EXPECT_EQ(show("10", 3), 3);
  EXPECT_EQ(quor::PresentationRate(), 24);
  SetFlag("vsync", "false");
  EXPECT_EQ(show("60", 1000), 60);
}

TEST_F(FramePacing, DrawsBetweenStepsAndLeavesTheGamesValuesAlone) {
  Present("120");
  ShowPictures(1, 120);  // the first picture only steps
  EXPECT_TRUE(drawn.empty());
  ShowPictures(120, 120);
  EXPECT_NEAR(steps, 61, 1);
  EXPECT_EQ(Load<float>(kPositions), steps);
  ASSERT_EQ(drawn.size(), 120u);
  for (size_t i = 10; i < drawn.size(); ++i) EXPECT_NEAR(drawn[i] - drawn[i - 1], 0.5, 0.001) << i;
  EXPECT_LT(drawn.back(), steps);

  Store<float>(kTimes + 0x14, 1);  // paused: the game still runs its function, and the picture stays between the steps
  const float last_drawn = drawn.back();
  const int steps_before = steps;
  ShowPictures(4, 120);
  EXPECT_EQ(drawn.back(), last_drawn);
  EXPECT_EQ(steps, steps_before + 4);
  Store<float>(kTimes + 0x14, 0);

  drawn.clear();  // a stall is not made up for
  steps = 0;
  clock += 60'000'000;
  ShowPictures(1, 120);
  EXPECT_EQ(steps, 1);
  EXPECT_TRUE(drawn.empty());

  do ShowPictures(1, 120);
  while (steps < 9);  // the next picture has no step
  drawn.clear();      // another set of positions: drawn where they are
  Store<uint32_t>(kEntries + 0x14, kPositions + 2 * 128);
  ShowPictures(1, 120);
  EXPECT_EQ(drawn.back(), Load<float>(kPositions));

  Store<uint8_t>(kOwner + 0x24C, 1);  // begins anew in every picture
  steps = 0;
  ShowPictures(5, 120);
  EXPECT_EQ(steps, 5);
}

TEST_F(FramePacing, FollowsAFilmsRateWhereTheLookKeepsIt) {
  ChooseFilm(30, true);
  ShowPictures(1, 60);
  EXPECT_EQ(film_rate_seen, 0);  // hidden from the game while it steps
  EXPECT_EQ(Load<float>(kFilm + 0x158), 30);

  SetFlag("quor_fx_low_fps", "true");
  const auto steps_in_a_second = [&](bool follows) {
    ChooseFilm(30, follows);
    ShowPictures(2, 144);
    steps = 0;
    ShowPictures(144, 144);
    return steps;
  };
  Present("144");
  EXPECT_NEAR(steps_in_a_second(true), 30, 1);
  EXPECT_EQ(film_rate_seen, 30);
  EXPECT_NEAR(steps_in_a_second(false), 60, 1);
}

TEST_F(FramePacing, AdaptsFactorsAndStepsOfOnePicture) {
  const auto blend = [](double factor) {
    FrameBlendFactorHook(factor);
    return factor;
  };
  const auto step = [](double time) {
    FrameTimeStepHook(time);
    return time;
  };
  Present("60");
  EXPECT_EQ(blend(0.2), 0.2);
  EXPECT_EQ(step(2), 1);
  ChooseFilm(30, true);
  EXPECT_NEAR(blend(0.2), 1 - std::sqrt(0.8), 1e-9);
  SetFlag("quor_fx_low_fps", "true");
  EXPECT_EQ(blend(0.2), 0.2);
  EXPECT_EQ(step(2), 2);
  Present(
      "120");  // the film's rate becomes 15 in 120: 90 steps of a second's 120, where the game reckons with 30 of 60
  EXPECT_NEAR(step(2), 2 * 30 / 90.0, 1e-9);
  EXPECT_NEAR(blend(0.2), 1 - std::pow(0.8, 30 / 90.0), 1e-9);
  SetFlag("quor_fx_low_fps", "false");
  ChooseFilm(0, true);
  EXPECT_NEAR(blend(0.2), 1 - std::sqrt(0.8), 1e-9);
  EXPECT_EQ(step(1), 0.5);
}

}  // namespace
