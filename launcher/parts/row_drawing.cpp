/*
 * Draws a row as background, value and label, in this order, since the value's left edge limits
 * the room for the label. Openness blends the folded look into the open one, and in between both
 * forms of a changeable value are drawn, each faded. The row itself isn't altered here: a click on
 * an arrow comes back from DrawRow as a step for the caller to apply. Headings and notes stand
 * outside the row, and each returns the height at which the next thing can begin.
 */
#include "launcher/parts/row_drawing.h"

#include <algorithm>

#include "launcher/ui/kit.h"

namespace launcher {
namespace {

namespace colours = ui::colours;
using ui::Scaled;

constexpr ui::TextStyle kHeadingStyle = {ui::kDisplayMedium, 18.0f};
constexpr ui::TextStyle kFoldedLabel = {ui::kMedium, 18.0f};
constexpr ui::TextStyle kOpenLabel = {ui::kSemiBold, 19.0f};
constexpr ui::TextStyle kDescriptionStyle = {ui::kRegular, 15.0f};
constexpr ui::TextStyle kBrightValue = {ui::kSemiBold, 20.0f};
constexpr ui::TextStyle kDimValue = {ui::kSemiBold, 18.0f};
constexpr uint32_t kWhite = 0xFFFFFFFF;
constexpr float kRounding = 14.0f;
constexpr float kEdge = 20.0f;  // between the row's edge and its content
constexpr float kIconSize = 18.0f;
constexpr float kIconStroke = 1.8f;
constexpr float kBadgeGap = 10.0f;
constexpr size_t kMostDots = 12;

struct Badge {
  std::string text;
  bool highlighted = false;

