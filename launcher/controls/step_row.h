// A row whose value goes in steps: with the mouse by a click, else with left and right once the row has been accepted.
#pragma once

#include <string_view>

#include "imgui.h"
#include "imgui_internal.h"

namespace launcher {

struct App;

enum class RowStep : int32_t { kBack = -1, kNone = 0, kForward = 1, kReset = 2 };
RowStep StepRow(App& app, const char* id, const ImRect& row, std::string_view label, std::string_view value,
                bool enabled);

}  // namespace launcher
