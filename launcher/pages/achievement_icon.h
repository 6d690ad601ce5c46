#pragma once

#include "imgui.h"
#include "imgui_internal.h"
#include "launcher/shell/device.h"

namespace launcher {

// The tile with an achievement's picture, dimmed while it is locked; a letter stands for a picture that is missing or not
// shown yet.
void DrawAchievementIcon(ui::Texture* texture, const ImRect& rect, bool unlocked, bool hidden);

}  // namespace launcher
