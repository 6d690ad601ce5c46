/*
 * Draws the parts that panel rows are made of: headings, labels, switches and chips, and places a
 * control within its row. DrawRowLabel paints the row's background and so goes before the controls
 * that lie on it. DrawChip and ToggleRow ask ui::ItemBehavior for the input before they draw; the
 * chip returns the flags for its caller to act on, while the toggle changes the value itself.
 * AddValueRow and AddBindingRow enter a row's widgets in the app's list in the order of the calls,
 * and note for the focused row whether it changes a value.
 */
#include "launcher/controls/panel_rows.h"

#include <cmath>
#include <numbers>

#include "launcher/controls/controls.h"
#include "launcher/ui/kit.h"

namespace launcher {
namespace {

namespace colours = ui::colours;
using ui::Scaled;

constexpr uint32_t kWhite = 0xFFFFFFFF;
constexpr float kRowRounding = 12.0f;
constexpr float kChipRounding = 8.0f;

// The defaults suit an ordinary chip; DrawChipBox overrides them for the other states.
struct ChipLook {
  uint32_t text_colour = colours::kText;
  ui::TextStyle style = {ui::kSemiBold, 15.0f};
};

// Its background; returns how its text is drawn.
ChipLook DrawChipBox(const ImRect& rect, const Chip& chip, uint32_t flags) {
  const bool hovered = flags & ui::kItemHovered;
  // The states are tried in this order, so a chip that waits for a key pulses whether or not it is
  // empty.
  if (chip.pulsing) {  // it breathes once a second
    const double turn = ImGui::GetTime() * 2.0 * std::numbers::pi;
    // Swings between 0.45 and 1.0. The text gets the same opacity, so it fades along with its box.
    const auto alpha = static_cast<float>(std::cos(turn) * 0.275 + 0.725);
    ui::FillRect(rect, ui::WithAlpha(colours::kAccent, alpha), kChipRounding);
    return {ui::WithAlpha(colours::kOnAccent, alpha)};
  }
  if (chip.empty) {
    ui::StrokeDashedPath(rect, hovered ? colours::kDimText : colours::kBorder, kChipRounding, 4.0f, 3.0f);
    return {colours::kDimText, {ui::kMedium, 15.0f}};
  }
  ui::FillRect(rect, hovered && chip.enabled ? ui::Lighten(colours::kField) : colours::kField, kChipRounding);
  ui::StrokeRect(rect, flags & ui::kItemFocused ? colours::kDimText : colours::kBorder, kChipRounding);
  return {chip.enabled ? colours::kText : colours::kMutedText};
}

void AddRow(App& app, ui::RowIds widgets, bool changes_value) {
  app.controls.panel_rows.push_back(widgets);
  const bool has_list = app.controls.choice_list.row == widgets.first;  // then the focus is there
  // Rows without the focus leave the flag alone, so it keeps the answer of the row that last had
  // it.
  if (has_list || IsNavFocused(widgets.first) || IsNavFocused(widgets.second))
    app.controls.row_changes_value = changes_value;
}

}  // namespace

float DrawPanelHeading(ImVec2 position, std::string_view title) {
  constexpr ui::TextStyle kStyle = {ui::kSemiBold, 14.0f};
  constexpr float kSpace = 16.0f;
  ui::DrawText(kStyle, position + ImVec2(Scaled(16.0f), Scaled(kSpace)), colours::kMutedText, title);
  // The height taken up, for the caller to add to its position: the space above, the line, and a
  // small gap below.
  return Scaled(kSpace) + ui::LineHeight(kStyle) + Scaled(6.0f);
}

void DrawRowLabel(const ImRect& row, const RowLabel& label) {
  // The focus highlight replaces both the tint of an active row and the line under it.
  if (label.focused) {
    ui::HighlightRect(row, kRowRounding);
  } else {
    if (label.active) ui::FillRect(row, ui::WithAlpha(colours::kAccent, 0.08f), kRowRounding);
    ui::FillRect({row.Min.x, row.Max.y - ui::Snap(ui::Scale()), row.Max.x, row.Max.y}, colours::kHairline);
  }
  const float middle = row.GetCenter().y;
  if (label.dot != 0) {
    ImGui::GetWindowDrawList()->AddCircleFilled({row.Min.x + Scaled(22.0f), middle}, Scaled(6.0f), label.dot, 24);
  }
  const ui::TextStyle style = {label.focused ? ui::kSemiBold : ui::kMedium, 17.0f};
  // The same with or without a dot, so that the labels of all rows line up.
  const float left = row.Min.x + Scaled(44.0f);
  ui::DrawTextOnLine(style, left, middle, label.focused ? colours::kText : colours::kSecondaryText,
                     ui::Ellipsize(style, label.label, label.right_limit - left));
}

uint32_t DrawChip(const char* id, const ImRect& rect, const Chip& chip) {
  constexpr float kIconSize = 16.0f, kPadding = 4.0f;
  const uint32_t flags = ui::ItemBehavior(id, rect, chip.enabled);
  const ChipLook look = DrawChipBox(rect, chip, flags);

  const ButtonCaption& caption = chip.caption;
  const bool has_icon = caption.icon != ui::kIconNone;
  const float gap = has_icon && !caption.text.empty() ? Scaled(6.0f) : 0.0f;
  const float icon_room = has_icon ? Scaled(kIconSize) + gap : 0.0f;
  // The padding and the icon's room come off first, and only the text is shortened. At scale 1 a
  // box of 128 with text and icon leaves 128 - 8 - 22 = 98.
  const std::string text =
      ui::Ellipsize(look.style, caption.text, rect.GetWidth() - Scaled(2.0f * kPadding) - icon_room);
  const float text_width = ui::MeasureText(look.style, text).x;
  const ImVec2 centre = rect.GetCenter();
  // Text, gap and icon are centred as one piece, the icon on the right.
  const float left = centre.x - (text_width + icon_room) * 0.5f;
  ui::DrawTextOnLine(look.style, left, centre.y, look.text_colour, text);
  if (has_icon) {
    // The icon keeps its own colour only on an enabled chip that isn't pulsing; otherwise it dims
    // or fades with the text.
    const uint32_t colour = chip.enabled && !chip.pulsing ? caption.colour : look.text_colour;
    const ImVec2 corner(left + text_width + gap, centre.y - Scaled(kIconSize) * 0.5f);
    ui::DrawIcon(caption.icon, corner, kIconSize, colour, 2.0f);
  }
  return flags;
}

// Width and margin come in already scaled; only the height is scaled here. At scale 1, a row 400
// wide and 48 high from the origin, with width 128 and margin 16, gives x from 256 to 384 and y
// from 8 to 40.
ImRect ControlRect(const ImRect& row, float width, float right_margin) {
  constexpr float kHeight = 32.0f;
  const float right = row.Max.x - right_margin, top = row.GetCenter().y - Scaled(kHeight) * 0.5f;
  return {right - width, top, right, top + Scaled(kHeight)};
}

bool ToggleRow(const char* id, const ImRect& row, std::string_view label, bool& value, bool enabled) {
  const uint32_t flags = ui::ItemBehavior(id, row, enabled);
  const bool pressed = flags & ui::kItemPressed, hovered = flags & ui::kItemHovered, focused = flags & ui::kItemFocused;
  // Flipped before the drawing, so the switch shows its new state in the same frame.
  if (pressed) value = !value;
  const float left = row.Max.x - Scaled(16.0f + ui::kSwitchSize.x);
  DrawRowLabel(row, {.label = label, .right_limit = left - Scaled(16.0f), .focused = focused});
  if (hovered && !focused) ui::FillRect(row, ui::WithAlpha(kWhite, 0.03f), kRowRounding);
  ui::DrawSwitch({left, row.GetCenter().y - Scaled(ui::kSwitchSize.y * 0.5f)}, value, enabled, false, hovered);
  return pressed;
}

// An id of 0 stands for no widget and is turned away first, so it can't pass for the focused one.
bool IsNavFocused(ImGuiID id) { return id != 0 && id == ui::FocusedItem() && ui::IsFocusShown(); }

// The keys and the gamepad's button act on the focused item, the right mouse button on the one
// under the pointer, focused or not.
bool ClearRequested(uint32_t item_flags) {
  const auto pressed = [](ImGuiKey key) { return ImGui::IsKeyPressed(key); };
  if (item_flags & ui::kItemFocused &&
      (pressed(ImGuiKey_Delete) || pressed(ImGuiKey_Backspace) || ui::ActionPressed(ui::kActionX)))
    return true;
  return item_flags & ui::kItemHovered && ImGui::IsMouseClicked(ImGuiMouseButton_Right);
}

// A row with a single widget gives it twice, so either place in the pair leads to it.
void AddValueRow(App& app, ImGuiID widget) { AddRow(app, {widget, widget}, true); }

void AddBindingRow(App& app, ui::RowIds widgets) { AddRow(app, widgets, false); }

}  // namespace launcher
