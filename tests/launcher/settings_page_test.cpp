// The Settings and Mods pages: how a player changes values, and what the rows offer.
#include <map>
#include <set>

#include "launcher/options/options_file.h"
#include "launcher/settings/page_state.h"
#include "launcher/ui/kit.h"
#include "tests/launcher/changed_options.h"
#include "tests/launcher/setting_rows.h"

using namespace launcher;

namespace {

// The tests send input, let frames pass and then look at the options in memory, at the options
// file and at the selected row of a category's list.
class SettingsPageTest : public SettingRowsTest {
 protected:
  void Show(Page page) {
    app_->pad_input = true;  // else the focus shows only once it has moved
    app_->SetPage(page, true);
    Frames(5);
  }

  // Frame by frame until the options fulfil the condition. Returns what the file holds for the key right then.
  template <typename Condition>
  std::string StoredOnce(Condition changed, const std::string& key) {
    // The condition is asked before each frame, so no frame runs after the one that fulfilled it.
    // A file written later than that would still show the old value.
    for (int i = 0; i < 5 && !changed(); ++i) Frames(1);
    EXPECT_TRUE(changed()) << key;
    return Stored(key);
  }

  std::string Stored(const std::string& key) const {
    const std::string file = ReadBytes(folder_ / "quor_options.toml");
    // The line break before and the " = " behind keep quor_fx_depth_of_field from matching
    // quor_fx_depth_of_field_strength. A key on the file's very first line would not be found.
    const std::string line = "\n" + key + " = ";
    const size_t start = file.find(line);
    if (start == file.npos) return "";
    const size_t value = start + line.size();
    // Lines end in \r\n. Without a \r the length becomes huge, and substr then takes the rest of
    // the file.
    return file.substr(value, file.find('\r', value) - value);
  }

  const std::vector<ImRect>& Rects() const {
    // These belong to the page shown now, and they move as rows open and fold, so ask for them
    // anew after either.
    return app_->settings_page.ListOf(CategoryOfPage(app_->page).category).row_rects;
  }

