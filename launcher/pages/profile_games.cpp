// Every game whose launcher has run on this PC, with what the current player has done in it. This launcher's own game
// is the first.
#include <algorithm>
#include <array>

#include "launcher/pages/profile_look.h"
#include "launcher/pages/profile_page.h"
#include "launcher/parts/status_card.h"
#include "launcher/profiles/profiles.h"
#include "launcher/profiles/time_texts.h"
#include "launcher/texts/fill.h"
#include "launcher/texts/texts.h"

namespace launcher {
namespace {

namespace colours = ui::colours;
using ui::Scaled;

// Sizes here are in unscaled units. They become screen sizes through Scaled, or are passed on as
// they are to drawing calls that take them that way.
constexpr float kRowHeight = 104.0f;
constexpr float kEdge = 12.0f;
constexpr float kTileSize = 72.0f;
// PlaceColumns reserves these widths. DrawProgressColumn ends its bar at the first, and DrawScore
// shortens its text to the second.
constexpr float kProgressWidth = 230.0f, kScoreWidth = 130.0f;
constexpr ui::ButtonStyle kPlayButton = profile_look::StandardButton(ui::kButtonPrimary, 'A');
constexpr ui::ButtonStyle kOtherButton = profile_look::StandardButton(ui::kButtonSecondary);

// A game without a picture has its drawing in its colour, on a tile with a touch of it.
uint32_t TileColour(uint32_t colour) {
  // Each channel goes 14 % of the way from the base to the game's colour, and 0.5 is added so that
  // the cast rounds to the nearest value. With a base of 0x17 (23) and a full channel of 255 that
  // is 23 + 32.48 + 0.5, stored as 55. Alpha is set to opaque at the start, because the loop mixes
  // just the three lower bytes.
  constexpr uint32_t kBase = 0xFF1A1717;
  uint32_t mixed = 0xFF000000;
  for (const int shift : {0, 8, 16}) {
    const auto base = static_cast<float>(kBase >> shift & 0xFF), full = static_cast<float>(colour >> shift & 0xFF);
    mixed |= static_cast<uint32_t>(base + (full - base) * 0.14f + 0.5f) << shift;
  }
  return mixed;
}

// Swaps the lowest and the third byte and forces full alpha, so a stored 0x112233 becomes
// 0xFF332211, the order in which the drawing calls take a colour. A stored 0 counts as no colour
// and gives the launcher's own accent.
uint32_t AccentOf(const profile_store::RegisteredGame& game) {
  const uint32_t accent = game.accent;
  return accent ? 0xFF000000 | (accent & 0xFF) << 16 | (accent & 0xFF00) | (accent >> 16 & 0xFF) : colours::kAccent;
}

// Picks the first that exists: the title texture for this launcher's own game, the game's icon
// texture, then the path drawing on a tinted tile. A game with neither texture nor drawing keeps
// the bare tile.
void DrawGameTile(const App& app, const ProfileGame& game, ImVec2 corner) {
  constexpr float kRounding = 0.22f * kTileSize, kIcon = 0.52f * kTileSize;
  const ImRect tile(corner, corner + ImVec2(1.0f, 1.0f) * Scaled(kTileSize));
  ui::Texture* const picture = game.is_this_game && app.title_texture ? app.title_texture : game.icon_texture;
  if (picture) {
    ui::DrawImageRounded(picture, tile, kRounding);
    ui::StrokeRect(tile, ui::WithAlpha(colours::kText, 0.08f), kRounding);
    return;
  }
  const uint32_t accent = AccentOf(game.game);
  ui::FillRect(tile, TileColour(accent), kRounding);
  if (game.game.icon.empty()) return;
  // The name contains the title id in eight hex digits, so games with different ids pass different
  // names. The corner is moved back from the centre by half the icon's scaled size, while the size
  // itself is handed over unscaled.
  ui::DrawPathIcon(Fill("game%08X", game.game.title_id), game.game.icon,
                   tile.GetCenter() - ImVec2(1.0f, 1.0f) * Scaled(kIcon * 0.5f), kIcon, accent, 2.0f);
}

// Lives for one drawing of the section. Draw fixes the columns once, then draws one row per game.
// A press on a row's launcher button is just noted in started_ and acted on at the end.
class GamesFrame {
 public:
  GamesFrame(App& app, const ImRect& section) : app_(app), state_(app.profiles), section_(section) {}

