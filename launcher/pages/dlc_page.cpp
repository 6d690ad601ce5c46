// Downloadable content: the folder in which the player keeps packages at the left, and what lies in it and what is
// installed at the right.
#include <algorithm>
#include <array>
#include <filesystem>
#include <string>
#include <vector>

#include "files/texts.h"
#include "launcher/content/content_folders.h"
#include "launcher/content/dlc.h"
#include "launcher/pages/dlc_list.h"
#include "launcher/parts/drop_zone.h"
#include "launcher/parts/page_title.h"
#include "launcher/parts/status_card.h"
#include "launcher/shell/pages.h"
#include "launcher/texts/fill.h"
#include "launcher/texts/texts.h"
#include "launcher/ui/kit.h"

namespace launcher {
namespace {

namespace colours = ui::colours;
using ui::Scaled;

constexpr ui::TextStyle kSubtitle = {ui::kRegular, 16.0f};
constexpr ui::TextStyle kHeader = {ui::kDisplayMedium, 26.0f, 0.015f};
constexpr ui::TextStyle kBody = {ui::kRegular, 15.0f};
constexpr ui::TextStyle kFolder = {ui::kSemiBold, 16.0f};
constexpr ui::TextStyle kSmall = {ui::kRegular, 14.0f};
constexpr float kHeaderTop = 124.0f;
constexpr float kColumn = 340.0f;
constexpr float kBesideColumn = 20.0f;  // what long words may take of the room to the rule

// A path with its middle left out, as long as there is room for.
std::string ShortenMiddle(const std::wstring& path, float room) {
  // Keeps a head and a tail of the path and drops one character at a time from the longer of them,
  // or from the tail when they are equal. Nine characters start as 4 and 5, then become 4 and 4, 4
  // and 3, 3 and 3, until the text fits.
  size_t left = path.size() / 2, right = path.size() - left;
  std::string text = files::ToUtf8(path);
  while (ui::MeasureText(kFolder, text).x > room) {
    // Ends the loop before either length could fall below zero: when not even two characters fit
    // beside the dots, the dots stand alone.
    if (left + right < 3) return "\u2026";
    --(right >= left ? right : left);
    text = files::ToUtf8(path.substr(0, left)) + "\u2026" + files::ToUtf8(path.substr(path.size() - right));
  }
  return text;
}

// Made for one frame and dropped after Draw. The constructor takes its figures from the library;
// what must last longer is in app.dlc.
class DlcFrame {
 public:
  DlcFrame(App& app, const ImRect& page)
      : app_(app), dlc_(app.dlc), page_(page), inside_(InsideMargins(page)), searching_(dlc_.searching) {
    // Without a library there is no folder yet either, so code that has checked this flag may read
    // the library.
    has_folder_ = dlc_.library && !dlc_.library->folder.empty();
    if (!dlc_.library) return;
    for (const LibraryPackage& package : dlc_.library->packages) {
      // Packages that name no installed copy take no part in the count and size for the note on
      // copies.
      if (package.copy.empty()) continue;
      ++copies_;
      copies_bytes_ += package.copy_size;
    }
  }

  void Draw() {
    // The list column overrides this when one of its rows has the focus; DlcHints then picks the
    // footer by it.
    dlc_.focus_kind = DlcFocus::kOther;
    DrawPageTitle(page_, Text(text::kTabDlc));
    ui::DrawText(kSubtitle, {inside_.Min.x, Y(74.0f)}, colours::kMutedText, Text(text::kDlcSubtitle));
    const float rule = ui::Snap(page_.Min.x + Scaled(432.0f));
    ui::FillRect({rule, Y(128.0f), rule + ui::Snap(ui::Scale()), page_.Max.y - Scaled(38.0f)}, colours::kHairline);
    // The left column comes first, so the place in the list that it navigates by is the one stored
    // in the frame before.
    DrawFolderColumn();
    DrawListColumn({page_.Min.x + Scaled(472.0f), Y(kHeaderTop), inside_.Max.x, page_.Max.y - Scaled(28.0f)});
    if (ui::PageActionPressed(ui::kActionY)) ShowMoreInfo();
  }

