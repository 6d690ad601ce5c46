// What the current player has done lately: figures, the week, the newest achievements and those that they show.
#include <algorithm>
#include <cstdio>

#include "launcher/pages/profile_page.h"
#include "launcher/parts/achievement_card.h"
#include "launcher/parts/stat_chips.h"
#include "launcher/parts/status_card.h"
#include "launcher/profiles/profiles.h"
#include "launcher/profiles/time_texts.h"
#include "launcher/texts/fill.h"
#include "launcher/texts/texts.h"
#include "launcher/ui/kit.h"

namespace launcher {
namespace {

namespace colours = ui::colours;
using ui::Scaled;

// Shared by the three columns, and also the measure by which DrawWeek and DrawShowcaseLink line up
// smaller text with a heading.
constexpr ui::TextStyle kHeading = {ui::kDisplayMedium, 22.0f, 0.015f};
constexpr float kRowsTop = 46.0f;  // below a column's top

// Two lines, one below the other, around a height.
struct TwoLines {
  ui::TextStyle title;
  ui::TextStyle text;
  uint32_t text_colour;
};

// Centres the pair on middle and cuts each line to the space between left and right. Callers draw
// the score first, since its left edge decides right.
void DrawTwoLines(const TwoLines& look, float left, float right, float middle, const std::string& title,
                  const std::string& text) {
  const float top = middle - (ui::LineHeight(look.title) + ui::LineHeight(look.text)) * 0.5f;
  ui::DrawText(look.title, {left, top}, colours::kText, ui::Ellipsize(look.title, title, right - left));
  ui::DrawText(look.text, {left, top + ui::LineHeight(look.title)}, look.text_colour,
               ui::Ellipsize(look.text, text, right - left));
}

// Right-aligned; returns where it begins.
float DrawScore(const ui::TextStyle& style, float right, float middle, int32_t score) {
  // The text is measured first and placed back from the right edge. The returned edge has no space
  // in it, so callers take off their own.
  const std::string text = std::to_string(score) + " G";
  const float left = right - ui::MeasureText(style, text).x;
  ui::DrawTextOnLine(style, left, middle, colours::kSecondaryText, text);
  return left;
}

// Splits the translated list at its commas. It starts with one empty entry, to which letters are
// added until a comma opens the next.
std::vector<std::string> WeekDays(const char* list) {
  std::vector<std::string> days(1);
  for (; *list; ++list) *list == ',' ? days.emplace_back() : days.back() += *list;
  // DrawWeek indexes seven days, so a shorter list is filled up with empty names and a longer one
  // is cut.
  days.resize(7);
  return days;
}

// Draws a row of figures and, below it, three columns: the week, the newest achievements and the
// showcase. It reads the app's shared profile state afresh at each drawing and keeps no results
// between them.
class SummaryFrame {
 public:
  SummaryFrame(App& app, const ImRect& section) : app_(app), state_(app.profiles), section_(section) {}

  void Draw() {
    // The top 76 units belong to the row of figures.
    const ImRect columns(section_.Min + ImVec2(0.0f, Scaled(76.0f)), section_.Max);
    // The outer columns have fixed widths and the middle one takes the rest. At scale 1 with a
    // section from 0 to 1200, the week ends at 340, the middle runs from 400 to 872 and the
    // showcase starts at 932. The dividers at 370 and 902 halve the spaces of 60.
    const float week_end = columns.Min.x + Scaled(340.0f), showcase = columns.Max.x - Scaled(268.0f);
    DrawFigures();
    DrawWeek({columns.Min, {week_end, columns.Max.y}});
    DrawDivider(week_end + Scaled(30.0f), columns);
    DrawRecent({week_end + Scaled(60.0f), columns.Min.y, showcase - Scaled(60.0f), columns.Max.y});
    DrawDivider(showcase - Scaled(30.0f), columns);
    DrawShowcase({showcase, columns.Min.y, columns.Max.x, columns.Max.y});
  }

 private:
  const char* Text(text::Id id) const { return app_.strings[id]; }

  static void DrawDivider(float x, const ImRect& columns) {
    ui::FillRect({x, columns.Min.y, x + ui::Snap(ui::Scale()), columns.Max.y - Scaled(8.0f)}, colours::kHairline);
  }

  // One day has a text of its own. Any other number, 0 included, goes into the plural.
  std::string DaysText(int32_t days) const { return days == 1 ? Text(text::kOneDay) : Fill(Text(text::kDays), days); }

