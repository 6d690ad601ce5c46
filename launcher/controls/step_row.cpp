/*
 * Draws a row with a label and a value, and turns what the player does on it into a RowStep;
 * changing the value is left to the caller. StepRow first lets the row itself take input and reads
 * a step from that, then draws the value, whose arrows may replace the step, and last the label in
 * the room that is left. Which row is being edited is kept by `ui` under the row's id, so it lasts
 * from one frame to the next.
 */
#include "launcher/controls/step_row.h"

#include <algorithm>
#include <string>

#include "launcher/controls/panel_rows.h"
#include "launcher/ui/kit.h"

namespace launcher {
namespace {

namespace colours = ui::colours;
using ui::Scaled;

constexpr uint32_t kWhite = 0xFFFFFFFF;
constexpr float kEdge = 20.0f;

// While the row is edited, EditStep's number becomes the RowStep as it stands: -1 is kBack, 1 is
// kForward, and 0 goes on to the tests below.
RowStep StepOf(ImGuiID row, uint32_t flags) {
  if (const int32_t step = ui::EditStep(row)) return RowStep{step};
  if (flags & ui::kItemPressed) {
    // Tells a click from a press by key or gamepad: the click steps forward at once, the other one
    // switches editing on or off.
    if (!ui::IsLeftMouseUp()) return RowStep::kForward;
    // Accepting a second time ends the editing; 0 stands for no row.
    ui::SetEditing(ui::IsEditing(row) ? 0 : row);
  }
  return ClearRequested(flags) ? RowStep::kReset : RowStep::kNone;
}

// Between two arrows for the mouse. Returns its left edge.
float DrawFocusedValue(const ImRect& row, std::string_view value, bool editing, RowStep& step) {
  constexpr ui::TextStyle kStyle = {ui::kSemiBold, 20.0f};
  const std::string text = ui::Ellipsize(kStyle, value, (row.GetWidth() - Scaled(2.0f * kEdge)) * 0.5f);
  const float width = ui::MeasureText(kStyle, text).x, middle = row.GetCenter().y;
  // The value gets at least 150 before scaling and is centred there, so the arrows stay in place
  // while short values of different widths go by.
  const float right = row.Max.x - Scaled(52.0f), left = right - std::max(width, Scaled(150.0f));
  const float arrow_top = middle - Scaled(14.0f), arrow_left = left - Scaled(32.0f);
  // A click on an arrow overwrites the step that came from the row, so the back arrow gives kBack
  // whatever StepOf has returned.
  if (ui::IconButton("##next", {right + Scaled(4.0f), arrow_top}, false, editing)) step = RowStep::kForward;
  if (ui::IconButton("##prev", {arrow_left, arrow_top}, true, editing)) step = RowStep::kBack;
  ui::DrawTextOnLine(kStyle, (left + right - width) * 0.5f, middle, colours::kText, text);
  return arrow_left;
}

float DrawValue(const ImRect& row, std::string_view value, uint32_t colour) {
  constexpr ui::TextStyle kStyle = {ui::kSemiBold, 18.0f};
  const std::string text = ui::Ellipsize(kStyle, value, (row.GetWidth() - Scaled(2.0f * kEdge)) * 0.55f);
  const float left = row.Max.x - Scaled(kEdge) - ui::MeasureText(kStyle, text).x;
  ui::DrawTextOnLine(kStyle, left, row.GetCenter().y, colour, text);
  return left;
}

}  // namespace

RowStep StepRow(App& app, const char* id, const ImRect& row, std::string_view label, std::string_view value,
                bool enabled) {
  ImGui::PushID(id);
  const ImGuiID row_id = ImGui::GetID("##row");
  // Has to come right before the row's item. It lets the arrows, which are drawn later on top of
  // the row, take the mouse from it.
  ImGui::SetNextItemAllowOverlap();
  const uint32_t flags = ui::ItemBehavior(row_id, row, enabled);
  // A disabled row does not count as focused, so it gets no arrows, and its step stays kNone.
  const bool focused = enabled && flags & ui::kItemFocused;
  RowStep step = RowStep::kNone;
  if (enabled) {
    AddValueRow(app, row_id);
    step = StepOf(row_id, flags);
  }

  if (focused) {
    ui::HighlightRect(row, 12.0f);
  } else {
    if (flags & ui::kItemHovered) ui::FillRect(row, ui::WithAlpha(kWhite, 0.03f), 12.0f);
    ui::FillRect({row.Min.x, row.Max.y - ui::Snap(ui::Scale()), row.Max.x, row.Max.y}, colours::kHairline);
  }
  // The value goes first because its left edge limits the label. This is still inside PushID,
  // which keeps the "##next" and "##prev" of different rows apart.
  const float value_left = focused ? DrawFocusedValue(row, value, ui::IsEditing(row_id), step)
                                   : DrawValue(row, value, enabled ? colours::kText : colours::kDimText);
  ImGui::PopID();

  const ui::TextStyle style = {focused ? ui::kSemiBold : ui::kMedium, 18.0f};
  const uint32_t colour = !enabled ? colours::kDimText : focused ? colours::kText : colours::kSecondaryText;
  const float left = row.Min.x + Scaled(kEdge);
  ui::DrawTextOnLine(style, left, row.GetCenter().y, colour,
                     ui::Ellipsize(style, label, value_left - Scaled(16.0f) - left));
  return step;
}

}  // namespace launcher
