/*
 * Stacks an icon, a gap, a line of text and room for a button inside a dashed frame. The button
 * itself is the caller's to draw, at the height returned.
 */
#include "launcher/parts/drop_zone.h"

#include "launcher/ui/kit.h"

namespace launcher {

float DrawDropZone(const ImRect& zone, std::string_view text, float button_height, const DropZoneLook& look) {
  constexpr float kButtonGap = 16.0f, kEdge = 16.0f;
  const float text_height = ui::LineHeight(look.text);
  const float button_room = button_height > 0.0f ? kButtonGap + button_height : 0.0f;
  const float height = ui::Scaled(look.icon_size + look.gap + button_room) + text_height;
  const float middle = zone.GetCenter().x;
  // At scale 1, with the default look, text 20 high and a button of 40, the stack is 32 + 12 + 56
  // + 20 = 120, so a zone of 200 starts it 40 down.
  float y = zone.Min.y + (look.top ? ui::Scaled(*look.top) : (zone.GetHeight() - height) * 0.5f);

  ui::StrokeDashedPath(zone, ui::colours::kBorder, look.rounding, 6.0f, 4.0f);
  ui::DrawIcon(ui::kIconUpload, {middle - ui::Scaled(look.icon_size * 0.5f), y}, look.icon_size,
               ui::colours::kMutedText, 1.75f);
  y += ui::Scaled(look.icon_size + look.gap);
  const std::string line = ui::Ellipsize(look.text, text, zone.GetWidth() - ui::Scaled(2.0f * kEdge));
  ui::DrawText(look.text, {middle - ui::MeasureText(look.text, line).x * 0.5f, y}, ui::colours::kText, line);
  return y + text_height + ui::Scaled(kButtonGap);
}

}  // namespace launcher
