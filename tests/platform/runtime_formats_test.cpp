/*
 * Checks how the runtime turns texts and bytes into values and back: flags, the config file, title
 * images, guest paths and achievement files. The inputs are built in memory, and the tests share
 * no state. The parsers are given good input first or alongside, then input with faults, to see
 * what is refused, what is skipped and what is kept. Where there is a writer too, its output is
 * read again and has to give the same result.
 */
#include <gtest/gtest.h>

#include <atomic>

#include "files/toml.h"
#include "formats/achievement_files.h"
#include "formats/config_file.h"
#include "formats/guest_path.h"
#include "rex/flag.h"
#include "rex/system/image_format.h"

using rex::cvar::Describe;

// The cases run in order on three shared values, so a refused text has to leave what the case
// before has set: "fps" and a number too large for 32 bits both leave 120. An integer may have
// letters after it, a floating-point number may not. "True" is taken but means false.
TEST(FlagText, FollowsTheRulesOfItsType) {
  std::atomic<bool> switched{false};
  std::atomic<int32_t> count{7};
  std::atomic<double> rate{60.0};
  const struct {
    rex::cvar::FlagEntry flag;
    const char* text;
    bool taken;
    const char* value;
  } cases[] = {
      {Describe("b", "", "", switched), "yes", true, "true"},
      {Describe("b", "", "", switched), "True", true, "false"},
      {Describe("i", "", "", count), "120fps", true, "120"},
      {Describe("i", "", "", count), "fps", false, "120"},
      {Describe("i", "", "", count), "99999999999", false, "120"},
      {Describe("i", "", "", count), "-3", true, "-3"},
      {Describe("d", "", "", rate), "143.856", true, "143.856000"},
      {Describe("d", "", "", rate), "1.5x", false, "143.856000"},
      {Describe("d", "", "", rate), "", false, "143.856000"},
  };
  for (const auto& [flag, text, taken, value] : cases) {
    EXPECT_EQ(flag.parse(text), taken) << text;
    EXPECT_EQ(flag.format(), value) << text;
  }
}

// The list and the table are left out without a fault, as neither is a top-level value with a
// simple text.
TEST(ConfigFile, GivesTopLevelValuesAsTexts) {
  const rex::formats::ConfigValues expected = {{"b", "true"}, {"d", "0.5"}, {"i", "-5"}, {"t", "x"}};
  std::vector<std::string> faults;
  EXPECT_EQ(rex::formats::ReadConfigValues("b = true\ni = -5\nd = 0.5\nt = 'x'\nlist = [1]\n[table]\nk = 1\n", &faults),
            expected);
  EXPECT_TRUE(faults.empty());
}

TEST(ConfigFile, OneBadLineCostsOnlyItself) {
  using rex::formats::ConfigValues;
  // Expects exactly one fault, which begins with the number of the bad line, and returns the
  // values that were read in spite of it.
  const auto read = [](std::string_view toml, std::string_view fault) {
    std::vector<std::string> faults;
    const ConfigValues values = rex::formats::ReadConfigValues(toml, &faults);
    EXPECT_EQ(faults.size(), 1u);
    if (!faults.empty()) EXPECT_TRUE(faults[0].starts_with(fault)) << faults[0];
    return values;
  };
  // The byte order mark and the CRLF line ends must neither spoil the first key nor shift the line
  // number.
  EXPECT_EQ(read("\xEF\xBB\xBF"
                 "a = 1\r\nmy_note = hello\r\nb = 'x'\r\n",
                 "line 2: "),
            (ConfigValues{{"a", "1"}, {"b", "x"}}));
  // A repeated key is a fault, yet its later value wins.
  EXPECT_EQ(read("a = 1\n\"a\" = 2\n", "line 2: "), (ConfigValues{{"a", "2"}}));
  EXPECT_EQ(read("a = 1\n[=\nb = 2\n[table]\nc = 3\n", "line 2: "), (ConfigValues{{"a", "1"}, {"b", "2"}}));
}

