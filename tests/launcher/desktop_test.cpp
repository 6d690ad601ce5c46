// The launcher as ./run starts it on a desktop: under a window manager, while another window has the keyboard.
#include <gtest/gtest.h>

#include <cstdlib>
#include <filesystem>
#include <future>

#include "tests/support/eventually.h"
#include "tests/support/temporary_folder.h"
#include "tests/support/virtual_display.h"

namespace {

using namespace std::chrono_literals;
namespace fs = std::filesystem;

// Starts the real run script on a virtual display and checks, from the outside, that the launcher
// and then the game get the keyboard and that the game reaches full size. The fixture provides a
// window manager with a terminal holding the focus; the script runs in a second thread while the
// test types, reads window titles and looks for the profile file. The destructor has to end the
// programs, or the thread would never finish.
class Desktop : public testing::Test {
 protected:
  Desktop() {  // a window that comes while openbox starts may never be shown
    std::system(
        ("DISPLAY=" + display_.name() + " openbox --startup 'xterm -T Other -e cat' >/dev/null 2>&1 </dev/null &")
            .c_str());
  }
  ~Desktop() override {
    // The prefix lies in the test's own folder, so only its programs are ended. The command is
    // repeated each second until the script has returned.
    const std::string end = "WINEPREFIX='" + (folder_ / "wine").string() + "' wineserver -k >/dev/null 2>&1";
    while (run_.valid() && run_.wait_for(1s) != std::future_status::ready) std::system(end.c_str());
  }

  bool GetsTheKeyboard(const std::string& title) const {
    return Eventually([&] { return display_.Xdotool("getwindowfocus getwindowname") == title; });
  }
  // The only profile's file, or nothing.
  std::string Profile() const {
    // Before a profile exists the folder may be missing; with the error code that gives an empty
    // loop instead of an exception.
    std::error_code error;
    for (const auto& entry : fs::directory_iterator(folder_ / "profiles/profiles", error))
      return ReadBytes(entry.path() / "profile.toml");
    return {};
  }

  VirtualDisplay display_;
  TemporaryFolder folder_;
  std::future<int> run_;
};

TEST_F(Desktop, TypedKeysArriveInTheLauncherAndTheGameFillsTheScreen) {
  ASSERT_NE(display_.WaitForWindow("^Other$"), "");
  const std::string output = (folder_ / "output.txt").string();
  run_ = std::async(std::launch::async, [&] {
    return std::system(("DISPLAY=" + display_.name() + " QUOR_RUN_FOLDER='" + folder_.path().string() +
                        "' '" QUOR_ROOT "/run' >'" + output + "' 2>&1")
                           .c_str());
  });
  ASSERT_TRUE(GetsTheKeyboard("Velloran Corvenna Launcher")) << ReadBytes(output);
  // Letters typed before the text field has its caret could be lost.
  ASSERT_TRUE(display_.WaitForCaret());
  display_.Type("Rook");
  // The comma discards the key's result, so Return is repeated until the profile has contents.
  ASSERT_TRUE(Eventually([&] { return display_.Key("Return"), !Profile().empty(); }));
  EXPECT_NE(Profile().find("name = \"Rook\""), std::string::npos) << Profile();

  ASSERT_TRUE(Eventually([&] {
    display_.Key("Return");
    return !display_.Xdotool("search --onlyvisible --name '^Velloran: Corvenna$'").empty();
  }));
  ASSERT_TRUE(GetsTheKeyboard("Velloran: Corvenna")) << ReadBytes(output);
  std::string geometry;
  EXPECT_TRUE(Eventually([&] {  // the window opens small
    geometry = display_.WindowGeometry("$(DISPLAY=" + display_.name() + " xdotool getwindowfocus)");
    return geometry.find("WIDTH=1280\nHEIGHT=800") != std::string::npos;
  })) << geometry;
}

}  // namespace
