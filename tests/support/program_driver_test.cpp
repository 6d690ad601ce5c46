/*
 * Tries out the means by which other tests run Windows programs: the driver with its virtual
 * display, and the script around run_program. Each is given programs whose outcome is known
 * beforehand.
 */
#include <gtest/gtest.h>

#include <cstdlib>
#include <string>

#include "tests/support/eventually.h"
#include "tests/support/windows_program.h"

// The driver against a program that Wine itself brings.
TEST(WindowsProgram, ShowsAWindowTakesKeysAndGivesItsExitCode) {
  VirtualDisplay display;
  Installation installation(display);
  WindowsProgram notepad(installation, "notepad");
  // Keys typed before there is a window would go nowhere, so the test ends here without one.
  ASSERT_NE(display.WaitForWindow("Notepad"), "");
  const Picture before = display.Screenshot();
  display.Type("some words");
  // The words are drawn some time after the keys are sent, so one screenshot could come too early.
  EXPECT_TRUE(Eventually([&] { return Difference(before, display.Screenshot()) > 0; }));
  EXPECT_TRUE(notepad.Running());

  // No space before the &, since echo would print it and the output would no longer end in
  // "hello".
  WindowsProgram exits(installation, "cmd", {"/c", "echo hello& exit 7"});
  EXPECT_EQ(exits.Wait(), 7);
  EXPECT_TRUE(exits.Output().ends_with("hello\r\n")) << exits.Output();
}

TEST(RunProgram, PassesOnlyTestsThatCameToTheirEnd) {
  // The single quotes keep a root with spaces in one piece for the shell.
  const std::string support = "'" QUOR_ROOT "'/build/windows/tests/support/";
  const auto run = [&](const std::string& words) {
    return std::system(
        ("'" QUOR_ROOT "'/tests/support/run_program.sh " + support + "run_program.exe " + words).c_str());
  };
  EXPECT_EQ(run(support + "support_test.exe --gtest_list_tests"), 0);
  EXPECT_NE(run("cmd /c exit 0"), 0);  // what is ended from outside gives 0 too
}
