// The kit's window as it is seen on the screen: a textured, blended, depth-tested scene under a dialog.
#include <gtest/gtest.h>

#include "scene.h"
#include "tests/support/eventually.h"
#include "tests/support/windows_program.h"

namespace {

// A part of the screen in pixels, counted from the top left corner. DifferenceFromScene doesn't
// check it, so the part has to lie wholly on the screen.
struct Place {
  int x, y, width, height;
};

// The share of the screen's pixels that differ from the scene in its window, on black.
double DifferenceFromScene(const Picture& screen, const Place& window) {
  Picture expected = screen;
  std::fill(expected.pixels.begin(), expected.pixels.end(), 0);
  for (int y = 0; y < window.height; ++y) {
    for (int x = 0; x < window.width; ++x) {
      const auto colour = scene::Colour(x, y, window.width, window.height);
      std::copy(colour.begin(), colour.end(),
                &expected.pixels[3 * (size_t(window.y + y) * screen.width + window.x + x)]);
    }
  }
  return Difference(screen, expected, 2);
}

TEST(GraphicsKitWindow, ShowsTheSceneInEverySizeAndMode) {
  VirtualDisplay display(1280, 800);
  Installation installation(display);
  installation.environment["WINEPATH"] = installation.WindowsPath(installation.folder());
  installation.environment["VK_INSTANCE_LAYERS"] = "VK_LAYER_KHRONOS_validation";
  WindowsProgram program(installation, WINDOW_SCENE);
  ASSERT_NE(display.WaitForWindow("Scene"), "") << program.Output();

  const auto expect_scene = [&](const Place& window, const char* what) {
    double difference = 1;
    // The program's end also stops the wait, so a crash fails at once instead of after the full
    // time. The last difference is kept for the check below.
    Eventually(
        [&] { return (difference = DifferenceFromScene(display.Screenshot(), window)) == 0 || !program.Running(); });
    EXPECT_EQ(difference, 0) << what;
  };
  // Searches the output from its beginning, so a mode that was named earlier would pass at once.
  // The test therefore asks for each mode a single time.
  const auto expect_mode = [&](const std::string& mode) {
    const std::string message = "Using " + mode + " swap chain present mode";
    const auto is_said = [&] { return program.Output().find(message) != std::string::npos; };
    EXPECT_TRUE(Eventually(is_said)) << message;
  };
  expect_mode("MAILBOX");
  expect_scene({40, 24, 640, 480}, "at first");
  display.Key("r");
  expect_scene({40, 24, 400, 560}, "resized");
  display.Key("i");
  expect_mode("IMMEDIATE");
  expect_scene({40, 24, 400, 560}, "shown at once");
  display.Key("v");
  expect_mode("FIFO");
  display.Key("f");
  expect_scene({0, 0, 1280, 800}, "full screen");
  display.Key("f");
  expect_scene({40, 24, 400, 560}, "a window again");
  display.Key("q");
  EXPECT_EQ(program.Wait(), 0);
  // Looked at after the program has ended, so that what it says while closing counts too.
  EXPECT_EQ(program.Output().find("PROBLEM"), std::string::npos) << program.Output();
}

}  // namespace
