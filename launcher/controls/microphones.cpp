/*
 * Draws the rows that choose the first microphone, its channel and its gain, with a level bar
 * below, and words the microphone's status and the list of who sings. MicrophonesPage starts the
 * audio and updates the meter first, then builds a MicrophoneRows for this one frame and calls its
 * drawing methods from top to bottom. Those share one row rectangle, which moves down after each
 * row. The rows work on references into the app's options, so a change takes hold at once and is
 * saved on the spot; the meter follows it at its next update.
 */
#include "launcher/controls/microphones.h"

#include <SDL3/SDL.h>

#include <algorithm>
#include <cmath>

#include "controllers/sdl_sound_devices.h"
#include "launcher/controls/controllers.h"
#include "launcher/controls/controls.h"
#include "launcher/controls/panel_rows.h"
#include "launcher/controls/step_row.h"
#include "launcher/texts/fill.h"
#include "launcher/texts/texts.h"
#include "launcher/ui/kit.h"

namespace launcher {
namespace {

namespace colours = ui::colours;
using ui::Scaled;

// Stored in the options in place of a device's name.
constexpr const char* kDefaultDevice = "default";
constexpr float kRowHeight = 56.0f;

// What the player can choose from: none, Windows' own choice, and every device that is connected.
std::vector<std::string> DeviceChoices() {
  // The empty name has to stay first: DrawDevice resets to index 0 and also starts from there when
  // the saved device isn't connected.
  std::vector<std::string> choices = {"", kDefaultDevice};
  for (const auto& [id, name] : controllers::ListRecordingDevices()) {
    if (std::ranges::find(choices, name) == choices.end()) choices.push_back(name);  // the game takes the first
  }
  return choices;
}

// The remainder of a negative number is negative in C++, hence the second round: -1 of 5 gives -1,
// then 4. The count must not be 0.
int32_t Wrapped(int32_t index, int32_t count) { return (index % count + count) % count; }

// The first microphone's rows; the second one is the game's own affair.
class MicrophoneRows {
 public:
  MicrophoneRows(App& app, ImVec2 position, float width)
      : app_(app),
        row_(position, position + ImVec2(width, Scaled(kRowHeight))),
        choices_(DeviceChoices()),
        device_(app.options.usb_microphone[0]),
        channel_(app.options.usb_microphone_channel[0]),
        gain_(app.options.usb_microphone_gain[0]) {}

  // The row has already moved past the last one drawn, so its top is their bottom edge.
  float bottom() const { return row_.Min.y; }

  void DrawDevice() {
    const auto current = std::ranges::find(choices_, device_);
    const bool connected = current != choices_.end();
    std::string value = device_.empty()             ? app_.strings[text::kMicrophoneNone]
                        : device_ == kDefaultDevice ? app_.strings[text::kMicrophoneDefault]
                                                    : device_;
    if (!connected) value = Fill(app_.strings[text::kMicrophoneNotConnected], device_.c_str());
    const RowStep step = Draw("mic_device", text::kMicrophoneDevice, value, true);
    // Resetting a choice that is already none changes nothing and saves nothing.
    if (step == RowStep::kNone || (step == RowStep::kReset && device_.empty())) return;
    // The value of a step is its offset in the list. From a device that isn't connected, a step
    // forward leads to the default device and a step back to the last in the list.
    const int32_t index = connected ? static_cast<int32_t>(current - choices_.begin()) : 0;
    const int32_t chosen = step == RowStep::kReset
                               ? 0
                               : Wrapped(index + static_cast<int32_t>(step), static_cast<int32_t>(choices_.size()));
    device_ = choices_[chosen];
    channel_ = 0;  // the channels were another device's
    app_.SaveOptions();
  }

