// The panel of a controller: what it plays and how, and what its buttons do.
#include <SDL3/SDL.h>

#include "launcher/controls/controllers.h"
#include "launcher/controls/controls.h"
#include "launcher/controls/gamepad_bindings.h"
#include "launcher/controls/panel_rows.h"
#include "launcher/texts/binding_labels.h"
#include "launcher/texts/texts.h"
#include "launcher/ui/kit.h"

namespace launcher {
namespace {

using ui::Scaled;

// One row of the panel. The slot also indexes the masks that DrawButtons reads, so it has to be
// tested against -1 before any look-up.
struct ButtonRow {
  int32_t slot = -1;  // a controllers::RemapSlot; -1: the control can't be assigned
  const char* label = "";
  uint32_t dot = 0;
  const char* fixed = "";  // what shows in place of a button that can't be assigned
};

// The console's controller with its own names.
std::vector<ButtonRow> ControllerRows(const Strings& strings) {
  // Colours for slots 0 to 3 in slot order; the rows after them pass 0.
  constexpr uint32_t kColours[] = {ui::colours::kSuccess, ui::colours::kDanger, 0xFFF2A66A, ui::colours::kGold};
  std::vector<ButtonRow> rows;
  // This counts on the text ids from kButtonA onwards running in the same order as the remap
  // slots: slot 2 takes the text two after kButtonA. A slot or a text put in the middle of one
  // list needs its partner in the other.
  for (int32_t slot = 0; slot < controllers::kSlotGuide; ++slot)
    rows.push_back({slot, strings[text::kButtonA + slot], slot < 4 ? kColours[slot] : 0});
  const char* const dpad = strings[text::kButtonDpad];
  // The pad's row keeps slot -1, so it shows its own name in a disabled chip. It stands outside
  // the loop to come just before the guide button, which is why that slot is added by hand.
  rows.push_back({.label = dpad, .fixed = dpad});
  rows.push_back({controllers::kSlotGuide, strings[text::kButtonGuide]});
  return rows;
}

// The labels are numbered like the keyboard's controls.
int32_t SlotOfBinding(int32_t binding) {
  // Binding 10 becomes slot 0 and binding 17 slot 7. The bindings below are scattered, so each is
  // matched by hand, and whatever is left gives -1, a row that only shows text.
  if (binding >= 10 && binding <= 17) return binding - 10;  // A to the right trigger
  switch (binding) {
    case 4:
      return controllers::kSlotLs;
    case 9:
      return controllers::kSlotRs;
    case 22:
      return controllers::kSlotStart;
    case 23:
      return controllers::kSlotBack;
    default:
      return -1;
  }
}

// Flattens the groups into rows in their order. A label that has a glyph gets no dot, otherwise
// the glyph's colour becomes the dot. The fixed text shows only where SlotOfBinding finds no slot;
// it is the second label, or the first when there is no second. The glyph is read without a null
// check, so it must at least point to an empty text.
std::vector<ButtonRow> InstrumentRows(const std::vector<BindingGroup>& groups) {
  std::vector<ButtonRow> rows;
  for (const BindingGroup& group : groups) {
    for (const BindingSlot& slot : group.slots)
      rows.push_back({SlotOfBinding(slot.binding), slot.label, *slot.glyph ? 0 : ui::FromRgb(slot.glyph_color),
                      slot.second_label ? slot.second_label : slot.label});
  }
  return rows;
}

// Draws the rows of one controller, one below the other.
class ControllerPanelRows {
 public:
  // Every drawing method starts at position_ and moves it down by the height it used, so the order
  // of the calls is the order on the screen.
  ControllerPanelRows(App& app, ImVec2 position, float width, uint32_t joystick, int32_t gamepad_type)
      : app_(app),
        position_(position),
        width_(width),
        joystick_(joystick),
        gamepad_type_(gamepad_type),
        type_(GamepadTypeText(gamepad_type)),
        key_(app.DeviceKey(joystick)) {}

