// The panel of the keyboard and the mouse: whether and how they play, which keys press each control, and the camera.
#include <algorithm>
#include <cmath>

#include "launcher/controls/controls.h"
#include "launcher/controls/key_labels.h"
#include "launcher/controls/panel_rows.h"
#include "launcher/texts/fill.h"
#include "launcher/ui/kit.h"

namespace launcher {
namespace {

namespace colours = ui::colours;
using ui::Scaled;

// Counted from the start of the capture; KeyboardPage checks it each time it draws.
constexpr std::chrono::seconds kCaptureTime{6};
constexpr int32_t kAlternatives = 2;  // that a control shows; it keeps any further ones
constexpr float kLowestSensitivity = 0.1f, kHighestSensitivity = 5.0f;
constexpr text::Id kPresetLabels[] = {text::kKeyLayoutRecommended, text::kKeyLayoutMenus, text::kKeyLayoutWasd,
                                      text::kKeyLayoutArrows, text::kKeyLayoutEmulator};
// Layout hands the index of the picked label straight to ApplyKeyboardPreset, so labels and
// presets must agree in number and order.
static_assert(std::size(kPresetLabels) == kKeyboardPresets.size());

// Both ends are included: 0 to 4 is five slots.
struct ControlGroup {
  text::Id title;
  int32_t first;
  int32_t last;
};
// While the keyboard sings, its controls are those of a controller.
constexpr ControlGroup kPadGroups[] = {
    {text::kKeysMovement, 0, 4},
    {text::kKeysCamera, 5, 9},
    {text::kKeysButtons, 10, 17},
    {text::kKeysDpadAndMenus, 18, 23},
};

// Of A, B, X and Y.
constexpr int32_t kFirstFaceButton = 10;
// As 0xRRGGBB for slots 10 to 13, in the order of those slots.
constexpr uint32_t kFaceButtonColours[] = {0x5BC489, 0xF07B6B, 0x6AA6F2, 0xE8C547};

// The label is only a view, so its text must outlive the drawing of the row. A dot of 0 draws
// none.
struct ControlRow {
  int32_t slot;
  std::string_view label;
  uint32_t dot;
};

// The panel from top to bottom.
class KeyboardPanel {
 public:
  KeyboardPanel(App& app, ImVec2 position, float width) : app_(app), position_(position), width_(width) {}

  float Draw();

 private:
  const char* Text(text::Id id) const { return app_.strings[id]; }
  ImVec2 Take(float height);
  ImRect TakeRow();

  void Switch(const char* id, std::string_view label, bool& value);
  void PlayStyle();
  void Layout();
  void Controls();
  void Group(std::string_view title, std::span<const ControlRow> rows);
  void Control(const ControlRow& control);
  void Key(const ControlRow& control, int32_t alternative, const ImRect& box);
  Chip ChipOf(int32_t slot, int32_t alternative, std::string_view key) const;
  void Clear(int32_t slot, int32_t alternative);
  void Sensitivity();
  ControlRow OrdinaryRow(int32_t slot) const;

