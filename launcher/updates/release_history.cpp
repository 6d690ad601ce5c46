/*
 * Lays out and draws release notes and the release history, and puts release dates into words. The
 * drawing functions share one contract: given a position, a width and `draw`, each returns the
 * height it takes, so the same code can measure first and draw later. The sheet chooses the
 * releases, puts a title above each and stacks the blocks that its notes are parsed into. No
 * layout is kept between calls, so a measuring and a drawing call agree only when they get the
 * same data and width.
 */
#include "launcher/updates/release_history.h"

#include <windows.h>

#include <algorithm>
#include <cstdio>
#include <ctime>

#include "files/texts.h"
#include "launcher/addresses.h"
#include "launcher/app.h"
#include "launcher/texts/fill.h"
#include "launcher/texts/texts.h"
#include "launcher/ui/kit.h"
#include "launcher/updates/release_notes.h"
#include "launcher/updates/updates.h"

namespace launcher {
namespace {

namespace colours = ui::colours;
using ui::Scaled;

constexpr ui::TextStyle kBodyStyle = {ui::kRegular, 15.0f};
constexpr ui::TextStyle kHeadingStyle = {ui::kBold, 12.0f, 0.08f};
constexpr ui::TextStyle kTitleStyle = {ui::kSemiBold, 14.0f};
// Shared by the wrapped text and the dot of an item, which has to stay level with the first line.
constexpr float kNotesSpacing = 1.45f;

// The headings take turns, and the items below one have its colour.
uint32_t AccentOf(int32_t heading) {
  // The clamp must come before `%`, because the size is unsigned: the -1 of an item above the
  // first heading would turn into a huge number and pick the last colour, not the first. Heading 5
  // gives 5 % 4 = 1, the second colour.
  constexpr uint32_t kAccents[] = {colours::kAccent, 0xFFF2A66A, colours::kDanger, colours::kGold};
  return kAccents[std::max(heading, 0) % std::size(kAccents)];
}

// Each of these returns the height.

float DrawHeading(const NotesBlock& block, ImVec2 position, float width, bool draw) {
  constexpr float kEdge = 9.0f;
  const std::string words = ui::Ellipsize(kHeadingStyle, ui::ToUpper(block.text), width - Scaled(2.0f * kEdge));
  const float band = ui::MeasureText(kHeadingStyle, words).x + Scaled(2.0f * kEdge);
  const float height = ui::LineHeight(kHeadingStyle) + Scaled(6.0f);
  // A heading is one line, cut where it is too long, so its height doesn't depend on the words.
  if (!draw) return height;
  const uint32_t accent = AccentOf(block.headings);
  ui::FillRect({position, position + ImVec2(band, height)}, ui::WithAlpha(accent, 0.16f), 4.0f);
  ui::DrawText(kHeadingStyle, {position.x + Scaled(kEdge), position.y}, accent, words, height);
  return height;
}

float DrawWords(const NotesBlock& block, ImVec2 position, float width, bool draw) {
  const bool is_item = block.kind == NotesBlock::kItem, is_quote = block.kind == NotesBlock::kQuote;
  // Before scaling, an item of level 0 is indented by 18 and one of level 3 by 72.
  const float indent = Scaled(is_item ? 18.0f * static_cast<float>(block.level + 1) : is_quote ? 14.0f : 0.0f);
  const float left = position.x + indent;
  // The text goes first, since the bar of a quote needs the height that comes out of it.
  const float height = ui::DrawWrappedText(kBodyStyle, {left, position.y}, width - indent, kNotesSpacing,
                                           colours::kSecondaryText, block.text, draw);
  if (draw && is_item) {
    const ImVec2 first_line(left - Scaled(10.0f), position.y + Scaled(kBodyStyle.size * kNotesSpacing * 0.5f));
    // An item's count includes the heading it stands under, a heading's own count doesn't include
    // itself. Below the first heading that is 1 - 1 = 0, the number which that heading is coloured
    // by.
    const uint32_t colour = block.level == 0 ? AccentOf(block.headings - 1) : colours::kDimText;
    ImGui::GetWindowDrawList()->AddCircleFilled(first_line, Scaled(2.5f), colour);
  }
  if (draw && is_quote) {
    ui::FillRect({position.x, position.y + Scaled(2.0f), position.x + Scaled(3.0f), position.y + height - Scaled(2.0f)},
                 colours::kBorder, 1.5f);
  }
  return height;
}

// Newer versions; without any, the one that runs.
std::vector<const Release*> ReleasesToShow(const App& app) {
  // These point into the app's last check, so they are good only until it is replaced: use them at
  // once and don't store them.
  std::vector<const Release*> shown;
  const std::optional<UpdateCheck>& check = app.updates.last_check;
  if (!check || !check->ok) return shown;
  const Version running = ParseVersion(kProductVersion);
  for (const Release& release : check->releases) {
    const bool offered = app.options.beta_updates || !release.is_prerelease;
    if (offered && VersionLess(running, release.version)) shown.push_back(&release);
  }
  // The running version is shown even if it is a prerelease and those are not wanted. If the list
  // doesn't have it, the result stays empty.
  const Release* const current = check->FindRelease(running);
  if (shown.empty() && current) shown.push_back(current);
  return shown;
}

float DrawRelease(const App& app, const Release& release, ImVec2 position, float width, bool draw) {
  const bool is_newer = VersionLess(ParseVersion(kProductVersion), release.version);
  const std::string title =
      Fill(app.strings[is_newer ? text::kWhatsNewIn : text::kReleaseNotesOf], release.tag.c_str());
  const std::string head = title + " · " + PublicationDate(release, app.language);
  if (draw) ui::DrawText(kTitleStyle, position, colours::kMutedText, ui::Ellipsize(kTitleStyle, head, width));
  const float height = ui::LineHeight(kTitleStyle) + Scaled(12.0f);
  return height + DrawReleaseNotes(release.notes, {position.x, position.y + height}, width, draw);
}

}  // namespace

float DrawReleaseNotes(std::string_view notes, ImVec2 position, float width, bool draw) {
  float y = position.y;
  for (const NotesBlock& block : ReadReleaseNotes(notes)) {
    if (block.kind == NotesBlock::kHeading) {
      // The first block starts right at the top, even when it is a heading.
      if (y > position.y) y += Scaled(10.0f);
      y += DrawHeading(block, {position.x, y}, width, draw) + Scaled(10.0f);
    } else {
      y += DrawWords(block, {position.x, y}, width, draw) + Scaled(8.0f);
    }
  }
  return y - position.y;
}

std::string PublicationDate(const Release& release, int32_t language) {
  int year = 0, month = 0, day = 0, hour = 0, minute = 0, second = 0;
  // All six numbers are needed: "2024-05-01T12:30:00Z" gives 6, a date alone gives 3 and an empty
  // text EOF.
  const int count =
      std::sscanf(release.published.c_str(), "%d-%d-%dT%d:%d:%d", &year, &month, &day, &hour, &minute, &second);
  // The 0 in third place is the day of the week, which SystemTimeToFileTime ignores.
  const SYSTEMTIME time{WORD(year), WORD(month), 0, WORD(day), WORD(hour), WORD(minute), WORD(second), 0};
  FILETIME moment{};
  // The conversion also refuses impossible dates, such as month 13. What fails here is shown as it
  // was published, cut down to its date part.
  if (count == 6 && SystemTimeToFileTime(&time, &moment))
    return FormatDate(uint64_t{moment.dwHighDateTime} << 32 | moment.dwLowDateTime, language);
  return std::string(files::Utf8Prefix(release.published, 10));
}

std::string LastUpdateCheckText(const App& app) {
  // A FILETIME counts steps of 100 ns from 1601, a time_t seconds from 1970: so seconds are
  // multiplied by ten million, and the steps between the two starts are added.
  constexpr uint64_t kTicks = 10000000, kUnixStart = 116444736000000000;
  const std::time_t moment = app.options.last_update_check;
  if (moment <= 0) return app.strings[text::kNever];
  std::string words = FormatDate(static_cast<uint64_t>(moment) * kTicks + kUnixStart, app.language);
  // localtime returns null for a time it can't convert; then the date stands alone.
  if (const std::tm* const local = std::localtime(&moment)) words += Fill(" %02d:%02d", local->tm_hour, local->tm_min);
  return words;
}

float App::ReleaseHistorySheet(ImVec2 position, float width, bool draw) {
  float y = position.y;
  const std::vector<const Release*> releases = ReleasesToShow(*this);
  // Empty without a check, after a failed one, and when a good one has neither a newer version nor
  // the running one.
  if (releases.empty()) {
    const char* const words = strings[updates.update_check.valid() ? text::kCheckingNotes : text::kCheckToSeeNotes];
    y += ui::DrawWrappedText(kBodyStyle, position, width, 1.5f, colours::kMutedText, words, draw);
  }
  for (const Release* const release : releases) {
    if (y > position.y) y += Scaled(18.0f);
    y += DrawRelease(*this, *release, {position.x, y}, width, draw);
  }
  y += Scaled(14.0f);
  // `draw` is asked first, so that a measuring call neither places the link nor reacts to a click.
  if (draw && ui::Link("##history", {position.x, y}, strings[text::kSeeFullHistory], 15.0f)) AskOpenUrl(kReleasesPage);
  // The link's row is counted in both kinds of call, or the measured height would fall short of
  // the drawn one.
  return y + Scaled(24.0f) - position.y;
}

}  // namespace launcher