  ImVec2 position() const { return position_; }
  void Add(float height) { position_.y += height; }

  // Choice 0 is the controller's style and 1 the guitar's. A pick is written to the options at
  // once, but the caller worked out zn3 before this call, so the rest of the panel changes with
  // the next frame.
  void DrawPlayStyle(bool zn3) {
    const std::string styles[] = {app_.strings[text::kPlayStyleController], app_.strings[text::kPlayStyleGuitar]};
    const int32_t picked =
        app_.ChoiceRow("play_style", position_, width_, app_.strings[text::kPlayStyle], styles, zn3 ? 0 : 1);
    if (picked >= 0) SetPlayStyle(picked == 0);
    Add(Scaled(kPanelRowHeight));
  }

  // Unlike the play style, this option has no entry per device: the switch on one controller's
  // panel is the switch of all of them.
  void DrawStrumSwitch() {
    const char* const label = game::TextsFor(app_.language)[game::slot::kStrumOnFret];
    const ImRect row(position_, position_ + ImVec2(width_, Scaled(kPanelRowHeight)));
    if (ToggleRow("##gamepad_tap", row, label, app_.options.gamepad_tap, true)) app_.SaveOptions();
    AddValueRow(app_, ImGui::GetID("##gamepad_tap"));
    Add(row.GetHeight());
  }

  void DrawHeading(text::Id heading) { Add(DrawPanelHeading(position_, app_.strings[heading])); }

  void DrawButtons(const std::vector<ButtonRow>& rows) {
    // Has to come before any row is drawn: masks_ starts out as zeros, and a zero mask shows as
    // unassigned.
    masks_ = ReadGamepadRemap(app_.options.gamepad_remap, app_.options.gamepad_device_remap, type_, key_);
    for (size_t i = 0; i < rows.size(); ++i) {
      // Every chip is called "##chip", and the row's index is what keeps their ids apart.
      ImGui::PushID(static_cast<int32_t>(i));
      DrawButton(rows[i]);
      ImGui::PopID();
    }
  }

 private:
  // What every controller does by default needs no entry.
  void SetPlayStyle(bool zn3) {
    // With gamepad_zn3_layout on, picking the controller's style stores no name for this device,
    // and picking the guitar's stores "guitar". With it off, the first stores "zn3" and the second
    // no name.
    const char* const own = zn3 == app_.options.gamepad_zn3_layout ? "" : zn3 ? "zn3" : "guitar";
    app_.options.gamepad_device_guitar_layout = SetDeviceString(app_.options.gamepad_device_guitar_layout, key_, own);
    app_.SaveOptions();
  }

  // Without the test of the slot, the rows that can't be assigned would all match while nothing is
  // being assigned, since both sides are then -1.
  bool IsAssigning(const ButtonRow& row) const {
    return row.slot >= 0 && app_.controls.controller_capture.remap_slot == row.slot;
  }

  // The order of the cases matters. The prompt comes first, so that it covers the button assigned
  // so far, and the rows without a slot are dealt with before masks_ is indexed.
  Chip ChipOf(const ButtonRow& row) const {
    if (IsAssigning(row)) return {.caption = {app_.strings[text::kPressButton]}, .pulsing = true};
    if (row.slot < 0) return {.caption = {row.fixed}, .enabled = false};
    if (masks_[row.slot] == 0) return {.caption = {app_.strings[text::kUnassigned]}, .empty = true};
    return {.caption = CaptionForButton(PrimaryButton(masks_[row.slot]), gamepad_type_)};
  }

