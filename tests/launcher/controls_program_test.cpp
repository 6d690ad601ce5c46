// What the player sets up on the Controls page is what the game plays with: the launcher and the game, one after the
// other, as they are started and used.
#include <gtest/gtest.h>

#include <thread>

#include "tests/support/eventually.h"
#include "tests/support/windows_program.h"

namespace {

using namespace std::chrono_literals;

class ControlsProgram : public testing::Test {
 protected:
  ControlsProgram() {
    WriteBytes(installation_.folder() / "quor_options.toml",
               "launcher_ui_fullscreen = false\nlauncher_check_updates = false\nquor_skip_intro = true\n");
    WriteBytes(installation_.folder().parent_path() / "profiles/store.toml",
               "schema = 1\ncurrent = \"0123456789ABCDEF\"\n");
    WriteBytes(profile_ / "profile.toml", "name = \"Player\"\n");
  }

  testing::AssertionResult Holds(const char* file, const std::string& text) const {
    const auto read = [&] { return ReadBytes(installation_.folder() / file); };
    if (Eventually([&] { return read().find(text) != std::string::npos; })) return testing::AssertionSuccess();
    return testing::AssertionFailure() << "no \"" << text << "\" in\n" << read();
  }

  std::string GameLog() const {
    for (const auto& file : std::filesystem::directory_iterator(installation_.folder() / "logs")) {
      if (!file.path().filename().string().starts_with("launcher_")) return ReadBytes(file.path());
    }
    return "";
  }

  // In the launcher, where a key that is held repeats.
  void Tap(const char* key) const {
    display_.Key(key);
    std::this_thread::sleep_for(500ms);
  }
  // Long enough for the game to look at the keyboard.
  void Press(const char* key) const {
    display_.KeyDown(key);
    std::this_thread::sleep_for(250ms);
    display_.KeyUp(key);
    std::this_thread::sleep_for(250ms);
  }

  VirtualDisplay display_;
  Installation installation_{display_};
  const std::filesystem::path profile_ = installation_.folder().parent_path() / "profiles/profiles/0123456789ABCDEF";
};

TEST_F(ControlsProgram, WhatIsSetInTheLauncherPlaysInTheGame) {
  WindowsProgram launcher(installation_, "Velloran Corvenna Launcher.exe");
  ASSERT_NE(display_.WaitForWindow("Velloran Corvenna Launcher"), "");
  for (int tab = 0; tab < 2; ++tab) Tap("q");
  ASSERT_TRUE(Holds("logs/launcher_001.log", "page: Controls"));
  Tap("Right");
  Tap("Return");  // keyboard and mouse play
  ASSERT_TRUE(Holds("quor_options.toml", "mnk_mode = true"));
  for (int row = 0; row < 3; ++row) Tap("Down");
  Tap("Return");  // the green fret
  Tap("h");
  ASSERT_TRUE(Holds("quor_options.toml", "keybind_a = \"H\""));
  for (const char* const key : {"Left", "Down", "Right", "Return", "Right", "Return"}) Tap(key);
  ASSERT_TRUE(Holds("quor_options.toml", "usb_microphone_1 = \"default\""));

  for (int tab = 0; tab < 2; ++tab) Tap("e");
  Tap("Return");
  ASSERT_NE(display_.WaitForWindow("^Velloran: Corvenna$"), "");
  // The key for green leaves the title screen and hits the first note.
  const std::filesystem::path achievements = profile_ / "achievements/5C2E7A19.toml";
  EXPECT_TRUE(Eventually([&] {
    Press("h");
    return ReadBytes(achievements).find("[unlocked.1]") != std::string::npos;
  }));
  EXPECT_TRUE(Eventually([&] { return GameLog().find("Microphone: default (") != std::string::npos; })) << GameLog();
}

}  // namespace
