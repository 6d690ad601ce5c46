// The widget kit, drawn on a real device and driven by keys, gamepad and mouse.
#include <gtest/gtest.h>

#include <algorithm>
#include <array>
#include <memory>
#include <set>
#include <string>
#include <vector>

#include "imgui_internal.h"
#include "launcher/ui/kit.h"
#include "tests/launcher/kit_window.h"

using namespace launcher::ui;

namespace {

// With a scale of 1 and no window padding, this is the screen pixel where a widget's top left
// corner lands, so the tests can name pixels directly.
constexpr ImVec2 kCorner{20.0f, 20.0f};
constexpr ButtonLook kPrimary = {kButtonPrimary, {kSemiBold, 16.0f}, 48.0f, 24.0f, 12.0f};

// One window serves the whole suite. Scale, caches, focus and queued input live on from one test
// to the next, so a test that changes the scale has to set it back.
std::unique_ptr<KitWindow> shared_window;

class KitTest : public testing::Test {
 protected:
  static void SetUpTestSuite() { shared_window = std::make_unique<KitWindow>(640, 400, 1.0f); }
  static void TearDownTestSuite() { shared_window.reset(); }

  // Moves the pointer away from the widgets left by the test before, then draws an empty frame,
  // since a queued event takes effect at the next new frame.
  void SetUp() override {
    ASSERT_TRUE(window_.IsReady());
    SendMouse({-1000, -1000});
    window_.InWindow([] {});
  }

  // Draws the same content several times, because Dear ImGui may spread queued input over frames
  // and an answer can come a frame late. Unlike Page, it leaves out the kit's focus steps.
  void Frames(int count, const std::function<void()>& draw) {
    for (int i = 0; i < count; ++i) window_.InWindow(draw);
  }

  // One frame of the kit as the launcher draws it.
  void Page(const std::function<void()>& draw) {
    // The order matters: BeginFocusFrame comes before any item, while FirstFocusable and the ring
    // come after the last one, when the items of this frame are known.
    window_.InWindow([&] {
      BeginFocusFrame();
      draw();
      FirstFocusable();
      DrawFocusRing();
    });
  }

