#include "launcher/ui/scale.h"

#include <algorithm>
#include <cmath>

namespace launcher::ui {
namespace {

float ui_scale = 1.0f;

}  // namespace

// The interface is drawn for 1200 x 760 and grows with the window, in small steps so that few textures are made anew.
float ScaleFitting(int32_t width, int32_t height) {
  constexpr float kSteps = 40.0f;
  const float fitting = std::min(static_cast<float>(width) / 1200.0f, static_cast<float>(height) / 760.0f);
  return std::clamp(std::round(fitting * kSteps) / kSteps, 0.5f, 4.0f);
}

void SetScale(float scale) { ui_scale = scale; }

float Scale() { return ui_scale; }

float Scaled(float length) { return length * ui_scale; }

float Snap(float position) { return std::floor(position + 0.5f); }

ImVec2 Snap(ImVec2 position) { return {Snap(position.x), Snap(position.y)}; }

}  // namespace launcher::ui
