// The first start: from the player's disc image to a game that can be played, in four steps.
#include <SDL3/SDL.h>

#include <algorithm>

#include "launcher/content/iso_extraction.h"
#include "launcher/pages/game_files_page.h"
#include "launcher/parts/drop_zone.h"
#include "launcher/parts/page_title.h"
#include "launcher/parts/status_card.h"
#include "launcher/programs.h"
#include "launcher/shell/log.h"
#include "launcher/shell/pages.h"
#include "launcher/shell/screen.h"
#include "launcher/shell/task.h"
#include "launcher/texts/fill.h"
#include "launcher/texts/text_ids.h"
#include "launcher/ui/kit.h"
#include "profile_store/store.h"

namespace launcher {

namespace {

constexpr const char* kGameRegion = "USA, Europe";
// Only the welcome step uses this fixed figure, because no disc has been read yet. It appears as
// 4.3, since 4639656021 / 2^30 is about 4.32. StartExtraction works out the real need from the
// listing.
constexpr uint64_t kSpaceShownAsNeeded = 4639656021;
// 64 << 20 is 67108864 bytes (64 MiB), added to the listing's total before an extraction may
// start.
constexpr uint64_t kSpaceToSpare = 64 << 20;
constexpr const char* kNothing = "\xE2\x80\x94";  // a dash
constexpr const char* kDot = " \xC2\xB7 ";

using enum SetupStep;

constexpr ui::TextStyle kTitle{ui::kDisplaySemiBold, 60.0f, 0.015f};
constexpr ui::TextStyle kBody{ui::kRegular, 17.0f};
constexpr ui::TextStyle kRowTitle{ui::kSemiBold, 17.0f};
constexpr ui::TextStyle kRowText{ui::kRegular, 15.0f};
constexpr ui::TextStyle kSmall{ui::kRegular, 14.0f};
constexpr ui::TextStyle kFailureTitle{ui::kSemiBold, 18.0f};
constexpr ui::TextStyle kFailureValue{ui::kSemiBold, 14.0f};
constexpr ui::TextStyle kPercentage{ui::kDisplaySemiBold, 72.0f};

constexpr ui::ButtonStyle kMainButton{
    ui::kButtonPrimary, 'A', {ui::kDisplaySemiBold, 28.0f, 0.02f}, 64.0f, 26.0f, 14.0f, 28.0f, 14.0f};
constexpr ui::ButtonStyle kExtractButton{
    ui::kButtonPrimary, 'A', {ui::kDisplaySemiBold, 22.0f, 0.02f}, 56.0f, 26.0f, 14.0f, 28.0f, 14.0f};
constexpr ui::ButtonStyle kFileButton{
    ui::kButtonPrimary, 'A', {ui::kDisplaySemiBold, 20.0f, 0.02f}, 48.0f, 22.0f, 12.0f, 24.0f, 12.0f};
constexpr ui::ButtonStyle kOtherFileButton{
    ui::kButtonSecondary, 'X', {ui::kDisplaySemiBold, 20.0f, 0.02f}, 48.0f, 22.0f, 12.0f, 24.0f, 12.0f};
constexpr ui::ButtonStyle kReviewButton{
    ui::kButtonSecondary, 'X', {ui::kSemiBold, 16.0f}, 48.0f, 22.0f, 12.0f, 22.0f, 10.0f};
constexpr ui::ButtonLook kPlainButton{ui::kButtonSecondary, {ui::kSemiBold, 16.0f}, 48.0f, 22.0f, 12.0f};
constexpr ui::ButtonLook kCancelButton{ui::kButtonDanger, {ui::kSemiBold, 16.0f}, 48.0f, 22.0f, 12.0f};

// Without a separator find_last_of gives npos, and npos + 1 wraps to 0, so the whole string is
// kept. "D:\discs\game.iso" becomes "game.iso", and a path that ends in a separator gives an empty
// name.
std::string FileName(const std::wstring& path) { return ToUtf8(path.substr(path.find_last_of(L"\\/") + 1)); }

// Draws one frame of one step, down a column from the header to the buttons above the footer.
class GameFilesStep {
 public:
  // Back and X are read once here, before anything is drawn, so that each step can join them to
  // its own buttons. The object lives for one frame only; whatever must outlast it belongs in
  // app.game_files.
  GameFilesStep(App& app, ImVec2 display_size) : app_(app), state_(app.game_files) {
    const ImRect page = InsideMargins(PageRect(display_size));
    x_ = page.Min.x;
    width_ = std::min(page.GetWidth(), ui::Scaled(500.0f));
    y_ = page.Min.y + ui::Scaled(24.0f);
    // Leaves room for a row 64 high, the main button's size, with 32 below it. This is fixed from
    // the bottom of the page and does not move with y_.
    buttons_y_ = page.Max.y - ui::Scaled(32.0f + 64.0f);
    back_ = ui::PageActionPressed(ui::kActionBack);
    other_ = ui::PageActionPressed(ui::kActionX);
  }

