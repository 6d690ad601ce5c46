// Settings: Updates. The installed version, how the last check or the running update stands, what the launcher looks
// for by itself, and the way to the release notes.
#include "launcher/updates/updates.h"

#include <algorithm>

#include "launcher/parts/columns.h"
#include "launcher/parts/row_drawing.h"
#include "launcher/settings/page_state.h"
#include "launcher/shell/pages.h"
#include "launcher/texts/fill.h"
#include "launcher/texts/texts.h"
#include "launcher/ui/kit.h"
#include "launcher/updates/release_history.h"

namespace launcher {
namespace {

namespace colours = ui::colours;
using ui::Scaled;

constexpr ui::TextStyle kHeadingStyle = {ui::kDisplaySemiBold, 30.0f, 0.015f};
constexpr ui::TextStyle kSmallStyle = {ui::kRegular, 14.0f};
constexpr ui::TextStyle kCardTitleStyle = {ui::kSemiBold, 17.0f};
constexpr ui::TextStyle kButtonStyle = {ui::kDisplaySemiBold, 24.0f, 0.02f};
constexpr ui::TextStyle kRowStyle = {ui::kMedium, 18.0f};
constexpr ui::TextStyle kRowValueStyle = {ui::kSemiBold, 16.0f};
constexpr float kTextSpacing = 1.4f;
constexpr float kCardEdge = 20.0f;
constexpr uint32_t kCardFill = 0xFF1A1717;

// Counts 1048576 bytes, 1024 × 1024, to the megabyte: 5767168 gives 5.5.
std::string Megabytes(uint64_t bytes) { return Fill("%.1f", static_cast<double>(bytes) / 1048576.0); }

// What this frame's card says, and what its button does.
struct Card {
  std::string title;
  std::string text;
  // The defaults describe the card before any check; CurrentCard overwrites what differs.
  int32_t icon = ui::kIconRefresh;
  uint32_t accent = colours::kMutedText;
  uint32_t text_colour = colours::kMutedText;
  text::Id button = text::kCheckForUpdates;
  const Release* update = nullptr;  // what the button installs; null: it checks
  // Turns the icon into a spinner and disables the button.
  bool checking = false;
};

// The first state that applies wins: a check in progress, then an available update, a failed
// check, and last the good news. With none of these the card keeps the text about checking at
// start.
Card CurrentCard(const App& app) {
  const Strings& strings = app.strings;
  const std::optional<UpdateCheck>& check = app.updates.last_check;
  Card card{.title = strings[text::kUpdates], .text = strings[text::kCheckAtStartDescription]};
  card.update = app.AvailableUpdate();
  // Chosen before the states below, so the button keeps its label while another check runs.
  if (check) card.button = card.update ? text::kUpdateButton : text::kCheckAgain;

  if (app.updates.update_check.valid()) {
    card.title = strings[text::kCheckingUpdates];
    card.text = strings[text::kCheckingUpdatesText];
    card.checking = true;
  } else if (card.update) {
    // An available update outranks a failed last check, so it can still be installed.
    card.title = Fill(strings[text::kNewVersion], VersionName(*card.update).c_str());
    card.text = Fill(strings[text::kReleasePublished], PublicationDate(*card.update, app.language).c_str(),
                     Megabytes(card.update->archive_size).c_str());
    card.accent = colours::kAccent;
  } else if (check && !check->ok) {
    card.title = strings[text::kUpdateNotChecked];
    // A rate limit has a text of its own; other failures pass on the error's words.
    card.text = check->rate_limited ? strings[text::kUpdateCheckLimit]
                                    : Fill(strings[text::kUpdateCheckFailed], check->error.c_str());
    card.icon = ui::kIconWarning;
    card.accent = card.text_colour = colours::kDanger;
  } else if (check) {
    // Reached only when the last check succeeded and there is no update to offer.
    card.title = strings[text::kUpToDate];
    card.text = strings[text::kLatestVersion];
    card.icon = ui::kIconCheck;
    card.accent = colours::kSuccess;
  }
  return card;
}

// Starts from the message that came with the progress and replaces it for the three kinds that
// have a translated text. The result is the reason inside the sentence about the failed update.
std::string FailureText(const Strings& strings, const Update::Progress& progress) {
  std::string reason = progress.message;
  if (progress.kind == Update::kInUse) reason = Fill(strings[text::kFileInUse], progress.file.c_str());
  if (progress.kind == Update::kChecksumMismatch) reason = strings[text::kChecksumMismatch];
  if (progress.kind == Update::kNoChecksum) reason = strings[text::kNoChecksum];
  return Fill(strings[text::kUpdateFailed], reason.c_str());
}

// How the update stands, under the card's text: returns the height that it takes there. Without `draw` it only
// measures.
float DrawProgress(const App& app, const Update::Progress& progress, ImVec2 position, float width, bool draw) {
  const Strings& strings = app.strings;
  constexpr float kGap = 12.0f, kBarGap = 8.0f, kBarHeight = 6.0f;
  position.y += Scaled(kGap);
  // A failure has no bar. Its text may wrap, so the height comes from the same call that draws it.
  if (progress.state == Update::kFailed) {
    return Scaled(kGap) + ui::DrawWrappedText(kSmallStyle, position, width, kTextSpacing, colours::kDanger,
                                              FailureText(strings, progress), draw);
  }
  // With nothing to report it takes no room, not even the gap above.
  if (!progress.IsRunning() && progress.state != Update::kDone) return 0.0f;
  const float line = ui::LineHeight(kSmallStyle), height = Scaled(kGap + kBarGap + kBarHeight) + line;
  if (!draw) return height;

  // Words for verifying and for the rest; a finished update keeps the installing text, and a
  // download gets its own below.
  std::string words =
      strings[progress.state == Update::kVerifying ? text::kVerifyingDownload : text::kInstallingUpdate];
  // The bar is full unless a download has a known size: 30 of 120 MB gives 0.25, while a total of
  // 0 leaves it at 1 and avoids the division.
  float done = 1.0f;
  if (progress.state == Update::kDownloading) {
    words = Fill(strings[text::kDownloading], Megabytes(progress.received).c_str(), Megabytes(progress.total).c_str());
    if (progress.total != 0) done = static_cast<float>(progress.received) / static_cast<float>(progress.total);
  }
  ui::DrawText(kSmallStyle, position, colours::kMutedText, ui::Ellipsize(kSmallStyle, words, width));
  const float bar_top = position.y + line + Scaled(kBarGap);
  ui::DrawProgress({position.x, bar_top, position.x + width, bar_top + Scaled(kBarHeight)}, done, colours::kField,
                   colours::kAccent);
  return height;
}

// ---- The card's button ----

constexpr float kGlyph = 24.0f, kGlyphLeft = 18.0f, kGlyphGap = 12.0f, kButtonEdge = 24.0f, kButtonRounding = 12.0f;
constexpr float kButtonHeight = 60.0f;

// Adds up what DrawCardButton lays out from left to right: 18 units, the glyph, 12 units, the
// label and 24 units at the end. A change to one needs the same change to the other, or the label
// no longer fits.
float CardButtonWidth(const char* label) {
  return Scaled(kGlyphLeft + kGlyphGap + kButtonEdge) + ui::GlyphWidth(ui::kActionAccept, kGlyph) +
         ui::MeasureText(kButtonStyle, label).x;
}

// Shows no glyph and centres the label, in a rectangle of the same size, so the card's text
// doesn't reflow when the button is disabled.
void DrawDisabledButton(const ImRect& rect, const char* label) {
  const float left = rect.GetCenter().x - ui::MeasureText(kButtonStyle, label).x * 0.5f;
  ui::FillRect(rect, colours::kField, kButtonRounding);
  ui::DrawText(kButtonStyle, {left, rect.Min.y}, colours::kDimText, label, rect.GetHeight());
}

// Returns whether it was pressed.
bool DrawCardButton(const ImRect& rect, const char* label, bool strong, bool enabled) {
  // Called for a disabled button too, with `enabled` passed on; drawing and the result part ways
  // after it.
  const uint32_t flags = ui::ItemBehavior("##update_button", rect, enabled, label);
  if (!enabled) return DrawDisabledButton(rect, label), false;
  const bool hovered = flags & ui::kItemHovered;
  if (strong) {
    ui::FillRect(rect, hovered ? ui::Lighten(colours::kAccent) : colours::kAccent, kButtonRounding);
  } else {
    ui::FillRect(rect, hovered ? colours::kFocusWash : 0xB30D0A0A, kButtonRounding);
    ui::StrokeRect(rect, 0x2EFFFFFF, kButtonRounding);
  }
  const float glyph_left = rect.Min.x + Scaled(kGlyphLeft);
  ui::DrawGlyph(ui::kActionAccept, {glyph_left, rect.GetCenter().y - Scaled(kGlyph * 0.5f)}, kGlyph, strong);
  const float label_left = glyph_left + ui::GlyphWidth(ui::kActionAccept, kGlyph) + Scaled(kGlyphGap);
  ui::DrawText(kButtonStyle, {label_left, rect.Min.y}, strong ? colours::kOnAccent : colours::kText, label,
               rect.GetHeight());
  if (flags & ui::kItemFocused) ui::MarkFocusRect(rect, kButtonRounding);
  return flags & ui::kItemPressed;
}

// ---- The category from top to bottom ----

class UpdatesFrame {
 public:
  // Made anew for each frame. y_ is the top of what comes next: each part draws there and moves it
  // down by its own height and spacing.
  UpdatesFrame(App& app, const ImRect& area)
      : app_(app),
        strings_(app.strings),
        columns_(app.settings_page.columns),
        left_(area.Min.x),
        right_(area.Max.x),
        y_(area.Min.y + Scaled(12.0f)) {}

