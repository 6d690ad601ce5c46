#include "launcher/ui/focus.h"

namespace launcher::ui {
namespace {

// Frames that a request outlives while no widget takes it.
constexpr int32_t kRequestFrames = 4;

struct FocusRequest {
  ImGuiID id = 0;
  bool show_cursor = false;
  int32_t age = 0;
};

FocusRequest request;
bool recording = false;
ImGuiID first_focusable = 0;
ImGuiID editing = 0;

void TakeFocus(ImGuiID id, const ImRect& rect) {
  ImGuiWindow* const window = ImGui::GetCurrentWindow();
  const bool show_cursor = request.show_cursor;
  request = {};
  ImGui::SetFocusID(id, window);
  GImGui->NavInitResult.ID = 0;  // what Dear ImGui chose in a window that has just opened
  if (show_cursor) ImGui::SetNavCursorVisible(true);
  ImGui::ScrollToRect(window, rect, ImGuiScrollFlags_KeepVisibleEdgeY);
}

// Dear ImGui lets more gamepad buttons than the accepting one activate an item.
bool IsWrongButton(ImGuiID id) {
  const bool by_navigation = GImGui->NavActivateId == id || GImGui->NavActivatePressedId == id;
  const bool others_held = ImGui::IsKeyDown(ImGuiKey_GamepadFaceUp) || ImGui::IsKeyDown(ImGuiKey_GamepadFaceLeft);
  return by_navigation && others_held && !ImGui::IsKeyDown(ImGuiKey_GamepadFaceDown);
}

bool HasVisibleFocus(ImGuiID id) {
  const ImGuiContext& context = *GImGui;
  if (context.NavId != id || !context.NavCursorVisible || !context.NavWindow) return false;
  return context.NavWindow->RootWindow == context.CurrentWindow->RootWindow;
}

void EndEditingWithoutFocus() {
  if (editing != GImGui->NavId) editing = 0;
}

}  // namespace

uint32_t ItemBehavior(ImGuiID id, const ImRect& rect, bool interactive) {
  ImGuiContext& context = *GImGui;
  if (!interactive) {
    ImGui::ItemAdd(rect, 0);
    return 0;
  }
  if (recording && first_focusable == 0 && !(context.CurrentItemFlags & ImGuiItemFlags_NoNav)) first_focusable = id;

  const bool visible = ImGui::ItemAdd(rect, id);
  if (id == request.id && (context.ActiveId == 0 || context.ActiveId == id)) TakeFocus(id, rect);
  if (!visible) return 0;

  bool hovered = false, held = false;
  bool pressed = ImGui::ButtonBehavior(rect, id, &hovered, &held);
  if (pressed && IsWrongButton(id)) pressed = false;
  if (context.HoveredId == id) ImGui::SetMouseCursor(ImGuiMouseCursor_Hand);

  uint32_t flags = 0;
  if (hovered) flags |= kItemHovered;
  if (held) flags |= kItemHeld;
  if (pressed) flags |= kItemPressed;
  if (HasVisibleFocus(id)) flags |= kItemFocused;
  return flags;
}

uint32_t ItemBehavior(const char* id, const ImRect& rect, bool interactive) {
  return ItemBehavior(ImGui::GetID(id), rect, interactive);
}

void RequestFocus(ImGuiID id, bool show_cursor) { request = {id, show_cursor, 0}; }

bool HasFocusRequest() { return request.id != 0; }

ImGuiID FocusRequestId() { return request.id; }

void BeginFocusFrame() {
  if (request.id != 0 && GImGui->ActiveId == 0 && ++request.age >= kRequestFrames) request = {};
  recording = true;
  first_focusable = 0;
}

ImGuiID FirstFocusable() {
  recording = false;
  return first_focusable;
}

void SetEditing(ImGuiID id) { editing = id; }

bool IsEditing(ImGuiID id) {
  EndEditingWithoutFocus();
  return editing != 0 && editing == id;
}

bool IsEditingAny() {
  EndEditingWithoutFocus();
  return editing != 0;
}

int32_t EditStep(ImGuiID id) {
  if (!IsEditing(id) || !GImGui->NavMoveSubmitted) return 0;
  const ImGuiDir direction = GImGui->NavMoveDir;
  ImGui::NavMoveRequestCancel();
  return direction == ImGuiDir_Left ? -1 : direction == ImGuiDir_Right ? 1 : 0;
}

}  // namespace launcher::ui