  // A click may change the step while it is being drawn. The old step is then still finished, and
  // the new one is first drawn in the next frame.
  void Draw() {
    switch (state_.step) {
      case kWelcome:
        return Welcome();
      case kDiscImage:
        return DiscImageStep();
      case kInstallation:
        return Installation();
      default:
        return Ready();
    }
  }

 private:
  const char* Text(int32_t id) const { return app_.strings[id]; }
  std::string Gigabytes(uint64_t bytes) const { return app_.FormatGigabytes(bytes); }

  // Asks for the focus as well, so that the new step's default button takes it. DefaultClicked
  // clears the flag before it returns, so a GoTo made in answer to its click is not lost.
  void GoTo(SetupStep step) {
    state_.step = step;
    state_.focus_pending = true;
  }

  // Leaves y_ right under the body text with no gap; each caller adds the distance that suits what
  // follows.
  void Heading(const std::string& title, const std::string& body, uint32_t colour = ui::colours::kText) {
    y_ += ui::DrawWrappedText(kTitle, {x_, y_}, std::max(ui::Scaled(520.0f), width_), 1.05f, colour, title) +
          ui::Scaled(16.0f);
    y_ += ui::DrawWrappedText(kBody, {x_, y_}, width_, 1.55f, ui::colours::kSecondaryText, body);
  }

  // Draws from the rule at y_ down to a new rule and leaves y_ there, so rows can be stacked by
  // calling this again. An empty title drops the title line, but the pointer must not be null
  // because its first character is read.
  void InfoRow(int32_t icon, const char* title, const std::string& text, uint32_t colour = ui::colours::kMutedText) {
    ui::DrawIcon(icon, {x_, y_ + ui::Scaled(16.0f)}, 24.0f, ui::colours::kDimText, 1.75f);
    const float column = x_ + ui::Scaled(40.0f);
    const float width = width_ - ui::Scaled(40.0f);
    y_ += ui::Scaled(14.0f);
    if (*title) {
      ui::DrawText(kRowTitle, {column, y_}, ui::colours::kText, ui::Ellipsize(kRowTitle, title, width));
      y_ += ui::LineHeight(kRowTitle);
    }
    y_ += ui::DrawWrappedText(kRowText, {column, y_}, width, 1.4f, colour, text) + ui::Scaled(14.0f);
    DrawRule({x_, y_}, width_);
  }

  // SheetButton answers with a set of flags; only the pressed bit counts as a click.
  bool Clicked(const char* id, ImVec2 position, const ui::ButtonStyle& style, const char* label, bool enabled = true) {
    return ui::SheetButton(id, position, style, label, enabled) & ui::kItemPressed;
  }

  // The step's default button: it has the focus.
  bool DefaultClicked(const char* id, ImVec2 position, const ui::ButtonStyle& style, const char* label) {
    const bool clicked = Clicked(id, position, style, label);
    // This and the GetItemID calls below refer to the item submitted last, so no other item may
    // come between the button and them.
    ImGui::SetItemDefaultFocus();
    // The flag is cleared as it is read, so the focus is asked for once per step or result. Asking
    // in every frame would pull it back whenever the player moved to another button.
    if (std::exchange(state_.focus_pending, false))
      ui::RequestFocus(ImGui::GetItemID(), app_.pad_input || SDL_HasGamepad());
    app_.default_button = ImGui::GetItemID();
    return clicked;
  }