  ImVec2 SwitchOf(int32_t row) const {
    // The switch sits 40 pixels from the row's right edge, at half its height: a row that ends at
    // x = 1000 and reaches from y = 200 to 260 gives (960, 230).
    const ImRect& rect = Rects().at(row);
    return {rect.Max.x - 40, rect.GetCenter().y};
  }
};

TEST_F(SettingsPageTest, EveryInputChangesTheFileInTheSameFrame) {
  // The reset leaves both switches on, so the first press turns bloom off.
  app_->options.ResetEffects();
  Show(kSettingsEffectsPage);
  // References, so that the conditions below see each change.
  const bool& bloom = app_->options.game_toggles[0];
  const bool& depth_of_field = app_->options.game_toggles[1];
  // The key is still held when the file is read: pressing changes the value, not letting go.
  SendKey(ImGuiKey_Enter, true);
  EXPECT_EQ(StoredOnce([&] { return !bloom; }, "quor_fx_bloom"), "false");
  SendKey(ImGuiKey_Enter, false);
  Frames(2);
  SendKey(ImGuiKey_GamepadFaceDown, true);
  EXPECT_EQ(StoredOnce([&] { return bloom; }, "quor_fx_bloom"), "true");
  SendKey(ImGuiKey_GamepadFaceDown, false);
  Frames(2);

  // A click 300 pixels left of the switch selects the row but leaves its value alone.
  Click(SwitchOf(1) - ImVec2(300, 0));  // beside the switch
  EXPECT_EQ(app_->settings_page.lists[9].selected, 1);
  EXPECT_TRUE(depth_of_field);
  // The row just selected is still growing. Its switch has come to rest before its place is read
  // again.
  Frames(20);
  SendMouse(SwitchOf(1));
  SendLeftButton(true);
  Frames(3);
  SendLeftButton(false);
  EXPECT_EQ(StoredOnce([&] { return !depth_of_field; }, "quor_fx_depth_of_field"), "false");
}

// The open row above folds, and this one grows.
TEST_F(SettingsPageTest, ASwitchIsFlippedWhileItsRowMovesUnderTheMouse) {
  Show(kSettingsEffectsPage);
  // From one frame, when the rows have hardly begun to move, to thirty.
  for (const int frames : {1, 8, 16, 30}) {  // between the mouse's way there and the click
    app_->options.ResetEffects();
    SendMouse(SwitchOf(0));
    Frames(40);
    // This is where the switch lies while row 0 is still open. The mouse then stays there, and the
    // row moves beneath it.
    SendMouse(SwitchOf(1));
    Frames(frames);
    for (const bool down : {true, false}) SendLeftButton(down), Frames(2);
    EXPECT_FALSE(app_->options.game_toggles[1]) << frames;
  }
}

TEST_F(SettingsPageTest, TheFocusGoesBetweenCategoriesAndRows) {
  const auto& state = app_->settings_page;
  const auto focused = [] { return GImGui->NavId; };
  Show(kSettingsEffectsPage);
  // Keyboard and pad move the same selection: one step each, from row 0 to row 2.
  Press(ImGuiKey_DownArrow);
  Press(ImGuiKey_GamepadDpadDown);
  EXPECT_EQ(state.lists[9].selected, 2);
  Press(ImGuiKey_RightArrow);
  EXPECT_EQ(focused(), state.columns.right);
  Press(ImGuiKey_LeftArrow);
  EXPECT_EQ(focused(), state.columns.left);
  // In the left column, moving on is enough to change the page; Enter is not needed.
  Press(ImGuiKey_DownArrow);
  Press(ImGuiKey_DownArrow);
  EXPECT_EQ(app_->page, kSettingsGamePage);
  Press(ImGuiKey_Enter);
  EXPECT_EQ(focused(), state.columns.right);
  // A category that was not visited yet starts at its first row.
  EXPECT_EQ(state.lists[11].selected, 0);
  Press(ImGuiKey_Escape);
  EXPECT_EQ(focused(), state.columns.left);
  Press(ImGuiKey_UpArrow);
  Press(ImGuiKey_UpArrow);
  Press(ImGuiKey_RightArrow);
  EXPECT_EQ(app_->page, kSettingsEffectsPage);
  // Each category remembers its own row: this is the one selected before the way to the game page
  // and back.
  EXPECT_EQ(state.lists[9].selected, 2);
  EXPECT_EQ(focused(), state.columns.right);

  Press(ImGuiKey_LeftArrow);  // onto this page's category, which then isn't the current one
  // The focus still lies on the effects category. The page that is set must win, and not be taken
  // back by the focused entry.
  Show(kSettingsDisplayPage);
  EXPECT_EQ(app_->page, kSettingsDisplayPage);
  EXPECT_EQ(focused(), state.columns.right);
  Show(kSettingsUpdatesPage);  // which has no rows
  EXPECT_EQ(app_->page, kSettingsUpdatesPage);
}

TEST_F(SettingsPageTest, AChoiceIsChangedInEditModeOrByItsArrows) {
  Options& options = app_->options;
  options.ResetDisplay();
  Show(kSettingsDisplayPage);
  Press(ImGuiKey_DownArrow);  // display mode: fullscreen, borderless, window
  Press(ImGuiKey_RightArrow);
  EXPECT_EQ(options.display_mode, DisplayMode::kBorderless);
  // Accepting starts edit mode, in which right goes to the next value and from the last to the
  // first: from borderless to window, exclusive and borderless again.
  Press(ImGuiKey_GamepadFaceDown);
  for (const DisplayMode next : {DisplayMode::kWindow, DisplayMode::kExclusive, DisplayMode::kBorderless}) {
    Press(ImGuiKey_GamepadDpadRight);
    EXPECT_EQ(options.display_mode, next);
  }
  // While a row is edited, down does not leave it. Only after Enter has ended that does the
  // selection go from 1 to 2.
  Press(ImGuiKey_DownArrow);
  EXPECT_EQ(app_->settings_page.lists[7].selected, 1);
  Press(ImGuiKey_Enter);
  Press(ImGuiKey_DownArrow);
  EXPECT_EQ(app_->settings_page.lists[7].selected, 2);
  Press(ImGuiKey_Enter);  // the resolution, locked outside a window
  EXPECT_FALSE(ui::IsEditingAny());

  Frames(20);
  // The arrow sits 34 pixels from the right edge. The place is worked out at each call, because
  // the row moves as it opens.
  const auto arrow = [&](int32_t row) {
    const ImRect& rect = Rects().at(row);
    return ImVec2(rect.Max.x - 34, rect.GetCenter().y);
  };
  // The first click only opens the row, and the value stays. The second one, on the open row,
  // changes it.
  Click(arrow(1));  // opens the row
  EXPECT_EQ(options.display_mode, DisplayMode::kBorderless);
  Frames(20);
  Click(arrow(1));
  EXPECT_EQ(options.display_mode, DisplayMode::kWindow);
}

// Each way of playing reaches and changes everything by itself.
TEST_F(SettingsPageTest, EveryRowIsChangedWithTheKeysThePadAndTheMouseAlone) {
  struct Keys {
    ImGuiKey down, right, accept;
  };
  const auto change_with = [&](const Keys& keys, const SettingRow& row) {
    Press(keys.accept);
    // A switch flips when it is accepted. A choice has to be opened, moved and accepted again,
    // else the next press of down would stay in this row.
    if (row.is_switch) return;
    Press(keys.right);
    Press(keys.accept);
  };
  const auto change_with_mouse = [&](int32_t position, const SettingRow& row) {
    // The wheel turns until the row's lower edge is at least 80 pixels above the page's, with at
    // most twenty turns, so that a row which never gets there cannot hang the test.
    const float bottom = app_->page_rect.Max.y - 80.0f;
    for (int i = 0; i < 20 && Rects()[position].Max.y > bottom; ++i)
      ImGui::GetIO().AddMouseWheelEvent(0, -1), Frames(2);
    // The mouse rests on the row first, since a closed row would take the click for opening.
    SendMouse({Rects()[position].Min.x + 100.0f, Rects()[position].GetCenter().y});
    Frames(22);  // it opens
    Click({Rects()[position].Max.x - (row.is_switch ? 40.0f : 34.0f), Rects()[position].GetCenter().y});
  };
  constexpr Keys kKeyboard = {ImGuiKey_DownArrow, ImGuiKey_RightArrow, ImGuiKey_Enter};
  constexpr Keys kPad = {ImGuiKey_GamepadDpadDown, ImGuiKey_GamepadDpadRight, ImGuiKey_GamepadFaceDown};
  // Two monitors, so that the row for the monitor has something to change to.
  app_->options.monitors = {{.size = {1920, 1080}, .refresh = 60}, {.size = {1280, 720}, .refresh = 60}};
  const struct {
    Page page;
    const Keys* keys;  // null: the mouse
  } pages[] = {{kModsHighwayPage, &kPad},       {kModsSoundPage, &kKeyboard},  {kModsGameplayPage, &kKeyboard},
               {kModsToolsPage, nullptr},       {kSettingsDisplayPage, &kPad}, {kSettingsGraphicsPage, &kKeyboard},
               {kSettingsEffectsPage, nullptr}, {kSettingsAudioPage, &kPad},   {kSettingsGamePage, nullptr}};
  for (const auto& [page, keys] : pages) {
    const CategoryInfo& category = CategoryOfPage(page);
    const auto count = static_cast<int32_t>(Rows(category.add_rows).size());
    // Far outside the window, else a mouse left over from an earlier page could select rows while
    // the keys are tried.
    SendMouse({-1000, -1000});
    Show(page);
    for (int32_t position = 0; position < count; ++position) {
      // Copies only the stored part of the options. Writing it back below undoes the change, so
      // that one row's new value cannot lock or alter the next row.
      const StoredOptions before = app_->options;
      const SettingRow row = Rows(category.add_rows)[position];
      // Locked rows are stepped onto as well. Were they skipped before the press, selection and
      // position would drift apart.
      if (position > 0 && keys) Press(keys->down);
      if (!row.CanChange()) continue;
      keys ? change_with(*keys, row) : change_with_mouse(position, row);
      // The row was made before the change, so its index is the old one; the new one comes from
      // rows made again.
      EXPECT_NE(Rows(category.add_rows)[position].index, row.index) << row.key;
      static_cast<StoredOptions&>(app_->options) = before;
      Frames(2);
    }
  }
}

TEST_F(SettingsPageTest, AcceptingActsOnTheRowThatLooksSelected) {
  Options& options = app_->options;
  options.ResetEffects();
  // Not through Show, which would pretend that a controller is in use.
  app_->SetPage(kSettingsEffectsPage, true);  // without a controller the ring stays hidden
  Frames(5);
  ASSERT_FALSE(ui::IsFocusShown());
  // The first press does both: it flips the first row's switch and brings out the focus ring.
  Press(ImGuiKey_Enter);
  EXPECT_FALSE(options.game_toggles[0]);
  EXPECT_TRUE(ui::IsFocusShown());

  // A click chooses the row, and the pad then acts on that row and not on the one the keys had
  // reached.
  Click(SwitchOf(2) - ImVec2(300, 0));
  Press(ImGuiKey_GamepadFaceDown);
  EXPECT_FALSE(options.game_toggles[2]);

  SendMouse(SwitchOf(3));  // resting on a row selects it
  Frames(12);
  Press(ImGuiKey_GamepadFaceDown);
  EXPECT_FALSE(options.game_toggles[3]);
  // Keys go on from the row that the mouse has selected: from 3 to 4.
  Press(ImGuiKey_DownArrow);
  EXPECT_EQ(app_->settings_page.lists[9].selected, 4);
}

TEST_F(SettingsPageTest, NothingButTheArrowsTakesTheFocusFromARow) {
  app_->options.ResetDisplay();
  Show(kSettingsDisplayPage);
  Press(ImGuiKey_DownArrow);
  // The display mode's row, a choice, so Enter can start editing it.
  const ImGuiID row = ui::FocusedItem();
  // Going back ends the editing only. The focus must stay on the row, where the second round
  // starts without moving there again.
  for (const ImGuiKey back : {ImGuiKey_Escape, ImGuiKey_GamepadFaceRight}) {
    Press(ImGuiKey_Enter);
    ASSERT_TRUE(ui::IsEditing(row));
    Press(back);
    EXPECT_FALSE(ui::IsEditingAny());
    EXPECT_EQ(ui::FocusedItem(), row);
  }
  // Dear ImGui itself uses Alt and this pad button to move the focus to a window's menu.
  for (const ImGuiKey key : {ImGuiKey_LeftAlt, ImGuiKey_RightAlt, ImGuiKey_GamepadFaceLeft}) {
    Press(key);
    EXPECT_EQ(ui::FocusedItem(), row) << ImGui::GetKeyName(key);
  }
  // Ctrl+Tab, held for 30 frames, would open Dear ImGui's own switching between windows, which
  // NavWindowingTarget shows.
  ImGui::GetIO().AddKeyEvent(ImGuiMod_Ctrl, true);
  SendKey(ImGuiKey_Tab, true);
  Frames(30);
  EXPECT_EQ(GImGui->NavWindowingTarget, nullptr);
  SendKey(ImGuiKey_Tab, false);
  ImGui::GetIO().AddKeyEvent(ImGuiMod_Ctrl, false);
}

TEST_F(SettingsPageTest, LongMovesGoByPagesAndToTheEnds) {
  const int32_t& selected = app_->settings_page.lists[8].selected;
  Show(kSettingsGraphicsPage);
  const auto last = static_cast<int32_t>(Rects().size()) - 1;
  Press(ImGuiKey_PageDown);
  // A page is more than two rows, but less than the whole list.
  EXPECT_GT(selected, 2);
  EXPECT_LT(selected, last);
  Press(ImGuiKey_PageUp);
  EXPECT_EQ(selected, 0);
  Press(ImGuiKey_End);
  EXPECT_EQ(selected, last);
  Press(ImGuiKey_PageUp);
  // A page up from the end does not reach the top, so the list must stay longer than one page for
  // this test.
  EXPECT_GT(selected, 0);
  Press(ImGuiKey_Home);
  EXPECT_EQ(selected, 0);
  Press(ImGuiKey_DownArrow);
  EXPECT_EQ(selected, 1);
}

TEST_F(SettingsPageTest, TheFocusBringsALongListBackToItsTop) {
  Show(kSettingsGraphicsPage);
  // The rows have to come to rest first, because the starting place is compared exactly at the
  // end.
  Frames(20);
  const auto top = [&] { return Rects().front().Min.y; };
  const float start = top();
  const auto rows = static_cast<int>(Rects().size());
  for (int i = 1; i < rows; ++i) Press(ImGuiKey_DownArrow);
  EXPECT_EQ(app_->settings_page.lists[8].selected, rows - 1);
  Frames(20);
  EXPECT_LT(top(), start);
  // The last row has come into view as a whole, with 60 pixels to spare.
  EXPECT_LE(Rects().back().Max.y, app_->page_rect.Max.y - 60);
  for (int i = 1; i < rows; ++i) Press(ImGuiKey_UpArrow);
  Frames(20);
  // Exactly equal: the list must scroll all the way back, not just until the first row can be
  // seen.
  EXPECT_EQ(top(), start);
}

TEST_F(SettingsPageTest, TheMouseSelectsTheRowThatItRestsOn) {
  const int32_t& selected = app_->settings_page.lists[9].selected;
  Show(kSettingsEffectsPage);
  // Three frames on a row are too few to select it, so a mouse that merely passes over leaves the
  // selection alone. Four more on the last row are enough.
  for (const int row : {1, 2, 3}) SendMouse(SwitchOf(row)), Frames(3);
  EXPECT_EQ(selected, 0);
  Frames(4);
  EXPECT_EQ(selected, 3);
  Press(ImGuiKey_DownArrow);
  Frames(10);
  EXPECT_NE(selected, 3);  // the mouse lies still
}

TEST_F(SettingsPageTest, ResetsACategoryUnlessAPopupIsOpen) {
  Options& options = app_->options;
  Show(kSettingsGamePage);
  options.game_toggles = {};  // the intro is shown, the bars are not
  options.game_toggles[14] = true;
  // The question about quitting is the popup here. F must change nothing while it is open.
  app_->AskQuit();
  Frames(3);
  Press(ImGuiKey_F);
  EXPECT_TRUE(options.game_toggles[14]);
  Press(ImGuiKey_Escape);
  // With the popup closed, the same category is reset, and both values go to the file.
  Press(ImGuiKey_GamepadFaceLeft);
  EXPECT_EQ(Stored("quor_skip_intro"), "false");
  EXPECT_EQ(Stored("quor_menu_bars"), "true");

  Press(ImGuiKey_GamepadFaceUp);
  EXPECT_TRUE(app_->info_sheet.open);
  EXPECT_EQ(app_->info_sheet.text, "Launcher language");
  Press(ImGuiKey_Escape);
  ASSERT_FALSE(app_->info_sheet.open);
  // A fixed place, which depends on the test window's size and on the footer's layout.
  Click({1108, 740});  // on the footer's "More info"
  EXPECT_TRUE(app_->info_sheet.open);
}

TEST_F(SettingsPageTest, EachCategoryResetsItsOwnOptionsAndNoOthers) {
  // One row may write several keys, so these sets are larger than the number of rows on a page.
  const struct {
    Page page;
    std::set<std::string> keys;  // of the options file
  } categories[] = {
      {kModsHighwayPage,
       {"quor_highway_scale", "quor_highway_length", "quor_highway_perspective", "quor_highway_keep_speed"}},
      {kModsGameplayPage,
       {"quor_no_strum_limit", "quor_infinite_front_end", "quor_anti_ghosting", "quor_overstrum_keeps_sustain",
        "quor_chord_hopos", "quor_hit_window", "quor_sustain_leniency_ms", "quor_strum_leniency_ms",
        "quor_hopo_leniency_ms"}},
      {kModsSoundPage, {"quor_mic_monitor"}},
      {kModsToolsPage, {"quor_autoplay", "debug_hotkeys"}},
      {kSettingsDisplayPage,
       {"monitor", "fullscreen", "launcher_window_width", "launcher_window_height", "velt_renderer_aspect",
        "quor_frame_rate", "velt_renderer_present_mode", "vblank_follows_display",
        "d3d12_allow_variable_refresh_rate_and_tearing", "vulkan_allow_present_mode_fifo_relaxed",
        "vulkan_allow_present_mode_immediate"}},
      {kSettingsGraphicsPage,
       {"velt_renderer", "gpu_backend", "gpu_adapter", "velt_renderer_resolution_scale", "launcher_render_scale",
        "draw_resolution_scale_x", "draw_resolution_scale_y", "velt_renderer_scaling", "velt_renderer_antialiasing",
        "launcher_upscaling_quality", "velt_renderer_sharpness", "anisotropic_override", "velt_renderer_ao"}},
      {kSettingsEffectsPage,
       {"quor_fx_bloom", "quor_fx_depth_of_field", "quor_fx_color", "quor_fx_grain", "quor_fx_trails",
        "quor_fx_low_fps", "quor_fx_depth_of_field_strength"}},
      {kSettingsAudioPage,
       {"audio_output_device", "audio_channels", "audio_volume", "audio_mute_unfocused", "audio_wasapi_exclusive"}},
      {kSettingsGamePage, {"launcher_language", "user_language", "quor_skip_intro", "quor_menu_bars"}},
  };
  Options& options = app_->options;
  options.monitors = {{.size = {1920, 1080}, .refresh = 60}, {.size = {1280, 720}, .refresh = 60}};
  options.vulkan_present = true;
  // The options are written as a file and read back, so two states compare by what the file would
  // hold.
  const auto values = [&] {
    KeyValueMap map;
    ReadKeyValues(FormatOptions(options), map);
    return map;
  };
  // An empty file gives the defaults.
  static_cast<StoredOptions&>(options) = ParseOptions({}, 96);
  const KeyValueMap defaults = values();
  for (const auto& [page, keys] : categories) {
    // Everything is moved off its default first. A key that still had it would not show up as
    // reset, and its page's set would not match.
    ChangeAll(options);
    if (page == kSettingsGraphicsPage) options.scaling = Scaling::kNis;  // the drawn size would follow the screen's
    const KeyValueMap before = values();
    Show(page);
    Press(ImGuiKey_GamepadFaceLeft);
    std::set<std::string> reset;
    for (const auto& [key, value] : values()) {
      // A key whose value is unchanged was not touched by the reset. The others must have gone
      // back to their defaults.
      if (value == before.at(key)) continue;
      reset.insert(key);
      EXPECT_EQ(value, defaults.at(key)) << key;
    }
    // Fails in both directions: for a key the page forgot, and for one that belongs to another
    // page.
    EXPECT_EQ(reset, keys);
    static_cast<StoredOptions&>(options) = ParseOptions({}, 96);
  }
}

TEST_F(SettingsPageTest, ALanguageIsSpokenFromTheNextFrameOn) {
  Show(kSettingsGamePage);
  Press(ImGuiKey_Enter);
  // The key stays down, as in the first test, so the press alone must change the language and the
  // file.
  SendKey(ImGuiKey_RightArrow, true);  // from automatic to Deutsch
  EXPECT_EQ(StoredOnce([&] { return app_->options.launcher_language == kGerman; }, "launcher_language"), "3");
  SendKey(ImGuiKey_RightArrow, false);
  EXPECT_EQ(app_->strings[text::kTabSettings], std::string("Einstellungen"));
  // 7 is shown as automatic. No frame has passed since, so the row's words are still German.
  app_->options.launcher_language = 7;
  EXPECT_EQ(Find(Rows(AddGameRows), "launcher_language").DisplayText(), "Automatisch (English)");
}

TEST_F(SettingsPageTest, ModsWithoutSettingsAreNotListed) {
  const std::vector<const CategoryInfo*> mods = ListedBeside(CategoryOfPage(kModsToolsPage));
  EXPECT_EQ(std::ranges::count(mods, kModsStagePage, &CategoryInfo::page), 0);
  EXPECT_EQ(mods.size(), 4u);
  // Set directly, such a page gives way to the first one that is listed.
  for (const Page page : {kModsStagePage, Page{8}, Page{9}}) {
    Show(page);
    EXPECT_EQ(app_->page, kModsHighwayPage);
  }
}

TEST_F(SettingsPageTest, SettingsThatDependOnOthersAreLocked) {
  Options& options = app_->options;
  options.ResetHighway();
  options.ResetEffects();
  options.game_toggles[8] = true;
  options.game_choices[8] = 2;

  // The order matters below: row 2 is the perspective, and row 3 depends on it.
  std::vector<SettingRow> rows = Rows(AddHighwayRows);
  ASSERT_EQ(rows.size(), 4u);
  EXPECT_TRUE(rows[3].disabled && rows[3].indented);
  EXPECT_EQ(rows[3].key, "quor_highway_keep_speed");
  // A locked row shows what is in effect, "Off", while the stored value stays true. Once the
  // perspective changes, it says "On" without having been set again.
  EXPECT_EQ(rows[3].DisplayText(), "Off");
  EXPECT_EQ(rows[3].CurrentDescription(), "Only when Highway perspective is not 100 %");
  EXPECT_TRUE(options.game_toggles[8]);
  // The row was made earlier, but applying it changes the options themselves.
  rows[2].apply(1);
  EXPECT_EQ(Rows(AddHighwayRows)[3].DisplayText(), "On");

  // Choice 1 of this switch is off, which locks the row for the strength.
  Find(Rows(AddEffectsRows), "quor_fx_depth_of_field").apply(1);
  const SettingRow strength = Find(Rows(AddEffectsRows), "quor_fx_depth_of_field_strength");
  EXPECT_TRUE(strength.disabled);
  EXPECT_EQ(strength.DisplayText(), "50 %");
  EXPECT_EQ(strength.CurrentDescription(), "Needs Depth of field");
}

TEST_F(SettingsPageTest, ImageFormatsFollowTheScreenAndTheRenderer) {
  Options& options = app_->options;
  const auto format = [&] { return Find(Rows(AddDisplayRows), "format"); };
  options.monitors = {{.size = {3440, 1440}}};
  // 32:9 on a screen of about 21:9. A picture 3440 wide is then some 967 lines high, and the rest
  // of the 1440 is bars.
  options.aspect = 3.5556;
  SettingRow row = format();
  EXPECT_EQ(Texts(row), (ChoiceTexts{"16:9", "21:9", "32:9"}));
  EXPECT_EQ(row.index, 2);
  EXPECT_EQ(row.CurrentDescription(), "Bars above and below.");
  // Choosing the screen's own format stores 0, which follows the screen, and not 21:9 as a number.
  row.apply(1);
  EXPECT_EQ(options.aspect, 0);
  row = format();
  EXPECT_EQ(row.CurrentChoice().badge, "Your screen");
  EXPECT_EQ(row.CurrentDescription(), "Fills the screen.");

  options.velt_renderer = false;
  EXPECT_EQ(Texts(format()), (ChoiceTexts{"16:9", "21:9"}));
  // This screen and renderer leave a single format. The row is locked and still names it.
  options.monitors = {{.size = {1920, 1080}}};
  row = format();
  EXPECT_TRUE(row.disabled);
  EXPECT_EQ(row.DisplayText(), "16:9");
}

TEST_F(SettingsPageTest, DisplayRowsTellWhatTheMonitorGives) {
  Options& options = app_->options;
  options.monitors = {{.name = "Wide", .size = {3440, 1440}}, {.size = {1920, 1080}, .refresh = 144}};
  // There are two monitors, and the row falls back to the second. Stored numbers start at 1, the
  // row's index at 0.
  options.monitor = 9;
  options.frame_rate = 144;
  const SettingRow monitor = Find(Rows(AddDisplayRows), "monitor");
  EXPECT_EQ(Texts(monitor), (ChoiceTexts{"1: Wide — 3440 × 1440", "2: Monitor — 1920 × 1080"}));
  EXPECT_EQ(monitor.index, 1);
  EXPECT_EQ(Find(Rows(AddDisplayRows), "resolution").DisplayText(), "The monitor's (1920 × 1080)");
  EXPECT_EQ(Find(Rows(AddDisplayRows), "fps").CurrentDescription(), "Frames per second limit.");
  // Above the monitor's 144 Hz, V-Sync is what limits the rate. 144 itself got no such hint.
  options.frame_rate = 160;
  EXPECT_EQ(Find(Rows(AddDisplayRows), "fps").CurrentDescription(),
            "With V-Sync on, the monitor's 144 Hz. Turn V-Sync off for this rate.");

  options.window_width = 1600;
  options.window_height = 900;
  monitor.apply(0);
  EXPECT_EQ(options.monitor, 1);
  EXPECT_EQ(options.window_width, 1280);  // the monitor offers no such window: it lists no modes
}

}  // namespace
