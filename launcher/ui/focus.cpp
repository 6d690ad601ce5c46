#include "launcher/ui/focus.h"

#include <algorithm>
#include <vector>

#include "launcher/ui/actions.h"
#include "launcher/ui/double_click.h"
#include "launcher/ui/scale.h"

namespace launcher::ui {
namespace {

// Frames that a request outlives while no widget takes it.
constexpr int32_t kRequestFrames = 4;

struct FocusRequest {
  ImGuiID id = 0;
  bool show_cursor = false;
  int32_t age = 0;
};

struct Focusable {
  ImGuiID id;
  ImRect rect;
  ImGuiWindow* window;
};

FocusRequest request;
bool recording = false;
ImGuiID focused = 0;       // the widget that had the focus when it was last drawn
int32_t focus_drawn = -1;  // in which frame that was
ImGuiID first_focusable = 0;
ImGuiID editing = 0;
bool mouse_leads = false;
std::vector<Focusable> focusables;  // what could have had the focus in the last frame
ImGuiID beside_focused_row = 0;     // goes on for a row that is gone, or that can't have the focus any more

void RememberFocus(ImGuiID id) {
  if (GImGui->NavId != id) return;
  focused = id;
  focus_drawn = GImGui->FrameCount;
}

bool IsFocusDrawn() { return focus_drawn == GImGui->FrameCount || focus_drawn == GImGui->FrameCount - 1; }

void TakeFocus(ImGuiID id, const ImRect& rect) {
  ImGuiWindow* const window = ImGui::GetCurrentWindow();
  const bool show_cursor = request.show_cursor;
  request = {};
  ImGui::SetFocusID(id, window);
  GImGui->NavInitResult.ID = 0;  // what Dear ImGui chose in a window that has just opened
  if (show_cursor) ImGui::SetNavCursorVisible(true);
  ImRect with_ring = rect;  // and with the row that a small widget lies in
  with_ring.Expand(Scaled(8.0f));
  ImGui::ScrollToRect(window, with_ring, ImGuiScrollFlags_KeepVisibleEdgeY);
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

// How many of the rows the current window shows at once.
int64_t RowsInView(int64_t rows) {
  const ImGuiWindow* const window = ImGui::GetCurrentWindow();
  const float share = window->InnerRect.GetHeight() / std::max(window->ContentSize.y, 1.0f);
  return std::clamp(static_cast<int64_t>(static_cast<float>(rows) * share), int64_t{1}, rows);
}

// What Dear ImGui does with these keys would move the focus behind the player's back: to another of its windows, or
// with a tap on Alt or X out of the one that it is in. A key that has an owner is left alone.
void KeepWindowingKeys() {
  ImGuiContext& context = *GImGui;
  context.ConfigNavWindowingWithGamepad = false;
  context.ConfigNavWindowingKeyNext = context.ConfigNavWindowingKeyPrev = 0;
  const ImGuiID owner = ImHashStr("launcher");
  for (const ImGuiKey key : {ImGuiKey_LeftAlt, ImGuiKey_RightAlt, ImGuiKey_GamepadFaceLeft})
    ImGui::SetKeyOwner(key, owner);
}

// A gamepad's move begins for Dear ImGui where the player can see it, and it forgets a widget that lies even partly
// beyond the scrolled view. For us it begins at the widget that has the focus.
void KeepStartOfMove() {
  ImGuiContext& context = *GImGui;
  if (!context.NavMoveSubmitted || context.NavId != 0 || !IsFocusDrawn()) return;
  context.NavId = focused;
  context.NavInitRequest = context.NavInitRequestFromMove = false;
}

// A widget that was drawn before the focus was requested for it takes it with its next drawing. What the player has
// pressed since then is meant for it already.
void HandOverKeys() {
  ImGuiContext& context = *GImGui;
  const ImGuiID holder = context.NavId;
  static std::vector<Focusable> drawn;  // both keep their room from frame to frame
  drawn.clear();
  drawn.swap(focusables);
  const auto target = std::ranges::find(drawn, request.id, &Focusable::id);
  if (target == drawn.end() || holder == 0) return;
  if (context.ActiveId != 0) {
    // A button stays active for as long as the key that pressed it is held: a move doesn't wait for that.
    const bool by_key = context.ActiveId == holder && context.ActiveIdSource != ImGuiInputSource_Mouse;
    if (!by_key || !context.NavMoveSubmitted || context.IO.WantTextInput) return;
    ImGui::ClearActiveID();
  }
  if (context.NavMoveSubmitted) context.NavScoringRect = target->rect;
  context.NavWindow = target->window;  // Dear ImGui drops a move when its window changes later
  for (ImGuiID* id : {&context.NavId, &context.NavActivateId, &context.NavActivateDownId, &context.NavActivatePressedId,
                      &context.NavHighlightActivatedId})
    if (*id == holder) *id = request.id;
}

// From the place of a row that is gone Dear ImGui would go to whatever lies next to it, out of the list too.
bool GoOnForLostRow(std::span<const RowIds> rows) {
  if (FocusedItem() != 0 || beside_focused_row == 0 || IsPopupOpen()) return false;
  if (std::ranges::find(rows, beside_focused_row, &RowIds::first) == rows.end()) return false;
  RequestFocus(beside_focused_row, true);
  TakeMove();
  return true;
}

void EndEditingWithoutFocus() {
  if (editing != GImGui->NavId) editing = 0;
}

}  // namespace

uint32_t ItemBehavior(ImGuiID id, const ImRect& rect, bool interactive, std::string_view label) {
  ImGuiContext& context = *GImGui;
  if (!interactive) {
    ImGui::ItemAdd(rect, 0);
    return 0;
  }
  // What the focus doesn't go to by itself doesn't take it with a click either.
  const bool takes_focus = !(context.CurrentItemFlags & ImGuiItemFlags_NoNav);
  const bool visible = ImGui::ItemAdd(rect, id, nullptr, takes_focus ? 0 : ImGuiItemFlags_NoFocus);
  if (takes_focus) NoteFocusable(id, rect);
  if (!visible) return 0;
  NoteClickable(id, rect, label);

  bool hovered = false, held = false;
  bool pressed = ImGui::ButtonBehavior(rect, id, &hovered, &held);
  if (pressed && IsWrongButton(id)) pressed = false;
  if (context.HoveredId == id) ImGui::SetMouseCursor(ImGuiMouseCursor_Hand);
  RememberFocus(id);

  uint32_t flags = 0;
  if (hovered) flags |= kItemHovered;
  if (held) flags |= kItemHeld;
  if (pressed) flags |= kItemPressed;
  if (HasVisibleFocus(id)) flags |= kItemFocused;
  return flags;
}

void NoteFocusable(ImGuiID id, const ImRect& rect) {
  const ImGuiContext& context = *GImGui;
  focusables.push_back({id, rect, context.CurrentWindow});
  if (recording && first_focusable == 0) first_focusable = id;
  if (id == request.id && (context.ActiveId == 0 || context.ActiveId == id)) TakeFocus(id, rect);
  RememberFocus(id);
}

uint32_t ItemBehavior(const char* id, const ImRect& rect, bool interactive, std::string_view label) {
  return ItemBehavior(ImGui::GetID(id), rect, interactive, label);
}

void RequestFocus(ImGuiID id, bool show_cursor) { request = {id, show_cursor, 0}; }

bool HasFocusRequest() { return request.id != 0; }

ImGuiID FocusRequestId() { return request.id; }

void FocusQuietly(ImGuiID id) {
  ImGui::SetFocusID(id, GImGui->CurrentWindow);
  RememberFocus(id);
  ImGui::SetNavCursorVisible(false);
}

void ForgetFocusHere() { GImGui->CurrentWindow->NavLastIds[ImGuiNavLayer_Main] = 0; }

void BeginFocusFrame() {
  if (request.id != 0 && GImGui->ActiveId == 0 && ++request.age >= kRequestFrames) request = {};
  GImGui->IO.ConfigNavEscapeClearFocusItem = false;  // back ends the editing of a row, and the row keeps the focus
  KeepWindowingKeys();
  KeepStartOfMove();
  HandOverKeys();
  DoesMouseLead();
}

void BeginFocusablesOfPage() {
  recording = true;
  first_focusable = 0;
}

ImGuiID FirstFocusable() {
  recording = false;
  return first_focusable;
}

ImGuiID FocusedItem() { return IsFocusDrawn() ? GImGui->NavId : 0; }

bool IsFocusShown() { return GImGui->NavCursorVisible; }

void ShowFocus(bool shown) { ImGui::SetNavCursorVisible(shown); }

bool IsFocusHere() { return GImGui->NavWindow == GImGui->CurrentWindow; }

bool IsAcceptUnseen() {
  if (IsFocusShown() || GImGui->ActiveId != 0 || GImGui->IO.WantTextInput) return false;
  return ActionPressed(kActionAccept) || ImGui::IsKeyPressed(ImGuiKey_KeypadEnter, false);
}

void Activate(ImGuiID id) {
  ImGui::ActivateItemByID(id);
  // A text field takes letters, also after a controller, and where its caret was.
  GImGui->NavNextActivateFlags = ImGuiActivateFlags_PreferInput | ImGuiActivateFlags_TryToPreserveState;
  ImGui::SetNavCursorVisible(true);
}

bool DoesMouseLead() {
  const ImGuiContext& context = *GImGui;
  if (context.IO.MouseDelta.x != 0.0f || context.IO.MouseDelta.y != 0.0f) mouse_leads = true;
  if (context.NavMoveSubmitted || context.NavActivateId != 0 || HasFocusRequest()) mouse_leads = false;
  return mouse_leads;
}

Move RequestedMove() {
  const ImGuiContext& context = *GImGui;
  if (!context.NavMoveSubmitted) return Move::kNone;
  const ImGuiDir direction = context.NavMoveDir;
  // These look for their target from beyond it, against the direction in which the player goes.
  if (context.NavMoveFlags & ImGuiNavMoveFlags_IsPageMove)
    return direction == ImGuiDir_Down ? Move::kPageUp : Move::kPageDown;
  if (context.NavMoveFlags & ImGuiNavMoveFlags_ScrollToEdgeY)
    return direction == ImGuiDir_Down ? Move::kFirst : Move::kLast;
  switch (direction) {
    case ImGuiDir_Left:
      return Move::kLeft;
    case ImGuiDir_Right:
      return Move::kRight;
    case ImGuiDir_Up:
      return Move::kUp;
    case ImGuiDir_Down:
      return Move::kDown;
    default:
      return Move::kNone;
  }
}

void TakeMove() { ImGui::NavMoveRequestCancel(); }

bool HasMoveFoundNone() {
  const ImGuiContext& context = *GImGui;
  const bool found =
      context.NavMoveResultLocal.ID || context.NavMoveResultLocalVisible.ID || context.NavMoveResultOther.ID;
  return context.NavMoveScoringItems && !found;
}

bool NavigateRows(std::span<const RowIds> rows, ImGuiID above) {
  const Move move = RequestedMove();
  if (move != Move::kNone && GoOnForLostRow(rows)) return true;
  const ImGuiID focused = FocusedItem();
  const auto row =
      std::ranges::find_if(rows, [&](const RowIds& ids) { return ids.first == focused || ids.second == focused; });
  if (row == rows.end()) return false;
  const auto count = static_cast<int64_t>(rows.size());
  int64_t target = row - rows.begin();
  beside_focused_row = count > 1 ? rows[target + 1 < count ? target + 1 : target - 1].first : 0;
  if (move == Move::kNone || move == Move::kLeft || move == Move::kRight) return false;

  const bool leaves = move == Move::kUp && target == 0;
  if (move == Move::kUp) --target;
  if (move == Move::kDown) ++target;
  if (move == Move::kPageUp) target -= RowsInView(count);
  if (move == Move::kPageDown) target += RowsInView(count);
  if (move == Move::kFirst) target = 0;
  if (move == Move::kLast) target = count - 1;
  const RowIds& ids = rows[std::clamp(target, int64_t{0}, count - 1)];
  const ImGuiID id = row->first == focused ? ids.first : ids.second;
  if (leaves && above != 0)
    RequestFocus(above, true);
  else if (id != focused || move > Move::kDown)  // for the long ones Dear ImGui has forgotten already where it was
    RequestFocus(id, true);
  TakeMove();
  return true;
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
  const Move move = RequestedMove();
  TakeMove();
  return move == Move::kLeft ? -1 : move == Move::kRight ? 1 : 0;
}

}  // namespace launcher::ui
