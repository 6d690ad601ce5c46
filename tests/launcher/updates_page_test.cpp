/*
 * Drives the launcher's updates page with key presses and clicks, while a small HTTP server plays
 * the site that lists the releases. The last part of the address chooses the answer, so a test
 * picks an outcome by the word it hands to Check. Check presses Enter on whatever has the focus,
 * so the focus has to be on the page's button, where it is after SetUp. Pictures are saved only on
 * request and decide nothing about passing.
 */
#include <cstdlib>

#include "launcher/settings/page_state.h"
#include "launcher/texts/texts.h"
#include "launcher/ui/kit.h"
#include "launcher/updates/release_history.h"
#include "launcher/updates/updates.h"
#include "tests/launcher/app_test.h"
#include "tests/support/eventually.h"
#include "tests/support/http_server.h"

using namespace launcher;

namespace {

// The doubled backslashes leave \n as two characters, because Entry pastes the text into a JSON
// string, where a real line break is not allowed. For the same reason it holds no double quotes.
const std::string kNotes =
    "A paragraph that says what this version is about, and that is long enough to need several lines in the sheet, "
    "whatever the language of the launcher and the width of its window may be.\\n\\n## What's new\\n"
    "- **Faster** start\\n- Songs with [their own pictures](https://a.example/b)\\n  - also on wide screens\\n"
    "    - and very wide ones\\n1. First\\n2) Second, which goes on\\nin the next line\\n\\n## Mended\\n> [!NOTE]\\n"
    "> Old settings stay as they are.\\n\\n- `quor.toml` is read once";

// What is passed as more lands between the assets and the closing brace, so it has to bring its
// own leading comma. The download points at port 1 of this machine, where no server of these tests
// listens, so an update that is started from it fails.
std::string Entry(const std::string& tag, const std::string& more = {}) {
  return R"({"tag_name": ")" + tag + R"(", "published_at": "2026-03-14T18:30:00Z", "body": ")" + kNotes +
         R"(", "assets": [{"name": "a.zip", "size": 48234496, "browser_download_url": "http://127.0.0.1:1/a.zip", "digest": "sha256:)" +
         std::string(64, 'a') + "\"}]" + more + "}";
}

void AnswerCheck(const std::string& head, const HttpServer::Send& send) {
  // The space after the path makes it match as a whole and not as the beginning of a longer one.
  const auto asks = [&](const char* path) { return head.starts_with("GET /" + std::string(path) + " "); };
  // Sends empty pieces until send reports false, so the request stays open without an answer for
  // as long as the launcher holds on to it.
  if (asks("checking")) {
    while (send("")) std::this_thread::sleep_for(std::chrono::milliseconds(20));
  } else if (asks("newest")) {
    send(HttpAnswer("[" + Entry("v0.1.2") + "]"));
  } else if (asks("newer")) {
    // The list is not sorted: v0.1.5 stands behind v0.1.2, and the highest number of all is a
    // prerelease. The right choice is v0.2.0 without betas and v0.3.0-beta.1 with them.
    send(HttpAnswer("[" + Entry("v0.2.0") + "," + Entry("v0.1.2") + "," + Entry("v0.1.5") + "," +
                    Entry("v0.3.0-beta.1", R"(,"prerelease": true)") + "]"));
  } else if (asks("limit")) {
    send(HttpAnswer("", "403 Forbidden", "x-ratelimit-remaining: 0\r\n"));
  } else {
    send(HttpAnswer("", "500 Internal Server Error"));
  }
}

class UpdatesPage : public AppTest {
 protected:
  void SetUp() override {
    AppTest::SetUp();
    app_->pad_input = true;
    app_->SetPage(kSettingsUpdatesPage, true);
    Frames(5);
  }

  // A failed assertion in here leaves only this helper, not the test that called it. The path
  // "checking" returns early, because its check does not end by itself.
  void Check(const std::string& path) {
    app_->updates.update_url = server_.Url("/" + path);
    Press(ImGuiKey_Enter);
    ASSERT_TRUE(app_->updates.update_check.valid() || app_->updates.last_check) << path;
    if (path == "checking") return Frames(5);
    // The comma runs one frame before each look at the future, so the launcher keeps working while
    // the test waits.
    ASSERT_TRUE(Eventually([this] { return Frames(1), !app_->updates.update_check.valid(); })) << path;
    Frames(5);
  }

  // Into the folder that the environment names, in every language.
  void Picture(const std::string& name) {
    const char* const folder = std::getenv("QUOR_PICTURES");
    if (!folder) return;
    // English comes last, so the test goes on in it after the pictures.
    for (const Language language : {kGerman, kFrench, kSpanish, kItalian, kEnglish}) {
      app_->SetLanguage(language);
      Frames(20);
      window_->SavePicture(std::string(folder) + "/updates_" + name + "_" + std::to_string(language) + ".png");
    }
  }

  HttpServer server_{AnswerCheck};
};

TEST_F(UpdatesPage, ShowsHowTheLastCheckWent) {
  Picture("none");
  Check("newest");
  EXPECT_GT(app_->options.last_update_check, 0);
  EXPECT_EQ(app_->AvailableUpdate(), nullptr);
  Picture("newest");
  Check("failed");
  EXPECT_EQ(app_->updates.last_check->error, "HTTP 500");
  Picture("failed");
  Check("limit");
  EXPECT_TRUE(app_->updates.last_check->rate_limited);
  Picture("limit");
  Check("newer");
  ASSERT_NE(app_->AvailableUpdate(), nullptr);
  EXPECT_EQ(app_->AvailableUpdate()->tag, "v0.2.0");
  Picture("newer");
  Press(ImGuiKey_Enter);  // now it updates, and nobody answers
  EXPECT_FALSE(app_->updates.update_check.valid());
  EXPECT_TRUE(Eventually([this] { return Frames(1), app_->updates.update.Snapshot().state == Update::kFailed; }));
  Picture("update_failed");
  // With the last result gone, the assertion in Check can hold only if the key press has really
  // started a check.
  app_->updates.last_check.reset();
  Check("checking");
  Picture("checking");
  Press(ImGuiKey_Enter);
  // The server would keep this check open without end, so the time limit shows that WaitForTasks
  // breaks it off instead of waiting for an answer.
  const auto start = std::chrono::steady_clock::now();
  app_->WaitForTasks();
  EXPECT_LT(std::chrono::steady_clock::now() - start, std::chrono::seconds(30)) << "closing ends the check";
}

TEST_F(UpdatesPage, SwitchesFlipByTheirSwitchOrByTheKeys) {
  Check("newer");
  Press(ImGuiKey_DownArrow);
  Press(ImGuiKey_DownArrow);
  EXPECT_FALSE(app_->options.beta_updates);
  Press(ImGuiKey_Enter);
  EXPECT_TRUE(app_->options.beta_updates);
  // No second check was made: the switch alone changes which release is picked from the list that
  // is already there.
  EXPECT_EQ(app_->AvailableUpdate()->tag, "v0.3.0-beta.1");
  // The row's rectangle is relative to its window, so the window's position is added before the
  // mouse can use it. It is read once, before the clicks, and serves both: 60 from the left edge
  // is the label, 40 from the right edge is the switch.
  const ImRect row = GImGui->NavWindow->NavRectRel[0];
  const ImVec2 corner = GImGui->NavWindow->Pos;
  const float middle = corner.y + row.GetCenter().y;
  Click({corner.x + row.Min.x + 60.0f, middle});
  EXPECT_TRUE(app_->options.beta_updates) << "the label only takes the focus";
  Click({corner.x + row.Max.x - 40.0f, middle});
  EXPECT_FALSE(app_->options.beta_updates);
  EXPECT_NE(ReadBytes(folder_ / "quor_options.toml").find("launcher_beta_updates = false"), std::string::npos);
}

TEST_F(UpdatesPage, TheFocusStaysWhileTheButtonWorks) {
  Check("checking");
  Press(ImGuiKey_DownArrow);
  Press(ImGuiKey_Enter);
  EXPECT_FALSE(app_->options.check_updates) << "the row under the button";
  Press(ImGuiKey_UpArrow);  // to the header
  Press(ImGuiKey_DownArrow);
  EXPECT_EQ(app_->page, kSettingsUpdatesPage) << "and back, not to the category that lies nearest";
  // The check is still unanswered here and has to be ended before the fixture goes away.
  app_->WaitForTasks();
}

TEST_F(UpdatesPage, OpensTheReleaseNotes) {
  Press(ImGuiKey_R);
  EXPECT_TRUE(app_->info_sheet.open && app_->info_sheet.release_notes);
  Picture("no_history");
  Press(ImGuiKey_Escape);
  EXPECT_FALSE(app_->info_sheet.open);
  Check("newer");
  for (int i = 0; i < 3; ++i) Press(ImGuiKey_DownArrow);
  Press(ImGuiKey_Enter);
  EXPECT_TRUE(app_->info_sheet.open && app_->info_sheet.release_notes);
  Picture("history");
  Press(ImGuiKey_DownArrow);
  // Remembers who has the focus after one step down. The next step has to leave it there, and only
  // after many more has it moved on to the link, which Enter then opens.
  const ImGuiID close = ui::FocusedItem();
  Press(ImGuiKey_DownArrow);
  EXPECT_EQ(ui::FocusedItem(), close) << "the notes are read first";
  for (int i = 0; i < 40; ++i) Press(ImGuiKey_DownArrow);
  Picture("history_end");
  Press(ImGuiKey_Enter);
  EXPECT_TRUE(app_->confirm_sheet.open) << "the link to all releases";
}

TEST_F(UpdatesPage, TheNewVersionComesWhenThePlayerIsDone) {
  EXPECT_TRUE(app_->MayRestart());
  Press(ImGuiKey_R);
  EXPECT_FALSE(app_->MayRestart()) << "reading what is new";
  Press(ImGuiKey_Escape);
  EXPECT_TRUE(app_->MayRestart());
  app_->SetPage(kProfileEditPage, true);
  EXPECT_FALSE(app_->MayRestart());
}

TEST_F(UpdatesPage, MeasuresNotesAsItDrawsThem) {
  Check("newer");
  for (const float scale : {1.0f, 1.25f, 2.3f}) {
    ui::SetScale(scale);
    window_->InWindow([&] {
      // The last argument chooses between measuring (false) and drawing (true), and both have to
      // return exactly the same height. The width grows with the scale, so the lower limit does
      // too: at 2.3 the sheet is 1150 wide and has to be higher than 1840.
      const float measured = app_->ReleaseHistorySheet({10, 10}, 500 * scale, false);
      EXPECT_GT(measured, 800 * scale);
      EXPECT_EQ(app_->ReleaseHistorySheet({10, 10}, 500 * scale, true), measured) << scale;
    });
  }
  // The scale outlives this test's window calls, so it is put back for whatever runs next.
  ui::SetScale(1.0f);
}

}  // namespace
