/*
 * Draws a card whose height follows from its wrapped text. The text is therefore drawn first, and
 * its height then places the mark and the lower rule.
 */
#include "launcher/parts/status_card.h"

#include "launcher/ui/kit.h"

namespace launcher {

using ui::Scaled;

void DrawRule(ImVec2 position, float width) {
  ui::FillRect({position, {position.x + width, position.y + ui::Snap(ui::Scale())}}, ui::colours::kHairline);
}

float DrawStatusCard(const StatusCard& card, ImVec2 position, float width) {
  constexpr ui::TextStyle kTitle = {ui::kSemiBold, 16.0f}, kText = {ui::kRegular, 14.0f};
  constexpr float kEdge = 14.0f, kLineGap = 2.0f, kMark = 22.0f;
  const float left = position.x + Scaled(kStatusTextLeft), room = width - Scaled(kStatusTextLeft);
  const float title_top = position.y + Scaled(kEdge), text_top = title_top + ui::LineHeight(kTitle) + Scaled(kLineGap);
  // The wrapped text takes its line spacing as a multiple of the font size, hence the division.
  const float line = ui::LineHeight(kText) / Scaled(kText.size);
  const float text_height = ui::DrawWrappedText(kText, {left, text_top}, room, line, card.text_colour, card.text);
  // With a title line of 20 and a text of 34 at scale 1 this is 14 + 20 + 2 + 34 + 14 = 84, and
  // the mark is centred at 42.
  const float height = text_top + text_height + Scaled(kEdge) - position.y;
  const float middle = position.y + height * 0.5f;
  if (card.working)
    ui::DrawSpinner({position.x + Scaled(kMark * 0.5f), middle}, 8.0f, 2.2f);
  else
    ui::DrawIcon(card.icon, {position.x, middle - Scaled(kMark * 0.5f)}, kMark, card.icon_colour, card.icon_stroke);

  ui::DrawText(kTitle, {left, title_top}, ui::colours::kText, ui::Ellipsize(kTitle, card.title, room));
  DrawRule(position, width);
  // It lies just below the returned height, so a card placed directly underneath draws its upper
  // rule over it.
  DrawRule({position.x, position.y + height}, width);
  return height;
}

}  // namespace launcher
