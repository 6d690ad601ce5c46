// The white ring around the focused widget, one for the whole frame, gliding from widget to widget; and the fade with
// which a new page appears.
#pragma once

#include <cstdint>

#include "imgui.h"
#include "imgui_internal.h"

namespace launcher::ui {

void MarkFocusRect(const ImRect& rect, float rounding);            // the ring goes 4 units around it
void MarkFocusRing(const ImRect& ring, float rounding_in_pixels);  // the ring's own outline
void DrawFocusRing();                                              // after the pages

void StartPageFade();
void DrawPageFade(const ImRect& rect, uint32_t colour);

bool IsAnimating();
bool AnimationsEnabled();  // as Windows' settings say

}  // namespace launcher::ui
