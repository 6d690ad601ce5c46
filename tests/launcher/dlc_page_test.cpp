// The page for downloadable content, as a player uses it, with its background work.
#include <future>
#include <stdexcept>

#include "launcher/content/dlc.h"
#include "launcher/pages/dlc_groups.h"
#include "launcher/shell/task.h"
#include "launcher/ui/kit.h"
#include "tests/launcher/app_test.h"
#include "tests/launcher/dlc_fixture.h"
#include "tests/support/eventually.h"

using namespace launcher;

namespace {

// Plays the player: folders_ lays out files, keys and clicks go in, and the tests look at
// app_->dlc and at the disk. folders_ is made after AppTest::SetUp, from the folder_ that the app
// uses.
class DlcPageTest : public AppTest {
 protected:
  void SetUp() override {
    AppTest::SetUp();
    folders_ = std::make_unique<DlcFolders>(folder_.path());
  }

  // Finished results are taken while a frame runs, and a future that has been taken is no longer
  // valid. So each look runs a frame first; without it the futures would stay valid and the wait
  // would run out.
  bool Settle() {  // until all that runs in the background is done and taken
    const auto settled = [this] {
      Frames(1);
      const DlcState& dlc = app_->dlc;
      return !dlc.library_task.valid() && !dlc.installed_task.valid() && !dlc.free_task.valid();
    };
    return Eventually(settled);
  }
  // Settles again after the change of page, in case that starts work of its own. An ASSERT in here
  // ends this helper, not the test that calls it.
  void Open() {
    StartDlc(*app_);
    ASSERT_TRUE(Settle());
    app_->SetPage(kDlcPage, true);
    ASSERT_TRUE(Settle());
    Frames(4);
  }
  // Refers into the library at hand, which the next read replaces, so the reference must not be
  // kept across frames.
  const LibraryPackage& Package(size_t index) const { return app_->dlc.library->packages[index]; }
  bool IsInstalled(const char* name) const { return std::filesystem::exists(folders_->content / name); }

