/*
 * Draws the in-game dialogs into a picture in memory, at two window sizes, and judges them by the
 * share of pixels they change and by what they do. An ImGuiDrawer sends its output to a
 * SoftwareDrawer; a dialog joins in by being built with that drawer and is gone before the fixture
 * takes the picture away again. Tests that need a player feed mouse, text or gamepad state between
 * frames, since the dialogs react while they are drawn. At the end no texture may be left.
 */
#include <gtest/gtest.h>
#include <spdlog/logger.h>

#define STB_IMAGE_WRITE_IMPLEMENTATION
#include <stb/stb_image_write.h>

#include <cstdlib>
#include <fstream>
#include <thread>

#include "app/log_capture_sink.h"
#include "rex/cvar.h"
#include "rex/filesystem.h"
#include "rex/ui/app_context.h"
#include "rex/ui/dialogs.h"
#include "tests/platform/software_drawer.h"
#include "tests/support/eventually.h"
#include "tests/support/temporary_folder.h"

using namespace rex;
using namespace rex::ui;

namespace {

struct Size {
  int width, height;
};

class Achievements final : public system::AchievementManager {
 public:
  std::vector<system::Achievement> list;
  std::vector<system::Achievement> GetTitleAchievements() override { return list; }
  bool Unlock(uint32_t) override { return false; }
  uint64_t RegisterNotificationCallback(NotificationCallback) override { return 1; }
  void UnregisterCallback(uint64_t) override {}
};

class Context final : public WindowedAppContext {
 protected:
  // Nothing waits to be woken: the test runs the pending functions itself.
  void WakeUIThread() override {}
};

class RuntimeUiDialogs : public testing::TestWithParam<Size> {
 protected:
  // Dialogs find their sizes in the first frames; only the last one is filled in.
  void Draw(int frames = 3) {
    UIDrawContext context(nullptr, picture.width, picture.height);
    for (int i = 1; i <= frames; ++i) {
      picture.Clear();
      // False again after the last frame, so that Look can measure even when a test had set it to
      // blind.
      picture.blind = i < frames;
      drawer.Draw(context);
    }
  }
  // The share of the picture that the dialogs have changed. The picture is kept where QUOR_PICTURES says.
  double Look(const std::string& name) {
    Draw();
    if (const char* folder = std::getenv("QUOR_PICTURES")) {
      const std::string file = std::string(folder) + "/" + name + "_" + std::to_string(picture.height) + ".png";
      stbi_write_png(file.c_str(), picture.width, picture.height, 3, picture.pixels.data(), 3 * picture.width);
    }
    const SoftwareDrawer untouched(picture.width, picture.height);
    size_t changed = 0;
    // Compares the first of a pixel's three bytes with a picture that nothing was drawn on, so a
    // change in the other two alone does not count.
    for (size_t i = 0; i < picture.pixels.size(); i += 3) changed += picture.pixels[i] != untouched.pixels[i];
    return double(changed) / double(picture.pixels.size() / 3);
  }

  TemporaryFolder folder;
  SoftwareDrawer picture{GetParam().width, GetParam().height};
  ImGuiDrawer drawer{nullptr, 64, {}, {}};

