// What is read of answers and archives, without a network.
#include "launcher/updates/releases.h"

#include <gtest/gtest.h>

#include <random>

#include "launcher/updates/release_files.h"
#include "launcher/updates/release_notes.h"
#include "launcher/updates/zip_archive.h"
#include "tests/launcher/zip_writer.h"

namespace launcher {
namespace {

// Each EXPECT_EQ compares the whole Version: three numbers, whether it is valid, whether it is a
// pre-release, and the pre-release's name.
TEST(Versions, AreReadAndOrdered) {
  EXPECT_EQ(ParseVersion("V1.2.3"), (Version{1, 2, 3, true, false, ""}));
  EXPECT_EQ(ParseVersion("1.2"), (Version{1, 2, 0, true, false, ""}));
  EXPECT_EQ(ParseVersion("0.2.0-beta.1+build.7"), (Version{0, 2, 0, true, true, "beta.1"}));
  // A fourth number ends the reading. Everything after 1.2.3 is dropped, "-rc" with it, so this
  // does not count as a pre-release.
  EXPECT_EQ(ParseVersion("1.2.3.4-rc"), (Version{1, 2, 3, true, false, ""}));
  // Two numbers are the least that makes a version, and one of seven digits is refused.
  for (const char* other : {"", "1", "release-1", "1234567.1", "v"}) EXPECT_FALSE(ParseVersion(other).valid) << other;

  // In rising order, by the rules of semantic versioning: numbers compare as numbers (beta.2
  // before beta.11), a number comes before a word, and a pre-release before its release.
  const char* const chain[] = {"0.2.0",      "0.10.0",       "1.0.0-alpha",   "1.0.0-alpha.1", "1.0.0-alpha.beta",
                               "1.0.0-beta", "1.0.0-beta.2", "1.0.0-beta.11", "1.0.0-rc.1",    "1.0.0"};
  // All pairs in both directions, and each version with itself, which must not be less than
  // itself.
  for (size_t a = 0; a < std::size(chain); ++a) {
    for (size_t b = 0; b < std::size(chain); ++b)
      EXPECT_EQ(VersionLess(ParseVersion(chain[a]), ParseVersion(chain[b])), a < b) << chain[a] << " " << chain[b];
  }
}

TEST(ReleaseList, OffersTheNewestThatMayBeOffered) {
  // Three of six entries remain: 3 is no object, 0.3.0 is a draft and "latest" is no version. A
  // field of the wrong type, such as a number for the date or "no" for draft, does not cost a
  // release its place.
  const UpdateCheck check = ReadReleaseList(R"([
    {"tag_name": "v0.1.5", "published_at": 7}, 3, {"tag_name": "0.3.0", "draft": true}, {"tag_name": "latest"},
    {"tag_name": "0.2.0-rc.1", "prerelease": true, "draft": "no"}, {"tag_name": "0.1.2", "assets": {}}])");
  ASSERT_TRUE(check.ok);
  ASSERT_EQ(check.releases.size(), 3u);
  const Version running = ParseVersion("0.1.2");
  EXPECT_EQ(check.NewestRelease(running, false)->tag, "v0.1.5");
  EXPECT_EQ(VersionName(*check.NewestRelease(running, false)), "0.1.5");
  EXPECT_EQ(check.NewestRelease(running, true)->tag, "0.2.0-rc.1");
  // With nothing newer the result is null. The lines above may dereference theirs because the list
  // holds a newer release.
  EXPECT_EQ(check.NewestRelease(ParseVersion("0.1.5"), false), nullptr);
  // The result points into check.releases, which keeps the answer's order: 0.1.2 is the last of
  // the three.
  EXPECT_EQ(check.FindRelease(running), &check.releases[2]);