  // The parts run from top to bottom, and this order is also the order of the focus, since they
  // enter themselves in rows_ as they are drawn. Navigation therefore waits until all of them are
  // in.
  void Draw() {
    DrawHeading();
    DrawCard();
    bool changed = DrawSwitchRow("##check_on_start", text::kCheckAtStart, app_.options.check_updates);
    // Both switches have to be drawn in every frame, hence `|=` and no `||`.
    changed |= DrawSwitchRow("##beta_updates", text::kBetaVersions, app_.options.beta_updates);
    // The row stands before the `||` so that it is drawn even when the Y action is pressed.
    const bool notes = DrawNotesRow() || ui::PageActionPressed(ui::kActionY);
    NavigateRightColumn(app_, columns_, rows_);
    if (changed) app_.SaveOptions();
    if (!notes) return;
    app_.ShowInfo(strings_[text::kUpdates], strings_[text::kReleaseNotes], {}, {});
    // Set after ShowInfo has been given a title but no text: the sheet is to show the release
    // notes.
    app_.info_sheet.release_notes = true;
  }

 private:
  float Width() const { return right_ - left_; }

  void DrawHeading() {
    constexpr float kIcon = 22.0f, kTextLeft = 38.0f;
    const float height = ui::LineHeight(kHeadingStyle);
    // The icon is centred on the height of the heading's line, whatever the scale.
    ui::DrawIcon(ui::kIconRefresh, {left_, y_ + (height - Scaled(kIcon)) * 0.5f}, kIcon, colours::kMutedText, 1.9f);
    ui::DrawText(
        kHeadingStyle, {left_ + Scaled(kTextLeft), y_}, colours::kText,
        ui::Ellipsize(kHeadingStyle, Fill(strings_[text::kVersionOf], kProductVersion), Width() - Scaled(kTextLeft)));
    y_ += height + Scaled(4.0f);
    const std::string line =
        Fill(strings_[text::kLauncherVersionChecked], kLauncherVersion, LastUpdateCheckText(app_).c_str());
    ui::DrawText(kSmallStyle, {left_, y_}, colours::kMutedText, ui::Ellipsize(kSmallStyle, line, Width()));
    y_ += ui::LineHeight(kSmallStyle) + Scaled(22.0f);
  }

