/*
 * Draws the pages' controls into Dear ImGui's current window and reports clicks on them. The
 * interactive ones follow one path: work out a rectangle in pixels, hand it to ItemBehavior,
 * choose colours by the flags that come back, draw, and mark the focus where the widget shows it.
 * No widget state is kept here between frames; the caller holds a toggle's value and passes it in
 * again. BeginScrollArea and EndScrollArea are a pair, and the styles pushed by the first also
 * apply to the content between them.
 */
#include "launcher/ui/widgets.h"

#include <algorithm>
#include <array>
#include <cmath>

#include "launcher/ui/colours.h"
#include "launcher/ui/double_click.h"
#include "launcher/ui/focus.h"
#include "launcher/ui/focus_ring.h"
#include "launcher/ui/icons.h"
#include "launcher/ui/scale.h"
#include "launcher/ui/shapes.h"

namespace launcher::ui {
namespace {

struct ButtonColours {
  uint32_t fill = 0;  // 0: not drawn
  uint32_t outline = 0;
  uint32_t label = 0;
  uint32_t icon = 0;
};

// Indexed by ButtonKind, so the rows must keep the order of that enum.
constexpr std::array<ButtonColours, 5> kButtonColours = {{
    {colours::kAccent, 0, colours::kOnAccent, colours::kOnAccent},
    {0, colours::kBorder, colours::kSecondaryText, colours::kMutedText},
    {0, 0x8C6B7BF0, colours::kDanger, colours::kDanger},
    {0, 0x804C5BEF, colours::kSecondaryText, 0xFF4C5BEF},
    {colours::kField, 0, colours::kDimText, colours::kDimText},
}};

constexpr TextStyle kBadgeStyle = {kSemiBold, 12.0f, 0.0f};

ButtonColours ColoursOf(const ButtonLook& look, bool interactive, bool hovered) {
  ButtonColours colours = kButtonColours[interactive ? look.kind : kButtonInert];
  if (hovered)
    for (uint32_t* colour : {&colours.fill, &colours.outline, &colours.label, &colours.icon})
      *colour = Lighten(*colour);
  return colours;
}

// Shared by ButtonWidth and DrawButtonContent, so that the measured and the drawn content agree.
// The gap counts only between an icon and a label; an icon without a label is centred without it.
float ButtonContentWidth(const ButtonLook& look, std::string_view label) {
  const float label_width = MeasureText(look.text, label).x;
  if (look.icon == kIconNone) return label_width;
  return label_width + Scaled(look.iconSize) + (label.empty() ? 0.0f : Scaled(look.gap));
}

// Centres icon and label as one block. At scale 1, a label of 80 pixels, an icon of 20 and a gap
// of 8 make 108, which begin at 46 in a button from 0 to 200. An icon in front puts the label at
// 74; an icon behind stands at 134. Either way the block ends at 154.
void DrawButtonContent(const ImRect& rect, const ButtonLook& look, std::string_view label,
                       const ButtonColours& colours) {
  float x = (rect.Min.x + rect.Max.x - ButtonContentWidth(look, label)) * 0.5f;
  const float icon_top = (rect.Min.y + rect.Max.y - Scaled(look.iconSize)) * 0.5f;
  const float icon_advance = Scaled(look.iconSize) + (label.empty() ? 0.0f : Scaled(look.gap));
  const bool icon_first = look.icon != kIconNone && !look.iconAfter;
  if (icon_first) DrawIcon(look.icon, {x, icon_top}, look.iconSize, colours.icon, look.iconStroke, look.iconFilled);
  if (icon_first) x += icon_advance;
  DrawText(look.text, {x, rect.Min.y}, colours.label, label, rect.GetHeight());
  if (look.icon == kIconNone || icon_first) return;
  x += MeasureText(look.text, label).x + icon_advance - Scaled(look.iconSize);
  DrawIcon(look.icon, {x, icon_top}, look.iconSize, colours.icon, look.iconStroke, look.iconFilled);
}

ImRect RectAt(ImVec2 position, float width, float height) {
  return {position, {position.x + width, position.y + height}};
}

}  // namespace

float ButtonWidth(const ButtonLook& look, std::string_view label) {
  return 2.0f * Scaled(look.padding) + ButtonContentWidth(look, label);
}

bool Button(const char* id, ImVec2 position, const ButtonLook& look, std::string_view label, bool enabled,
            float width) {
  const ImRect rect = RectAt(position, width > 0.0f ? width : ButtonWidth(look, label), Scaled(look.height));
  const bool interactive = enabled && look.kind != kButtonInert;
  const uint32_t flags = ItemBehavior(id, rect, interactive, label);

  const ButtonColours colours = ColoursOf(look, interactive, flags & kItemHovered);
  if (colours.fill) FillRect(rect, colours.fill, look.rounding);
  if (colours.outline) StrokeRect(rect, colours.outline, look.rounding);
  DrawButtonContent(rect, look, label, colours);
  if (flags & kItemFocused) MarkFocusRect(rect, look.rounding);
  return flags & kItemPressed;
}

// Partial takes precedence over on: the track stays that of a switch that is off. A disabled
// switch looks the same in every state, with its knob on the left.
void DrawSwitch(ImVec2 position, bool on, bool enabled, bool partial, bool hovered) {
  const bool shown_on = on && !partial;
  uint32_t track = 0xFF1A1717, outline = colours::kHairline, knob = 0xFF413A3A;
  float knob_left = 5.0f;
  if (enabled) {
    track = shown_on ? colours::kAccent : colours::kField;
    outline = shown_on ? colours::kAccent : colours::kBorder;
    if (hovered) track = Lighten(track);
    knob = partial ? colours::kMutedText : on ? colours::kOnAccent : colours::kDimText;
    // The knob is 20 wide in a track of 52: at 5 and at 27 it keeps 5 from the nearer end, and at
    // 16 it is in the middle.
    knob_left = partial ? 16.0f : on ? 27.0f : 5.0f;
  }
  const ImRect rect = RectAt(position, Scaled(kSwitchSize.x), Scaled(kSwitchSize.y));
  FillRect(rect, track, 15.0f);
  StrokeRect(rect, outline, 15.0f);
  const ImVec2 knob_position(position.x + Scaled(knob_left), position.y + Scaled(5.0f));
  FillRect(RectAt(knob_position, Scaled(20.0f), Scaled(20.0f)), knob, 10.0f);
}

bool Toggle(const char* id, ImVec2 position, bool* value, bool enabled, bool partial, bool navigable) {
  const ImRect rect = RectAt(position, Scaled(kSwitchSize.x), Scaled(kSwitchSize.y));
  ImGui::PushItemFlag(ImGuiItemFlags_NoNav, !navigable);
  const uint32_t flags = ItemBehavior(id, rect, enabled);
  ImGui::PopItemFlag();

  const bool clicked = flags & kItemPressed;
  // A click on a partial switch turns it on, whatever the value was, rather than flipping a value
  // that stands for a mixture.
  if (clicked) *value = partial || !*value;
  // The caller worked out `partial` before the click, so it no longer counts in this frame and the
  // switch shows its new value straight away.
  DrawSwitch(position, *value, enabled, partial && !clicked, flags & kItemHovered);
  if (flags & kItemFocused) MarkFocusRect(rect, 15.0f);
  return clicked;
}

bool IconButton(const char* id, ImVec2 position, bool points_left, bool highlighted) {
  const ImRect rect = RectAt(position, Scaled(28.0f), Scaled(28.0f));
  // Left out of keyboard and controller navigation, which is why no focus is marked below.
  ImGui::PushItemFlag(ImGuiItemFlags_NoNav, true);
  const uint32_t flags = ItemBehavior(id, rect);
  ImGui::PopItemFlag();

  const bool hovered = flags & kItemHovered;
  if (hovered) FillRect(rect, colours::kHoverWash, 14.0f);
  const uint32_t colour = highlighted ? colours::kAccent : hovered ? colours::kText : colours::kSecondaryText;
  DrawIcon(points_left ? kIconChevronLeft : kIconChevronRight, {position.x + Scaled(2.0f), position.y + Scaled(2.0f)},
           24.0f, colour, highlighted ? 2.4f : 1.9f);
  return flags & kItemPressed;
}

float BadgeWidth(std::string_view label) { return MeasureText(kBadgeStyle, label).x + Scaled(20.0f); }

// The position is the middle of the left edge: at scale 1, a y of 100 makes the badge reach from
// 88 to 112.
void DrawBadge(ImVec2 left_middle, std::string_view label, bool highlighted) {
  const ImVec2 corner(left_middle.x, left_middle.y - Scaled(12.0f));
  FillRect(RectAt(corner, BadgeWidth(label), Scaled(24.0f)), colours::kField, 12.0f);
  DrawText(kBadgeStyle, {corner.x + Scaled(10.0f), corner.y}, highlighted ? colours::kGold : colours::kMutedText, label,
           Scaled(24.0f));
}

bool Link(const char* id, ImVec2 position, std::string_view label, float text_size) {
  const TextStyle style = {kSemiBold, text_size, 0.0f};
  const float arrow_size = 0.95f * text_size;
  const float arrow_x = position.x + MeasureText(style, label).x + Scaled(4.0f);
  const float height = LineHeight(style);
  // Label, gap and arrow are one target, so a click between them counts too.
  const ImRect rect(position, {arrow_x + Scaled(arrow_size), position.y + height});
  const uint32_t flags = ItemBehavior(id, rect);

  const uint32_t colour = flags & kItemHovered ? colours::kText : colours::kSecondaryText;
  DrawText(style, position, colour, label);
  const float arrow_y = position.y + (height - Scaled(arrow_size)) * 0.5f + Scaled(0.5f);
  DrawIcon(kIconArrowRight, {arrow_x, arrow_y}, arrow_size, colour, 2.2f);
  if (flags & kItemFocused) {
    ImRect ring = rect;
    ring.Expand({Scaled(10.0f), Scaled(8.0f)});
    MarkFocusRing(ring, Scaled(12.0f));
  }
  if (flags & kItemPressed) DropSecondClick();  // a double click opens one window
  return flags & kItemPressed;
}

void DrawProgress(const ImRect& rect, float fraction, uint32_t track_colour, uint32_t fill_colour) {
  // The radius is passed on at scale 1, as with the other widgets, while the rectangle is in
  // pixels: at scale 2, a bar 12 pixels high gets 3.
  const float radius = rect.GetHeight() * 0.5f / Scale();
  FillRect(rect, track_colour, radius);
  fraction = std::clamp(fraction, 0.0f, 1.0f);
  if (fraction <= 0.0f) return;
  const ImRect filled(rect.Min, {Snap(rect.Min.x + rect.GetWidth() * fraction), rect.Max.y});
  // The right end stays straight until the bar is as good as full, and then follows the round end
  // of the track.
  FillRect(filled, fill_colour, radius,
           fraction >= 0.999f ? ImDrawFlags_RoundCornersAll : ImDrawFlags_RoundCornersLeft);
}

void DrawSpinner(ImVec2 centre, float radius, float thickness, float length, int32_t segments) {
  constexpr double kSpeed = 5.0;  // radians a second
  // Reduced to one turn while still a double: the time keeps growing, and as a float it would in
  // the end be too coarse for smooth motion. A turn takes about 1.26 seconds.
  const auto angle = static_cast<float>(std::fmod(kSpeed * ImGui::GetTime(), 2.0 * IM_PI));
  ImDrawList* const draw_list = ImGui::GetWindowDrawList();
  draw_list->PathArcTo(centre, Scaled(radius), angle, angle + length, segments);
  draw_list->PathStroke(colours::kAccent, 0, Scaled(thickness));
}

void BeginScrollArea(const char* id, const ImRect& rect, ImGuiWindowFlags flags) {
  // While a popup blocks this window, the wheel must not scroll the area beneath it.
  const bool under_popup = !ImGui::IsWindowContentHoverable(ImGui::GetCurrentWindow());
  if (under_popup) flags |= ImGuiWindowFlags_NoScrollWithMouse;
  ImGui::SetCursorScreenPos(rect.Min);
  ImGui::PushStyleVar(ImGuiStyleVar_WindowPadding, ImVec2(0.0f, 0.0f));
  ImGui::PushStyleVar(ImGuiStyleVar_ItemSpacing, ImVec2(0.0f, 0.0f));
  ImGui::PushStyleVar(ImGuiStyleVar_ScrollbarSize, Scaled(8.0f));
  ImGui::PushStyleVar(ImGuiStyleVar_ScrollbarRounding, Scaled(4.0f));
  ImGui::PushStyleColor(ImGuiCol_ScrollbarBg, 0x0CFFFFFFu);
  ImGui::PushStyleColor(ImGuiCol_ScrollbarGrab, 0xB38A8080u);
  ImGui::PushStyleColor(ImGuiCol_ScrollbarGrabHovered, colours::kMutedText);
  ImGui::PushStyleColor(ImGuiCol_ScrollbarGrabActive, colours::kSecondaryText);
  ImGui::BeginChild(id, rect.GetSize(), ImGuiChildFlags_NavFlattened, ImGuiWindowFlags_NoBackground | flags);
}

// EndChild is due whatever BeginChild returned. The counts match the four colours and four
// variables pushed there, and must change with them.
void EndScrollArea() {
  ImGui::EndChild();
  ImGui::PopStyleColor(4);
  ImGui::PopStyleVar(4);
}

}  // namespace launcher::ui
