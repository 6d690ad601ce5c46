// The built-in title, played in the game program.
#include <gtest/gtest.h>

#include <thread>

#include "tests/support/eventually.h"
#include "tests/support/windows_program.h"

namespace {

using namespace std::chrono_literals;

class TitleProgram : public testing::Test {
 protected:
  void SetUp() override { ASSERT_NE(display_.WaitForWindow("^Velloran: Corvenna$"), "") << game_.Output(); }

  // Long enough for the game to look at the keyboard.
  void Press(const std::string& key) const {
    display_.KeyDown(key);
    std::this_thread::sleep_for(250ms);
    display_.KeyUp(key);
    std::this_thread::sleep_for(250ms);
  }

  // By its big letters.
  bool ShowsTitleScreen() const { return ShareOfColour(display_.Screenshot(), 0xFFD959, 4) > 0.015; }
  bool Logged(const std::string& text) const { return game_.Output().find(text) != std::string::npos; }

  VirtualDisplay display_;
  Installation installation_{display_};
  WindowsProgram game_{installation_, "Quorvane.exe", {"--mnk_mode=true", "--quor_skip_intro=true"}};
};

}  // namespace

TEST_F(TitleProgram, PlaysASongAndQuits) {
  ASSERT_TRUE(Eventually([&] { return ShowsTitleScreen(); })) << game_.Output();
  const Picture title_screen = display_.Screenshot();
  EXPECT_GT(CountColours(title_screen), 1000u);  // the stage behind them

  // The first note is green, as is the third one of the fifth bar: whoever keeps pressing gets one of them.
  Press("d");
  ASSERT_TRUE(Eventually([&] { return Press("d"), Logged("achievement unlocked: 1 "); })) << game_.Output();
  EXPECT_GT(Difference(title_screen, display_.Screenshot()), 0.2);
  EXPECT_TRUE(Eventually([&] {
    const std::string unlocked = ReadBytes(installation_.folder() / "userdata/achievements/5C2E7A19.toml");
    return unlocked.find("[unlocked.1]") != std::string::npos;
  }));

  // Start pauses the song. One that is over by now is begun again first: every menu takes Start, too.
  ASSERT_TRUE(Eventually([&] { return Press("Return"), Logged("achievement unlocked: 11 "); })) << game_.Output();
  // Every menu's last choice leads a step farther out. The keys play the guitar until the song has stood still for a
  // moment.
  EXPECT_TRUE(Eventually([&] {
    std::this_thread::sleep_for(500ms);
    Press("Up");
    Press("Return");
    return !game_.Running();
  })) << game_.Output();
  EXPECT_EQ(game_.Wait(), 0) << game_.Output();
  EXPECT_TRUE(Logged("[quor] Title exited.") && Logged("Execution complete")) << game_.Output();
}
