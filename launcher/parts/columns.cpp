/*
 * Passes the focus between a list and the column beside it, through the ids in Columns. Going
 * right requests `right` at once or, while that is 0, sets `entering`; the right column's next
 * call honours it if an id is known by then, and drops it otherwise.
 */
#include "launcher/parts/columns.h"

#include <algorithm>
#include <utility>

namespace launcher {

bool NavigateLeftColumn(App& app, Columns& columns, std::span<const ui::RowIds> rows) {
  // A new move cancels an entry that still waits, so the focus isn't pulled over afterwards.
  if (ui::RequestedMove() != ui::Move::kNone) columns.entering = false;
  if (app.NavigateRows(rows)) return false;
  const bool focused = std::ranges::find(rows, ui::FocusedItem(), &ui::RowIds::second) != rows.end();
  if (!focused || ui::RequestedMove() != ui::Move::kRight) return false;
  EnterRightColumn(columns);
  ui::TakeMove();
  return true;
}

void NavigateRightColumn(App& app, Columns& columns, std::span<const ui::RowIds> rows) {
  if (std::exchange(columns.entering, false) && columns.right != 0) ui::RequestFocus(columns.right, true);
  app.NavigateRows(rows);
  const bool at_left_edge = std::ranges::find(rows, ui::FocusedItem(), &ui::RowIds::first) != rows.end();
  if (at_left_edge || ui::IsFocusHere()) app.back_focus = columns.left;
  if (!at_left_edge || ui::RequestedMove() != ui::Move::kLeft) return;
  ui::RequestFocus(columns.left, true);
  ui::TakeMove();
}

void EnterRightColumn(Columns& columns) {
  if (columns.right != 0)
    ui::RequestFocus(columns.right, true);
  else
    columns.entering = true;
}

}  // namespace launcher
