// The mixer's threads, and the singer's microphone.
#include <algorithm>
#include <atomic>
#include <cmath>
#include <numbers>
#include <thread>

#include "tests/src/patches/guest_machine.h"
#include "tests/support/eventually.h"

// The barrier tests let host threads meet in one guest function, each with registers of its own
// over the same guest memory, and watch who gets through and when. A barrier that fails to let go
// shows as a hang when the threads are joined, not as a failed expectation. The singer tests stay
// on one thread: lambdas play the game's functions, so that what the patches pass on to them can
// be compared with what the caller finds.
DECLARE_GUEST_FUNCTION(82646F68);
DECLARE_GUEST_FUNCTION(8299B698);
DECLARE_GUEST_FUNCTION(824CCEA8);
DECLARE_GUEST_FUNCTION(824CB388);
DECLARE_GUEST_FUNCTION(8299CB60);

namespace {

class Barrier : public GuestMachine {
 protected:
  static constexpr uint32_t kArrivals = kObject + 0x164;

  // Sets all six marks, not only the first count, so that a smaller count than before leaves no
  // further thread expected. The word at 0x130 puts the barrier as a whole in use.
  void ExpectThreads(uint32_t count) {
    Store<uint32_t>(kObject + 0x130, 1);
    for (uint32_t i = 0; i < 6; ++i) Store<uint32_t>(kObject + 0x134 + 4 * i, i < count);
  }
  // On the thread that stands for one of the console's.
  void Meet(uint32_t hardware_thread, uint32_t arrivals) {
    // A thread is known by the block in r13, whose byte at 0x10C holds its number; each has its
    // own 0x200 bytes and its own context, so calls can overlap.
    const uint32_t block = kObject + 0x1000 + 0x200 * hardware_thread;
    Store<uint8_t>(block + 0x10C, static_cast<uint8_t>(hardware_thread));
    PPCContext at{};
    at.r3.u64 = kObject;
    at.r4.u64 = arrivals;
    at.r13.u64 = block;
    sub_82646F68(at, base);
  }
};

TEST_F(Barrier, LosesNoRound) {
  constexpr uint32_t kRounds = 4000;
  for (const uint32_t count : {2u, 4u, 6u}) {
    ExpectThreads(count);
    std::atomic<uint32_t> passed[6] = {};
    std::atomic<int> early = 0;
    std::vector<std::jthread> threads;
    for (uint32_t thread = 0; thread < count; ++thread) {
      threads.emplace_back([&, thread] {
        for (uint32_t round = 0; round < kRounds; ++round) {
          passed[thread] = round;
          // Even rounds count arrivals at 0x164, odd ones at 0x16C, so two rounds in a row never
          // share a word.
          Meet(thread, kArrivals + 8 * (round % 2));
          // Past the barrier everyone must have reached this round. Others may already be one
          // ahead, so only a smaller number counts as early.
          for (uint32_t other = 0; other < count; ++other) early += passed[other] < round;
        }
      });
    }
    threads.clear();
    EXPECT_EQ(early, 0) << count << " threads";
  }
}

TEST_F(Barrier, LetsTheOthersGoWhenAThreadIsTakenOut) {
  ExpectThreads(3);
  std::atomic<int> gone = 0;
  std::vector<std::jthread> threads;
  for (const uint32_t thread : {0, 1}) {
    threads.emplace_back([&, thread] {
      Meet(thread, kArrivals);
      ++gone;
    });
  }
  std::this_thread::sleep_for(std::chrono::milliseconds(50));
  EXPECT_EQ(gone, 0);
  // Two of three have arrived; taking the third out of the count has to free them, though nobody
  // else arrives.
  Store<uint32_t>(kObject + 0x134 + 4 * 2, 0);
  threads.clear();

  threads.emplace_back([&] { Meet(0, kArrivals); });  // the whole barrier goes out of use
  std::this_thread::sleep_for(std::chrono::milliseconds(20));
  Store<uint32_t>(kObject + 0x130, 0);
  threads.clear();
}

TEST_F(Barrier, LetsGoWhenTheTitleEnds) {
  ExpectThreads(2);
  std::atomic<bool> waits = false, passed = false;
  const auto mixer = runtime.kernel_state()->function_dispatcher()->CreateHostThread("mixer", [&] {
    waits = true;
    Meet(0, kArrivals);
    passed = true;
  });
  mixer->Resume();
  EXPECT_TRUE(Eventually([&] { return waits.load(); }));
  runtime.kernel_state()->TerminateTitle();
  EXPECT_TRUE(mixer->Wait(0, 0, 0));
  EXPECT_FALSE(passed);
}

TEST_F(Barrier, IsTheGamesOwnWhereItHasTo) {
  int own = 0;
  game[0x82646F68] = [&](PPCContext&, uint8_t*) { ++own; };
  ExpectThreads(0);
  for (uint32_t i = 0; i < 8; ++i) Meet(0, kArrivals + 8 * i);  // with nobody to wait for
  EXPECT_EQ(own, 0);
  // Eight arrival words are handled by the patch; a ninth goes to the game's own function, while
  // the first one stays with the patch.
  Meet(0, kArrivals + 8 * 8);
  EXPECT_EQ(own, 1);
  Meet(0, kArrivals);
  EXPECT_EQ(own, 1);
  SetFlag("quor_audio_barrier_rounds", "false");
  Meet(0, kArrivals);
  EXPECT_EQ(own, 2);
}

class Singer : public GuestMachine {
 protected:
  static constexpr uint32_t kBlock = kObject + 0x10000;

