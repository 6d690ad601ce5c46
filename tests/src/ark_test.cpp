/*
 * Builds small game archives in a temporary folder and reads files out of them by path through
 * quor::ReadArkFile. Archives writes a scrambled header that describes the parts, the strings and
 * the entries, and the tests add the parts as plain files. One test reads valid archives under
 * several seeds, the other changes one thing at a time and expects a refusal.
 */
#include "src/ark.h"

#include <gtest/gtest.h>

#include <cstring>

#include "tests/support/temporary_folder.h"

namespace {

// The size is what the header claims, and it may differ from the length of the file that a test
// adds.
struct Part {
  uint32_t size;
  std::string name;
};
// Put copies this struct byte for byte, so the order and width of its members are the file format:
// 24 bytes without padding. The offset counts through all parts as if they were joined, and name
// and folder are indexes into the string offsets.
struct Entry {
  int64_t offset;
  int32_t name;
  int32_t folder;
  uint32_t size;
  uint32_t inflated_size;
};

// Strings 0 to 3 of every header made here; others are empty.
enum : int32_t { kDot, kXboxShaders, kSongs, kOther };

class Archives {
 public:
  Archives(int32_t seed, const std::vector<Part>& parts, const std::vector<Entry>& entries, uint32_t version = 5) {
    Put(version);
    Put(0u);
    PutParts(parts);
    // The length is given because the text contains zeros. The 28 bytes end with "other" itself,
    // so the last string has no closing zero within the table.
    constexpr std::string_view kStrings(".\0xbox_shaders\0songs/a\0other", 28);
    Put<int32_t>(kStrings.size());
    body_ += kStrings;
    Put<int32_t>(4);
    // Where the four strings begin, in the order of the enum above.
    for (int32_t offset : {0, 2, 15, 23}) Put(offset);
    Put<int32_t>(entries.size());
    for (const Entry& entry : entries) Put(entry);
    // Has to follow the last Put, since it covers the whole body. The seed goes in front of it
    // unscrambled.
    Scramble(seed);
    std::string header(reinterpret_cast<const char*>(&seed), sizeof seed);
    WriteBytes(folder_ / "game/gen/main_xbox.hdr", header + body_);
  }

  void AddFile(const std::string& name, const std::string& bytes) { WriteBytes(folder_ / "game" / name, bytes); }

  // What is read, or "-" when the call fails.
  std::string Read(const std::string& path) {
    std::vector<uint8_t> bytes;
    return quor::ReadArkFile(folder_ / "game", path, bytes) ? std::string(bytes.begin(), bytes.end()) : "-";
  }

 private:
  template <typename T>
  void Put(T value) {
    body_.append(reinterpret_cast<const char*>(&value), sizeof value);
  }
  void PutParts(const std::vector<Part>& parts) {
    Put<uint32_t>(parts.size());
    for (const Part& part : parts) Put(part.size);
    Put<uint32_t>(parts.size());
    for (const Part& part : parts) {
      Put<uint32_t>(part.name.size());
      body_ += part.name;
    }
  }
  // The generator in its other usual form: x * 16807 mod 2^31 - 1.
  void Scramble(int32_t seed) {
    int64_t state = seed;
    for (char& byte : body_) {
      // The product needs 64 bits. A negative seed gives a negative remainder, which the next line
      // lifts into range: -1 becomes -16807 and then 2147466840. Seed 0 gives 0x7FFFFFFF at every
      // step.
      state = state * 16807 % 0x7FFFFFFF;
      if (state <= 0) state += 0x7FFFFFFF;
      byte ^= static_cast<char>(state);
    }
  }

  TemporaryFolder folder_;
  std::string body_;
};

}  // namespace

TEST(Ark, ReadsFilesFromTheirParts) {
  for (int32_t seed : {1, 0, -1, -2147483647 - 1, 2147483647}) {
    // The first part covers offsets 0 to 3 and the second 4 to 11, so the entry at 9 starts at
    // byte 5 of the second part and reads "fgh".
    Archives archives(seed, {{4, "a.ark"}, {8, "gen/b.ark"}},
                      {{4, kXboxShaders, kDot, 5, 0}, {0, kOther, kSongs, 3, 0}, {9, kOther, kDot, 3, 0}});
    archives.AddFile("a.ark", "0123");
    archives.AddFile("gen/b.ark", "abcdefgh");
    EXPECT_EQ(archives.Read("./xbox_shaders"), "abcde") << seed;  // begins exactly where the first part ends
    EXPECT_EQ(archives.Read("songs/a/other"), "012");
    EXPECT_EQ(archives.Read("other"), "fgh");
    // Names are compared with their case.
    EXPECT_EQ(archives.Read("Other"), "-");
  }
}

TEST(Ark, RefusesWhatItCanNotTrust) {
  const std::string secret = "secret";
  const std::vector<Part> part{{6, "a.ark"}};
  const std::vector<Entry> entry{{0, kOther, kDot, 6, 0}};
  // Each row departs from a valid archive in what its text names. For the sizes far above the
  // file's, the entry ends at 0xFFFFFF01, within the claimed part, so only the real length of six
  // bytes can give it away.
  const struct {
    const char* what;
    std::vector<Part> parts;
    std::vector<Entry> entries;
    uint32_t version = 5;
  } cases[] = {
      {"compressed", part, {{0, kOther, kDot, 6, 9}}},
      {"offset below 0", part, {{-1, kOther, kDot, 6, 0}}},
      {"longer than its part", part, {{1, kOther, kDot, 6, 0}}},
      {"behind the last part", part, {{6, kOther, kDot, 0, 0}}},
      {"unknown names", part, {{0, 4, kDot, 6, 0}, {0, -1, kDot, 6, 0}}},
      {"other version", part, entry, 4},
      {"no parts", {}, entry},
      {"sizes far above the file's", {{0xFFFFFFFF, "a.ark"}}, {{1, kOther, kDot, 0xFFFFFF00, 0}}},
      {"a folder above", {{6, "..\\outside"}}, entry},
      {"a folder above, later", {{6, "gen/../../outside"}}, entry},
      {"another drive", {{6, "C:\\outside"}}, entry},
      {"the drive's root", {{6, "\\outside"}}, entry},
      {"a server", {{6, "\\\\server\\share\\outside"}}, entry},
  };
  for (const auto& refused : cases) {
    Archives archives(7, refused.parts, refused.entries, refused.version);
    archives.AddFile("a.ark", secret);
    // Lies beside the game folder, where the paths with ".." lead. A reader that followed them
    // would return "secret" instead of "-".
    archives.AddFile("../outside", secret);
    EXPECT_EQ(archives.Read("./other"), "-") << refused.what;
  }
}
