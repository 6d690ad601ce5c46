/*
 * Lists volumes held in memory and checks which ones ListDiscVolume takes, what it reports and how
 * much it reads. ImageOf has the writer lay out a volume, a test may then change its bytes or its
 * base, and Image::List hands it over through a read callback, so no file is needed. The last test
 * turns to Crc32 and XexTitleId, which work on plain bytes.
 */
#include "launcher/content/disc_volume.h"

#include <gtest/gtest.h>

#include <cstring>
#include <random>

#include "tools/disc_image/disc_image_writer.h"

using namespace launcher;

namespace {

// A volume somewhere in an otherwise empty image.
struct Image {
  std::vector<uint8_t> volume;
  uint64_t base = 0;
  uint64_t bytes_read = 0;

  // The callback holds this image's address and the size is fixed here, so a source must not
  // outlive the image, and a change to base or volume needs a new one.
  DiscSource Source() {
    return {base + volume.size(), [this](uint64_t offset, void* bytes, size_t count) {
              bytes_read += count;
              std::memset(bytes, 0, count);
              if (offset < base) return true;
              // The first half keeps the subtraction in the second from wrapping around. With a
              // volume of 100 bytes, a read of 20 at 90 fails, as 10 are left.
              if (offset - base > volume.size() || count > volume.size() - (offset - base)) return false;
              std::memcpy(bytes, volume.data() + (offset - base), count);
              return true;
            }};
  }
  DiscResult List(DiscListing& listing) { return ListDiscVolume(Source(), listing); }
};

Image ImageOf(std::vector<tools::DiscFile> files) { return {tools::WriteDiscVolume(files)}; }

std::vector<std::string> Names(const DiscListing& listing) {
  std::vector<std::string> names;
  for (const DiscEntry& file : listing.files) names.push_back(file.path);
  return names;
}

std::string Levels(int count) {
  std::string path;
  for (int level = 0; level < count; ++level) path += "d/";
  return path;
}

}  // namespace

TEST(DiscVolume, ListsTheSameAtEveryPlace) {
  // In the tree, c is the root, with the folder b to its left and a to the left of b. The byte E9
  // comes out as UTF-8, and the sizes add up to 3 + 1 + 0 + 2 + 1 = 7.
  Image image = ImageOf({{"a", {1, 2, 3}}, {"b/x", {4}}, {"b/y", {}}, {"c", {5, 6}}, {"caf\xE9", {7}}});
  for (const uint64_t base : {0x0ull, 0x0FD90000ull, 0x02080000ull, 0x18300000ull}) {
    image.base = base;
    DiscListing listing;
    ASSERT_EQ(image.List(listing), kDiscListed) << base;
    EXPECT_EQ(listing.base, base);
    // An entry, then its right subtree, then its left; a folder's contents right behind it.
    EXPECT_EQ(Names(listing), (std::vector<std::string>{"c", "caf\xC3\xA9", "b/y", "b/x", "a"}));
    EXPECT_EQ(listing.folders, (std::vector<std::string>{"b"}));
    EXPECT_EQ(listing.total_bytes, 7u);
    uint8_t bytes[3];
    // The offset counts from the start of the image, base included.
    ASSERT_TRUE(image.Source().read(listing.files.back().offset, bytes, 3));
    EXPECT_EQ(bytes[2], 3);
  }
}

TEST(DiscVolume, PrefersTheLaterPlaceOfTwo) {
  const std::vector<uint8_t> volume = tools::WriteDiscVolume({{"a", {1}}});
  const DiscSource both{0x20000000, [&](uint64_t offset, void* bytes, size_t count) {
                          std::memset(bytes, 0, count);
                          for (const uint64_t base : {0x02080000ull, 0x0FD90000ull}) {
                            // A read gets a volume's bytes if it lies wholly in one of the two;
                            // otherwise it gets zeros and still succeeds.
                            if (offset >= base && offset - base + count <= volume.size()) {
                              std::memcpy(bytes, volume.data() + (offset - base), count);
                            }
                          }
                          return true;
                        }};
  DiscListing listing;
  ASSERT_EQ(ListDiscVolume(both, listing), kDiscListed);
  EXPECT_EQ(listing.base, 0x0FD90000u);
}