  void DrawFigures() const {
    // The achievement and score figures are summed from the games, while the time, the number of
    // games and the streak come from the statistics.
    const ProfileTotals totals = TotalsOf(state_.games);
    const PlayStatistics& statistics = state_.statistics;
    const std::string games =
        statistics.games_played == 1 ? Text(text::kInOneGame) : Fill(Text(text::kInGames), statistics.games_played);
    const StatChip chips[] = {
        {ui::kIconTrophy, Fill(Text(text::kAchievementsCount), totals.unlocked, totals.achievements)},
        {ui::kIconDisc, std::to_string(totals.gamerscore) + " / " + std::to_string(totals.max_gamerscore) + " G"},
        {ui::kIconClock, app_.PlayTimeText(statistics.total_seconds) + " " + games},
        {ui::kIconCheck, Fill(Text(text::kGamePercent), AverageCompletion(state_.games))},
        {ui::kIconFlame, Fill(Text(text::kStreakOf), DaysText(statistics.current_streak).c_str())},
    };
    DrawStatChips(section_.Min, chips);
  }

  // ---- The week ----

  void DrawWeek(const ImRect& column) const {
    constexpr ui::TextStyle kHours = {ui::kSemiBold, 14.0f}, kRest = {ui::kRegular, 14.0f};
    ui::DrawText(kHeading, column.Min, colours::kText, Text(text::kWeeklyActivity));
    // Sets the small text on the heading's baseline: down by the heading's baseline, then up by
    // the text's own.
    const float top = column.Min.y + ui::BaselineOf(kHeading) - ui::BaselineOf(kRest);
    const std::string rest = Fill(Text(text::kThisWeek), ""), hours = app_.PlayTimeText(state_.statistics.week_total);
    // The hours and the words beside them have different styles, so they are drawn separately,
    // from right to left: the words end at the column's edge and the hours end where the words
    // begin.
    const float rest_left = column.Max.x - ui::MeasureText(kRest, rest).x;
    ui::DrawText(kRest, {rest_left, top}, colours::kDimText, rest);
    ui::DrawText(kHours, {rest_left - ui::MeasureText(kHours, hours).x, top}, colours::kSecondaryText, hours);

    const std::vector<std::string> days = WeekDays(Text(text::kWeekDays));
    for (int32_t day = 0; day < 7; ++day) {
      // A step of 50 with bars of 36 leaves 14 between days. The last bar ends at 336, inside the
      // column's 340.
      const float left = column.Min.x + Scaled(50.0f * static_cast<float>(day));
      DrawDay(day, days[day], {left, column.Min.y + Scaled(258.0f)});
    }
  }

  void DrawDay(int32_t day, const std::string& name, ImVec2 bottom_left) const {
    constexpr float kWidth = 36.0f;
    const PlayStatistics& statistics = state_.statistics;
    // weekday, week_seconds and the translated names must count the days from the same first day,
    // since one index serves all three.
    const bool today = day == statistics.weekday;
    const int64_t seconds = statistics.week_seconds[day];
    const ui::TextStyle time_style = {today ? ui::kSemiBold : ui::kRegular, 13.0f};
    const ui::TextStyle name_style = {today ? ui::kSemiBold : ui::kRegular, 14.0f};

    // Bars are relative to the week's busiest day. The floor of 1 avoids a division by zero in a
    // week without play.
    const auto most = static_cast<float>(std::max(std::ranges::max(statistics.week_seconds), int64_t{1}));
    // Leaves room for the time above the bar, so that bar, space of 6 and text stay within 200.
    // With a text height of 14 at scale 1 the tallest bar is 180, and a day with a quarter of the
    // most gets 45.
    const float tallest = Scaled(200.0f - 6.0f) - ui::LineHeight(time_style);
    const float share = static_cast<float>(seconds) / most;
    // A day without play gets a flat stub of 6. A played day gets at least 10, so even a few
    // seconds stand out from the stub.
    const float height = seconds < 1 ? Scaled(6.0f) : std::max(share * tallest, Scaled(10.0f));
    const ImRect bar(bottom_left.x, bottom_left.y - height, bottom_left.x + Scaled(kWidth), bottom_left.y);
    if (seconds < 1)
      ui::FillRect(bar, colours::kField, 3.0f);
    else
      ui::FillRect(bar, today ? colours::kAccent : colours::kMutedText, 8.0f, ImDrawFlags_RoundCornersTop);

    const float middle = bar.GetCenter().x, time_top = bar.Min.y - Scaled(6.0f) - ui::LineHeight(time_style);
    ui::DrawCentredText(time_style, {middle, time_top}, today ? colours::kText : colours::kDimText,
                        seconds < 1 ? "\u2013" : app_.PlayTimeText(seconds));
    ui::DrawCentredText(name_style, {middle, bar.Max.y + Scaled(12.0f)}, today ? colours::kText : colours::kMutedText,
                        name);
  }

