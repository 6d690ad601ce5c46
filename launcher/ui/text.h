// Measuring and drawing text. Texts are UTF-8; sizes are at scale 1; everything else is pixels.
#pragma once

#include <cstdint>
#include <string>
#include <string_view>

#include "imgui.h"
#include "launcher/ui/fonts.h"

namespace launcher::ui {

struct TextStyle {
  int32_t font = kRegular;
  float size = 16.0f;
  float tracking = 0.0f;  // added after every character, the last one too, in units of the size
};

float PixelSize(const TextStyle& style);  // what Dear ImGui calls the font's size
float LineHeight(const TextStyle& style);
float BaselineOf(const TextStyle& style);                           // below the top of the line
ImVec2 MeasureText(const TextStyle& style, std::string_view text);  // one line

// A box height centres the line in a box that begins at the position.
void DrawText(const TextStyle& style, ImVec2 position, uint32_t colour, std::string_view text, float box_height = 0.0f);

// Around a height; returns where the text ends.
float DrawTextOnLine(const TextStyle& style, float x, float middle, uint32_t colour, std::string_view text);

void DrawCentredText(const TextStyle& style, ImVec2 top_middle, uint32_t colour, std::string_view text,
                     float box_height = 0.0f);

// Draws the text, or only measures it, and returns its height. A line's advance is the spacing times the text size;
// an alignment of 0.5 centres the lines in the wrap width, 1 aligns them right.
float DrawWrappedText(const TextStyle& style, ImVec2 position, float wrap_width, float line_spacing, uint32_t colour,
                      std::string_view text, bool draw = true, float alignment = 0.0f);

std::string ToUpper(std::string_view text);
std::string Ellipsize(const TextStyle& style, std::string_view text, float maximum_width);

}  // namespace launcher::ui
