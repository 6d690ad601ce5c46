// How every widget meets the mouse, the keyboard and the gamepad: one call that registers it and says what happens to
// it, requests that give the focus to a widget by its id, and the mode in which left and right change a row's value.
#pragma once

#include <cstdint>

#include "imgui.h"
#include "imgui_internal.h"

namespace launcher::ui {

enum ItemFlags : uint32_t {
  kItemHovered = 1u << 0,
  kItemHeld = 1u << 8,
  kItemPressed = 1u << 16,  // clicked or activated in this frame
  kItemFocused = 1u << 24,  // has the navigation focus, and it shows
};

// Something that isn't interactive only takes its place in the layout.
uint32_t ItemBehavior(ImGuiID id, const ImRect& rect, bool interactive = true);
uint32_t ItemBehavior(const char* id, const ImRect& rect, bool interactive = true);

// The widget takes the focus when it is drawn next, scrolled into view. A request that finds none within a few frames
// is dropped; a new one replaces an old one.
void RequestFocus(ImGuiID id, bool show_cursor);
bool HasFocusRequest();
ImGuiID FocusRequestId();

void BeginFocusFrame();    // before the page is drawn
ImGuiID FirstFocusable();  // after it: the first widget that can take the focus, or 0

// Row editing: navigation moves change the row's value instead of moving the focus. It ends when the focus goes.
void SetEditing(ImGuiID id);  // 0 ends it
bool IsEditing(ImGuiID id);
bool IsEditingAny();
int32_t EditStep(ImGuiID id);  // -1, 0 or 1; takes this frame's move

}  // namespace launcher::ui