  std::unique_ptr<DlcFolders> folders_;
};

// 2254857830 is a little below 2.1 times 1024^3 and still gives 2,1, so the figure is rounded and
// not cut off. Even nothing counts as 1 MB.
TEST(DlcPage, GivesSizesAsPlayersReadThem) {
  EXPECT_EQ(FormatSize(0, "."), "1 MB");
  EXPECT_EQ(FormatSize(1073741823, "."), "1024 MB");
  EXPECT_EQ(FormatSize(1073741824, "."), "1.0 GB");
  EXPECT_EQ(FormatSize(2254857830, ","), "2,1 GB");
}

TEST(DlcPage, GroupsPackagesByGame) {
  // Packages 1 and 2 share an ID but not a name; their group is called Alpha, the name that comes
  // with its first row. Package 3 has no name, so its ID in eight hex digits serves. Package 4 has
  // the ID 7 too, but belongs to this game's group, which comes first.
  DlcState dlc;
  dlc.library.emplace().packages = {
      {.key = "1", .title = "b", .title_id = 7, .title_name = "Beta"},
      {.key = "2", .title = "a", .title_id = 7, .title_name = "Alpha"},
      {.key = "3", .title = "c", .title_id = 0xABC},
      {.key = "4", .title = "d", .title_id = 7, .for_this_game = true, .on = true},
      {.key = "5", .title = "e", .for_this_game = true, .copy = "copy"},
  };
  // The first copy belongs to package 5 and so counts as being in the folder; no package names the
  // second.
  dlc.installed = {{.name = "copy", .title = "e", .on = true}, {.name = "other", .title = "E"}};
  const std::vector<DlcGroup> groups = GroupDlc(dlc, "Installed");
  ASSERT_EQ(groups.size(), 4u);
  EXPECT_EQ(groups[0].label, "Velloran: Corvenna");
  EXPECT_TRUE(groups[0].IsAllOn());
  EXPECT_EQ(groups[1].label, "Installed");
  EXPECT_EQ(groups[1].rows[0].title, "E");
  EXPECT_TRUE(groups[1].rows[1].in_folder && !groups[1].rows[0].in_folder);
  EXPECT_EQ(groups[2].label, "00000ABC");
  EXPECT_EQ(groups[3].label, "Alpha");
  EXPECT_EQ(groups[3].rows[0].title, "a");
}

TEST_F(DlcPageTest, FoldersDroppedDuringAReadAreReadOnce) {
  app_->SetPage(kDlcPage, true);
  ASSERT_TRUE(Settle());
  // The promise takes the place of a running read, so the test decides when that read ends.
  std::promise<std::optional<DlcLibrary>> running;
  app_->dlc.library_task = running.get_future();
  for (const char* name : {"a", "b", "c"}) {
    folders_->AddPackage(std::filesystem::path(name) / "package");
    Drop(files::ToUtf8((folders_->packages / name / "package").wstring()));  // its folder is meant
    EXPECT_EQ(ReadDlcFolderChoice(folders_->exe), folders_->packages / name);
  }
  Frames(2);
  // The old result is still taken, and then one read starts for the three drops together. It goes
  // by the choice as it stands by then, which is c.
  running.set_value(DlcLibrary{.folder = "first"});
  Frames(1);
  EXPECT_EQ(app_->dlc.library->folder, "first");
  EXPECT_TRUE(app_->dlc.library_task.valid() && !app_->dlc.library_reread);
  ASSERT_TRUE(Settle());
  EXPECT_EQ(app_->dlc.library->folder, folders_->packages / "c");
  EXPECT_EQ(app_->dlc.library->packages.size(), 1u);
}

TEST_F(DlcPageTest, TheFirstFolderIsNamedWhileItIsSearched) {
  Open();
  std::promise<std::optional<DlcLibrary>> running;
  app_->dlc.library_task = running.get_future();
  const auto letters_in_white = [this] {
    Frames(2);
    // Vertices in the text's colour stand for letters: more of them mean that more text is drawn.
    const auto& drawn = ImGui::FindWindowByName("##launcher")->DrawList->VtxBuffer;
    return std::ranges::count(drawn, ui::colours::kText, &ImDrawVert::col);
  };
  const auto without = letters_in_white();
  app_->SetDlcFolder(files::ToUtf8(folder_.path().wstring()));
  EXPECT_GT(letters_in_white(), without);
  running.set_value({});
  ASSERT_TRUE(Settle());
}

// Players put packages into the folder with another program, and come back.
TEST_F(DlcPageTest, WhatHasChangedIsThereWhenThePlayerComesBack) {
  for (const char* name : {"a", "b"}) folders_->AddPackage(name, {.title = name});
  SetDlcFolderChoice(folders_->exe, folders_->packages);
  Open();
  Press(ImGuiKey_RightArrow);
  Press(ImGuiKey_DownArrow);
  ASSERT_EQ(app_->dlc.focus_kind, DlcFocus::kPackage);
  // A result from before the changes, in which the first package is still on.
  const DlcLibrary before = *app_->dlc.library;
  folders_->AddPackage("c", {.title = "c"});
  std::filesystem::remove(folders_->packages / "b");
  folders_->AddCopy("copy", true);

  std::promise<std::optional<DlcLibrary>> running;
  app_->dlc.library_task = running.get_future();
  const SDL_Event back{.type = SDL_EVENT_WINDOW_FOCUS_GAINED};
  app_->HandleEvent(back);
  Press(ImGuiKey_Enter);  // the list stays in use meanwhile
  EXPECT_FALSE(Package(0).on);
  // The late result has the first package on, but the switch made meanwhile counts. The regained
  // focus has asked for another read, which then finds c and no longer b.
  running.set_value(before);
  Frames(1);
  EXPECT_FALSE(Package(0).on);
  ASSERT_TRUE(Settle());
  ASSERT_EQ(app_->dlc.library->packages.size(), 2u);
  EXPECT_FALSE(Package(0).on);
  EXPECT_EQ(Package(1).title, "c");
  EXPECT_EQ(app_->dlc.installed->size(), 1u);
  EXPECT_EQ(app_->dlc.focus_kind, DlcFocus::kPackage);
  EXPECT_TRUE(folders_->GameList().ends_with("packages\\c\r\n")) << folders_->GameList();
}

TEST_F(DlcPageTest, AFailedTaskLeavesWhatWasFound) {
  folders_->AddPackage("package");
  SetDlcFolderChoice(folders_->exe, folders_->packages);
  Open();
  // Neither task yields a result, so the library from before has to stay and no message may
  // appear.
  app_->dlc.library_task = StartTask("test", []() -> std::optional<DlcLibrary> { throw std::runtime_error("broken"); });
  app_->dlc.free_task = StartTask("test", []() -> std::optional<FreedDlc> { throw std::runtime_error("broken"); });
  ASSERT_TRUE(Settle());
  EXPECT_EQ(app_->dlc.library->packages.size(), 1u);
  EXPECT_EQ(app_->dlc.status, "");
}

TEST_F(DlcPageTest, GroupsFoldAndSwitchAsAWhole) {
  SetDlcFolderChoice(folders_->exe, folders_->packages);
  // Numbers from 10 up keep the titles in the order of i, so that Package(11) is the last one.
  // Plain numbers would put "Pack 10" before "Pack 2".
  for (int i = 0; i < 12; ++i)
    folders_->AddPackage("package " + std::to_string(i), {.title = "Pack " + std::to_string(10 + i)});
  Open();
  Press(ImGuiKey_RightArrow);
  EXPECT_EQ(app_->dlc.focus_kind, DlcFocus::kGroup);
  Press(ImGuiKey_DownArrow);
  ASSERT_EQ(app_->dlc.focus_kind, DlcFocus::kPackage) << "12 rows lie open";
  Press(ImGuiKey_Enter);
  EXPECT_FALSE(Package(0).on);
  Press(ImGuiKey_UpArrow);
  // On a group, F turns the whole of it on if something is off, and otherwise the whole of it off.
  Press(ImGuiKey_F);
  EXPECT_TRUE(Package(0).on && Package(11).on);
  Press(ImGuiKey_F);
  EXPECT_FALSE(Package(0).on || Package(11).on);
  EXPECT_EQ(ReadDlcLibraryFile(folders_->exe).off.size(), 12u);

  folders_->AddPackage("package 12", {.title = "Pack 22"});
  RequestDlcLibraryRead(*app_);
  ASSERT_TRUE(Settle());
  Press(ImGuiKey_DownArrow);
  EXPECT_EQ(app_->dlc.focus_kind, DlcFocus::kGroup) << "13 begin folded";
  Press(ImGuiKey_Enter);
  Press(ImGuiKey_DownArrow);
  EXPECT_EQ(app_->dlc.focus_kind, DlcFocus::kPackage);
  std::filesystem::remove(folders_->packages / "package 12");
  Press(ImGuiKey_UpArrow);
  // Folds the group by hand. The 12 packages that are left would begin open, but the player's own
  // choice outlasts the new read.
  Press(ImGuiKey_Enter);
  RequestDlcLibraryRead(*app_);
  ASSERT_TRUE(Settle());
  Press(ImGuiKey_DownArrow);
  EXPECT_EQ(app_->dlc.focus_kind, DlcFocus::kGroup) << "as the player left it";
  Press(ImGuiKey_LeftArrow);
  EXPECT_EQ(ui::FocusedItem(), app_->dlc.columns.left);
}

TEST_F(DlcPageTest, OnlyTheSecondPressRemovesACopy) {
  folders_->AddCopy("a", true, {.title = "A"});
  folders_->AddCopy("b", true, {.title = "B"});
  Open();
  Press(ImGuiKey_RightArrow);
  Press(ImGuiKey_DownArrow);
  Press(ImGuiKey_F);
  EXPECT_EQ(app_->dlc.remove_armed, "a");
  Press(ImGuiKey_DownArrow);
  // Arms b in place of a, so that moving on and pressing once deletes nothing.
  Press(ImGuiKey_F);
  EXPECT_EQ(app_->dlc.remove_armed, "b");
  // Once in hundreds of runs a busy Wine had one of them missing for a moment.
  EXPECT_TRUE(Eventually([this] { return IsInstalled("a") && IsInstalled("b"); }));
  // The copy has left its folder by the time the press is handled; the list catches up once the
  // background work is done.
  Press(ImGuiKey_F);
  EXPECT_TRUE(IsInstalled("a") && !IsInstalled("b"));
  ASSERT_TRUE(Settle());
  EXPECT_EQ(app_->dlc.installed->size(), 1u);
  Frames(3);
  EXPECT_EQ(app_->dlc.focus_kind, DlcFocus::kCopy) << "the focus goes on to the one that is left";
}

TEST_F(DlcPageTest, TheMouseMeetsWhatItPointsAt) {
  folders_->AddCopy("a", true, {.title = "A"});
  folders_->AddCopy("b", true, {.title = "B"});
  Open();
  // Places in the window: the first two are heights, the others lie across. They have to follow
  // the page's layout.
  constexpr float kGroup = 303, kRow = 363, kSwitch = 1182, kRemove = 1100, kTitle = 600;
  const auto on = [this](size_t index) { return (*app_->dlc.installed)[index].on; };
  Click({kRemove, kRow});
  EXPECT_EQ(app_->dlc.remove_armed, "a");
  EXPECT_TRUE(on(0));
  Click({kSwitch, kRow});
  EXPECT_FALSE(on(0));
  Click({kSwitch, kGroup});
  EXPECT_TRUE(on(0) && on(1));
  Click({kSwitch, kGroup});
  EXPECT_FALSE(on(0) || on(1));
  // No entry yet, because a click on the group's switch must not fold it as well.
  EXPECT_TRUE(app_->dlc.open_groups.empty());
  Click({kTitle, kGroup});
  EXPECT_FALSE(app_->dlc.open_groups[kInstalledGroup]);
  ASSERT_TRUE(Settle());
  EXPECT_FALSE(on(0) || on(1));
}

TEST_F(DlcPageTest, CopiesAreOnlyDeletedWhenThePlayerAgrees) {
  folders_->AddPackage("a", {.title = "A"});
  folders_->AddCopy("a", true, {.title = "A"});
  SetDlcFolderChoice(folders_->exe, folders_->packages);
  Open();
  Press(ImGuiKey_UpArrow);  // from the folder's button to the one above
  Press(ImGuiKey_Enter);
  ASSERT_TRUE(app_->confirm_sheet.open);
  Press(ImGuiKey_Escape);
  EXPECT_FALSE(app_->confirm_sheet.open);
  Press(ImGuiKey_Enter);
  ASSERT_TRUE(app_->confirm_sheet.open);
  Press(ImGuiKey_Enter);  // the focus is on "Cancel"
  EXPECT_FALSE(app_->confirm_sheet.open);
  ASSERT_TRUE(Settle());
  EXPECT_TRUE(IsInstalled("a"));

  // The focus is back on the button that opens the sheet. In the sheet, Right leads from "Cancel"
  // to the button that agrees.
  Press(ImGuiKey_Enter);
  Press(ImGuiKey_RightArrow);
  Press(ImGuiKey_Enter);
  ASSERT_TRUE(Settle());
  EXPECT_FALSE(IsInstalled("a"));
  // The copy has 29 + 8 = 37 bytes, which show as 1 MB.
  EXPECT_EQ(app_->dlc.status, "1 copies deleted: 1 MB freed.");
  EXPECT_EQ(app_->dlc.library->packages[0].copy, "");
  Frames(3);
  EXPECT_EQ(ui::FocusedItem(), app_->dlc.columns.left);
}

}  // namespace
