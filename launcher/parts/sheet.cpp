/*
 * Opens a modal popup over the whole window and works out where its card goes. A caller runs
 * BeginSheet in each frame that the sheet is up, takes the area above the footer from DimmedRect,
 * places a card there with CentredCard and paints it with DrawSheetCard.
 */
#include "launcher/parts/sheet.h"

#include "launcher/shell/screen.h"
#include "launcher/ui/kit.h"

namespace launcher {

bool BeginSheet(const char* id, ImVec2 display_size) {
  // A closed sheet opens again with the next call, so to end it the caller has to stop calling.
  if (!ImGui::IsPopupOpen(id)) ImGui::OpenPopup(id);
  ImGui::SetNextWindowPos(ImGui::GetMainViewport()->Pos);
  ImGui::SetNextWindowSize(display_size);
  ImGui::PushStyleVar(ImGuiStyleVar_WindowPadding, ImVec2(0.0f, 0.0f));
  ImGui::PushStyleVar(ImGuiStyleVar_WindowBorderSize, 0.0f);
  ImGui::PushStyleVar(ImGuiStyleVar_WindowRounding, 0.0f);
  ImGui::PushStyleColor(ImGuiCol_ModalWindowDimBg, 0u);  // the sheet dims by itself
  const bool shown = ImGui::BeginPopupModal(
      id, nullptr,
      ImGuiWindowFlags_NoTitleBar | ImGuiWindowFlags_NoResize | ImGuiWindowFlags_NoMove | ImGuiWindowFlags_NoScrollbar |
          ImGuiWindowFlags_NoCollapse | ImGuiWindowFlags_NoBackground | ImGuiWindowFlags_NoSavedSettings);
  // Popped whether or not the popup is shown, which keeps the style stacks even; the sheet's
  // contents are drawn with the usual styles again.
  ImGui::PopStyleColor();
  ImGui::PopStyleVar(3);
  // A click beside its card closes it.
  if (shown) ui::NoteClickable(ImGui::GetID(id), ImGui::GetCurrentWindow()->Rect());
  return shown;
}

ImRect DimmedRect(ImVec2 display_size) {
  return {ImGui::GetMainViewport()->Pos, {FooterRect(display_size).Max.x, FooterRect(display_size).Min.y}};
}

ImRect CentredCard(const ImRect& dimmed, ImVec2 size) {
  // A card of 400 by 200 in an area of 1000 by 600 at the origin goes from (300, 200) to (700,
  // 400).
  const ImVec2 corner = ui::Snap(dimmed.GetCenter() - size * 0.5f);
  return {corner, ui::Snap(corner + size)};
}

void DrawSheetCard(const ImRect& card, uint32_t colour) {
  constexpr float kRounding = 18.0f;
  ui::FillRect(card, colour, kRounding);
  ui::StrokeRect(card, ui::colours::kHairline, kRounding);
}

}  // namespace launcher