  // ---- The newest achievements ----

  struct Unlock {
    // Points into the shared list of games, and index into that game's achievements, so an entry
    // is good just as long as neither changes. The lists of these are built and dropped within one
    // drawing.
    ProfileGame* game;
    size_t index;
    // In the achievement's own time format. It is compared as it is for sorting and goes through
    // UnixTimeOf before it is shown.
    int64_t time;
  };

  std::vector<Unlock> NewestUnlocks() const {
    std::vector<Unlock> unlocks;
    for (ProfileGame& game : state_.games) {
      // Games without an achievement list add nothing. In the others, an unlock time of 0 leaves
      // the achievement out.
      if (!game.achievement_list) continue;
      const std::vector<Achievement>& items = game.achievement_list->items;
      for (size_t index = 0; index < items.size(); ++index)
        if (items[index].unlock_time) unlocks.push_back({&game, index, items[index].unlock_time});
    }
    // Newest first. The sort is stable, so achievements with equal times keep the order of the
    // games and of their lists.
    std::ranges::stable_sort(unlocks, std::greater(), &Unlock::time);
    return unlocks;
  }

  void DrawRecent(const ImRect& column) const {
    constexpr ui::TextStyle kNone = {ui::kRegular, 14.0f};
    constexpr float kRowHeight = 64.0f;
    ui::DrawText(kHeading, column.Min, colours::kText, Text(text::kRecentAchievements));
    DrawRule(column.Min + ImVec2(0.0f, Scaled(kRowsTop)), column.GetWidth());
    const std::vector<Unlock> unlocks = NewestUnlocks();
    // No return is needed after the message, because the loop below has nothing to go through.
    if (unlocks.empty()) {
      ui::DrawWrappedText(kNone, column.Min + ImVec2(0.0f, Scaled(kRowsTop + 16.0f)), column.GetWidth(), 1.5f,
                          colours::kDimText, Text(text::kNoneUnlockedYet));
    }
    // The bottom is a placeholder that the loop sets before use.
    ImRect row(column.Min + ImVec2(0.0f, Scaled(kRowsTop)), {column.Max.x, 0.0f});
    for (const Unlock& unlock : unlocks) {
      row.Max.y = row.Min.y + Scaled(kRowHeight);
      // Stops at the first row that doesn't fit whole. In a column 300 high at scale 1 the rows
      // end at 110, 174 and 238, and a fourth would end at 302, so three are drawn.
      if (row.Max.y > column.Max.y) break;
      DrawUnlock(unlock, row);
      row.Min.y = row.Max.y;
    }
  }

  void DrawUnlock(const Unlock& unlock, const ImRect& row) const {
    constexpr ui::TextStyle kScore = {ui::kDisplayMedium, 20.0f, 0.01f};
    constexpr TwoLines kLines = {{ui::kSemiBold, 17.0f}, {ui::kRegular, 14.0f}, colours::kMutedText};
    constexpr float kIcon = 44.0f, kGap = 14.0f;
    // The rule starts at the row's bottom edge, which is the next row's top.
    DrawRule({row.Min.x, row.Max.y}, row.GetWidth());
    const float middle = row.GetCenter().y;
    const ImRect icon(row.Min.x, middle - Scaled(kIcon * 0.5f), row.Min.x + Scaled(kIcon),
                      middle + Scaled(kIcon * 0.5f));
    DrawAchievementIcon(ProfileAchievementIcon(*unlock.game, unlock.index), icon, true, false);
    const Achievement& achievement = unlock.game->achievement_list->items[unlock.index];
    // Drawn before the texts, because the score's width decides where they have to end.
    const float right = DrawScore(kScore, row.Max.x, middle, achievement.gamerscore) - Scaled(kGap);
    std::string where_and_when = unlock.game->game.name;
    // When the conversion gives 0, the line holds the game's name alone, without a day.
    if (const int64_t time = UnixTimeOf(unlock.time)) where_and_when += " · " + Capitalized(app_.DayText(time));
    DrawTwoLines(kLines, icon.Max.x + Scaled(kGap), right, middle, achievement.label, where_and_when);
  }