  ImVec2 MainPlace() const { return {x_ + ui::Scaled(2.0f), buttons_y_}; }
  // The main button's width depends on its label, so the same label must be passed here as is
  // drawn there. The down value is unscaled and sets a lower button against the taller one: 8
  // centres one of 48 beside one of 64.
  ImVec2 BesideMain(const ui::ButtonStyle& main, const char* label, float down) const {
    return {MainPlace().x + ui::SheetButtonWidth(main, label) + ui::Scaled(20.0f), buttons_y_ + ui::Scaled(down)};
  }

  void Welcome() {
    Heading(Text(text::kSetupWelcome), Text(text::kSetupWelcomeText));
    y_ += ui::Scaled(22.0f);
    DrawRule({x_, y_}, width_);
    // Read in every frame, so the figure follows the drive while the player makes room. It is
    // asked for the folder below which the game's files will be written.
    const uint64_t free_bytes = FreeSpace(app_.exe_folder);
    InfoRow(ui::kIconDisc, Text(text::kSetupYourIso), Fill(Text(text::kSetupYourIsoText), kGameTitle));
    InfoRow(ui::kIconFolder, Text(text::kSetupPlace), Fill(Text(text::kSetupPlaceText), kGameProgramFile));
    // Too little space only turns the row red. The start button still works, and the check that
    // can stop an installation is made in StartExtraction.
    InfoRow(ui::kIconDrive, Text(text::kSetupSpace),
            Fill(Text(text::kSetupSpaceText), Gigabytes(kSpaceShownAsNeeded).c_str(), Gigabytes(free_bytes).c_str()),
            free_bytes < kSpaceShownAsNeeded ? ui::colours::kDanger : ui::colours::kMutedText);
    const char* notice = Text(text::kSetupOwnCopy);
    // This first call only measures the wrapped height, which must be known before the text can be
    // set above the buttons.
    const float height = ui::DrawWrappedText(kSmall, {}, width_, 1.4f, 0, notice, false);
    // The notice sits 16 above the buttons unless the rows reach down that far. At scale 1, with
    // buttons at 600 and a height of 40, it goes to 544; if the rows end at 540, 554 wins and
    // keeps it clear of them.
    const float notice_y = std::max(buttons_y_ - ui::Scaled(16.0f) - height, y_ + ui::Scaled(14.0f));
    ui::DrawWrappedText(kSmall, {x_, notice_y}, width_, 1.4f, ui::colours::kDimText, notice);

    if (DefaultClicked("##start", MainPlace(), kMainButton, Text(text::kSetupStart))) GoTo(kDiscImage);
    const ImVec2 quit = BesideMain(kMainButton, Text(text::kSetupStart), 8.0f);
    // The button stands before back_ in the condition because || stops at the first true value.
    // The other way round, the button would not be drawn in the frame in which Back is pressed.
    if (ui::Button("##quit", quit, kPlainButton, Text(text::kQuit)) || back_) app_.AskQuit();
  }

