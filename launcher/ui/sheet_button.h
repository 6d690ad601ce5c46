// The large button with a controller glyph that sheets and full-window pages end in.
#pragma once

#include <cstdint>
#include <string_view>

#include "imgui.h"
#include "launcher/ui/text.h"
#include "launcher/ui/widgets.h"

namespace launcher::ui {

struct ButtonStyle {
  ButtonKind kind = kButtonPrimary;  // or secondary, or danger
  char glyph = 0;                    // 'A', 'B', 'X' or 'Y'; 0 for none
  TextStyle text;
  float height = 0.0f;
  float padding = 0.0f;
  float rounding = 0.0f;
  float glyph_size = 0.0f;
  float glyph_gap = 0.0f;
};

float SheetButtonWidth(const ButtonStyle& style, std::string_view label);
uint32_t SheetButton(const char* id, ImVec2 position, const ButtonStyle& style, std::string_view label,
                     bool enabled = true);  // the item flags of focus.h

}  // namespace launcher::ui
