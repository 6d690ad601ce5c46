// The panel of a controller: its rows, and assigning buttons, triggers, sticks, whammy bar and tilt as a player does.
#include "launcher/controls/controller_capture.h"
#include "launcher/texts/texts.h"
#include "launcher/ui/kit.h"
#include "launcher/ui/scale.h"
#include "tests/launcher/drawn_text.h"
#include "tests/launcher/player_test.h"

using namespace launcher;

namespace {

// Drives the controls page with virtual controllers. A test plugs one in, shows the page,
// activates a row of its panel and sends input. It then reads the option strings that the panel
// has written, in which each entry begins with the device's key. Rows are counted from 0 without
// the reset button.
class ControllerPanelTest : public PlayerTest {
 protected:
  SDL_JoystickID ShowPad() {
    const SDL_JoystickID pad = Plug("Pad", kMicrosoft, kXbox360);
    Show(kControlsPage);
    return pad;
  }
  std::string Key(SDL_JoystickID id) { return app_->DeviceKey(id); }

  // The widgets of the panel's rows; the button that resets the controller comes before them.
  size_t RowCount() const { return app_->controls.panel_rows.size() - 1; }
  // Activates one of the two widgets of a row; the second one holds the other binding. One is
  // added to skip the reset button, and a few frames let the panel react before input follows.
  void Accept(size_t row, bool second = false) {
    const ui::RowIds ids = app_->controls.panel_rows.at(row + 1);
    ui::Activate(second ? ids.second : ids.first);
    Frames(4);
  }

  // Puts the event straight into SDL's queue, so that exactly this value arrives in the next
  // frame.
  void Push(SDL_JoystickID id, SDL_GamepadAxis axis, int16_t value) {
    SDL_Event event{};
    event.type = SDL_EVENT_GAMEPAD_AXIS_MOTION;
    event.gaxis.which = id;
    event.gaxis.axis = axis;
    event.gaxis.value = value;
    SDL_PushEvent(&event);
    Frames(1);
  }

