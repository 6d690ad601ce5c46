// A row with one of a few named choices, which opens a list of them under itself. One list can be open at a time; the
// Controls page draws it above everything else, and the row takes what the player picked with the next frame.
// App::ChoiceRow, App::ChoiceList and App::PartRow are declared in app.h.
#pragma once

#include <cstdint>
#include <string>
#include <vector>

#include "imgui.h"
#include "imgui_internal.h"

namespace launcher {

struct OpenChoiceList {
  ImGuiID row = 0;  // whose list it is; 0: none is open
  std::vector<std::string> choices;
  int32_t current = 0;
  ImRect anchor;        // the row's value box
  bool shown = false;   // drawn at least once
  int32_t picked = -1;  // waits for the row
};

}  // namespace launcher
