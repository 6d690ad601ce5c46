// What a page knows of a file or folder that the player gave it: its name and how it went, between two rules, with a
// mark at the left that tells it too, or that it is still being worked on.
#pragma once

#include <cstdint>
#include <string>

#include "imgui.h"
#include "launcher/ui/colours.h"
#include "launcher/ui/icons.h"

namespace launcher {

struct StatusCard {
  std::string title;
  std::string text;
  uint32_t text_colour = ui::colours::kDimText;
  bool working = false;  // a spinner takes the mark's place
  int32_t icon = ui::kIconCheck;
  uint32_t icon_colour = ui::colours::kSuccess;
  float icon_stroke = 2.2f;
};

inline constexpr float kStatusTextLeft = 36.0f;  // where its lines begin

float DrawStatusCard(const StatusCard& card, ImVec2 position, float width);  // returns its height

void DrawRule(ImVec2 position, float width);  // a thin line across a column

}  // namespace launcher