  // Measures everything before it draws: the background comes first, and its height depends on the
  // wrapped text and the progress below.
  void DrawCard() {
    constexpr float kTextLeft = 56.0f;
    const Card card = CurrentCard(app_);
    // One snapshot serves the whole card, so the measured height, the drawn progress and the state
    // of the button agree.
    const Update::Progress progress = app_.updates.update.Snapshot();
    const float edge = Scaled(kCardEdge), title_height = ui::LineHeight(kCardTitleStyle);
    const float button_width = CardButtonWidth(strings_[card.button]);
    // Two edges are taken off: one right of the button, one between text and button. Unscaled, a
    // width of 800 and a button of 260 leave 444, so the text ends at 500 and the button starts at
    // 520.
    const float text_width = Width() - Scaled(kTextLeft) - button_width - 2.0f * edge;
    // Measuring and drawing share their arguments here, so the measured height is the one that
    // gets drawn.
    const auto draw_text = [&](ImVec2 position, bool draw) {
      return ui::DrawWrappedText(kSmallStyle, position, text_width, kTextSpacing, card.text_colour, card.text, draw);
    };
    const float text_height = title_height + Scaled(4.0f) + draw_text({}, false);
    // The button sets the least height, and text and button are each centred in it. A text 50 high
    // in 60 starts 5 lower.
    const float content_height = std::max(text_height, Scaled(kButtonHeight));
    const ImVec2 progress_position(left_ + edge, y_ + edge + content_height);
    const float progress_height = DrawProgress(app_, progress, progress_position, Width() - 2.0f * edge, false);
    const ImRect rect(left_, y_, right_, y_ + 2.0f * edge + content_height + progress_height);
    ui::FillRect(rect, kCardFill, 14.0f);
    ui::StrokeRect(rect, colours::kHairline, 14.0f);

    const ImVec2 text(left_ + Scaled(kTextLeft), y_ + edge + (content_height - text_height) * 0.5f);
    DrawMark(card, {left_ + edge, text.y + title_height * 0.5f});
    ui::DrawText(kCardTitleStyle, text, colours::kText, ui::Ellipsize(kCardTitleStyle, card.title, text_width));
    draw_text({text.x, text.y + title_height + Scaled(4.0f)}, true);
    DrawProgress(app_, progress, progress_position, Width() - 2.0f * edge, true);

    const float button_top = y_ + edge + (content_height - Scaled(kButtonHeight)) * 0.5f;
    const ImRect button(right_ - edge - button_width, button_top, right_ - edge, button_top + Scaled(kButtonHeight));
    // A finished update keeps the button disabled; after a failed one it works again, so the
    // player can retry.
    const bool enabled = !card.checking && !progress.IsRunning() && progress.state != Update::kDone;
    const bool pressed = DrawCardButton(button, strings_[card.button], card.update, enabled);
    // The name must match the one in DrawCardButton, since the id is made from it. A disabled
    // button isn't entered, so the focus goes to the first switch instead.
    if (enabled) app_.default_button = AddRow("##update_button");
    // The same button installs or checks, depending on whether the card holds an update.
    if (pressed && card.update) app_.updates.update.Start(*card.update, app_.exe_folder);
    if (pressed && !card.update) app_.CheckForUpdatesNow();
    y_ = rect.Max.y + Scaled(12.0f);
  }

