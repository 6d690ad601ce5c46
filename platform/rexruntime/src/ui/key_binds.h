// What the rest of the library asks the key binds.
#pragma once

#include "rex/ui/window.h"

namespace rex::ui {

bool IsBindKey(const KeyEvent& event);  // whether a bind would take it

}  // namespace rex::ui
