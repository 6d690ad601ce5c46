/*
 * Lays out, runs and draws one button whose width follows from its content: padding, an optional
 * glyph with its gap, the label, padding. SheetButton takes its rectangle from SheetButtonWidth,
 * so a caller can place a row of buttons with the same measure. ItemBehavior comes before the
 * drawing because the frame depends on whether the item is hovered.
 */
#include "launcher/ui/sheet_button.h"

#include "launcher/ui/actions.h"
#include "launcher/ui/colours.h"
#include "launcher/ui/focus.h"
#include "launcher/ui/focus_ring.h"
#include "launcher/ui/scale.h"
#include "launcher/ui/shapes.h"

namespace launcher::ui {
namespace {

// Any other character counts as Y, so callers test for 0, which means no glyph, beforehand.
Action ActionOf(char glyph) {
  switch (glyph) {
    case 'A':
      return kActionAccept;
    case 'B':
      return kActionBack;
    case 'X':
      return kActionX;
    default:
      return kActionY;
  }
}

// The glyph's width with its gap in pixels, or 0 without a glyph.
float GlyphPart(const ButtonStyle& style) {
  return style.glyph ? GlyphWidth(ActionOf(style.glyph), style.glyph_size) + Scaled(style.glyph_gap) : 0.0f;
}

// Draws the button without its content and returns the label's colour.
uint32_t DrawFrame(const ImRect& rect, const ButtonStyle& style, bool enabled, bool hovered) {
  if (!enabled) {
    FillRect(rect, colours::kField, style.rounding);
    return colours::kDimText;
  }
  if (style.kind == kButtonPrimary) {
    FillRect(rect, hovered ? Lighten(colours::kAccent) : colours::kAccent, style.rounding);
    return colours::kOnAccent;
  }
  const bool danger = style.kind == kButtonDanger;
  // Outlined kinds have no fill of their own, so hovering lays a faint white over what is behind
  // them.
  if (hovered) FillRect(rect, WithAlpha(0xFFFFFFFF, 0.05f), style.rounding);
  StrokeRect(rect, danger ? WithAlpha(colours::kDanger, 0.45f) : colours::kBorder, style.rounding);
  return danger ? colours::kDanger : colours::kSecondaryText;
}

}  // namespace

float SheetButtonWidth(const ButtonStyle& style, std::string_view label) {
  return 2.0f * Scaled(style.padding) + GlyphPart(style) + MeasureText(style.text, label).x;
}

uint32_t SheetButton(const char* id, ImVec2 position, const ButtonStyle& style, std::string_view label, bool enabled) {
  const ImRect rect(position, {position.x + SheetButtonWidth(style, label), position.y + Scaled(style.height)});
  const uint32_t flags = ItemBehavior(id, rect, enabled, label);
  const uint32_t label_colour = DrawFrame(rect, style, enabled, flags & kItemHovered);

  float x = rect.Min.x + Scaled(style.padding);
  if (style.glyph && enabled) {
    const float glyph_top = rect.GetCenter().y - Scaled(style.glyph_size) * 0.5f;
    DrawGlyph(ActionOf(style.glyph), {x, glyph_top}, style.glyph_size, style.kind == kButtonPrimary);
  }
  // A disabled button hides its glyph but keeps its width, and half the freed room centres the
  // label. With padding 20, glyph part 30 and a label of 100, the width is 170; the label starts
  // at 50, or at 35 when disabled, with 35 left on the right.
  x += enabled ? GlyphPart(style) : GlyphPart(style) * 0.5f;
  DrawText(style.text, {x, rect.Min.y}, label_colour, label, rect.GetHeight());
  if (flags & kItemFocused) MarkFocusRect(rect, style.rounding);
  return flags;
}

}  // namespace launcher::ui
