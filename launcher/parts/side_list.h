// The list at the left of a page: words under each other, the current one bright and marked with a dot. Moving the
// focus along the list changes the current entry at once.
#pragma once

#include <span>

#include "launcher/parts/columns.h"

namespace launcher {

struct SideEntry {
  int32_t id;
  const char* label;
};

// Returns the entry that the player has gone to, else the current one. What it leads to is drawn with the next frame.
int32_t DrawSideList(App& app, Columns& columns, std::span<const SideEntry> entries, int32_t current,
                     const ImRect& page);

}  // namespace launcher