  void DiscImageStep() {
    // The future stays valid from StartIsoCheck until PollGameFiles takes its result, so valid()
    // means that a check is under way.
    const bool checking = state_.check.valid();
    // Null while a check runs and before the first one has ended. Otherwise it points into
    // state_.last_check, which must not be reset while this step is being drawn.
    const IsoCheck* result = !checking && state_.last_check ? &*state_.last_check : nullptr;
    const bool valid = result && result->status == IsoCheck::kExpectedDisc;
    Heading(Text(text::kChooseIso), Fill(Text(text::kChooseIsoText), kGameTitle));
    y_ += ui::Scaled(26.0f);

    // Only a rejected disc brings up the failure card. With no result, a running check or the
    // right disc, the drop zone stays.
    const bool choose = result && !valid ? FailureCard(*result) : DropZone(checking, valid);
    if (checking || valid) y_ += DrawStatusCard(StatusOf(checking, result), {x_, y_}, width_);
    if (!state_.install_error.empty()) {
      ui::DrawWrappedText(kSmall, {x_, y_ + ui::Scaled(12.0f)}, width_, 1.4f, ui::colours::kDanger,
                          state_.install_error);
    }
    // The chosen path is not returned here; PollGameFiles takes it from the dialog. Nothing is
    // opened during a check, as StartIsoCheck would turn the new path away.
    if ((choose || other_) && !checking) state_.dialog.ChooseFile(app_.window, Text(text::kIsoFileType), "iso");

    const char* extract = Text(text::kExtractAndInstall);
    const ImVec2 place(MainPlace().x, buttons_y_ + ui::Scaled(8.0f));
    // Shown but disabled until the disc is the expected one. It must not be the default button
    // then, because the failure card or the empty drop zone already has one in the same frame.
    if (!valid) {
      Clicked("##extract", place, kExtractButton, extract, false);
    } else if (DefaultClicked("##extract", place, kExtractButton, extract)) {
      StartExtraction(*result);
    }
    // Leaving does not stop a running check. PollGameFiles still takes the result on the welcome
    // step, and it is there when the player returns.
    if (ui::Button("##back", BesideMain(kExtractButton, extract, 14.0f), kPlainButton, Text(text::kSetupBack)) ||
        back_) {
      GoTo(kWelcome);
    }
  }

  // What the failure card says: title is a text id, while detail and detected are finished texts
  // for the explanation and the "game detected" row.
  struct Verdict {
    int32_t title;
    std::string detail;
    std::string detected;
  };

  // Called only for a disc that was not accepted, so kExpectedDisc has no case of its own. Any
  // status not named here is reported as unreadable.
  Verdict VerdictOf(const IsoCheck& check) const {
    const std::string other_game = Fill(Text(text::kIsoWrongGameText), kGameTitle);
    switch (check.status) {
      case IsoCheck::kNoDiscImage:
        return {text::kIsoWrongGame, other_game, Text(text::kIsoNoXboxDisc)};
      case IsoCheck::kNoExecutable:
        return {text::kIsoWrongGame, other_game, Text(text::kIsoNoProgram)};
      case IsoCheck::kOtherGame:
        // %08X pads with zeros to eight digits, so 0x4D53 would be shown as 00004D53.
        return {text::kIsoWrongGame, other_game, Fill("Title ID %08X", check.title_id)};
      case IsoCheck::kOtherVersion:
        return {text::kIsoWrongVersion, Fill(Text(text::kIsoWrongVersionText), kGameTitle, kGameRegion),
                Fill("%s (CRC %08X)", kGameTitle, check.xex_crc)};
      default:
        return {text::kIsoUnreadable, Text(text::kIsoUnreadableText), Text(text::kIsoNoXboxDisc)};
    }
  }

  bool FailureCard(const IsoCheck& check) {  // true: another file is wanted
    const Verdict verdict = VerdictOf(check);
    DrawRule({x_, y_}, width_);
    ui::DrawIcon(ui::kIconWarning, {x_, y_ + ui::Scaled(17.0f)}, 24.0f, ui::colours::kDanger, 1.9f);
    const float column = x_ + ui::Scaled(40.0f);
    const float width = width_ - ui::Scaled(40.0f);
    y_ += ui::Scaled(16.0f);
    y_ += ui::DrawWrappedText(kFailureTitle, {column, y_}, width, 1.3f, ui::colours::kText, Text(verdict.title)) +
          ui::Scaled(4.0f);
    y_ += ui::DrawWrappedText(kRowText, {column, y_}, width, 1.45f, ui::colours::kMutedText, verdict.detail) +
          ui::Scaled(12.0f);
    // Draws one label and value and moves y_ down a line. Values start at a fixed 150 from the
    // left so that both rows line up, and long file names are cut at the column's right edge.
    const auto value = [&](int32_t label, const std::string& text) {
      const float value_x = x_ + ui::Scaled(150.0f);
      ui::DrawText(kSmall, {column, y_}, ui::colours::kDimText, Text(label));
      ui::DrawText(kFailureValue, {value_x, y_}, ui::colours::kText,
                   ui::Ellipsize(kFailureValue, text, x_ + width_ - value_x));
      y_ += ui::LineHeight(kFailureValue);
    };
    value(text::kIsoFile, FileName(check.image_path));
    y_ += ui::Scaled(4.0f);
    value(text::kIsoGameDetected, verdict.detected);
    y_ += ui::Scaled(16.0f);
    DrawRule({x_, y_}, width_);
    y_ += ui::Scaled(20.0f);
    const char* label = Text(text::kChooseAnotherFile);
    const bool clicked = DefaultClicked("##other", {x_ + ui::Scaled(2.0f), y_}, kFileButton, label);
    const float hint_x = x_ + ui::Scaled(2.0f) + ui::SheetButtonWidth(kFileButton, label) + ui::Scaled(16.0f);
    ui::DrawText(kSmall, {hint_x, y_}, ui::colours::kDimText, Text(text::kOrDragOntoWindow), ui::Scaled(48.0f));
    y_ += ui::Scaled(48.0f);
    return clicked;
  }

