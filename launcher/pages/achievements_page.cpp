// The game's achievements: how many are unlocked, a grid of cards and a line on the selected one.
#include "launcher/pages/achievements_page.h"

#include <algorithm>
#include <cmath>

#include "launcher/parts/filter_tabs.h"
#include "launcher/parts/lost_focus.h"
#include "launcher/parts/page_title.h"
#include "launcher/parts/status_card.h"
#include "launcher/shell/pages.h"
#include "launcher/texts/fill.h"
#include "launcher/ui/kit.h"

namespace launcher {

namespace {

namespace colours = ui::colours;
using ui::DrawTextOnLine;
using ui::Scaled;

constexpr size_t kColumns = 4;

constexpr ui::TextStyle kNumber{ui::kSemiBold, 16.0f};
constexpr ui::TextStyle kTotal{ui::kRegular, 16.0f};
constexpr ui::TextStyle kEmptyTitle{ui::kSemiBold, 18.0f};
constexpr ui::TextStyle kBody{ui::kRegular, 15.0f};
constexpr ui::TextStyle kLabel{ui::kSemiBold, 17.0f};
constexpr ui::TextStyle kSmall{ui::kRegular, 14.0f};
constexpr ui::TextStyle kScore{ui::kDisplayMedium, 20.0f, 0.01f};

// Lives for one frame: App::AchievementsPage builds it, calls Draw once and drops it. What has to
// outlast the frame, such as the filter, the selection and the revealed secrets, is therefore kept
// in state_.
class AchievementsFrame {
 public:
  AchievementsFrame(App& app, const ImRect& rect)
      : app_(app),
        state_(app.achievements_page),
        rect_(rect),
        left_(InsideMargins(rect).Min.x),
        right_(InsideMargins(rect).Max.x) {}

  void Draw() {
    // Cleared before anything is drawn, because DrawCard sets it only for a focused secret card.
    // Without this the footer would go on offering to reveal or hide after the focus had left that
    // card.
    state_.focus_kind = FocusedSecret::kNone;
    const TitleLine title = DrawPageTitle(rect_, Text(text::kAchievements));
    // The methods called below read app_.achievements and its items without a check, so this
    // return is what guarantees them a list with at least one entry.
    if (!app_.achievements || app_.achievements->items.empty()) return DrawEmptyPage();
    DrawSummary(title);
    ChooseFilter(title);
    const std::vector<size_t> shown = ShownAchievements(*app_.achievements, state_.filter);
    // Runs after the filter and before the grid, so that both the cards and the details line see a
    // valid index. The initial SIZE_MAX is never found and so becomes the first shown card; a
    // filter without cards gives 0, which still exists because the list is not empty.
    if (std::ranges::find(shown, state_.selected) == shown.end()) state_.selected = shown.empty() ? 0 : shown.front();
    if (shown.empty()) {
      const char* none = Text(text::kNoAchievementsInList);
      const float x = (left_ + right_ - ui::MeasureText(kBody, none).x) / 2;
      ui::DrawText(kBody, {x, rect_.Min.y + Scaled(96.0f + 40.0f)}, colours::kMutedText, none);
    } else {
      DrawGrid(shown);
    }
    DrawDetails(Items()[state_.selected]);
  }

 private:
  const char* Text(text::Id id) const { return app_.strings[id]; }
  const std::vector<Achievement>& Items() const { return app_.achievements->items; }
  bool IsRevealed(const Achievement& achievement) const { return state_.revealed.contains(achievement.id); }

  void DrawEmptyPage() const {
    const float middle = (left_ + right_) / 2;
    const float wrap = Scaled(520.0f);
    const char* text = Text(text::kNoAchievementsYetHelp);
    // A first pass that only measures: the height is needed to centre the block before any of it
    // can be placed. Width and line spacing must be the same as in the drawing call at the end.
    const float text_height = ui::DrawWrappedText(kBody, {}, wrap, 1.5f, 0, text, false);
    const float height = Scaled(40.0f + 18.0f + 8.0f) + ui::LineHeight(kEmptyTitle) + text_height;
    float y = (rect_.Min.y + rect_.Max.y - height) / 2;
    ui::DrawIcon(ui::kIconTrophy, {middle - Scaled(20.0f), y}, 40.0f, colours::kDimText, 1.6f);
    y += Scaled(40.0f + 18.0f);
    const char* title = Text(text::kNoAchievementsYet);
    ui::DrawText(kEmptyTitle, {middle - ui::MeasureText(kEmptyTitle, title).x / 2, y}, colours::kText, title);
    y += ui::LineHeight(kEmptyTitle) + Scaled(8.0f);
    ui::DrawWrappedText(kBody, {middle - wrap / 2, y}, wrap, 1.5f, colours::kMutedText, text, true, 0.5f);
  }

