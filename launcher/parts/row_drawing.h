// How one row looks, from folded (a line with its value at the right) to open (taller, with its description and the
// arrows that change the value).
#pragma once

#include "imgui.h"
#include "imgui_internal.h"
#include "launcher/parts/setting_row.h"

namespace launcher {

struct RowLook {
  ImRect rect;
  float openness = 0;  // 0 folded, 1 open
  bool selected = false;
  bool focused = false;  // and the focus shows
  bool hovered = false;
  bool editing = false;

  bool IsBright() const { return openness >= 0.5f; }
};

// Where a click flips the row's switch: at any height, since rows grow and move while the mouse comes to them.
ImRect SwitchClickArea(const ImRect& row);

// Returns the step that a click on one of the value's arrows asks for: -1, 0 or 1.
int32_t DrawRow(const SettingRow& row, const RowLook& look);

// Both take the vertical position where they begin and return where they end.
float DrawRowHeading(const std::string& heading, float left, float right, float top, bool first);
float DrawRowNote(const std::string& note, float left, float right, float top);

}  // namespace launcher
