#include <utility>

#include "launcher/ui/actions.h"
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

struct Edit {
  std::string& text;
  int32_t maximum_characters;
};

// The text takes whatever is typed or pasted, and is then cut behind the last allowed character.
int FollowEdit(ImGuiInputTextCallbackData* data) {
  const Edit& edit = *static_cast<const Edit*>(data->UserData);
  if (data->EventFlag == ImGuiInputTextFlags_CallbackResize) {
    edit.text.resize(data->BufTextLen);
    data->Buf = edit.text.data();
    return 0;
  }
  int32_t characters_left = edit.maximum_characters;
  for (int i = 0; i < data->BufTextLen; ++i) {
    const bool begins_character = (data->Buf[i] & 0xC0) != 0x80;
    if (!begins_character || characters_left-- > 0) continue;
    data->DeleteChars(i, data->BufTextLen - i);
    break;
  }
  return 0;
}

bool EditText(const char* id, const ImRect& rect, Edit edit, const char* placeholder) {
  ImGui::PushFont(FontOf(kStyle.font), PixelSize(kStyle));
  ImGui::PushStyleVar(ImGuiStyleVar_FramePadding, ImVec2(0.0f, ImGui::GetStyle().FramePadding.y));
  for (const ImGuiCol colour : {ImGuiCol_FrameBg, ImGuiCol_FrameBgHovered, ImGuiCol_FrameBgActive, ImGuiCol_NavCursor})
    ImGui::PushStyleColor(colour, 0u);
  ImGui::PushStyleColor(ImGuiCol_Text, colours::kText);
  ImGui::PushStyleColor(ImGuiCol_TextDisabled, colours::kDimText);
  ImGui::PushStyleColor(ImGuiCol_TextSelectedBg, 0x5928A9F7u);

  // The text keeps away from the field's edges. Clicks are taken up to there.
  const ImVec2 margin(Scaled(kPadding), (rect.GetHeight() - ImGui::GetFrameHeight()) * 0.5f);
  const ImVec2 reach = std::exchange(ImGui::GetStyle().TouchExtraPadding, margin);
  ImGui::SetCursorScreenPos(Snap(rect.Min + margin));
  ImGui::SetNextItemWidth(rect.GetWidth() - 2.0f * margin.x);
  const bool edited = ImGui::InputTextWithHint(id, placeholder, edit.text.data(), edit.text.capacity() + 1,
                                               ImGuiInputTextFlags_CallbackEdit | ImGuiInputTextFlags_CallbackResize,
                                               FollowEdit, &edit);
  ImGui::GetStyle().TouchExtraPadding = reach;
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

  const bool edited = EditText(id, rect, {text, maximum_characters}, placeholder);
  NoteFocusable(item, rect);
  NoteClickable(item, rect);
  return edited;
}

// Enter, or the controller's button for it.
bool HasEnterEndedTyping() {
  return ImGui::IsItemDeactivated() &&
         (ButtonPressed(ImGuiKey_GamepadFaceDown) || ImGui::IsKeyPressed(ImGuiKey_Enter, false) ||
          ImGui::IsKeyPressed(ImGuiKey_KeypadEnter, false));
}

}  // namespace launcher::ui
