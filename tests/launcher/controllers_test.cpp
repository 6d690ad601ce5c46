// Guitar and pad at once: every controller is heard, and whichever the player presses leads on.
#include <SDL3/SDL.h>
#include <gtest/gtest.h>
#include <imgui_impl_sdl3.h>

#include "launcher/app.h"
#include "launcher/controls/controllers.h"
#include "launcher/texts/language.h"
#include "launcher/ui/kit.h"
#include "tests/launcher/kit_window.h"
#include "tests/support/temporary_folder.h"
#include "tests/support/virtual_controller.h"

using namespace launcher;

namespace {

// Runs the launcher's App in a test window with two virtual controllers and checks which one
// navigates, which button family is shown and which page is open. It is one long sequence: pages
// and the leading controller carry over from step to step, so a step moved or dropped changes what
// the later ones expect. The shoulder buttons lead from Play to DLC to Achievements and back the
// same way.
constexpr ImVec2 kSize{1280.0f, 760.0f};
constexpr uint16_t kSony = 0x054C, kPlayStation5 = 0x0CE6;

TEST(Controllers, ThePressedOneLeadsAndTakesItsGlyphsAlong) {
  KitWindow window(1280, 760, 1.0f, KitWindow::Input::kPlayer);
  ASSERT_TRUE(window.IsReady());
  const TemporaryFolder folder;
  Options options;
  options.path = (folder / "quor_options.toml").wstring();
  App app(std::move(options), kEnglish);
  app.setup_page = false;
  app.profiles_loaded = true;
  // Events are drained before each drawn frame, and Dear ImGui hears only those that the app
  // leaves.
  const auto frames = [&](int count) {
    for (; count > 0; --count) {
      for (SDL_Event event; SDL_PollEvent(&event);) {
        if (event.type == SDL_EVENT_GAMEPAD_ADDED || event.type == SDL_EVENT_GAMEPAD_REMOVED) ApplyControllerSetup();
        if (!app.HandleEvent(event)) ImGui_ImplSDL3_ProcessEvent(&event);
      }
      window.Frame([&] { app.Draw(kSize); });
    }
  };
  const auto press = [&](SDL_JoystickID id, SDL_GamepadButton button) {
    SDL_Joystick* const joystick = SDL_OpenJoystick(id);
    // Press and release each get frames of their own, with a foreign window opened and closed
    // after each, so the lead must survive a change of focus.
    for (const bool down : {true, false}) {
      SDL_SetJoystickVirtualButton(joystick, button, down);
      frames(3);
      SDL_Window* const other = SDL_CreateWindow("Another test's", 100, 100, 0);  // takes the focus
      frames(3);
      SDL_DestroyWindow(other);
      frames(3);
    }
    SDL_CloseJoystick(joystick);
  };

  const SDL_JoystickID first = PlugController(DescribeController()),
                       second = PlugController(DescribeController("Second", kSony, kPlayStation5));
  frames(10);
  ASSERT_TRUE(IsNavigationGamepad(first));
  press(second, SDL_GAMEPAD_BUTTON_RIGHT_SHOULDER);
  EXPECT_TRUE(IsNavigationGamepad(second));
  EXPECT_EQ(app.page, kDlcPage);
  EXPECT_EQ(app.pad_family, ui::kPadPlayStation);
  press(first, SDL_GAMEPAD_BUTTON_RIGHT_SHOULDER);
  EXPECT_EQ(app.page, kAchievementsPage);
  EXPECT_EQ(app.pad_family, ui::kPadXbox);

  // The second controller must lead when it goes, or its removal would show nothing about the
  // first one taking over.
  press(second, SDL_GAMEPAD_BUTTON_LEFT_SHOULDER);
  SDL_DetachVirtualJoystick(second);
  frames(3);
  EXPECT_TRUE(IsNavigationGamepad(first));
  EXPECT_EQ(app.pad_family, ui::kPadXbox);
  press(first, SDL_GAMEPAD_BUTTON_LEFT_SHOULDER);
  EXPECT_EQ(app.page, kPlayPage);
  SDL_DetachVirtualJoystick(first);
  frames(3);
  EXPECT_EQ(app.pad_family, ui::kPadKeyboard);

  // The game takes them all, and what happens to them meanwhile isn't told.
  press(PlugController(DescribeController()), SDL_GAMEPAD_BUTTON_RIGHT_SHOULDER);
  EXPECT_EQ(app.pad_family, ui::kPadXbox);
  CloseControllers();
  SDL_QuitSubSystem(SDL_INIT_GAMEPAD);
  SDL_InitSubSystem(SDL_INIT_GAMEPAD);
  // Flushing drops any removal event, so the next frame has to find out by itself that the
  // controller is gone.
  SDL_FlushEvents(SDL_EVENT_FIRST, SDL_EVENT_LAST);
  frames(1);
  EXPECT_EQ(app.pad_family, ui::kPadKeyboard);
  CloseControllers();
  app.WaitForTasks();
}

}  // namespace