  // The spinner is placed by its centre and the icon by its corner; half of kSize makes both share
  // one centre.
  static void DrawMark(const Card& card, ImVec2 left_middle) {
    constexpr float kSize = 22.0f;
    if (card.checking) return ui::DrawSpinner({left_middle.x + Scaled(kSize * 0.5f), left_middle.y}, 9.0f, 2.2f);
    ui::DrawIcon(card.icon, {left_middle.x, left_middle.y - Scaled(kSize * 0.5f)}, kSize, card.accent, 2.0f);
  }

  // The first row entered becomes the one that the right column takes the focus with. Rows must
  // therefore be added from top to bottom.
  ImGuiID AddRow(const char* name) {
    const ImGuiID id = ImGui::GetID(name);
    if (rows_.empty()) columns_.right = id;
    rows_.push_back({id, id});
    return id;
  }

  // A row's frame and label; the value's room at the right stays free.
  uint32_t DrawRow(const char* id, text::Id label, float value_room, ImRect& rect) {
    // The height is fixed, and y_ ends at the row's lower edge, so rows follow each other without
    // a gap.
    constexpr float kHeight = 52.0f;
    rect = {left_, y_, right_, y_ + Scaled(kHeight)};
    const uint32_t flags = ui::ItemBehavior(id, rect);
    AddRow(id);
    if (flags & ui::kItemFocused)
      ui::HighlightRect(rect, 12.0f);
    else if (flags & ui::kItemHovered)
      ui::FillRect(rect, ui::WithAlpha(0xFFFFFFFF, 0.03f), 8.0f);
    const float text_left = left_ + Scaled(kCardEdge);
    ui::FillRect({text_left, rect.Max.y - ui::Snap(ui::Scale()), right_, rect.Max.y}, colours::kHairline);
    ui::DrawText(kRowStyle, {text_left, y_}, flags & ui::kItemFocused ? colours::kText : colours::kSecondaryText,
                 ui::Ellipsize(kRowStyle, strings_[label], Width() - value_room), rect.GetHeight());
    y_ = rect.Max.y;
    return flags;
  }

