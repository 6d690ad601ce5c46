/*
 * Opens and reads packages that exist in memory alone: PackageBuilder makes the bytes, and
 * OpenBytes hands them to ContentPackage::Open through a reading function. The placing of blocks
 * is checked first, on a bare header. Then files are read back across hash tables, and last a
 * sound package is damaged in many places, which has to end in a refusal or at least without a
 * crash.
 */
#include "files/content_package.h"

#include <gtest/gtest.h>

#include <cstring>

#include "tests/support/package_builder.h"

namespace {

// The reading function refuses whatever reaches beyond the bytes, so a damaged offset shows up as
// a failed read. It holds the string by reference, so the string has to outlive the package.
std::optional<files::ContentPackage> OpenBytes(const std::string& bytes, std::string* error) {
  const auto read = [&bytes](uint64_t offset, std::span<uint8_t> to) {
    if (offset + to.size() > bytes.size()) return false;
    std::memcpy(to.data(), bytes.data() + offset, to.size());
    return true;
  };
  return files::ContentPackage::Open(read, bytes.size(), error);
}

// Makes blocks that can be told apart. Byte 4096, the first of block 1, is 0 ^ 0x10 ^ 0 = 0x10,
// and no two of the first 256 blocks begin with the same byte, so a block read from the wrong
// place is noticed.
std::string Numbered(size_t size) {
  std::string text(size, '\0');
  for (size_t i = 0; i < size; ++i) text[i] = static_cast<char>(i ^ i >> 8 ^ i >> 16);
  return text;
}

}  // namespace

TEST(PackageBlocks, LieBetweenTheirHashTables) {
  struct Place {
    uint32_t block;
    uint64_t data, hashes;
  };
  const auto check = [](bool two_tables, std::initializer_list<Place> places) {
    std::vector<uint8_t> header(files::PackageBlocks::kHeaderSize);
    header[0x37B] = two_tables ? 0 : 1;
    const files::PackageBlocks blocks(nullptr, header);
    for (const auto& [block, data, hashes] : places) {
      EXPECT_EQ(blocks.OffsetOf(block), data * 4096) << block << (two_tables ? " of two" : " of one");
      EXPECT_EQ(blocks.HashTableOf(block), hashes * 4096) << block << (two_tables ? " of two" : " of one");
    }
  };
  // Places count in blocks of 4096 bytes. A hash table covers 170 blocks, so before block 170 lie
  // two such tables and one of the level above: 170 + 3 = 173. Before block 28900, which is 170 *
  // 170, there are 171 + 2 + 1 = 174, and with two copies of each table 348.
  check(false, {{0, 1, 0}, {169, 170, 0}, {170, 173, 172}, {340, 344, 343}, {28900, 29074, 29073}});
  check(true, {{0, 2, 0}, {169, 171, 0}, {170, 176, 174}, {340, 348, 346}, {28900, 29248, 29246}});
}

TEST(ContentPackage, ReadsFilesAcrossHashTables) {
  // 200 * 4096 + 17 bytes take 201 blocks, more than the 170 of one hash table, and leave the last
  // block nearly empty.
  const std::string scattered = Numbered(200 * 4096 + 17), straight = Numbered(5000);
  for (const bool two_tables : {false, true}) {
    // The number after the content is the index of the entry's folder, with 0xFFFF for the root:
    // a.dta lies in entry 0, songs.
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
      // Ten bytes more than the file has, so that Read must stop at the file's end and return its
      // size rather than the buffer's.
      std::string read(content->size() + 10, '\0');
      const std::span<uint8_t> to(reinterpret_cast<uint8_t*>(read.data()), read.size());
      EXPECT_EQ(package->Read(package->files()[index], 0, to), content->size());
      read.resize(content->size());
      EXPECT_EQ(read, *content);
      // Bytes 4090 to 4099 take six from the first block and four from the second.
      EXPECT_EQ(package->Read(package->files()[index], 4090, to.first(10)), 10u);
      EXPECT_EQ(read.substr(0, 10), content->substr(4090, 10));
    }
  }
}

TEST(ContentPackage, RefusesDamage) {
  const std::vector<PackagedEntry> sound = {{"a", Numbered(9000)}};
  const std::string bytes = PackageBuilder(false).Build(sound);
  constexpr size_t kTable = PackageBuilder::kDataStart + 4096;  // the first data block
  // Offsets from kTable lie in the first entry of the file table: the name at its start, the first
  // block up to byte 49, the folder at 50 and the size from 52. The table has a single entry, so
  // folder 5 doesn't exist.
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
  // The undamaged package must open, or the refusals below would prove nothing.
  EXPECT_TRUE(OpenBytes(bytes, &error)) << error;
  for (const auto& [what, offset, change] : cases) {
    std::string damaged = bytes;
    damaged.replace(offset, change.size(), change);
    EXPECT_FALSE(OpenBytes(damaged, &error)) << what;
  }
  std::string looped = bytes;  // the chain of "a" ends too early: its second block is the last
  // Hash entries are 24 bytes long and end with the number of the next block, where 0xFFFFFF ends
  // a chain. 9000 bytes need three blocks, so a chain that ends before them must be refused.
  for (size_t block = 0; block < 7; ++block)
    looped.replace(PackageBuilder::kDataStart + block * 24 + 21, 3, "\xFF\xFF\xFF");
  EXPECT_FALSE(OpenBytes(looped, &error));
  // Packages cut short may fail in whatever way they like; what counts is that Open returns.
  for (size_t length = 0; length < bytes.size(); length += 1000) OpenBytes(bytes.substr(0, length), &error);
  // From 0x340 to 0x3FF each byte is damaged in a package of its own. Steps of 997 behind that
  // keep the test short.
  for (size_t place = 0x340; place < bytes.size(); place += place < 0x400 || place / 64 == kTable / 64 ? 1 : 997) {
    std::string damaged = bytes;
    damaged[place] = static_cast<char>(0xFF);
    OpenBytes(damaged, &error);  // whatever it says, it must not run astray
  }
}
