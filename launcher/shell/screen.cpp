/*
 * Cuts the main viewport into a header and a footer of scaled height and leaves the rest to the
 * page.
 */
#include "launcher/shell/screen.h"

#include "launcher/ui/scale.h"

namespace launcher {
namespace {

constexpr float kHeaderHeight = 72.0f;
constexpr float kFooterHeight = 52.0f;

// In ImGui's screen coordinates, so it starts at the viewport's position, which need not be zero.
ImRect Screen(ImVec2 display_size) {
  const ImVec2 corner = ImGui::GetMainViewport()->Pos;
  return {corner, corner + display_size};
}

}  // namespace

ImRect HeaderRect(ImVec2 display_size) {
  ImRect rect = Screen(display_size);
  rect.Max.y = rect.Min.y + ui::Snap(ui::Scaled(kHeaderHeight));
  return rect;
}

ImRect FooterRect(ImVec2 display_size) {
  ImRect rect = Screen(display_size);
  rect.Min.y = rect.Max.y - ui::Snap(ui::Scaled(kFooterHeight));
  return rect;
}

// Takes its edges from the snapped neighbours, so no gap or overlap appears.
ImRect PageRect(ImVec2 display_size) {
  return {{Screen(display_size).Min.x, HeaderRect(display_size).Max.y},
          {Screen(display_size).Max.x, FooterRect(display_size).Min.y}};
}

}  // namespace launcher
