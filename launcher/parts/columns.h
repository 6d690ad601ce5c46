// A page of two columns, a list at the left and what it leads to beside it, and the focus's way between them: right, or
// accepting the current entry, leads in; left and the back action lead out. Up and down stay within a column.
#pragma once

#include <span>

#include "launcher/app.h"
#include "launcher/ui/focus.h"

namespace launcher {

struct Columns {
  ImGuiID left = 0;           // where the focus comes back to: the list's current entry
  ImGuiID right = 0;          // what takes it beside the list; 0 while nothing there can
  bool entering = false;      // it goes there as soon as something can take it
  bool left_focused = false;  // it was in the list in the last frame
};

// Each once its column's widgets are drawn, with the ids of its rows from top to bottom. Left: true when the player
// goes to the right in this frame. Right: in the window that the rows lie in.
bool NavigateLeftColumn(App& app, Columns& columns, std::span<const ui::RowIds> rows);
void NavigateRightColumn(App& app, Columns& columns, std::span<const ui::RowIds> rows);

void EnterRightColumn(Columns& columns);

}  // namespace launcher
