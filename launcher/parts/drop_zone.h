// A dashed frame that asks for a file or a folder: an icon with a line of text under it, and room for a button. What is
// dropped on the window comes to the page through its row in shell/pages.cpp.
#pragma once

#include <optional>
#include <string_view>

#include "imgui.h"
#include "imgui_internal.h"
#include "launcher/ui/text.h"

namespace launcher {

struct DropZoneLook {
  float rounding = 16.0f;
  float icon_size = 32.0f;
  float gap = 12.0f;  // between icon and text
  ui::TextStyle text = {ui::kSemiBold, 17.0f};
  std::optional<float> top = {};  // of the icon, below the zone's; none: it all is centred
};

// The button's height is at scale 1, 0 for none. Returns where its top is.
float DrawDropZone(const ImRect& zone, std::string_view text, float button_height, const DropZoneLook& look = {});

}  // namespace launcher