  void DrawButton(const ButtonRow& look) {
    const ImRect row(position_, position_ + ImVec2(width_, Scaled(kPanelRowHeight)));
    const ImRect box = ControlRect(row, Scaled(156.0f), Scaled(16.0f));
    // The id is needed before the chip is drawn, because the label to its left shows the focus
    // too. It is the chip's own id as long as both are made under the same pushed row index.
    const ImGuiID id = ImGui::GetID("##chip");
    DrawRowLabel(row, {.label = look.label,
                       .right_limit = box.Min.x - Scaled(16.0f),
                       .dot = look.dot,
                       .active = IsAssigning(look),
                       .focused = IsNavFocused(id)});
    const Chip chip = ChipOf(look);
    const uint32_t flags = DrawChip("##chip", box, chip);
    // Rows without a slot are neither registered as binding rows nor act on a press. For the
    // others a press goes before clearing, and chip.pulsing tells ToggleCapture that this very
    // slot was already waiting, so that a second press ends the wait.
    if (look.slot >= 0) {
      AddBindingRow(app_, {id, id});
      if (flags & ui::kItemPressed)
        ToggleCapture(app_, {.remap_slot = look.slot, .joystick = joystick_}, chip.pulsing);
      else if (ClearsAssignment(app_, chip, flags))
        Clear(look.slot);
    }
    Add(row.GetHeight());
  }

  // The whole set of masks is written back with one slot emptied, measured against the base remap
  // of this type of controller. The chip has been drawn by now and shows the change in the next
  // frame.
  void Clear(int32_t slot) {
    masks_[slot] = 0;
    app_.options.gamepad_device_remap = WriteDeviceRemap(app_.options.gamepad_device_remap, key_, masks_,
                                                         ReadBaseRemap(app_.options.gamepad_remap, type_, true));
    app_.SaveOptions();
  }

  App& app_;
  ImVec2 position_;
  const float width_;
  const uint32_t joystick_;
  const int32_t gamepad_type_;
  const std::string type_;
  // Refers to the entry in the app's device_keys. A std::map leaves its entries in place when
  // others are added, so this holds until the entry itself is erased.
  const std::string& key_;
  GamepadRemap masks_{};
};

}  // namespace

// Draws the panel from top to bottom and returns the height it took, the last position less the
// first. What the joystick reports decides first, then what the player has set for the device.
float App::ControllerPanel(ImVec2 position, float width, uint32_t joystick, int32_t gamepad_type,
                           int32_t joystick_type) {
  const std::string& key = DeviceKey(joystick);
  const bool guitar = joystick_type == SDL_JOYSTICK_TYPE_GUITAR, kit = joystick_type == SDL_JOYSTICK_TYPE_DRUM_KIT;
  ControllerPanelRows rows(*this, position, width, joystick, gamepad_type);
  // A real guitar or drum kit gets no row for choosing its part.
  if (!guitar && !kit) {
    rows.Add(PartRow(rows.position(), width, key));
    if (IsDeviceGamepad(key)) return rows.position().y - position.y;  // it sings
  }
  const bool drums = kit || IsDeviceDrumKit(key), instrument = guitar || drums;
  // Real instruments and controllers set to drums never have this layout, whatever the options
  // say.
  const bool zn3 =
      !instrument && DevicePlaysZn3Layout(options.gamepad_device_guitar_layout, key, options.gamepad_zn3_layout);
  if (!instrument) rows.DrawPlayStyle(zn3);
  if (!instrument && !zn3) rows.DrawStrumSwitch();
  // Holds for real guitars and for controllers played like one, the two cases that have a whammy
  // and a tilt to set up.
  if (!drums && !zn3) {
    for (const CalibrationKind kind : {CalibrationKind::kWhammy, CalibrationKind::kTilt})
      rows.Add(CalibrationRow(rows.position(), width, joystick, joystick_type, kind));
  }
  if (zn3) {
    rows.DrawHeading(text::kInSong);
    rows.Add(SongBindRows(rows.position(), width, joystick, gamepad_type));
    rows.DrawHeading(text::kNavigation);
    rows.DrawButtons(ControllerRows(strings));
  } else {
    rows.DrawButtons(InstrumentRows(drums ? DrumBindingGroups(language, false) : GuitarBindingGroups(language)));
  }
  return rows.position().y - position.y;
}

}  // namespace launcher
