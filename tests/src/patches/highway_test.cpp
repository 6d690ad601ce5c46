#include <bit>
#include <cmath>
#include <numbers>

#include "tests/src/patches/guest_machine.h"

DECLARE_GUEST_FUNCTION(82604810);
DECLARE_GUEST_FUNCTION(826048F0);
DECLARE_GUEST_FUNCTION(824DDE48);
DECLARE_GUEST_FUNCTION(824DE068);

namespace {

constexpr uint32_t kInteger = 0, kFloat = 1, kSymbol = 5;

// A track configuration, the way the console's data has it: y_pos is a whole number.
class Highway : public GuestMachine {
 protected:
  static constexpr uint32_t kConfiguration = kObject + 0x1000, kArray = kObject + 0x1100, kNodes = kObject + 0x1200;
  static constexpr uint32_t kOwner = kObject + 0x3000;

  Highway() {
    Store<uint32_t>(kConfiguration + 4, 0x8203591C);
    Store<uint32_t>(kConfiguration + 8, kArray);
    Store<uint32_t>(kArray, kNodes);
    AddWhole("y_pos", -20);
    Add("z_pos", 12.6f);
    Add("fov", 64);
    Add("fade_start", 90);
    Add("fade_length", 30);
    Add("track_speed", 2);
    game[0x82604810] = [this](PPCContext&, uint8_t*) { seen = ReadNodes(); };
  }

  void AddWhole(const std::string& key, int32_t value) { AddNode(key, static_cast<uint32_t>(value), kInteger); }
  void Add(const std::string& key, float value) { AddNode(key, std::bit_cast<uint32_t>(value), kFloat); }
  void AddNode(const std::string& key, uint32_t value, uint32_t type) {
    const int16_t count = Load<int16_t>(kArray + 8);
    const uint32_t node = kNodes + 8 * static_cast<uint32_t>(count);
    Store<uint32_t>(node, Text(key));
    Store<uint32_t>(node + 4, kSymbol);
    Store<uint32_t>(node + 8, value);
    Store<uint32_t>(node + 12, type);
    Store<int16_t>(kArray + 8, static_cast<int16_t>(count + 2));
  }
  std::vector<uint32_t> ReadNodes() {
    std::vector<uint32_t> words;
    for (int i = 0; i < 2 * Load<int16_t>(kArray + 8); ++i)
      words.push_back(Load<uint32_t>(kNodes + 4 * static_cast<uint32_t>(i)));
    return words;
  }
  // What the game read, by the key's place. Every value that was changed is a float then.
  float Seen(size_t key) {
    EXPECT_EQ(seen.at(4 * key + 3), kFloat);
    return std::bit_cast<float>(seen.at(4 * key + 2));
  }
  enum { kY, kZ, kFov, kFadeStart, kFadeLength, kSpeed };

  void SetUp(int tracks, uint32_t owner = kOwner) {
    Store<uint32_t>(owner + 0x264, 0x82A80000);
    Store<uint32_t>(owner + 0x268, 0x82A80000 + 12 * static_cast<uint32_t>(tracks));
    const std::vector<uint32_t> before = ReadNodes();
    Call(sub_82604810, {owner, kConfiguration});
    EXPECT_EQ(ReadNodes(), before);  // values and types
  }
  // What the game's view time of one second, and a speed of 1, become.
  double ViewTime(uint32_t owner = kOwner) {
    double time = 0;
    game[0x826048F0] = [](PPCContext& at, uint8_t* memory) {
      at.f[1] = 1;
      sub_824DDE48(at, memory);
    };
    game[0x824DDE48] = [&](PPCContext& at, uint8_t*) { time = at.f[1]; };
    Call(sub_826048F0, {owner});
    context.f[1] = 1;
    const double inside = std::exchange(time, 0);
    sub_824DDE48(context, base);
    EXPECT_EQ(time, 1);  // outside, the time is the game's
    return inside;
  }
  double Speed() {
    context.f[1] = 1;
    sub_824DE068(context, base);
    return context.f[1];
  }

