#include <gtest/gtest.h>

#include <atomic>
#include <cstring>

#include "files/toml.h"
#include "formats/achievement_files.h"
#include "formats/config_file.h"
#include "formats/content_package.h"
#include "formats/guest_path.h"
#include "rex/flag.h"
#include "rex/system/image_format.h"
#include "tests/platform/package_builder.h"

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
  const rex::formats::ConfigValues expected = {{"b", "true"}, {"d", "0.5"}, {"i", "-5"}, {"t", "x"}};
  std::vector<std::string> faults;
  EXPECT_EQ(rex::formats::ReadConfigValues("b = true\ni = -5\nd = 0.5\nt = 'x'\nlist = [1]\n[table]\nk = 1\n", &faults),
            expected);
  EXPECT_TRUE(faults.empty());
}

TEST(ConfigFile, OneBadLineCostsOnlyItself) {
  using rex::formats::ConfigValues;
  const auto read = [](std::string_view toml, std::string_view fault) {
    std::vector<std::string> faults;
    const ConfigValues values = rex::formats::ReadConfigValues(toml, &faults);
    EXPECT_EQ(faults.size(), 1u);
    if (!faults.empty()) EXPECT_TRUE(faults[0].starts_with(fault)) << faults[0];
    return values;
  };
  EXPECT_EQ(read("\xEF\xBB\xBF"
                 "a = 1\r\nmy_note = hello\r\nb = 'x'\r\n",
                 "line 2: "),
            (ConfigValues{{"a", "1"}, {"b", "x"}}));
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

TEST(GuestPath, RefusesWhatLeavesItsRoot) {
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

  const auto unlocks =
      rex::formats::ReadUnlocks("[unlocked.007]\nfiletime = 1000.0\n[unlocked.x]\n[unlocked.9]\nfiletime = 'x'\n");
  EXPECT_EQ(unlocks, (rex::formats::Unlocks{{7, 1000}, {9, 0}}));
  EXPECT_EQ(rex::formats::ReadUnlocks(rex::formats::WriteUnlocks(*unlocks)), unlocks);
}

namespace {

std::optional<rex::formats::ContentPackage> OpenBytes(const std::string& bytes, std::string* error) {
  const auto read = [&bytes](uint64_t offset, std::span<uint8_t> to) {
    if (offset + to.size() > bytes.size()) return false;
    std::memcpy(to.data(), bytes.data() + offset, to.size());
    return true;
  };
  return rex::formats::ContentPackage::Open(read, bytes.size(), error);
}

std::string Numbered(size_t size) {
  std::string text(size, '\0');
  for (size_t i = 0; i < size; ++i) text[i] = static_cast<char>(i ^ i >> 8 ^ i >> 16);
  return text;
}

}  // namespace

TEST(ContentPackage, ReadsFilesAcrossHashTables) {
  const std::string scattered = Numbered(200 * 4096 + 17), straight = Numbered(5000);
  for (const bool two_tables : {false, true}) {
    const std::string bytes =
        PackageBuilder(two_tables)
            .Build({{"songs", "", 0xFFFF, true}, {"a.dta", scattered, 0}, {"b.bin", straight, 0xFFFF, false, true}});
    std::string error;
    const auto package = OpenBytes(bytes, &error);
    ASSERT_TRUE(package) << error;
    EXPECT_EQ(package->title_id(), 0x5C2E7A19u);
    EXPECT_EQ(package->display_name(), u"Pack");
    ASSERT_EQ(package->files().size(), 3u);
    EXPECT_EQ(package->files()[1].path, (std::vector<std::string>{"songs", "a.dta"}));
    for (const auto& [index, content] : {std::pair(1, &scattered), std::pair(2, &straight)}) {
      std::string read(content->size() + 10, '\0');
      const std::span<uint8_t> to(reinterpret_cast<uint8_t*>(read.data()), read.size());
      EXPECT_EQ(package->Read(package->files()[index], 0, to), content->size());
      read.resize(content->size());
      EXPECT_EQ(read, *content);
      EXPECT_EQ(package->Read(package->files()[index], 4090, to.first(10)), 10u);
      EXPECT_EQ(read.substr(0, 10), content->substr(4090, 10));
    }
  }
}

TEST(ContentPackage, RefusesDamage) {
  const std::vector<PackagedEntry> sound = {{"a", Numbered(9000)}};
  const std::string bytes = PackageBuilder(false).Build(sound);
  constexpr size_t kTable = PackageBuilder::kDataStart + 4096;  // the first data block
  const struct {
    const char* what;
    size_t offset;
    std::string_view change;
  } cases[] = {
      {"magic", 0, "PACK"},
      {"data far behind the end", 0x340, "\x7F"},
      {"a file table of 65,535 blocks", 0x37C, "\xFF\xFF"},
      {"a file larger than the package", kTable + 52, "\x7F"},
      {"a first block behind the end", kTable + 49, "\x7F"},
      {"a file in no folder", kTable + 50, std::string_view("\0\5", 2)},
      {"a name that leaves the folder", kTable, "/"},
  };
  std::string error;
  EXPECT_TRUE(OpenBytes(bytes, &error)) << error;
  for (const auto& [what, offset, change] : cases) {
    std::string damaged = bytes;
    damaged.replace(offset, change.size(), change);
    EXPECT_FALSE(OpenBytes(damaged, &error)) << what;
  }
  std::string looped = bytes;  // the chain of "a" ends too early: its second block is the last
  for (size_t block = 0; block < 7; ++block)
    looped.replace(PackageBuilder::kDataStart + block * 24 + 21, 3, "\xFF\xFF\xFF");
  EXPECT_FALSE(OpenBytes(looped, &error));
  for (size_t length = 0; length < bytes.size(); length += 1000) OpenBytes(bytes.substr(0, length), &error);
  for (size_t place = 0x340; place < bytes.size(); place += place < 0x400 || place / 64 == kTable / 64 ? 1 : 997) {
    std::string damaged = bytes;
    damaged[place] = static_cast<char>(0xFF);
    OpenBytes(damaged, &error);  // whatever it says, it must not run astray
  }
}
