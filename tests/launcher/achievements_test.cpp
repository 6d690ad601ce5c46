/*
 * Covers what the launcher reads from files around a game: the achievement list with its texts,
 * icons and unlocks, the title's picture inside a package, dates in a language's order, the place
 * of user data, and the game that a song list names. The inputs are written into temporary folders
 * or given as text, with broken entries between good ones, so it shows that one bad entry doesn't
 * spoil its neighbours.
 */
#include "launcher/content/achievements.h"

#include <gtest/gtest.h>
#include <windows.h>

#include "launcher/content/content_folders.h"
#include "launcher/content/disc_image.h"
#include "tests/support/package_builder.h"
#include "tests/support/temporary_folder.h"

using namespace launcher;

TEST(Achievements, TextsUnlocksAndIconsAreChosenWithCare) {
  TemporaryFolder folder;
  const Image icon{std::vector<uint8_t>(16, 255), 2, 2};
  // The list's folder has to exist before the picture is written into it.
  WriteBytes(folder / "list/keep", "");
  ASSERT_TRUE(WritePng((folder / "list" / "in.png").wstring(), icon));
  ASSERT_TRUE(WritePng((folder / "out.png").wstring(), icon));
  // An absolute path to a picture that can be read, so only its place can be the reason for
  // leaving it out.
  const std::string outside = (folder / "out.png").string();
  // The file is named after the title id in hexadecimal. The last element, a bare 3, is no table
  // and is skipped.
  WriteBytes(folder / "list/5C2E7A19.info.toml",
             "default_language = \"de\"\n"
             "achievements = [\n"
             " {id = 7, gamerscore = 10.0, flags = 8, label = {en = \"E\", de = \"D\"}, icon = \"in.png\"},\n"
             " {id = 8, gamerscore = 10.5, label = {ja = \"J\"}, icon = \"../out.png\"},\n"
             " {id = 9, gamerscore = 5, label = {en = \"E\", fr = \"F\"}, icon = '" +
                 outside +
                 "'},\n"
                 " 3 ]\n");
  // 7 was unlocked at an unknown time. The key 008 isn't taken for 8, which therefore stays
  // locked.
  WriteBytes(folder / "unlocks.toml",
             "[unlocked]\n7 = {filetime = 0}\n008 = {filetime = 5}\n9 = {filetime = 133540000000000000}\n");
  const auto list =
      ReadAchievementList((folder / "list").wstring(), 0x5C2E7A19, (folder / "unlocks.toml").wstring(), 4);
  ASSERT_TRUE(list);
  ASSERT_EQ(list->items.size(), 3u);
  // Language 4 is French. The first has no French text and falls back on the list's default
  // language, the second has neither and takes the one it has, and the third has French.
  EXPECT_EQ(list->items[0].label, "D");
  EXPECT_EQ(list->items[1].label, "J");
  EXPECT_EQ(list->items[2].label, "F");
  // A file time of 0 becomes 1, because 0 means locked.
  EXPECT_EQ(list->items[0].unlock_time, 1);
  EXPECT_EQ(list->items[1].unlock_time, 0);
  EXPECT_EQ(list->items[0].icon_width, 2);
  // Neither a relative path that leaves the list's folder nor an absolute one gives an icon.
  EXPECT_TRUE(list->items[1].icon_pixels.empty());
  EXPECT_TRUE(list->items[2].icon_pixels.empty());
  // 10 + 5: a score of 10.5 is no whole number and adds nothing.
  EXPECT_EQ(list->total_gamerscore, 15);
  EXPECT_EQ(list->unlocked_gamerscore, 15);
  EXPECT_EQ(list->unlocked_count, 2);
  EXPECT_FALSE(ReadAchievementList(folder.path().wstring(), 0x5C2E7A19, L"", 1));
}

