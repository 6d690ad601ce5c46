// The focus: which widget the keyboard and the gamepad act on. Dear ImGui keeps it; everything that the launcher reads
// or changes of it goes through here. One call registers a widget and says what happens to it; requests give the focus
// to a widget by its id; the rest tells where the focus is and where the player wants it to go.
#pragma once

#include <cstdint>
#include <span>
#include <string_view>
#include <utility>

#include "imgui.h"
#include "imgui_internal.h"

namespace launcher::ui {

enum ItemFlags : uint32_t {
  kItemHovered = 1u << 0,
  kItemHeld = 1u << 8,
  kItemPressed = 1u << 16,  // clicked or activated in this frame
  kItemFocused = 1u << 24,  // has the focus, and it shows
};

// Something that isn't interactive only takes its place in the layout. What a button says tells what a click on it
// means.
uint32_t ItemBehavior(ImGuiID id, const ImRect& rect, bool interactive = true, std::string_view label = {});
uint32_t ItemBehavior(const char* id, const ImRect& rect, bool interactive = true, std::string_view label = {});

// For Dear ImGui's own widgets, right after them: ItemBehavior does it for ours.
void NoteFocusable(ImGuiID id, const ImRect& rect);

// The widget takes the focus when it is drawn next, scrolled into view. A request that finds none within a few frames
// is dropped; a new one replaces an old one.
void RequestFocus(ImGuiID id, bool show_cursor);
bool HasFocusRequest();
ImGuiID FocusRequestId();

void FocusQuietly(ImGuiID id);  // a widget of the current window: at once, without scrolling, and the ring hides
void ForgetFocusHere();         // of the current window: a click beside its widgets would bring it back

void BeginFocusFrame();  // before anything is drawn
void BeginFocusablesOfPage();
ImGuiID FirstFocusable();  // after the page: the first widget that can take the focus, or 0

// ---- Where it is ----

ImGuiID FocusedItem();  // 0: nothing has it, or what had it is gone
bool IsFocusShown();    // with the ring around it; a mouse click hides it
void ShowFocus(bool shown);
bool IsFocusHere();    // in the current window, a page's scroll area for example
bool DoesMouseLead();  // the player points with the mouse: since it moved last, nothing has moved the focus

// Accepting (A, Enter) while the ring is hidden: Dear ImGui ignores it, as nothing shows what it would press.
bool IsAcceptUnseen();
void Activate(ImGuiID id);  // presses the widget with the next frame, and shows the ring around it

// ---- Where the player wants it to go in this frame ----

enum class Move : int32_t { kNone, kLeft, kRight, kUp, kDown, kPageUp, kPageDown, kFirst, kLast };

Move RequestedMove();
void TakeMove();          // it is done: Dear ImGui doesn't move the focus as well
bool HasMoveFoundNone();  // at the frame's end: Dear ImGui knows no widget in that direction

using RowIds = std::pair<ImGuiID, ImGuiID>;  // of a row's left and right widget; twice the same where there is one

// Moves the focus up and down between the rows, by pages and to the ends. Up from the first row leads to `above`, if
// that isn't 0. Returns false when it had nothing to do with this frame's move.
bool NavigateRows(std::span<const RowIds> rows, ImGuiID above);

// ---- Row editing: moves change the row's value instead. It ends when the focus goes. ----

void SetEditing(ImGuiID id);  // 0 ends it
bool IsEditing(ImGuiID id);
bool IsEditingAny();
int32_t EditStep(ImGuiID id);  // -1, 0 or 1; takes this frame's move

}  // namespace launcher::ui
