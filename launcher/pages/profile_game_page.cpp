// The achievements that the current player has in one game. Here they choose up to three that their profile shows.
#include <algorithm>
#include <array>
#include <cmath>

#include "launcher/pages/profile_look.h"
#include "launcher/parts/achievement_card.h"
#include "launcher/parts/filter_tabs.h"
#include "launcher/parts/lost_focus.h"
#include "launcher/parts/page_title.h"
#include "launcher/parts/status_card.h"
#include "launcher/profiles/profiles.h"
#include "launcher/shell/pages.h"
#include "launcher/texts/fill.h"

namespace launcher {
namespace {

namespace colours = ui::colours;
using profile_store::Profile;
using ui::Scaled;

// Holds for adding only: DrawCard lets a pinned achievement be taken off however many there are.
constexpr size_t kMostShown = 3;
// In the order of the tabs that DrawTabs makes. The index is turned into a filter and back, so a
// change here needs the same change there.
constexpr std::array kFilters = {AchievementFilter::kUnlocked, AchievementFilter::kLocked, AchievementFilter::kAll};

// How one card's star looks and whether a press on it has an effect. DrawCard works it out anew in
// each frame from the profile's showcase.
struct Pin {
  bool pinned = false;
  bool enabled = false;  // it can be changed
};

// The ring tells three states apart: pinned, under the mouse, neither. The star itself is paler
// when it can't be changed, and a pinned one has a stroke of nearly double the width. A pinned
// star keeps the accent colour even if it can't be changed.
void DrawStar(const ImRect& rect, const Pin& pin, bool hovered) {
  constexpr const char* kStar =
      "<path d='M12 3.2l2.7 5.6 6.1.8-4.5 4.2 1.1 6.1L12 17l-5.4 2.9 1.1-6.1-4.5-4.2 6.1-.8z'/>";
  const ImVec2 centre = rect.GetCenter();
  ImGui::GetWindowDrawList()->AddCircle(centre, Scaled(17.5f),
                                        pin.pinned ? colours::kAccent
                                        : hovered  ? colours::kDimText
                                                   : colours::kBorder,
                                        32, Scaled(1.0f));
  const uint32_t free_colour = pin.enabled ? colours::kMutedText : ui::WithAlpha(colours::kDimText, 0.5f);
  ui::DrawPathIcon("star", kStar, centre - ImVec2(1.0f, 1.0f) * Scaled(9.0f), 18.0f,
                   pin.pinned ? colours::kAccent : free_colour, pin.pinned ? 3.4f : 1.8f);
}

// What the card says, in three lines; the badge marks a secret that the player has found.
void DrawCardTexts(const App& app, const Achievement& achievement, float left, float right, float middle) {
  constexpr ui::TextStyle kTitle = {ui::kSemiBold, 16.0f}, kText = {ui::kRegular, 14.0f},
                          kStatus = {ui::kRegular, 13.0f};
  const bool unlocked = achievement.unlock_time != 0;
  const auto [title, description] = TextsOf(app, achievement);
  const std::string status = unlocked ? UnlockedText(app, achievement) : app.strings[text::kAchievementLocked];
  const float width = right - left;
  // The heights of the three lines together, halved, put the block's middle on the card's middle.
  float y = middle - (ui::LineHeight(kTitle) + ui::LineHeight(kText) + ui::LineHeight(kStatus)) * 0.5f;

  const float title_middle = y + ui::LineHeight(kTitle) * 0.5f;
  // DrawTextOnLine returns where the text ends, so the badge follows the shortened title and not
  // the full one.
  const float badge =
      ui::DrawTextOnLine(kTitle, left, title_middle, unlocked ? colours::kText : colours::kSecondaryText,
                         ui::Ellipsize(kTitle, title, width)) +
      Scaled(8.0f);
  const char* const secret = app.strings[text::kSecret];
  // The badge needs an unlocked achievement that isn't shown while locked, and room before
  // `right`. On a narrow card it is left out rather than drawn over the score.
  if (unlocked && !(achievement.flags & kShownWhileLocked) && badge + ui::BadgeWidth(secret) < right)
    ui::DrawBadge({badge, title_middle}, secret, false);
  y += ui::LineHeight(kTitle);
  ui::DrawText(kText, {left, y}, colours::kMutedText, ui::Ellipsize(kText, description, width));
  y += ui::LineHeight(kText);
  ui::DrawText(kStatus, {left, y}, colours::kDimText, ui::Ellipsize(kStatus, status, width));
}

// Returns whether the player asked to pin or unpin it. The mouse does that with the star, everything else on the card.
bool DrawPinCard(const App& app, const Achievement& achievement, ui::Texture* icon, const Pin& pin,
                 const ImRect& card) {
  constexpr ui::TextStyle kScore = {ui::kDisplayMedium, 20.0f, 0.01f};
  constexpr float kRounding = 12.0f, kStar = 18.0f, kIcon = 48.0f, kGap = 14.0f;
  const bool unlocked = achievement.unlock_time != 0;
  const float middle = card.GetCenter().y;
  const ImRect star(card.Max.x - Scaled(48.0f), middle - Scaled(kStar), card.Max.x - Scaled(12.0f),
                    middle + Scaled(kStar));
  // Each card uses the same two names, "star" and "card"; the achievement's id keeps their items
  // apart.
  ImGui::PushID(static_cast<int>(achievement.id));
  // Keyboard and gamepad skip the star and stop at the cards only, so each achievement is one
  // step.
  ImGui::PushItemFlag(ImGuiItemFlags_NoNav, true);
  // The star lies within the card's rectangle, so its item comes first: where two items overlap,
  // ImGui gives the mouse to the earlier one.
  const uint32_t star_flags = ui::ItemBehavior("star", star, pin.enabled);
  ImGui::PopItemFlag();
  const uint32_t flags = ui::ItemBehavior("card", card);
  ImGui::PopID();

  if (flags & ui::kItemFocused) {
    ui::HighlightRect(card, kRounding);
  } else {
    if (flags & ui::kItemHovered) ui::FillRect(card, ui::WithAlpha(0xFFFFFFFF, 0.03f), kRounding);
    DrawRule({card.Min.x, card.Max.y - ui::Snap(ui::Scale())}, card.GetWidth());
  }
  const ImVec2 icon_corner(card.Min.x + Scaled(12.0f), middle - Scaled(kIcon * 0.5f));
  const ImRect icon_rect(icon_corner, icon_corner + ImVec2(1.0f, 1.0f) * Scaled(kIcon));
  DrawAchievementIcon(icon, icon_rect, unlocked, IsSecret(achievement));
  DrawStar(star, pin, star_flags & ui::kItemHovered);
  const std::string score = std::to_string(achievement.gamerscore) + " G";
  // Laid out from the right: the star, the score to its left, and the texts get what remains
  // between the icon and the score.
  const float score_left = star.Min.x - Scaled(kGap) - ui::MeasureText(kScore, score).x;
  ui::DrawTextOnLine(kScore, score_left, middle, unlocked ? colours::kSecondaryText : colours::kDimText, score);
  DrawCardTexts(app, achievement, icon_rect.Max.x + Scaled(kGap), score_left - Scaled(kGap), middle);
  // A press on the star counts as it is, since ItemBehavior was told whether it is enabled. A
  // press on the card needs that test here, and it is dropped when it came from the left mouse
  // button, so a click beside the star changes nothing.
  return star_flags & ui::kItemPressed || (flags & ui::kItemPressed && pin.enabled && ui::IsLeftMouseUp());
}

// The page for a single frame. It works directly on the profile and the game that it is given, so
// a pin set on a card is in the profile at once, and the chosen filter goes into the state that
// outlives the frame.
class GameFrame {
 public:
  GameFrame(App& app, Profile& profile, ProfileGame& game, const ImRect& rect)
      : app_(app), state_(app.profiles), profile_(profile), game_(game), rect_(rect), inside_(InsideMargins(rect)) {}

