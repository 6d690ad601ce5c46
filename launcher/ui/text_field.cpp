/*
 * Draws a text field and keeps the caller's string in step with what Dear ImGui edits in it.
 * TextField paints the box, EditText lays a frameless input over it, and FollowEdit is called back
 * from there to resize the string and cut it. One record, shared by the fields, holds which was
 * typed in last. GoOnTyping goes by it and so has to run after the fields in the same frame.
 */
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

// The field that was typed in last, for as long as it is drawn.
struct {
  ImGuiID id;
  int32_t drawn;  // in which frame
} typed_in;

struct Edit {
  std::string& text;
  int32_t maximum_characters;
};

// The text takes whatever is typed or pasted, and is then cut behind the last allowed character.
int FollowEdit(ImGuiInputTextCallbackData* data) {
  const Edit& edit = *static_cast<const Edit*>(data->UserData);
  // Dear ImGui asks for room before it copies the edited text back. Resizing may move the string's
  // storage, so the new address is handed over in place of one that may dangle.
  if (data->EventFlag == ImGuiInputTextFlags_CallbackResize) {
    edit.text.resize(data->BufTextLen);
    data->Buf = edit.text.data();
    return 0;
  }
  int32_t characters_left = edit.maximum_characters;
  for (int i = 0; i < data->BufTextLen; ++i) {
    // Bytes of the form 10xxxxxx continue a UTF-8 character and aren't counted. With a maximum of
    // 3, "añbc" has its fourth character at byte 4 and is cut there to "añb".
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
  // The style is global: unless the old padding is put back after the input, later widgets would
  // react beyond their edges too.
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
  const int32_t frame = ImGui::GetFrameCount();
  // The record lasts only while the field is drawn in successive frames: noted in frame 10, it is
  // renewed in 11, but a field that skips 11 has lost it in 12. Another field that becomes active
  // takes it over.
  const bool was_typed_in = typed_in.id == item && typed_in.drawn == frame - 1;
  if (active || was_typed_in) typed_in = {item, frame};
  NoteFocusable(item, rect);
  NoteClickable(item, rect);
  return edited;
}

void GoOnTyping() {
  if (typed_in.drawn == ImGui::GetFrameCount()) Activate(typed_in.id);
}

// Enter, or the controller's button for it, which doesn't begin to type either.
bool HasEnterEndedTyping() {
  const bool by_button = ButtonPressed(ImGuiKey_GamepadFaceDown);
  if (by_button && GImGui->NavActivatePressedId == ImGui::GetItemID()) return true;
  return ImGui::IsItemDeactivated() &&
         (by_button || ImGui::IsKeyPressed(ImGuiKey_Enter) || ImGui::IsKeyPressed(ImGuiKey_KeypadEnter));
}

}  // namespace launcher::ui
