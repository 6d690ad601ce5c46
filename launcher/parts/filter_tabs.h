// The tabs that choose what a page's list shows: words on the title's line, the chosen one underlined. The mouse clicks
// them; the keyboard and the gamepad don't stop at them but go to the next one with X or F.
#pragma once

#include <cstdint>
#include <span>
#include <string>

#include "imgui.h"

namespace launcher {

struct FilterTab {
  std::string label;
  std::string count = {};  // behind the label, dimmer; may be empty
};

struct FilterTabsLook {
  float text_size = 16.0f;
  float height = 36.0f;
  float gap = 28.0f;
};

// From right to left, beginning at the point; returns the chosen one. `left` becomes where they end.
int32_t FilterTabs(std::span<const FilterTab> tabs, int32_t chosen, ImVec2 right_middle,
                   const FilterTabsLook& look = {}, float* left = nullptr);

// "Unlocked (%d)" without its count.
std::string LabelWithoutCount(std::string text);

}  // namespace launcher
