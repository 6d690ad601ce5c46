// The current player's own page: who they are at the top, and below it what they have done lately or their games.
#include "launcher/pages/profile_page.h"

#include "launcher/pages/profile_look.h"
#include "launcher/parts/page_title.h"
#include "launcher/profiles/avatars.h"
#include "launcher/profiles/profiles.h"
#include "launcher/shell/pages.h"
#include "launcher/texts/fill.h"

namespace launcher {
namespace {

namespace colours = ui::colours;
using ui::Scaled;

// The header is laid out from right to left: each part returns where it begins, and the next one
// ends a space before that. Longer words on the button or the tabs therefore leave less room for
// the player's name.
class ProfileFrame {
 public:
  ProfileFrame(App& app, const profile_store::Profile& profile, const ImRect& rect)
      : app_(app), profile_(profile), rect_(rect), inside_(InsideMargins(rect)) {}

  void Draw() {
    // Read once for the whole drawing, so the button's state and the X key below agree.
    const bool writable = app_.store.Writable();
    const float edit_left = DrawEditButton(writable);
    const float tabs_left = DrawTabs(edit_left - Scaled(40.0f));
    DrawPlayer(tabs_left - Scaled(24.0f));
    // Read after DrawTabs, which may just have changed it, so a pressed tab shows its section in
    // the same drawing.
    const bool summary = app_.profiles.section == ProfileSection::kSummary;
    // Until the games have been read the header stands alone, and neither section has to deal with
    // a half-filled list.
    if (AreGamesRead(app_)) {
      const float top = rect_.Min.y + Scaled(summary ? 142.0f : 160.0f);
      const ImRect section(inside_.Min.x, top, inside_.Max.x, rect_.Max.y - Scaled(summary ? 28.0f : 20.0f));
      summary ? DrawProfileSummary(app_, section) : DrawProfileGames(app_, section);
    }
    // Both ways of editing need a writable store: the button is disabled without one, and the key
    // is tested here. The call comes last, after the drawing that reads profile_.
    if (edit_ || (writable && ui::PageActionPressed(ui::kActionX))) app_.EditProfile();
  }

 private:
  // Returns where the button begins.
  float DrawEditButton(bool writable) {
    constexpr ui::ButtonStyle kStyle = profile_look::StandardButton(ui::kButtonSecondary, 'X');
    const char* const label = app_.strings[text::kEditProfile];
    const ImVec2 position(inside_.Max.x - ui::SheetButtonWidth(kStyle, label), rect_.Min.y + Scaled(32.0f));
    edit_ = ui::SheetButton("##profile_edit", position, kStyle, label, writable) & ui::kItemPressed;
    // Must follow the button directly, as it takes the id of the last item. The games section is
    // drawn later and replaces it with its first row's button when there are games.
    app_.first_focusable = ImGui::GetItemID();
    return position.x;
  }

  // Between the shoulder buttons that go from one to the other. Returns where they begin.
  float DrawTabs(float right) {
    constexpr float kGlyph = 22.0f, kGlyphGap = 14.0f, kTabGap = 30.0f;
    // The lambda changes the parameter right itself, so each call and each DrawTab continues from
    // where the last part began. Drawn in this order, the row reads on screen: previous, summary,
    // games, next.
    const auto draw_glyph = [&](ui::Action action) {
      right -= ui::GlyphWidth(action, kGlyph);
      ui::DrawGlyph(action, {right, Middle() - Scaled(kGlyph * 0.5f)}, kGlyph);
    };
    draw_glyph(ui::kActionNext);
    right = DrawTab(ProfileSection::kMyGames, text::kProfileGames, right - Scaled(kGlyphGap));
    right = DrawTab(ProfileSection::kSummary, text::kProfileSummary, right - Scaled(kTabGap)) - Scaled(kGlyphGap);
    draw_glyph(ui::kActionPrevious);
    return right;
  }

