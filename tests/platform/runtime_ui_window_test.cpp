/*
 * Checks the window, its message loop and the input system, mostly with events and controllers
 * that the tests make up themselves. The fixture listens to its own window and records what
 * arrives. Events are handled while a loop runs, so Pump runs one for a while and Becomes repeats
 * that until a condition holds. Tests change flags by name and then look for the effect; several
 * read the player's state through an InputSystem, which is attached to the window once that is
 * open.
 */
#include <windows.h>

#include <SDL3/SDL.h>
#include <gtest/gtest.h>

#include <thread>

#include "rex/cvar.h"
#include "rex/input/input_system.h"
#include "rex/ui/app_context.h"
#include "rex/ui/dialogs.h"
#include "tests/platform/software_drawer.h"
#include "tests/support/eventually.h"
#include "tests/support/virtual_controller.h"

using namespace rex;
using namespace rex::ui;

namespace {

class RuntimeUi : public testing::Test, public WindowListener, public WindowInputListener {
 protected:
  // The window is made but not opened, which a test does for itself if it needs to.
  void SetUp() override {
    ASSERT_TRUE(context.Initialize());
    window = Window::Create(context, "A window");
    ASSERT_TRUE(window);
    window->AddListener(this);
    window->AddInputListener(this, 0);
  }
  void OnClosing() override { closed = true; }
  void OnResize() override { ++resizes; }
  bool OnKeyEvent(const KeyEvent& event) override {
    // Records "+F3-F3" for a press and its release, then lets the binds have the key.
    keys += event.pressed ? "+" + event.key : "-" + event.key;
    return ProcessKeyEvent(event);
  }

  // Runs a message loop for that long.
  void Pump(int milliseconds = 50) {
    // A loop with an app context of its own can be told to quit without ending the fixture's. It
    // runs on the test's thread while a second one waits out the time, and that thread must be
    // joined before the context it uses goes away.
    SDLWindowedAppContext passing;
    ASSERT_TRUE(passing.Initialize());
    std::thread end([&] {
      SDL_Delay(milliseconds);
      passing.RequestDeferredQuit();
    });
    passing.RunMainMessageLoop();
    end.join();
  }
  // Runs message loops until it is so.
  template <typename Condition>
  bool Becomes(Condition condition) {
    return Eventually([&] {
      Pump(20);
      return condition();
    });
  }
  void Key(SDL_Scancode scancode, bool down) {
    SDL_Event event{};
    event.type = down ? SDL_EVENT_KEY_DOWN : SDL_EVENT_KEY_UP;
    // The event names the first window, so one has to be open.
    event.key.windowID = SDL_GetWindowID(SDL_GetWindows(nullptr)[0]);
    event.key.scancode = scancode;
    event.key.down = down;
    SDL_PushEvent(&event);
  }

