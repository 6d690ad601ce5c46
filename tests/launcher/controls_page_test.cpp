// The Controls page with the keyboard's panel: choosing devices, assigning keys, and what of it lasts.
#include <algorithm>
#include <regex>

#include "launcher/controls/key_labels.h"
#include "launcher/ui/kit.h"
#include "tests/launcher/changed_options.h"
#include "tests/launcher/player_test.h"

using namespace launcher;

namespace {

// Drives the Controls page with simulated keys, clicks and virtual controllers, then compares
// three views of the result: the page's own state, the options in memory and the options file.
// Tests reach a panel row by its index, focus it and press keys as a player would; some set
// options directly and draw frames so that the page catches up. The indexes hold only for the
// panel they describe, since other instruments and settings have other rows. At the end, key names
// and key lists are checked without a page.
constexpr int32_t kSlotA = 10, kSlotB = 11;
// Rows of the keyboard's panel while it plays guitar like a controller.
constexpr size_t kReset = 0, kKeyboardPlays = 1, kPlayStyle = 2, kInstrument = 3, kGreenFret = 4;

// Shown() pairs the kind of device with its joystick, which is 0 for the keyboard. Rows() is what
// the page last laid out, so after a change of options it needs a drawn frame before it is read.
class ControlsPageTest : public PlayerTest {
 protected:
  std::pair<Device, uint32_t> Shown() const { return app_->controls.shown; }
  const std::vector<ui::RowIds>& Rows() const { return app_->controls.panel_rows; }

  void Focus(ImGuiID widget) {
    // A request takes effect while frames are drawn. The assertion leaves only this helper, not
    // the test that calls it.
    ui::RequestFocus(widget, true);
    Frames(3);
    ASSERT_EQ(ui::FocusedItem(), widget);
  }

