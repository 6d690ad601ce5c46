// The built-in title on a graphics card that fails.
#include <gtest/gtest.h>

#include <thread>

#include "tests/support/windows_program.h"

namespace {

constexpr const char* kTitle = "^Velloran: Corvenna$";

class GraphicsFaults : public testing::Test {
 protected:
  // Runs before each test's body, so the card is already the fragile one when a game starts. It
  // works until BreakGraphicsCard names a fault.
  void SetUp() override { installation_.UseFragileGraphicsCard(); }
  // True once the window is up and the log has the line of the first frame. A fault set after this
  // meets a renderer that has already drawn, not one that is starting.
  bool Shows(const WindowsProgram& game) const {
    return display_.WaitForWindow(kTitle) != "" &&
           Eventually([&] { return game.Output().find("renderer: frame 1: ") != std::string::npos; });
  }

  VirtualDisplay display_;
  // Must stay below display_: it is built from the display, and members are destroyed in reverse
  // order, so the display outlives it.
  Installation installation_{display_};
};

}  // namespace

TEST_F(GraphicsFaults, ALostDeviceEndsTheGameWithAMessage) {
  WindowsProgram game(installation_, "Quorvane.exe", {"--velt_renderer=true"});
  ASSERT_TRUE(Shows(game)) << game.Output();
  installation_.BreakGraphicsCard("device_lost");
  // The pattern is anchored at both ends and differs from kTitle, so only the message's own window
  // satisfies it, not the game's. Return then dismisses it, and the process is expected to end
  // with 0 in spite of the fault.
  ASSERT_NE(display_.WaitForWindow("^Quorvane$"), "") << game.Output();
  display_.Key("Return");
  EXPECT_EQ(game.Wait(), 0);
  const std::string log = game.Output();
  const size_t lost = log.find("the Vulkan device is probably lost");
  ASSERT_NE(lost, log.npos) << log;
  // What the driver knows of it.
  size_t place = lost;
  // Each search starts where the previous line was found, and the first at the message of the lost
  // device. The four lines must therefore come after that message and in this order; a line logged
  // too early counts as absent.
  for (const char* line :
       {"device fault (D190): \"a fault of the tests\" (2 address records, 1 vendor records, result 0)",
        "device fault: write with an invalid pointer at 0x123456000 (within 0x1000 bytes)",
        "device fault: an unknown kind of fault at 0x10 (within 0x1 bytes)",
        "device fault: vendor \"page table\", code 0xab, data 0xcd"}) {
    place = log.find(line, place);
    ASSERT_NE(place, log.npos) << line << " is missing in its place:\n" << log;
  }
  EXPECT_NE(log.find("Title terminated; hard-exiting process."), log.npos) << log;
}

// The renderer's thread is still inside a command when all that it works with would go.
TEST_F(GraphicsFaults, TheGameEndsWhileAPictureIsWaitedFor) {
  WindowsProgram game(installation_, "Quorvane.exe",
                      {"--velt_renderer=true", "--mnk_mode=true", "--window_width=1280", "--window_height=720"});
  ASSERT_TRUE(Shows(game)) << game.Output();
  const auto press = [&](const char* key, std::chrono::milliseconds time) {
    display_.KeyDown(key);
    std::this_thread::sleep_for(time);
    display_.KeyUp(key);
    std::this_thread::sleep_for(time);
  };
  EXPECT_TRUE(Eventually([&] {  // the menu is there
    const Picture picture = display_.Screenshot();
    return picture.At(645, 345)[1] > 80 && SharpestEdge(picture, 580, 580, 700, 625) > 100;
  }));
  // The fault is set only after this key, so the menu is still drawn normally while the choice
  // moves. Each press holds the key and then releases it for the same time, here 200 ms each.
  press("Up", std::chrono::milliseconds(200));  // to its last choice
  // From here on Return is held for 3 s and released for 3 s, again and again, until the process
  // is gone. A game that hangs on its way out keeps the loop running.
  installation_.BreakGraphicsCard("late_back_buffers");
  while (game.Running()) press("Return", std::chrono::seconds(3));
  EXPECT_EQ(game.Wait(), 0) << game.Output();
  EXPECT_NE(game.Output().find("Title terminated; hard-exiting process."), std::string::npos) << game.Output();
}
