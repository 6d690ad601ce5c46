// The first start, driven as a player drives it.
#include <windows.h>

#include <filesystem>
#include <thread>

#include "files/file_handle.h"
#include "launcher/content/iso_extraction.h"
#include "launcher/pages/game_files_page.h"
#include "launcher/parts/page_title.h"
#include "launcher/profiles/profiles.h"
#include "launcher/shell/screen.h"
#include "launcher/texts/texts.h"
#include "launcher/ui/kit.h"
#include "profile_store/store.h"
#include "tests/launcher/app_test.h"
#include "tests/support/eventually.h"
#include "tools/disc_image/disc_image_writer.h"

using namespace launcher;

namespace {

// One byte more in this executable and the check calls the disc another version, so it goes into
// the image exactly as it was read.
std::vector<uint8_t> BuiltInExecutable() {
  const std::string bytes = ReadBytes(std::filesystem::path(QUOR_BIN) / "assets" / "default.xex");
  return {bytes.begin(), bytes.end()};
}

class GameFilesPageTest : public AppTest {
 protected:
  void SetUp() override {
    // Set before the base's SetUp, so that everything it starts already sees the test's own
    // profiles folder.
    SetEnvironmentVariableW(L"WEXMOTH_RECOMPS_DIR", (folder_ / "profiles").c_str());
    AppTest::SetUp();
    app_->exe_folder = folder_.path().wstring();
    app_->setup_page = true;
    app_->achievements_requested = true;  // there is no game program to ask
    Frames(3);
  }

  // What the page shows, kept for the eye when a folder for it is named.
  void Keep(const std::string& name) {
    const char* pictures = std::getenv("QUOR_PICTURES");
    // Without the variable no frame is drawn here, so a test must draw the frames that it needs
    // itself and not count on the thirty below.
    if (!pictures) return;
    Frames(30);
    window_->SavePicture(std::string(pictures) + "/" + name + ".png");
  }

  // A second call writes over the same game.iso, so a test has one image at a time.
  std::string WriteImage(const std::vector<tools::DiscFile>& files) {
    const std::vector<uint8_t> volume = tools::WriteDiscVolume(files);
    WriteBytes(folder_ / "game.iso", {reinterpret_cast<const char*>(volume.data()), volume.size()});
    return (folder_ / "game.iso").string();
  }
  // The comma draws a frame before each look, because the page takes up the result of its check
  // while it is drawn. When the future is no longer valid, last_check can be read.
  void Check(const std::string& image) {
    Drop(image);
    EXPECT_TRUE(Eventually([&] { return Frames(1), !app_->game_files.check.valid(); }));
    Frames(2);
  }
  // Ends with whatever state follows kRunning, be it done, cancelled or failed, so a test that
  // cares must look at the state itself. The last frame lets the page react to the end, as when it
  // goes back to the disc image after a cancel.
  void WaitForExtraction() {
    EXPECT_TRUE(
        Eventually([&] { return Frames(1), app_->iso_extraction.Snapshot().state != IsoExtraction::kRunning; }));
    Frames(1);
  }
};

}  // namespace