TEST(TitleImage, IsReadAsWrittenAndRefusedWhenDamaged) {
  rex::system::TitleImage image;
  image.title_id = 0x5C2E7A19;
  image.entry_point = 0x821D0000;
  image.name = "Title";
  image.icon = {1, 2, 3};
  image.achievements = {{1, 20, 8, {{"en", "First"}, {"de", "Erster"}}, {{"en", "Done"}}, {{"en", "Do it"}}, {4, 5}}};
  image.sections = {{0x82000000, 16, {6, 7, 8}}};
  const std::vector<uint8_t> file = WriteTitleImage(image);

  std::string error;
  const auto read = rex::system::ReadTitleImage(file, &error);
  ASSERT_TRUE(read) << error;
  // Compares the bytes of a second writing, which covers the fields that the checks below don't
  // name.
  EXPECT_EQ(WriteTitleImage(*read), file);
  EXPECT_EQ(read->achievements.at(0).label.at("de"), "Erster");
  // The size in memory may be larger than the data: here 16 bytes for three that are given.
  EXPECT_EQ(read->sections.at(0).size, 16u);

  for (size_t length = 0; length < file.size(); ++length) {
    EXPECT_FALSE(rex::system::ReadTitleImage(std::span(file).first(length), &error)) << length;
  }
  // The result isn't checked, because damage to a name or an icon can still leave a readable
  // image. What counts is that the reader returns.
  for (size_t place = 0; place + 4 <= file.size(); ++place) {  // lengths and counts that promise too much
    std::vector<uint8_t> damaged = file;
    std::fill_n(damaged.begin() + static_cast<ptrdiff_t>(place), 4, 0xFF);
    rex::system::ReadTitleImage(damaged, &error);
  }
  // 0xFFFFFFF8 + 16 goes past the end of the 32-bit address space.
  image.sections[0].address = 0xFFFFFFF8;
  EXPECT_FALSE(rex::system::ReadTitleImage(WriteTitleImage(image), &error));
}

TEST(GuestPath, RefusesWhatLeavesItsRoot) {
  // Both kinds of slash separate names and a double one counts once. The root is put in lower
  // case, while the names keep theirs.
  const auto path = rex::formats::ParseGuestPath("GAME:\\songs//Songs.dta");
  ASSERT_TRUE(path);
  EXPECT_EQ(path->root, "game");
  EXPECT_EQ(path->names, (std::vector<std::string>{"songs", "Songs.dta"}));
  for (const char* bad : {"songs.dta", ":x", "game:\\..\\x", "game:\\.", "game:\\a\\c:\\x", "game:\\nul.txt",
                          "game:\\x ", "game:\\a\nb"}) {
    EXPECT_FALSE(rex::formats::ParseGuestPath(bad)) << bad;
  }
}

TEST(AchievementFiles, CanBeReadByLaunchers) {
  rex::system::TitleImage image;
  image.achievements = {{7, 20, 8, {{"en", "\"Seven\"\n"}, {"zh-Hant", "七"}}, {}, {}, {1}}};
  const std::string list = rex::formats::WriteAchievementList(image, "5C2E7A19");
  EXPECT_TRUE(files::ParseToml(list));
  EXPECT_NE(list.find("icon = \"5C2E7A19/7.png\"\n[achievements.label]\nen = \"\\\"Seven\\\"\\n\"\nzh-Hant = \"七\""),
            std::string::npos)
      << list;

  // "007" is number 7, a name that is no number is skipped, and a time of the wrong type becomes 0
  // without losing the unlock.
  const auto unlocks =
      rex::formats::ReadUnlocks("[unlocked.007]\nfiletime = 1000.0\n[unlocked.x]\n[unlocked.9]\nfiletime = 'x'\n");
  EXPECT_EQ(unlocks, (rex::formats::Unlocks{{7, 1000}, {9, 0}}));
  EXPECT_EQ(rex::formats::ReadUnlocks(rex::formats::WriteUnlocks(*unlocks)), unlocks);
}
