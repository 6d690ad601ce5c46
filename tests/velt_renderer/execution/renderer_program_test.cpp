// The built-in title drawn by the renderer, from its start to the player's quitting.
#include <gtest/gtest.h>

#include <thread>

#include "tests/support/eventually.h"
#include "tests/support/windows_program.h"

TEST(RendererProgram, ShowsTheGameAndEndsWhenThePlayerQuits) {
  VirtualDisplay display;
  const Installation installation(display);
  // The same run must succeed with the renderer on a thread of its own and on the game's. Each
  // pass starts a new process in the same installation.
  for (const bool own_thread : {true, false}) {
    WindowsProgram game(installation, "Quorvane.exe",
                        {"--velt_renderer=true", "--mnk_mode=true",
                         std::string("--velt_renderer_thread=") + (own_thread ? "true" : "false")});
    ASSERT_NE(display.WaitForWindow("^Velloran: Corvenna$"), "") << game.Output();
    // The keys are sent blindly, Up and then Return, about half a second a round, until the
    // process has ended. Return moves the intro on, and in the menu Up goes to the last choice
    // before Return takes it.
    EXPECT_TRUE(Eventually([&] {  // through the intro to the menu's last choice
      for (const char* key : {"Up", "Return"}) {
        display.KeyDown(key);
        std::this_thread::sleep_for(std::chrono::milliseconds(120));
        display.KeyUp(key);
        std::this_thread::sleep_for(std::chrono::milliseconds(120));
      }
      return !game.Running();
    }));
    EXPECT_EQ(game.Wait(), 0) << game.Output();
    const std::string log = game.Output();
    EXPECT_NE(log.find("[velt_renderer] renderer on: "), log.npos) << log;
    EXPECT_NE(log.find("[velt_renderer] renderer: frame 1: 1 clears, 1 resolves"), log.npos) << log;
    EXPECT_NE(log.find("Execution complete"), log.npos) << log;
    // Checked on the complete log, taken after Wait, so an error during shutdown fails the test as
    // well.
    EXPECT_EQ(log.find("[error]"), log.npos) << log;
  }
}

TEST(RendererProgram, DrawsTheStageSmallerThanTheMenuOverIt) {
  VirtualDisplay display(1280, 720);
  const Installation installation(display);
  // A scale of 0.125 draws the stage at 160 x 90 for a window of 1280 x 720.
  const WindowsProgram game(
      installation, "Quorvane.exe",
      {"--velt_renderer=true", "--window_width=1280", "--window_height=720", "--velt_renderer_scene_scale=0.125"});
  ASSERT_NE(display.WaitForWindow("^Velloran: Corvenna$"), "") << game.Output();
  EXPECT_TRUE(Eventually([&] {
    // One screenshot serves all the checks, so that they judge the same moment.
    const Picture picture = display.Screenshot();
    const bool shows_menu = picture.At(645, 345)[1] > 80 &&                   // the gem on the stage
                            SharpestEdge(picture, 580, 580, 700, 625) > 100;  // the menu's last choice
    // The stage must be blurred here while the menu's text above keeps an edge over 100. This
    // shows that the scale applies to the stage alone and not to the whole picture. The area
    // surrounds the gem that was just found, so it is not simply empty.
    return shows_menu && SharpestEdge(picture, 560, 230, 740, 455) < 50;      // each of the stage's pixels fills eight
  })) << game.Output();
}
