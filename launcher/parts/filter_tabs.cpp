/*
 * Lays the tabs out and handles their clicks in one pass. `chosen` runs through it: a click
 * replaces it during the pass, the action moves it on afterwards, and the caller passes the
 * returned index in again.
 */
#include "launcher/parts/filter_tabs.h"

#include "launcher/ui/kit.h"

namespace launcher {
namespace {

namespace colours = ui::colours;
using ui::Scaled;

constexpr float kCountGap = 6.0f;
constexpr float kUnderline = 3.0f;

}  // namespace

int32_t FilterTabs(std::span<const FilterTab> tabs, int32_t chosen, ImVec2 right_middle, const FilterTabsLook& look,
                   float* left) {
  const ui::TextStyle label_style = {ui::kSemiBold, look.text_size}, count_style = {ui::kRegular, look.text_size};
  const auto count = static_cast<int32_t>(tabs.size());
  const float half_height = Scaled(look.height * 0.5f);
  float end = right_middle.x;
  // Only the right end is known, so each tab's measured width gives its start, and the start less
  // the gap is the next tab's end.
  for (int32_t index = count - 1; index >= 0; --index) {
    const FilterTab& tab = tabs[index];
    float start = end - ui::MeasureText(label_style, tab.label).x;
    if (!tab.count.empty()) start -= Scaled(kCountGap) + ui::MeasureText(count_style, tab.count).x;
    const ImRect rect(start, right_middle.y - half_height, end, right_middle.y + half_height);
    ImGui::PushID(index);
    ImGui::PushItemFlag(ImGuiItemFlags_NoNav, true);
    const uint32_t flags = ui::ItemBehavior("##filter", rect);
    ImGui::PopItemFlag();
    ImGui::PopID();
    if (flags & ui::kItemPressed) chosen = index;

    uint32_t colour = flags & ui::kItemHovered ? colours::kSecondaryText : colours::kMutedText;
    if (index == chosen) colour = colours::kText;
    const float label_end = ui::DrawTextOnLine(label_style, start, right_middle.y, colour, tab.label);
    if (!tab.count.empty())
      ui::DrawTextOnLine(count_style, label_end + Scaled(kCountGap), right_middle.y, colours::kDimText, tab.count);
    if (index == chosen) {
      ui::FillRect({rect.Min.x, rect.Max.y - Scaled(kUnderline), rect.Max.x, rect.Max.y}, colours::kAccent, kUnderline,
                   ImDrawFlags_RoundCornersTop);
    }
    if (left) *left = start;
    end = start - Scaled(look.gap);
  }
  // Goes round: from the last of three tabs, (2 + 1) % 3 gives 0. It needs at least one tab, since
  // the count divides.
  if (ui::PageActionPressed(ui::kActionX)) chosen = (chosen + 1) % count;
  return chosen;
}

std::string LabelWithoutCount(std::string text) {
  // Erases the four characters of the mark; the loop then removes the space that stood before it.
  if (const size_t count = text.find("(%d)"); count != std::string::npos) text.erase(count, 4);
  while (text.ends_with(' ')) text.pop_back();
  return text;
}

}  // namespace launcher
