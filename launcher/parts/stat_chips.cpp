/*
 * Lays chips side by side on one bar and reports which was pressed. WidthOf serves both the bar's
 * width and each chip's place, so the last chip ends just before the bar's end margin.
 */
#include "launcher/parts/stat_chips.h"

#include "launcher/ui/kit.h"

namespace launcher {
namespace {

namespace colours = ui::colours;
using ui::Scaled;

// Margin, icon and gap: the text starts 42 units from the chip's left edge.
constexpr float kTextLeft = 16.0f + 18.0f + 8.0f;
constexpr ui::TextStyle kStyle = {ui::kMedium, 15.0f};

// A text 40 wide gives a chip of 42 + 16 + 40 = 98 at scale 1.
float WidthOf(const StatChip& chip) { return Scaled(kTextLeft + 16.0f) + ui::MeasureText(kStyle, chip.text).x; }

// Returns whether it was pressed.
bool DrawChip(const StatChip& chip, const ImRect& rect) {
  // A chip that doesn't lead on is no item at all: with no flags it can't be hovered, focused or
  // pressed.
  const uint32_t flags = chip.leads_on ? ui::ItemBehavior("##chip", rect) : 0;
  const float middle = rect.GetCenter().y;
  ui::DrawIcon(chip.icon, {rect.Min.x + Scaled(16.0f), middle - Scaled(9.0f)}, 18.0f, colours::kDimText, 1.75f);
  ui::DrawTextOnLine(kStyle, rect.Min.x + Scaled(kTextLeft), middle,
                     flags & ui::kItemHovered ? colours::kText : colours::kSecondaryText, chip.text);
  if (flags & ui::kItemFocused) {
    ImRect ring = rect;
    ring.Expand(-Scaled(4.0f));
    ui::MarkFocusRect(ring, 8.0f);
  }
  return flags & ui::kItemPressed;
}

}  // namespace

int32_t DrawStatChips(ImVec2 position, std::span<const StatChip> chips) {
  constexpr float kHeight = 44.0f, kRounding = 12.0f, kEnds = 4.0f;
  // Chips of 98 and 118 make a bar of 8 + 98 + 118 = 224 at scale 1; they start 4 and 102 from its
  // left.
  float width = Scaled(2.0f * kEnds);
  for (const StatChip& chip : chips) width += WidthOf(chip);
  const ImRect bar(position, position + ImVec2(width, Scaled(kHeight)));
  ui::FillRect(bar, 0xED151212, kRounding);  // keeps the texts readable above a picture
  ui::StrokeRect(bar, colours::kHairline, kRounding);

  int32_t pressed = -1;
  float left = bar.Min.x + Scaled(kEnds);
  for (size_t index = 0; index < chips.size(); ++index) {
    const ImRect rect(left, bar.Min.y, left + WidthOf(chips[index]), bar.Max.y);
    // All chips use the same item name, so the index keeps their ids apart.
    ImGui::PushID(static_cast<int>(index));
    if (DrawChip(chips[index], rect)) pressed = static_cast<int32_t>(index);
    ImGui::PopID();
    // A divider stands at the left of every chip but the first, 44 - 2 * 13 = 18 units high.
    if (index != 0) {
      ui::FillRect({left, bar.Min.y + Scaled(13.0f), left + ui::Snap(ui::Scale()), bar.Max.y - Scaled(13.0f)},
                   colours::kHairline);
    }
    left = rect.Max.x;
  }
  return pressed;
}

}  // namespace launcher
