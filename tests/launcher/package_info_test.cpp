/*
 * Builds content packages in memory and checks what ReadPackageInfo makes of them: titles, id,
 * size and the text of the song list. PackageBuilder makes the bytes, a test may change or cut
 * them, and ReaderOf offers them through the callback by which the parser asks for its data. Files
 * of the wrong kind must be refused, while a list that breaks off still yields its beginning. The
 * last test damages thousands of packages at random and asks only that reading ends within a
 * bounded size.
 */
#include "launcher/content/package_info.h"

#include <gtest/gtest.h>

#include <cstring>
#include <random>

#include "tests/support/package_builder.h"

namespace launcher {
namespace {

// Reads past the end fail, and every byte that is read exists: the sanitizers see to the rest.
files::ReadBytes ReaderOf(const std::string& bytes) {
  // Keeps a reference, so the string has to outlive the reader. A temporary passed in place lives
  // to the end of the full expression, which is why the calls below read at once.
  return [&bytes](uint64_t offset, std::span<uint8_t> to) {
    // The offset is compared first; otherwise the subtraction could wrap round to a huge number
    // and let the read through.
    if (offset > bytes.size() || to.size() > bytes.size() - offset) return false;
    std::memcpy(to.data(), bytes.data() + offset, to.size());
    return true;
  };
}

// More than 100 blocks of 4096 bytes with numbered songs, so a block that is missing or out of
// order shows. The last entry shows that the end was reached.
std::string LongSongList() {
  std::string text;
  for (int song = 0; text.size() < 100 * 4096; ++song)
    text += "(song_" + std::to_string(song) + " (name \"A song\"))\n";
  return text + "(last (game_origin velloran))";
}

TEST(PackageInfo, HasTheWholeSongListOfBothLayouts) {
  const std::string songs = LongSongList();
  for (const bool two_tables : {false, true}) {
    PackageBuilder builder(two_tables);
    // More than 32 bits can hold, so a reader that takes only half of the field finds the wrong
    // size.
    builder.PutBig(0x34C, uint64_t{5} << 32, 8);
    // The title's name is big-endian UTF-16, and its two trailing spaces must be gone from the
    // result. The length is given because of the zero bytes.
    builder.Put(0x1691, std::string_view("\0G\0\xE4\0 \0 ", 8));
    // The list's blocks lie apart, so that the last ones are far behind the second hash table.
    const std::string bytes = builder.Build({{"other", "", 0xFFFF, true},
                                             {"songs.dta", "of another folder", 0},
                                             {"SONGS", "", 0xFFFF, true},
                                             {"Songs.DTA", songs, 2}});
    ASSERT_GT(bytes.size(), 200u * 4096);
    const auto info = ReadPackageInfo(ReaderOf(bytes));
    ASSERT_TRUE(info);
    EXPECT_EQ(info->title, "Pack");
    EXPECT_EQ(info->title_id, 0x5C2E7A19u);
    EXPECT_EQ(info->title_name, "G\u00E4");
    EXPECT_EQ(info->content_size, uint64_t{5} << 32);
    EXPECT_TRUE(info->song_list == songs);

    // The cut falls within the list, so the part that is read must be a true beginning of it,
    // neither empty nor whole.
    const std::string cut = bytes.substr(0, 150 * 4096);
    const std::string part = ReadPackageInfo(ReaderOf(cut))->song_list;
    EXPECT_TRUE(!part.empty() && part.size() < songs.size() && songs.starts_with(part)) << "keeps what can be read";
  }
}

TEST(PackageInfo, IsOnlyThereForDownloadableContent) {
  const std::string bytes = PackageBuilder(false).Build({{"songs", "", 0xFFFF, true}, {"songs.dta", "(a)", 0}});
  const auto changed = [&bytes](size_t at, std::string_view change) {
    std::string copy = bytes;
    return copy.replace(at, change.size(), change);
  };
  EXPECT_EQ(ReadPackageInfo(ReaderOf(bytes))->song_list, "(a)");
  // The last field that is needed begins at 0x1691 and has 128 bytes: 5777 + 128 = 5905. One byte
  // less and the header is incomplete.
  EXPECT_TRUE(ReadPackageInfo(ReaderOf(bytes.substr(0, 5905))));
  EXPECT_FALSE(ReadPackageInfo(ReaderOf(bytes.substr(0, 5904))));
  EXPECT_FALSE(ReadPackageInfo(ReaderOf(changed(0, "LIVF"))));
  EXPECT_FALSE(ReadPackageInfo(ReaderOf(changed(0x347, "\1")))) << "a saved game";
  EXPECT_EQ(ReadPackageInfo(ReaderOf(changed(0x3AC, "\1")))->song_list, "") << "its files lie beside it";
  // The first language that has a name.
  const std::string other_language = changed(0x411, std::string(8, '\0')).replace(0x411 + 3 * 128, 4, "\0B\0b", 4);
  EXPECT_EQ(ReadPackageInfo(ReaderOf(other_language))->title, "Bb");
}

TEST(PackageInfo, SurvivesDamage) {
  const std::string sound = PackageBuilder(true).Build({{"songs", "", 0xFFFF, true},
                                                        {"songs.dta", LongSongList().substr(0, 5 * 4096), 0},
                                                        {"b", "b", 0xFFFF, false, true}});
  // The first block of data begins with the hashes, and the file table lies two blocks behind
  // them, as this layout has two tables.
  constexpr size_t kTable = PackageBuilder::kDataStart + 2 * 4096, kHashes = PackageBuilder::kDataStart;
  std::mt19937 random(24);
  const auto below = [&random](size_t limit) { return random() % limit; };
  for (int round = 0; round < 10000; ++round) {
    std::string bytes = sound;
    for (size_t changes = 1 + below(6); changes > 0; --changes) {
      // Where it hurts most: the header's numbers, the file table and the chains of blocks.
      constexpr std::pair<size_t, size_t> kPlaces[] = {{0x340, 0x80}, {kTable, 200}, {kHashes, 24 * 20}};
      const auto [start, length] = kPlaces[below(std::size(kPlaces))];
      // One time in three the byte becomes 0xFF, which makes numbers as large as they go and block
      // numbers that lead far outside.
      bytes[start + below(length)] = static_cast<char>(below(3) == 0 ? 0xFF : random());
    }
    if (below(4) == 0) bytes.resize(below(bytes.size()));
    // A package that is refused counts as an empty list. For the others the limit also means that
    // a chain of blocks that leads back into itself must come to an end.
    EXPECT_LE(ReadPackageInfo(ReaderOf(bytes)).value_or(PackageInfo()).song_list.size(), 16u << 20);
  }
}

}  // namespace
}  // namespace launcher
