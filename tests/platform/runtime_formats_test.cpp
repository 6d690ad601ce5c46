#include <gtest/gtest.h>

#include <atomic>

#include "formats/config_file.h"
#include "rex/flag.h"
#include "rex/system/image_format.h"

using rex::cvar::Describe;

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

TEST(ConfigFile, GivesTopLevelValuesAsTexts) {
  const auto values = rex::formats::ReadConfigValues("b = true\ni = -5\nd = 0.5\nt = 'x'\nlist = [1]\n[table]\nk = 1\n");
  ASSERT_TRUE(values);
  const rex::formats::ConfigValues expected = {{"b", "true"}, {"d", "0.5"}, {"i", "-5"}, {"t", "x"}};
  EXPECT_EQ(*values, expected);
  std::string error;
  EXPECT_FALSE(rex::formats::ReadConfigValues("a = 1\nb = = 2\n", &error));
  EXPECT_NE(error.find("line 2"), std::string::npos) << error;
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
  EXPECT_EQ(WriteTitleImage(*read), file);
  EXPECT_EQ(read->achievements.at(0).label.at("de"), "Erster");
  EXPECT_EQ(read->sections.at(0).size, 16u);

  for (size_t length = 0; length < file.size(); ++length) {
    EXPECT_FALSE(rex::system::ReadTitleImage(std::span(file).first(length), &error)) << length;
  }
  for (size_t place = 0; place + 4 <= file.size(); ++place) {  // lengths and counts that promise too much
    std::vector<uint8_t> damaged = file;
    std::fill_n(damaged.begin() + static_cast<ptrdiff_t>(place), 4, 0xFF);
    rex::system::ReadTitleImage(damaged, &error);
  }
  image.sections[0].address = 0xFFFFFFF8;
  EXPECT_FALSE(rex::system::ReadTitleImage(WriteTitleImage(image), &error));
}