  void Draw() {
    // The back button and the tabs come first because the title gets the room between them. The
    // tabs also have to be drawn before the list, which then shows a newly chosen filter in the
    // same frame.
    const float title_left = DrawBackButton() + Scaled(24.0f);
    const float tabs_left = DrawTabs();
    DrawTitle(title_left, tabs_left - Scaled(24.0f));
    if (game_.achievement_list) DrawList();
  }

 private:
  const char* Text(text::Id id) const { return app_.strings[id]; }

  // Returns where it ends.
  float DrawBackButton() {
    constexpr ui::ButtonStyle kStyle = profile_look::StandardButton(ui::kButtonSecondary, 'B');
    const char* const label = Text(text::kBackToGames);
    const ImVec2 position(inside_.Min.x, rect_.Min.y + Scaled(28.0f));
    // Asks the same question as DrawList, with the filter as it was before the tabs are drawn. A
    // game without a list, or a filter that matches nothing, leaves no cards to move to.
    const bool has_cards =
        game_.achievement_list && !ShownAchievements(*game_.achievement_list, state_.game_filter).empty();
    ImGui::PushItemFlag(ImGuiItemFlags_NoNav, has_cards);  // which take the focus; else there is only this
    const bool pressed = ui::SheetButton("##back", position, kStyle, label) & ui::kItemPressed;
    ImGui::PopItemFlag();
    if (pressed) {
      state_.section = ProfileSection::kMyGames;
      app_.SetPage(kProfilePage, false);
    }
    return position.x + ui::SheetButtonWidth(kStyle, label);
  }