  // ---- The achievements that the player shows ----

  void DrawShowcase(const ImRect& column) const {
    constexpr ui::TextStyle kHelp = {ui::kRegular, 13.0f};
    constexpr float kRowHeight = 50.0f;
    ui::DrawText(kHeading, column.Min, colours::kText, Text(text::kShowcase));
    DrawShowcaseLink(column);
    ImRect row(column.Min + ImVec2(0.0f, Scaled(kRowsTop)), {column.Max.x, 0.0f});
    DrawRule(row.Min, row.GetWidth());
    // Current() is used without a test, as the page draws its sections just when there is a
    // current profile.
    for (const std::string& key : app_.store.Current()->showcase) {
      unsigned title = 0, id = 0;
      // A key is the title id in hex, a colon and the achievement's id in decimal: 1F:12 means
      // title 31, achievement 12. Unless both numbers are read, the key is skipped.
      if (std::sscanf(key.c_str(), "%x:%u", &title, &id) != 2) continue;
      const auto game =
          std::ranges::find(state_.games, title, [](const ProfileGame& entry) { return entry.game.title_id; });
      // A key whose game, list or achievement can't be found is passed over before the row moves
      // on, so it leaves no gap.
      if (game == state_.games.end() || !game->achievement_list) continue;
      const auto& items = game->achievement_list->items;
      const auto achievement = std::ranges::find(items, id, &Achievement::id);
      if (achievement == items.end()) continue;
      row.Max.y = row.Min.y + Scaled(kRowHeight);
      DrawShown(*achievement, game->game.name, row);
      row.Min.y = row.Max.y;
    }
    // After the loop row.Min is the bottom of the last row drawn, or the heading's rule when there
    // was none, so the help follows the rows directly.
    ui::DrawWrappedText(kHelp, row.Min + ImVec2(0.0f, Scaled(18.0f)), column.GetWidth(), 1.5f, colours::kDimText,
                        Text(text::kShowcaseHelp));
  }

  void DrawShowcaseLink(const ImRect& column) const {
    constexpr float kSize = 14.0f, kArrow = 17.3f;
    constexpr ui::TextStyle kStyle = {ui::kSemiBold, kSize};
    // The link selects the game at index 0, so it needs at least one game.
    if (state_.games.empty()) return;
    const char* const label = Text(text::kEdit);
    // Ends the label 17.3 units before the column's edge and centres it on the heading's line.
    const ImVec2 position(column.Max.x - Scaled(kArrow) - ui::MeasureText(kStyle, label).x,
                          column.Min.y + (ui::LineHeight(kHeading) - ui::LineHeight(kStyle)) * 0.5f);
    if (!ui::Link("##showcase_change", position, label, kSize)) return;
    state_.selected_game = 0;  // this one
    app_.SetPage(kProfileGamePage, ui::IsLeftMouseUp());
  }

  static void DrawShown(const Achievement& achievement, const std::string& game, const ImRect& row) {
    constexpr ui::TextStyle kScore = {ui::kDisplayMedium, 18.0f, 0.01f};
    constexpr TwoLines kLines = {{ui::kSemiBold, 16.0f}, {ui::kRegular, 13.0f}, colours::kMutedText};
    DrawRule({row.Min.x, row.Max.y}, row.GetWidth());
    const float middle = row.GetCenter().y;
    // The icon is 22 high, so it starts 11 above the middle. The texts begin at 36, which leaves
    // 14 beside it.
    ui::DrawIcon(ui::kIconTrophy, {row.Min.x, middle - Scaled(11.0f)}, 22.0f, colours::kMutedText, 1.75f);
    const float right = DrawScore(kScore, row.Max.x, middle, achievement.gamerscore) - Scaled(12.0f);
    DrawTwoLines(kLines, row.Min.x + Scaled(36.0f), right, middle, achievement.label, game);
  }

  App& app_;
  ProfilesState& state_;
  const ImRect section_;
};

}  // namespace

void DrawProfileSummary(App& app, const ImRect& section) { SummaryFrame(app, section).Draw(); }

}  // namespace launcher
