#include "launcher/ui/double_click.h"

#include <algorithm>
#include <cstdint>
#include <utility>
#include <vector>

#include "launcher/ui/actions.h"

namespace launcher::ui {
namespace {

constexpr ImGuiMouseButton kLeft = ImGuiMouseButton_Left;

struct Clickable {
  ImGuiID id;
  ImRect rect;
  ImGuiWindow* window;
  int32_t drawn;  // in which frame
};

std::vector<Clickable> first_clicked;  // what lay under the mouse at the first click
double last_click = 0, pause = 0;      // when it came, and how long after the one before

bool IsUnderClick(const ImRect& rect, ImGuiWindow* window) {
  return rect.Contains(ImGui::GetIO().MouseClickedPos[kLeft]) && ImGui::IsWindowContentHoverable(window);
}

// By this frame's turn of the wheel, which hasn't moved it yet.
bool WillScroll(const ImGuiWindow* window) {
  const float wheel = ImGui::GetIO().MouseWheel;
  if (!window || wheel == 0.0f) return false;
  if (wheel > 0.0f) return window->Scroll.x > 0.0f || window->Scroll.y > 0.0f;
  return window->Scroll.x < window->ScrollMax.x || window->Scroll.y < window->ScrollMax.y;
}

bool IsStillThere(const Clickable& thing) {
  return thing.drawn == GImGui->FrameCount - 1 && IsUnderClick(thing.rect, thing.window);
}

}  // namespace

void NoteClickable(ImGuiID id, const ImRect& rect, std::string_view label) {
  const ImGuiContext& context = *GImGui;
  ImRect visible = rect;
  visible.ClipWith(context.CurrentWindow->ClipRect);
  const Clickable thing = {ImHashData(label.data(), label.size(), id), visible, context.CurrentWindow,
                           context.FrameCount};
  if (context.IO.MouseClickedCount[kLeft] == 1) {
    if (IsUnderClick(visible, thing.window)) first_clicked.push_back(thing);
    return;
  }
  const auto known = std::ranges::find(first_clicked, thing.id, &Clickable::id);
  if (known != first_clicked.end()) *known = thing;
}

// Judged for as long as the button is down: the first click's page may have been drawn no sooner than that.
void DropBlindClick() {
  ImGuiIO& io = ImGui::GetIO();
  if (io.MouseClicked[kLeft]) pause = ImGui::GetTime() - std::exchange(last_click, ImGui::GetTime());
  if (io.MouseClickedCount[kLeft] == 1) first_clicked.clear();
  // What the player has scrolled there they have seen: the next click is a first one.
  if (WillScroll(GImGui->HoveredWindow)) io.MouseClickedTime[kLeft] = -io.MouseDoubleClickTime;
  const bool clicks_again = io.MouseClickedLastCount[kLeft] > 1 && (io.MouseDown[kLeft] || io.MouseReleased[kLeft]);
  if (!clicks_again || std::ranges::all_of(first_clicked, IsStillThere)) return;
  io.MouseDown[kLeft] = io.MouseClicked[kLeft] = io.MouseDoubleClicked[kLeft] = io.MouseReleased[kLeft] = false;
  io.MouseClickedCount[kLeft] = 0;
  io.MouseClickedTime[kLeft] -= io.MouseDoubleClickTime / 3;  // who goes on a little slower sees what is there
  io.MouseDownDuration[kLeft] = -1.0f;
  if (GImGui->ActiveIdMouseButton == kLeft) ImGui::ClearActiveID();
}

void DropSecondClick() { first_clicked.assign(1, {}); }  // something that is never drawn

bool IsQuickClick() { return !IsLeftMouseUp() && pause <= ImGui::GetIO().MouseDoubleClickTime; }

}  // namespace launcher::ui