  // A single object in place of a list is read as a list of one, and an empty object as an empty
  // list.
  EXPECT_EQ(ReadReleaseList(R"({"tag_name": "1.0"})").releases.size(), 1u);
  for (const char* nothing : {"[]", "{}"})
    EXPECT_TRUE(ReadReleaseList(nothing).ok && ReadReleaseList(nothing).releases.empty());
  for (const char* wrong : {"null", "", "<html>", "[{]"})
    EXPECT_EQ(ReadReleaseList(wrong).error, "unexpected answer") << wrong;
}

TEST(ReleaseList, ChoosesTheArchiveForWindowsAndItsChecksum) {
  // Builds an answer with one release whose assets all share the digest. at(0) throws if the
  // release was not read, so the test fails there.
  const auto release = [](std::vector<std::string> names, const std::string& digest = {}) {
    std::string assets;
    for (const std::string& name : names)
      assets += std::string(assets.empty() ? "" : ",") + R"({"size": 5, "name": ")" + name +
                R"(", "browser_download_url": "u/)" + name + R"(", "digest": ")" + digest + "\"}";
    return ReadReleaseList(R"({"tag_name": "1.0", "assets": [)" + assets + "]}").releases.at(0);
  };
  const Release windows = release({"linux.zip", "app-windows.zip", "app-windows.zip.sha256"});
  EXPECT_EQ(windows.archive_name, "app-windows.zip");
  EXPECT_EQ(windows.archive_url, "u/app-windows.zip");
  EXPECT_EQ(windows.checksum_url, "u/app-windows.zip.sha256");
  // When no name is preferred, the first zip is taken; the case of its extension does not matter.
  EXPECT_EQ(release({"a.ZIP", "b.zip"}).archive_name, "a.ZIP");
  EXPECT_EQ(release({"a.zip", "Windows.zip"}).archive_name, "a.zip");
  EXPECT_EQ(release({"notes.txt"}).archive_name, "");
  // A digest counts only as "sha256:" and 64 hexadecimal digits, and is kept in small letters.
  // Another algorithm, other letters or 63 digits leave it empty.
  EXPECT_EQ(release({"a.zip"}, "sha256:" + std::string(64, 'A')).sha256, std::string(64, 'a'));
  for (const std::string& digest :
       {std::string("sha512:aa"), "sha256:" + std::string(64, 'x'), "sha256:" + std::string(63, 'a')})
    EXPECT_EQ(release({"a.zip"}, digest).sha256, "") << digest;
}

// What reading this archive, and then its first entry, ends in.
std::string ErrorOf(const std::string& bytes) {
  ZipArchive archive;
  archive.data.assign(bytes.begin(), bytes.end());
  std::string error;
  std::vector<uint8_t> entry;
  // An archive without entries is no error, and its entries[0] must not be touched.
  if (ReadZipEntries(archive, error) && !archive.entries.empty())
    ExtractZipEntry(archive, archive.entries[0], entry, error);
  return error;
}

TEST(ZipArchive, SaysWhatIsWrong) {
  const std::string text = "Some words, some words, some words, some words.";
  EXPECT_EQ(ErrorOf(WriteZip({{"a", text}}, std::string(100, 'c'))), "");
  EXPECT_EQ(ErrorOf(WriteZip({{"a", text, true}})), "");
  EXPECT_EQ(ErrorOf(WriteZip({{"a", "", true}})), "");
  EXPECT_EQ(ErrorOf(WriteZip({})), "");
  EXPECT_EQ(ErrorOf("0123456789"), "not a zip archive");
  // The end record is looked for from the back. A ZIP comment has at most 65535 bytes, so a record
  // with 65536 bytes behind it is out of reach.
  EXPECT_EQ(ErrorOf(WriteZip({}) + std::string(65536, ' ')), "not a zip archive");
  EXPECT_EQ(ErrorOf(WriteZip({{.name = "a", .bytes = text, .more_size = 1}})), "damaged zip archive: a");
  EXPECT_EQ(ErrorOf(WriteZip({{.name = "a", .bytes = text, .deflate = true, .more_size = 1}})),
            "damaged zip archive: a");
  EXPECT_EQ(ErrorOf(WriteZip({{.name = "a", .bytes = text, .deflate = true, .more_size = 2000000}})),
            "damaged zip archive: a");
  // Stored and deflated entries are read, as above. 12 is another method of the ZIP format.
  EXPECT_EQ(ErrorOf(WriteZip({{.name = "a", .bytes = text, .method = 12}})), "unsupported compression in a");
  // Bit 0 of the flags marks an encrypted entry. The message shows the name with its backslash
  // already turned into a slash.
  EXPECT_EQ(ErrorOf(WriteZip({{.name = "f\\a", .bytes = text, .flags = 1}})),
            "unsupported zip entry (encrypted or ZIP64): f/a");
  std::string flipped = WriteZip({{"a", text}});
  // The local header takes 30 bytes and the name one, so byte 35 lies in the stored text. Its
  // length still fits, and only the checksum can tell.
  flipped[35] ^= 1;
  EXPECT_EQ(ErrorOf(flipped), "damaged zip archive (CRC): a");
  std::string moved = WriteZip({{"a", text}});
  // The end record has 22 bytes and the directory's offset starts at its byte 16, which is 6 from
  // the end when no comment follows.
  moved[moved.size() - 6] -= 1;  // where the directory begins
  EXPECT_EQ(ErrorOf(moved), "damaged zip archive");
}

