// Rectangles: filled, outlined, highlighted and dashed. Roundings and line widths are at scale 1.
#pragma once

#include <cstdint>

#include "imgui.h"
#include "imgui_internal.h"

namespace launcher::ui {

void FillRect(const ImRect& rect, uint32_t colour, float rounding = 0.0f, ImDrawFlags corners = 0);
void StrokeRect(const ImRect& rect, uint32_t colour, float rounding = 0.0f, float thickness = 1.0f);
void HighlightRect(const ImRect& rect, float rounding);  // the focused row: a wash, with the focus ring inside its edge
void StrokeDashedPath(const ImRect& rect, uint32_t colour, float rounding, float dash, float gap);

}  // namespace launcher::ui