 private:
  const char* Text(int32_t id) const { return app_.strings[id]; }
  const char* SongsText() const { return game::TextsFor(app_.language)[game::slot::kDlcSongs]; }
  float Y(float down) const { return page_.Min.y + Scaled(down); }

  // ---- The folder ----

  void DrawFolderColumn() {
    const float x = inside_.Min.x, width = Scaled(kColumn);
    float y = Y(kHeaderTop);
    ui::DrawText(kHeader, {x, y}, colours::kText, Text(text::kDlcFolder));
    y += ui::LineHeight(kHeader) + Scaled(12.0f);
    y += ui::DrawWrappedText(kBody, {x, y}, width, 1.5f, colours::kMutedText, Text(text::kDlcFolderInfo));
    y += Scaled(22.0f);
    // During a search there may be no library yet, but the status card is already shown instead of
    // the drop zone.
    if (has_folder_ || searching_) {
      y += DrawStatusCard(FolderStatus(), {x, y}, width);
    } else {
      const ImRect zone(x, y, x + width, y + Scaled(112.0f));
      DrawDropZone(zone, Text(text::kDropFolder), 0.0f,
                   {.rounding = 14.0f, .icon_size = 24.0f, .gap = 10.0f, .text = kFolder, .top = 22.0f});
      y = zone.Max.y;
    }
    y += Scaled(14.0f);
    ui::DrawIcon(ui::kIconUpload, {x, y + (ui::LineHeight(kSmall) - Scaled(16.0f)) * 0.5f}, 16.0f, colours::kDimText,
                 1.8f);
    ui::DrawText(kSmall, {x + Scaled(24.0f), y}, colours::kDimText,
                 ui::Ellipsize(kSmall, Text(text::kDlcDropTip), Scaled(316.0f + kBesideColumn)));
    DrawCopiesNote({x, y + ui::LineHeight(kSmall) + Scaled(16.0f)});
    // Hangs from the bottom of the page and not from the texts above, so the buttons stay put when
    // the note changes its length.
    DrawFolderButtons({x, page_.Max.y - Scaled(116.0f)});
    // 0 means that the list has nothing to move to; the left column is then navigated by itself.
    if (dlc_.columns.right != 0)
      NavigateLeftColumn(app_, dlc_.columns, rows_);
    else
      app_.NavigateRows(rows_);
  }

  StatusCard FolderStatus() const {
    // Without a folder in the library this card appears only during a search, and the path is read
    // from the stored choice.
    const files::Path folder = has_folder_ ? dlc_.library->folder : ReadDlcFolderChoice(app_.exe_folder);
    StatusCard card = {.title = ShortenMiddle(folder, Scaled(kColumn - kStatusTextLeft))};
    if (searching_) {
      card.text = Text(text::kSearchingPackages);
      card.working = true;
    } else if (!dlc_.library->folder_available) {
      card.text = Text(text::kFolderUnavailable);
      card.text_colour = card.icon_colour = colours::kDanger;
      card.icon = ui::kIconWarning;
      card.icon_stroke = 1.9f;
    } else if (const auto& packages = dlc_.library->packages; packages.empty()) {
      card.text = Text(text::kNoPackages);
      card.icon = ui::kIconWarning;
      card.icon_colour = colours::kMutedText;
      card.icon_stroke = 1.9f;
    } else {
      // Counts the packages whose for_this_game is true; the text then gives all packages first
      // and these second.
      const auto for_this_game = std::ranges::count(packages, true, &LibraryPackage::for_this_game);
      card.text =
          Fill(Text(text::kPackagesForGame), static_cast<int>(packages.size()), static_cast<int>(for_this_game));
    }
    return card;
  }

  std::string CopiesNote() const {
    // The order decides which message wins: a deletion under way hides everything else, then the
    // last status is shown when there are no copies or a search is running, and only then the
    // count of copies with their size.
    if (dlc_.free_task.valid()) return Text(text::kDeletingCopies);
    if (copies_ == 0 || searching_) return dlc_.status;
    const std::string size = FormatSize(copies_bytes_, Text(text::kDecimalSeparator));
    return copies_ == 1 ? Fill(Text(text::kOneCopyInFolder), size.c_str())
                        : Fill(Text(text::kCopiesInFolder), copies_, size.c_str());
  }

