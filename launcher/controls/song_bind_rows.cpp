// What a controller that plays guitar in a controller's way does in a song: a row for each action, with two controls.
#include <SDL3/SDL.h>

#include "launcher/controls/controls.h"
#include "launcher/controls/gamepad_bindings.h"
#include "launcher/controls/panel_rows.h"
#include "launcher/texts/texts.h"
#include "launcher/ui/kit.h"

namespace launcher {
namespace {

using ui::Scaled;

struct Row {
  controllers::SongAction action;
  text::Id label;
  uint32_t dot = 0;  // 0xRRGGBB
};
// The open note has no row: it plays with the strum of the others.
constexpr Row kRows[] = {
    {controllers::kGreen, text::kFretGreen, 0x3FAE5F},
    {controllers::kRed, text::kFretRed, 0xD9443A},
    {controllers::kYellow, text::kFretYellow, 0xE8C547},
    {controllers::kBlue, text::kFretBlue, 0x3E82D6},
    {controllers::kOrange, text::kFretOrange, 0xEB8A35},
    {controllers::kStar, text::kVantaflare},
    {controllers::kWhammy, text::kWhammyBar},
};

// Sticks and the d-pad are matched by name first and get words of their own; what is left goes by
// its mask to one primary button, whose caption depends on the gamepad type.
ButtonCaption CaptionOf(const std::string& control, int32_t gamepad_type, const Strings& strings) {
  if (control == "lstick") return {strings[text::kLeftStick]};
  if (control == "rstick") return {strings[text::kRightStick]};
  if (control == "dpad") return {strings[text::kButtonDpad]};
  return CaptionForButton(PrimaryButton(ControlMask(control)), gamepad_type);
}

// The star row takes its label from the game's own texts in the app's language, so `row.label` is
// not read for it.
const char* LabelOf(const App& app, const Row& row) {
  return row.action == controllers::kStar ? game::TextsFor(app.language)[game::slot::kOrvaline]
                                          : app.strings[row.label];
}

// The rows of one controller.
class SongBindPanel {
 public:
  // The initialisers run in the order in which the members are declared, so `key_` has to stay
  // before `binds_`, which is read with it. The panel lives for one call of SongBindRows and so
  // starts from the options as they are then.
  SongBindPanel(App& app, uint32_t joystick, int32_t gamepad_type)
      : app_(app),
        joystick_(joystick),
        gamepad_type_(gamepad_type),
        key_(app.DeviceKey(joystick)),
        binds_(ReadSongBinds(app.options.gamepad_song_binds, key_)) {}

  void DrawRow(const Row& look, const ImRect& row) {
    // Before scaling, the left box ends 152 from the row's edge: the right box's margin of 16, its
    // width of 128 and a gap of 8.
    const ImRect boxes[] = {ControlRect(row, Scaled(128.0f), Scaled(152.0f)),
                            ControlRect(row, Scaled(128.0f), Scaled(16.0f))};
    // The label is drawn before the chips but has to know whether one of them is focused, so their
    // ids are worked out ahead.
    const ui::RowIds ids = {IdOf(look.action, 0), IdOf(look.action, 1)};
    DrawRowLabel(row, {.label = LabelOf(app_, look),
                       .right_limit = boxes[0].Min.x - Scaled(16.0f),
                       .dot = look.dot ? ui::FromRgb(look.dot) : 0,
                       .active = app_.controls.controller_capture.song_action == look.action,
                       .focused = IsNavFocused(ids.first) || IsNavFocused(ids.second)});
    for (int32_t i = 0; i < 2; ++i) DrawBinding(look.action, i, boxes[i]);
    AddBindingRow(app_, ids);
  }

 private:
  // Two numbers for each action, so that no two chips share one: action 3 has 1006 and 1007.
  static int32_t Scope(int32_t action, int32_t binding) { return 1000 + 2 * action + binding; }

  // Has to push the same scope and use the same name as DrawBinding. With another id the focus
  // test and the binding row would refer to a widget that is not drawn.
  static ImGuiID IdOf(int32_t action, int32_t binding) {
    ImGui::PushID(Scope(action, binding));
    const ImGuiID id = ImGui::GetID("##song");
    ImGui::PopID();
    return id;
  }

  // Being assigned comes first, so a control that already has a binding still shows the prompt
  // while a new one is awaited.
  Chip ChipOf(const std::string& control, bool assigning) const {
    if (assigning) return {.caption = {app_.strings[text::kPressButton]}, .pulsing = true};
    if (control.empty()) return {.caption = {app_.strings[text::kUnassigned]}, .empty = true};
    return {.caption = CaptionOf(control, gamepad_type_, app_.strings)};
  }

  void DrawBinding(int32_t action, int32_t binding, const ImRect& box) {
    const ControllerCapture& capture = app_.controls.controller_capture;
    const Chip chip = ChipOf(binds_[action][binding], capture.song_action == action && capture.song_binding == binding);
    ImGui::PushID(Scope(action, binding));
    const uint32_t flags = DrawChip("##song", box, chip);
    ImGui::PopID();
    // `chip.pulsing` was set before the press, so it tells ToggleCapture whether this very binding
    // was being assigned already. A press also ends the method, so one frame does not both assign
    // and clear.
    if (flags & ui::kItemPressed)
      return ToggleCapture(app_, {.song_action = action, .song_binding = binding, .joystick = joystick_}, chip.pulsing);
    if (!ClearsAssignment(app_, chip, flags)) return;
    // The order matters: WriteSongBinds makes the new list from `binds_`, and the options must
    // hold that list before they are saved.
    binds_[action][binding].clear();
    app_.options.gamepad_song_binds = WriteSongBinds(app_.options.gamepad_song_binds, key_, binds_);
    app_.SaveOptions();
  }

  App& app_;
  const uint32_t joystick_;
  const int32_t gamepad_type_;
  // A reference, so the string behind it has to outlive the panel.
  const std::string& key_;
  SongBinds binds_;
};

}  // namespace

// After the last row the rectangle has moved one row further, so the distance of its top from the
// start is the height of all rows: 7 times 44 is 308 before scaling.
float App::SongBindRows(ImVec2 position, float width, uint32_t joystick, int32_t gamepad_type) {
  SongBindPanel panel(*this, joystick, gamepad_type);
  ImRect row(position, position + ImVec2(width, Scaled(kPanelRowHeight)));
  for (const Row& look : kRows) {
    panel.DrawRow(look, row);
    row.Translate({0.0f, row.GetHeight()});
  }
  return row.Min.y - position.y;
}

}  // namespace launcher
