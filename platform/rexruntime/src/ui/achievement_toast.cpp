/*
 * Shows unlocked achievements one at a time in a rounded panel that slides in from the top.
 * OnAchievement only queues a copy and asks for a drawing. Draw, on the UI thread, takes the next
 * one from the queue when none is shown or the time of the current one is up. While the panel
 * slides, Draw itself asks for the next frame.
 */
#include <fmt/format.h>

#include <algorithm>
#include <chrono>
#include <deque>
#include <mutex>

#include "rex/ui/dialogs.h"
#include "widgets.h"

namespace rex::ui {
namespace {

using Clock = std::chrono::steady_clock;

// Includes both slides: the panel rests from 0.35 to 4.65 seconds.
constexpr float kShownSeconds = 5.0f;
constexpr float kSlideSeconds = 0.35f;
constexpr float kHeight = 84;
constexpr float kIconSize = 56;

}  // namespace

struct AchievementToastDialog::State {
  std::mutex mutex;  // guards waiting
  std::deque<system::Achievement> waiting;

  // UI thread only.
  std::optional<system::Achievement> shown;
  std::shared_ptr<ImTextureData> icon;
  Clock::time_point since;

  bool ShowNext(ImGuiDrawer& drawer);
};

AchievementToastDialog::AchievementToastDialog(ImGuiDrawer* drawer, ImmediateDrawer*, Runtime*)
    : AchievementNotificationDialog(drawer), state_(std::make_unique<State>()) {}

AchievementToastDialog::~AchievementToastDialog() = default;

void AchievementToastDialog::OnAchievement(const system::Achievement& achievement) {
  {
    // The block ends the lock before RequestDraw is called.
    std::lock_guard lock(state_->mutex);
    state_->waiting.push_back(achievement);
  }
  drawer_->RequestDraw();
}

bool AchievementToastDialog::State::ShowNext(ImGuiDrawer& drawer) {
  // Cleared before the queue is looked at, so that an empty queue also takes the old panel away.
  shown.reset();
  icon.reset();
  std::lock_guard lock(mutex);
  if (waiting.empty()) return false;
  shown = std::move(waiting.front());
  waiting.pop_front();
  icon = drawer.LoadPicture(shown->icon);
  since = Clock::now();
  return true;
}

void AchievementToastDialog::Draw(ImGuiIO& io) {
  State& state = *state_;
  float seconds = std::chrono::duration<float>(Clock::now() - state.since).count();
  // Until something has been shown, `since` means nothing, and `shown` decides.
  if (!state.shown || seconds >= kShownSeconds) {
    if (!state.ShowNext(*drawer_)) return;
    seconds = 0;
  }
  const float scale = drawer_->scale();
  // Rises from 0 to 1 in the first 0.35 seconds and falls back in the last: 0.2 both at 0.07 and
  // at 4.93 seconds.
  const float edge = std::clamp(std::min(seconds, kShownSeconds - seconds) / kSlideSeconds, 0.0f, 1.0f);
  // Fast at first, then slowing into place: an edge of 0.2 gives 0.36. This is the opacity and
  // also the way down. At 0 the panel's bottom lies on the screen's upper edge; at 1 it is 112
  // units below, with the top at 28.
  const float shown = 1 - (1 - edge) * (1 - edge);

  const std::string title = fmt::format("Achievement unlocked   ·   {} G", state.shown->gamerscore);
  // Measured in the size that Heading draws the label with below; the two must stay equal for the
  // text to fit.
  ImGui::PushFont(drawer_->heading_font(), 21);
  const float label_width = ImGui::CalcTextSize(state.shown->label.c_str()).x;
  ImGui::PopFont();
  const float text_width = std::max(label_width, ImGui::CalcTextSize(title.c_str()).x);
  const float width = text_width + (kIconSize + 14 + 14 + 28) * scale;
  // At the top, where no game has its notes.
  ImGui::SetNextWindowPos({io.DisplaySize.x / 2, (kHeight + 28) * scale * shown}, ImGuiCond_Always, {0.5f, 1});
  ImGui::SetNextWindowSize({width, kHeight * scale});
  ImGui::PushStyleVar(ImGuiStyleVar_Alpha, shown);
  ImGui::PushStyleVar(ImGuiStyleVar_WindowRounding, kHeight / 2 * scale);
  // Padding of 14 above and below the icon of 56 makes up the height of 84.
  ImGui::PushStyleVar(ImGuiStyleVar_WindowPadding, ImVec2(14 * scale, 14 * scale));
  ImGui::PushStyleColor(ImGuiCol_WindowBg, drawer_->style().notice_background);
  ImGui::Begin("##achievement", nullptr,
               ImGuiWindowFlags_NoDecoration | ImGuiWindowFlags_NoInputs | ImGuiWindowFlags_NoNav |
                   ImGuiWindowFlags_NoFocusOnAppearing);

  const float size = kIconSize * scale;
  const ImVec2 corner = ImGui::GetCursorScreenPos();
  ImDrawList& list = *ImGui::GetWindowDrawList();
  if (state.icon) {
    // Rounding by half the size cuts the picture to a circle, like the disc that stands in for a
    // missing one.
    list.AddImageRounded(state.icon->GetTexRef(), corner, {corner.x + size, corner.y + size}, {0, 0}, {1, 1},
                         ImGui::GetColorU32({1, 1, 1, 1}), size / 2);
  } else {
    list.AddCircleFilled({corner.x + size / 2, corner.y + size / 2}, size / 2,
                         ImGui::GetColorU32(drawer_->style().accent));
  }
  ImGui::SetCursorScreenPos({corner.x + size + 14 * scale, corner.y + 4 * scale});
  ImGui::BeginGroup();
  ImGui::TextColored(drawer_->style().accent, "%s", title.c_str());
  ImGui::SetCursorPosY(ImGui::GetCursorPosY() - 4 * scale);
  Heading(*drawer_, state.shown->label.c_str(), 21);
  ImGui::EndGroup();

  ImGui::End();
  ImGui::PopStyleColor();
  // Three, for the opacity, rounding and padding pushed above; the count must follow any change
  // there.
  ImGui::PopStyleVar(3);
  const bool moves = edge < 1;
  if (moves) drawer_->RequestDraw();
}

}  // namespace rex::ui