  void DrawChannel() {
    const int32_t count = ChannelCount();
    const std::string value = count == 0   ? "\u2014"
                              : count == 1 ? app_.strings[text::kMicrophoneMono]
                              : channel_ <= 0 || channel_ > count
                                  ? app_.strings[text::kMicrophoneAllChannels]
                                  : Fill(app_.strings[text::kMicrophoneChannelOf], channel_);
    const RowStep step = Draw("mic_channel", text::kMicrophoneChannel, value, count > 1);
    if (step == RowStep::kNone) return;
    // There is one choice more than channels, as 0 stands for all of them. With two channels a
    // step forward from 2 gives 3 % 3 = 0. A saved channel beyond the device's count steps as if
    // it were the last one.
    Set(channel_,
        step == RowStep::kReset ? 0 : Wrapped(std::min(channel_, count) + static_cast<int32_t>(step), count + 1));
  }

  void DrawGain() {
    constexpr int32_t kSteps[] = {-24, -18, -12, -6, 0, 6};  // dB
    // An index into kSteps, not decibels: a gain that isn't in the table steps from -12, so -10
    // goes to -6 or -18.
    constexpr int32_t kUnknown = 2;
    // The sign is written apart from the number, so that a negative gain gets a true minus sign
    // and not a hyphen.
    const char* const sign = gain_ > 0 ? "+" : gain_ < 0 ? "\u2212" : "";
    const RowStep step =
        Draw("mic_gain", text::kMicrophoneGain, Fill("%s%d dB", sign, std::abs(gain_)), !device_.empty());
    if (step == RowStep::kNone) return;
    const auto current = std::ranges::find(kSteps, gain_);
    const auto index = current == std::end(kSteps) ? kUnknown : static_cast<int32_t>(current - kSteps);
    Set(gain_, step == RowStep::kReset ? 0 : kSteps[Wrapped(index + static_cast<int32_t>(step), std::size(kSteps))]);
  }

  void DrawLevel(float level) {
    constexpr ui::TextStyle kStyle = {ui::kMedium, 18.0f};
    ui::FillRect({row_.Min.x, row_.Max.y - ui::Snap(ui::Scale()), row_.Max.x, row_.Max.y}, colours::kHairline);
    const float middle = row_.GetCenter().y, right = row_.Max.x - Scaled(20.0f);
    ui::DrawTextOnLine(kStyle, row_.Min.x + Scaled(20.0f), middle, colours::kSecondaryText,
                       app_.strings[text::kMicrophoneLevel]);
    const float width = std::min(0.45f * row_.GetWidth(), Scaled(320.0f));
    DrawMeter({right - width, middle - Scaled(4.0f), right, middle + Scaled(4.0f)}, level);
    NextRow();
  }

 private:
  // Green up to where singing is loud enough, yellow, and red from where it is too loud.
  static void DrawMeter(const ImRect& bar, float level) {
    constexpr float kQuietest = -60.0f;  // dB below full scale
    // Each zone begins where the one before it ends; only the outer two round the bar's ends.
    struct Zone {
      float from, to;
      uint32_t colour;
      ImDrawFlags corners;
    };
    constexpr Zone kZones[] = {{kQuietest, -18.0f, colours::kSuccess, ImDrawFlags_RoundCornersLeft},
                               {-18.0f, -6.0f, colours::kGold, ImDrawFlags_RoundCornersNone},
                               {-6.0f, 0.0f, colours::kDanger, ImDrawFlags_RoundCornersRight}};
    // Spreads -60 to 0 dB evenly over the bar: -18 dB lies at 42 / 60 = 0.7 of its width, -6 dB at
    // 0.9.
    const auto x_of = [&](float decibels) {
      return bar.Min.x + bar.GetWidth() * std::clamp((decibels - kQuietest) / -kQuietest, 0.0f, 1.0f);
    };
    // Silence has no logarithm, so it ends the bar at its left edge. A level of 0.5 is about -6
    // dB.
    const float end = level > 0.0f ? x_of(20.0f * std::log10(level)) : bar.Min.x;
    for (const Zone& zone : kZones) {
      const ImRect rect(x_of(zone.from), bar.Min.y, x_of(zone.to), bar.Max.y);
      // The whole zone is drawn faintly first, then in full colour as far as the level reaches
      // into it.
      ui::FillRect(rect, ui::WithAlpha(zone.colour, 0.25f), 4.0f, zone.corners);
      if (end > rect.Min.x)
        ui::FillRect({rect.Min.x, rect.Min.y, std::min(end, rect.Max.x), rect.Max.y}, zone.colour, 4.0f, zone.corners);
    }
  }