  void SetUp() override { drawer.SetImmediateDrawer(&picture); }
  void TearDown() override {
    drawer.SetImmediateDrawer(nullptr);
    EXPECT_EQ(picture.textures_alive, 0);
  }
};

TEST_P(RuntimeUiDialogs, Debug) {
  DebugOverlayDialog dialog(&drawer, [frame = 0]() mutable {
    // Frames 0, 5, 10 and so on take 20 ms, which is 50 a second; the rest take 16 ms, or 62.5.
    const double time = 16.0 + 4.0 * (frame++ % 5 == 0);
    return FrameStats{1000 / time, time};
  });
  Draw(60);
  EXPECT_GT(Look("debug"), 0.01);
}

TEST_P(RuntimeUiDialogs, Console) {
  const auto sink = std::make_shared<LogCaptureSink>();
  sink->set_pattern("[%H:%M:%S.%e] [%n] [%l] %v");
  spdlog::logger logger("core", sink);
  // A new logger starts at info and would drop the debug line below.
  logger.set_level(spdlog::level::trace);
  for (int i = 0; i < 2100; ++i) {
    // Of the 300 multiples of seven, the odd ones are warnings and the even ones errors: 7 warns,
    // 14 is an error, and so is 0.
    logger.log(i % 7   ? spdlog::level::info
               : i % 2 ? spdlog::level::warn
                       : spdlog::level::err,
               "[startup] Line {} of the log", i);
  }
  logger.debug("[ark] The newest line");
  ConsoleDialog dialog(&drawer, sink);
  EXPECT_GT(Look("console"), 0.45);
}

TEST_P(RuntimeUiDialogs, Settings) {
  SettingsDialog dialog(&drawer, folder.path() / "quor.toml");
  EXPECT_GT(Look("settings"), 0.5);
}

// The player's clicks change the flag and its line in the configuration file.
TEST_P(RuntimeUiDialogs, SettingsAreSaved) {
  const std::filesystem::path file = folder / "quor.toml";
  WriteBytes(file, "# mine\naudio_mute_unfocused = false # quiet\n");
  SettingsDialog dialog(&drawer, file);
  picture.blind = true;
  UIDrawContext context(nullptr, picture.width, picture.height);
  // The points below are meant for a height of 720; at 1080 the search box at 230, 152 is clicked
  // at 345, 228.
  const float scale = static_cast<float>(picture.height) / 720;
  const auto click = [&](int x, int y) {
    // Press and release get frames of their own, so that the dialog sees the button down before it
    // goes up.
    drawer.OnMouseDown(static_cast<int>(x * scale), static_cast<int>(y * scale), 1);
    for (int i = 0; i < 3; ++i) drawer.Draw(context);
    drawer.OnMouseUp(static_cast<int>(x * scale), static_cast<int>(y * scale), 1);
    for (int i = 0; i < 3; ++i) drawer.Draw(context);
  };
  const auto type = [&](const std::string& text) {
    drawer.OnKeyChar(text);
    for (int i = 0; i < 3; ++i) drawer.Draw(context);
  };
  for (int i = 0; i < 3; ++i) drawer.Draw(context);
  const ImVec2 search{230, 152}, first_value{805, 175};
  click(search.x, search.y);
  type("mute_unfocused");
  click(first_value.x, first_value.y);
  EXPECT_TRUE(cvar::Query<bool>("audio_mute_unfocused"));
  EXPECT_EQ(ReadBytes(file), "# mine\naudio_mute_unfocused = true # quiet\n");

  // A file that is no TOML any more stays as the player left it.
  WriteBytes(file, "audio = = 1");
  // The flag itself goes back to false; it is just the file that is not written.
  click(first_value.x, first_value.y);
  EXPECT_FALSE(cvar::Query<bool>("audio_mute_unfocused"));
  EXPECT_EQ(ReadBytes(file), "audio = = 1");
}

TEST_P(RuntimeUiDialogs, Achievements) {
  Achievements achievements;
  std::vector<uint8_t> icon(64 * 64 * 3);
  // Two of the three channels shade from 0 at the top to 12287 / 48 = 255 at the bottom, which
  // still fits a byte.
  for (size_t i = 0; i < icon.size(); ++i) icon[i] = static_cast<uint8_t>(i % 3 == 0 ? 230 : i / 48);
  const std::string icon_file = path_to_utf8(folder / "icon.png");
  ASSERT_TRUE(stbi_write_png(icon_file.c_str(), 64, 64, 3, icon.data(), 64 * 3));
  for (uint32_t i = 1; i <= 12; ++i) {
    system::Achievement achievement;
    achievement.id = i;
    achievement.gamerscore = 5 * i;
    achievement.flags = i % 5 ? 8 : 0;
    achievement.label = "Achievement number " + std::to_string(i);
    achievement.description = "You have done what it takes.";
    achievement.unachieved_description = "Finish a song without missing a note.";
    achievement.unlocked = i % 3 == 0;
    // Two icons can be loaded, one of an unlocked achievement and one of a locked; the other ten
    // name a file that does not exist and get no texture.
    achievement.icon = folder / (i == 3 || i == 1 ? "icon.png" : "none.png");
    achievement.unlock_time = achievement.unlocked ? 133'800'000'000'000'000 : 0;
    achievements.list.push_back(achievement);
  }
  AchievementsOverlayDialog dialog(&drawer, &picture, nullptr, &achievements);
  EXPECT_GT(Look("achievements"), 0.4);
  EXPECT_EQ(picture.textures_alive, 3) << "the font's and two icons";
}

TEST_P(RuntimeUiDialogs, Toast) {
  AchievementToastDialog dialog(&drawer, &picture, nullptr);
  EXPECT_EQ(Look("no_toast"), 0.0);
  system::Achievement achievement;
  achievement.label = "First Song Finished";
  achievement.gamerscore = 20;
  EXPECT_TRUE(Eventually([&] {  // it leaves by itself: a busy machine may look too late
    // The report comes from a thread other than the drawing one, and is finished before the next
    // frame.
    std::thread([&] { dialog.OnAchievement(achievement); }).join();
    Draw();
    std::this_thread::sleep_for(std::chrono::milliseconds(500));
    return Look("toast") > 0.01;
  }));
}

TEST_P(RuntimeUiDialogs, QuitPrompt) {
  Context context;
  input::Gamepad held;
  int quits = 0, blocked = 0;
  bool on_title_screen = false;
  SetupQuitPrompt(&drawer, context,
                  {[&](bool block) { blocked += block ? 1 : -1; },
                   [&](uint32_t user, input::Gamepad* gamepad) { return user == 0 && (*gamepad = held, true); }},
                  [&] { ++quits; });
  SetQuitPromptCondition([&] { return on_title_screen; });
  // One frame with these buttons held: the filter looks at them, pending work for the UI thread
  // runs, then the dialogs are drawn. True means that the game does not get to see them.
  const auto press = [&](uint16_t buttons) {
    held.buttons = buttons;
    const bool swallowed = QuitPromptInputFilter(0, held);
    context.ExecutePendingFunctionsFromUIThread(true);
    picture.blind = true;
    UIDrawContext draw_context(nullptr, picture.width, picture.height);
    drawer.Draw(draw_context);
    return swallowed;
  };
  EXPECT_FALSE(press(input::kB));
  press(0);
  on_title_screen = true;
  EXPECT_TRUE(press(input::kB));
  EXPECT_EQ(blocked, 1);
  EXPECT_GT(Look("quit"), 0.9);  // B, still held, has not answered it
  // A release in between makes the next B a new press, and that one answers no.
  press(0);
  press(input::kB);
  EXPECT_EQ(blocked, 0);
  EXPECT_EQ(quits, 0);
  EXPECT_TRUE(press(input::kB)) << "the answer's press reaches the game";
  EXPECT_FALSE(press(0));

  press(input::kB);
  press(0);
  press(input::kDpadLeft);
  press(0);
  press(input::kA);
  EXPECT_EQ(quits, 1);
  press(0);

  press(input::kB);
  press(0);
  // The choice that quits, by mouse this time, at 529, 399 of 1280 by 720; at 1920 by 1080 that is
  // 793, 598.
  const int x = picture.width * 529 / 1280, y = picture.height * 399 / 720;
  drawer.OnMouseMove(x, y);
  press(0);
  drawer.OnMouseDown(x, y, 1);
  press(0);
  drawer.OnMouseUp(x, y, 1);
  press(0);
  EXPECT_EQ(quits, 2);
  EXPECT_EQ(blocked, 0);
  EXPECT_FALSE(press(0));
  // The prompt and its condition hold references to this test's locals, so they must let go before
  // it returns.
  ShutDownPrompts();
  SetQuitPromptCondition({});
}

// The renderer puts a drawer of its own in the place of the plugin's.
TEST_P(RuntimeUiDialogs, AnotherDrawerGetsTheFontToo) {
  DebugOverlayDialog dialog(&drawer, {});
  Draw();
  SoftwareDrawer other(picture.width, picture.height);
  drawer.SetImmediateDrawer(&other);
  EXPECT_EQ(picture.textures_alive, 0);
  UIDrawContext context(nullptr, other.width, other.height);
  drawer.Draw(context);
  EXPECT_GT(other.textures_made, 0);
  // The fixture's drawer outlives this local one and must not keep pointing to it.
  drawer.SetImmediateDrawer(nullptr);
  EXPECT_EQ(other.textures_alive, 0);
}

// Names end in the height, so two sizes may not share one.
INSTANTIATE_TEST_SUITE_P(, RuntimeUiDialogs, testing::Values(Size{1280, 720}, Size{1920, 1080}),
                         [](const auto& size) { return std::to_string(size.param.height); });

}  // namespace