  void Draw() {
    if (state_.games.empty()) {
      ui::DrawWrappedText({ui::kRegular, 15.0f}, section_.Min, section_.GetWidth(), 1.5f, colours::kMutedText,
                          Text(text::kNoGamesYet));
      return;
    }
    DrawRule(section_.Min, section_.GetWidth());
    // The top rule lies outside the scroll area, which begins one snapped line lower, so the rule
    // stays in place while the rows move.
    const float line = ui::Snap(ui::Scale());
    ui::BeginScrollArea("##profile_games",
                        {section_.Min.x, section_.Min.y + line, section_.Max.x + Scaled(16.0f), section_.Max.y});
    // Read after the scroll area has begun, because the rows, the columns and the final extent are
    // all measured from the area's own cursor.
    const ImVec2 origin = ImGui::GetCursorScreenPos();
    PlaceColumns(origin.x);
    const float height = Scaled(kRowHeight);
    for (size_t index = 0; index < state_.games.size(); ++index) {
      const float top = origin.y + height * static_cast<float>(index);
      // Each row uses the same two button names, so the index is pushed to keep their ids apart.
      ImGui::PushID(static_cast<int>(index));
      DrawGame(index, {origin.x, top, origin.x + section_.GetWidth(), top + height});
      ImGui::PopID();
    }
    // The buttons have moved the cursor by now. Going back to the origin and adding one dummy item
    // as tall as the whole list gives the area its full content height: 5 games make 520 units.
    ImGui::SetCursorScreenPos(origin);
    ImGui::Dummy({section_.GetWidth(), height * static_cast<float>(state_.games.size())});
    ui::EndScrollArea();
    // Done after the loop and the end of the scroll area, so whatever the call changes can't
    // disturb rows that are still being drawn. started_ points into state_.games, so the list must
    // not change before this.
    if (started_) app_.OpenGameLauncher(*started_);
  }

 private:
  const char* Text(text::Id id) const { return app_.strings[id]; }

  // The same for every row: wide enough for each label that a button may have.
  void PlaceColumns(float left) {
    // The widest of the three labels is taken whether or not a row shows it, so the score and
    // progress columns line up from row to row.
    const float play_width = std::max({ui::SheetButtonWidth(kPlayButton, Text(text::kPlayGame)),
                                       ui::SheetButtonWidth(kOtherButton, Text(text::kOpenItsLauncher)),
                                       ui::SheetButtonWidth(kOtherButton, Text(text::kNotOnThisPc))});
    const float see_width = ui::SheetButtonWidth(kOtherButton, Text(text::kSeeAchievements));
    // Worked out from right to left: the edge, both buttons with 12 between them, 24 of space, the
    // score, 20 of space, the progress. At scale 1 with left 0, a section of 1200 and buttons of
    // 180 and 200, the ends are 1188, 642 and 392. This has to run before any row is drawn, since
    // the rows read these fields.
    buttons_end_ = left + section_.GetWidth() - Scaled(kEdge);
    score_left_ = buttons_end_ - play_width - see_width - Scaled(12.0f + 24.0f + kScoreWidth);
    progress_left_ = score_left_ - Scaled(20.0f + kProgressWidth);
  }

  void DrawGame(size_t index, const ImRect& row) {
    const ProfileGame& game = state_.games[index];
    const float middle = row.GetCenter().y;
    // The rule takes the last line inside the row, so the row height already includes it.
    DrawRule({row.Min.x, row.Max.y - ui::Snap(ui::Scale())}, row.GetWidth());
    DrawGameTile(app_, game, {row.Min.x + Scaled(kEdge), middle - Scaled(kTileSize * 0.5f)});
    DrawTexts(game, row.Min.x + Scaled(kEdge + kTileSize + 20.0f), middle);
    DrawProgressColumn(game, middle);
    DrawScore(game, middle);
    DrawButtons(index, middle - Scaled(kOtherButton.height * 0.5f));
  }

  void DrawTexts(const ProfileGame& game, float left, float middle) const {
    constexpr ui::TextStyle kName = {ui::kDisplayMedium, 22.0f, 0.01f}, kPlayed = {ui::kRegular, 14.0f},
                            kThis = {ui::kSemiBold, 13.0f};
    constexpr float kGap = 3.0f;
    // The name and the play time share what is left before the progress column, less a space of
    // 24, and are cut with an ellipsis there.
    const float width = progress_left_ - Scaled(24.0f) - left;
    // The third line counts towards the height just for this launcher's game, so two lines or
    // three are centred in the row alike. The early return below has to follow the same condition.
    const float this_height = game.is_this_game ? Scaled(kGap) + ui::LineHeight(kThis) : 0.0f;
    float y = middle - (ui::LineHeight(kName) + ui::LineHeight(kPlayed) + this_height) * 0.5f;
    ui::DrawText(kName, {left, y}, colours::kText, ui::Ellipsize(kName, game.game.name, width));
    y += ui::LineHeight(kName);
    // Without a recorded last session, the time stored in the game's seen field stands in for it.
    const int64_t last = game.time_played.last ? game.time_played.last : game.game.seen;
    const std::string played = Fill(Text(text::kPlayed), app_.PlayTimeText(game.time_played.seconds).c_str()) + " · " +
                               Fill(Text(text::kLastPlayed), Capitalized(app_.DayText(last)).c_str());
    ui::DrawText(kPlayed, {left, y}, colours::kMutedText, ui::Ellipsize(kPlayed, played, width));
    if (!game.is_this_game) return;
    // From here y is the middle of the third line and not its top, because both the dot and the
    // text are centred on it.
    y += ui::LineHeight(kPlayed) + Scaled(kGap) + ui::LineHeight(kThis) * 0.5f;
    ImGui::GetWindowDrawList()->AddCircleFilled({left + Scaled(4.0f), y}, Scaled(4.0f), colours::kAccent, 12);
    ui::DrawTextOnLine(kThis, left + Scaled(16.0f), y, colours::kSecondaryText, Text(text::kThisLauncher));
  }

