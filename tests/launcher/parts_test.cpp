// A page that is made of the parts that pages share: how little it takes, and how the player moves through it.
#include <functional>
#include <optional>

#include "launcher/parts/drop_zone.h"
#include "launcher/parts/file_dialog.h"
#include "launcher/parts/page_title.h"
#include "launcher/parts/row_list.h"
#include "launcher/parts/side_list.h"
#include "launcher/parts/status_card.h"
#include "launcher/ui/kit.h"
#include "tests/launcher/app_test.h"

using namespace launcher;

namespace {

// ---- The page ----

enum class Section : int32_t { kSound, kSongs };

// What the page keeps from one frame to the next. The drawing functions build the rest anew each
// frame, so the test can change a field here and see it on the page in the next frame.
struct SampleState {
  Section section = Section::kSound;
  Columns columns;
  RowListState rows;
  FileDialog dialog;
  std::string folder;
  int32_t volume = 1;
  bool muted = false;
};

void DrawSound(App& app, SampleState& state, const ImRect& content) {
  // The rows live for one frame: each index is read from the state and each apply writes back to
  // it. For the switch "On" comes first, so muted is index 0 in both directions; turning round one
  // of them alone would invert the switch.
  std::vector<SettingRow> rows = {
      {.key = "volume",
       .label = "Volume",
       .description = "Of everything.",
       .choices = {{"Low"}, {"Medium"}, {"High"}},
       .index = state.volume,
       .apply = [&](int32_t index) { state.volume = index; }},
      {.key = "muted",
       .label = "Muted",
       .choices = {{"On"}, {"Off"}},
       .index = state.muted ? 0 : 1,
       .is_switch = true,
       .apply = [&](int32_t index) { state.muted = index == 0; }},
  };
  DrawRowList(app, state.rows, state.columns, rows, content);
}

void DrawSongs(App& app, SampleState& state, const ImRect& content) {
  constexpr ui::ButtonLook kLook = {
      .text = {ui::kSemiBold, 16.0f}, .height = 48.0f, .padding = 22.0f, .rounding = 12.0f};
  // Taken before the layout is chosen, so a folder that has just been picked replaces the drop
  // zone within the same frame.
  if (const auto path = state.dialog.TakePath()) state.folder = *path;
  ImVec2 button = content.Min;
  if (state.folder.empty()) {
    const ImRect zone(content.Min, {content.Max.x, content.Min.y + ui::Scaled(230.0f)});
    // The zone is told how tall the button is and returns the y at which the button goes.
    button.y = DrawDropZone(zone, "Drop the folder here", kLook.height);
  } else {
    button.y += DrawStatusCard({.title = state.folder, .text = "12 songs"}, content.Min, content.GetWidth()) + 20.0f;
  }
  if (ui::Button("##choose", button, kLook, "Choose folder…")) state.dialog.ChooseFolder(app.window);
  // GetItemID speaks of the last item drawn, so nothing may be drawn between the button and this
  // line.
  const ImGuiID id = ImGui::GetItemID();
  state.columns.right = id;
  NavigateRightColumn(app, state.columns, std::array{ui::RowIds{id, id}});
}

void DrawSamplePage(App& app, SampleState& state, const ImRect& page) {
  constexpr SideEntry kSections[] = {{int32_t(Section::kSound), "Sound"}, {int32_t(Section::kSongs), "Songs"}};
  DrawPageTitle(page, "Sample");
  // The side list may change the section while it is drawn. This frame still shows the content of
  // the section it began with, and the new one follows in the next frame.
  const Section shown = state.section;
  state.section = Section{DrawSideList(app, state.columns, kSections, int32_t(shown), page)};
  const ImRect inside = InsideMargins(page);
  const ImRect content(page.Min.x + ui::Scaled(300.0f), page.Min.y + ui::Scaled(112.0f), inside.Max.x, page.Max.y);
  shown == Section::kSound ? DrawSound(app, state, content) : DrawSongs(app, state, content);
}

// ---- The player ----

class PartsTest : public AppTest {
 protected:
  // In a frame like the launcher's, without its header and footer.
  void PageFrames(int count) {
    for (; count > 0; --count) {
      window_->InWindow([&] {
        ui::BeginFocusFrame();
        // Cleared each frame, so that what the test reads afterwards was set by the page in the
        // last frame.
        app_->back_focus = 0;
        DrawSamplePage(*app_, state_, {0.0f, 72.0f, kSize.x, kSize.y - 52.0f});
        ui::DrawFocusRing();
      });
    }
  }
  void PressOnPage(ImGuiKey key) {
    // The comma puts the frames into the loop: the key goes down for two frames, then up for two.
    for (const bool down : {true, false}) SendKey(key, down), PageFrames(2);
  }

  SampleState state_;
};

TEST_F(PartsTest, APageOfSharedPartsIsWalkedThroughAndChanged) {
  PageFrames(2);
  // The left column's id is known only after the page has been drawn, hence the frames before this
  // request.
  ui::RequestFocus(state_.columns.left, true);
  PageFrames(2);
  PressOnPage(ImGuiKey_RightArrow);
  EXPECT_EQ(ui::FocusedItem(), state_.columns.right);
  EXPECT_EQ(app_->back_focus, state_.columns.left);
  PressOnPage(ImGuiKey_Enter);
  // The same key that crossed from the sections to the rows now changes a value, because Enter
  // came between: the volume goes from 1 to 2.
  PressOnPage(ImGuiKey_RightArrow);
  EXPECT_EQ(state_.volume, 2);
  PressOnPage(ImGuiKey_Enter);
  PressOnPage(ImGuiKey_GamepadDpadDown);
  PressOnPage(ImGuiKey_GamepadFaceDown);
  EXPECT_TRUE(state_.muted);

  PressOnPage(ImGuiKey_LeftArrow);
  EXPECT_EQ(ui::FocusedItem(), state_.columns.left);
  PressOnPage(ImGuiKey_DownArrow);
  // Moving through the sections is enough to show them; Enter is needed only to go into the
  // content.
  EXPECT_EQ(state_.section, Section::kSongs);
  PressOnPage(ImGuiKey_Enter);
  EXPECT_EQ(ui::FocusedItem(), state_.columns.right);  // the button in the drop zone
  // Stands in for the file dialog. The page now draws the card, with the button below it, and the
  // way back to the left must still work.
  state_.folder = "C:\\Songs";
  PageFrames(2);
  PressOnPage(ImGuiKey_GamepadDpadLeft);
  EXPECT_EQ(ui::FocusedItem(), state_.columns.left);
}

}  // namespace