  App& app_;
  // Where the next row's top left corner goes. Whatever draws a row must move it down by that
  // row's height, or the next one lands on top of it.
  ImVec2 position_;
  float width_;
  // Gathers the changes of a whole pass through the panel, so that Draw saves the options once at
  // most. What writes to the options here has to set it.
  bool changed_ = false;
};

// The height is in pixels, already scaled. The caller gets the corner from before the move.
ImVec2 KeyboardPanel::Take(float height) {
  const ImVec2 taken = position_;
  position_.y += height;
  return taken;
}

// Take has moved position_ down by the time the rectangle is made, so position_.y is the row's
// bottom edge.
ImRect KeyboardPanel::TakeRow() {
  const ImVec2 corner = Take(Scaled(kPanelRowHeight));
  return {corner, {corner.x + width_, position_.y}};
}

void KeyboardPanel::Switch(const char* id, std::string_view label, bool& value) {
  if (ToggleRow(id, TakeRow(), label, value, true)) changed_ = true;
  // GetItemID is the id of the last item submitted, so this has to follow ToggleRow with no other
  // widget in between.
  AddValueRow(app_, ImGui::GetItemID());
}

void KeyboardPanel::PlayStyle() {
  Options& options = app_.options;
  const bool like_controller = options.keyboard_zn3_layout;
  const std::string styles[] = {Text(text::kPlayStyleController), Text(text::kPlayStyleGuitar)};
  const ImVec2 position = Take(Scaled(kPanelRowHeight));
  // The result only tells whether something was picked. With two styles, a pick flips the flag
  // instead of setting it from the index.
  if (app_.ChoiceRow("keyboard_play_style", position, width_, Text(text::kPlayStyle), styles,
                     like_controller ? 0 : 1) >= 0) {
    options.keyboard_zn3_layout = !like_controller;
    changed_ = true;
  }
  // like_controller still holds the value from before a pick, so this row comes or goes one frame
  // later.
  if (!like_controller) Switch("##tap", game::TextsFor(app_.language)[game::slot::kStrumOnFret], options.mnk_tap);
}

void KeyboardPanel::Layout() {
  std::vector<std::string> layouts;
  for (const text::Id label : kPresetLabels) layouts.emplace_back(Text(label));
  const auto presets = static_cast<int32_t>(layouts.size());
  int32_t current = app_.options.MatchingKeyboardPreset();
  // Keys that match no preset get an entry of their own after the presets. With five presets it
  // has index 5, and the check below ignores a pick of it, as there is nothing to apply.
  if (current < 0) {
    current = presets;
    layouts.emplace_back(Text(text::kKeyLayoutOwn));
  }
  const ImVec2 position = Take(Scaled(kPanelRowHeight));
  const int32_t picked = app_.ChoiceRow("pad_layout", position, width_, Text(text::kKeyLayout), layouts, current);
  if (picked < 0 || picked >= presets) return;
  app_.options.ApplyKeyboardPreset(picked);
  changed_ = true;
}

ControlRow KeyboardPanel::OrdinaryRow(int32_t slot) const {
  // Slot 12 gives 2 and so the third colour; slot 9 gives -1 and slot 14 gives 4, both outside the
  // table and without a dot.
  const int32_t face_button = slot - kFirstFaceButton;
  const bool is_face_button = face_button >= 0 && face_button < static_cast<int32_t>(std::size(kFaceButtonColours));
  const uint32_t dot = is_face_button ? ui::FromRgb(kFaceButtonColours[face_button]) : 0;
  // The texts of the controls must follow kKeyMoveForward in the order of the slots.
  return {slot, app_.strings[text::kKeyMoveForward + slot], dot};
}

void KeyboardPanel::Controls() {
  std::vector<ControlRow> rows;
  const std::vector<BindingGroup>& groups = KeyboardGroups(app_);
  if (groups.empty()) {
    for (const ControlGroup& group : kPadGroups) {
      rows.clear();
      for (int32_t slot = group.first; slot <= group.last; ++slot) rows.push_back(OrdinaryRow(slot));
      Group(Text(group.title), rows);
    }
    return;
  }
  // Marks the slots that the instrument's groups name. The rest are collected under a last
  // heading, so that each slot can still be bound whatever the keyboard plays.
  std::array<bool, kKeybindCount> shown{};
  for (const BindingGroup& group : groups) {
    rows.clear();
    for (const BindingSlot& entry : group.slots) {
      shown[entry.binding] = true;
      // The coloured dot stands in for a glyph: an entry whose glyph has text gets no dot.
      rows.push_back({entry.binding, entry.label, *entry.glyph ? 0 : ui::FromRgb(entry.glyph_color)});
    }
    Group(group.title, rows);
  }
  rows.clear();
  for (int32_t slot = 0; slot < kKeybindCount; ++slot) {
    if (!shown[slot]) rows.push_back(OrdinaryRow(slot));
  }
  if (!rows.empty()) Group(Text(text::kOtherControls), rows);
}

void KeyboardPanel::Group(std::string_view title, std::span<const ControlRow> rows) {
  position_.y += DrawPanelHeading(position_, title);
  for (const ControlRow& row : rows) Control(row);
}

void KeyboardPanel::Control(const ControlRow& control) {
  constexpr float kBoxWidth = 128.0f, kGap = 8.0f, kMargin = 16.0f;
  const ImRect row = TakeRow();
  // The first box lies to the left of the second, so its right margin is 16 + 128 + 8 = 152 units,
  // the second's only 16.
  const ImRect boxes[kAlternatives] = {ControlRect(row, Scaled(kBoxWidth), Scaled(kMargin + kBoxWidth + kGap)),
                                       ControlRect(row, Scaled(kBoxWidth), Scaled(kMargin))};
  ImGuiID ids[kAlternatives];
  for (int32_t i = 0; i < kAlternatives; ++i) {
    // Slot 12 gives 24 and 25, so no two boxes share an id. Key pushes the same number and uses
    // the same name; if they differed, the focus looked up here would belong to no box.
    ImGui::PushID(control.slot * kAlternatives + i);
    ids[i] = ImGui::GetID("##slot");
    ImGui::PopID();
  }
  // The label paints the row's background, so it comes before the boxes. That is why the ids are
  // worked out ahead of the widgets themselves.
  DrawRowLabel(row, {.label = control.label,
                     .right_limit = boxes[0].Min.x - Scaled(16.0f),
                     .dot = control.dot,
                     .active = app_.controls.key_capture.slot == control.slot,
                     .focused = IsNavFocused(ids[0]) || IsNavFocused(ids[1])});
  for (int32_t i = 0; i < kAlternatives; ++i) Key(control, i, boxes[i]);
  AddBindingRow(app_, {ids[0], ids[1]});
}

void KeyboardPanel::Key(const ControlRow& control, int32_t alternative, const ImRect& box) {
  // The list may be shorter than the number of boxes; a box beyond its end counts as unassigned.
  const std::vector<std::string> keys = SplitKeyList(app_.KeyboardBindings()[control.slot]);
  const std::string key = alternative < static_cast<int32_t>(keys.size()) ? keys[alternative] : "";
  const Chip chip = ChipOf(control.slot, alternative, key);
  ImGui::PushID(control.slot * kAlternatives + alternative);
  // A press starts a capture for this box. A clear request counts only if the box holds a key,
  // isn't itself waiting for one, and no release is being waited for.
  const uint32_t flags = DrawChip("##slot", box, chip);
  ImGui::PopID();
  if (flags & ui::kItemPressed)
    app_.BeginKeyCapture(control.slot, alternative);
  else if (!key.empty() && !chip.pulsing && !app_.controls.wait_for_release && ClearRequested(flags))
    Clear(control.slot, alternative);
}

// A running capture takes precedence over the stored key, which stays in the options meanwhile.
Chip KeyboardPanel::ChipOf(int32_t slot, int32_t alternative, std::string_view key) const {
  const KeyCapture& capture = app_.controls.key_capture;
  if (capture.slot == slot && capture.alternative == alternative) {
    // Each modifier held so far adds its label and " + ", in the fixed order Shift, Ctrl, Alt.
    // With modifiers at 3 that is Shift's and Ctrl's labels, then an ellipsis for the key to come.
    std::string held;
    for (const KeyModifier modifier : {kShiftKey, kCtrlKey, kAltKey}) {
      if (capture.modifiers & modifier) (held += ModifierLabel(modifier, app_.strings)) += " + ";
    }
    return {.caption = {held.empty() ? Text(text::kPressKey) : held + "\u2026"}, .pulsing = true};
  }
  if (key.empty()) return {.caption = {Text(text::kUnassigned)}, .empty = true};
  return {.caption = KeyLabel(key, app_.strings)};
}

// The alternative must exist in the list. Key sees to that by calling this only for a box with a
// key in it.
void KeyboardPanel::Clear(int32_t slot, int32_t alternative) {
  std::string& list = app_.KeyboardBindings()[slot];
  std::vector<std::string> keys = SplitKeyList(list);
  keys[alternative].clear();
  // Joining drops the emptied entry, so later ones move up: clearing the first of
  // "Semicolon,Shift+Up" leaves "Shift+Up" as the new first. Alternatives beyond the two shown are
  // kept and can move into view.
  list = JoinKeyList(keys);
  changed_ = true;
}

void KeyboardPanel::Sensitivity() {
  float& sensitivity = app_.options.mnk_sensitivity;
  const bool enabled = app_.options.mnk_mouse;
  const ImRect row = TakeRow(), box = ControlRect(row, Scaled(160.0f), Scaled(16.0f));
  // Must be the id that DrawChip forms below, so both use the same name with nothing pushed in
  // between.
  const ImGuiID id = ImGui::GetID("##sensitivity");
  DrawRowLabel(
      row,
      {.label = Text(text::kMouseSensitivity), .right_limit = box.Min.x - Scaled(16.0f), .focused = IsNavFocused(id)});
  const Chip chip = {.caption = {Fill("%.1f\u00D7", sensitivity)}, .enabled = enabled};
  const uint32_t flags = DrawChip("##sensitivity", box, chip);
  const uint32_t arrows = enabled ? colours::kSecondaryText : colours::kDimText;
  const float top = box.GetCenter().y - Scaled(8.0f);
  ui::DrawIcon(ui::kIconChevronLeft, {box.Min.x + Scaled(8.0f), top}, 16.0f, arrows, 2.2f);
  ui::DrawIcon(ui::kIconChevronRight, {box.Max.x - Scaled(24.0f), top}, 16.0f, arrows, 2.2f);
  // While the mouse doesn't move the camera, the row is drawn dimmed but not registered among the
  // panel's rows, and no input reaches the value.
  if (!enabled) return;

  AddValueRow(app_, id);
  int32_t step = 0;
  // A click on the left half steps down and one on the right half steps up. A press that doesn't
  // come from the left mouse button steps up wherever the pointer is.
  if (flags & ui::kItemPressed) step = !ui::IsLeftMouseUp() && ImGui::GetIO().MousePos.x < box.GetCenter().x ? -1 : 1;
  const ui::Move move = ui::RequestedMove();
  if (flags & ui::kItemFocused && (move == ui::Move::kLeft || move == ui::Move::kRight)) {
    step = move == ui::Move::kLeft ? -1 : 1;
    ui::TakeMove();
  }
  if (step == 0) return;
  // Counting in whole tenths keeps rounding errors from adding up and brings odd values back to
  // the grid: 1.26 and one step up is 13.6, rounded to 14, so 1.4. The clamp then holds it within
  // 0.1 to 5.0.
  const float tenths = std::round(sensitivity * 10.0f + static_cast<float>(step));
  sensitivity = std::clamp(tenths / 10.0f, kLowestSensitivity, kHighestSensitivity);
  changed_ = true;
}

float KeyboardPanel::Draw() {
  const float top = position_.y;
  Options& options = app_.options;
  Switch("##mnk", Text(text::kKeyboardPlay), options.mnk_mode);
  // The choice between controller and guitar style is left out when the keyboard is a drum kit or
  // a gamepad; the presets below are for the gamepad alone.
  if (!options.KeyboardIsDrumKit() && !options.KeyboardIsGamepad()) PlayStyle();
  position_.y += app_.PartRow(position_, width_, "keyboard");
  if (options.KeyboardIsGamepad()) Layout();
  Controls();
  position_.y += DrawPanelHeading(position_, Text(text::kKeysMouse));
  Switch("##mouse", Text(text::kMouseCamera), options.mnk_mouse);
  Sensitivity();
  // Comes after the last row, so that changes made by any of them are saved in the same frame.
  if (changed_) app_.SaveOptions();
  return position_.y - top;
}

}  // namespace

float App::KeyboardPage(ImVec2 position, float width) {
  const KeyCapture& capture = controls.key_capture;
  // A slot below 0 means that no capture is running. The check comes before the drawing, so the
  // boxes are drawn from the state after the cancel.
  if (capture.slot >= 0 && std::chrono::steady_clock::now() - capture.started > kCaptureTime) CancelCapture();
  return KeyboardPanel(*this, position, width).Draw();
}

}  // namespace launcher