  bool DropZone(bool checking, bool valid) {  // true: a file is wanted
    // The zone is 60 shorter while a status card is drawn beneath it.
    const float height = ui::Scaled(checking || valid ? 170.0f : 230.0f);
    const ImRect zone(x_, y_, x_ + width_, y_ + height);
    // Once the disc is valid, extracting is the main action, so browsing takes the secondary look
    // and the X button.
    const ui::ButtonStyle& style = valid ? kOtherFileButton : kFileButton;
    const char* label = Text(text::kBrowseForFile);
    const float top = DrawDropZone(zone, Text(text::kDragIso), style.height);
    const ImVec2 place(x_ + (width_ - ui::SheetButtonWidth(style, label)) / 2, top);
    // The browse button is the default only while nothing is being checked or accepted. During a
    // check it is disabled, and with a valid disc the extract button is the default.
    const bool clicked = checking || valid ? Clicked("##browse", place, style, label, !checking)
                                           : DefaultClicked("##browse", place, style, label);
    y_ = zone.Max.y + ui::Scaled(18.0f);
    return clicked;
  }

  // The result may be null only while checking. The caller draws this card in no other state than
  // checking or valid, so the second part can rely on it.
  StatusCard StatusOf(bool checking, const IsoCheck* result) const {
    if (checking) {
      // The name comes from image_name because StartIsoCheck has already cleared last_check, which
      // would otherwise hold the path.
      return {.title = state_.image_name,
              .text = Text(text::kCheckingIso),
              .text_colour = ui::colours::kMutedText,
              .working = true};
    }
    const std::string summary = Fill(Text(text::kIsoSummary), kGameTitle, kGameRegion);
    // FormatGigabytes gives the bare number, so the unit is added here. The first kDot is made a
    // std::string because two plain character pointers cannot be joined with +.
    return {.title = FileName(result->image_path),
            .text = Text(text::kIsoValid) + std::string(kDot) + summary + kDot + Gigabytes(result->file_size) + " GB"};
  }

  void StartExtraction(const IsoCheck& check) {
    app_.iso_extraction.Cancel();  // one that has failed may still be giving its room back
    const std::wstring target = app_.exe_folder + L"\\assets";
    // Must come before the free space is read, so that room taken by an earlier attempt counts as
    // free again.
    RemoveExtractionLeftovers(check.listing, target);
    const uint64_t free_bytes = FreeSpace(app_.exe_folder);
    const uint64_t needed = check.listing.total_bytes + kSpaceToSpare;
    // A free space of 0 is not held against the player: the comparison is skipped and the
    // extraction starts. For a listing of 4000000000 bytes, 4067108864 must be free. If they are
    // not, the step stays and DiscImageStep shows the message.
    if (free_bytes != 0 && free_bytes < needed) {
      state_.install_error =
          Fill(Text(text::kNotEnoughSpace), Gigabytes(needed).c_str(), Gigabytes(free_bytes).c_str());
      return;
    }
    state_.install_error.clear();
    // Needed before each start: MeasureRate subtracts the last byte count from the new one, and a
    // count left from an earlier run could be the larger of the two.
    state_.rate = {};
    app_.iso_extraction.Start(check.image_path, check.listing, target);
    GoTo(kInstallation);
  }

