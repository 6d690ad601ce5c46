/*
 * Lists the title's achievements with their pictures, points and dates, under a bar for the share
 * unlocked. The constructor takes the list once, puts it in order, adds up the points and loads
 * the pictures; Draw only reads that state. An achievement unlocked while the dialog is open
 * therefore appears there only when a new dialog is made.
 */
#include <windows.h>

#include <fmt/format.h>

#include <algorithm>
#include <map>

#include "rex/filesystem.h"
#include "rex/ui/dialogs.h"
#include "widgets.h"

namespace rex::ui {
namespace {

constexpr float kIconSize = 56;

// Takes a time in UTC and gives the user's short date in the local time zone, which near midnight
// can be the day before or after. Without a time, or when a conversion fails, the text is empty.
std::string LocalDate(int64_t filetime) {
  if (filetime <= 0) return {};
  const FILETIME utc{static_cast<DWORD>(filetime), static_cast<DWORD>(filetime >> 32)};
  SYSTEMTIME time, local;
  wchar_t date[80];
  if (!FileTimeToSystemTime(&utc, &time) || !SystemTimeToTzSpecificLocalTime(nullptr, &time, &local)) return {};
  const int length = GetDateFormatEx(LOCALE_NAME_USER_DEFAULT, DATE_SHORTDATE, &local, nullptr, date, 80, nullptr);
  // The length includes the closing zero, so 0 can only mean failure.
  return length > 0 ? path_to_utf8(date) : std::string();
}

}  // namespace

struct AchievementsOverlayDialog::State {
  std::vector<system::Achievement> achievements;  // unlocked ones first
  std::map<uint32_t, std::shared_ptr<ImTextureData>> icons;
  uint32_t score = 0;
  uint32_t total_score = 0;
  size_t unlocked = 0;

  void DrawIcon(const system::Achievement& achievement, float size);
};

AchievementsOverlayDialog::AchievementsOverlayDialog(ImGuiDrawer* drawer, ImmediateDrawer*, Runtime*,
                                                     system::AchievementManager* achievements)
    : ImGuiDialog(drawer), state_(std::make_unique<State>()) {
  // Without a manager the list stays empty, and Draw says that there are no achievements.
  if (achievements) state_->achievements = achievements->GetTitleAchievements();
  // Stable, so that both the unlocked and the locked ones keep the manager's order among
  // themselves.
  std::ranges::stable_partition(state_->achievements, &system::Achievement::unlocked);
  for (const system::Achievement& achievement : state_->achievements) {
    state_->total_score += achievement.gamerscore;
    state_->score += achievement.unlocked ? achievement.gamerscore : 0;
    state_->unlocked += achievement.unlocked;
    // Entered even when there is no picture; DrawIcon then finds null and draws a faint square.
    state_->icons[achievement.id] = drawer->LoadPicture(achievement.icon);
  }
}

AchievementsOverlayDialog::~AchievementsOverlayDialog() = default;

void AchievementsOverlayDialog::State::DrawIcon(const system::Achievement& achievement, float size) {
  const ImVec2 corner = ImGui::GetCursorScreenPos();
  // Locked achievements keep their picture, but faded.
  const float alpha = achievement.unlocked ? 1.0f : 0.35f;
  ImDrawList& list = *ImGui::GetWindowDrawList();
  const auto& icon = icons[achievement.id];
  if (icon) {
    list.AddImageRounded(icon->GetTexRef(), corner, {corner.x + size, corner.y + size}, {0, 0}, {1, 1},
                         ImGui::GetColorU32({1, 1, 1, alpha}), size * 0.12f);
  } else {
    list.AddRectFilled(corner, {corner.x + size, corner.y + size}, ImGui::GetColorU32({1, 1, 1, 0.08f}), size * 0.12f);
  }
  // Drawing into the list doesn't move ImGui's cursor. This claims the square, so that SameLine
  // puts the text beside it.
  ImGui::Dummy({size, size});
}

void AchievementsOverlayDialog::Draw(ImGuiIO&) {
  constexpr uint32_t kShownWhileLocked = 8;
  State& state = *state_;
  const float scale = drawer_->scale();
  const ImVec4 accent = drawer_->style().accent;
  BeginPanel(*drawer_, "##achievements", "Achievements",
             fmt::format("{} of {}   ·   {} of {} G", state.unlocked, state.achievements.size(), state.score,
                         state.total_score),
             {760, 580});
  // An empty list would divide by zero. Otherwise 10 unlocked of 40 give 0.25.
  const float share = state.achievements.empty()
                          ? 0.0f
                          : static_cast<float>(state.unlocked) / static_cast<float>(state.achievements.size());
  ImGui::ProgressBar(share, {-1, 6 * scale}, "");
  ImGui::BeginChild("list", {0, 0}, ImGuiChildFlags_AlwaysUseWindowPadding);
  if (state.achievements.empty()) DimmedText("This title has no achievements.");
  for (const system::Achievement& achievement : state.achievements) {
    // Locked and without the flag bit 8: flags of 4 make a locked achievement secret, flags of 12
    // don't. Its label and description are withheld, while its points and faded picture still
    // show.
    const bool secret = !achievement.unlocked && !(achievement.flags & kShownWhileLocked);
    state.DrawIcon(achievement, kIconSize * scale);
    ImGui::SameLine(0, 14 * scale);
    ImGui::BeginGroup();
    Heading(*drawer_, secret ? "Secret achievement" : achievement.label.c_str(), 19);
    TextAtRight(fmt::format("{} G", achievement.gamerscore),
                achievement.unlocked ? accent : ImGui::GetStyleColorVec4(ImGuiCol_TextDisabled));
    // Each branch is made a string_view, which gives the three one type without copying the
    // descriptions. They are used only within this call.
    DimmedText(secret                 ? std::string_view("Play on to find out.")
               : achievement.unlocked ? std::string_view(achievement.description)
                                      : std::string_view(achievement.unachieved_description));
    if (achievement.unlocked)
      TextAtRight(LocalDate(achievement.unlock_time), ImGui::GetStyleColorVec4(ImGuiCol_TextDisabled));
    ImGui::EndGroup();
    ImGui::Separator();
  }
  // ImGui wants EndChild for each BeginChild, whatever that returned, and before the End of the
  // window around it.
  ImGui::EndChild();
  ImGui::End();
}

}  // namespace rex::ui