TEST_F(GameFilesPageTest, LeadsFromTheImageToTheGame) {
  Keep("1_welcome");
  Press(ImGuiKey_Enter);
  ASSERT_EQ(app_->game_files.step, SetupStep::kDiscImage);
  Keep("2_choose");
  // The second file is 40 << 20 = 41,943,040 zero bytes and lies in a folder of its own, so the
  // extraction has to make folders as well.
  Check(WriteImage({{"default.xex", BuiltInExecutable()}, {"gen/large", std::vector<uint8_t>(40 << 20)}}));
  ASSERT_EQ(app_->game_files.last_check->status, IsoCheck::kExpectedDisc);
  Keep("3_valid");
  Press(ImGuiKey_Enter);
  ASSERT_EQ(app_->game_files.step, SetupStep::kInstallation);
  WaitForExtraction();
  ASSERT_EQ(app_->iso_extraction.Snapshot().state, IsoExtraction::kDone);
  Frames(3);  // the button to go on appears, and takes the focus
  Keep("4_extracted");
  EXPECT_TRUE(HasGameDataRoot(app_->exe_folder));
  Press(ImGuiKey_Enter);
  ASSERT_EQ(app_->game_files.step, SetupStep::kReady);
  Keep("5_ready");
  // Without a profile the flow just ends; with one the game starts.
  Press(ImGuiKey_Enter);
  EXPECT_FALSE(app_->setup_page);
  EXPECT_EQ(app_->request, kNoRequest);
  ASSERT_TRUE(profile_store::Load().CreateProfile("One", "fox", 0, "1"));
  // A save from before there was a profile. Starting the game with the new profile has to move it
  // there, which the last line of the test looks at.
  WriteBytes(folder_ / "userdata/B13EBABEBABEBABE/5C2E7A19/save.dat", "played without a profile");
  app_->profiles.popup = ProfilesPopupState::kClosed;
  app_->setup_page = true;
  // The page was opened by hand, so it is told to put the focus on its button; the frames after
  // this let that happen before Enter is pressed.
  app_->game_files.focus_pending = true;
  Frames(3);
  Press(ImGuiKey_Enter);
  EXPECT_FALSE(app_->setup_page);
  EXPECT_EQ(app_->request, kStartGame);
  EXPECT_TRUE(profile_store::IsMigrated(folder_ / "userdata", app_->store)) << "the game must find them in the profile";
}

TEST_F(GameFilesPageTest, CancellingKeepsTheCheckAndCleansTheFolder) {
  app_->game_files.step = SetupStep::kDiscImage;
  std::vector<tools::DiscFile> files = {{"default.xex", BuiltInExecutable()}};
  for (int i = 0; i < 5000; ++i)
    files.push_back({"gen/" + std::to_string(i), {1}});  // far more than a few frames' work
  Check(WriteImage(files));
  Press(ImGuiKey_Enter);
  ASSERT_EQ(app_->game_files.step, SetupStep::kInstallation);
  // Something must have been extracted before the cancel, or the empty folder at the end would
  // prove nothing.
  EXPECT_TRUE(Eventually([&] { return Frames(1), app_->iso_extraction.Snapshot().done > 0; }));
  Press(ImGuiKey_Escape);
  WaitForExtraction();
  EXPECT_EQ(app_->game_files.step, SetupStep::kDiscImage);
  // The check outlives the cancel, so the player needn't choose the image again.
  EXPECT_TRUE(app_->game_files.last_check);
  // is_empty throws for a path that doesn't exist, so the folder itself has to stay while its
  // contents go.
  EXPECT_TRUE(std::filesystem::is_empty(folder_ / "assets"));
}

// The steps' buttons lie in one place.
TEST_F(GameFilesPageTest, ADoubleClickPressesOneStepsButton) {
  app_->game_files.step = SetupStep::kDiscImage;
  // The image is checked beforehand, because the second step's button leads to the installation
  // only with a valid disc. Then the page is put back to its first step.
  Check(WriteImage({{"default.xex", BuiltInExecutable()}, {"gen/large", std::vector<uint8_t>(40 << 20)}}));
  app_->game_files.step = SetupStep::kWelcome;
  const ImRect page = InsideMargins(PageRect(kSize));
  const ImVec2 button(page.Min.x + ui::Scaled(30.0f), page.Max.y - ui::Scaled(64.0f));
  for (const SetupStep next : {SetupStep::kDiscImage, SetupStep::kInstallation}) {
    // Both clicks hit the same point. If the second one counted for the button that has just
    // appeared there, the step would be one further than next.
    for (int click = 0; click < 2; ++click) Click(button);
    EXPECT_EQ(app_->game_files.step, next);
    // After these frames the next pair of clicks is a new one, and its first click counts again.
    Frames(30);
  }
  EXPECT_FALSE(app_->iso_extraction.IsCancelRequested());
}