  void Installation() {
    // One snapshot serves the whole frame, so that heading, bar and buttons agree with each other.
    const IsoExtraction::Progress progress = app_.iso_extraction.Snapshot();
    const bool complete = progress.state == IsoExtraction::kDone;
    const bool failed = progress.state == IsoExtraction::kFailed;
    if (failed) {
      Heading(Text(text::kExtractionFailed),
              Fill(Text(text::kExtractionError), progress.error_path.c_str(), progress.error.c_str()),
              ui::colours::kDanger);
    } else {
      Heading(Text(complete ? text::kExtracted : text::kExtracting),
              Text(complete ? text::kExtractedText : text::kExtractingText));
    }
    y_ += ui::Scaled(30.0f);
    ProgressOf(progress, complete, failed);
    const bool current = !complete && !progress.current_file.empty();
    InfoRow(ui::kIconFolder, Text(text::kCurrentFile), current ? progress.current_file : kNothing);
    InfoRow(ui::kIconCheck, "", Fill(Text(text::kIsoVerified), kGameTitle));

    if (complete) {
      if (DefaultClicked("##continue", MainPlace(), kMainButton, Text(text::kContinue))) GoTo(kReady);
      // This line is reached in every frame of the finished step, so the flag keeps the loading
      // from being asked for again. It waits for completion because the files are not all in place
      // before.
      if (!app_.achievements_requested) app_.LoadAchievements();
      return;
    }
    const ImVec2 place(MainPlace().x, buttons_y_ + ui::Scaled(8.0f));
    if (failed) {
      // The accepted check is still in last_check, so the player can extract again at once without
      // choosing the image a second time.
      if (ui::Button("##back", place, kPlainButton, Text(text::kSetupBack)) || back_) GoTo(kDiscImage);
      return;
    }
    // Cancelling is only a request. The step stays, with its button disabled, until PollGameFiles
    // sees the cancelled state and goes back to the disc image.
    const bool may_cancel = !app_.iso_extraction.IsCancelRequested();
    if (ui::Button("##cancel", place, kCancelButton, Text(text::kCancelInstallation), may_cancel) || back_)
      app_.iso_extraction.RequestCancel();
  }

  void ProgressOf(const IsoExtraction::Progress& progress, bool complete, bool failed) {
    // The total may still be 0, which counts as no progress instead of dividing by zero.
    const float fraction =
        progress.total ? static_cast<float>(progress.done) / static_cast<float>(progress.total) : 0.0f;
    // Cut down, not rounded, and held at 99 until the extraction reports that it is done: 0.456
    // gives 45, and a fraction of 1.0 still gives 99.
    const int percent = complete ? 100 : std::min(static_cast<int>(100 * fraction), 99);
    const std::string percentage = Fill("%d %%", percent);
    ui::DrawText(kPercentage, {x_, y_}, failed ? ui::colours::kDanger : ui::colours::kText, percentage,
                 ui::Scaled(72.0f));
    const std::string left = complete ? Text(text::kFinished) : Fill(Text(text::kTimeLeft), TimeLeft(progress).c_str());
    // The distance from y_ to the top of the small text that puts both texts on one baseline. With
    // a line height of 20 it is 65 - 15.4 = 49.6 at scale 1.
    const float baseline = ui::Scaled(65.0f) - ui::LineHeight(kRowText) * 0.77f;  // the percentage's
    ui::DrawText(kRowText, {x_ + width_ - ui::MeasureText(kRowText, left).x, y_ + baseline}, ui::colours::kMutedText,
                 left);
    y_ += ui::Scaled(72.0f + 12.0f);
    ui::DrawProgress({x_, y_, x_ + width_, y_ + ui::Scaled(8.0f)}, complete ? 1.0f : fraction, ui::colours::kField,
                     failed ? ui::colours::kDanger : ui::colours::kAccent);
    y_ += ui::Scaled(8.0f + 18.0f);
    DrawRule({x_, y_}, width_);
  }