// Damages a text in a few places, and now and then cuts it.
std::string Damaged(std::string bytes, std::mt19937& random) {
  for (uint32_t changes = 1 + random() % 6; changes > 0; --changes) {
    const uint32_t kind = random() % 8, place = random() % bytes.size();
    // Kinds 0 to 2 write a random byte, 3 writes 0xFF, 4 writes zero and 5 flips the lowest bit.
    if (kind < 6)
      bytes[place] = static_cast<char>(kind < 3 ? random() : kind == 3 ? 0xFF : kind == 4 ? 0 : bytes[place] ^ 1);
    // At least one byte stays, since the next change takes a remainder by the size.
    if (kind == 6) bytes.resize(place + 1);
    if (kind == 7) bytes.insert(place, bytes.substr(random() % bytes.size(), 8));
  }
  return bytes;
}

TEST(DamagedInput, IsReadToAnEnd) {
  // The fixed seed gives the same damage in each run, so a failure can be repeated.
  std::mt19937 random(1);
  std::string words;
  for (int i = 0; i < 300; ++i) words += static_cast<char>('a' + random() % 9);
  const std::string zip = WriteZip({{"r/Quorvane.exe", words, true}, {"r/b", words}, {"r/c/d.toml", "x", true}}, "end");
  const std::string list =
      R"([{"tag_name": "v0.2.0-rc.1", "draft": false, "body": "[![a](b)](c) **d** <e> __f__", "assets": [
    {"name": "a.zip", "size": 12, "digest": "sha256:00"}, {"name": "a.zip.sha256"}]}, {"tag_name": "0.1.2"}])";
  const std::string notes = "# A\n- *b* [![c](d)](e)\n  1. f <g>\n> [!NOTE]\n> h `i` ![j](k)\n<!-- l -->\n__m__";
  for (int i = 0; i < 20000; ++i) {
    ZipArchive archive;
    const std::string bytes = Damaged(zip, random);
    archive.data.assign(bytes.begin(), bytes.end());
    std::string error;
    std::vector<uint8_t> entry;
    std::vector<ReleaseFile> files;
    // What the calls return is ignored here: damaged archives may fail or not, but reading them
    // must come to an end.
    if (ReadZipEntries(archive, error)) {
      for (const ZipEntry& each : archive.entries) ExtractZipEntry(archive, each, entry, error);
      ListReleaseFiles(archive, files, error);
    }
    const UpdateCheck check = ReadReleaseList(Damaged(list, random));
    EXPECT_TRUE(check.ok || !check.error.empty());
    ReadReleaseNotes(Damaged(notes, random));
  }
  // A million nested lists. A reader that recursed once for each, without a limit, would run out
  // of stack.
  ReadReleaseList(std::string(1 << 20, '['));
  // Openings whose end never comes. Searching the rest of the text anew for each would take
  // quadratic time on a megabyte.
  for (const char* repeated : {"[", "![", "[![a](", "<a", "](b)", "[a](b"}) {
    std::string text;
    while (text.size() < 1 << 20) text += repeated;
    StripInlineMarkdown(text);
  }
}