// The game's own file for its picture is a package without content.
TEST(Achievements, TheTitlesPictureComesOutOfItsPackage) {
  TemporaryFolder folder;
  // Makes a picture one pixel high; its width tells later which of the two was shown.
  const auto picture = [&](int32_t width) {
    const std::filesystem::path file = folder / "picture.png";
    EXPECT_TRUE(WritePng(file.wstring(), {std::vector<uint8_t>(4 * width, 255), width, 1}));
    return ReadBytes(file);
  };
  const std::string title = picture(3), content = picture(2);
  // Each picture has 16,384 bytes of room. A title picture that is cut to 8 bytes or claims 16,385
  // gives way to the content's. The second room ends at 0x571A + 0x4000 = 0x971A, and a file that
  // is one byte shorter shows nothing.
  const struct {
    size_t title_size;
    size_t file_size;
    int32_t width;  // of what is shown; 0: nothing
  } cases[] = {{title.size(), 0x971A, 3}, {8, 0x971A, 2}, {16385, 0x971A, 2}, {title.size(), 0x9719, 0}};
  WriteBytes(folder / "assets/default.xex", "");
  for (const auto& [title_size, file_size, width] : cases) {
    PackageBuilder package(false);
    package.PutBig(0x1712, content.size(), 4);
    package.PutBig(0x1716, title_size, 4);
    package.Put(0x171A, content);
    package.Put(0x571A, title);
    // Cuts the package to the length under test.
    WriteBytes(folder / "assets/nxeart", package.bytes.substr(0, file_size));
    const auto shown = ReadTitleImage(folder.path().wstring());
    EXPECT_EQ(shown ? shown->image.width : 0, width) << title_size << ", " << file_size;
  }
}

TEST(Achievements, DatesFollowTheLanguage) {
  const uint64_t fifth_of_march = 133540992000000000;  // 2024, at noon
  // Language 3 writes the day first with dots, 1 the month first, and 6 the day first with
  // slashes.
  EXPECT_EQ(FormatDate(fifth_of_march, 3), "05.03.2024");
  EXPECT_EQ(FormatDate(fifth_of_march, 1), "03/05/2024");
  EXPECT_EQ(FormatDate(fifth_of_march, 6), "05/03/2024");
  // 1 stands for an unknown time and gives no text.
  EXPECT_EQ(FormatDate(1, 1), "");
}

TEST(ContentFolders, UserDataLiesBesideTheLauncher) {
  TemporaryFolder folder;
  const std::wstring exe_folder = folder.path().wstring();
  EXPECT_EQ(UserDataFolder(exe_folder), exe_folder + L"\\userdata");
  // is_empty throws for a folder that doesn't exist, so this also shows that the folder was made.
  EXPECT_TRUE(std::filesystem::is_empty(folder / "userdata"));
  EXPECT_EQ(TurnedOnFilePath(exe_folder),
            exe_folder + L"\\userdata\\0000000000000000\\5C2E7A19\\Disabled DLC\\turned on by the player.txt");
}

TEST(ContentFolders, SongListsNameTheirGame) {
  // The name has to follow game_origin directly after an opening bracket, as a whole word, in
  // either case and with or without quotes. A semicolon hides the rest of its line only, and the
  // text may end without the closing bracket.
  const struct {
    const char* text;
    bool expected;
  } cases[] = {
      {"(song (game_origin velloran))", true},
      {"( \n game_origin \t 'VELLORAN'", true},
      {"(game_origin other) (game_origin \"velloran\")", true},
      {"(game_origin velloran", true},
      {"(game_origin velloran2)", false},
      {"(game_origin vellora)", false},
      {"(game_origin_velloran)", false},
      {"game_origin velloran", false},
      {"; (game_origin velloran)", false},
      {"; a comment\n(game_origin velloran)", true},
      {"; (game_origin another) (game_origin velloran)", false},
      {"(game_origin another) ; (game_origin velloran)", false},
      {"; (game_origin another)\n(game_origin velloran)", true},
      {"(game_orig", false},
  };
  for (const auto& test : cases) EXPECT_EQ(HasGameOrigin(test.text, "velloran"), test.expected) << test.text;

  // What a package whose block names itself as the next one gives: it must not take minutes.
  std::string endless;
  while (endless.size() < 16 << 20) endless += "(game_origin another)";
  // Nearly 800,000 entries that don't match: searching again from the start for each one would
  // take far too long.
  EXPECT_FALSE(HasGameOrigin(endless, "velloran"));
  // The match stands at the very end, so the search may not give up after some amount of text
  // either.
  EXPECT_TRUE(HasGameOrigin(endless + "(game_origin velloran)", "velloran"));
}
