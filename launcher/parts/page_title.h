// The head of a page: its margins, its title, and the line on which the title stands beside other things.
#pragma once

#include <string_view>

#include "imgui.h"
#include "imgui_internal.h"

namespace launcher {

inline constexpr float kPageMargin = 56.0f;  // between the window's sides and what a page shows

// The page without its margins.
ImRect InsideMargins(const ImRect& page);

struct TitleLine {
  float end;     // of the title
  float middle;  // the height that everything on the line is centred on
};

// A width above 0 makes a longer title smaller.
TitleLine DrawPageTitle(const ImRect& page, std::string_view title, float top = 20.0f, float maximum_width = 0.0f);

}  // namespace launcher
