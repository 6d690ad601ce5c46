#include <gtest/gtest.h>

#include "tests/support/eventually.h"
#include "tests/support/windows_program.h"

// The driver against a program that Wine itself brings.
TEST(WindowsProgram, ShowsAWindowTakesKeysAndGivesItsExitCode) {
  VirtualDisplay display;
  Installation installation(display);
  WindowsProgram notepad(installation, "notepad");
  ASSERT_NE(display.WaitForWindow("Notepad"), "");
  const Picture before = display.Screenshot();
  display.Type("some words");
  EXPECT_TRUE(Eventually([&] { return Difference(before, display.Screenshot()) > 0; }));
  EXPECT_TRUE(notepad.Running());

  WindowsProgram exits(installation, "cmd", {"/c", "echo hello& exit 7"});
  EXPECT_EQ(exits.Wait(), 7);
  EXPECT_TRUE(exits.Output().ends_with("hello\r\n")) << exits.Output();
}
