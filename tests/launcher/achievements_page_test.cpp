/*
 * Draws the achievements page in a real window and drives it with mouse and keys, as one long
 * session whose steps build on each other. The list is made by hand with secrets, locked and
 * unlocked entries; the expectations read the page's filter, selection and set of revealed ids.
 * The selection is an index into the whole list, whatever the filter hides, while the revealed set
 * holds ids.
 */
#include <gtest/gtest.h>

#include <memory>

#include "launcher/app.h"
#include "launcher/pages/achievements_page.h"
#include "launcher/texts/texts.h"
#include "tests/launcher/kit_window.h"
#include "tests/support/temporary_folder.h"

using namespace launcher;

namespace {

constexpr ImVec2 kSize{1280.0f, 760.0f};
// Points inside the first two cards at this window size and at scale 1; if the page's layout
// moves, they must move with it.
constexpr ImVec2 kFirstCard{200.0f, 215.0f};
constexpr ImVec2 kSecondCard{500.0f, 215.0f};

Achievement Make(uint32_t id, int32_t flags, int64_t unlock_time) {
  Achievement achievement{.id = id, .gamerscore = 25, .flags = flags};
  achievement.label = "Achievement number " + std::to_string(id) + " with a name that needs two lines";
  achievement.description = "What it is for";
  achievement.unachieved_description = "How to get it";
  achievement.unlock_time = unlock_time;
  // The id sets the grey of the icon, so neighbouring cards can be told apart in a picture.
  achievement.icon_pixels.assign(64 * 64 * 4, static_cast<uint8_t>(60 + 20 * id));
  achievement.icon_width = achievement.icon_height = 64;
  return achievement;
}

}  // namespace

TEST(AchievementsPage, ShowsRevealsAndFilters) {
  KitWindow window(1280, 760, 1.0f);
  ASSERT_TRUE(window.IsReady());
  TemporaryFolder folder;
  Options options;
  // Settings go to the temporary folder instead of a player's own.
  options.path = (folder / "quor_options.toml").wstring();
  App app(std::move(options), kEnglish);
  app.setup_page = false;
  app.profiles_loaded = true;
  AchievementList list;
  // A secret, one that shows while it is locked, and one unlocked at an unknown time.
  list.items = {Make(1, 0, 0), Make(2, 8, 0), Make(3, 8, 1), Make(4, 0, 133540992000000000)};
  // Ids that can be divided by three are secrets; the others show while they are locked.
  for (uint32_t id = 5; id < 30; ++id) list.items.push_back(Make(id, id % 3 ? 8 : 0, 0));
  list.unlocked_count = 2;
  list.unlocked_gamerscore = 50;
  list.total_gamerscore = 25 * static_cast<int32_t>(list.items.size());
  app.achievements = std::move(list);
  // One slot for each achievement, empty because no texture has been made.
  app.achievement_icons.assign(app.achievements->items.size(), nullptr);
  app.SetPage(kAchievementsPage, true);

  const auto frames = [&](int count) {
    for (int i = 0; i < count; ++i) window.Frame([&] { app.Draw(kSize); });
  };
  const auto click = [&](ImVec2 position) {
    // The position gets a frame of its own, so the page knows what is under the mouse before the
    // button goes down.
    SendMouse(position), frames(1);
    for (const bool down : {true, false}) SendLeftButton(down), frames(2);
  };
  const auto press = [&](ImGuiKey key) {
    for (const bool down : {true, false}) SendKey(key, down), frames(2);
  };
  // Outside the window, so that the mouse touches no card.
  SendMouse({-1000, -1000});
  frames(3);
  if (const char* pictures = std::getenv("QUOR_PICTURES")) {
    frames(30);
    window.SavePicture(std::string(pictures) + "/achievements.png");
  }
  // Index 2 is the achievement with id 3, whose unlock time of 1 means unknown.
  EXPECT_EQ(app.achievements_page.selected, 2u) << "unlocked ones come first, and the page begins there";
  press(ImGuiKey_F);
  EXPECT_EQ(app.achievements_page.filter, AchievementFilter::kUnlocked);
  press(ImGuiKey_F);
  EXPECT_EQ(app.achievements_page.filter, AchievementFilter::kLocked);
  EXPECT_EQ(app.achievements_page.selected, 0u);

  // The mouse selects first and reveals then; the second card is no secret.
  click(kSecondCard);
  EXPECT_EQ(app.achievements_page.selected, 1u);
  // Coming from the second card this click only selects. The next one reveals and the one after
  // hides again.
  click(kFirstCard);
  EXPECT_TRUE(app.achievements_page.revealed.empty());
  click(kFirstCard);
  EXPECT_EQ(app.achievements_page.revealed, std::set<uint32_t>{1});
  click(kFirstCard);
  EXPECT_TRUE(app.achievements_page.revealed.empty());
  // One press on a focused card does it.
  SendMouse({-1000, -1000});
  // Right and back again puts the keyboard's focus on the first card.
  press(ImGuiKey_RightArrow);
  press(ImGuiKey_LeftArrow);
  ASSERT_EQ(app.achievements_page.selected, 0u);
  press(ImGuiKey_Enter);
  EXPECT_EQ(app.achievements_page.revealed, std::set<uint32_t>{1});
  EXPECT_EQ(app.achievements_page.focus_kind, FocusedSecret::kRevealed);
  for (int filter = 0; filter < 2; ++filter) press(ImGuiKey_F);  // to the unlocked ones: it isn't among them
  // The focused card has left the page, and the focus must have found another item.
  EXPECT_NE(ui::FocusedItem(), 0u);

  // Nothing to show in a filter: the whole list's first one stays in the line below.
  for (Achievement& achievement : app.achievements->items) achievement.unlock_time = 0;
  app.achievements->unlocked_count = 0;
  app.achievements_page.filter = AchievementFilter::kUnlocked;
  // A selection that the empty filter can't show; drawing has to bring it back to 0.
  app.achievements_page.selected = 7;
  frames(2);
  EXPECT_EQ(app.achievements_page.selected, 0u);
  // The page must also draw when the list is gone while it is open.
  app.achievements.reset();
  frames(2);
  // Called while the window that drew the textures still exists.
  app.ReleaseTextures();
}
