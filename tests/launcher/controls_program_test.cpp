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

  testing::AssertionResult Holds(const char* file, const std::string& text,
                                 std::chrono::seconds time_limit = kVeryLong) const {
    const auto read = [&] { return ReadBytes(installation_.folder() / file); };
    if (Eventually([&] { return read().find(text) != std::string::npos; }, time_limit))
      return testing::AssertionSuccess();
    return testing::AssertionFailure() << "no \"" << text << "\" in\n" << read();
  }

  // Of all its runs: the launcher has it write the achievements' list as well.
  std::string GameLog() const {
    std::string log;
    for (const auto& file : std::filesystem::directory_iterator(installation_.folder() / "logs")) {
      if (!file.path().filename().string().starts_with("launcher_")) log += ReadBytes(file.path());
    }
    return log;
  }

  // Long enough for the game to look at the keyboard.
  void Press(const char* key) const {
    display_.KeyDown(key);
    std::this_thread::sleep_for(250ms);
    display_.KeyUp(key);
    std::this_thread::sleep_for(250ms);
  }

  // The controller of xinput_stand_in.cpp.
  void SetPad(bool is_short, int buttons, int left_trigger) {
    const std::string number = std::to_string(++pad_line_);
    WriteBytes(installation_.folder() / "pad.txt", number + (is_short ? " 1 " : " 0 ") + std::to_string(buttons) + " " +
                                                       std::to_string(left_trigger) + " " + number);
  }
  void TapPad(int buttons) {
    SetPad(true, buttons, 0);
    EXPECT_TRUE(Holds("pad_done.txt", std::to_string(pad_line_) + "."));
  }
  void HoldPad(int buttons, int left_trigger, std::chrono::milliseconds time) {
    SetPad(false, buttons, left_trigger);
    std::this_thread::sleep_for(time);
    SetPad(false, 0, 0);
    std::this_thread::sleep_for(250ms);
  }

  // Pressing green leaves the title screen and hits the first note.
  template <typename PressGreen>
  bool PlaysFirstNote(PressGreen press) const {
    return Eventually([&] {
      press();
      return ReadBytes(profile_ / "achievements/5C2E7A19.toml").find("[unlocked.1]") != std::string::npos;
    });
  }

  VirtualDisplay display_;
  Installation installation_{display_};
  const std::filesystem::path profile_ = installation_.folder().parent_path() / "profiles/profiles/0123456789ABCDEF";
  int pad_line_ = 0;
};

TEST_F(ControlsProgram, WhatIsSetInTheLauncherPlaysInTheGame) {
  WindowsProgram launcher(installation_, "Velloran Corvenna Launcher.exe");
  ASSERT_NE(display_.WaitForWindow("Velloran Corvenna Launcher"), "");
  for (int tab = 0; tab < 2; ++tab) display_.KeyAndSee("q");
  ASSERT_TRUE(Holds("logs/launcher_001.log", "page: Controls"));
  display_.KeyAndSee("Right");
  display_.KeyAndSee("Return");  // keyboard and mouse play
  ASSERT_TRUE(Holds("quor_options.toml", "mnk_mode = true"));
  for (int row = 0; row < 3; ++row) display_.KeyAndSee("Down");
  ASSERT_TRUE(Eventually([&] {  // the green fret: the launcher waits for its key, but not for long
    display_.KeyAndSee("Return");
    display_.KeyAndSee("h");
    return bool(Holds("quor_options.toml", "keybind_a = \"H\"", 5s));
  }));
  for (const char* const key : {"Left", "Down", "Right", "Return", "Right", "Return"}) display_.KeyAndSee(key);
  ASSERT_TRUE(Holds("quor_options.toml", "usb_microphone_1 = \"default\""));

  for (int tab = 0; tab < 2; ++tab) display_.KeyAndSee("e");
  display_.Key("Return");
  ASSERT_NE(display_.WaitForWindow("^Velloran: Corvenna$"), "");
  EXPECT_TRUE(PlaysFirstNote([&] { Press("h"); }));
  EXPECT_TRUE(Eventually([&] { return GameLog().find("Microphone: default (") != std::string::npos; })) << GameLog();
}

// With a controller alone, from the launcher's first page to the game's first note.
TEST_F(ControlsProgram, AControllerPlaysAsItWasSetUp) {
  constexpr int kDown = 0x2, kStart = 0x10, kRightShoulder = 0x200, kA = 0x1000, kY = 0x8000;
  std::filesystem::copy_file(QUOR_XINPUT, installation_.folder() / "xinput1_4.dll");
  installation_.environment["WINEDLLOVERRIDES"] = "mscoree,mshtml=;xinput1_4=n";
  WindowsProgram launcher(installation_, "Velloran Corvenna Launcher.exe");
  ASSERT_NE(display_.WaitForWindow("Velloran Corvenna Launcher"), "");
  for (int tab = 0; tab < 4; ++tab) TapPad(kRightShoulder);
  ASSERT_TRUE(Holds("logs/launcher_001.log", "page: Controls"));
  for (const int button : {kA, kDown, kA, kDown, kA}) TapPad(button);  // the list of play styles
  ASSERT_TRUE(Holds("quor_options.toml", "=guitar\""));
  for (const int button : {kDown, kA}) TapPad(button);  // frets strum as they are pressed
  ASSERT_TRUE(Holds("quor_options.toml", "gamepad_tap_target = \"dpad_down\""));
  TapPad(kDown);
  ASSERT_TRUE(Eventually([&] {  // the whammy bar: the launcher waits for it, but not for long
    TapPad(kA);
    HoldPad(0, 255, 3s);
    return bool(Holds("quor_options.toml", "=lt:0:32767\"", 30s));
  }));
  for (const int button : {kDown, kDown, kA, kY}) TapPad(button);  // the green fret
  ASSERT_TRUE(Holds("quor_options.toml", ":a=north"));

  // In the game it has another place than in the launcher, as when another one was switched on before it.
  WriteBytes(installation_.folder() / "pad_place.txt", "2");
  TapPad(kStart);
  ASSERT_NE(display_.WaitForWindow("^Velloran: Corvenna$"), "");
  EXPECT_TRUE(PlaysFirstNote([&] { HoldPad(kY, 0, 250ms); }));
}

}  // namespace
