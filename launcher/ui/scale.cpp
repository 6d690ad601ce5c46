#include "launcher/ui/scale.h"

#include <cmath>

namespace launcher::ui {
namespace {

float ui_scale = 1.0f;

}  // namespace

void SetScale(float scale) { ui_scale = scale; }

float Scale() { return ui_scale; }

float Scaled(float length) { return length * ui_scale; }

float Snap(float position) { return std::floor(position + 0.5f); }

ImVec2 Snap(ImVec2 position) { return {Snap(position.x), Snap(position.y)}; }

}  // namespace launcher::ui