  std::string TimeLeft(const IsoExtraction::Progress& progress) const {
    const double rate = state_.rate.bytes_per_second;
    // A dash stands in until a rate has been measured. The second test also keeps the unsigned
    // subtraction below from wrapping around.
    if (rate <= 1.0 || progress.done >= progress.total) return kNothing;
    const int seconds = static_cast<int>(static_cast<double>(progress.total - progress.done) / rate + 0.5);
    // Minutes are not carried into hours. 300000000 bytes left at 4000000 per second are 75
    // seconds, shown as 01:15, while 3700 seconds become 61:40.
    return Fill("%02d:%02d", seconds / 60, seconds % 60);
  }

  void Ready() {
    const float radius = ui::Scaled(28.0f);
    const ImVec2 centre(x_ + radius, y_ + radius);
    ImGui::GetWindowDrawList()->AddCircleFilled(centre, radius, ui::WithAlpha(ui::colours::kSuccess, 0.16f), 48);
    ui::DrawIcon(ui::kIconCheck, {centre.x - ui::Scaled(15.0f), centre.y - ui::Scaled(15.0f)}, 30.0f,
                 ui::colours::kSuccess, 2.4f);
    // 56 is the circle's diameter, twice the radius of 28, and 20 is the gap below it.
    y_ += ui::Scaled(20.0f + 56.0f);
    Heading(Text(text::kSetupDone), Text(text::kSetupDoneText));
    y_ += ui::Scaled(22.0f);
    DrawRule({x_, y_}, width_);
    InfoRow(ui::kIconInfo, "", Text(text::kSetupDeleteIso));

    if (DefaultClicked("##play", MainPlace(), kMainButton, Text(text::kTabPlay))) {
      app_.store = profile_store::Load();
      // The game starts right away only if the store has a current profile. Without one the setup
      // page still closes, and the launcher itself comes up.
      if (app_.store.Current()) app_.request = kStartGame;
      app_.setup_page = app_.profiles_loaded = false;  // the next picture loads them, and moves the saves from before
    }
    const ImVec2 review = BesideMain(kMainButton, Text(text::kTabPlay), 8.0f);
    if (Clicked("##review", review, kReviewButton, Text(text::kReviewSettings)) || other_) {
      app_.setup_page = false;
      app_.SetPage(kSettingsDisplayPage, false);
    }
  }

