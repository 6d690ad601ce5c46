// The second click of a double click. The first one has acted already, and what it brought lies under the mouse unseen:
// another page, a question, a button that means something else by now. There the second click does nothing. On what is
// still the same every click counts, however fast.
#pragma once

#include <string_view>

#include "imgui.h"
#include "imgui_internal.h"

namespace launcher::ui {

// Something of the current window that takes clicks. With another label it is something else.
void NoteClickable(ImGuiID id, const ImRect& rect, std::string_view label = {});

void DropBlindClick();   // before anything is drawn
void DropSecondClick();  // of what has opened another program's window
bool IsQuickClick();     // as soon after the one before as a double click's, wherever that was

}  // namespace launcher::ui
