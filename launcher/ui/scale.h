// The interface's one scale. Lengths are written at scale 1 and multiplied by it; positions are pixels, and whatever
// is drawn lies on whole ones.
#pragma once

#include <cstdint>

#include "imgui.h"

namespace launcher::ui {

// For a window of so many pixels.
float ScaleFitting(int32_t width, int32_t height);

void SetScale(float scale);
float Scale();
float Scaled(float length);

float Snap(float position);  // to the nearest whole pixel
ImVec2 Snap(ImVec2 position);

}  // namespace launcher::ui