  std::vector<uint32_t> seen;
};

TEST_F(Highway, GrowsInTimeUpToWhereTheLanesEnd) {
  SetUp(1);
  EXPECT_EQ(seen, ReadNodes());  // nothing is changed at 100 percent
  EXPECT_EQ(ViewTime(), 1);

  SetFlag("quor_highway_length", "125");
  SetUp(1);
  EXPECT_EQ(ViewTime(), 1.25);
  EXPECT_EQ(Seen(kFadeStart), 112.5f);
  EXPECT_EQ(Seen(kFadeLength), 30 * 1.25f + 5 * 0.25f);
  EXPECT_FLOAT_EQ(Seen(kY), -20);  // the camera stays
  EXPECT_FLOAT_EQ(Seen(kZ), 12.6f);
  EXPECT_FLOAT_EQ(Seen(kFov), 64);

  SetFlag("quor_highway_length", "200");
  SetUp(1);
  EXPECT_EQ(ViewTime(), 1.5);
  EXPECT_EQ(ViewTime(kOwner + 0x1000), 1);  // another owner
  SetFlag("quor_highway_length", "100");
  SetUp(1);
  EXPECT_EQ(ViewTime(), 1);
}

TEST_F(Highway, ScalesWithOnePlayerOnly) {
  SetFlag("quor_highway_scale", "120");
  SetUp(2);
  EXPECT_FLOAT_EQ(Seen(kY), -20);
  SetUp(1);
  const auto half_width = [](double y, double z, double fov) {  // of what the camera sees at the strike line
    const double six = std::numbers::pi / 30;
    return (z * std::sin(six) - y * std::cos(six)) * std::tan(fov * std::numbers::pi / 360);
  };
  EXPECT_NEAR(half_width(-20, 12.6, 64) / half_width(Seen(kY), Seen(kZ), Seen(kFov)), 1.2, 1e-5);
  EXPECT_EQ(ViewTime(), 1);
}

// Where a camera shows a point of the highway: 1 at the top of the screen, -1 at the bottom.
double ScreenHeight(double y, double z, double fov, double distance) {
  constexpr double kDegree = std::numbers::pi / 180, kTurn = (-44 + 40) * kDegree;
  const double along = y * std::cos(kTurn) - z * std::sin(kTurn), above = y * std::sin(kTurn) + z * std::cos(kTurn);
  const double below_axis = std::atan2(above, distance - along) + kTurn - 6 * kDegree;
  return -std::tan(below_axis) / std::tan(fov * kDegree / 2);
}

TEST_F(Highway, KeepsWhatItShowsInPlace) {
  SetFlag("quor_highway_perspective", "50");
  SetUp(1);  // the highway leaves the screen under this camera: the strike line stays where it was
  EXPECT_NEAR(ScreenHeight(Seen(kY), Seen(kZ), Seen(kFov), 0), ScreenHeight(-20, 12.6, 64, 0), 1e-4);

  SetFlag("quor_highway_perspective", "150");
  Store<int32_t>(kNodes + 8, -90);  // from closer by than the console: the lowest point on the screen stays there
  Store<float>(kNodes + 24, 30);
  Store<float>(kNodes + 40, 30);
  double low = -50, high = 0;
  while (high - low > 1e-6) (ScreenHeight(-90, 30, 30, (low + high) / 2) < -1 ? low : high) = (low + high) / 2;
  SetUp(1);
  EXPECT_GT(low, -50);
  EXPECT_NEAR(ScreenHeight(Seen(kY), Seen(kZ), Seen(kFov), low), -1, 1e-3);
}

TEST_F(Highway, FlattensAndKeepsTheNotesSpeedWhereAsked) {
  SetFlag("quor_highway_perspective", "50");
  SetUp(1);
  EXPECT_LT(Seen(kY), -25);  // from farther, through a narrower lens
  EXPECT_LT(Seen(kFov), 55);
  EXPECT_EQ(Speed(), 1);
  EXPECT_EQ(Seen(kSpeed), 2);

  SetFlag("quor_highway_keep_speed", "true");
  LogLines("");
  SetUp(1);
  const double factor = ViewTime();
  EXPECT_LT(factor, 0.95);
  EXPECT_NEAR(Seen(kSpeed), 2 / factor, 1e-5);
  EXPECT_NEAR(Speed(), 1 / factor, 1e-9);
  const std::vector<std::string> lines = LogLines("[highway] 1 gem track(s): camera (-20.00, 12.60) fov 64.00 -> (");
  ASSERT_EQ(lines.size(), 1u);
  EXPECT_NE(lines[0].find("length 1.00 (asked 1.00), size 1.00, perspective 0.50; the strike line at "),
            std::string::npos)
      << lines[0];
}

TEST_F(Highway, LeavesConfigurationsAloneThatItDoesNotKnow) {
  SetFlag("quor_highway_length", "150");
  Store<uint32_t>(kNodes + 4 * 16, Text("fade_lengths"));
  SetUp(1);
  EXPECT_EQ(seen, ReadNodes());
  EXPECT_EQ(ViewTime(), 1);
  Store<uint32_t>(kConfiguration + 4, 0x82035900);
  SetUp(1);
  EXPECT_EQ(LogLines("[highway]"),
            (std::vector<std::string>{"[highway] a track configuration without its camera's values (a value missing or "
                                      "zero): the highway as on the console"}));
}

}  // namespace
