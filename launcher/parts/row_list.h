// A page's list of rows: which row is selected, how rows open and close, and how the player's input changes their
// values. It scrolls, and is the right column of a page.
#pragma once

#include <chrono>
#include <cstdint>
#include <map>
#include <vector>

#include "launcher/parts/columns.h"
#include "launcher/parts/setting_row.h"

namespace launcher {

// What a list remembers between frames, while the rows live for one frame only.
struct RowListState {
  int32_t selected = 0;
  std::vector<ImRect> row_rects;  // of the last frame
  std::map<ImGuiID, float> row_animations;
  int32_t hover_candidate = -1;
  double hover_since = 0;
  int32_t last_frame = -1;
  std::chrono::steady_clock::time_point animation_until{};
};

// Returns whether a row was changed.
bool DrawRowList(App& app, RowListState& state, Columns& columns, std::vector<SettingRow>& rows, const ImRect& area);

}  // namespace launcher
