// The options file as the game program reads it: every flag there takes the value that the launcher means.
#include <SDL3/SDL.h>
#include <gtest/gtest.h>

#include "launcher/controls/calibration.h"
#include "launcher/controls/gamepad_bindings.h"
#include "launcher/options/options_file.h"
#include "rex/flag.h"
#include "rex/input/input_system.h"
#include "rex/ui/app_context.h"
#include "tests/support/eventually.h"
#include "tests/support/temporary_folder.h"
#include "tests/support/virtual_controller.h"

namespace {

// Registers a flag under the given name and holds the value that loading the file puts into it, so
// that a test can compare it.
template <typename T>
struct Flag {
  explicit Flag(const char* name) : registrar(rex::cvar::Describe(name, "Test", "", value)) {}
  // Has to be declared before the registrar: members are built in this order, and the registrar's
  // initializer already hands out this value.
  std::atomic<T> value{};
  rex::cvar::FlagRegistrar registrar;
};

TEST(OptionsFile, LoadsIntoTheGamesFlags) {
  // The flags are registered before LoadConfig runs, so that it finds them by name.
  Flag<double> scale("velt_renderer_resolution_scale"), sharpness("velt_renderer_sharpness"),
      aspect("velt_renderer_aspect");
  Flag<int32_t> frame_rate("quor_frame_rate"), strum("quor_strum_leniency_ms");
  rex::cvar::TextFlag hit_window;
  const rex::cvar::FlagRegistrar hit_window_flag(rex::cvar::Describe("quor_hit_window", "Test", "", hit_window));

  launcher::Options options;
  // Only the stored part is assigned, here with the defaults for 96 dpi; the monitors aren't in it
  // and are filled in by hand.
  static_cast<launcher::StoredOptions&>(options) = launcher::ParseOptions({}, 96);
  options.monitors.resize(1);
  options.monitors[0].size = {3840, 2160};
  options.resolution_lines = 1440;
  options.sharpness_index = 3;
  options.aspect = 2.3889;
  options.usb_microphone_gain[0] = -6;
  options.frame_rate = 144;
  options.game_language = 4;
  options.game_choices[3] = 2;
  // Quotes, a backslash, a hash that must not begin a comment, and a letter outside ASCII: the
  // text has to come back unchanged through the launcher's writer and the game's reader.
  options.audio_output_device = R"(A "loud" C:\device # é)";
  // Nothing below compares this one. Its backslash and line end must just not break the file, or
  // LoadConfig fails.
  options.gamepad_device_subtypes = "A\\1=8\n";
  const TemporaryFolder folder;
  WriteBytes(folder / "quor_options.toml", FormatOptions(options));
  ASSERT_TRUE(rex::cvar::LoadConfig(folder / "quor_options.toml"));

  // 1440 lines are twice 720, hence a scale of 2.
  EXPECT_EQ(scale.value, 2);
  EXPECT_EQ(sharpness.value, 1);
  EXPECT_EQ(aspect.value, 2.3889);
  EXPECT_EQ(rex::cvar::Query<int32_t>("usb_microphone_1_gain"), -6);
  EXPECT_EQ(frame_rate.value, 144);
  EXPECT_EQ(strum.value, 60);
  // The launcher counts languages in its own order, so its 4 is another number in the game's flag.
  EXPECT_EQ(rex::cvar::Query<uint32_t>("user_language"), 6u);
  EXPECT_TRUE(rex::cvar::Query<bool>("vblank_follows_display"));
  EXPECT_EQ(hit_window.value(), "jesmoor");
  EXPECT_EQ(rex::cvar::Query<std::string>("audio_output_device"), options.audio_output_device);
}

// The same controller in both programs.
TEST(OptionsFile, ControllersPlayAsTheyWereSetUp) {
  using namespace rex::input;
  // Lets the video subsystem start without a screen; it has to be set before the context
  // initializes SDL.
  SDL_SetHint(SDL_HINT_VIDEO_DRIVER, "dummy");
  rex::ui::SDLWindowedAppContext context;
  ASSERT_TRUE(context.Initialize());
  const std::unique_ptr<InputSystem> input = CreateDefaultInputSystem(false);
  const SDL_JoystickID id = PlugController(DescribeController());
  // 32 hexadecimal digits and the final zero.
  char guid[33] = {};
  SDL_GUIDToString(SDL_GetJoystickGUIDForID(id), guid, sizeof guid);

  launcher::Options options;
  static_cast<launcher::StoredOptions&>(options) = launcher::ParseOptions({}, 96);
  // Kept unchanged beside the copy that is edited, since both AssignControl and WriteDeviceRemap
  // take the usual layout as well as the new one.
  const launcher::GamepadRemap usual = launcher::ReadBaseRemap("", "standard", true);
  launcher::GamepadRemap remap = usual;
  launcher::AssignControl(remap, controllers::kSlotA, SDL_GAMEPAD_BUTTON_EAST, usual);
  options.gamepad_device_remap = launcher::WriteDeviceRemap("", guid, remap, usual);
  options.gamepad_whammy_calibration = launcher::SetDeviceString("", guid, "lx:-32768:0");
  options.gamepad_device_guitar_layout = launcher::SetDeviceString("", guid, "guitar");
  const TemporaryFolder folder;
  WriteBytes(folder / "quor_options.toml", FormatOptions(options));
  rex::cvar::SetFlagByName("gamepad_subtype", "6");
  ASSERT_TRUE(rex::cvar::LoadConfig(folder / "quor_options.toml"));

  SDL_Joystick* const joystick = SDL_OpenJoystick(id);
  SDL_SetJoystickVirtualAxis(joystick, SDL_GAMEPAD_AXIS_LEFTX, -16384);  // first: who sees the button sees it too
  SDL_SetJoystickVirtualButton(joystick, SDL_GAMEPAD_BUTTON_EAST, true);
  GamepadState state;
  // The state is asked for again until the input has come through. The buttons are compared as a
  // whole: the east button must arrive as A and nothing else may be down.
  EXPECT_TRUE(Eventually([&] {
    SDL_PumpEvents();
    return input->GetState(0, &state) == 0 && state.gamepad.buttons == kA;
  }));
  // The calibration runs from -32768 to 0, so -16384 is its middle and lands at the middle of
  // right_x, which is 0. The 2 leaves room for rounding.
  EXPECT_NEAR(state.gamepad.right_x, 0, 2) << "the whammy bar is half way down";
  SDL_CloseJoystick(joystick);
  SDL_DetachVirtualJoystick(id);
}

}  // namespace
