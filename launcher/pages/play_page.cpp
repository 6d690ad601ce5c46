// The page that the launcher opens on: the game's title, Play and Quit, what the player should know, and a bar that
// sums up the last session, the achievements and the display settings.
#include "launcher/pages/play_page.h"

#include <algorithm>

#include "launcher/parts/page_title.h"
#include "launcher/parts/stat_chips.h"
#include "launcher/profiles/profiles.h"
#include "launcher/settings/rows.h"
#include "launcher/shell/pages.h"
#include "launcher/texts/fill.h"
#include "launcher/texts/texts.h"
#include "launcher/ui/kit.h"
#include "launcher/updates/updates.h"
#include "profile_store/store.h"

namespace launcher {
namespace {

namespace colours = ui::colours;
using ui::Scaled;

constexpr float kBarHeight = 44.0f;  // of the bottom row
constexpr float kBarRounding = 12.0f;
constexpr uint32_t kBarFill = 0xED151212;  // keeps the texts readable above the picture
constexpr ui::TextStyle kTitleStyle = {ui::kDisplayBold, 120.0f, 0.01f};
constexpr ui::TextStyle kSubtitleStyle = {ui::kRegular, 18.0f};
constexpr ui::TextStyle kPlayStyle = {ui::kDisplaySemiBold, 28.0f, 0.02f};
constexpr ui::TextStyle kUpdateStyle = {ui::kSemiBold, 15.0f};
constexpr ui::ButtonLook kQuitLook = {
    .kind = ui::kButtonSecondary, .text = {ui::kSemiBold, 16.0f}, .height = 48.0f, .padding = 24.0f, .rounding = 12.0f};

ImRect RectAt(float left, float top, float width, float height) { return {left, top, left + width, top + height}; }

// ---- The line at the top that tells what happened ----

std::string ExitCodeText(int32_t exit_code) {
  // The cast keeps the 32 bits of a negative code: 3 is shown as "3", -1073741819 as "0xC0000005".
  // Codes up to 65535 stay decimal.
  const auto code = static_cast<uint32_t>(exit_code);
  return Fill(code < 0x10000 ? "%u" : "0x%08X", code);  // Windows' own codes are known by their hexadecimal form
}

// As wide as its text, which goes on in a further line where the page ends.
void DrawNotice(App& app, const PlayNotice& notice, const ImRect& page) {
  constexpr ui::TextStyle kStyle = {ui::kMedium, 14.0f}, kLinkStyle = {ui::kSemiBold, 14.0f};
  constexpr float kWidth = 620.0f, kHeight = 52.0f, kTextLeft = 48.0f, kGap = 24.0f, kEnd = 16.0f;
  const float link_width = notice.link ? ui::MeasureText(kLinkStyle, notice.link).x + Scaled(20.0f) : 0.0f;
  // All of the width that isn't text: the room for the icon on the left, the gap, the right margin
  // and the link, if there is one.
  const float around_text = Scaled(kTextLeft + kGap + kEnd) + link_width;
  // The extra pixel keeps rounding from wrapping a text that just fits. A longer one gets what the
  // page leaves, and DrawWrappedText breaks it into lines.
  const float text_width = std::min(ui::MeasureText(kStyle, notice.text).x + 1.0f, page.GetWidth() - around_text);
  // Measuring and drawing go through the same call, so the height that the box is made for is the
  // height that the text takes.
  const auto draw_text = [&](ImVec2 position, bool draw) {
    return ui::DrawWrappedText(kStyle, position, text_width, 1.4f, colours::kText, notice.text, draw);
  };
  const float text_height = draw_text({}, false);
  // The box grows with its text but stays at least 620 by 52 units. At a scale of 1 and without a
  // link, 88 units surround the text: one 800 wide makes a box of 889, one 400 wide leaves it at
  // 620.
  const ImRect rect = RectAt(page.Min.x, page.Min.y + Scaled(28.0f), std::max(Scaled(kWidth), text_width + around_text),
                             std::max(Scaled(kHeight), text_height + Scaled(2.0f * kEnd)));

  const uint32_t accent = notice.is_error ? colours::kDanger : colours::kSuccess;
  const float middle = rect.GetCenter().y;
  ui::FillRect(rect, notice.is_error ? 0xFF1C1F3A : 0xFF1F2817, 10.0f);
  ui::StrokeRect(rect, ui::WithAlpha(accent, 0.55f), 10.0f);
  ui::DrawIcon(notice.is_error ? ui::kIconWarning : ui::kIconCheck,
               {rect.Min.x + Scaled(16.0f), middle - Scaled(10.0f)}, 20.0f, accent, 2.0f);
  draw_text({rect.Min.x + Scaled(kTextLeft), middle - text_height * 0.5f}, true);
  if (!notice.link) return;

  const ImVec2 position(rect.Max.x - Scaled(kEnd) - link_width, middle - ui::LineHeight(kLinkStyle) * 0.5f);
  if (!ui::Link("notice", position, notice.link, kLinkStyle.size)) return;
  // CurrentNotice leaves the page at kNoPage for a game that closed with an error, which is what
  // leads to the folder here.
  if (notice.page == kNoPage)
    ShellOpen(app.exe_folder + L"\\logs");
  else
    app.SetPage(notice.page, false);
}

// ---- The title and its buttons ----

// Returns the button's rectangle.
ImRect DrawPlayButton(App& app, ImVec2 position) {
  constexpr float kGlyph = 28.0f, kHeight = 64.0f, kRounding = 14.0f;
  const char* const label = app.strings[text::kTabPlay];
  // Counted from the button's left edge: a margin, the glyph at its own width, a gap. Both the
  // button's width and the label's position follow from it.
  const float label_left = Scaled(20.0f) + ui::GlyphWidth(ui::kActionAccept, kGlyph) + Scaled(14.0f);
  const float width = label_left + ui::MeasureText(kPlayStyle, label).x + Scaled(30.0f);
  const ImRect rect = RectAt(position.x, position.y, width, Scaled(kHeight));
  const uint32_t flags = ui::ItemBehavior("##play", rect);
  ImGui::SetItemDefaultFocus();
  // GetItemID names the item made last, so this has to stay right behind the button's
  // ItemBehavior, before anything else makes an item.
  app.first_focusable = app.default_button = ImGui::GetItemID();

  ui::FillRect(rect, flags & ui::kItemHovered ? ui::Lighten(colours::kAccent) : colours::kAccent, kRounding);
  ui::DrawGlyph(ui::kActionAccept, {rect.Min.x + Scaled(20.0f), rect.GetCenter().y - Scaled(kGlyph * 0.5f)}, kGlyph,
                true);
  ui::DrawText(kPlayStyle, {rect.Min.x + label_left, rect.Min.y}, colours::kOnAccent, label, rect.GetHeight());
  if (flags & ui::kItemFocused) ui::MarkFocusRect(rect, kRounding);
  // The press only leaves a request in the app; nothing is started while the page is being drawn.
  if (flags & ui::kItemPressed) app.request = kStartGame;
  return rect;
}

// From the bottom up, so that the buttons keep their distance to the bar.
void DrawTitleAndButtons(App& app, float left, float bar_top) {
  constexpr float kTitleHeight = 120.0f;
  // Play is 64 units high and ends 48 above the bar. With the bar at 1000 and a scale of 1, Play
  // begins at 888, the subtitle at 844 and the title at 716, which leaves 8 units below the title.
  const float play_top = bar_top - Scaled(48.0f + 64.0f), subtitle_top = play_top - Scaled(44.0f);
  ui::DrawText(kTitleStyle, {left - Scaled(4.0f), subtitle_top - Scaled(8.0f + kTitleHeight)}, colours::kText,
               ui::ToUpper("Velloran"), Scaled(kTitleHeight));
  ui::DrawText(kSubtitleStyle, {left, subtitle_top}, colours::kSecondaryText, app.strings[text::kAboutRecompilation]);

  const ImRect play = DrawPlayButton(app, {left + Scaled(2.0f), play_top});
  // Quit is 48 units high and Play 64, so Quit is placed from Play's centre, half its own height
  // up, to share the middle line.
  const ImVec2 quit(play.Max.x + Scaled(18.0f), play.GetCenter().y - Scaled(24.0f));
  if (ui::Button("##quit", quit, kQuitLook, app.strings[text::kQuit])) app.AskQuit();
}

// ---- The bottom row ----

std::string LastSessionText(const App& app) {
  // A game without an entry and one whose last session is 0 read the same: not played yet. The
  // test for the end comes first, because the entry must not be read without it.
  const auto game = std::ranges::find_if(app.profiles.games, &ProfileGame::is_this_game);
  if (game == app.profiles.games.end() || game->time_played.last == 0) return app.strings[text::kNotPlayedYet];
  return Fill(app.strings[text::kLastSession], app.DayText(game->time_played.last).c_str(),
              app.PlayTimeText(game->time_played.seconds).c_str());
}

// The frame rate is named only when it is one of those that FrameRates offers; with any other
// value the text is the size alone.
std::string DisplayText(const Options& options) {
  const std::vector<int32_t> rates = FrameRates();
  const std::string size = SizeText(options.OutputSize());
  if (std::ranges::find(rates, options.frame_rate) == rates.end()) return size;
  return size + " · " + std::to_string(options.frame_rate) + " FPS";
}

// The chips are made in the order of the parts, so the index that DrawStatChips returns also finds
// the part and its page. A negative index means that none was pressed, and a part without a page
// makes a chip that can't be.
void DrawSummary(App& app, ImVec2 position) {
  const std::vector<SummaryPart> parts = SummaryParts(app);
  std::vector<StatChip> chips;
  for (const SummaryPart& part : parts) chips.push_back({part.icon, part.text, part.page != kNoPage});
  const int32_t pressed = DrawStatChips(position, chips);
  if (pressed >= 0) app.SetPage(parts[pressed].page, ui::IsLeftMouseUp());
}

// Hangs from its top right corner and grows to the left with the label, so a longer version name
// never pushes it over the margin.
void DrawUpdateButton(App& app, const Release& release, ImVec2 top_right) {
  // Left of the text are a margin of 16, an icon of 18 and a gap of 10; right of it a gap of 10,
  // the arrow of 16 and a margin of 16. That makes 86 units beside the label.
  constexpr float kTextLeft = 16.0f + 18.0f + 10.0f, kAfterText = 10.0f + 16.0f + 16.0f;
  const std::string label = Fill(app.strings[text::kUpdateTo], VersionName(release).c_str());
  const float width = Scaled(kTextLeft + kAfterText) + ui::MeasureText(kUpdateStyle, label).x;
  const ImRect rect = RectAt(top_right.x - width, top_right.y, width, Scaled(kBarHeight));
  const uint32_t flags = ui::ItemBehavior("##update", rect);

  const bool hovered = flags & ui::kItemHovered;
  const float middle = rect.GetCenter().y;
  // Two layers: the dark fill of the bar first, then a thin tint of the accent, which is doubled
  // while the mouse is over it.
  ui::FillRect(rect, kBarFill, kBarRounding);
  ui::FillRect(rect, ui::WithAlpha(colours::kAccent, hovered ? 0.16f : 0.08f), kBarRounding);
  ui::StrokeRect(rect, ui::WithAlpha(colours::kAccent, hovered ? 0.9f : 0.6f), kBarRounding);
  ui::DrawIcon(ui::kIconRefresh, {rect.Min.x + Scaled(16.0f), middle - Scaled(9.0f)}, 18.0f, colours::kAccent, 2.0f);
  ui::DrawText(kUpdateStyle, {rect.Min.x + Scaled(kTextLeft), rect.Min.y}, colours::kText, label, rect.GetHeight());
  ui::DrawIcon(ui::kIconArrowRight, {rect.Max.x - Scaled(16.0f + 16.0f), middle - Scaled(8.0f)}, 16.0f,
               colours::kSecondaryText, 2.0f);
  if (flags & ui::kItemFocused) ui::MarkFocusRect(rect, kBarRounding);

  // The Y action works without the focus on this button. As it is asked for here, it does nothing
  // on this page while no update is offered.
  if ((flags & ui::kItemPressed) || ui::PageActionPressed(ui::kActionY)) app.SetPage(kSettingsUpdatesPage, true);
}

}  // namespace

// One notice at a time, the most pressing first: a game that closed with an error, then a message
// left in `play_notice`, then the news of an update. A `play_notice` carries no link, so
// DrawNotice ends after its text. An empty result means that nothing is drawn.
PlayNotice CurrentNotice(const App& app) {
  const Strings& strings = app.strings;
  if (app.exit_code != 0) {
    const std::string text = Fill(strings[text::kGameClosedWithError], ExitCodeText(app.exit_code).c_str());
    return {true, text, strings[text::kOpenLogs]};
  }
  if (!app.play_notice.empty()) return {app.play_notice_error, app.play_notice};
  if (app.updates.updated_from.empty()) return {};
  return {false, Fill(strings[text::kUpdatedTo], kProductVersion), strings[text::kSeeWhatsNew], kSettingsUpdatesPage};
}

std::vector<SummaryPart> SummaryParts(const App& app) {
  std::vector<SummaryPart> parts;
  // With profiles in the store, the last session is left out as long as AreGamesRead says no,
  // since LastSessionText would judge by a list that doesn't fit. Without any profile it is shown.
  const bool belongs_to_another = !app.store.profiles.empty() && !AreGamesRead(app);
  if (!belongs_to_another) parts.push_back({ui::kIconClock, LastSessionText(app)});
  // The achievements may be missing or have no items; the part is then left out instead of
  // counting 0 of 0.
  if (app.achievements && !app.achievements->items.empty()) {
    parts.push_back({ui::kIconTrophy,
                     Fill(app.strings[text::kAchievementsCount], app.achievements->unlocked_count,
                          static_cast<int>(app.achievements->items.size())),
                     kAchievementsPage});
  }
  // This part has no condition, so the bar is never empty.
  parts.push_back({ui::kIconSliders, DisplayText(app.options), kSettingsDisplayPage});
  return parts;
}

// The hints follow the same conditions as the page: Y is named only while AvailableUpdate gives a
// release, which is also when PlayPage draws the button that listens for it.
Hints PlayHints(const App& app) {
  using enum HintGlyph;
  Hints hints = MakeHints(app, {{kA, text::kHintPlay}});
  const auto add = [&](HintGlyph glyph, text::Id label) { hints.push_back({glyph, app.strings[label]}); };
  if (app.store.Current()) add(kView, text::kHintProfile);
  if (app.AvailableUpdate()) add(kY, text::kHintUpdate);
  add(kB, text::kQuit);
  return hints;
}

void App::PlayPage(const ImRect& rect) {
  const float left = InsideMargins(rect).Min.x;
  // The bar ends 28 units above the page's bottom edge. The title with its buttons, the update
  // button and the summary are all placed from this one line.
  const float bar_top = rect.Max.y - Scaled(28.0f + kBarHeight);
  const PlayNotice notice = CurrentNotice(*this);
  if (!notice.text.empty()) DrawNotice(*this, notice, InsideMargins(rect));
  DrawTitleAndButtons(*this, left, bar_top);
  if (const Release* const release = AvailableUpdate())
    DrawUpdateButton(*this, *release, {InsideMargins(rect).Max.x, bar_top});
  DrawSummary(*this, {left, bar_top});
}

}  // namespace launcher