  // Of the options file.
  std::string Stored(const std::string& key) const {
    const std::string file = ReadBytes(folder_ / "quor_options.toml");
    std::smatch match;
    // The newline before the key keeps keybind_b from matching inside launcher_guitar_keybind_b. A
    // value without quotes ends at the carriage return, so the bytes must be read with their line
    // ends as they are. A missing key gives "none", an empty value gives "".
    return std::regex_search(file, match, std::regex("\n" + key + " = \"?([^\"\r]*)")) ? match[1].str() : "none";
  }
};

TEST_F(ControlsPageTest, ShowsTheChosenDeviceOrWhatTakesItsPlace) {
  Show(kControlsPage);
  EXPECT_EQ(Shown(), std::pair(Device::kKeyboard, 0u));
  // Nothing has been chosen yet, so the panel moves by itself from the keyboard to the pad, then
  // to the drum kit and to the guitar.
  const SDL_JoystickID pad = Plug("Pad", kMicrosoft, kXbox360);
  EXPECT_EQ(Shown(), std::pair(Device::kController, pad));
  const SDL_JoystickID drums = Plug("Kit", 0x1BAD, 2, SDL_JOYSTICK_TYPE_DRUM_KIT);
  EXPECT_EQ(Shown(), std::pair(Device::kController, drums));
  const SDL_JoystickID guitar = Plug("Strummer", 0x1BAD, 1, SDL_JOYSTICK_TYPE_GUITAR);
  EXPECT_EQ(Shown(), std::pair(Device::kController, guitar));
  // A click is a choice: the pad is shown although a guitar is there. Once the pad is gone, the
  // panel falls back to the guitar.
  Click({200, 230});
  EXPECT_EQ(Shown(), std::pair(Device::kController, pad));

  // An assignment ends with its controller: it would swallow everything else that the player does.
  app_->controls.controller_capture = {.remap_slot = 0, .joystick = pad};
  Unplug(pad);
  EXPECT_EQ(Shown(), std::pair(Device::kController, guitar));
  EXPECT_FALSE(app_->controls.Capturing());
}

TEST_F(ControlsPageTest, TheFocusGoesIntoThePanelAndBack) {
  const SDL_JoystickID pad = Plug("Pad", kMicrosoft, kXbox360);
  Show(kControlsPage);
  // This is the row of the device on show, the one to which the focus returns from the panel.
  const ImGuiID controller = app_->controls.columns.left;
  EXPECT_EQ(ui::FocusedItem(), controller);
  Press(SDL_SCANCODE_DOWN);
  EXPECT_EQ(Shown().second, pad) << "the focus alone chooses nothing";
  // Going right chooses the focused row's device and enters its panel. The focus lands on the row
  // below Reset, so a second Enter can't reset by accident.
  Press(SDL_SCANCODE_RIGHT);
  EXPECT_EQ(Shown(), std::pair(Device::kKeyboard, 0u));
  EXPECT_EQ(ui::FocusedItem(), Rows()[kKeyboardPlays].first);
  Press(SDL_SCANCODE_UP);
  EXPECT_EQ(ui::FocusedItem(), Rows()[kReset].first);
  Press(SDL_SCANCODE_LEFT);
  EXPECT_EQ(ui::FocusedItem(), app_->controls.columns.left);
  Press(SDL_SCANCODE_RETURN);
  EXPECT_EQ(ui::FocusedItem(), Rows()[kKeyboardPlays].first);
  // The east button goes back one level at a time: first from the panel to the list, then from the
  // page to Play.
  Press(pad, SDL_GAMEPAD_BUTTON_EAST);
  EXPECT_EQ(ui::FocusedItem(), app_->controls.columns.left);
  EXPECT_EQ(app_->page, kControlsPage);
  Press(pad, SDL_GAMEPAD_BUTTON_EAST);
  EXPECT_EQ(app_->page, kPlayPage);
}

TEST_F(ControlsPageTest, TheFocusStaysWhenItsControllerGoes) {
  const SDL_JoystickID pad = Plug("Pad", kMicrosoft, kXbox360), other = Plug("Other pad", kMicrosoft, kXbox360);
  Show(kControlsPage);
  // The focus is now on the second pad's row, but the panel still shows the first pad, so the two
  // can be removed separately.
  Press(SDL_SCANCODE_DOWN);
  Unplug(other);  // whose row has it, while the first one is shown
  EXPECT_EQ(ui::FocusedItem(), app_->controls.columns.left);
  Press(SDL_SCANCODE_RIGHT);
  Unplug(pad);  // whose panel has it
  EXPECT_EQ(ui::FocusedItem(), app_->controls.columns.left);
  EXPECT_TRUE(ui::IsFocusShown());

  const SDL_JoystickID again = Plug("Pad", kMicrosoft, kXbox360);  // it has only slept
  // The focus had moved only because the pad went, so it returns to the pad's row when the pad
  // does.
  EXPECT_EQ(ui::FocusedItem(), app_->controls.columns.left);
  // This time the player moves the focus to the keyboard, and a pad that goes and comes back must
  // leave it there.
  Press(SDL_SCANCODE_DOWN);
  const ImGuiID keyboard = ui::FocusedItem();
  Unplug(again);
  Plug("Pad", kMicrosoft, kXbox360);
  EXPECT_EQ(ui::FocusedItem(), keyboard) << "where the player has put it";
  Press(SDL_SCANCODE_UP);
  const ImGuiID row = app_->controls.columns.left;
  EXPECT_EQ(ui::FocusedItem(), row);
  Plug("Strummer", 0x1BAD, 1, SDL_JOYSTICK_TYPE_GUITAR);  // the second player's takes the panel, but not the focus
  EXPECT_NE(app_->controls.columns.left, row);
  EXPECT_EQ(ui::FocusedItem(), row);
}

TEST_F(ControlsPageTest, MoreDevicesThanFitAreReachedAndSeen) {
  constexpr int kControllers = 8;
  for (int i = 0; i < kControllers; ++i) Plug("Pad", kMicrosoft, kXbox360);
  Show(kControlsPage);
  // Eight controllers, the keyboard and the microphone make ten rows. From the first, nine presses
  // lead to the last, hence the <= in the loop.
  for (int i = 0; i <= kControllers; ++i) Press(SDL_SCANCODE_DOWN);
  ImGuiWindow* const list = GImGui->NavWindow;
  // Focus alone isn't enough: the row's rectangle, turned from window to screen coordinates, must
  // lie within the page, so the list has to have scrolled.
  EXPECT_TRUE(app_->page_rect.Contains(ImGui::WindowRectRelToAbs(list, list->NavRectRel[ImGuiNavLayer_Main])));
  Press(SDL_SCANCODE_RETURN);
  EXPECT_EQ(Shown().first, Device::kMicrophone);
}

TEST_F(ControlsPageTest, AssignsWhatThePlayerPresses) {
  Show(kControlsPage);
  constexpr SDL_Scancode kShift = SDL_SCANCODE_LSHIFT, kCtrl = SDL_SCANCODE_LCTRL;
  // Each case is a run of presses and releases with the text it must store. An ordinary key ends
  // the assignment at once, together with the modifiers held, and Escape counts as one. Modifiers
  // alone are stored only on release and then name their side: LShift, but Shift+Escape. The
  // Windows key by itself assigns nothing, so Numpad5 is still taken after it.
  const struct {
    std::vector<std::pair<SDL_Scancode, bool>> keys;
    const char* expected;
  } kCases[] = {
      {{{SDL_SCANCODE_A, true}}, "A"},
      {{{kCtrl, true}, {SDL_SCANCODE_A, true}}, "Ctrl+A"},
      {{{kShift, true}, {kCtrl, true}, {kCtrl, false}, {kShift, false}}, "LShift"},
      {{{SDL_SCANCODE_ESCAPE, true}}, "Escape"},
      {{{kShift, true}, {SDL_SCANCODE_ESCAPE, true}}, "Shift+Escape"},
      {{{SDL_SCANCODE_LGUI, true}, {SDL_SCANCODE_LGUI, false}, {SDL_SCANCODE_KP_5, true}}, "Numpad5"},
  };
  for (const auto& [keys, expected] : kCases) {
    app_->BeginKeyCapture(kSlotA, 0);
    for (const auto& [key, down] : keys) Key(key, down);
    EXPECT_EQ(Stored("keybind_a"), expected);
    EXPECT_FALSE(app_->controls.Capturing());
    // Keys still held are let go, or their modifiers would get into the next case.
    for (const auto& [key, down] : keys) Key(key, false);
  }

  Key(kShift, true);  // before it begins: counts for nothing
  // The second argument is the place within the slot's list: 0 held Numpad5 from the last case, so
  // B is added behind it.
  app_->BeginKeyCapture(kSlotA, 1);
  Press(SDL_SCANCODE_B);
  Key(kShift, false);
  EXPECT_EQ(Stored("keybind_a"), "Numpad5,B");

  app_->BeginKeyCapture(kSlotA, 1);
  // This button can't be assigned, and the assignment goes on waiting for another.
  MouseButton(SDL_BUTTON_X1, true);
  EXPECT_TRUE(app_->controls.Capturing());
  MouseButton(SDL_BUTTON_RIGHT, true);
  EXPECT_EQ(Stored("keybind_a"), "Numpad5,RMB");

  app_->BeginKeyCapture(kSlotA, 1);
  for (const uint8_t clicks : {2, 1}) {  // the first belongs to the double click that began it
    // The check comes before each press, so the second round shows that the press with two clicks
    // has assigned nothing.
    EXPECT_EQ(Stored("keybind_a"), "Numpad5,RMB");
    MouseButton(SDL_BUTTON_LEFT, true, clicks);
  }
  EXPECT_EQ(Stored("keybind_a"), "Numpad5,LMB");
  EXPECT_EQ(app_->page, kControlsPage);
}

TEST_F(ControlsPageTest, AnAssignmentEndsWithoutOne) {
  const SDL_JoystickID pad = Plug("Pad", kMicrosoft, kXbox360);
  // Without this choice the plugged pad would take the panel.
  app_->controls.chosen = Device::kKeyboard;
  Show(kControlsPage);
  app_->BeginKeyCapture(kSlotA, 0);
  // On a controller, only the east button ends a key's assignment; the others are ignored.
  Press(pad, SDL_GAMEPAD_BUTTON_SOUTH);
  EXPECT_TRUE(app_->controls.Capturing());
  Press(pad, SDL_GAMEPAD_BUTTON_EAST);
  EXPECT_FALSE(app_->controls.Capturing());
  EXPECT_EQ(app_->page, kControlsPage) << "the same press must not go back";
  Frames(3);
  EXPECT_FALSE(app_->controls.wait_for_release);

  app_->BeginKeyCapture(kSlotA, 0);
  // The app gets a window that lacks the keyboard focus for this one step. That is how it can tell
  // a release made by SDL from the player's own, which would have assigned LAlt.
  app_->window = SDL_CreateWindow("Without the keyboard", 100, 100, SDL_WINDOW_HIDDEN);
  Press(SDL_SCANCODE_LALT);  // SDL lets it go when Alt+Tab leads elsewhere
  SDL_DestroyWindow(std::exchange(app_->window, nullptr));
  EXPECT_TRUE(app_->controls.Capturing());
  EXPECT_FALSE(app_->HandleEvent({.type = SDL_EVENT_WINDOW_FOCUS_LOST}));
  // The click that brings the player back must not become the assigned key, so the default D
  // stays.
  Click({700, 700});  // back into the window
  EXPECT_EQ(app_->options.keybinds[kSlotA], "D");

  app_->BeginKeyCapture(kSlotA, 0);
  // Moving the start back by seven seconds runs out the time limit without waiting for it.
  app_->controls.key_capture.started -= std::chrono::seconds(7);
  Frames(1);
  EXPECT_FALSE(app_->controls.Capturing());
  EXPECT_EQ(app_->options.keybinds[kSlotA], "D");
}

// Dear ImGui has heard the Enter that began the assignment: it must hear its release too. And what was assigned must
// not act on the page while the player still holds it.
TEST_F(ControlsPageTest, EnterWorksAgainAfterAnAssignment) {
  Show(kControlsPage);
  Focus(Rows()[kGreenFret].first);
  Press(SDL_SCANCODE_RETURN);
  ASSERT_EQ(app_->controls.key_capture.slot, kSlotA);
  // This Return is the key being assigned. The next one, marked as a repeat by the third argument,
  // must not begin another assignment on the row that still has the focus.
  Key(SDL_SCANCODE_RETURN, true);
  Key(SDL_SCANCODE_RETURN, true, true);
  EXPECT_FALSE(app_->controls.Capturing());
  Key(SDL_SCANCODE_RETURN, false);
  EXPECT_EQ(app_->options.keybinds[kSlotA], "Return");
  // This works only if Dear ImGui has seen Return go up; otherwise it would take the key as still
  // held.
  Press(SDL_SCANCODE_RETURN);
  EXPECT_TRUE(app_->controls.Capturing());
  Press(SDL_SCANCODE_C);
  Press(SDL_SCANCODE_DELETE);
  EXPECT_EQ(app_->options.keybinds[kSlotA], "");
}

TEST_F(ControlsPageTest, AKeyWhosePressWasForAnotherRepeatsNothing) {
  Show(kPlayPage);
  Key(SDL_SCANCODE_RETURN, true, true);  // Alt+Enter, and Alt is released first
  EXPECT_EQ(app_->request, kNoRequest);
  Key(SDL_SCANCODE_RETURN, false);
}

TEST_F(ControlsPageTest, TheFootersClearIsForTheFocusedRow) {
  Show(kControlsPage);
  Focus(Rows()[kGreenFret].first);
  // The click on the footer must leave the row focused, since Clear acts on the focused one.
  Click({1050, 734});
  EXPECT_EQ(app_->options.keybinds[kSlotA], "");
}

TEST_F(ControlsPageTest, EachInstrumentHasItsKeys) {
  Show(kControlsPage);
  const auto controls = [&] {
    // Rows with a single widget have the same id twice, so two different ids mark the rows of
    // keys.
    return std::ranges::count_if(Rows(), [](const ui::RowIds& row) { return row.first != row.second; });
  };
  EXPECT_EQ(controls(), kKeybindCount);
  const KeyLists guitar = app_->options.keybinds;
  app_->options.mnk_tap = true;
  Focus(Rows()[kInstrument].first);
  Press(SDL_SCANCODE_RETURN);
  Press(SDL_SCANCODE_DOWN);
  Press(SDL_SCANCODE_RETURN);
  EXPECT_EQ(controls(), kKeybindCount);
  // The plain keybind entries hold the keys of the instrument in force, here the drums, and the
  // guitar's move to entries with the launcher_guitar_ prefix. The tap target is emptied for the
  // drums, yet the player's choice of it has to survive the restart below.
  EXPECT_EQ(Stored("gamepad_device_subtypes"), "keyboard=8");
  EXPECT_EQ(Stored("keybind_b"), app_->options.drum_keybinds[kSlotB]);
  EXPECT_EQ(Stored("launcher_guitar_keybind_b"), guitar[kSlotB]);
  EXPECT_EQ(Stored("mnk_tap_target"), "");

  Start();  // again
  EXPECT_TRUE(app_->options.mnk_tap);
  Show(kControlsPage);
  // With drums set, the instrument is at row 2 instead of kInstrument.
  Focus(Rows()[2].first);
  Press(SDL_SCANCODE_RETURN);
  Press(SDL_SCANCODE_DOWN);
  Press(SDL_SCANCODE_RETURN);
  EXPECT_EQ(Stored("gamepad_device_subtypes"), "keyboard=1");
  EXPECT_EQ(controls(), kKeybindCount);

  // With no entry for the keyboard it is a guitar again: its keys return to the plain entries and
  // the prefixed copy disappears.
  app_->options.gamepad_device_subtypes = "";
  app_->SaveOptions();
  EXPECT_EQ(app_->KeyboardBindings(), guitar);
  EXPECT_EQ(Stored("keybind_b"), guitar[kSlotB]);
  EXPECT_EQ(Stored("launcher_guitar_keybind_b"), "none");
}

TEST_F(ControlsPageTest, AChoiceListPicksNothingUnlessAsked) {
  Show(kControlsPage);
  // A row of 0 means that no list is open.
  const auto& list = app_->controls.choice_list;
  const auto open = [&] {
    Focus(Rows()[kPlayStyle].first);
    Press(SDL_SCANCODE_RETURN);
    return list.row != 0;
  };
  ASSERT_TRUE(open());
  Press(SDL_SCANCODE_DOWN);
  Press(SDL_SCANCODE_ESCAPE);
  EXPECT_EQ(list.row, 0u);
  EXPECT_EQ(ui::FocusedItem(), Rows()[kPlayStyle].first);
  ASSERT_TRUE(open());
  // A click beside the list only closes it: the layout stays, and the page below doesn't react.
  Click({600, 600});
  EXPECT_EQ(list.row, 0u);
  EXPECT_TRUE(app_->options.keyboard_zn3_layout);
  EXPECT_EQ(app_->page, kControlsPage);
  ASSERT_TRUE(open());
  Press(SDL_SCANCODE_DOWN);
  Press(SDL_SCANCODE_RETURN);
  EXPECT_FALSE(app_->options.keyboard_zn3_layout);
  EXPECT_EQ(Stored("keyboard_guitar_layout"), "guitar");
}

TEST_F(ControlsPageTest, TheMouseCameraTurnsInTenths) {
  Show(kControlsPage);
  app_->options.mnk_mouse = true;
  // The sensitivity has a row only while the mouse camera is on, and it is the last one. It must
  // be drawn before back() can find it.
  Frames(2);
  Focus(Rows().back().first);
  Press(SDL_SCANCODE_RIGHT);
  EXPECT_EQ(Stored("mnk_sensitivity"), "1.10");
  // 5.0 is the upper limit: a step up stays at 5.00, a step down gives 4.90.
  app_->options.mnk_sensitivity = 5.0f;
  Press(SDL_SCANCODE_RIGHT);
  EXPECT_EQ(Stored("mnk_sensitivity"), "5.00");
  Press(SDL_SCANCODE_LEFT);
  EXPECT_EQ(Stored("mnk_sensitivity"), "4.90");
  const size_t rows = Rows().size();
  app_->options.mnk_mouse = false;
  Frames(1);
  EXPECT_EQ(Rows().size(), rows - 1) << "without the camera the value can't be reached";
}

TEST_F(ControlsPageTest, ResetTouchesOnlyWhatIsInForce) {
  Show(kControlsPage);
  // Both instruments get the same foreign key, but the guitar is in force, so only its slot
  // returns to D.
  app_->options.keybinds[kSlotA] = app_->options.drum_keybinds[kSlotA] = "X";
  app_->options.mnk_mode = true;
  Focus(Rows()[kReset].first);
  Press(SDL_SCANCODE_RETURN);
  EXPECT_EQ(Stored("keybind_a"), "D");
  EXPECT_EQ(Stored("launcher_drums_keybind_a"), "X");
  EXPECT_EQ(Stored("mnk_mode"), "true");
}

TEST_F(ControlsPageTest, ResetTakesTheMicrophoneAndNothingElse) {
  ChangeAll(app_->options);
  // The copy is taken after the changes and only the microphone's three fields are cleared in it,
  // so a reset of any other stored option shows up as a difference.
  StoredOptions expected = app_->options;
  expected.usb_microphone = {};
  expected.usb_microphone_channel = expected.usb_microphone_gain = {};
  app_->controls.chosen = Device::kMicrophone;
  Show(kControlsPage);
  Focus(Rows()[kReset].first);
  Press(SDL_SCANCODE_RETURN);
  EXPECT_EQ(static_cast<const StoredOptions&>(app_->options), expected);
  // Joined, an empty device and a gain of 0 give "0"; a missing entry would add "none".
  EXPECT_EQ(Stored("usb_microphone_1") + Stored("usb_microphone_1_gain"), "0");
}

// What is set for controllers of its type goes too: it gets entries against that.
TEST_F(ControlsPageTest, ResetLeavesAControllerItsInstrument) {
  constexpr uint16_t kPlayStation4 = 0x05C4;
  const SDL_JoystickID pad = Plug("Pad", kSony, kPlayStation4);
  const std::string key = app_->DeviceKey(pad);
  Options& options = app_->options;
  // The type's setting swaps a and b. Deleting the pad's own entries would leave that swap in
  // force, so the reset must write both buttons for this pad.
  options.gamepad_remap = "ps4:a=east,b=south";
  options.gamepad_device_subtypes = key + "=8";
  options.gamepad_song_binds = key + ":green=lb";
  // Entries of several devices share one value, separated by commas. Only this pad's may go, and
  // the one for "other" must stay.
  options.gamepad_whammy_calibration = key + "=rx:0:1,other=rx:0:1";
  Show(kControlsPage);
  Focus(Rows()[kReset].first);
  Press(SDL_SCANCODE_RETURN);
  EXPECT_EQ(Stored("gamepad_device_remap"), key + ":a=south|paddle4,b=east|paddle2");
  EXPECT_EQ(Stored("gamepad_device_subtypes"), key + "=8");
  EXPECT_EQ(Stored("gamepad_song_binds"), "");
  EXPECT_EQ(Stored("gamepad_whammy_calibration"), "other=rx:0:1");
}

TEST_F(ControlsPageTest, TipsAreThoseOfTheDevice) {
  const auto tips = [&] {
    Press(SDL_SCANCODE_R);
    // The sheet is copied because Escape closes it before it is examined. The result is its text
    // followed by its number of lines, so "Your own keys5" means five lines; a sheet that didn't
    // open gives "".
    const App::InfoSheet sheet = app_->info_sheet;
    Press(SDL_SCANCODE_ESCAPE);
    return sheet.open ? sheet.text + std::to_string(sheet.lines.size()) : "";
  };
  Show(kControlsPage);
  EXPECT_EQ(tips(), "Your own keys5");
  Options& options = app_->options;
  options.keyboard_zn3_layout = false;
  EXPECT_EQ(tips(), "Your own keys6");
  options.gamepad_device_subtypes = "keyboard=8";
  EXPECT_EQ(tips(), "Your own keys4");
  app_->controls.chosen = Device::kMicrophone;
  Frames(2);
  EXPECT_EQ(tips(), "Sing with your PC's microphone3");

  // This names the kind but no particular controller, so the kit and the guitar plugged in later
  // take the panel in turn.
  app_->controls.chosen = Device::kController;
  const SDL_JoystickID pad = Plug("Pad", kMicrosoft, kXbox360);
  EXPECT_EQ(tips(), "Play with a controller4");
  options.gamepad_zn3_layout = false;
  EXPECT_EQ(tips(), "Play with a controller7");
  options.gamepad_device_subtypes = app_->DeviceKey(pad) + "=8";
  EXPECT_EQ(tips(), "Drums and cymbals3");
  options.gamepad_device_subtypes = app_->DeviceKey(pad) + "=1";
  EXPECT_EQ(tips(), "The singer's controller1");
  Plug("Kit", 0x1BAD, 2, SDL_JOYSTICK_TYPE_DRUM_KIT);
  EXPECT_EQ(tips(), "Drums and cymbals2");
  Plug("Strummer", 0x1BAD, 1, SDL_JOYSTICK_TYPE_GUITAR);
  EXPECT_EQ(tips(), "Assign each fret4");
  // During an assignment R is a key to assign, so no sheet may open.
  app_->BeginKeyCapture(kSlotA, 0);
  EXPECT_EQ(tips(), "");
}

TEST(KeyLabels, AreWhatThePlayerReads) {
  const Strings& strings = StringsFor(kEnglish);
  // An icon of 0 means none. Where there is one, it stands for the last key, so the text ends with
  // "Shift + ". A name with an unknown modifier such as Hyper is shown unchanged.
  const struct {
    const char *key, *text;
    int32_t icon;
  } kCases[] = {
      {"Semicolon", ";", 0},
      {"Shift+Up", "Shift + ", ui::kIconArrowUp},
      {"Control+Alt+F7", "Ctrl + Alt + F7", 0},
      {"NumpadEnter", "Num Enter", 0},
      {"Numpad0", "Num 0", 0},
      {"NumpadStar", "Num *", 0},
      {"RAlt", "Right Alt", 0},
      {"Ctrl", "Ctrl", 0},
      {"LMB", "Left click", 0},
      {"Escape", "Esc", 0},
      {"Hyper+X", "Hyper+X", 0},
      {"", "", 0},
  };
  for (const auto& [key, text, icon] : kCases) {
    const ButtonCaption label = KeyLabel(key, strings);
    EXPECT_EQ(label.text, text) << key;
    EXPECT_EQ(label.icon, icon) << key;
  }
  // Splitting trims blanks but keeps an empty entry, so the later ones keep their places. Joining
  // drops it, and an empty list still splits into one empty entry.
  EXPECT_EQ(SplitKeyList(" A ,, B"), (std::vector<std::string>{"A", "", "B"}));
  EXPECT_EQ(JoinKeyList({"A", "", "B"}), "A,B");
  EXPECT_EQ(SplitKeyList("").size(), 1u);
}

}  // namespace