  // Returns where they begin.
  float DrawTabs() {
    // Without a list both numbers are 0. The locked ones are what remains of Count: 12 unlocked of
    // 50 give 38.
    const int32_t unlocked = game_.achievement_list ? game_.achievement_list->unlocked_count : 0;
    const FilterTab tabs[] = {
        {LabelWithoutCount(Text(text::kAchievementsUnlockedCount)), std::to_string(unlocked)},
        {LabelWithoutCount(Text(text::kAchievementsLockedCount)), std::to_string(Count() - unlocked)},
        {Text(text::kFilterAll)},
    };
    float left = 0.0f;
    // The filter's place in kFilters is the tab's index; kAll, for example, gives 2. FilterTabs
    // returns the index to use from now on, which becomes the filter again.
    const auto chosen = static_cast<int32_t>(std::ranges::find(kFilters, state_.game_filter) - kFilters.begin());
    state_.game_filter = kFilters[FilterTabs(tabs, chosen, {inside_.Max.x, rect_.Min.y + Scaled(56.0f)},
                                             {.text_size = 18.0f, .height = 40.0f, .gap = 30.0f}, &left)];
    return left;
  }

  int32_t Count() const {
    return game_.achievement_list ? static_cast<int32_t>(game_.achievement_list->items.size()) : 0;
  }

  void DrawTitle(float left, float right) const {
    constexpr ui::TextStyle kTitle = {ui::kDisplaySemiBold, 40.0f, 0.015f}, kPercent = {ui::kSemiBold, 15.0f},
                            kRest = {ui::kRegular, 15.0f};
    ui::DrawText(kTitle, {left, rect_.Min.y + Scaled(14.0f)}, colours::kText,
                 ui::Ellipsize(kTitle, game_.game.name, right - left), Scaled(44.0f));
    // TotalsOf adds up a range of games; here the range is this one game.
    const ProfileTotals totals = TotalsOf({&game_, 1});
    const int32_t completion = CompletionOf(game_.achievement_list);
    const float line = rect_.Min.y + Scaled(64.0f) + ui::LineHeight(kPercent) * 0.5f;
    // The percentage has a style of its own, so the rest of the line goes on where it ends and is
    // shortened to what is left of the width.
    const float end = ui::DrawTextOnLine(kPercent, left, line, colours::kText, std::to_string(completion) + " %");
    const std::string rest = " · " +
                             Fill(Text(text::kGameProgress), totals.unlocked, totals.achievements, totals.gamerscore,
                                  totals.max_gamerscore) +
                             " · " + Fill(Text(text::kShowcaseCount), static_cast<int>(profile_.showcase.size()));
    ui::DrawTextOnLine(kRest, end, line, colours::kMutedText, ui::Ellipsize(kRest, rest, right - end));
    const float bar = rect_.Min.y + Scaled(98.0f);
    // The completion is a percentage, while the bar wants a fraction: 45 becomes 0.45.
    ui::DrawProgress({left, bar, left + Scaled(260.0f), bar + Scaled(6.0f)}, static_cast<float>(completion) / 100.0f,
                     colours::kField, colours::kAccent);
  }

