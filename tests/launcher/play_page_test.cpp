/*
 * Checks what the Play page tells and where it leads. The first test calls the functions that
 * choose the notice and the summary's parts directly on the app's state; the second also draws the
 * page and walks it with a controller and the keyboard.
 */
#include "launcher/pages/play_page.h"

#include "launcher/profiles/profiles.h"
#include "launcher/ui/kit.h"
#include "launcher/updates/updates.h"
#include "tests/launcher/app_test.h"

using namespace launcher;

namespace {

using PlayPageTest = AppTest;

// Nothing is cleared between the steps, so each new notice must outrank those before it: an
// update, then a notice of the page, then an exit code.
TEST_F(PlayPageTest, TellsTheMostImportantThing) {
  EXPECT_EQ(CurrentNotice(*app_).text, "");
  app_->updates.updated_from = "0.1.0";
  EXPECT_EQ(CurrentNotice(*app_).text, "Updated to version 0.1.2.");
  EXPECT_EQ(CurrentNotice(*app_).page, kSettingsUpdatesPage);
  app_->play_notice = "The profile was not saved.";
  EXPECT_EQ(CurrentNotice(*app_).text, app_->play_notice);
  EXPECT_FALSE(CurrentNotice(*app_).is_error);
  app_->exit_code = 3;
  EXPECT_EQ(CurrentNotice(*app_).text, "The game closed with an error (code 3).");
  EXPECT_TRUE(CurrentNotice(*app_).is_error);
  // Negative as an int32_t; such codes are shown in hexadecimal, small ones like 3 in decimal.
  app_->exit_code = static_cast<int32_t>(0xC0000005);
  EXPECT_EQ(CurrentNotice(*app_).text, "The game closed with an error (code 0xC0000005).");
}

TEST_F(PlayPageTest, SumsUpAndLeadsOn) {
  Options& options = app_->options;
  options.display_mode = DisplayMode::kWindow;
  options.window_width = 1600;
  options.window_height = 900;
  options.frame_rate = 144;
  EXPECT_EQ(SummaryParts(*app_).front().text, "Not played yet with this profile");
  EXPECT_EQ(SummaryParts(*app_).back().text, "1600 × 900 · 144 FPS");
  // Unlike 144, this rate is left out of the summary.
  options.frame_rate = 75;
  EXPECT_EQ(SummaryParts(*app_).back().text, "1600 × 900");

  app_->pad_input = true;
  app_->SetPage(kPlayPage, true);
  Frames(5);
  Press(ImGuiKey_GamepadDpadDown);  // past the last session, which leads nowhere
  Press(ImGuiKey_GamepadFaceDown);
  EXPECT_EQ(app_->page, kSettingsDisplayPage);
  EXPECT_EQ(app_->request, kNoRequest);
  app_->SetPage(kPlayPage, true);
  Frames(5);
  // No direction is pressed first: the page opens with the focus on what starts the game.
  Press(ImGuiKey_Enter);
  EXPECT_EQ(app_->request, kStartGame);
}

}  // namespace
