// The rows that a device's panel on the Controls page is made of. A panel draws each row with these and then names its
// widgets, so that the player can walk through them:
//
//   ImRect row = ...;  // kPanelRowHeight high
//   if (ToggleRow("##strum", row, label, strums, true)) changed = true;
//   AddValueRow(app, ImGui::GetItemID());
//
//   DrawRowLabel(row, {.label = label, .right_limit = box.Min.x - Scaled(16.0f), .focused = IsNavFocused(id)});
//   const uint32_t flags = DrawChip("##button", box, {.caption = CaptionForButton(button, type)});
//   if (flags & ui::kItemPressed) ...;
//   if (ClearRequested(flags)) ...;
//   AddBindingRow(app, {id, id});
#pragma once

#include <cstdint>
#include <string>
#include <string_view>

#include "imgui.h"
#include "imgui_internal.h"
#include "launcher/controls/button_caption.h"
#include "launcher/ui/focus.h"

namespace launcher {

struct App;

inline constexpr float kPanelRowHeight = 44.0f;

// The title of the rows below it. Returns its height, with the space above.
float DrawPanelHeading(ImVec2 position, std::string_view title);

struct RowLabel {
  std::string_view label;
  float right_limit = 0.0f;  // where it ends at the latest, in pixels
  uint32_t dot = 0;          // the colour of the dot before it; 0 for none
  bool active = false;       // being assigned
  bool focused = false;
};
void DrawRowLabel(const ImRect& row, const RowLabel& label);

// What is assigned to a control, as a button that assigns anew.
struct Chip {
  ButtonCaption caption;
  bool pulsing = false;  // being assigned
  bool empty = false;    // nothing is assigned
  bool enabled = true;
};
// Returns ui::ItemFlags.
uint32_t DrawChip(const char* id, const ImRect& rect, const Chip& chip);

// The place of a row's value: 32 high, its right edge the margin inside the row. Width and margin are pixels.
ImRect ControlRect(const ImRect& row, float width, float right_margin);

// A label with a switch. Returns true when the player has flipped it.
bool ToggleRow(const char* id, const ImRect& row, std::string_view label, bool& value, bool enabled);

bool IsNavFocused(ImGuiID id);  // and the focus shows

// The player wants the item's assignment gone: Delete, Backspace or X on the focused one, a right click on any.
bool ClearRequested(uint32_t item_flags);

// The rows in their order from top to bottom, with their left and right widget. The footer says what accepting does on
// the focused one: it changes a value, or it assigns a binding.
void AddValueRow(App& app, ImGuiID widget);
void AddBindingRow(App& app, ui::RowIds widgets);

}  // namespace launcher