  void DrawCopiesNote(ImVec2 position) {
    const std::string note = CopiesNote();
    if (note.empty()) return;
    // The check mark goes with a status that is left when no copies remain. During a search with
    // copies present the note keeps the information icon.
    const bool deleting = dlc_.free_task.valid(), done = !deleting && copies_ == 0;
    ui::DrawIcon(done ? ui::kIconCheck : ui::kIconInfo, position, 18.0f, done ? colours::kSuccess : colours::kMutedText,
                 1.9f);
    position.x += Scaled(26.0f);
    // Moves below the wrapped text, however many lines it took, to where the button goes.
    position.y +=
        ui::DrawWrappedText(kSmall, position, Scaled(314.0f), 1.4f, colours::kMutedText, note) + Scaled(10.0f);
    // The button is offered only when there is something to delete and neither a deletion nor a
    // search is at work.
    if (copies_ == 0 || deleting || searching_) return;
    if (ui::Button("##dlc_remove_copies", position, kRemoveLook, Text(text::kRemoveCopies))) AskDeleteCopies(app_);
    AddControl();
  }

  void DrawFolderButtons(ImVec2 position) {
    const ui::ButtonLook look = {.kind = has_folder_ ? ui::kButtonSecondary : ui::kButtonPrimary,
                                 .text = {ui::kSemiBold, 16.0f},
                                 .height = 48.0f,
                                 .padding = 22.0f,
                                 .rounding = 12.0f};
    const char* const label = Text(has_folder_ ? text::kChangeFolder : text::kChooseFolder);
    if (ui::Button("##dlc_choose", position, look, label, !searching_)) dlc_.dialog.ChooseFolder(app_.window);
    // A disabled button is not listed among the controls. The link below then becomes the column's
    // place for the focus, so the column is never without one.
    if (!searching_) {
      AddControl();
      app_.first_focusable = dlc_.columns.left = ImGui::GetItemID();
    }

    // Beside the button, or below it where the words are long.
    constexpr ui::TextStyle kLink = {ui::kSemiBold, 15.0f};
    const char* const link = Text(text::kOpenDlcFolder);
    const float button_width = ui::ButtonWidth(look, label) + Scaled(22.0f);
    const float link_width = ui::MeasureText(kLink, link).x + Scaled(4.0f + kLink.size);  // with its arrow
    // At scale 1 the limit is 340 + 20 = 360. A button of 180 takes 202 with its gap; a link text
    // of 120 takes 139 with its arrow, 341 in all, and stays beside it. A text of 150 makes 371
    // and goes below.
    if (button_width + link_width <= Scaled(kColumn + kBesideColumn)) {
      position += ImVec2(button_width, (Scaled(look.height) - ui::LineHeight(kLink)) * 0.5f);
    } else {
      position.y += Scaled(look.height + 14.0f);
    }
    if (ui::Link("##dlc_open", position, link, kLink.size)) OpenFolder();
    AddControl();
    if (searching_) dlc_.columns.left = ImGui::GetItemID();
  }

  // Reads the id of the last item submitted, so it has to follow its control before another is
  // drawn. The id stands twice because the row holds a single control.
  void AddControl() { rows_.push_back({ImGui::GetItemID(), ImGui::GetItemID()}); }

  void OpenFolder() const {
    // Without a folder, or when it cannot be reached, the link opens the content folder instead.
    if (has_folder_ && dlc_.library->folder_available) return ShellOpen(dlc_.library->folder);
    const std::filesystem::path content = DlcContentFolder(app_.exe_folder);
    std::error_code ignored;
    // Creates the folder first if it is missing. An error is not reported, and opening is tried
    // all the same.
    std::filesystem::create_directories(content, ignored);
    ShellOpen(content);
  }

  // ---- The packages ----