  explicit Badge(const SettingRow& row) {
    // The text stays empty for a disabled row, which makes Room 0 and Draw do nothing.
    if (row.disabled) return;
    text = row.CurrentChoice().badge;
    highlighted = row.CurrentChoice().badge_highlighted;
    // Raises an ASCII letter only: 'a' is 97, and adding -32 gives 65. The bytes of other UTF-8
    // characters lie outside the range and stay whole.
    if (!text.empty() && text[0] >= 'a' && text[0] <= 'z') text[0] += 'A' - 'a';
  }
  // Without a text the gap goes too, so callers can subtract this without asking whether there is
  // a badge.
  float Room(float gap = kBadgeGap) const { return text.empty() ? 0.0f : ui::BadgeWidth(text) + Scaled(gap); }
  void Draw(ImVec2 left_middle) const {
    if (!text.empty()) ui::DrawBadge(left_middle, text, highlighted);
  }
};

// What is drawn fades as a whole, whatever its own colours.
template <typename Drawing>
auto DrawFaded(float opacity, Drawing draw) {
  // Whatever `draw` adds to the window's list lies behind `first`, so its vertices can be faded
  // once they exist. At full opacity the loop ends at once.
  ImVector<ImDrawVert>& vertices = ImGui::GetWindowDrawList()->VtxBuffer;
  const int first = vertices.Size;
  const auto result = draw();
  for (int i = first; opacity < 1.0f && i < vertices.Size; ++i)
    vertices[i].col = ui::WithAlpha(vertices[i].col, opacity);
  return result;
}

float ValueRoom(const RowLook& look, float share) {
  // At scale 1, a row of 640 has 600 between its edges, and a share of 0.5 gives 300. Below a
  // width of 340 that share would give less than 150, so the minimum takes over.
  return std::max(share * (look.rect.GetWidth() - Scaled(2.0f * kEdge)), Scaled(150.0f));
}

// The functions that draw a value return its left edge.

float DrawSwitchValue(const SettingRow& row, const RowLook& look) {
  const float middle = look.rect.GetCenter().y;
  // The first choice is the one that means on. A disabled row is judged by its fixed text instead,
  // whatever its index.
  const bool on = row.disabled ? row.fixed_value == row.choices.front().text : row.index == 0;
  const bool hovered = look.hovered && SwitchClickArea(look.rect).Contains(ImGui::GetIO().MousePos);
  float left = look.rect.Max.x - Scaled(kEdge + ui::kSwitchSize.x);
  ui::DrawSwitch({left, middle - Scaled(ui::kSwitchSize.y * 0.5f)}, on, !row.disabled, false, hovered);
  if (row.disabled) {
    // The padlock moves the left edge too, so that the label ends before it.
    left -= Scaled(28.0f);
    ui::DrawIcon(ui::kIconPadlock, {left, middle - Scaled(9.0f)}, kIconSize, colours::kDimText, kIconStroke);
  }
  const Badge badge(row);
  left -= badge.Room(12.0f);
  badge.Draw({left, middle});
  return left;
}

float DrawFoldedValue(const SettingRow& row, const RowLook& look, bool bright) {
  const Badge badge(row);
  const ui::TextStyle& style = bright ? kBrightValue : kDimValue;
  const float middle = look.rect.GetCenter().y, height = ui::LineHeight(style);
  // The badge's room comes out of the value's share, so a row with a badge shortens its text
  // sooner.
  const std::string value = ui::Ellipsize(style, row.DisplayText(), ValueRoom(look, 0.5f) - badge.Room());
  const float right = look.rect.Max.x - Scaled(kEdge) - badge.Room();
  const float left = right - ui::MeasureText(style, value).x;
  ui::DrawText(style, {left, middle - height * 0.5f}, row.disabled ? colours::kDimText : colours::kText, value);
  badge.Draw({right + Scaled(kBadgeGap), middle});

  // On a disabled row the padlock takes the place of the row's own icon.
  const int32_t icon = row.disabled ? int32_t{ui::kIconPadlock} : row.icon;
  if (icon == ui::kIconNone) return left;
  // The later lines win: a disabled row is dim even under the mouse, and a check has the accent
  // colour in either case.
  uint32_t colour = bright || look.hovered ? colours::kSecondaryText : colours::kMutedText;
  if (row.disabled) colour = colours::kDimText;
  if (icon == ui::kIconCheck) colour = colours::kAccent;
  const float icon_left = left - Scaled(row.disabled ? 26.0f : 28.0f);
  ui::DrawIcon(icon, {icon_left, middle - Scaled(9.0f)}, kIconSize, colour, kIconStroke);
  return icon_left;
}

void DrawDots(ImVec2 centre, int32_t current, size_t count) {
  constexpr float kRadius = 3.0f, kDistance = 11.0f;
  ImDrawList* const draw_list = ImGui::GetWindowDrawList();
  // Centres the dots: four of them span 3 * 11 = 33 at scale 1, so the first lies 16.5 left of the
  // centre.
  float x = centre.x - Scaled(kDistance) * static_cast<float>(count - 1) * 0.5f;
  for (int32_t i = 0; i < static_cast<int32_t>(count); ++i, x += Scaled(kDistance)) {
    const uint32_t colour = i == current ? colours::kText : ui::WithAlpha(colours::kDimText, 0.6f);
    draw_list->AddCircleFilled({x, centre.y}, Scaled(kRadius), colour, 12);
  }
}

float DrawOpenValue(const SettingRow& row, const RowLook& look, int32_t& step) {
  const Badge badge(row);
  const bool has_dots = row.choices.size() <= kMostDots;
  const float middle = look.rect.GetCenter().y, height = ui::LineHeight(kBrightValue);
  const std::string value = ui::Ellipsize(kBrightValue, row.DisplayText(), ValueRoom(look, 0.45f) - badge.Room());
  const float width = ui::MeasureText(kBrightValue, value).x + badge.Room();
  const float right = look.rect.Max.x - Scaled(52.0f);
  // Values narrower than 150 share one field, so the left arrow stays in place while the player
  // steps through them.
  const float left = right - std::max(width, Scaled(150.0f));
  const float arrow_top = middle - Scaled(14.0f), arrow_left = left - Scaled(32.0f);
  if (ui::IconButton("##next", {right + Scaled(4.0f), arrow_top}, false, look.editing)) step = 1;
  if (ui::IconButton("##prev", {arrow_left, arrow_top}, true, look.editing)) step = -1;

  // Text and badge are centred as one: in a field from 100 to 250, a width of 90 begins at 130.
  // With dots below, the text moves up by half of the 11 that they add.
  const ImVec2 text((left + right - width) * 0.5f, middle - (height + Scaled(has_dots ? 11.0f : 0.0f)) * 0.5f);
  ui::DrawText(kBrightValue, text, colours::kText, value);
  // The width less the badge's room is where the text ends; the badge follows after its gap.
  badge.Draw({text.x + width - badge.Room() + Scaled(kBadgeGap), text.y + height * 0.5f});
  if (has_dots) DrawDots({(left + right) * 0.5f, text.y + height + Scaled(8.0f)}, row.index, row.choices.size());
  return arrow_left;
}

float DrawValue(const SettingRow& row, const RowLook& look, int32_t& step) {
  if (row.is_switch) return DrawSwitchValue(row, look);
  // A value that can't change has no arrows, so it keeps its folded form even while the row opens
  // around it.
  if (look.openness == 0.0f || !row.CanChange()) return DrawFoldedValue(row, look, look.IsBright());
  float left = look.rect.Max.x;
  // At an openness of 0.25 the folded value is drawn at 0.75 and the open one at 0.25. The smaller
  // left edge keeps the label clear of both.
  if (look.openness < 1.0f) left = DrawFaded(1.0f - look.openness, [&] { return DrawFoldedValue(row, look, false); });
  return std::min(left, DrawFaded(look.openness, [&] { return DrawOpenValue(row, look, step); }));
}

void DrawLabel(const SettingRow& row, const RowLook& look, float value_left) {
  constexpr float kDescriptionGap = 3.0f;
  const float middle = look.rect.GetCenter().y, open_height = ui::LineHeight(kOpenLabel) + Scaled(kDescriptionGap);
  const float folded_top = middle - ui::LineHeight(kFoldedLabel) * 0.5f;
  const float open_top = middle - (open_height + ui::LineHeight(kDescriptionStyle)) * 0.5f;
  // The label glides from the middle of the folded row to the place that leaves room for the
  // description: halfway there at an openness of 0.5.
  const ImVec2 position(look.rect.Min.x + Scaled(kEdge), folded_top + (open_top - folded_top) * look.openness);
  // However far the value reaches, the label keeps a width of 60 at scale 1.
  const float room = std::max(value_left - Scaled(24.0f) - position.x, Scaled(60.0f));

  const ui::TextStyle& style = look.IsBright() ? kOpenLabel : kFoldedLabel;
  uint32_t colour = look.IsBright() ? colours::kText : colours::kSecondaryText;
  if (row.disabled) colour = look.IsBright() ? colours::kMutedText : colours::kDimText;
  ui::DrawText(style, position, colour, ui::Ellipsize(style, row.label, room));
  if (look.openness == 0.0f) return;

  // While the row is still growing, the description may reach past its bottom; the clip cuts it
  // off there.
  ImGui::PushClipRect(look.rect.Min, look.rect.Max, true);
  ui::DrawText(kDescriptionStyle, {position.x, position.y + open_height},
               ui::WithAlpha(colours::kMutedText, look.openness),
               ui::Ellipsize(kDescriptionStyle, row.CurrentDescription(), room));
  ImGui::PopClipRect();
}

void DrawRowBackground(const RowLook& look) {
  if (look.selected && look.focused)
    ui::HighlightRect(look.rect, kRounding);
  else if (look.openness > 0.0f)
    ui::FillRect(look.rect, ui::WithAlpha(kWhite, 0.06f * look.openness), kRounding);
  // An open row has neither the hover tint nor the line at its bottom; below, both fade as it
  // opens.
  if (look.openness == 1.0f) return;
  if (look.hovered && !look.selected)
    ui::FillRect(look.rect, ui::WithAlpha(kWhite, 0.03f * (1.0f - look.openness)), 8.0f);
  ui::FillRect(
      {look.rect.Min.x + Scaled(kEdge), look.rect.Max.y - ui::Snap(ui::Scale()), look.rect.Max.x, look.rect.Max.y},
      ui::WithAlpha(colours::kHairline, 1.0f - look.openness));
}

}  // namespace

ImRect SwitchClickArea(const ImRect& row) {
  // The hover look of the switch and the click test in the row list both use this area, so a
  // change here keeps them in step.
  return {row.Max.x - Scaled(80.0f), row.Min.y, row.Max.x - Scaled(12.0f), row.Max.y};
}

int32_t DrawRow(const SettingRow& row, const RowLook& look) {
  int32_t step = 0;
  DrawRowBackground(look);
  const float value_left = DrawValue(row, look, step);
  DrawLabel(row, look, value_left);
  return step;
}

float DrawRowHeading(const std::string& heading, float left, float right, float top, bool first) {
  // A heading further down gets 11 more above it, to set it off from the row before. At scale 1 a
  // first heading that begins at 0 has its line at 42 and returns 45.
  const float text_top = top + Scaled(first ? 12.0f : 23.0f);
  ui::DrawText(kHeadingStyle, {left + Scaled(kEdge), text_top}, colours::kMutedText, heading);
  const float rule = ui::Snap(text_top + Scaled(30.0f)), rule_end = rule + ui::Snap(ui::Scale());
  ui::FillRect({left + Scaled(kEdge), rule, right - Scaled(kEdge), rule_end}, ui::WithAlpha(kWhite, 0.14f));
  return rule_end + Scaled(2.0f);
}

float DrawRowNote(const std::string& note, float left, float right, float top) {
  // At scale 1 the box is 52 high and starts 6 down; with the 5 below it, a note takes 63.
  const ImRect box(left, top + Scaled(6.0f), right, top + Scaled(58.0f));
  ui::StrokeDashedPath(box, ui::WithAlpha(kWhite, 0.16f), 12.0f, 4.0f, 3.0f);
  ui::DrawIcon(ui::kIconInfo, {left + Scaled(kEdge), box.GetCenter().y - Scaled(9.0f)}, kIconSize, colours::kMutedText,
               1.75f);
  const float text_left = left + Scaled(48.0f);
  ui::DrawText(kDescriptionStyle, {text_left, box.Min.y}, colours::kSecondaryText,
               ui::Ellipsize(kDescriptionStyle, note, right - Scaled(kEdge) - text_left), box.GetHeight());
  return box.Max.y + Scaled(5.0f);
}

}  // namespace launcher
