// What surrounds every page, driven as a player drives it: tabs, buttons, sheets and the footer's hints.
#include <algorithm>
#include <optional>
#include <string>

#include "files/file_handle.h"
#include "imgui_internal.h"
#include "launcher/content/dlc.h"
#include "launcher/pages/achievements_page.h"
#include "launcher/pages/game_files_page.h"
#include "launcher/profiles/profiles.h"
#include "launcher/texts/texts.h"
#include "launcher/ui/kit.h"
#include "profile_store/store.h"
#include "tests/launcher/app_test.h"

using namespace launcher;

namespace {

// Inside the footer, where a click meets what the footer does or nothing, but does not count as
// beside a sheet's cards.
constexpr ImVec2 kOnFooter{300.0f, 740.0f};
// Outside the cards of an open info sheet, where a click closes it.
constexpr ImVec2 kBesideCards{200.0f, 300.0f};

class FrameTest : public AppTest {
 protected:
  // "A Play, B Quit": the footer as the player reads it.
  std::string Hints() const {
    // Indexed by the number of the hint's glyph, so the order must follow that enum: a hint with
    // glyph 8 reads "<>".
    constexpr const char* kGlyphs[] = {"A", "B", "X", "Y", "LB", "RB", "View", "LB RB", "<>"};
    std::string line;
    for (const App::Hint& hint : app_->FooterHints())
      line += std::string(line.empty() ? "" : ", ") + kGlyphs[static_cast<int32_t>(hint.glyph)] + " " + hint.label;
    return line;
  }
};

// Each row starts on its own page, presses one key and compares the page that follows. The rows
// also cover the wrap at the ends: left from the Play page leads to the display settings, and
// right from the update settings leads back to Play.
TEST_F(FrameTest, ShoulderButtonsGoThroughTheTabsAndBackGoesUp) {
  const struct {
    Page from;
    ImGuiKey key;
    Page to;
  } moves[] = {
      {kSettingsUpdatesPage, ImGuiKey_GamepadR1, kPlayPage},
      {kPlayPage, ImGuiKey_GamepadL1, kSettingsDisplayPage},
      {kModsStagePage, ImGuiKey_E, kControlsPage},
      {kProfilesPage, ImGuiKey_GamepadR1, kPlayPage},
      {kProfilesPage, ImGuiKey_GamepadL1, kSettingsDisplayPage},
      {kProfilePage, ImGuiKey_Escape, kProfilesPage},
      {kProfileEditPage, ImGuiKey_E, kProfileEditPage},  // a letter of a name
      {kProfileEditPage, ImGuiKey_GamepadFaceRight, kProfilePage},
      {kDlcPage, ImGuiKey_GamepadFaceRight, kPlayPage},
  };
  app_->store.root = folder_.path();  // somebody plays, or there were no profile pages
  app_->store.profiles.push_back({.id = "1"});
  app_->store.current = "1";
  // Gives the form a profile to edit and a page to return to, which the row with the B button on
  // kProfileEditPage relies on.
  app_->profiles.edited = "1";
  app_->profiles.edit_return_page = kProfilePage;
  for (const auto& [from, key, to] : moves) {
    // A frame is drawn before the key comes, so that the key meets the new page and not the one of
    // the row before.
    app_->SetPage(from, true);
    Frames(1);
    Press(key);
    EXPECT_EQ(app_->page, to) << App::PageName(from);
  }
  // The last row of the table ended on the Play page. Ctrl goes down a frame before E and is
  // released while E is still held, so neither the press nor the rest of the chord may turn the
  // page.
  SendKey(ImGuiMod_Ctrl, true);
  Frames(1);
  SendKey(ImGuiKey_E, true);
  SendKey(ImGuiMod_Ctrl, false);
  Frames(1);
  SendKey(ImGuiKey_E, false);
  Frames(1);
  EXPECT_EQ(app_->page, kPlayPage) << "Ctrl+E is no E";
  app_->SetPage(kProfilePage, true);
  // On a profile the shoulder button changes the section instead of the tab, so the page has to
  // stay the same.
  Press(ImGuiKey_GamepadR1);
  EXPECT_EQ(app_->page, kProfilePage);
  EXPECT_EQ(app_->profiles.section, ProfileSection::kMyGames);
}

TEST_F(FrameTest, AcceptingFindsItsWayIntoThePageAfterTheMouse) {
  Click({550, 36});  // the tab of the Achievements
  ASSERT_EQ(app_->page, kAchievementsPage);
  // Three entries, with as many icons, give the page something to focus. Without them there would
  // be no first item for the press to find.
  app_->achievements.emplace().items.resize(3);
  app_->achievement_icons.resize(3);
  Frames(2);
  // The mouse was used last, so this first press only brings the focus into view on the page's
  // first item.
  Press(ImGuiKey_GamepadFaceDown);
  EXPECT_TRUE(ui::IsFocusShown());
  EXPECT_EQ(ui::FocusedItem(), app_->first_focusable);
}

TEST_F(FrameTest, TheGameIsStartedOnceAndNotUnderThePopup) {
  ImGui::SetNavCursorVisible(false);
  SendKey(ImGuiKey_Enter, true);
  Frames(2);
  // Takes the request away as it is read, so that a second start during the 120 frames that follow
  // would show up as a new request.
  EXPECT_EQ(std::exchange(app_->request, kNoRequest), kStartGame);
  Frames(120);  // held down, as it seems while the game takes its release
  EXPECT_EQ(app_->request, kNoRequest);
  SendKey(ImGuiKey_Enter, false);

  Press(ImGuiKey_GamepadStart);
  EXPECT_EQ(std::exchange(app_->request, kNoRequest), kStartGame);
  for (const bool popup : {true, false}) {
    app_->profiles.popup = popup ? ProfilesPopupState::kCreating : ProfilesPopupState::kClosed;
    // The request is set by hand on each pass, because MayStartGame clears it when it refuses.
    // With the popup open it must be gone, without it the request must survive.
    app_->request = kStartGame;
    EXPECT_EQ(app_->MayStartGame(), !popup);
    EXPECT_EQ(app_->request, popup ? kNoRequest : kStartGame);
  }
}

// An update was ended amid its work, and a program holds one of the new files.
TEST_F(FrameTest, TheGameIsNotStartedFromFilesOfTwoVersions) {
  // The state after an interrupted update: the new file is in place, the old one lies beside it,
  // and each journal line after the head pairs a name with its backup, separated by a tab. Of
  // b.exe neither file exists, which must not keep the old version from being restored.
  WriteBytes(folder_ / "a.dll", "new");
  WriteBytes(folder_ / "a.dll.old-update", "old");
  WriteBytes(folder_ / "update/journal.txt", "# head\na.dll\ta.dll.old-update\nb.exe\tb.exe.old-update\n");
  for (const bool held : {true, false}) {
    // A share mode of 0 keeps everybody else from opening the file, so in the first pass a.dll
    // cannot be put back. In the second pass the handle shares everything and the old content
    // returns.
    const files::FileHandle program(folder_ / "a.dll", GENERIC_READ, held ? 0 : files::FileHandle::kShareAll,
                                    OPEN_EXISTING);
    // Starts away from the Play page to show that only a refused start leads there, where the
    // notice can be read.
    app_->page = kDlcPage;
    app_->request = kStartGame;
    EXPECT_EQ(app_->MayStartGame(), !held);
    EXPECT_EQ(app_->request, held ? kNoRequest : kStartGame);
    EXPECT_EQ(app_->page, held ? kPlayPage : kDlcPage);
    // While the handle denies sharing, the test cannot read the file either and gets an empty
    // string.
    EXPECT_EQ(ReadBytes(folder_ / "a.dll"), held ? "" : "old");
  }
  // The notice comes from the first pass and is still there after the second one, which succeeded.
  EXPECT_EQ(app_->play_notice, "The update failed: a.dll is in use: close the game and try again");
}

TEST_F(FrameTest, SheetsCloseWhereTheyShould) {
  const auto ask = [&] { app_->Ask("Sure?", "", "Yes", {}); };
  const auto show = [&] { app_->ShowInfo("More info", "Speed", "A note", {"A line"}); };

  // Not in the frame in which they open, even when a button that closes them is pressed there.
  const auto outlives = [&](const std::function<void()>& open, ImGuiKey key) {
    // The key goes down before the sheet opens, so both fall into the same frame. It stays down
    // for three frames, so holding it must not close the sheet either; only a fresh press may.
    SendKey(key, true);
    open();
    Frames(3);
    SendKey(key, false);
    Frames(1);
    return app_->confirm_sheet.open || app_->info_sheet.open;
  };
  EXPECT_TRUE(outlives(ask, ImGuiKey_Escape));
  Press(ImGuiKey_GamepadFaceRight);
  EXPECT_FALSE(app_->confirm_sheet.open);
  EXPECT_TRUE(outlives(show, ImGuiKey_R));
  Press(ImGuiKey_GamepadFaceUp);
  EXPECT_FALSE(app_->info_sheet.open);

  show();
  Frames(2);
  // The two sheets differ here: the info sheet stays open under a click on the footer, while the
  // question further down is closed by the same click.
  Click(kOnFooter);
  EXPECT_TRUE(app_->info_sheet.open);
  Click(kBesideCards);
  EXPECT_FALSE(app_->info_sheet.open);
  ask();
  Frames(2);
  Click(kOnFooter);
  EXPECT_FALSE(app_->confirm_sheet.open);
  // The click that closed the question must not also have reached the footer or the page beneath
  // it.
  EXPECT_EQ(app_->page, kPlayPage);
  EXPECT_EQ(app_->request, kNoRequest);
}

// What the first click has brought lies under the mouse when the second one comes.
TEST_F(FrameTest, ADoubleClickDoesWhatItsFirstClickDoes) {
  constexpr ImVec2 kQuit{277, 555}, kDonate{1180, 36};
  const auto double_click = [&](ImVec2 position) {
    // Lets enough time pass that the next pair of clicks is not taken for a continuation of the
    // last one.
    Frames(30);
    for (int click = 0; click < 2; ++click) Click(position);
  };
  for (const ImVec2 button : {kQuit, kDonate}) {
    double_click(button);
    EXPECT_TRUE(app_->confirm_sheet.open) << "closed by a click beside its card";
    // The first click of this pair falls beside the card and closes the sheet, which uncovers the
    // button. The second one lands on that button and must not open the sheet again.
    double_click(button);
    EXPECT_FALSE(app_->confirm_sheet.open) << "asked again by the button below it";
  }
}

TEST_F(FrameTest, WhoGoesOnClickingSlowlyHasSeenWhatIsThere) {
  constexpr ImVec2 kTab{550, 36};
  // Both rounds click six times on the tab behind the sheet. The first click closes the sheet;
  // with 2 frames between the clicks the rest are ignored, with 9 one of the later ones opens the
  // Achievements.
  for (const auto& [frames_between, opens] : {std::pair{2, false}, std::pair{9, true}}) {
    app_->SetPage(kPlayPage, true);
    Frames(40);
    app_->ShowInfo("", "", "", {});
    Frames(3);
    for (int click = 0; click < 6; ++click) Click(kTab), Frames(frames_between);
    EXPECT_EQ(app_->page, opens ? kAchievementsPage : kPlayPage) << frames_between;
    EXPECT_FALSE(app_->info_sheet.open);
  }
}

TEST_F(FrameTest, OneQuestionAtATimeAlsoAboveTheInfoSheet) {
  int answers = 0;
  // The answer itself asks the next question. That must work although the first sheet is only just
  // being closed, so its closing may not wipe out the new one.
  app_->Ask("First?", "", "Yes", [&] {
    ++answers;
    app_->AskQuit();
  });
  // Comes while the first question is still open and is dropped: the title stays "First?", and the
  // question after it is the one about quitting.
  app_->AskOpenUrl("https://example.org/");
  EXPECT_EQ(app_->confirm_sheet.title, "First?");
  Frames(2);
  Press(ImGuiKey_Enter);
  EXPECT_EQ(answers, 1);
  EXPECT_EQ(Hints(), "A Quit, B Cancel");
  Press(ImGuiKey_GamepadFaceDown);
  EXPECT_EQ(std::exchange(app_->request, kNoRequest), kClose);

  app_->ShowInfo("More info", "Speed", "", {});
  Frames(2);
  // The address has two schemes and a slash at its end. The question shows it without them, on a
  // line of its own, as "example.org/notes".
  app_->AskOpenUrl("https://http://example.org/notes/");
  EXPECT_NE(app_->confirm_sheet.text.find("\nexample.org/notes"), std::string::npos);
  EXPECT_FALSE(app_->confirm_sheet.text.ends_with('/'));
  Frames(2);
  // Escape reaches only the uppermost sheet: the first press closes the question and leaves the
  // info sheet, the second closes that one too.
  Press(ImGuiKey_Escape);
  EXPECT_FALSE(app_->confirm_sheet.open);
  EXPECT_TRUE(app_->info_sheet.open);
  Frames(2);
  Press(ImGuiKey_Escape);
  EXPECT_FALSE(app_->info_sheet.open);
}

TEST_F(FrameTest, EveryInfoSheetBeginsAtItsTop) {
  const auto scroll = [] {
    const auto is_body = [](const ImGuiWindow* window) {
      return window->Active && std::string_view(window->Name).find("##info_body") != std::string_view::npos;
    };
    const auto found = std::ranges::find_if(GImGui->Windows, is_body);
    // Gives -1 when no such window is active, so the comparison with 0 at the end also proves that
    // the second sheet is there.
    return found == GImGui->Windows.end() ? -1.0f : (*found)->Scroll.y;
  };
  // Enough lines to be taller than the sheet, or the arrow key would have nothing to scroll.
  const std::vector<std::string> lines(60, "A line");
  app_->ShowInfo("More info", "Speed", "", lines);
  Frames(2);
  SendKey(ImGuiKey_DownArrow, true);
  Frames(10);
  SendKey(ImGuiKey_DownArrow, false);
  EXPECT_GT(scroll(), 0.0f);
  Press(ImGuiKey_Escape);
  app_->ShowInfo("More info", "Size", "", lines);
  Frames(2);
  EXPECT_EQ(scroll(), 0.0f);
}

TEST_F(FrameTest, TheFooterTellsWhatTheButtonsDo) {
  App& app = *app_;
  // Sets the page directly and draws no frame, since the hints depend on the state alone. State
  // set along the way stays for the lines below, so their order matters.
  const auto on_page = [&](Page page) {
    app.page = page;
    return Hints();
  };
  EXPECT_EQ(on_page(kPlayPage), "A Play, B Quit");
  app.store.profiles.push_back({.id = "1"});
  app.store.current = "1";
  EXPECT_EQ(on_page(kPlayPage), "A Play, View Profile, B Quit");
  EXPECT_EQ(on_page(kSettingsAudioPage), "A Change, X Reset, Y More info, B Back");
  EXPECT_EQ(on_page(kModsToolsPage), "A Change, X Reset, Y More info, B Back");
  EXPECT_EQ(on_page(kSettingsUpdatesPage), "A Check for updates, Y Release notes, B Back");
  EXPECT_EQ(on_page(kControlsPage), "A Reassign, X Clear, Y Tips, B Back");
  EXPECT_EQ(on_page(kProfilesPage), "A Use profile, X Edit, Y Create profile, B Back");
  EXPECT_EQ(on_page(kProfilePage), "X Edit profile, B Back");
  EXPECT_EQ(on_page(kProfileGamePage), "A Pin, X Filter, B My games");
  EXPECT_EQ(on_page(kProfileEditPage), "A Create profile, <> Choose, B Cancel");
  // With no edited profile the form creates one; once an id is set it saves instead.
  app.profiles.edited = "1";
  EXPECT_EQ(on_page(kProfileEditPage), "A Save, <> Choose, B Cancel");
  app.profiles.section = ProfileSection::kMyGames;
  EXPECT_EQ(on_page(kProfilePage), "A Select, X Edit profile, B Back");

  const char* const dlc[] = {"A Select, Y More info, B Back", "A Open or close, X Turn all on, Y More info, B Back",
                             "A Turn on or off, Y More info, B Back",
                             "A Turn on or off, X Remove, Y More info, B Back"};
  // The numbers are cast to the enum, so the texts above must stand in the order of its values.
  for (int32_t kind = 0; kind < 4; ++kind) {
    app.dlc.focus_kind = DlcFocus{kind};
    EXPECT_EQ(on_page(kDlcPage), dlc[kind]);
  }
  const char* const achievements[] = {"X Filter, B Back", "A Reveal secret, X Filter, B Back",
                                      "A Hide again, X Filter, B Back"};
  for (int32_t kind = 0; kind < 3; ++kind) {
    app.achievements_page.focus_kind = FocusedSecret{kind};
    EXPECT_EQ(on_page(kAchievementsPage), achievements[kind]);
  }

  // From here on the steps of the setup decide the hints, whatever page is set.
  app.setup_page = true;
  const auto at_step = [&](int32_t step) {
    app.game_files.step = SetupStep{step};
    return Hints();
  };
  EXPECT_EQ(at_step(0), "A Continue, B Quit");
  EXPECT_EQ(at_step(1), "A Browse for file\u2026, B Back");
  // Without a check the step asks for a file. Status 3 offers to choose another one, and status 0
  // offers to install.
  app.game_files.last_check.emplace().status = 3;
  EXPECT_EQ(at_step(1), "A Choose another file, B Back");
  app.game_files.last_check->status = 0;
  EXPECT_EQ(at_step(1), "A Extract and install, X Browse for file\u2026, B Back");
  EXPECT_EQ(at_step(2), "B Back");
  EXPECT_EQ(at_step(3), "A Play, X Review settings");

  // The popup goes before the setup page, and the info sheet opened at the end goes before both.
  // For the first profile there is no way to cancel.
  app.profiles.popup = ProfilesPopupState::kCreating;
  EXPECT_EQ(Hints(), "A Create profile, <> Choose, B Cancel");
  app.profiles.first_profile = true;
  EXPECT_EQ(Hints(), "A Create profile, <> Choose");
  app.profiles.popup = ProfilesPopupState::kChoosingData;
  EXPECT_EQ(Hints(), "A Select");
  app.ShowInfo("", "", "", {});
  EXPECT_EQ(Hints(), "B Close");
}

TEST_F(FrameTest, KeysThatOverlapLeadWhereSingleOnesDo) {
  const auto open = [&] {
    app_->pad_input = true;
    app_->SetPage(kControlsPage, true);
    Frames(5);
  };
  open();
  Press(ImGuiKey_Enter);  // from the devices to the rows beside them
  Press(ImGuiKey_DownArrow);
  // Recorded with single presses, as the measure for the overlapping ones below.
  const ImGuiID second_row = ui::FocusedItem();
  app_->SetPage(kPlayPage, true);
  Frames(5);
  open();
  // Down is pressed while Enter is still held, and both are released in the same order. The frames
  // between make each change arrive by itself.
  for (const ImGuiKey key : {ImGuiKey_Enter, ImGuiKey_DownArrow}) SendKey(key, true), Frames(2);
  for (const ImGuiKey key : {ImGuiKey_Enter, ImGuiKey_DownArrow}) SendKey(key, false), Frames(2);
  EXPECT_EQ(ui::FocusedItem(), second_row);
}

TEST_F(FrameTest, KeysLeadFromThePageToItsTabAndBack) {
  for (const Page page : {kPlayPage, kControlsPage, kModsStagePage}) {
    app_->SetPage(page, true);
    Frames(5);
    ASSERT_EQ(ui::FocusedItem(), app_->first_focusable) << App::PageName(page);
    // Goes up until the header has the focus, within five presses, as the first item need not lie
    // directly below the tabs. The way back must take a single press.
    for (int rows = 0; rows < 5 && ui::FocusedItem() != app_->header_focus; ++rows) Press(ImGuiKey_UpArrow);
    EXPECT_EQ(ui::FocusedItem(), app_->header_focus) << App::PageName(page);
    Press(ImGuiKey_DownArrow);
    EXPECT_EQ(ui::FocusedItem(), app_->first_focusable) << App::PageName(page);
  }
}

TEST_F(FrameTest, OnlyAClickLeadsFromAFormToATab) {
  constexpr ImVec2 kTab{550, 36}, kBesideTabs{300, 36};
  app_->store.root = folder_.path();
  Click(kTab);  // the header has had the focus
  app_->SetPage(kProfileEditPage, true);
  Frames(5);
  Click(kBesideTabs);
  // The header had the focus before, so keyboard navigation could find its way back there. None of
  // these keys may do so from the form.
  for (const ImGuiKey key : {ImGuiKey_UpArrow, ImGuiKey_RightArrow, ImGuiKey_End}) {
    Press(key);
    EXPECT_EQ(std::ranges::count(app_->header_ids, ui::FocusedItem()), 0) << ImGui::GetKeyName(key);
  }
  Click(kTab);
  EXPECT_EQ(app_->page, kAchievementsPage);
  EXPECT_EQ(ui::FocusedItem(), app_->header_focus);
}

TEST_F(FrameTest, TheFocusGoesBetweenHeaderAndPage) {
  app_->SetPage(kModsStagePage, true);
  Frames(3);
  const ImGuiID active_tab = app_->header_focus;
  ASSERT_NE(active_tab, 0u);
  // Made-up ids in two rows of two columns, so NavigateRows can be tested without drawing such
  // items.
  const std::pair<ImGuiID, ImGuiID> rows[] = {{1, 2}, {3, 4}};
  const auto move_from = [&](ImGuiID focused, ImGuiDir direction) {
    // Imitates a move that ImGui has accepted but not yet carried out, and clears any older focus
    // request. NavigateRows has to take the move over, so the submitted flag must be gone
    // afterwards.
    GImGui->NavId = focused;
    GImGui->NavMoveSubmitted = true;
    GImGui->NavMoveDir = direction;
    ui::RequestFocus(0, false);
    EXPECT_TRUE(app_->NavigateRows(rows));
    EXPECT_FALSE(GImGui->NavMoveSubmitted);
    return ui::FocusRequestId();
  };
  // Down and up keep the column: 2 leads to 4, and 3 leads to 1. Below the last row nothing is
  // requested, and above the first row the active tab gets the focus.
  EXPECT_EQ(move_from(2, ImGuiDir_Down), 4u);
  EXPECT_EQ(move_from(3, ImGuiDir_Up), 1u);
  EXPECT_EQ(move_from(3, ImGuiDir_Down), 0u);
  EXPECT_EQ(move_from(2, ImGuiDir_Up), active_tab);
  // Takes back the last request, so that nothing of the imitated moves remains.
  ui::RequestFocus(0, false);
}

}  // namespace
