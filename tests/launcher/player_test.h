// For tests of the launcher with real events: a window that takes the player's input, keys that come from Windows as
// far as the launcher can tell, and controllers that are plugged in and out.
#pragma once

#include <SDL3/SDL.h>
#include <gtest/gtest.h>
#include <imgui_impl_sdl3.h>

#include <memory>
#include <string>
#include <utility>

#include "launcher/app.h"
#include "launcher/controls/controllers.h"
#include "launcher/controls/controls.h"
#include "launcher/texts/language.h"
#include "tests/launcher/kit_window.h"
#include "tests/support/temporary_folder.h"
#include "tests/support/virtual_controller.h"

// The window is shared by a suite's tests, while each test gets its own folder and App. Input goes
// into SDL's queue or a virtual joystick, and the helpers then run a few frames so that the App
// has dealt with it before they return.
class PlayerTest : public testing::Test {
 protected:
  static constexpr ImVec2 kSize{1280.0f, 760.0f};
  static constexpr uint16_t kMicrosoft = 0x045E, kXbox360 = 0x028E, kSony = 0x054C, kPlayStation5 = 0x0CE6;

  static void SetUpTestSuite() { window_ = std::make_unique<KitWindow>(1280, 760, 1.0f, KitWindow::Input::kPlayer); }
  static void TearDownTestSuite() { window_.reset(); }

  void SetUp() override {
    ASSERT_TRUE(window_->IsReady());
    // Far outside the window, so that nothing is hovered until a test points at it.
    window_->HoldMouseAt({-1000, -1000});
    ImGui::GetIO().KeyRepeatDelay = 60.0f;  // the frames of a busy machine take their time
    Start();
  }

  void TearDown() override {
    // The launcher lets go of its controllers before they are detached. The joysticks belong to
    // all of SDL, not to the App, so any left here would still be plugged in for the next test.
    launcher::CloseControllers();
    int count = 0;
    SDL_JoystickID* const joysticks = SDL_GetJoysticks(&count);
    for (int i = 0; i < count; ++i) SDL_DetachVirtualJoystick(joysticks[i]);
    SDL_free(joysticks);
    app_->WaitForTasks();
  }

  // With the options that the last start has saved.
  void Start(launcher::Language language = launcher::kEnglish) {
    launcher::Options options = launcher::Options::Load(folder_.path().wstring());
    // A second call acts as a restart: the new App reads the folder's options, and the old one is
    // destroyed once the new one has been built.
    app_ = std::make_unique<launcher::App>(std::move(options), language);
    app_->setup_page = false;
    app_->profiles_loaded = true;
    Frames(2);
  }

  void Show(launcher::Page page) {
    app_->SetPage(page, true);
    Frames(6);
  }

  // As the launcher's own loop does it.
  void Frames(int count) {
    for (; count > 0; --count) {
      for (SDL_Event event; SDL_PollEvent(&event);) {
        // The setup is applied before the App sees the event, so that it meets the controller as
        // it is to be used.
        if (event.type == SDL_EVENT_GAMEPAD_ADDED || event.type == SDL_EVENT_GAMEPAD_REMOVED)
          launcher::ApplyControllerSetup();
        // ImGui gets just those events that the App doesn't take for itself.
        if (!app_->HandleEvent(event)) ImGui_ImplSDL3_ProcessEvent(&event);
      }
      // While a button is being captured, or its release awaited, the same press must not also
      // move the focus.
      const bool navigates = !app_->controls.Capturing() && !app_->controls.wait_for_release;
      int& flags = ImGui::GetIO().ConfigFlags;
      flags = navigates ? flags | ImGuiConfigFlags_NavEnableGamepad : flags & ~ImGuiConfigFlags_NavEnableGamepad;
      window_->Frame([&] { app_->Draw(kSize); });
    }
  }

  void Key(SDL_Scancode scancode, bool down, bool repeat = false) {
    SDL_Event event{};
    event.type = down ? SDL_EVENT_KEY_DOWN : SDL_EVENT_KEY_UP;
    // ImGui's backend ignores key events whose window it doesn't know.
    event.key.windowID = WindowId();
    event.key.scancode = scancode;
    event.key.key = SDL_GetKeyFromScancode(scancode, SDL_KMOD_NONE, false);
    event.key.down = down;
    event.key.repeat = repeat;
    SDL_PushEvent(&event);
    Frames(2);
  }
  void Press(SDL_Scancode scancode) {
    for (const bool down : {true, false}) Key(scancode, down);
  }

  void MouseButton(uint8_t button, bool down, uint8_t clicks = 1) {
    SDL_Event event{};
    event.type = down ? SDL_EVENT_MOUSE_BUTTON_DOWN : SDL_EVENT_MOUSE_BUTTON_UP;
    event.button.windowID = WindowId();
    event.button.button = button;
    event.button.down = down;
    event.button.clicks = clicks;
    SDL_PushEvent(&event);
    Frames(2);
  }
  void Click(ImVec2 position, uint8_t button = SDL_BUTTON_LEFT) {
    // Pointing comes first and takes three frames, so the item under the mouse is hovered when the
    // button goes down.
    Point(position);
    for (const bool down : {true, false}) MouseButton(button, down);
  }
  void Point(ImVec2 position) {
    window_->HoldMouseAt(position);
    Frames(3);
  }

  SDL_JoystickID Plug(const char* name, uint16_t vendor = 0, uint16_t product = 0,
                      SDL_JoystickType type = SDL_JOYSTICK_TYPE_GAMEPAD) {
    const SDL_JoystickID id = PlugController(DescribeController(name, vendor, product, type));
    // The event of the new controller is polled in these frames; before them the App doesn't know
    // of it.
    Frames(4);
    return id;
  }
  void Unplug(SDL_JoystickID id) {
    SDL_DetachVirtualJoystick(id);
    Frames(4);
  }

  void Hold(SDL_JoystickID id, SDL_GamepadButton button, bool down) {
    SDL_Joystick* const joystick = SDL_OpenJoystick(id);
    // The gamepad button's number serves as the joystick's button index. The change is picked up
    // when events are next polled, so the joystick is closed only after the frames.
    SDL_SetJoystickVirtualButton(joystick, button, down);
    Frames(3);
    SDL_CloseJoystick(joystick);
  }
  void Press(SDL_JoystickID id, SDL_GamepadButton button) {
    for (const bool down : {true, false}) Hold(id, button, down);
  }

  static inline std::unique_ptr<KitWindow> window_;
  // Declared before the App, so the folder is removed after the App is gone.
  TemporaryFolder folder_;
  std::unique_ptr<launcher::App> app_;

 private:
  static SDL_WindowID WindowId() {
    // The first window is taken to be the test's. The array has to be freed, the windows in it
    // don't; with no window the id is 0.
    SDL_Window** const windows = SDL_GetWindows(nullptr);
    const SDL_WindowID id = windows && windows[0] ? SDL_GetWindowID(windows[0]) : 0;
    SDL_free(windows);
    return id;
  }
};
