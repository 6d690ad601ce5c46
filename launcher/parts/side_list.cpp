/*
 * Draws the entries under each other and turns presses and focus moves into a choice of entry.
 * Each entry is tested for input and drawn in one pass, which compares the focus with where it was
 * in the last frame; what concerns the whole list follows after the loop. The column state carries
 * the current entry's id and whether the list had the focus from one frame to the next.
 */
#include "launcher/parts/side_list.h"

#include <algorithm>
#include <vector>

#include "launcher/ui/kit.h"

namespace launcher {
namespace {

namespace colours = ui::colours;
using ui::Scaled;

constexpr ui::TextStyle kStyle = {ui::kDisplayMedium, 26.0f};

void DrawEntry(const char* label, const ImRect& rect, uint32_t flags, bool current) {
  uint32_t colour = flags & ui::kItemHovered ? colours::kSecondaryText : 0xFF9C9393;
  if (current) colour = colours::kText;
  ui::DrawText(kStyle, {rect.Min.x + Scaled(18.0f), rect.Min.y}, colour, label, rect.GetHeight());
  if (current) {
    ImGui::GetWindowDrawList()->AddCircleFilled({rect.Min.x - Scaled(4.0f), rect.GetCenter().y}, Scaled(4.0f),
                                                colours::kAccent, 16);
  }
  if (!(flags & ui::kItemFocused)) return;
  const float right = rect.Min.x + Scaled(26.0f) + ui::MeasureText(kStyle, label).x;
  // The frame leaves 8 units on both sides of the words: they start at 18, the frame at 10, and it
  // ends 26 plus their width from the left.
  ui::MarkFocusRect({rect.Min.x + Scaled(10.0f), rect.Min.y + Scaled(6.0f), right, rect.Max.y - Scaled(6.0f)}, 8.0f);
}

}  // namespace

int32_t DrawSideList(App& app, Columns& columns, std::span<const SideEntry> entries, int32_t current,
                     const ImRect& page) {
  constexpr ImVec2 kEntrySize(200.0f, 46.0f);
  const ImVec2 size(Scaled(kEntrySize.x), Scaled(kEntrySize.y));
  ImVec2 position = page.Min + ImVec2(Scaled(40.0f), Scaled(112.0f));
  int32_t chosen = current;
  bool strays_in = false;  // from outside the list the focus comes to the current entry, not to what lies nearest
  std::vector<ui::RowIds> rows;
  for (const SideEntry& entry : entries) {
    const ImRect rect(position, position + size);
    ImGui::PushID(entry.id);
    // The entries share one item name, so their ids differ only by entry.id, which has to be
    // unique in the list.
    const ImGuiID id = ImGui::GetID("##entry");
    ImGui::PopID();
    const uint32_t flags = ui::ItemBehavior(id, rect);
    const bool pressed = flags & ui::kItemPressed;
    DrawEntry(entry.label, rect, flags, entry.id == current);
    if (entry.id == current) {
      columns.left = id;
      if (pressed && ui::IsLeftMouseUp()) EnterRightColumn(columns);
    } else if (pressed) {
      chosen = entry.id;
    } else if (flags & ui::kItemFocused && !app.focus_request && !ui::HasFocusRequest()) {
      // Where the focus has been sent elsewhere, it only passes by.
      if (columns.left_focused)
        chosen = entry.id;
      else
        strays_in = true;
    }
    rows.push_back({id, id});
    position.y += size.y;
  }
  // Must follow the loop, which needs the old value.
  columns.left_focused = std::ranges::find(rows, ui::FocusedItem(), &ui::RowIds::first) != rows.end();
  // Only now is columns.left sure to be this frame's current entry, which may come after the one
  // that the focus strayed to.
  if (strays_in) ui::RequestFocus(columns.left, true);
  // The right column is about to show another entry's content, so what was kept for it no longer
  // applies.
  if (chosen != current) columns.right = 0;
  NavigateLeftColumn(app, columns, rows);
  return chosen;
}

}  // namespace launcher
