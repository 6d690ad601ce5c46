// A bar of figures, each with an icon. Some lead on.
#pragma once

#include <cstdint>
#include <span>
#include <string>

#include "imgui.h"

namespace launcher {

struct StatChip {
  int32_t icon;
  std::string text;
  bool leads_on = false;
};

int32_t DrawStatChips(ImVec2 position, std::span<const StatChip> chips);  // returns the one that was pressed, or -1

}  // namespace launcher
