// Views for outputs wider than 16:9, and bars at the sides where the game shows what was made for 16:9.
#pragma once

#include <cstdint>
#include <memory>

namespace rex::ui {
class ImGuiDialog;
class ImGuiDrawer;
}  // namespace rex::ui

namespace quor {

// The window's client area in pixels; 0 by 0 while it is not shown. UI thread.
void SetOutputSize(uint32_t width, uint32_t height);

// By how much the picture is shown wider than 16:9; never below 1. Any thread.
double AspectFactor();

// Draws the bars for as long as it lives. Null without a drawer. UI thread.
std::unique_ptr<rex::ui::ImGuiDialog> CreateMenuBarsDialog(rex::ui::ImGuiDrawer* drawer);

}  // namespace quor