  // Returns whether the player flipped it. The mouse does so on the switch alone.
  bool DrawSwitchRow(const char* id, text::Id label, bool& value) {
    // Filled in by DrawRow, which knows where the row ends up.
    ImRect rect;
    const uint32_t flags = DrawRow(id, label, Scaled(112.0f), rect);
    const ImRect switch_area = SwitchClickArea(rect);
    const ImVec2 corner(rect.Max.x - Scaled(kCardEdge + ui::kSwitchSize.x),
                        rect.GetCenter().y - Scaled(ui::kSwitchSize.y * 0.5f));
    // The row reports a press anywhere on it. Unless the left button counts as up, the place where
    // it went down decides, so a press that began on the label doesn't flip the switch.
    const bool flips =
        (flags & ui::kItemPressed) && (ui::IsLeftMouseUp() || switch_area.Contains(ImGui::GetIO().MouseClickedPos[0]));
    if (flips) value = !value;
    const bool hovered = (flags & ui::kItemHovered) && switch_area.Contains(ImGui::GetIO().MousePos);
    // Drawn after the flip, so the new state shows in the same frame.
    ui::DrawSwitch(corner, value, true, false, hovered);
    return flips;
  }

  bool DrawNotesRow() {
    const char* const words = strings_[text::kSeeAll];
    const float width = ui::MeasureText(kRowValueStyle, words).x;
    ImRect rect;
    // Three edges of room: the label's inset at the left, the inset of the words at the right, and
    // a gap between the two texts.
    const uint32_t flags = DrawRow("##release_notes", text::kReleaseNotes, width + Scaled(3.0f * kCardEdge), rect);
    ui::DrawText(kRowValueStyle, {rect.Max.x - Scaled(kCardEdge) - width, rect.Min.y}, colours::kText, words,
                 rect.GetHeight());
    return flags & ui::kItemPressed;
  }

  App& app_;
  const Strings& strings_;
  Columns& columns_;
  const float left_, right_;
  // Top of the next part, in pixels.
  float y_;
  std::vector<ui::RowIds> rows_;  // what the focus goes through, from top to bottom
};

}  // namespace

// Unlike SettingsHints it names no reset, since this category is drawn without that button. The A
// hint depends on whether there is an update to install.
Hints UpdatesHints(const App& app) {
  using enum HintGlyph;
  const text::Id check = app.updates.last_check ? text::kCheckAgain : text::kCheckForUpdates;
  const text::Id accept = app.AvailableUpdate() ? text::kUpdateButton : check;
  return MakeHints(app, {{kA, accept}, {kY, text::kReleaseNotes}, {kB, text::kHintBack}});
}

// The frame object lasts for this call only; what has to persist is kept in the App.
void App::UpdatesCategory(const ImRect& rect) { UpdatesFrame(*this, rect).Draw(); }

}  // namespace launcher
