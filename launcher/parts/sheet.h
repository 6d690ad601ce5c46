// A layer above the pages: a Dear ImGui popup over the whole window, so that nothing underneath reacts, with a card on
// what it dims.
#pragma once

#include <cstdint>

#include "imgui.h"
#include "imgui_internal.h"

namespace launcher {

inline constexpr uint32_t kSheetDim = 0x9E000000;
inline constexpr uint32_t kSheetCard = 0xFF1A1717;

// Opens the popup when it is closed. True: it is drawn now and wants its ImGui::EndPopup.
bool BeginSheet(const char* id, ImVec2 display_size);
ImRect DimmedRect(ImVec2 display_size);  // everything but the footer

ImRect CentredCard(const ImRect& dimmed, ImVec2 size);
void DrawSheetCard(const ImRect& card, uint32_t colour = kSheetCard);

}  // namespace launcher