  // Moves on to the next row even if this one is disabled, so the rows keep their places.
  RowStep Draw(const char* id, text::Id label, const std::string& value, bool enabled) {
    const RowStep step = StepRow(app_, id, row_, app_.strings[label], value, enabled);
    NextRow();
    return step;
  }

  void NextRow() { row_.Translate({0.0f, row_.GetHeight()}); }

  // Saves only on a real change, for instance not when a reset finds the value at 0 already.
  void Set(int32_t& option, int32_t value) {
    if (option == value) return;
    option = value;
    app_.SaveOptions();
  }

  int32_t ChannelCount() const {  // 0: there is no such device
    if (device_.empty() || std::ranges::find(choices_, device_) == choices_.end()) return 0;
    // The default device goes by SDL's own constant, any other by looking up its name.
    return RecordingChannels(device_ == kDefaultDevice ? SDL_AUDIO_DEVICE_DEFAULT_RECORDING
                                                       : controllers::FindRecordingDevice(device_));
  }

  App& app_;
  ImRect row_;
  const std::vector<std::string> choices_;
  // This and the two below refer to the app's options themselves; to assign to them is to change
  // the setting.
  std::string& device_;
  int32_t& channel_;
  int32_t& gain_;
};

}  // namespace

float App::MicrophonesPage(ImVec2 position, float width) {
  constexpr ui::TextStyle kHelpStyle = {ui::kRegular, 14.0f};
  // A height of 0 tells the caller that nothing was drawn.
  if (!StartAudio()) return 0.0f;
  // Comes before the rows, as DrawLevel shows the level worked out here.
  UpdateMicMeter();
  MicrophoneRows rows(*this, position, width);
  rows.DrawDevice();
  rows.DrawChannel();
  rows.DrawGain();
  rows.DrawLevel(controls.microphone.level);
  const float top = rows.bottom() + Scaled(16.0f);
  return top - position.y +
         ui::DrawWrappedText(kHelpStyle, {position.x, top}, width, 1.4f, colours::kDimText,
                             strings[text::kMicrophoneLevelTip]);
}

DeviceStatus App::MicrophoneStatus() const {
  const std::string& device = options.usb_microphone[0];
  // With no device chosen the audio isn't even started.
  if (device.empty() || !StartAudio()) return {strings[text::kMicrophoneOff], colours::kDimText};
  const char* const name = device == kDefaultDevice ? strings[text::kMicrophoneDefault] : device.c_str();
  if (controllers::FindRecordingDevice(device) != 0) return {name, colours::kSuccess};
  return {Fill(strings[text::kMicrophoneNotConnected], name), colours::kDanger};
}

std::string App::SingersText() {
  std::string singers;
  const auto add = [&](const char* name) { (singers += singers.empty() ? "" : ", ") += name; };
  int32_t count = 0;
  // The list belongs to this function, which has to free it after the loop.
  uint32_t* const gamepads = ListGamepads(count);
  for (int32_t i = 0; i < count; ++i) {
    const int32_t type = JoystickTypeOf(gamepads[i]);
    const bool instrument = type == SDL_JOYSTICK_TYPE_GUITAR || type == SDL_JOYSTICK_TYPE_DRUM_KIT;
    // Guitars and drum kits are passed over before their settings are asked for; other devices
    // count if they are set to play as a gamepad.
    if (instrument || !IsDeviceGamepad(DeviceKey(gamepads[i]))) continue;
    const char* const name = SDL_GetGamepadNameForID(gamepads[i]);
    add(name && *name ? name : strings[text::kController]);
  }
  SDL_free(gamepads);
  if (options.mnk_mode && IsDeviceGamepad("keyboard")) add(strings[text::kKeyboardAndMouse]);
  return singers.empty() ? strings[text::kNobodySings] : Fill(strings[text::kSinging], singers.c_str());
}

}  // namespace launcher
