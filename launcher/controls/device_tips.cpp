/*
 * Builds the tips for the device on show and hands them to ShowInfo. One function for each kind of
 * device collects the lines that fit its present settings and returns them in a Tips with the ids
 * of the headings, which ShowDeviceTips turns into texts. The conditions follow those that decide
 * which rows a device's panel has, so a change there usually needs one here.
 */
#include "launcher/controls/devices.h"
#include "launcher/controls/gamepad_bindings.h"
#include "launcher/texts/texts.h"

namespace launcher {
namespace {

struct Tips {
  text::Id device;
  text::Id title;
  text::Id text;
  std::vector<std::string> lines;
};

// Collects lines from two sources, told apart by the type of the id: the launcher's own strings
// and the game's texts. Each Add returns the object, so calls can be chained.
class TipLines {
 public:
  explicit TipLines(const App& app) : app_(app), game_(game::TextsFor(app.language)) {}

  TipLines& Add(text::Id id) { return lines.emplace_back(app_.strings[id]), *this; }
  TipLines& Add(game::slot::Id slot) { return lines.emplace_back(game_[slot]), *this; }

  std::vector<std::string> lines;

 private:
  const App& app_;
  const game::Texts& game_;
};

Tips MicrophoneTips(const App& app) {
  TipLines tips(app);
  tips.Add(text::kMicrophoneLevelTip).Add(text::kMicrophoneChannelTip).Add(text::kMicrophoneWindowsTip);
  return {text::kMicrophonePanel, text::kMicrophonePanelTitle, text::kMicrophonePanelText, tips.lines};
}

Tips KeyboardTips(const App& app) {
  const Options& options = app.options;
  TipLines tips(app);
  tips.Add(text::kInstrumentTip);
  // The layout tip is for a keyboard that sings, and the play style tip below is for one that
  // plays the guitar. The tip on strumming is left out in the zn3 layout, as it is for
  // controllers.
  if (options.KeyboardIsGamepad()) tips.Add(text::kKeyLayoutTip);
  tips.Add(text::kKeyboardPlayDescription);
  if (!options.KeyboardIsDrumKit() && !options.KeyboardIsGamepad()) {
    tips.Add(game::slot::kPlayStyleKeyboardTip);
    if (!options.keyboard_zn3_layout) tips.Add(game::slot::kStrumOnFretDescription);
  }
  tips.Add(text::kEscapeTip).Add(text::kClearKeyTip);
  return {text::kDeviceKeyboard, text::kDeviceKeyboardTitle, text::kDeviceKeyboardText, tips.lines};
}

// Here an instrument is what the joystick itself reports, while drums also counts a controller
// that the player has set to drums. Such a controller still gets the tip on choosing the
// instrument, but no tips on play style, whammy or tilt.
Tips ControllerTips(App& app, const ControllerRow& controller) {
  const std::string& key = app.DeviceKey(controller.id);
  const bool drums = controller.IsDrumKit() || app.IsDeviceDrumKit(key);
  const bool instrument = controller.IsGuitar() || controller.IsDrumKit();
  TipLines tips(app);
  if (!instrument) tips.Add(text::kInstrumentTip);
  // A controller that sings has only the row for its part, so its tips end here.
  if (!instrument && !drums && app.IsDeviceGamepad(key))
    return {text::kDeviceController, text::kSingerControllerTitle, text::kSingerControllerText, tips.lines};

  // True for a real guitar and for a controller played like one. A controller in the zn3 layout
  // gets false and with it no tips on strumming, whammy or tilt.
  const bool guitar =
      !drums && (controller.IsGuitar() ||
                 !DevicePlaysZn3Layout(app.options.gamepad_device_guitar_layout, key, app.options.gamepad_zn3_layout));
  if (!instrument && !drums) {
    tips.Add(game::slot::kPlayStyleControllerTip);
    if (guitar) tips.Add(text::kStrumSwitchTip);
  }
  if (guitar) tips.Add(text::kWhammyTip).Add(text::kTiltTip);
  tips.Add(text::kMappingOfThisController).Add(text::kSticksTip);

  // The headings follow the device more than the part: a controller played like a guitar keeps the
  // controller's headings, but one set to drums gets the drum kit's.
  if (controller.IsGuitar())
    return {text::kDeviceGuitar, text::kDeviceGuitarTitle, text::kDeviceGuitarText, tips.lines};
  if (drums) return {text::kDeviceDrumKit, text::kDeviceDrumKitTitle, text::kDeviceDrumKitText, tips.lines};
  return {text::kDeviceController, text::kDeviceControllerTitle, text::kDeviceControllerText, tips.lines};
}

}  // namespace

void ShowDeviceTips(App& app, const ShownDevice& shown) {
  // The last case takes whatever is neither controller nor microphone. FindShownDevice doesn't
  // hand out the GameInput row, so that is the keyboard.
  Tips tips = shown.device == Device::kController   ? ControllerTips(app, shown.controller)
              : shown.device == Device::kMicrophone ? MicrophoneTips(app)
                                                    : KeyboardTips(app);
  app.ShowInfo(app.strings[tips.device], app.strings[tips.title], app.strings[tips.text], std::move(tips.lines));
}

}  // namespace launcher