// A slow disk takes seconds for what Windows has kept back of the last files.
TEST_F(GameFilesPageTest, CancellingCountsUntilTheGameIsThere) {
  std::vector<uint8_t> executable = BuiltInExecutable();
  // Filled up to 20 MiB, it is no longer the executable that the check expects. That is why the
  // extraction is started directly with the listing, and not through the page.
  executable.resize(20 << 20);
  WriteImage({{"data", {1}}, {"default.xex", executable}});
  const std::wstring image = (folder_ / "game.iso").wstring();
  app_->iso_extraction.Start(image, CheckIso(image).listing, (folder_ / "assets").wstring());
  app_->game_files.step = SetupStep::kInstallation;
  files::FileHandle busy;  // what is last written out
  ASSERT_TRUE(Eventually([&] {
    // Sharing only reading, this can't be opened while the worker still writes the file, hence the
    // tries. Once open, it keeps others from opening the file for writing, which holds up the
    // worker's last step.
    busy = files::FileHandle(folder_ / "assets/data", GENERIC_READ, FILE_SHARE_READ, OPEN_EXISTING);
    return bool(busy);
  }));
  // Until the executable is written out and the other file's turn has come, for which the worker waits two seconds.
  EXPECT_TRUE(Eventually([&] {
    const IsoExtraction::Progress progress = app_->iso_extraction.Snapshot();
    if (progress.done < progress.total) return false;
    Sleep(100);
    // Opening with no sharing succeeds only when nobody else has the file open, so the worker is
    // through with the executable. It still bears the name .part, so the game isn't there yet and
    // a cancel still counts.
    return bool(files::FileHandle(folder_ / "assets/default.xex.part", GENERIC_READ, 0, OPEN_EXISTING));
  }));
  // Only the key going down and a single frame, so that the page is looked at while the worker is
  // still held up.
  SendKey(ImGuiKey_Escape, true);
  Frames(1);
  EXPECT_EQ(app_->game_files.step, SetupStep::kInstallation) << "the page is drawn meanwhile";
  EXPECT_TRUE(app_->FooterHints().empty()) << "it can't be cancelled again";
  busy.Close();
  WaitForExtraction();
  SendKey(ImGuiKey_Escape, false);
  EXPECT_EQ(app_->game_files.step, SetupStep::kDiscImage);
  EXPECT_TRUE(std::filesystem::is_empty(folder_ / "assets"));
}

TEST_F(GameFilesPageTest, OtherImagesAreRefusedAndLargeOnesNeedRoom) {
  app_->game_files.step = SetupStep::kDiscImage;
  std::vector<uint8_t> other_version = BuiltInExecutable();
  // A single byte at the end is enough to make it another version.
  other_version.push_back(0);
  Check(WriteImage({{"default.xex", other_version}}));
  ASSERT_EQ(app_->game_files.last_check->status, IsoCheck::kOtherVersion);
  Keep("7_other_version");
  Press(ImGuiKey_Enter);  // opens a file dialog rather than the installation
  EXPECT_EQ(app_->game_files.step, SetupStep::kDiscImage);

  Check(WriteImage({{"default.xex", BuiltInExecutable()}}));
  ASSERT_EQ(app_->game_files.last_check->status, IsoCheck::kExpectedDisc);
  // 2^60 bytes are more than any disk has free. Changing the finished check spares the test an
  // image of that size.
  app_->game_files.last_check->listing.total_bytes = uint64_t{1} << 60;
  app_->game_files.focus_pending = true;
  Frames(3);
  Press(ImGuiKey_Enter);
  EXPECT_EQ(app_->game_files.step, SetupStep::kDiscImage);
  EXPECT_NE(app_->game_files.install_error, "");
  Keep("8_no_room");
  // 1610612736 is 1.5 × 2^30, so a gigabyte is counted as 1024³ bytes here; the decimal sign
  // follows the language.
  EXPECT_EQ(app_->FormatGigabytes(1610612736), "1.5");
  app_->SetLanguage(kGerman);
  EXPECT_EQ(app_->FormatGigabytes(1610612736), "1,5");
}
