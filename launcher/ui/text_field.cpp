#include <array>
#include <cstring>

#include "launcher/ui/colours.h"
#include "launcher/ui/double_click.h"
#include "launcher/ui/focus.h"
#include "launcher/ui/focus_ring.h"
#include "launcher/ui/scale.h"
#include "launcher/ui/shapes.h"
#include "launcher/ui/widgets.h"

namespace launcher::ui {
namespace {

constexpr float kRounding = 12.0f;
constexpr float kPadding = 14.0f;
constexpr TextStyle kStyle = {kMedium, 16.0f, 0.0f};

// Cuts the text behind the last allowed character.
int CutToLimit(ImGuiInputTextCallbackData* data) {
  int32_t characters_left = *static_cast<const int32_t*>(data->UserData);
  for (int i = 0; i < data->BufTextLen; ++i) {
    const bool begins_character = (data->Buf[i] & 0xC0) != 0x80;
    if (!begins_character || characters_left-- > 0) continue;
    data->DeleteChars(i, data->BufTextLen - i);
    break;
  }
  return 0;
}

bool EditText(const char* id, const ImRect& rect, char* buffer, size_t buffer_size, int32_t maximum_characters,
              const char* placeholder) {
  ImGui::PushFont(FontOf(kStyle.font), PixelSize(kStyle));
  ImGui::PushStyleVar(ImGuiStyleVar_FramePadding, ImVec2(0.0f, ImGui::GetStyle().FramePadding.y));
  for (const ImGuiCol colour : {ImGuiCol_FrameBg, ImGuiCol_FrameBgHovered, ImGuiCol_FrameBgActive, ImGuiCol_NavCursor})
    ImGui::PushStyleColor(colour, 0u);
  ImGui::PushStyleColor(ImGuiCol_Text, colours::kText);
  ImGui::PushStyleColor(ImGuiCol_TextDisabled, colours::kDimText);
  ImGui::PushStyleColor(ImGuiCol_TextSelectedBg, 0x5928A9F7u);

  const float top = rect.Min.y + (rect.GetHeight() - ImGui::GetFrameHeight()) * 0.5f;
  ImGui::SetCursorScreenPos(Snap({rect.Min.x + Scaled(kPadding), top}));
  ImGui::SetNextItemWidth(rect.GetWidth() - 2.0f * Scaled(kPadding));
  const bool edited = ImGui::InputTextWithHint(id, placeholder, buffer, buffer_size, ImGuiInputTextFlags_CallbackEdit,
                                               CutToLimit, &maximum_characters);
  ImGui::PopStyleColor(7);
  ImGui::PopStyleVar();
  ImGui::PopFont();
  return edited;
}

}  // namespace

bool TextField(const char* id, const ImRect& rect, std::string& text, int32_t maximum_characters,
               const char* placeholder) {
  const ImGuiID item = ImGui::GetID(id);
  const bool active = GImGui->ActiveId == item;
  const bool pointed_at = ImGui::IsMouseHoveringRect(rect.Min, rect.Max) && !active;
  FillRect(rect, colours::kField, kRounding);
  StrokeRect(rect, pointed_at ? colours::kDimText : colours::kBorder, kRounding);
  if (active || (FocusedItem() == item && IsFocusShown())) HighlightRect(rect, kRounding);

  std::array<char, 256> buffer{};
  std::memcpy(buffer.data(), text.data(), std::min(text.size(), buffer.size() - 1));
  const bool edited = EditText(id, rect, buffer.data(), buffer.size(), maximum_characters, placeholder);
  NoteFocusable(item, rect);
  NoteClickable(item, rect);
  if (edited) text = buffer.data();
  return edited;
}

bool HasEnterEndedTyping() {
  return ImGui::IsItemDeactivated() &&
         (ImGui::IsKeyPressed(ImGuiKey_Enter, false) || ImGui::IsKeyPressed(ImGuiKey_KeypadEnter, false));
}

}  // namespace launcher::ui