  void DrawSummary(const TitleLine& title) const {
    const AchievementList& list = *app_.achievements;
    const float gap = Scaled(20.0f), middle = title.middle;
    float x = title.end + Scaled(48.0f);
    // Each call starts where the last one ended and leaves x one gap further on, so the order of
    // the calls is the order on the screen, and the progress bar begins at the final x.
    const auto pair = [&](int32_t number, const std::string& total) {
      x = DrawTextOnLine(kNumber, x, middle, colours::kText, std::to_string(number));
      x = DrawTextOnLine(kTotal, x, middle, colours::kMutedText, " / " + total) + gap;
    };
    pair(list.unlocked_count, std::to_string(list.items.size()));
    pair(list.unlocked_gamerscore, std::to_string(list.total_gamerscore) + " G");
    const auto unlocked = static_cast<float>(list.unlocked_gamerscore);
    // A list without any gamerscore would divide by zero, so it counts as 0. With 333 of 1000 the
    // fraction is 0.333, and the text after the bar is rounded to 33 %.
    const float fraction = list.total_gamerscore ? unlocked / static_cast<float>(list.total_gamerscore) : 0.0f;
    const ImRect bar(x, middle - Scaled(3.0f), x + Scaled(200.0f), middle + Scaled(3.0f));
    ui::DrawProgress(bar, fraction, colours::kField, colours::kAccent);
    DrawTextOnLine(kTotal, bar.Max.x + gap, middle, colours::kMutedText, Fill("%ld %%", std::lround(fraction * 100)));
  }

  void ChooseFilter(const TitleLine& title) {
    const int32_t unlocked = app_.achievements->unlocked_count;
    // The order has to match the values of AchievementFilter, because the filter goes into
    // FilterTabs as a number and the returned number is cast straight back.
    const FilterTab tabs[] = {
        {Text(text::kFilterAll)},
        {LabelWithoutCount(Text(text::kAchievementsUnlockedCount)), std::to_string(unlocked)},
        {LabelWithoutCount(Text(text::kAchievementsLockedCount)), std::to_string(Items().size() - unlocked)},
    };
    state_.filter = AchievementFilter{FilterTabs(tabs, static_cast<int32_t>(state_.filter), {right_, title.middle})};
  }

  void DrawGrid(const std::vector<size_t>& shown) {
    const float gap = Scaled(16.0f);
    // Four cards have three gaps between them, so the 3 has to change together with kColumns. At
    // scale 1 a room of 1250 gives (1250 - 48) / 4 = 300.5, rounded down to 300 to keep the row
    // inside the margins.
    const float width = std::floor((right_ - left_ - 3 * gap) / kColumns);
    const float height = Scaled(100.0f);
    const float pitch = height + gap;
    ui::BeginScrollArea("##achievements",
                        {left_, rect_.Min.y + Scaled(96.0f), right_ + gap, rect_.Max.y - Scaled(92.0f)});
    const ImVec2 origin = ImGui::GetCursorScreenPos();
    for (size_t card = 0; card < shown.size(); ++card) {
      // Card 5 stands in column 5 % 4 = 1 and row 5 / 4 = 1, so it is the second card of the
      // second row.
      const ImVec2 corner = origin + ImVec2((card % kColumns) * (width + gap), (card / kColumns) * pitch);
      DrawCard(shown[card], {corner, corner + ImVec2(width, height)});
    }
    // Rounds up, so nine cards need (9 + 3) / 4 = 3 rows. The cards are placed by absolute
    // positions; the Dummy below gives the scroll area its content size, without a gap after the
    // last row.
    const size_t rows = (shown.size() + kColumns - 1) / kColumns;
    ImGui::SetCursorScreenPos(origin);
    ImGui::Dummy({width, rows * pitch - gap});
    ui::EndScrollArea();
  }

