// Plain answers for what is not built yet. Each function leaves this file when its own arrives.
#include "launcher/parts/unfinished_page.h"
#include "launcher/profiles/profiles.h"
#include "launcher/shell/pages.h"
#include "launcher/ui/kit.h"
#include "profile_store/store.h"

namespace launcher {

// Only the store is filled here: no popup opens and no other read begins.
void App::LoadProfiles() { store = profile_store::Load(); }
void App::LoadProfileGames() {}
void App::PollProfileGames() {}
void App::StartPlayTime() {}
void App::CountPlayTime() {}
void App::EndPlayTime(bool) {}
void App::ProfilesPage(const ImRect& rect) { DrawUnfinishedPage(*this, rect); }
void App::ProfilePage(const ImRect& rect) { DrawUnfinishedPage(*this, rect); }
void App::ProfileGamePage(const ImRect& rect) { DrawUnfinishedPage(*this, rect); }
void App::ProfileEditPage(const ImRect& rect) { DrawUnfinishedPage(*this, rect); }
void App::ProfilesPopup(ImVec2) {}
// Whole minutes, cut off: 119 s is 1 min and 59 s is 0 min.
std::string App::PlayTimeText(int64_t seconds) const { return std::to_string(seconds / 60) + " min"; }
// Every time but 0 is today, however long ago.
std::string App::DayText(int64_t time) const { return strings[time == 0 ? text::kNever : text::kToday]; }
ui::Texture* App::ProfilePhoto(const profile_store::Profile&) { return nullptr; }
// The unnamed arguments are ignored, so all avatars of one size look alike.
void DrawAvatar(const ImVec2& position, float size, std::string_view, ui::Texture*, int32_t) {
  const ImVec2 diagonal = ImVec2(1.0f, 1.0f) * ui::Scaled(size);
  ui::FillRect({position, position + diagonal}, ui::colours::kField, size / 2);
}

Hints ProfilesHints(const App& app) {
  using enum HintGlyph;
  return MakeHints(
      app, {{kA, text::kHintUseProfile}, {kX, text::kEdit}, {kY, text::kProfilesCreate}, {kB, text::kHintBack}});
}

Hints ProfileHints(const App& app) {
  using enum HintGlyph;
  Hints hints = MakeHints(app, {{kA, text::kHintSelect}, {kX, text::kEditProfile}, {kB, text::kHintBack}});
  // Select must stay the first hint, since the summary drops it by its place.
  if (app.profiles.section == ProfileSection::kSummary) hints.erase(hints.begin());
  return hints;
}

Hints ProfileGameHints(const App& app) {
  using enum HintGlyph;
  return MakeHints(app, {{kA, text::kHintPin}, {kX, text::kFilter}, {kB, text::kBackToGames}});
}

Hints ProfileEditHints(const App& app) {
  using enum HintGlyph;
  // No id in edited means that the page makes a new profile, so A creates instead of saving.
  const text::Id accept = app.profiles.edited.empty() ? text::kProfilesCreate : text::kSave;
  return MakeHints(app, {{kA, accept}, {kArrows, text::kHintChoose}, {kB, text::kCancel}});
}

Hints ProfilesPopupHints(const App& app) {
  using enum HintGlyph;
  // The choice between two sets of data has no cancel among its hints, unlike the creation below.
  if (app.profiles.popup == ProfilesPopupState::kChoosingData) return MakeHints(app, {{kA, text::kHintSelect}});
  Hints hints = MakeHints(app, {{kA, text::kCreateProfile}, {kArrows, text::kHintChoose}, {kB, text::kCancel}});
  // Cancel must stay the last hint: it is taken off by its place when the creation can't be
  // cancelled.
  if (app.profiles.first_profile) hints.pop_back();
  return hints;
}

}  // namespace launcher
