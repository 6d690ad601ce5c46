/*
 * Runs the shell program as a process of its own and judges it by its exit code and its output.
 * The two ends of the game differ in whether the application object is destroyed, which the shell
 * logs.
 */
#include <gtest/gtest.h>

#include "tests/support/process.h"
#include "tests/support/temporary_folder.h"

namespace {

const std::filesystem::path kProgram = SHELL_PROGRAM;

// The quotes enclose each whole folder argument, so that spaces in a path do not split it. The
// caller's arguments are appended as they are.
ProcessResult RunShell(const std::filesystem::path& user_data, const std::wstring& arguments) {
  return RunProcess(
      kProgram, L"\"--game_data_root=" GAME_DATA L"\" \"--user_data_root=" + user_data.wstring() + L"\" " + arguments);
}

bool Contains(const std::string& text, const std::string& part) { return text.find(part) != text.npos; }

}  // namespace

// Many times, since what can go wrong here is a matter of timing.
TEST(Shell, EndsInOrderWithTheGameAndAtOnceWithTheWindow) {
  // One folder serves all ten runs, so the later ones start with what the earlier ones left.
  TemporaryFolder user_data;
  for (int round = 0; round < 5; ++round) {
    const ProcessResult by_itself = RunShell(user_data.path(), L"--end=itself");
    ASSERT_EQ(by_itself.exit_code, 0u) << by_itself.output;
    EXPECT_TRUE(Contains(by_itself.output, "Execution complete")) << by_itself.output;
    EXPECT_TRUE(Contains(by_itself.output, "destroyed")) << by_itself.output;

    const ProcessResult by_window = RunShell(user_data.path(), L"--end=window");
    ASSERT_EQ(by_window.exit_code, 0u) << by_window.output;
    EXPECT_TRUE(Contains(by_window.output, "Title terminated; hard-exiting process.")) << by_window.output;
    EXPECT_FALSE(Contains(by_window.output, "destroyed")) << by_window.output;
  }
}

TEST(Shell, FollowsTheWindowsFlags) {
  TemporaryFolder user_data;
  // The window starts small, so that filling the screen shows as a greater width.
  const ProcessResult result =
      RunShell(user_data.path(), L"--change_fullscreen=true --window_width=640 --window_height=360");
  ASSERT_EQ(result.exit_code, 0u) << result.output;
  EXPECT_TRUE(Contains(result.output, "yes: wider")) << result.output;
  EXPECT_TRUE(Contains(result.output, "on: narrower")) << result.output;
}