TEST(DiscVolume, RefusesWhatCanNotBeExtracted) {
  struct Case {
    const char* what;
    Image image;
    DiscResult expected;
  };
  Image cut = ImageOf({{"a", std::vector<uint8_t>(4000)}});
  cut.volume.resize(cut.volume.size() - 4096);
  // The descriptor has the magic at both ends. This spoils the one at its end, 0x7EC bytes in.
  Image one_magic = ImageOf({{"a", {1}}});
  one_magic.volume[0x107EC] = 'm';
  // Five names of 204 bytes and four slashes make 5 * 204 + 4 = 1,024 bytes.
  std::string long_path(204, 'n');
  for (int level = 0; level < 4; ++level) long_path += "/" + std::string(204, 'n');
  // A 33rd level is refused once something lies in it, but not while it is empty. That case needs
  // the file a beside it, because a volume without files is refused as well.
  const Case cases[] = {
      {"32 levels", ImageOf({{Levels(32) + "a", {}}}), kDiscListed},
      {"33 levels", ImageOf({{Levels(33) + "a", {}}}), kDiscBadListing},
      {"33 levels, the last one empty", ImageOf({{Levels(33), {}}, {"a", {}}}), kDiscListed},
      {"a path of 1,024 bytes", ImageOf({{long_path, {}}}), kDiscListed},
      {"a longer path", ImageOf({{long_path + "n", {}}}), kDiscBadListing},
      {"no file", ImageOf({{"folder/", {}}}), kDiscBadListing},
      {"empty root", ImageOf({}), kDiscBadListing},
      {"a colon", ImageOf({{"a:b", {}}}), kDiscBadListing},
      {"a final dot", ImageOf({{"a.", {}}}), kDiscBadListing},
      {"a parent folder", ImageOf({{"../a", {}}}), kDiscBadListing},
      {"a backslash", ImageOf({{"..\\a", {}}}), kDiscBadListing},
      {"a device name", ImageOf({{"con", {}}}), kDiscListed},
      {"a file past the end", cut, kDiscBadListing},
      {"one magic", one_magic, kDiscNoVolume},
      {"a short image", {std::vector<uint8_t>(100)}, kDiscNoVolume},
  };
  for (const Case& test : cases) {
    DiscListing listing;
    Image image = test.image;
    EXPECT_EQ(image.List(listing), test.expected) << test.what;
  }
}

// Thousands of folders that all lead to the same large table.
TEST(DiscVolume, BoundsTheWorkForAHostileImage) {
  constexpr uint32_t kTable = 4 << 20;
  Image image = ImageOf({{"a", {1}}});
  const size_t table = image.volume.size();
  image.volume.resize(table + kTable);
  const auto put = [&](size_t at, uint32_t value, int count) {
    for (int index = 0; index < count; ++index) image.volume[at + index] = static_cast<uint8_t>(value >> 8 * index);
  };
  put(0x10014, static_cast<uint32_t>(table / 2048), 4);
  put(0x10018, kTable, 4);
  // Entry 0 links to offset 4 in units of four bytes, which is entry 1 at byte 16, and so on down
  // the table. Each entry is also a folder whose table is this same one, so a plain walk would
  // branch 10,000-fold at each level.
  for (uint32_t entry = 0; entry < 10000; ++entry) {
    const size_t at = table + entry * 16;
    put(at, (entry + 1) * 4, 2);
    put(at + 4, static_cast<uint32_t>(table / 2048), 4);
    put(at + 8, kTable, 4);
    image.volume[at + 12] = 0x10;
    image.volume[at + 13] = 1;
    image.volume[at + 14] = 'a';
  }
  DiscListing listing;
  EXPECT_EQ(image.List(listing), kDiscBadListing);
  // Reading the 4 MiB table anew for 10,000 folders would come to about 40 GB; 300 MiB are 75 such
  // reads.
  EXPECT_LT(image.bytes_read, 300u << 20);
}

// Under the sanitizers: no damage may lead out of the image's bytes.
TEST(DiscVolume, SurvivesDamage) {
  Image image = ImageOf({{"a", {1, 2, 3}}, {"b/x", {4}}, {"b/c/y", {}}, {"default.xex", {5, 6}}, {"e", {7}}});
  std::mt19937 random(1);
  const size_t first = 0x10000;
  size_t listed = 0;
  for (int round = 0; round < 300000; ++round) {
    std::pair<size_t, uint8_t> changed[3];
    for (auto& [at, byte] : changed) {
      // The descriptor's few fields, or the tables and files behind it.
      at = random() % 8 == 0 ? first + 0x14 + random() % 8
                             : first + 2048 + random() % (image.volume.size() - first - 2048);
      byte = std::exchange(image.volume[at], static_cast<uint8_t>(random() % 4 == 0 ? 0xFF : random()));
    }
    DiscListing listing;
    listed += image.List(listing) == kDiscListed;
    // Undone from last to first, because two changes can hit the same place. If 5 became 9 and
    // then 7, the saved bytes are 5 and 9, and this order ends with 5.
    for (int index = 2; index >= 0; --index) image.volume[changed[index].first] = changed[index].second;
  }
  EXPECT_GT(listed, 0u);
}

TEST(DiscVolume, KnowsAnExecutable) {
  const char text[] = "123456789";
  const auto* bytes = reinterpret_cast<const uint8_t*>(text);
  EXPECT_EQ(Crc32(bytes, 9, 0), 0xCBF43926u);
  // The CRC of the first four bytes is the start value for the other five, which has to give the
  // same as one go.
  EXPECT_EQ(Crc32(bytes + 4, 5, Crc32(bytes, 4, 0)), 0xCBF43926u);
  std::vector<uint8_t> executable = {'X', 'E', 'X', '2'};
  executable.resize(0x30);
  executable[0x17] = 1;
  executable[0x19] = 4, executable[0x1B] = 6, executable[0x1F] = 0x20;
  executable[0x2C] = 0x5C, executable[0x2D] = 0x2E, executable[0x2E] = 0x7A, executable[0x2F] = 0x19;
  EXPECT_EQ(XexTitleId(executable), 0x5C2E7A19u);
  executable[0x1F] = 0x28;  // the information would end behind the file
  EXPECT_EQ(XexTitleId(executable), 0u);
}
