// Quorvane.exe as its player meets it.
#include <gtest/gtest.h>

#include <thread>

#include "tests/support/eventually.h"
#include "tests/support/package_builder.h"
#include "tests/support/windows_program.h"

namespace {

// A pattern, not plain text: the anchors ask for the whole title. The helper below also accepts
// other patterns, such as "." for a window of any title.
constexpr const char* kTitle = "^Velloran: Corvenna$";

// Runs the real program in an installation of its own on a virtual display. Each helper starts it,
// waits for its end and keeps its output, so Logged speaks of the latest finished run.
class GameProgram : public testing::Test {
 protected:
  // Starts it, answers its message box with Return, and gives the exit code.
  std::optional<int> StartAndAnswerBox(const std::vector<std::string>& arguments = {},
                                       const std::string& title = kTitle) {
    WindowsProgram game(installation_, "Quorvane.exe", arguments);
    EXPECT_NE(display_.WaitForWindow(title), "");
    display_.Key("Return");
    const std::optional<int> exit_code = game.Wait();
    // Read after the program has ended, so that its last lines are included.
    log_ = game.Output();
    return exit_code;
  }

  // For runs that do their job without asking anything. A message box would get no answer here.
  std::optional<int> RunToItsEnd(const std::vector<std::string>& arguments) {
    WindowsProgram game(installation_, "Quorvane.exe", arguments);
    const std::optional<int> exit_code = game.Wait();
    log_ = game.Output();
    return exit_code;
  }

  bool Logged(const std::string& text) const { return log_.find(text) != log_.npos; }
  std::filesystem::path File(const std::string& name) const { return installation_.folder() / name; }

  VirtualDisplay display_;
  // Needs the display, so it has to be declared after it: members are made in the order of their
  // declaration.
  Installation installation_{display_};
  std::string log_;  // of the last run
};

}  // namespace

TEST_F(GameProgram, ChecksTheGamesFiles) {
  // Kept in memory so that the intact file can be put back for the last run.
  const std::string executable = ReadBytes(File("assets/default.xex"));
  std::filesystem::remove(File("assets/default.xex"));
  EXPECT_EQ(StartAndAnswerBox(), 1);
  EXPECT_TRUE(Logged("[startup] Game files not found: ")) << log_;

  // The CRC32 of no bytes at all is 0, hence the zeros expected in the log.
  WriteBytes(File("assets/default.xex"), "");
  EXPECT_EQ(StartAndAnswerBox(), 1);  // Return means No
  EXPECT_TRUE(Logged("CRC32 00000000, expected ")) << log_;

  WriteBytes(File("assets/default.xex"), executable);
  // With the right file back, the start gets as far as the GPU plugin. That failure is shown under
  // another title, so a window of any title will do.
  EXPECT_EQ(StartAndAnswerBox({"--gpu_plugin=nonesuch", "--gpu_backend=vulkan"}, "."), 1);
  EXPECT_TRUE(Logged("(expected version)")) << log_;
  EXPECT_TRUE(Logged("Failed to load GPU plugin 'nonesuch' (backend 'vulkan'). See log for details.")) << log_;
}