  // Sends a tone through the detector in blocks, and gives what it hears.
  std::vector<int16_t> Hear(double frequency, double amplitude, uint32_t detector, uint32_t blocks = 60,
                            uint32_t size = 800) {
    std::vector<int16_t> heard;
    game[0x8299B698] = [&](PPCContext& at, uint8_t*) {
      EXPECT_EQ(at.r3.u32, detector);
      for (uint32_t i = 0; i < at.r5.u32; ++i) heard.push_back(Load<int16_t>(at.r4.u32 + 2 * i));
    };
    // The sample number runs on across the blocks, so the tone has no jump where one ends.
    for (uint32_t block = 0, sample = 0; block < blocks; ++block) {
      std::vector<int16_t> recorded;
      for (uint32_t i = 0; i < size; ++i, ++sample) {
        recorded.push_back(
            static_cast<int16_t>(std::lround(amplitude * std::cos(2 * std::numbers::pi * frequency * sample / 48000))));
        Store<int16_t>(kBlock + 2 * i, recorded.back());
      }
      Call(sub_8299B698, {detector, kBlock, size});
      for (uint32_t i = 0; i < size; ++i) EXPECT_EQ(Load<int16_t>(kBlock + 2 * i), recorded[i]);
    }
    return heard;
  }
  static double Decibels(const std::vector<int16_t>& heard, double amplitude) {  // once the filter has settled
    double energy = 0;
    for (size_t i = heard.size() / 2; i < heard.size(); ++i) energy += double{heard[i]} * heard[i];
    // The mean square is set against amplitude * amplitude / 2, that of the full cosine: half the
    // amplitude would give -6.02 dB.
    return 10 * std::log10(energy / (heard.size() - heard.size() / 2) / (amplitude * amplitude / 2));
  }
};

TEST_F(Singer, IsHeardWithoutWhatLiesAboveTheVoice) {
  EXPECT_EQ(Hear(0, 12000, 1).back(), 12000);
  const std::pair<double, double> response[] = {{440, 0}, {2700, -3.01}, {5000, -22.3}, {10000, -50.7}};
  uint32_t detector = 2;
  for (const auto& [frequency, decibels] : response) {
    EXPECT_NEAR(Decibels(Hear(frequency, 30000, detector++), 30000), decibels, 0.1) << frequency;
  }
  // One stream, however it is cut.
  EXPECT_EQ(Hear(440, 9000, 20, 100, 48), Hear(440, 9000, 21, 1, 4800));
  // A step to the limit overshoots it.
  const std::vector<int16_t> loudest = Hear(0, 32767, 22, 1, 200);
  // The overshoot is held at 32767; a plain cast would wrap it into negative values, which the
  // minimum rules out.
  EXPECT_EQ(*std::ranges::max_element(loudest), 32767);
  EXPECT_GT(*std::ranges::min_element(loudest), 0);

  SetFlag("quor_mic_prefilter", "false");
  EXPECT_NEAR(Decibels(Hear(10000, 30000, 2), 30000), 0, 0.1);
}

TEST_F(Singer, IsNotPlayedBackWithTheMonitorOff) {
  constexpr uint32_t kMuted = kObject + 0x3C48, kPlayback = kObject + 0x5000;
  Store<uint32_t>(kObject + 0x14, kPlayback);
  game[0x824CCEA8] = [&](PPCContext& at, uint8_t*) {
    Store<uint8_t>(kMuted, 0);
    Store<float>(kPlayback + 0x20, 1);
    // The caller has to get these two results even with the monitor off; a level set through
    // 824D2400 travels in f1 and would replace the 5.
    at.r3.u64 = 77;
    at.f[1] = 5;
  };
  game[0x824D2400] = [&](PPCContext& at, uint8_t*) { Store<float>(at.r3.u32 + 0x20, static_cast<float>(at.f[1])); };
  uint8_t muted = 9;
  game[0x824CB388] = [&](PPCContext&, uint8_t*) { muted = Load<uint8_t>(kMuted); };

  Call(sub_824CCEA8, {kObject});
  Call(sub_824CB388, {kObject});
  EXPECT_EQ(muted, 0);
  SetFlag("quor_mic_monitor", "false");
  Call(sub_824CB388, {kObject});
  EXPECT_EQ(muted, 1);
  EXPECT_EQ(Call(sub_824CCEA8, {kObject}), 77u);
  EXPECT_EQ(context.f[1], 5);
  EXPECT_EQ(Load<uint8_t>(kMuted), 1);
  EXPECT_EQ(Load<float>(kPlayback + 0x20), 0);
}

TEST_F(Singer, ScoresTheSameAtEveryRate) {
  int32_t result = 8;
  game[0x8299CB60] = [&](PPCContext& at, uint8_t*) {
    EXPECT_EQ(at.r3.u32, kObject);
    EXPECT_EQ(at.f[1], 440);
    at.r3.s64 = result;
    at.f[1] = 0;
  };
  const auto score = [&] {
    context.f[1] = 440;
    return Call(sub_8299CB60, {kObject});
  };
  Present("60");
  EXPECT_EQ(score(), 8u);
  Present("120");
  // At 120 every second picture scores, with twice the 8, so two pictures add up to one at 60. A
  // braced list is evaluated from left to right, which keeps the four calls in order.
  EXPECT_EQ(std::vector({score(), score(), score(), score()}), (std::vector<uint32_t>{0, 16, 0, 16}));
  result = 70;
  score();
  // 2 * 70 = 140 is cut to 100, and 2 * -5 is raised to 0 below.
  EXPECT_EQ(score(), 100u);
  result = -5;
  score();
  EXPECT_EQ(score(), 0u);

  // Two pictures at 120 have to do what one does at 60: sqrt(0.9) = 0.9487, applied twice, gives
  // 0.9 again. A negative value has no real root and stays as it is.
  double decay = 0.1, retention = 0.9, nothing = -1;
  DecayPerFrameHook(decay);
  PowerPerFrameHook(retention);
  PowerPerFrameHook(nothing);
  EXPECT_NEAR(decay, 1 - std::sqrt(0.9), 1e-12);
  EXPECT_NEAR(retention, std::sqrt(0.9), 1e-12);
  EXPECT_EQ(nothing, -1);
}

}  // namespace
