// The in-game dialogs as a player opens, uses and closes them.
#include <gtest/gtest.h>

#include <functional>
#include <thread>

#include "tests/support/eventually.h"
#include "tests/support/windows_program.h"

namespace {

using namespace std::chrono_literals;

class Dialogs : public testing::Test {
 protected:
  bool Becomes(const std::function<bool(const Picture&)>& expected, std::chrono::seconds time_limit = kVeryLong) {
    return Eventually([&] { return expected(display.Screenshot()); }, time_limit);
  }
  void Press(const std::string& key) {  // long enough for a game that looks once a frame
    display.KeyDown(key);
    std::this_thread::sleep_for(300ms);
    display.KeyUp(key);
    std::this_thread::sleep_for(300ms);
  }
  // A slow game can miss a press.
  bool PressUntil(const std::string& key, const std::function<bool(const Picture&)>& expected) {
    return Eventually([&] { return Press(key), Becomes(expected, 20s); });
  }

  VirtualDisplay display;
  Installation installation{display};
};

TEST_F(Dialogs, OpenCloseAndEndTheGame) {
  constexpr uint32_t kPanel = 0x121215;
  const auto panel = [](const Picture& picture) { return ShareOfColour(picture, kPanel, 5) > 0.35; };
  const auto no_panel = [&](const Picture& picture) { return !panel(picture); };
  WindowsProgram game(installation, "Quorvane.exe", {"--debug_hotkeys=true", "--mnk_mode=true"});
  ASSERT_NE(display.WaitForWindow("Corvenna"), "") << game.Output();
  ASSERT_TRUE(Becomes([](const Picture& picture) { return CountColours(picture) > 1000; })) << game.Output();

  for (const char* key : {"F4", "F7", "grave"}) {
    display.Key(key);
    EXPECT_TRUE(Becomes(panel)) << key;
    display.Key(key);
    EXPECT_TRUE(Becomes(no_panel)) << key;
  }

  // B asks on the title screen; the choice that ends the game is the left one.
  const auto chosen = [](int x) {
    return [x](const Picture& picture) { return picture.At(x, 425)[0] > 200 && picture.At(x, 425)[2] < 100; };
  };
  ASSERT_TRUE(PressUntil("f", chosen(700))) << game.Output();
  ASSERT_TRUE(PressUntil("Left", chosen(450))) << game.Output();
  Press("Return");
  EXPECT_EQ(game.Wait(), 0);
  EXPECT_NE(game.Output().find("Title terminated; hard-exiting process."), std::string::npos) << game.Output();
}

}  // namespace
