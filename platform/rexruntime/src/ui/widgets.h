// What the runtime's dialogs share in their looks. Lengths are given at scale 1.
#pragma once

#include <string_view>

#include "rex/ui/imgui_drawer.h"

namespace rex::ui {

// A window in the middle of the picture, with a heading and a line under it. End it with ImGui::End().
void BeginPanel(const ImGuiDrawer& drawer, const char* id, const char* heading, std::string_view remark, ImVec2 size);
void Heading(const ImGuiDrawer& drawer, const char* text, float size);
void DimmedText(std::string_view text);
// Text that ends at the window's right edge, on the current line.
void TextAtRight(std::string_view text, ImVec4 colour);
void Darken(float alpha);  // the game's picture behind a dialog

}  // namespace rex::ui