TEST_F(GameProgram, KeepsItsFilesBesideItself) {
  ASSERT_EQ(RunToItsEnd({"--achievements_cache_only=yes", "--install_content=x"}), 0);
  EXPECT_FALSE(Logged("install_content"));  // only the first of the two jobs
  EXPECT_TRUE(std::filesystem::exists(File("userdata/achievements/5C2E7A19.info.toml"))) << log_;
  const std::string config = ReadBytes(File("quor.toml"));
  // The first run has created the settings file. It has the same size as the default text in the
  // tests of the settings file.
  EXPECT_EQ(config.size(), 8787u);

  // Folders are settled before the file is read, and only the level "info" is made more verbose.
  WriteBytes(File("quor.toml"), config + "user_data_root = \"elsewhere\"\nlog_verbose = true\n");
  ASSERT_EQ(RunToItsEnd({"--achievements_cache_only=yes"}), 0);
  EXPECT_TRUE(Logged("Quorvane\\userdata")) << log_;
  // The file's user_data_root came too late to move the folder, so nothing may appear under that
  // name.
  EXPECT_FALSE(std::filesystem::exists(File("elsewhere")));
  EXPECT_TRUE(Logged("quor starting"));
  // The file still says log_verbose = true, but the level warn from the command line is left as it
  // is.
  ASSERT_EQ(RunToItsEnd({"--achievements_cache_only=yes", "--log_level=warn"}), 0);
  EXPECT_FALSE(Logged("quor starting"));

  WriteBytes(File("PACK1"), PackageBuilder(false).Build({{"songs.dta", "(song)"}}));
  ASSERT_EQ(RunToItsEnd({"--install_content=PACK1"}), 0);
  EXPECT_TRUE(Logged("install_content: PACK1 installed for title 5C2E7A19")) << log_;
  // The package is unpacked, not copied: its one file lies in a folder named after the package,
  // below the title's id.
  EXPECT_EQ(ReadBytes(File("userdata/0000000000000000/5C2E7A19/00000002/PACK1/songs.dta")), "(song)");
}

// Without V-Sync the game stays just under the rate that Windows tells of the display.
TEST_F(GameProgram, AsksForTheDisplaysRefreshRate) {
  // Wine knows 60 Hz where it doesn't ask X, whose virtual screen has no rate.
  WindowsProgram(installation_, "reg", {"add", "HKCU\\Software\\Wine\\X11 Driver", "/v", "UseXRandR", "/d", "N", "/f"})
      .Wait();
  // 61 is close enough to the display's 60 to be replaced by a rate 0.25 percent below it: 60 *
  // 0.9975 = 59.85.
  ASSERT_EQ(RunToItsEnd({"--achievements_cache_only=yes", "--quor_frame_rate=61"}), 0);
  EXPECT_TRUE(Logged("the game at 59.85 Hz, just under the display's 60 (61 chosen)")) << log_;
}

TEST_F(GameProgram, EndsAtOnceWhenItsWindowCloses) {
  WindowsProgram game(installation_, "Quorvane.exe");
  const std::string window = display_.WaitForWindow(kTitle);
  ASSERT_NE(window, "") << game.Output();
  display_.Key("alt+F4");
  // Closing the window is a normal end, so the exit code is 0 although the process exits hard.
  EXPECT_EQ(game.Wait(), 0);
  log_ = game.Output();
  EXPECT_TRUE(Logged("Title terminated; hard-exiting process.")) << log_;
}

TEST_F(GameProgram, FillsTheScreenAndEndsWhenThePlayerQuitsTheGame) {
  WindowsProgram game(installation_, "Quorvane.exe", {"--fullscreen=true", "--mnk_mode=true"});
  const std::string window = display_.WaitForWindow(kTitle);
  ASSERT_NE(window, "") << game.Output();
  // In full screen the window has to cover the whole virtual display.
  EXPECT_NE(display_.WindowGeometry(window).find("WIDTH=1280\nHEIGHT=800"), std::string::npos);
  // Repeats both keys until the game has ended or the time is up, so the test needn't know how
  // long the intro takes. Each key is held for 120 ms, about seven pictures at 60 Hz.
  EXPECT_TRUE(Eventually([&] {  // through the intro to the menu's last choice
    for (const char* key : {"Up", "Return"}) {
      display_.KeyDown(key);
      std::this_thread::sleep_for(std::chrono::milliseconds(120));
      display_.KeyUp(key);
      std::this_thread::sleep_for(std::chrono::milliseconds(120));
    }
    return !game.Running();
  }));
  EXPECT_EQ(game.Wait(), 0);
  log_ = game.Output();
  // The second search starts at this position, which also proves the order of the two messages.
  const size_t exited = log_.find("[quor] Title exited. launch_path=");
  ASSERT_NE(exited, log_.npos) << log_;
  EXPECT_NE(log_.find("Execution complete", exited), log_.npos) << log_;
}
