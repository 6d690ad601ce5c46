// The interface's one scale. Lengths are written at scale 1 and multiplied by it; positions are pixels, and whatever
// is drawn lies on whole ones.
#pragma once

#include "imgui.h"

namespace launcher::ui {

void SetScale(float scale);
float Scale();
float Scaled(float length);

float Snap(float position);  // to the nearest whole pixel
ImVec2 Snap(ImVec2 position);

}  // namespace launcher::ui
