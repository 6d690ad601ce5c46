// Who plays, and with what.
#include <limits>

#include "rex/input/input_system.h"
#include "src/patches/controller_layout.h"
#include "tests/src/patches/guest_machine.h"

DECLARE_GUEST_FUNCTION(822939F0);
DECLARE_GUEST_FUNCTION(8228AFA0);
DECLARE_GUEST_FUNCTION(8225C6B8);

namespace {
bool frets_strum = false;
}
bool rex::input::PlaysZn3Layout(uint32_t) { return frets_strum; }

namespace {

using Lines = std::vector<std::string>;

class Players : public GuestMachine {
 protected:
  static constexpr uint32_t kList = kObject + 0x100, kEntries = kObject + 0x200, kPlayers = kObject + 0x1000;
  static uint32_t Player(uint32_t index) { return kPlayers + 0x200 * index; }
  static uint32_t Part(uint32_t index) { return kObject + 0x8000 + 0x100 * index; }

  Players() {
    constexpr uint32_t kCount = 18;
    Store<uint32_t>(0x82A42284, kList);
    Store<uint32_t>(kList + 0x28, kEntries);
    // The end is exclusive: 18 pointers of 4 bytes.
    Store<uint32_t>(kList + 0x2C, kEntries + 4 * kCount);
    for (uint32_t i = 0; i < kCount; ++i) {
      Store<uint32_t>(kEntries + 4 * i, Player(i));
      Store<uint32_t>(Part(i) + 0xC4, Player(i));
    }
    game[0x822939F0] = game[0x8228AFA0] = [this](PPCContext& at, uint8_t*) {
      const uint32_t player = Load<uint32_t>(at.r3.u32 + 0xC4);
      // A part without a player counts as not playing by itself.
      plays = player && Load<uint8_t>(player + 0x128);
    };
    LogLines("");
  }
  bool Plays(uint32_t index, PPCFunc& update = sub_822939F0) {
    Call(update, {Part(index)});
    return plays;
  }
  bool plays = false;
};

TEST_F(Players, PlayAsThePlayerWants) {
  SetFlag("quor_autoplay", "All");  // not a mode
  EXPECT_FALSE(Plays(1));
  Store<uint8_t>(Player(1) + 0x128, 1);
  EXPECT_TRUE(Plays(1));  // the game's own choice
  EXPECT_EQ(LogLines("[autoplay]"), Lines{});
}

TEST_F(Players, OthersPlayByThemselves) {
  SetFlag("quor_autoplay", "others");
  EXPECT_FALSE(Plays(0));
  EXPECT_TRUE(Plays(1));
  // A second update plays as well but adds no line to the log.
  EXPECT_TRUE(Plays(1));
  // Index 15 is the sixteenth and last player that is looked up; the log counts from 1.
  EXPECT_TRUE(Plays(15));
  EXPECT_FALSE(Plays(16));  // too far down the list
  Store<uint32_t>(Part(1) + 0xC4, 0);
  EXPECT_FALSE(Plays(1));
  EXPECT_EQ(LogLines("[autoplay]"),
            (Lines{"[autoplay] every player but the first", "[autoplay] player 2 (an instrument): plays by itself",
                   "[autoplay] player 16 (an instrument): plays by itself"}));
}

TEST_F(Players, AllPlayByThemselves) {
  SetFlag("quor_autoplay", "all");
  EXPECT_TRUE(Plays(0));
  // Index 17 is beyond the part of the list that is searched, so the log calls it player 0. In
  // this mode it plays by itself all the same.
  EXPECT_TRUE(Plays(17, sub_8228AFA0));
  EXPECT_EQ(LogLines("[autoplay]"),
            (Lines{"[autoplay] every player", "[autoplay] player 1 (an instrument): plays by itself",
                   "[autoplay] player 0 (vocals): plays by itself"}));
}

TEST_F(Players, HoldGuitarsWhoseFretsStrum) {
  const uint32_t guitar = Text("ro_guitar_xbox"), drums = Text("drums"), joypad_guitar = Text("joypad_guitar");
  uint32_t type = guitar, made = drums;
  int32_t port = 2;
  // Stands in for the game's choice of a controller: it writes the type's symbol where r3 points,
  // and the hook learns the port on the way.
  game[0x8225C6B8] = [&](PPCContext& at, uint8_t*) {
    Store<uint32_t>(at.r3.u32, type);
    PPCRegister r4{.s64 = port};
    ControllerPortHook(r4);
    at.r3.u64 = 0;
  };
  // Stands in for the game's making of a symbol from a name. It gives whatever the test has put in
  // made, so a wrong answer can be tried.
  game[0x82512998] = [&](PPCContext& at, uint8_t*) {
    EXPECT_EQ(at.r4.u32, 0x8214DE90u);
    EXPECT_LT(at.r1.u32, at.r3.u32);  // the result lies above the callee's stack
    Store<uint32_t>(at.r3.u32, made);
  };
  const auto controller = [&] {
    Call(sub_8225C6B8, {kObject});
    // The patch makes room on the guest's stack for the result and has to give it back.
    EXPECT_EQ(context.r1.u32, 0x82BF0000u);
    return Load<uint32_t>(kObject);
  };
  EXPECT_EQ(controller(), guitar);
  EXPECT_EQ(controller(), guitar);
  frets_strum = true;
  EXPECT_EQ(controller(), guitar);  // the game has another symbol
  made = joypad_guitar;
  // The wrong symbol before was not kept: the patch asks again and now gets the right one.
  EXPECT_EQ(controller(), joypad_guitar);
  made = drums;  // asked once
  EXPECT_EQ(controller(), joypad_guitar);
  type = drums;
  EXPECT_EQ(controller(), drums);
  type = guitar;
  port = -1;
  // Without a valid port the guitar stays, even though the layout check would say yes.
  EXPECT_EQ(controller(), guitar);
  EXPECT_EQ(
      LogLines("[controller layout]"),
      (Lines{"[controller layout] port 2: played as a guitar",
             "[controller layout] port 2: Zarnith III's layout, played by the game's joypad guitar controller (a fret "
             "pressed strums)",
             "[controller layout] the game's symbol of joypad_guitar is not that: the guitar's controller kept"}));
}

TEST_F(Players, BendNotesWithEitherStick) {
  const float nan = std::numeric_limits<float>::quiet_NaN();
  const struct {
    float sticks[4];
    double whammy;
  } cases[] = {{{0.1f, 0.1f, 0, 0}, 0},
               {{0.6f, 0.8f, 0, 0}, 1},
               {{0, 0, -1, -1}, 1},
               {{0, 0.58f, nan, 1}, 0.5},
               {{nan, 0, 0, -0.58f}, 0.5}};
  // The stick that is pushed farther counts, by its distance from the center: 0.6 and 0.8 make 1,
  // and more than 1 stays 1. A push of 0.58 gives half, which fits a travel from 0.16 to 1, as
  // 0.42 / 0.84 is 0.5. A stick with a NaN is left out, or the fourth case would give 1.
  for (const auto& [sticks, whammy] : cases) {
    for (uint32_t i = 0; i < 4; ++i) Store<float>(kObject + 0x0C + 4 * i, sticks[i]);
    PPCRegister state{.u64 = kObject};
    double value = -1;
    WhammyFromStickHook(state, value);
    EXPECT_NEAR(value, whammy, 1e-6);
  }
}

TEST_F(Players, TapWhileASongsTimeRuns) {
  EXPECT_FALSE(quor::TapGate());
  quor::RecordGameplayTime(16);
  EXPECT_TRUE(quor::TapGate());
  // 15 updates of 16.6 ms make 249 ms, and taps are still let through; one more ms closes the
  // gate. Recording the same time again doesn't extend this, but a new time opens the gate at
  // once.
  for (int i = 0; i < 15; ++i) {  // paused: updates go on, the time stands still
    clock += 16'600'000;
    quor::RecordGameplayTime(16);
  }
  EXPECT_TRUE(quor::TapGate());
  clock += 1'000'000;
  quor::RecordGameplayTime(16);
  EXPECT_FALSE(quor::TapGate());
  quor::RecordGameplayTime(17);
  EXPECT_TRUE(quor::TapGate());
}

}  // namespace