  // Bound anew for each test's fixture, which works since SetUpTestSuite has filled the pointer
  // before the first one is constructed.
  KitWindow& window_ = *shared_window;
};

// The textures that the last frame's images used.
std::set<ImTextureID> DrawnTextures() {
  std::set<ImTextureID> textures;
  for (const ImDrawList* list : ImGui::GetDrawData()->CmdLists)
    for (const ImDrawCmd& command : list->CmdBuffer)
      if (command.ElemCount > 0 && !command.TexRef._TexData) textures.insert(command.GetTexID());
  return textures;
}

TEST_F(KitTest, TextIsMeasuredAndCutByWholeCharacters) {
  window_.InWindow([] {
    const TextStyle plain = {kRegular, 10.0f}, tracked = {kRegular, 10.0f, 0.1f};
    // A tracking of 0.1 at size 10 adds one pixel for each character, the last one included: three
    // for "abc" and none for empty text.
    EXPECT_FLOAT_EQ(MeasureText(tracked, "abc").x, MeasureText(plain, "abc").x + 3.0f);
    EXPECT_FLOAT_EQ(MeasureText(tracked, "").x, 0.0f);

    const auto cut = [&](std::string_view text, std::string_view fitting) {
      // Half a pixel more than the fitting text needs keeps float rounding from cutting one
      // character too many.
      return Ellipsize(plain, text, MeasureText(plain, fitting).x + 0.5f);
    };
    EXPECT_EQ(cut("Español", "Español"), "Español");
    EXPECT_EQ(cut("Españoles", "Españ…"), "Españ…");
    EXPECT_EQ(cut("Españoles", "Espa…"), "Espa…");
    // The space before the cut goes too, and in the next case the ellipsis remains even where
    // nothing fits.
    EXPECT_EQ(cut("ab cd", "ab…"), "ab…");
    EXPECT_EQ(cut("ab cd", ""), "…");
    EXPECT_EQ(ToUpper("Español"), "ESPAÑOL");

    const auto lines = [&](std::string_view text, float width) {
      // Size 10 with a line height of 1.5 makes lines of 15 pixels, so the returned height divided
      // by 15 is the number of lines.
      return DrawWrappedText(plain, {}, width, 1.5f, 0, text, false) / 15.0f;
    };
    EXPECT_EQ(lines("", 100), 0);
    // An empty line between two breaks counts, but a break at the very end opens no further line.
    EXPECT_EQ(lines("a\n\nb", 100), 3);
    EXPECT_EQ(lines("a\n", 100), 1);
    EXPECT_EQ(lines("word word word", MeasureText(plain, "word word").x + 1), 2);
  });
}

TEST(Colours, AreRoundedAndLimited) {
  // Half of 255 is 127.5, which rounds up to 0x80. The next case would go past 255 and stops at
  // 0xFF, without running over into the colour bits.
  EXPECT_EQ(WithAlpha(0xFF123456, 0.5f), 0x80123456u);
  EXPECT_EQ(WithAlpha(0xC0123456, 2.0f), 0xFF123456u);
  EXPECT_EQ(Lighten(colours::kAccent), 0xFF2EC2FFu);
}

TEST_F(KitTest, IconsShareATextureForEachPixelSizeAndStroke) {
  const auto textures_of = [&](const std::function<void()>& draw) {
    window_.InWindow(draw);
    return DrawnTextures();
  };
  const auto icon = [](float size, float stroke) { DrawIcon(kIconTrophy, kCorner, size, colours::kText, stroke); };
  // 18.2 pixels and a stroke of 1.804 fall on the same texture as 18 and 1.8, whereas 1.81 below
  // is far enough away to get one of its own.
  const auto first = textures_of([&] { icon(18.0f, 1.8f), icon(18.2f, 1.804f); });
  EXPECT_EQ(first.size(), 1u);
  EXPECT_EQ(textures_of([&] { icon(18.0f, 1.8f), icon(18.0f, 1.81f); }).size(), 2u);
  // The valid icons lie strictly between 0 and kIconCount. Both ends draw nothing and make no
  // texture.
  EXPECT_TRUE(
      textures_of([&] { DrawIcon(0, kCorner, 18, ~0u, 2), DrawIcon(kIconCount, kCorner, 18, ~0u, 2); }).empty());

  ClearCaches();
  SetScale(2.0f);
  window_.InWindow([&] { icon(18.0f, 1.8f); });
  const ImDrawList& list = *ImGui::GetDrawData()->CmdLists[0];
  // The image's four corners are written clockwise from the top left, so the first and last
  // vertices are the top and bottom of its left side. At scale 2, 18 pixels become 36.
  EXPECT_EQ(list.VtxBuffer.back().pos.y - list.VtxBuffer.front().pos.y, 36.0f);
  // The later tests share this window and count in unscaled pixels.
  SetScale(1.0f);
}

TEST_F(KitTest, EveryIconAndTheBackgroundShowSomething) {
  for (int32_t icon = 1; icon < kIconCount; ++icon) {
    window_.InWindow([&] { DrawIcon(icon, {0, 0}, 18.0f, 0xFFFFFFFF, 1.75f); });
    const std::vector<uint32_t> pixels = window_.Pixels();
    // More than 15 pixels have to differ from the page colour, so an icon that is blank or a mere
    // speck fails.
    EXPECT_GT(std::count_if(pixels.begin(), pixels.end(), [](uint32_t pixel) { return pixel != colours::kPage; }), 15)
        << "icon " << icon;
  }
  window_.InWindow([] { DrawBackgroundArt({{0, 0}, {640, 400}}, {0.75f, 0.3f}, 0, 0, 1.0f); });
  EXPECT_NE(window_.PixelAt({440, 80}), colours::kPage);
}

TEST_F(KitTest, AHoveredPrimaryButtonIsLighterAndAClickCounts) {
  int clicks = 0, disabled_clicks = 0;
  const auto draw = [&] {
    clicks += Button("##play", kCorner, kPrimary, "Play");
    disabled_clicks += Button("##wait", {20, 100}, kPrimary, "Wait", false);
  };
  SendMouse({30, 40});
  Frames(2, draw);
  EXPECT_EQ(window_.PixelAt({30, 40}), 0xFF2EC2FFu);
  // The first point lies on the enabled button, the second on the disabled one at a height of 100.
  // Both get a full press and release, but just the first may count.
  for (const ImVec2 position : {ImVec2(30, 40), ImVec2(30, 120)}) {
    SendMouse(position);
    for (const bool down : {true, false}) SendLeftButton(down), Frames(2, draw);
  }
  EXPECT_EQ(clicks, 1);
  EXPECT_EQ(disabled_clicks, 0);
}

TEST_F(KitTest, APartialSwitchIsTurnedOnByAClick) {
  // The value is already true, so a click that merely flipped it would leave false here.
  bool value = true;
  const auto draw = [&] { Toggle("##group", kCorner, &value, true, true); };
  SendMouse({40, 30});
  Frames(2, draw);
  for (const bool down : {true, false}) SendLeftButton(down), Frames(1, draw);
  EXPECT_TRUE(value);
  EXPECT_EQ(window_.PixelAt({25, 35}), Lighten(colours::kAccent));  // shown as on in the frame of the click
}

// Twenty rows of 30 pixels in an area of 100.
struct ScrolledRows {
  // Filled by Draw, inside the scroll area where the ids are made. A test has to draw once before
  // it can ask for a row by its id.
  std::array<ImGuiID, 20> ids{};
  float scroll = 0.0f;
  int accepted = -1;