  // Returns where it begins.
  float DrawTab(ProfileSection section, text::Id label, float right) {
    constexpr ui::TextStyle kStyle = {ui::kSemiBold, 18.0f};
    constexpr float kHalfHeight = 20.0f, kUnderline = 3.0f;
    const char* const words = app_.strings[label];
    const ImRect tab(right - ui::MeasureText(kStyle, words).x, Middle() - Scaled(kHalfHeight), right,
                     Middle() + Scaled(kHalfHeight));
    // Both tabs use the same item name, so the section's number keeps their ids apart.
    ImGui::PushID(static_cast<int>(section));
    // Keeps the tabs out of ImGui's keyboard and gamepad navigation. Each push needs its pop
    // before the function goes on.
    ImGui::PushItemFlag(ImGuiItemFlags_NoNav, true);
    const uint32_t flags = ui::ItemBehavior("##section", tab);
    ImGui::PopItemFlag();
    ImGui::PopID();
    const bool shown = app_.profiles.section == section;
    const uint32_t colour = flags & ui::kItemHovered ? colours::kSecondaryText : colours::kMutedText;
    ui::DrawTextOnLine(kStyle, tab.Min.x, Middle(), shown ? colours::kText : colour, words);
    if (shown) {
      ui::FillRect({tab.Min.x, tab.Max.y - Scaled(kUnderline), tab.Max.x, tab.Max.y}, colours::kAccent, kUnderline,
                   ImDrawFlags_RoundCornersTop);
    }
    // The colour and underline above were settled with the old section, so they follow at the next
    // drawing, while Draw already picks the new section.
    if (flags & ui::kItemPressed) app_.profiles.section = section;
    return tab.Min.x;
  }

  void DrawPlayer(float right) const {
    constexpr ui::TextStyle kMotto = {ui::kRegular, 15.0f};
    const auto at = [&](float top) { return ImVec2(rect_.Min.x + Scaled(156.0f), rect_.Min.y + Scaled(top)); };
    DrawAvatar({inside_.Min.x, rect_.Min.y + Scaled(22.0f)}, 80.0f, profile_.avatar, app_.ProfilePhoto(profile_),
               profile_.color);
    // What remains between the text's left edge, 156 from the page's, and the space before the
    // tabs. The name and the motto are both cut to it.
    const float width = right - at(0.0f).x;
    ui::DrawText(profile_look::kTitle, at(14.0f), colours::kText,
                 ui::Ellipsize(profile_look::kTitle, profile_.name, width), Scaled(profile_look::kTitleHeight));
    ui::DrawText(kMotto, at(64.0f), colours::kMutedText, ui::Ellipsize(kMotto, profile_.motto, width));
    DrawLevel(at(94.0f));
  }

  void DrawLevel(ImVec2 position) const {
    constexpr ui::TextStyle kLevel = {ui::kSemiBold, 14.0f}, kPoints = {ui::kRegular, 14.0f};
    constexpr float kGap = 12.0f;
    // A level spans 100 points and the bar shows the part reached within it: a score of 1234 gives
    // 34 points and fills 0.34 of the bar.
    const int32_t score = ScoreOf(app_, profile_.id), points = score % 100;
    const float middle = position.y + ui::LineHeight(kLevel) * 0.5f;
    const std::string level = Fill(app_.strings[text::kLevelNumber], LevelOf(score));
    const float bar_left =
        ui::DrawTextOnLine(kLevel, position.x, middle, colours::kSecondaryText, level) + Scaled(kGap);
    const ImRect bar(bar_left, middle - Scaled(3.0f), bar_left + Scaled(160.0f), middle + Scaled(3.0f));
    ui::DrawProgress(bar, static_cast<float>(points) / 100.0f, colours::kField, colours::kAccent);
    ui::DrawTextOnLine(kPoints, bar.Max.x + Scaled(kGap), middle, colours::kDimText,
                       std::to_string(points) + " / 100 XP");
  }

  // 54 is the edit button's top of 32 plus half its height of 44, so moving or resizing that
  // button means changing this too.
  float Middle() const { return rect_.Min.y + Scaled(54.0f); }  // of the buttons at the top

  App& app_;
  const profile_store::Profile& profile_;
  const ImRect rect_;
  const ImRect inside_;
  bool edit_ = false;
};

}  // namespace

// The summary has no use for the select hint, which is dropped by position. The A entry must
// therefore stay first in the list.
Hints ProfileHints(const App& app) {
  using enum HintGlyph;
  Hints hints = MakeHints(app, {{kA, text::kHintSelect}, {kX, text::kEditProfile}, {kB, text::kHintBack}});
  if (app.profiles.section == ProfileSection::kSummary) hints.erase(hints.begin());
  return hints;
}

// Without a current profile there is nothing to show, so the Play page takes over. The frame keeps
// a reference to the profile, and the summary's showcase reads store.Current() without a test of
// its own, so both depend on this check.
void App::ProfilePage(const ImRect& rect) {
  if (const profile_store::Profile* const profile = store.Current())
    ProfileFrame(*this, *profile, rect).Draw();
  else
    SetPage(kPlayPage, false);
}

}  // namespace launcher