  void DrawListColumn(ImRect area) {
    // Has to stay alive until DrawDlcList returns, since the list notes its changes as pointers to
    // these rows.
    const std::vector<DlcGroup> groups = GroupDlc(dlc_, Text(text::kInstalledCopies));
    size_t count = 0;
    for (const DlcGroup& group : groups) count += group.rows.size();
    const std::string counter =
        count == 1 ? Text(text::kOnePackage) : Fill(Text(text::kPackages), static_cast<int>(count));

    const float header_height = ui::LineHeight(kHeader);
    ui::DrawText(kHeader, area.Min, colours::kText, Text(text::kYourDlc));
    ui::DrawTextOnLine(kSmall, area.Max.x - ui::MeasureText(kSmall, counter).x, area.Min.y + header_height * 0.5f,
                       colours::kDimText, counter);
    // The top edge of the area moves down past each part that is drawn, so what is left at the end
    // is exactly the room for the list.
    area.Min.y += header_height + Scaled(2.0f);
    ui::DrawText(kSmall, area.Min, colours::kDimText, ui::Ellipsize(kSmall, SongsText(), area.GetWidth()));
    area.Min.y += ui::LineHeight(kSmall) + Scaled(18.0f);
    DrawRule(area.Min, area.GetWidth());
    area.Min.y += ui::Snap(ui::Scale());

    if (!groups.empty()) return DrawDlcList(app_, groups, area);
    // Tells the left column, from the next frame on, that there is no row to go over to.
    dlc_.columns.right = 0;
    DrawEmptyList(area);
  }

  void DrawEmptyList(const ImRect& area) const {
    constexpr ui::TextStyle kMessage = {ui::kSemiBold, 17.0f};
    const auto centred = [&](const ui::TextStyle& style, float y, uint32_t colour, const char* text) {
      ui::DrawText(style, {area.GetCenter().x - ui::MeasureText(style, text).x * 0.5f, y}, colour, text);
    };
    const float y = area.GetCenter().y - ui::LineHeight(kMessage);
    // True only until the first listing has arrived; while a later one runs, the earlier result
    // still counts.
    const bool listing = dlc_.installed_task.valid() && !dlc_.installed;
    // Dots instead of the message, so the player is not told that there is nothing before the
    // search and the listing are done.
    if (searching_ || listing) return centred(kMessage, y, colours::kSecondaryText, "\u2026");
    centred(kMessage, y, colours::kSecondaryText, Text(text::kNoDlc));
    centred(kSmall, y + ui::LineHeight(kMessage) + Scaled(4.0f), colours::kDimText, Text(text::kNoDlcText));
  }

  void ShowMoreInfo() {
    std::vector<std::string> lines = {SongsText(), Text(text::kPackageBreaksSongs), Text(text::kDlcDropTip)};
    // Drops lines for which the language has no text, so no empty entry appears.
    std::erase(lines, "");
    app_.ShowInfo(Text(text::kMoreInfo), Text(text::kDlcFolder), Text(text::kDlcFolderHelp), std::move(lines));
  }

  App& app_;
  // Has to be declared before searching_, which is initialised from it: members are initialised in
  // the order of their declaration.
  DlcState& dlc_;
  const ImRect page_, inside_;
  const bool searching_;
  bool has_folder_ = false;
  int copies_ = 0;
  uint64_t copies_bytes_ = 0;
  std::vector<ui::RowIds> rows_;  // the left column's controls, from top to bottom
};

}  // namespace

Hints DlcHints(const App& app) {
  using enum HintGlyph;
  switch (app.dlc.focus_kind) {
    case DlcFocus::kGroup: {
      // Follows the same rule as X in the list: a group that is all on is turned off, any other is
      // turned on.
      const text::Id turn_all = app.dlc.focus_all_on ? text::kHintTurnAllOff : text::kHintTurnAllOn;
      return MakeHints(app,
                       {{kA, text::kHintOpenOrClose}, {kX, turn_all}, {kY, text::kMoreInfo}, {kB, text::kHintBack}});
    }
    case DlcFocus::kPackage:
      // X is not offered here, because only installed copies can be removed.
      return MakeHints(app, {{kA, text::kHintTurnOnOrOff}, {kY, text::kMoreInfo}, {kB, text::kHintBack}});
    case DlcFocus::kCopy:
      return MakeHints(
          app, {{kA, text::kHintTurnOnOrOff}, {kX, text::kRemove}, {kY, text::kMoreInfo}, {kB, text::kHintBack}});
    default:
      return MakeHints(app, {{kA, text::kHintSelect}, {kY, text::kMoreInfo}, {kB, text::kHintBack}});
  }
}

void App::DlcPage(const ImRect& rect) { DlcFrame(*this, rect).Draw(); }

}  // namespace launcher
