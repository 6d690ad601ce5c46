// How the launcher's window is divided, from top to bottom: header, page, footer.
#pragma once

#include "imgui.h"
#include "imgui_internal.h"

namespace launcher {

ImRect HeaderRect(ImVec2 display_size);
ImRect PageRect(ImVec2 display_size);
ImRect FooterRect(ImVec2 display_size);

}  // namespace launcher