  App& app_;
  // Belongs to the app and lasts from frame to frame: the step, the running check, its last
  // result, the rate and the pending focus.
  GameFilesState& state_;
  float x_;
  // The top of the free space in the column. Each drawing method starts here and moves it down
  // past what it drew, so the order of calls is the order on the page.
  float y_;
  float width_;
  float buttons_y_;
  bool back_;
  bool other_;
};

// Called once per frame with the bytes done so far; keeps a smoothed speed for TimeLeft. The first
// call after a reset only stores a starting point, so no speed is known until a later sample.
void MeasureRate(ExtractionRate& rate, uint64_t done) {
  const auto now = std::chrono::steady_clock::now();
  if (rate.sampled == std::chrono::steady_clock::time_point()) {
    rate.sampled = now;
    rate.bytes = done;
    return;
  }
  const double seconds = std::chrono::duration<double>(now - rate.sampled).count();
  // Returns without moving the starting point, so short frames add up until half a second has
  // passed. Measuring single frames would make the time left jump about.
  if (seconds < 0.5) return;
  const double current = static_cast<double>(done - rate.bytes) / seconds;
  // The first speed is taken as it is, since mixing it with 0 would show less than a third of it.
  // Later ones count for 30 percent: 100 before and 50 now give 85.
  rate.bytes_per_second = rate.bytes_per_second > 0 ? 0.7 * rate.bytes_per_second + 0.3 * current : current;
  rate.sampled = now;
  rate.bytes = done;
}

}  // namespace

// Counts in units of 2^30 bytes with one decimal and adds no unit. Only the first byte of the
// separator text is used, so it must be a single-byte character; with a comma 4639656021 becomes
// "4,3".
std::string App::FormatGigabytes(uint64_t bytes) const {
  std::string text = Fill("%.1f", static_cast<double>(bytes) / (1 << 30));
  std::replace(text.begin(), text.end(), '.', strings[text::kDecimalSeparator][0]);
  return text;
}

void App::StartIsoCheck(const std::string& path) {
  // One check at a time: a path that arrives while another is being checked is dropped.
  if (game_files.check.valid()) return;
  game_files.install_error.clear();
  game_files.last_check.reset();
  const std::wstring image_path = FromUtf8(path);
  game_files.image_name = FileName(image_path);
  // Both functions hold their own copy of the path, since they may run after this method has
  // returned.
  game_files.check = StartTask([image_path] { return CheckIso(image_path); },
                               [image_path](const std::exception& error) {
                                 Log("the disc image could not be checked: %s", error.what());
                                 IsoCheck unreadable;
                                 // The path is filled in even on failure, because the failure card
                                 // shows the file's name from it.
                                 unreadable.image_path = image_path;
                                 return unreadable;
                               });
}

void App::PollGameFiles() {
  // The path is taken from the dialog on any step but used only on the disc image step. One that
  // arrives after the player has gone back is dropped and does not start a check later.
  if (const auto path = game_files.dialog.TakePath(); path && game_files.step == kDiscImage) StartIsoCheck(*path);
  if (IsReady(game_files.check)) {
    // Taking the result leaves the future empty, which ends the checking state for DiscImageStep
    // and the hints and lets StartIsoCheck accept a new path.
    game_files.last_check = game_files.check.get();
    // The result changes which button is the default, so the focus has to be asked for again
    // although the step is the same.
    game_files.focus_pending = true;
  }
  const IsoExtraction::Progress progress = iso_extraction.Snapshot();
  if (progress.state == IsoExtraction::kRunning) MeasureRate(game_files.rate, progress.done);
  // The extraction may go on reporting the cancelled state, so the step is tested too. Without
  // that, the player would be sent to the disc image from other steps as well.
  if (progress.state == IsoExtraction::kCancelled && game_files.step == kInstallation) {
    game_files.step = kDiscImage;
    game_files.focus_pending = true;
  }
}

namespace {

Hints DiscImageHints(const App& app) {
  using enum HintGlyph;
  const GameFilesState& state = app.game_files;
  // A running check gets the same hints as an empty page, since there is nothing to extract yet.
  if (state.check.valid() || !state.last_check)
    return MakeHints(app, {{kA, text::kBrowseForFile}, {kB, text::kSetupBack}});
  if (state.last_check->status != IsoCheck::kExpectedDisc)
    return MakeHints(app, {{kA, text::kChooseAnotherFile}, {kB, text::kSetupBack}});
  return MakeHints(app, {{kA, text::kExtractAndInstall}, {kX, text::kBrowseForFile}, {kB, text::kSetupBack}});
}

Hints InstallationHints(const App& app) {
  using enum HintGlyph;
  switch (app.iso_extraction.Snapshot().state) {
    case IsoExtraction::kDone:
      return MakeHints(app, {{kA, text::kContinue}});
    case IsoExtraction::kRunning:
      // No hint while a cancellation is pending, in line with the disabled cancel button.
      if (app.iso_extraction.IsCancelRequested()) return {};
      return MakeHints(app, {{kB, text::kCancelInstallation}});
    // Failed and cancelled runs end up here; the failed step offers the way back only.
    default:
      return MakeHints(app, {{kB, text::kSetupBack}});
  }
}

}  // namespace

Hints GameFilesHints(const App& app) {
  using enum HintGlyph;
  switch (app.game_files.step) {
    case kWelcome:
      return MakeHints(app, {{kA, text::kContinue}, {kB, text::kQuit}});
    case kDiscImage:
      return DiscImageHints(app);
    case kInstallation:
      return InstallationHints(app);
    default:
      return MakeHints(app, {{kA, text::kTabPlay}, {kX, text::kReviewSettings}});
  }
}

// Polling comes first so that a finished check or a cancelled extraction already shows in this
// frame. ImGui paints in the order of the calls, so the background must come before the step, and
// the header and footer lie on top.
void App::GameFilesPage(ImVec2 display_size) {
  PollGameFiles();
  DrawBackground(display_size);
  GameFilesStep(*this, display_size).Draw();
  DrawHeaderAndFooter(display_size);
}

}  // namespace launcher