TEST(ReleaseFiles, StayInTheInstallationAndOffThePlayersFiles) {
  // Returns the listed paths, each followed by "|", or else the error.
  const auto list = [](std::vector<std::string> names) {
    ZipArchive archive;
    for (const std::string& name : names) archive.entries.push_back({.name = name});
    std::vector<ReleaseFile> files;
    std::string result;
    if (ListReleaseFiles(archive, files, result))
      for (const ReleaseFile& file : files) result += file.path + "|";
    return result;
  };
  const std::string launcher = "Velloran Corvenna Launcher.exe", game = "Quorvane.exe";
  // The folder that everything shares is taken off, and entries for folders themselves are left
  // out.
  EXPECT_EQ(list({"r/", "r/" + launcher, "r/" + game, "r/a/b.dll", "r/a/"}), launcher + "|" + game + "|a/b.dll|");
  // The player's folders count only at the top, so a/logs stays. Names with .old-update are left
  // out at any depth and in any case.
  EXPECT_EQ(list({launcher, game, "UserData/x", "assets/x", "logs/x", "update/x", "a/quor.TOML", "a/logs",
                  "a.old-update", "b.OLD-update2", "c.old-update/d"}),
            launcher + "|" + game + "|a/logs|");
  constexpr const char* kNone = "the archive is not a release of this game";
  // In turn: nothing at all, no game, a file outside the shared folder, and the game's name in the
  // wrong case.
  for (const std::vector<std::string>& names :
       {std::vector<std::string>{}, {launcher}, {"r/" + launcher, "r/" + game, "b"}, {launcher, "quorvane.exe"}})
    EXPECT_EQ(list(names), kNone);
  // Windows drops dots and spaces at a name's end, so "userdata." would reach the player's folder
  // after all.
  for (const std::string path :
       {"../x", "a//b", "c:x", "/a", "a/./b", "userdata./save", "quor.toml.", "quor.toml ", "a\tb", "a\\b"})
    EXPECT_EQ(list({launcher, game, path}), "unsafe path in the archive: " + path);
}

std::string Blocks(std::string_view notes) {
  std::string text;
  for (const NotesBlock& block : ReadReleaseNotes(notes)) {
    // The letter is picked by the kind's number, so the string must follow the order of the
    // enumerators. Headings show their running number, the others their level.
    text += "PIQH"[block.kind] + std::to_string(block.kind == NotesBlock::kHeading ? block.headings : block.level);
    text += ":" + block.text + "|";
  }
  return text;
}

TEST(ReleaseNotes, AreLaidOutInBlocks) {
  // A heading needs no space after its signs and may be empty. Two spaces, or a tab and two
  // spaces, both give level 1.
  EXPECT_EQ(Blocks("##What's new\r\n- **One** word\r\n  - `two`\n\t  + three\n#\n"),
            "H0:What's new|I0:One word|I1:two|I1:three|H1:|");
  // A line without a marker continues the item above. Four digits, or no space after the marker,
  // make no item.
  EXPECT_EQ(Blocks("1. first\n2) second\ngoes on\n\n1234. plain\n1.5 plain\n-none"),
            "I0:first|I0:second goes on|P0:1234. plain 1.5 plain -none|");
  EXPECT_EQ(Blocks("> [!NOTE]\n> One sentence.\n> And more\nText"), "Q0:One sentence. And more|P0:Text|");
  // A comment on its own line parts two paragraphs, a tag does not.
  EXPECT_EQ(Blocks("a\n<!-- b -->\nc\n<p>d</p>"), "P0:a|P0:c d|");
  EXPECT_EQ(Blocks(""), "");
}

TEST(ReleaseNotes, LoseTheirMarkup) {
  // An image vanishes with its text, unless it is all that a link holds. Underscores inside a
  // word, a lone "<" and links that never close stay as they are.
  const std::pair<const char*, const char*> cases[] = {
      {"see [the *page*](https://x/_y_) now", "see the page now"},
      {"[![a](b)](c)", "a"},
      {"[![a](b) words](c)", " words"},
      {"![a](b)x", "x"},
      {"[x] done [docs](u)", "[x] done docs"},
      {"one_word __two__ a*b`c", "one_word two abc"},
      {"a < b, <b>c</b> <!-- d -->e", "a < b, c e"},
      {"[a](b ![c", "[a](b ![c"},
  };
  for (const auto& [markdown, words] : cases) EXPECT_EQ(StripInlineMarkdown(markdown), words) << markdown;
}

}  // namespace
}  // namespace launcher
