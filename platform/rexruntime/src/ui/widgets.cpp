/*
 * Draws the parts that dialogs share, through ImGui's current window and draw lists. BeginPanel
 * opens a centred window and fills its first line with Heading and TextAtRight, then leaves the
 * window open for the caller's content. Fonts and colours are pushed and popped within one
 * function, so they don't spill into what is drawn next.
 */
#include "widgets.h"

namespace rex::ui {

void Heading(const ImGuiDrawer& drawer, const char* text, float size) {
  ImGui::PushFont(drawer.heading_font(), size);
  ImGui::TextUnformatted(text);
  ImGui::PopFont();
}

void DimmedText(std::string_view text) {
  ImGui::PushStyleColor(ImGuiCol_Text, ImGui::GetStyleColorVec4(ImGuiCol_TextDisabled));
  ImGui::TextUnformatted(text.data(), text.data() + text.size());
  ImGui::PopStyleColor();
}

void TextAtRight(std::string_view text, ImVec4 colour) {
  const char* end = text.data() + text.size();
  ImGui::SameLine();
  // With the cursor at 200, 300 left and a text 80 wide, it starts at 420 and ends at 500.
  ImGui::SetCursorPosX(ImGui::GetCursorPosX() + ImGui::GetContentRegionAvail().x -
                       ImGui::CalcTextSize(text.data(), end).x);
  ImGui::PushStyleColor(ImGuiCol_Text, colour);
  ImGui::TextUnformatted(text.data(), end);
  ImGui::PopStyleColor();
}

void Darken(float alpha) {
  const ImVec2 size = ImGui::GetIO().DisplaySize;
  ImGui::GetBackgroundDrawList()->AddRectFilled({0, 0}, size, ImGui::GetColorU32({0, 0, 0, alpha}));
}

void BeginPanel(const ImGuiDrawer& drawer, const char* id, const char* heading, std::string_view remark, ImVec2 size) {
  const float scale = drawer.scale();
  const ImVec2 display = ImGui::GetIO().DisplaySize;
  // The pivot of one half puts the window's centre, not its corner, on this point.
  ImGui::SetNextWindowPos({display.x / 2, display.y / 2}, ImGuiCond_Always, {0.5f, 0.5f});
  ImGui::SetNextWindowSize({size.x * scale, size.y * scale});
  ImGui::Begin(id, nullptr,
               ImGuiWindowFlags_NoTitleBar | ImGuiWindowFlags_NoResize | ImGuiWindowFlags_NoMove |
                   ImGuiWindowFlags_NoCollapse | ImGuiWindowFlags_NoScrollbar | ImGuiWindowFlags_NoScrollWithMouse);
  Heading(drawer, heading, 26);
  TextAtRight(remark, ImGui::GetStyleColorVec4(ImGuiCol_TextDisabled));
  ImGui::Separator();
  ImGui::Dummy({0, 2 * scale});
}

}  // namespace rex::ui