  bool Assigning() const { return app_->controls.Assigning(); }
  const Options& options() const { return app_->options; }
};

// In a pad's panel, which plays guitar in a controller's way: the instrument, the play style, seven song actions, then
// the buttons.
constexpr size_t kSongRows = 2, kButtonRows = 9;

TEST_F(ControllerPanelTest, EveryKindOfControllerHasItsOwnRows) {
  const SDL_JoystickID pad = ShowPad();
  // Instrument and play style, seven song actions, thirteen buttons.
  EXPECT_EQ(RowCount(), 2u + 7 + 13);
  // One pad, told to be different instruments. In the zn3 layout a gamepad keeps only the row that
  // chooses the instrument.
  const struct {
    DeviceKind kind;
    bool zn3;
    size_t rows;
  } kCases[] = {
      {DeviceKind::kGuitar, false, 2 + 1 + 2 + 7},  // with the strum switch, the whammy bar and the tilt
      {DeviceKind::kDrumKit, true, 1 + 7},
      {DeviceKind::kGamepad, true, 1},
  };
  for (const auto& test : kCases) {
    app_->options.gamepad_zn3_layout = test.zn3;
    // An entry for this device overrides the kind that was recognised.
    app_->options.gamepad_device_subtypes = SetDeviceEntry("", Key(pad), test.kind);
    Frames(2);
    EXPECT_EQ(RowCount(), test.rows) << static_cast<int>(test.kind);
  }
  Plug("Kit", 0x1BAD, 2, SDL_JOYSTICK_TYPE_DRUM_KIT);
  Unplug(pad);
  // One row less than the pad that was set to be a drum kit: a real kit has nothing to choose as
  // instrument.
  EXPECT_EQ(RowCount(), 7u);
  Plug("Strummer", 0x12BA, 0x0100);  // SDL takes the PS3's guitar for a gamepad
  EXPECT_EQ(RowCount(), 2u + 7);
}

TEST_F(ControllerPanelTest, TheNextButtonOfThisControllerIsAssigned) {
  const SDL_JoystickID pad = ShowPad(), other = Plug("Other", kSony, kPlayStation5);
  Accept(kButtonRows);
  EXPECT_TRUE(Assigning());
  // A button of another controller must not end the waiting.
  Press(other, SDL_GAMEPAD_BUTTON_WEST);
  EXPECT_TRUE(Assigning());
  // The assignment is made when the button goes down, so the button is still held while the page
  // is checked.
  Hold(pad, SDL_GAMEPAD_BUTTON_EAST, true);
  EXPECT_FALSE(Assigning());
  // East belonged to b, which gets south in exchange and keeps its paddle.
  EXPECT_EQ(options().gamepad_device_remap, Key(pad) + ":a=east,b=south|paddle2");
  EXPECT_EQ(app_->page, kControlsPage) << "the same press doesn't go back a page";
  Hold(pad, SDL_GAMEPAD_BUTTON_EAST, false);

  // Escape ends the waiting without leaving the page.
  Accept(kButtonRows);
  Press(SDL_SCANCODE_ESCAPE);
  EXPECT_FALSE(Assigning());
  EXPECT_EQ(app_->page, kControlsPage);
  Accept(kButtonRows);
  // The controller is gone, so no button of it can come any more.
  Unplug(pad);
  EXPECT_FALSE(Assigning());
}

TEST_F(ControllerPanelTest, TriggersAndSticksCountFromNinetyPercent) {
  const SDL_JoystickID pad = ShowPad();
  const std::string key = Key(pad);
  Accept(kButtonRows);
  Push(pad, SDL_GAMEPAD_AXIS_LEFTX, -32768);  // a stick is no button
  // 0.9 x 32,768 is 29,491.2: this value is just below the limit and the next one just above it.
  Push(pad, SDL_GAMEPAD_AXIS_RIGHT_TRIGGER, 29491);
  EXPECT_TRUE(Assigning());
  Push(pad, SDL_GAMEPAD_AXIS_RIGHT_TRIGGER, 29492);
  EXPECT_EQ(options().gamepad_device_remap, key + ":a=rt,rt=south");

  Accept(kSongRows, true);
  Push(pad, SDL_GAMEPAD_AXIS_RIGHTY, -29491);
  EXPECT_TRUE(Assigning());
  // The stick's lowest value, whose positive counterpart doesn't fit into 16 bits.
  Push(pad, SDL_GAMEPAD_AXIS_RIGHTY, -32768);
  // Only the second binding changes and lt stays. The whammy bar is written too, so that both
  // don't use the same stick.
  EXPECT_EQ(options().gamepad_song_binds, key + ":green=lt|rstick,whammy=lstick");

  Accept(kSongRows);
  // A trigger that isn't armed doesn't count, however far it is pressed.
  app_->controls.controller_capture.trigger_armed = {};  // as when they are held while it begins
  Push(pad, SDL_GAMEPAD_AXIS_RIGHT_TRIGGER, 32767);
  EXPECT_TRUE(Assigning());
}

// Letters are as wide as whole pixels: what fits in one window's size may not in another's.
TEST_F(ControllerPanelTest, ASongsBindingAsksForItsButtonInEveryLanguage) {
  ShowPad();
  for (const float scale : {0.7f, 0.925f, 1.5f}) {
    ui::SetScale(scale);
    for (const Language language : {kEnglish, kGerman, kFrench, kSpanish, kItalian}) {
      app_->SetLanguage(language);
      Accept(kSongRows);
      // Each of the fifteen pairs of scale and language has to show the whole prompt; Escape then
      // makes the row ready for the next.
      EXPECT_TRUE(Shows({app_->strings[text::kPressButton]})) << scale;
      Press(SDL_SCANCODE_ESCAPE);
    }
  }
  // The scale belongs to the ui and outlives this test's App, so it is put back.
  ui::SetScale(1.0f);
}

TEST_F(ControllerPanelTest, ClearingLeavesTheOthers) {
  const SDL_JoystickID pad = ShowPad();
  // Focus alone, because activating the row would start an assignment. Delete then works on the
  // focused binding.
  ui::RequestFocus(app_->controls.panel_rows.at(1 + kSongRows + 5).first, true);  // Orvaline
  Frames(3);
  PlayerTest::Press(SDL_SCANCODE_DELETE);
  // Only the changed action is written; the others keep their usual bindings without an entry.
  EXPECT_EQ(options().gamepad_song_binds, Key(pad) + ":star=dpad");
}

TEST_F(ControllerPanelTest, TheUsualPlayStyleNeedsNoEntry) {
  const SDL_JoystickID pad = ShowPad();
  // Opens the list of play styles in row 1, moves by one and takes what is there.
  const auto pick = [&](SDL_Scancode direction) {
    Accept(1);
    PlayerTest::Press(direction);
    PlayerTest::Press(SDL_SCANCODE_RETURN);
  };
  pick(SDL_SCANCODE_DOWN);
  EXPECT_EQ(options().gamepad_device_guitar_layout, Key(pad) + "=guitar");
  pick(SDL_SCANCODE_UP);
  // Going back to the usual style removes the entry instead of storing it.
  EXPECT_EQ(options().gamepad_device_guitar_layout, "");
}

TEST_F(ControllerPanelTest, ATiltIsFoundByTheAccelerometer) {
  static constexpr SDL_VirtualJoystickSensorDesc kAccelerometer = {SDL_SENSOR_ACCEL, 100.0f};
  SDL_VirtualJoystickDesc description = DescribeController();
  description.nsensors = 1;
  description.sensors = &kAccelerometer;
  // SDL calls this to switch the sensors on; true tells it that this worked.
  description.SetSensorsEnabled = [](void*, bool) { return true; };
  const SDL_JoystickID pad = PlugController(description);
  // Sensor data is sent through an open joystick, which has to be closed at the end.
  SDL_Joystick* const joystick = SDL_OpenJoystick(pad);
  app_->options.gamepad_zn3_layout = false;
  Frames(4);
  Show(kControlsPage);
  Accept(4);
  // The second value changes most, so the tilt has to be found on the y axis.
  const float tilted[] = {0.0f, 3.01f, -1.0f};
  // The page's calibration needs time to pass, so the same sample is sent each frame until the
  // state leaves kHold. Had the search not started, the loop would be skipped and the expectation
  // below would fail.
  while (app_->controls.calibration.state == CalibrationStep::kHold) {
    SDL_SendJoystickVirtualSensorData(joystick, SDL_SENSOR_ACCEL, SDL_GetTicksNS(), tilted, 3);
    Frames(1);
  }
  EXPECT_EQ(app_->controls.calibration.state, CalibrationStep::kRelease);
  EXPECT_EQ(app_->controls.calibration.input, static_cast<int32_t>(controllers::AnalogueInput::kAy));
  SDL_CloseJoystick(joystick);
}

TEST_F(ControllerPanelTest, AWhammyBarIsFoundByItsMovement) {
  const SDL_JoystickID guitar = Plug("Strummer", 0x1BAD, 1, SDL_JOYSTICK_TYPE_GUITAR);
  SDL_Joystick* const joystick = SDL_OpenJoystick(guitar);
  // The bar has to lie at its rest before the search starts, because movement is measured from
  // there.
  SDL_SetJoystickVirtualAxis(joystick, SDL_GAMEPAD_AXIS_RIGHTX, -32768);
  Show(kControlsPage);
  Accept(0);
  // Moves the bar and draws frames until the step is reached. It also ends when the search stops
  // listening, so a failure can't leave the test hanging.
  const auto move_until = [&](int16_t value, CalibrationStep step) {
    SDL_SetJoystickVirtualAxis(joystick, SDL_GAMEPAD_AXIS_RIGHTX, value);
    while (app_->controls.calibration.Listening() && app_->controls.calibration.state != step) Frames(1);
  };
  move_until(32767, CalibrationStep::kRelease);
  move_until(-32768, CalibrationStep::kDone);
  SDL_CloseJoystick(joystick);
  // Stored as the input's name, its rest and its full value.
  EXPECT_EQ(options().gamepad_whammy_calibration, Key(guitar) + "=rx:-32768:32767");
  Show(kPlayPage);
  EXPECT_EQ(app_->BusyReasons().find("calibration"), std::string::npos) << "the launcher would never rest again";
}

}  // namespace