  void Draw() {
    BeginScrollArea("##list", {{20, 20}, {300, 120}});
    const ImVec2 top = ImGui::GetCursorScreenPos();
    scroll = ImGui::GetScrollY();
    for (int i = 0; i < 20; ++i) {
      ids[i] = ImGui::GetID(i);
      // The cursor position moves with the scrolling, so the rectangles do as well, and rows
      // outside the visible 100 pixels are still submitted and can be found by a focus request.
      const ImRect rect(top.x, top.y + 30.0f * i, top.x + 200.0f, top.y + 30.0f * (i + 1));
      if (ItemBehavior(ids[i], rect) & kItemPressed) accepted = i;
    }
    // Tells the area that its content is 20 times 30, or 600 pixels high, which gives it something
    // to scroll.
    ImGui::Dummy({200.0f, 600.0f});
    EndScrollArea();
  }
};

TEST_F(KitTest, AFocusRequestScrollsJustEnoughOrIsDropped) {
  ScrolledRows rows;
  const auto draw = [&] { rows.Draw(); };
  Page(draw);
  RequestFocus(rows.ids[12], true);
  Page(draw);
  EXPECT_FALSE(HasFocusRequest());
  EXPECT_EQ(GImGui->NavId, rows.ids[12]);
  EXPECT_TRUE(GImGui->NavCursorVisible);
  // Draw reads the scroll position before its rows are handled, so the new one is seen a frame
  // later.
  Page(draw);
  // Row 12 ends at 390. With 8 pixels for the ring that makes 398, and less the 100 visible ones
  // the list scrolls to 298.
  EXPECT_FLOAT_EQ(rows.scroll, 13 * 30.0f + 8.0f - 100.0f);  // with the focus ring

  // No item has this id. The request outlives three pages, is dropped by the fourth, and leaves
  // the focus where it was.
  RequestFocus(0x12345, true);
  for (int frame = 1; frame <= 4; ++frame) {
    EXPECT_TRUE(HasFocusRequest()) << "frame " << frame;
    Page(draw);
  }
  EXPECT_FALSE(HasFocusRequest());
  EXPECT_EQ(GImGui->NavId, rows.ids[12]);
}

TEST_F(KitTest, WhatIsPressedRightAfterAMoveIsMeantForItsTarget) {
  ScrolledRows rows;
  const auto draw = [&] {
    rows.Draw();
    std::array<RowIds, 20> ids;
    // A row with a single widget gives the same id for its left and right ends.
    std::ranges::transform(rows.ids, ids.begin(), [](ImGuiID id) { return RowIds(id, id); });
    NavigateRows(ids, 0);
  };
  Page(draw);
  RequestFocus(rows.ids[1], true);
  Page(draw);
  // Dear ImGui holds a key's release back for the frame after its press, so Enter goes down one
  // frame after the arrow. It must accept row 2, where the move leads, and not row 1, where it
  // began.
  for (const ImGuiKey key : {ImGuiKey_DownArrow, ImGuiKey_Enter})
    for (const bool down : {true, false}) SendKey(key, down);  // all between two frames
  for (int frame = 0; frame < 4; ++frame) Page(draw);
  EXPECT_EQ(rows.accepted, 2);
}

TEST_F(KitTest, AMoveBeginsWhereTheOneBeforeHasLed) {
  std::array<RowIds, 3> rows;
  const auto draw = [&] {
    for (int row = 0; row < 3; ++row) {
      for (int column = 0; column < 2; ++column) {
        const ImVec2 corner = kCorner + ImVec2(100.0f * column, 40.0f * row);
        const ImGuiID id = ImGui::GetID(10 * row + column);
        ItemBehavior(id, {corner, corner + ImVec2(80.0f, 30.0f)});
        (column == 0 ? rows[row].first : rows[row].second) = id;
      }
    }
    NavigateRows(rows, 0);
  };
  Page(draw);
  RequestFocus(rows[0].first, true);
  Page(draw);
  // Right comes one frame after Down and has to start from row 1. Started from row 0, it would end
  // in the wrong row.
  for (const ImGuiKey key : {ImGuiKey_DownArrow, ImGuiKey_RightArrow}) {
    SendKey(key, true);
    Page(draw);  // a single one between the two
    SendKey(key, false);
  }
  for (int frame = 0; frame < 3; ++frame) Page(draw);
  EXPECT_EQ(GImGui->NavId, rows[1].second);
}

TEST_F(KitTest, OnlyTheAcceptButtonActivates) {
  ImGuiID button = 0;
  int presses = 0;
  const auto draw = [&] {
    presses += Button("##play", kCorner, kPrimary, "Play");
    button = ImGui::GetID("##play");
  };
  const auto press = [&](ImGuiKey key) {
    presses = 0;
    for (const bool down : {true, false}) SendKey(key, down), Page(draw), Page(draw);
    return presses;
  };
  Page(draw);
  RequestFocus(button, true);
  Page(draw);
  EXPECT_EQ(press(ImGuiKey_Enter), 1);
  // While this button is held, Enter presses nothing, but the gamepad's accept button still does.
  // Released and pressed alone, it does nothing either.
  SendKey(ImGuiKey_GamepadFaceUp, true);
  Page(draw);
  EXPECT_EQ(press(ImGuiKey_Enter), 0);
  EXPECT_EQ(press(ImGuiKey_GamepadFaceDown), 1);
  SendKey(ImGuiKey_GamepadFaceUp, false);
  Page(draw);
  EXPECT_EQ(press(ImGuiKey_GamepadFaceUp), 0);
}

TEST_F(KitTest, AnEditedRowTakesEveryMove) {
  ScrolledRows rows;
  int32_t value = 0;
  const auto draw = [&] {
    // The rows come first, because EditStep needs an id that Draw has filled in.
    rows.Draw();
    value += EditStep(rows.ids[1]);
  };
  const auto press = [&](ImGuiKey key) {
    for (const bool down : {true, false}) SendKey(key, down), Page(draw);
    Page(draw);
  };
  Page(draw);
  RequestFocus(rows.ids[1], true);
  Page(draw);
  SetEditing(rows.ids[1]);
  press(ImGuiKey_DownArrow);
  EXPECT_EQ(value, 0);
  EXPECT_EQ(GImGui->NavId, rows.ids[1]);
  // Two steps to the right and one to the left leave 1, whether they come from the keyboard or the
  // gamepad.
  press(ImGuiKey_RightArrow);
  press(ImGuiKey_GamepadDpadRight);
  press(ImGuiKey_LeftArrow);
  EXPECT_EQ(value, 1);
  EXPECT_TRUE(IsEditing(rows.ids[1]));

  // Moving the focus to another row ends the editing, after which the arrows move the focus again
  // and the value stays.
  RequestFocus(rows.ids[2], true);
  Page(draw);
  EXPECT_FALSE(IsEditingAny());
  press(ImGuiKey_UpArrow);
  EXPECT_EQ(GImGui->NavId, rows.ids[1]);
  EXPECT_EQ(value, 1);
}

TEST_F(KitTest, ATextFieldKeepsTheFirstCharacters) {
  std::string text;
  const auto draw = [&] { TextField("##name", {{20, 20}, {300, 68}}, text, 5, "Name"); };
  SendMouse({60, 40});
  Frames(2, draw);
  for (const bool down : {true, false}) SendLeftButton(down), Frames(1, draw);
  ImGui::GetIO().AddInputCharactersUTF8("Españoles");
  Frames(3, draw);
  // The limit of 5 counts characters and not bytes: this text takes 6 bytes in UTF-8.
  EXPECT_EQ(text, "Españ");

  SendMouse({280, 66});  // near the edge
  Frames(2, draw);
  EXPECT_EQ(ImGui::GetMouseCursor(), ImGuiMouseCursor_TextInput);
  for (const bool down : {true, false}) SendLeftButton(down), Frames(1, draw);
  ImGui::SetClipboardText(std::string(300, 'x').c_str());
  // Select all, then paste: the 300 letters replace the old text and are cut to five.
  for (const ImGuiKey key : {ImGuiKey_A, ImGuiKey_V}) {
    for (const bool down : {true, false}) SendKey(ImGuiMod_Ctrl, down), SendKey(key, down), Frames(2, draw);
  }
  EXPECT_EQ(text, "xxxxx");
  // With the field active, a letter belongs to the text and triggers no action, while Escape still
  // means back.
  SendKey(ImGuiKey_F, true), SendKey(ImGuiKey_Escape, true);
  window_.InWindow([&] {
    EXPECT_FALSE(ActionPressed(kActionX));
    EXPECT_TRUE(ActionPressed(kActionBack));
  });
}

}  // namespace