  void DrawCard(size_t index, const ImRect& rect) {
    const Achievement& achievement = Items()[index];
    // The id comes from the achievement and not from its place in the grid, so a card remains the
    // same item when another filter moves it.
    ImGui::PushID(static_cast<int>(achievement.id));
    const ImGuiID id = ImGui::GetID("##card");
    const uint32_t item = ui::ItemBehavior(id, rect);
    ImGui::PopID();
    const bool pressed = item & ui::kItemPressed;
    const bool focused = item & ui::kItemFocused;
    // Read before the next statement can change the selection; otherwise the first click on a
    // secret card would already count as a click on a selected one and reveal it.
    const bool was_selected = state_.selected == index;
    // A mouse button that goes down gives the card Dear ImGui's focus too: only one that shows selects it.
    if (pressed || focused) state_.selected = index;
    const bool selected = state_.selected == index;
    // If a later card takes the selection during this loop, the card selected before has already
    // passed here too; the later id then overwrites the earlier one.
    if (selected) app_.first_focusable = id;
    if (selected && IsSecret(achievement)) {
      // The mouse selects a secret card first; a press on the focused card reveals it at once.
      if (pressed && (was_selected || ui::IsLeftMouseUp())) ToggleSecret(achievement);
      // Comes after the toggle, as does the card's revealed flag below, so the footer and the
      // picture show the new state in the same frame.
      if (focused) state_.focus_kind = IsRevealed(achievement) ? FocusedSecret::kRevealed : FocusedSecret::kHidden;
    }
    const AchievementCard card = {.icon = app_.AchievementIcon(index),
                                  .revealed = IsRevealed(achievement),
                                  .selected = selected,
                                  .hovered = (item & ui::kItemHovered) != 0,
                                  .focused = focused};
    DrawAchievementCard(app_, achievement, card, rect);
  }

  void ToggleSecret(const Achievement& achievement) {
    // erase returns how many ids it removed: 1 means that the secret was revealed and is now
    // hidden, 0 that it has to be added.
    if (!state_.revealed.erase(achievement.id)) state_.revealed.insert(achievement.id);
  }

  // Laid out from the right: the score first, then the status beside it, and the title and
  // description share what is left.
  void DrawDetails(const Achievement& achievement) const {
    const float top = rect_.Max.y - Scaled(68.0f);
    const float middle = top + Scaled(28.0f);
    DrawRule({left_, top}, right_ - left_);
    const std::string score = std::to_string(achievement.gamerscore) + " G";
    const float score_x = right_ - ui::MeasureText(kScore, score).x;
    DrawTextOnLine(kScore, score_x, middle, colours::kSecondaryText, score);
    const std::string status = achievement.unlock_time ? UnlockedText(app_, achievement) : Text(text::kStillLocked);
    const float status_x = score_x - Scaled(18.0f) - ui::MeasureText(kSmall, status).x;
    DrawTextOnLine(kSmall, status_x, middle, colours::kDimText, status);

    const auto [title, description] = TextsOf(app_, achievement, IsRevealed(achievement));
    // The title gets at most 45 percent of the room before the status, 450 of 1000 for example. It
    // is shortened first because its end decides where the description starts and how much of that
    // fits.
    const std::string short_title = ui::Ellipsize(kLabel, title, 0.45f * (status_x - left_));
    const float x = DrawTextOnLine(kLabel, left_, middle, colours::kText, short_title) + Scaled(16.0f);
    DrawTextOnLine(kBody, x, middle, colours::kMutedText,
                   ui::Ellipsize(kBody, description, status_x - Scaled(24.0f) - x));
  }

  App& app_;
  AchievementsPageState& state_;
  // The whole page, from which heights are measured; left_ and right_ already lie inside the
  // margins.
  const ImRect rect_;
  const float left_;
  const float right_;
};

}  // namespace

Hints AchievementsHints(const App& app) {
  using enum HintGlyph;
  Hints hints = MakeHints(app, {{kA, text::kRevealSecret}, {kX, text::kFilter}, {kB, text::kHintBack}});
  // This line and the next rely on the hint for A being the first in the list above.
  if (app.achievements_page.focus_kind == FocusedSecret::kRevealed) hints[0].label = app.strings[text::kHideAgain];
  if (app.achievements_page.focus_kind == FocusedSecret::kNone) hints.erase(hints.begin());
  return hints;
}

void App::AchievementsPage(const ImRect& rect) {
  AchievementsFrame(*this, rect).Draw();
  FindLostFocus(*this);
}

}  // namespace launcher
