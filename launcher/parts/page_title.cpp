/*
 * Sets a page's title at the left margin and returns where it ends and its middle, for others to
 * line up with.
 */
#include "launcher/parts/page_title.h"

#include <algorithm>

#include "launcher/ui/kit.h"

namespace launcher {

ImRect InsideMargins(const ImRect& page) {
  const float margin = ui::Scaled(kPageMargin);
  return {page.Min.x + margin, page.Min.y, page.Max.x - margin, page.Max.y};
}

TitleLine DrawPageTitle(const ImRect& page, std::string_view title, float top, float maximum_width) {
  constexpr float kHeight = 48.4f;
  ui::TextStyle style = {ui::kDisplaySemiBold, 44.0f, 0.015f};
  // Capped at 1, so a short title keeps its size; one that measures 600 for a room of 300 goes
  // from 44 to 22.
  if (maximum_width > 0.0f) style.size *= std::min(ui::Scaled(maximum_width) / ui::MeasureText(style, title).x, 1.0f);
  const float middle = page.Min.y + ui::Scaled(top + kHeight * 0.5f);
  return {ui::DrawTextOnLine(style, InsideMargins(page).Min.x, middle, ui::colours::kText, title), middle};
}

}  // namespace launcher