  void DrawProgressColumn(const ProfileGame& game, float middle) const {
    constexpr ui::TextStyle kLabel = {ui::kRegular, 14.0f}, kNumber = {ui::kSemiBold, 14.0f};
    constexpr float kGap = 8.0f, kBar = 6.0f;
    const auto& list = game.achievement_list;
    // Without an achievement list the count is a dash, while the percentage and the bar are still
    // drawn from what CompletionOf returns.
    const std::string count =
        list ? std::to_string(list->unlocked_count) + " / " + std::to_string(list->items.size()) : "\u2014";
    const int32_t completion = CompletionOf(list);
    const std::string percent = std::to_string(completion) + " %";
    const float top = middle - (ui::LineHeight(kLabel) + Scaled(kGap + kBar)) * 0.5f;
    const float line = top + ui::LineHeight(kLabel) * 0.5f, right = progress_left_ + Scaled(kProgressWidth);
    // The count starts where the label ends, so a longer translation pushes it to the right. The
    // percentage is measured and set against the column's right end.
    const float end = ui::DrawTextOnLine(kLabel, progress_left_, line, colours::kMutedText,
                                         std::string(Text(text::kTabAchievements)) + " ");
    ui::DrawTextOnLine(kNumber, end, line, colours::kText, count);
    ui::DrawTextOnLine(kNumber, right - ui::MeasureText(kNumber, percent).x, line, colours::kText, percent);
    const float bar_top = top + ui::LineHeight(kLabel) + Scaled(kGap);
    ui::DrawProgress({progress_left_, bar_top, right, bar_top + Scaled(kBar)}, static_cast<float>(completion) / 100.0f,
                     colours::kField, game.is_this_game ? colours::kAccent : colours::kMutedText);
  }

  void DrawScore(const ProfileGame& game, float middle) const {
    constexpr ui::TextStyle kStyle = {ui::kSemiBold, 16.0f};
    // A game without a list shows 0 / 0 G, so the column isn't left blank.
    const auto& list = game.achievement_list;
    const std::string score = std::to_string(list ? list->unlocked_gamerscore : 0) + " / " +
                              std::to_string(list ? list->total_gamerscore : 0) + " G";
    ui::DrawTextOnLine(kStyle, score_left_, middle, colours::kSecondaryText,
                       ui::Ellipsize(kStyle, score, Scaled(kScoreWidth)));
  }

  void DrawButtons(size_t index, float top) {
    const ProfileGame& game = state_.games[index];
    // The own game comes first, so its label doesn't depend on launcher_present. The last label
    // goes with a disabled button, as the enabling condition below tests the same two flags.
    const char* const play = Text(game.is_this_game       ? text::kPlayGame
                                  : game.launcher_present ? text::kOpenItsLauncher
                                                          : text::kNotOnThisPc);
    const ui::ButtonStyle& style = game.is_this_game ? kPlayButton : kOtherButton;
    // The button is placed by its own width, not by the reserved one. With a short label the
    // button beside it moves right too, and neither can reach the score column.
    const float play_left = buttons_end_ - ui::SheetButtonWidth(style, play);
    const char* const see = Text(text::kSeeAchievements);
    const float see_left = play_left - Scaled(12.0f) - ui::SheetButtonWidth(kOtherButton, see);
    if (ui::SheetButton("##see", {see_left, top}, kOtherButton, see, game.achievement_list.has_value()) &
        ui::kItemPressed) {
      // The index is stored before the page changes, so the selection is in place when the game's
      // page opens. The button is disabled for a game without a list.
      state_.selected_game = index;
      app_.SetPage(kProfileGamePage, ui::IsLeftMouseUp());
    }
    // GetItemID gives the last item submitted, so this has to stay between the two buttons. Focus
    // then starts on the first row's achievements button.
    if (index == 0) app_.first_focusable = ImGui::GetItemID();
    if (ui::SheetButton("##play", {play_left, top}, style, play, game.is_this_game || game.launcher_present) &
        ui::kItemPressed) {
      // Just remembered here. Draw opens the launcher once all rows are finished.
      started_ = &game;
    }
  }

  App& app_;
  ProfilesState& state_;
  const ImRect section_;
  float buttons_end_ = 0.0f;
  float score_left_ = 0.0f;
  float progress_left_ = 0.0f;
  const ProfileGame* started_ = nullptr;  // its button was pressed
};

}  // namespace

void DrawProfileGames(App& app, const ImRect& section) { GamesFrame(app, section).Draw(); }

}  // namespace launcher