  // Declared before the window that is created with it, and so destroyed after it.
  SDLWindowedAppContext context;
  std::unique_ptr<Window> window;
  bool closed = false;
  int resizes = 0;
  std::string keys;
};

TEST_F(RuntimeUi, RunsWithoutAWindow) {
  window.reset();
  std::thread::id ran_on;
  std::thread other([&] {
    // The call is asked for before the quit, from a thread that is not the loop's, and must still
    // run on the thread that runs the loop.
    context.CallInUIThread([&] { ran_on = std::this_thread::get_id(); });
    context.RequestDeferredQuit();
  });
  EXPECT_EQ(context.RunMainMessageLoop(), 0);
  other.join();
  EXPECT_EQ(ran_on, std::this_thread::get_id());
}

TEST_F(RuntimeUi, OpensResizesAndCloses) {
  cvar::SetFlagByName("window_width", "800");
  cvar::SetFlagByName("window_height", "500");
  const auto [width, height] = window->ResolveConfiguredLogicalSize();
  window->SetDesiredLogicalSize(width, height);
  EXPECT_FALSE(window->HasPhysicalSize());
  ASSERT_TRUE(window->Open());
  EXPECT_EQ(window->phase(), Window::Phase::kOpen);
  EXPECT_TRUE(window->native_handle());
  EXPECT_EQ(window->client_width(), 800u);
  EXPECT_EQ(window->client_height(), 500u);
  // 96 is Windows' scale of 100 percent, so logical and physical sizes are both 800 by 500.
  EXPECT_EQ(window->dpi(), 96u);
  EXPECT_GE(resizes, 1);

  window->SetFullscreen(true);
  SDL_Rect screen;
  SDL_GetDisplayBounds(SDL_GetPrimaryDisplay(), &screen);
  // The window may take a while to change, so loops run until the new size has arrived.
  EXPECT_TRUE(Becomes([&] { return window->client_width() == static_cast<uint32_t>(screen.w); }));
  window->SetFullscreen(false);
  EXPECT_TRUE(Becomes([&] { return window->client_width() == 800; }));

  // The request takes effect in the loop. The object stays, without a handle or a size.
  window->RequestClose();
  EXPECT_EQ(context.RunMainMessageLoop(), 0);  // ends with its last window
  EXPECT_TRUE(closed);
  EXPECT_FALSE(window->HasPhysicalSize());
  EXPECT_EQ(window->native_handle(), nullptr);
}

// Without a real screen, so that no other program's window can take the keyboard.
class RuntimeUiInput : public RuntimeUi {
 protected:
  // SDL reads the hint when video starts, which is not before SetUp, so the constructor is early
  // enough.
  RuntimeUiInput() { SDL_SetHint(SDL_HINT_VIDEO_DRIVER, "dummy"); }
};

TEST_F(RuntimeUiInput, KeysReachTheirBinds) {
  ASSERT_TRUE(window->Open());
  std::string opened;
  // The last argument marks a developer key, which works while debug_hotkeys is on.
  RegisterBind(
      "bind_debug", "F3", "Debug", [&] { opened += "debug "; }, true);
  RegisterBind(
      "bind_list", "F7", "List", [&] { opened += "list "; }, false);
  const auto press = [&](SDL_Scancode scancode) {
    // A release is pushed after its press, so once one more '-' has been recorded both have been
    // handled. Handing out the collected words empties them for the next press.
    const auto releases = [&] { return std::ranges::count(keys, '-'); };
    const auto before = releases();
    Key(scancode, true);
    Key(scancode, false);
    EXPECT_TRUE(Becomes([&] { return releases() > before; }));
    return std::exchange(opened, {});
  };
  EXPECT_EQ(press(SDL_SCANCODE_F3), "") << "developer keys are off";
  EXPECT_EQ(press(SDL_SCANCODE_F7), "list ");
  EXPECT_EQ(keys, "+F3-F3+F7-F7");
  cvar::SetFlagByName("debug_hotkeys", "true");
  EXPECT_EQ(press(SDL_SCANCODE_F3), "debug ");
  cvar::SetFlagByName("bind_list", "F8");
  // The bind follows its flag without being registered again, and the old key is free.
  EXPECT_EQ(press(SDL_SCANCODE_F7) + press(SDL_SCANCODE_F8), "list ");
  // A key that plays does nothing else.
  cvar::SetFlagByName("mnk_mode", "true");
  cvar::SetFlagByName("keybind_a", "F8");
  EXPECT_EQ(press(SDL_SCANCODE_F8), "");
  // The functions write to a local of this test, so they must be gone before it ends.
  UnregisterBind("bind_debug");
  UnregisterBind("bind_list");
  EXPECT_EQ(press(SDL_SCANCODE_F3), "");
}

TEST_F(RuntimeUiInput, ControllersAndKeysAreTheSamePlayer) {
  ASSERT_TRUE(window->Open());
  cvar::SetFlagByName("mnk_mode", "true");
  cvar::SetFlagByName("keybind_b", "F");
  cvar::SetFlagByName("keybind_lstick_press", "");
  const std::unique_ptr<input::InputSystem> input = input::CreateDefaultInputSystem(false);
  input->AttachWindow(window.get());
  input::GamepadState state;
  const auto holds = [&](int buttons) {
    return Becomes([&] { return input->GetState(0, &state) == 0 && state.gamepad.buttons == buttons; });
  };
  EXPECT_TRUE(holds(0));
  EXPECT_NE(input->GetState(1, &state), 0u);

  SDL_VirtualJoystickDesc pad = DescribeController();
  // SDL takes a plain function pointer here, so the lambda can capture nothing and the count has
  // to be static.
  static int rumbles;
  pad.Rumble = [](void*, Uint16 low, Uint16) { return rumbles += low > 0, true; };
  const SDL_JoystickID id = PlugController(pad);
  ASSERT_NE(id, 0u) << SDL_GetError();
  SDL_Joystick* joystick = SDL_OpenJoystick(id);
  SDL_SetJoystickVirtualButton(joystick, SDL_GAMEPAD_BUTTON_SOUTH, true);
  // SDL's stick axes grow downwards, the game's upwards: -32768 becomes 32767, the most a signed
  // 16-bit number holds.
  SDL_SetJoystickVirtualAxis(joystick, SDL_GAMEPAD_AXIS_LEFTY, -32768);
  EXPECT_TRUE(holds(input::kA));
  EXPECT_TRUE(Becomes([&] { return input->GetState(0, &state) == 0 && state.gamepad.left_y == 32767; }));
  const uint32_t packet = state.packet;
  Key(SDL_SCANCODE_F, true);
  EXPECT_TRUE(holds(input::kA | input::kB));
  EXPECT_NE(state.packet, packet);
  EXPECT_EQ(input->SetVibration(0, 30000, 0), 0u);
  EXPECT_EQ(rumbles, 1);

  cvar::SetFlagByName("gamepad_subtype", "6");
  cvar::SetFlagByName("gamepad_guitar_layout", "zn3");
  EXPECT_TRUE(Becomes([] { return input::PlaysZn3Layout(0); }));
  input::Capabilities capabilities;
  EXPECT_EQ(input->GetCapabilities(0, &capabilities), 0u);
  EXPECT_EQ(capabilities.subtype, input::kSubtypeGuitar);
  cvar::SetFlagByName("gamepad_subtype", "0");
  EXPECT_TRUE(holds(input::kA | input::kB));

  // What keeps the game from its controllers.
  input->AddUIInputBlocker();
  // A blocker hides the buttons from the game, while GetStateForUI still reports them for the
  // program's own dialogs.
  EXPECT_TRUE(holds(0));
  EXPECT_EQ(input->GetStateForUI(0, &state), 0u);
  EXPECT_EQ(state.gamepad.buttons, input::kA | input::kB);
  input->RemoveUIInputBlocker();
  // A filter that answers true swallows all the buttons, A included, not just the B it looked for.
  input->SetHostInputFilter([](uint32_t, const input::Gamepad& gamepad) { return (gamepad.buttons & input::kB) != 0; });
  EXPECT_TRUE(holds(0));
  input->SetHostInputFilter({});
  EXPECT_TRUE(holds(input::kA | input::kB));

  SDL_CloseJoystick(joystick);
  SDL_DetachVirtualJoystick(id);
  EXPECT_TRUE(holds(input::kB)) << "the keyboard stays";
}

// A strummed guitar's bar rests at its axis' low end, every other right stick in the middle.
TEST_F(RuntimeUiInput, AWhammyBarRestsBesideOneThatRestsElsewhere) {
  ASSERT_TRUE(window->Open());
  cvar::SetFlagByName("mnk_mode", "true");
  cvar::SetFlagByName("gamepad_subtype", "6");
  const std::unique_ptr<input::InputSystem> input = input::CreateDefaultInputSystem(false);
  input->AttachWindow(window.get());
  const struct {
    SDL_JoystickType controller;
    const char* keyboard_layout;
    int16_t rest;
  } players[] = {{SDL_JOYSTICK_TYPE_GUITAR, "zn3", -32768}, {SDL_JOYSTICK_TYPE_DRUM_KIT, "guitar", 0}};
  for (const auto& player : players) {
    cvar::SetFlagByName("keyboard_guitar_layout", player.keyboard_layout);
    const SDL_JoystickID id = PlugController(DescribeController("Instrument", 0x1BAD, 1, player.controller));
    // Checks the subtype along with the axis, so that what is left of the previous controller
    // cannot pass for the new one.
    const auto reads = [&](int16_t right_x) {
      input::Capabilities capabilities;
      input::GamepadState state;
      const bool is_guitar =
          input->GetCapabilities(0, &capabilities) == 0 && capabilities.subtype == input::kSubtypeGuitar;
      return is_guitar == (player.controller == SDL_JOYSTICK_TYPE_GUITAR) && input->GetState(0, &state) == 0 &&
             state.gamepad.right_x == right_x;
    };
    EXPECT_TRUE(Becomes([&] { return reads(player.rest); })) << player.keyboard_layout;
    // The key takes the axis from either rest to the same end, and letting go must bring back the
    // rest it came from.
    Key(SDL_SCANCODE_RIGHT, true);
    EXPECT_TRUE(Becomes([&] { return reads(32767); })) << player.keyboard_layout;
    Key(SDL_SCANCODE_RIGHT, false);
    EXPECT_TRUE(Becomes([&] { return reads(player.rest); })) << player.keyboard_layout;
    SDL_DetachVirtualJoystick(id);
  }
  // The fixture puts no flag back by itself.
  cvar::SetFlagByName("gamepad_subtype", "0");
}

TEST_F(RuntimeUiInput, TheMouseMovesTheRightStick) {
  ASSERT_TRUE(window->Open());
  cvar::SetFlagByName("mnk_mode", "true");
  cvar::SetFlagByName("mnk_mouse", "true");
  const std::unique_ptr<input::InputSystem> input = input::CreateDefaultInputSystem(false);
  input->AttachWindow(window.get());
  Pump();
  input::GamepadState state;
  input->GetState(0, &state);
  EXPECT_EQ(state.gamepad.right_x, 0);
  SDL_Event event{};
  event.type = SDL_EVENT_MOUSE_MOTION;
  event.motion.windowID = SDL_GetWindowID(SDL_GetWindows(nullptr)[0]);
  event.motion.xrel = 60;
  // Upwards, as SDL's y grows down; the stick's right_y must turn out positive.
  event.motion.yrel = -60;
  EXPECT_TRUE(Becomes([&] {  // the stick soon goes back
    SDL_PushEvent(&event);
    // Short, so that the state is read before the stick has gone back.
    Pump(1);
    input->GetState(0, &state);
    return state.gamepad.right_x > 1000 && state.gamepad.right_y > 1000;
  }));
  EXPECT_TRUE(Becomes([&] { return input->GetState(0, &state) == 0 && state.gamepad.right_x == 0; }));
}

TEST_F(RuntimeUiInput, MouseButtonsPressWhatTheyAreBoundTo) {
  ASSERT_TRUE(window->Open());
  cvar::SetFlagByName("mnk_mode", "true");
  const std::unique_ptr<input::InputSystem> input = input::CreateDefaultInputSystem(false);
  input->AttachWindow(window.get());
  const struct {
    const char *flag, *key;
    uint8_t button;
    int pressed;
  } kButtons[] = {{"keybind_a", "LMB", SDL_BUTTON_LEFT, input::kA},
                  {"keybind_b", "MMB", SDL_BUTTON_MIDDLE, input::kB},
                  {"keybind_x", "RMB", SDL_BUTTON_RIGHT, input::kX}};
  for (const auto& button : kButtons) cvar::SetFlagByName(button.flag, button.key);
  SDL_Event event{};
  event.button.windowID = SDL_GetWindowID(SDL_GetWindows(nullptr)[0]);
  for (const auto& button : kButtons) {
    event.button.button = button.button;
    // The release is waited for too, so that the next button is seen alone.
    for (const bool down : {true, false}) {
      event.type = down ? SDL_EVENT_MOUSE_BUTTON_DOWN : SDL_EVENT_MOUSE_BUTTON_UP;
      event.button.down = down;
      SDL_PushEvent(&event);
      input::GamepadState state;
      EXPECT_TRUE(Becomes([&] {
        return input->GetState(0, &state) == 0 && state.gamepad.buttons == (down ? button.pressed : 0);
      })) << button.key;
    }
  }
}

// A thread of Wine's may still be in there, and would end the program with a crash.
TEST_F(RuntimeUiInput, TheControllersLibraryStaysWhenTheyAreLetGo) {
  input::CreateDefaultInputSystem(false).reset();
  // GetModuleHandleW neither loads a library nor holds it, so a handle means that it was left
  // loaded.
  EXPECT_TRUE(GetModuleHandleW(L"XInput1_4.dll"));
}

// Who takes a callback back may destroy what it reads.
TEST_F(RuntimeUiInput, TakingACallbackBackWaitsForItsCalls) {
  cvar::SetFlagByName("mnk_mode", "true");
  const std::unique_ptr<input::InputSystem> input = input::CreateDefaultInputSystem(false);
  std::atomic<bool> stop{false}, alive{true}, called{false}, called_late{false};
  input->SetActiveCallback([&] {
    called = true;
    // Long enough that taking the callback back is likely to meet a call under way.
    SDL_Delay(2);
    if (!alive) called_late = true;
    return true;
  });
  std::thread game([&] {
    input::GamepadState state;
    while (!stop) input->GetState(0, &state);
  });
  EXPECT_TRUE(Eventually([&] { return called.load(); }));
  // Has to return after the last call is over. A call still inside its 2 ms would otherwise find
  // alive false and give itself away.
  input->SetActiveCallback({});
  alive = false;
  // Ten times the callback's delay, for a late call to show itself.
  SDL_Delay(20);
  stop = true;
  game.join();
  EXPECT_FALSE(called_late);
}

}  // namespace