  void DrawList() {
    constexpr float kRowHeight = 80.0f, kColumnGap = 40.0f, kTwoColumns = 900.0f;
    const std::vector<size_t> shown = ShownAchievements(*game_.achievement_list, state_.game_filter);
    if (shown.empty()) {
      ui::DrawCentredText({ui::kRegular, 15.0f}, {inside_.GetCenter().x, rect_.Min.y + Scaled(172.0f)},
                          colours::kMutedText, Text(text::kNoAchievementsInList));
      return;
    }
    const float width = inside_.GetWidth();
    // Two columns need 900 units. At a scale of 1, a width of 1000 gives two columns of 480 with a
    // gap of 40 between them, and a width of 800 gives a single one of 800.
    const size_t columns = width >= Scaled(kTwoColumns) ? 2 : 1;
    const float column =
        std::floor((width - Scaled(kColumnGap) * static_cast<float>(columns - 1)) / static_cast<float>(columns));
    // Rounded up, so that a last row that isn't full counts too: 7 cards in two columns take 4
    // rows.
    const size_t rows = (shown.size() + columns - 1) / columns;
    ui::BeginScrollArea("##profile_game_list", {inside_.Min.x, rect_.Min.y + Scaled(132.0f),
                                                inside_.Max.x + Scaled(16.0f), rect_.Max.y - Scaled(20.0f)});
    // Taken inside the scroll area, so that the cards, which are placed from here, move along as
    // it scrolls.
    const ImVec2 origin = ImGui::GetCursorScreenPos();
    for (size_t card = 0; card < shown.size(); ++card) {
      // Filled row by row: in two columns the card with index 5 stands in the right one of the
      // third row.
      const ImVec2 corner = origin + ImVec2(static_cast<float>(card % columns) * (column + Scaled(kColumnGap)),
                                            static_cast<float>(card / columns) * Scaled(kRowHeight));
      DrawCard(shown[card], {corner, corner + ImVec2(column, Scaled(kRowHeight))});
    }
    ImGui::SetCursorScreenPos(origin);
    // The cards are placed by hand and don't tell the scroll area how far it reaches. The dummy
    // does: 4 rows make it 320 units high.
    ImGui::Dummy({width, Scaled(kRowHeight) * static_cast<float>(rows)});
    ui::EndScrollArea();
  }

  // Draws one achievement and carries out the player's wish to pin or unpin it. `index` is the
  // place in the full list, not among the cards shown, and serves for the icon as well.
  void DrawCard(size_t index, const ImRect& card) {
    const Achievement& achievement = game_.achievement_list->items[index];
    // The game's id in eight hexadecimal digits and the achievement's in decimal: 0x1A2B and 7
    // become "00001A2B:7". Saved profiles hold these keys, so another format would no longer find
    // their pins.
    const std::string key = Fill("%08X:%u", game_.game.title_id, achievement.id);
    std::vector<std::string>& showcase = profile_.showcase;
    const auto place = std::ranges::find(showcase, key);
    const bool pinned = place != showcase.end();
    // With three pinned, a further one can't be added, but each of the three can still be taken
    // off. The line below also asks that the achievement is unlocked.
    const bool may_change = app_.store.Writable() && (pinned || showcase.size() < kMostShown);
    const Pin pin = {pinned, may_change && achievement.unlock_time != 0};
    if (!DrawPinCard(app_, achievement, ProfileAchievementIcon(game_, index), pin, card)) return;
    // `place` is still valid, as nothing has changed the showcase since it was found. Taking one
    // off keeps the order of the others, and a new one goes to the end.
    if (pinned)
      showcase.erase(place);
    else
      showcase.push_back(key);
    // Saved with each change, as the page has no button for it.
    app_.store.SaveProfile(profile_);
  }

  App& app_;
  ProfilesState& state_;
  Profile& profile_;
  ProfileGame& game_;
  const ImRect rect_;
  const ImRect inside_;
};

}  // namespace

Hints ProfileGameHints(const App& app) {
  using enum HintGlyph;
  return MakeHints(app, {{kA, text::kHintPin}, {kX, text::kFilter}, {kB, text::kBackToGames}});
}

void App::ProfileGamePage(const ImRect& rect) {
  Profile* const profile = store.Current();
  if (!profile) return SetPage(kPlayPage, false);
  // Has to come before the index is used: with an empty list there would be no game to fall back
  // on.
  if (!AreGamesRead(*this) || profiles.games.empty()) return SetPage(kProfilePage, false);
  // The list may have become shorter since the game was chosen. An index past its end goes back to
  // the first game, which exists after the check above.
  if (profiles.selected_game >= profiles.games.size()) profiles.selected_game = 0;
  GameFrame(*this, *profile, profiles.games[profiles.selected_game], rect).Draw();
  // Comes after the drawing, when the items of this frame are known. A card that had the focus may
  // be gone, for instance after a change of the filter.
  FindLostFocus(*this);
}

}  // namespace launcher
