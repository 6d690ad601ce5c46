// The built-in title's stage as the gallery shows it: nothing moves, so that what a setting changes is seen pixel by
// pixel.
#include <gtest/gtest.h>

#include <algorithm>
#include <cstdlib>
#include <functional>
#include <memory>
#include <numeric>
#include <utility>

#include "tests/support/eventually.h"
#include "tests/support/windows_program.h"

namespace {

struct Area {
  int left, top, right, bottom;
};
// Of a picture of 1280 x 720.
constexpr Area kBox = {410, 260, 500, 400}, kFootOfBox = {410, 415, 500, 433}, kOpenFloor = {300, 640, 420, 700},
               kLetters = {60, 50, 226, 106};

// The mean of all colours, 0 to 255.
double Brightness(const Picture& picture, const Area& area) {
  double sum = 0;
  for (int y = area.top; y < area.bottom; ++y) {
    const uint8_t* const row = picture.At(area.left, y);
    sum += std::accumulate(row, row + 3 * (area.right - area.left), 0.0);
  }
  return sum / (3.0 * (area.right - area.left) * (area.bottom - area.top));
}

bool IsSame(const Picture& a, const Picture& b, const Area& area) {
  for (int y = area.top; y < area.bottom; ++y) {
    if (!std::equal(a.At(area.left, y), a.At(area.right, y), b.At(area.left, y))) return false;
  }
  return true;
}

class StageProgram : public testing::Test {
 protected:
  StageProgram() { WriteBytes(installation_.folder() / "assets/gallery.txt", "STAGE"); }

  // Ends the last one.
  void StartGame(std::vector<std::string> switches) {
    game_.reset();
    switches.insert(switches.end(), {"--velt_renderer=true", "--window_width=1280", "--window_height=720"});
    game_ = std::make_unique<WindowsProgram>(installation_, "Quorvane.exe", switches);
    ASSERT_NE(display_.WaitForWindow("^Velloran: Corvenna$"), "") << game_->Output();
  }
  bool Becomes(const std::function<bool(const Picture&)>& expected) {
    return Eventually([&] { return expected(display_.Screenshot()) || !game_->Running(); }) && game_->Running();
  }
  bool Logs(const std::string& text) {
    return Eventually([&] { return game_->Output().find(text) != std::string::npos || !game_->Running(); }) &&
           game_->Running();
  }

  VirtualDisplay display_{1280, 720};
  Installation installation_{display_};
  std::unique_ptr<WindowsProgram> game_;
};

bool ShowsStage(const Picture& picture) {
  return Brightness(picture, kBox) > 25 && Brightness(picture, kOpenFloor) > 60 && Brightness(picture, kLetters) > 30;
}

// The whole of it: a picture can be looked at while it is being changed.
bool ShowsStageTwice(Picture& last, const Picture& picture) {
  const bool same = Difference(std::exchange(last, picture), picture, 0) == 0;
  return same && ShowsStage(picture);
}

}  // namespace

TEST_F(StageProgram, AmbientOcclusionDarkensTheFeetOfBoxesAlone) {
  constexpr const char* kSlow = "--video_mode_refresh_rate=24";  // nothing moves: other tests need the processor
  Picture plain;
  StartGame({kSlow});
  ASSERT_TRUE(Becomes([&](const Picture& picture) { return ShowsStageTwice(plain, picture); })) << game_->Output();
  WriteBytes(installation_.folder() / "quor_options.toml", "velt_renderer_ao = \"high\"\n");
  StartGame({kSlow});
  Picture occluded;
  ASSERT_TRUE(Becomes([&](const Picture& picture) {
    return ShowsStageTwice(occluded, picture) && Brightness(picture, kFootOfBox) < 0.93 * Brightness(plain, kFootOfBox);
  })) << game_->Output();
  EXPECT_GT(Brightness(occluded, kOpenFloor), 0.98 * Brightness(plain, kOpenFloor));
  EXPECT_TRUE(IsSame(occluded, plain, kLetters));
}

// With the tests' own runtime in the place of AMD's: its frames have a bar of magenta at their left.
TEST_F(StageProgram, ShowsAGeneratedFrameAndThenTheGames) {
  std::filesystem::copy_file(QUOR_FIDELITYFX, installation_.folder() / "amd_fidelityfx_vk.dll");
  StartGame({"--velt_renderer_antialiasing=fsr_quality", "--velt_renderer_frame_generation=true"});
  const auto is_generated = [](const Picture& picture) {
    const uint8_t* const edge = picture.At(3, 600);
    return edge[0] > 200 && edge[1] < 50 && edge[2] > 200;
  };
  for (const bool generated : {true, false, true}) {
    EXPECT_TRUE(Becomes([&](const Picture& picture) {
      return ShowsStage(picture) && is_generated(picture) == generated;
    })) << game_->Output();
  }
}

TEST_F(StageProgram, ShowsADialogOverWhatItMeasures) {
  StartGame({"--debug_hotkeys=true", "--quor_frame_rate=240", "--velt_renderer_resolution_scale=0.25",
             "--velt_renderer_gpu_passes=true", "--velt_renderer_trace=true", "--velt_renderer_trace_dump_at=20"});
  const auto shows_dialog = [](const Picture& picture) { return ShareOfColour(picture, 0x121215, 5) > 0.35; };
  ASSERT_TRUE(Becomes(ShowsStage)) << game_->Output();
  display_.Key("F4");
  EXPECT_TRUE(Becomes(shows_dialog)) << game_->Output();
  display_.Key("F4");
  EXPECT_TRUE(Becomes([&](const Picture& picture) { return ShowsStage(picture) && !shows_dialog(picture); }));
  // The whole picture's surface and texture, and the sparks' vertices.
  for (const char* described :
       {"[surface info=0x500 color/depth info=0x0 1280x720]", "fetch2=0x59e4ff]", "size=0x1800]"}) {
    EXPECT_TRUE(Logs(described)) << described << game_->Output();
  }
  EXPECT_TRUE(Logs("draws 1280x720 TEX_FORMAT_RGBA8_UNORM ")) << game_->Output();  // the time that the GPU took
}

// On a desktop: the game that has the screen for itself is minimised when another window takes the keyboard.
TEST_F(StageProgram, GoesOnMinimisedAndComesBack) {
  std::system(("DISPLAY=" + display_.name() + " openbox >/dev/null 2>&1 </dev/null &").c_str());
  WindowsProgram(installation_, "reg", {"add", "HKCU\\Software\\Wine\\X11 Driver", "/v", "Managed", "/d", "Y", "/f"})
      .Wait();
  StartGame({"--fullscreen=true", "--fullscreen_exclusive=true", "--velt_renderer_trace=true",
             "--velt_renderer_trace_interval=10"});
  ASSERT_TRUE(Becomes(ShowsStage)) << game_->Output();
  const std::string window = display_.WaitForWindow("^Velloran: Corvenna$");
  const WindowsProgram other(installation_, "notepad");
  ASSERT_TRUE(Becomes([](const Picture& picture) { return Brightness(picture, kOpenFloor) == 0; }));
  for (int times = 0; times < 2; ++times) {
    const size_t now = game_->Output().size();
    EXPECT_TRUE(
        Becomes([&](const Picture&) { return game_->Output().find("trace frame ", now) != std::string::npos; }));
  }
  EXPECT_TRUE(Becomes([&](const Picture& picture) {
    display_.Xdotool("windowactivate " + window);
    return ShowsStage(picture);
  })) << game_->Output();
}
