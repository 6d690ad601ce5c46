/*
 * Writes small game images into a temporary folder, asks CheckIso for a verdict on them and lets
 * IsoExtraction unpack them into launcher/assets. The listing from CheckIso goes on to Start and
 * to RemoveExtractionLeftovers. The extraction runs in the background, so the tests poll Snapshot
 * until the state leaves kRunning and then look at what lies in the target folder. Failed and
 * cancelled runs are followed just as closely, since a half-written folder must not pass for a
 * game.
 */
#include "launcher/content/disc_image.h"

#include <gtest/gtest.h>
#include <windows.h>

#include <algorithm>

#include "files/file_handle.h"
#include "launcher/content/iso_extraction.h"
#include "tests/support/eventually.h"
#include "tests/support/temporary_folder.h"
#include "tools/disc_image/disc_image_writer.h"

using namespace launcher;

namespace {

// The title ID goes in with its highest byte first: 0x12345678 becomes 12 34 56 78 at 0x2C to
// 0x2F, the last four of the 0x30 bytes.
std::vector<uint8_t> Executable(uint32_t title_id) {
  std::vector<uint8_t> bytes = {'X', 'E', 'X', '2'};
  bytes.resize(0x30);
  bytes[0x17] = 1;
  bytes[0x19] = 4, bytes[0x1B] = 6, bytes[0x1F] = 0x20;
  for (int index = 0; index < 4; ++index) bytes[0x2C + index] = static_cast<uint8_t>(title_id >> (24 - 8 * index));
  return bytes;
}

class DiscImage : public testing::Test {
 protected:
  // Writes to the same game.iso on each call, so a test has one image at a time.
  std::wstring Write(const std::vector<tools::DiscFile>& files) {
    const std::vector<uint8_t> volume = tools::WriteDiscVolume(files);
    WriteBytes(folder / "game.iso", {reinterpret_cast<const char*>(volume.data()), volume.size()});
    return (folder / "game.iso").wstring();
  }

  IsoExtraction::State WaitForEnd(const IsoExtraction& extraction) {
    EXPECT_TRUE(Eventually([&] { return extraction.Snapshot().state != IsoExtraction::kRunning; }));
    return extraction.Snapshot().state;
  }

  TemporaryFolder folder;
  // Built from folder, which has to be declared first.
  const std::filesystem::path target = folder / "launcher" / "assets";
};

}  // namespace

TEST_F(DiscImage, EachVerdictHasItsImage) {
  const std::vector<uint8_t> ours = Executable(kTitleId);
  const uint32_t crc = Crc32(ours.data(), ours.size(), 0);
  const struct {
    int32_t status;
    std::vector<tools::DiscFile> files;
  } cases[] = {
      {IsoCheck::kExpectedDisc, {{"DEFAULT.XEX", ours}}},
      {IsoCheck::kNoExecutable, {{"folder/default.xex", ours}}},
      {IsoCheck::kOtherGame, {{"default.xex", Executable(0x12345678)}}},
      {IsoCheck::kOtherVersion,
       {{"default.xex",
         [&] {
           // One more byte changes the CRC but not the title ID, which tells another version from
           // another game.
           auto other = ours;
           other.push_back(0);
           return other;
         }()}}},
      {IsoCheck::kUnreadable, {{"folder/", {}}}},
  };
  for (const auto& test : cases) EXPECT_EQ(CheckIso(Write(test.files), crc).status, test.status);
  WriteBytes(folder / "text", "no image");
  EXPECT_EQ(CheckIso((folder / "text").wstring(), crc).status, IsoCheck::kNoDiscImage);
  // Unlike a file that is no image, a missing one has no size, hence the -1.
  const IsoCheck missing = CheckIso((folder / "missing").wstring(), crc);
  EXPECT_EQ(missing.status, IsoCheck::kUnreadable);
  EXPECT_EQ(missing.file_size, -1);
  EXPECT_EQ(CheckIso(Write({{"default.xex", Executable(0x12345678)}}), crc).title_id, 0x12345678u);
}

TEST_F(DiscImage, ExtractsEverythingWithTheExecutableLast) {
  const std::vector<uint8_t> large(20 << 20, 'x');
  const std::wstring image =
      Write({{"a/b/c", {1, 2}}, {"com1", {3}}, {"default.xex", Executable(kTitleId)}, {"large", large}, {"none", {}}});
  const IsoCheck check = CheckIso(image);
  WriteBytes(target / "default.xex", "old");
  IsoExtraction extraction;
  extraction.Start(image, check.listing, target.wstring());
  bool executable_seen_early = false;
  while (extraction.Snapshot().state == IsoExtraction::kRunning) {
    // True while the large file is being written. The total is 2 + 1 + 0x30 bytes and 20 MiB, so
    // done + 0x30 < total says that more than the executable is still to come.
    const auto writes_large = [&] {
      const auto progress = extraction.Snapshot();
      return progress.done > 16 && progress.done + 0x30 < progress.total && progress.current_file == "large";
    };
    // The file is read between two looks at the progress. After the first look alone, the
    // extraction could go on to the executable before the read, and the right order would be taken
    // for a wrong one.
    executable_seen_early |= writes_large() && ReadBytes(target / "default.xex").starts_with("XEX2") && writes_large();
  }
  EXPECT_EQ(extraction.Snapshot().state, IsoExtraction::kDone);
  EXPECT_EQ(extraction.Snapshot().done, extraction.Snapshot().total);
  EXPECT_FALSE(executable_seen_early);
  EXPECT_EQ(ReadBytes(target / "a/b/c"), std::string("\1\2"));
  EXPECT_EQ(ReadBytes(target / "large"), std::string(large.begin(), large.end()));
  EXPECT_EQ(ReadBytes(target / "default.xex").size(), 0x30u);
  EXPECT_TRUE(std::filesystem::exists(target / "none"));
  EXPECT_EQ(DefaultGameDataRoot((folder / "launcher").wstring()), target.wstring());
  // A device's name is a plain file, found and removed only under this form.
  EXPECT_TRUE(DeleteFileW((L"\\\\?\\" + target.wstring() + L"\\com1").c_str()));
  size_t entries = 0;
  for ([[maybe_unused]] const auto& entry : std::filesystem::directory_iterator(target)) ++entries;
  // These are a, default.xex, large and none, as com1 has just been deleted. A left-over part or
  // lock file would be a fifth.
  EXPECT_EQ(entries, 4u);
}

TEST_F(DiscImage, ACancelledRunLeavesNothingThatCountsAsAGame) {
  const std::wstring image =
      Write({{"a/small", {1}}, {"b/large", std::vector<uint8_t>(200 << 20)}, {"default.xex", Executable(kTitleId)}});
  const IsoCheck check = CheckIso(image);
  IsoExtraction extraction;
  // Each attempt puts an old game back and starts afresh. False means that the run ended before
  // Cancel reached it, and Eventually tries again.
  const auto is_cancelled_half_way = [&] {  // or the extraction was faster
    WriteBytes(target / "default.xex", "old");
    WriteBytes(target / "a/small", "old");
    extraction.Start(image, check.listing, target.wstring());
    EXPECT_TRUE(Eventually([&] { return extraction.Snapshot().done >= (9u << 20); }));
    extraction.Cancel();
    return extraction.Snapshot().state == IsoExtraction::kCancelled;
  };
  ASSERT_TRUE(Eventually(is_cancelled_half_way));
  // Neither the old files nor the folders a and b may stay.
  EXPECT_TRUE(std::filesystem::is_empty(target));
  EXPECT_EQ(DefaultGameDataRoot((folder / "launcher").wstring()), L"");
}

TEST_F(DiscImage, AFailureNamesItsFileAndCleansUp) {
  const std::wstring image = Write({{"a", {1}}, {"b", {2}}, {"default.xex", Executable(kTitleId)}});
  const IsoCheck check = CheckIso(image);
  std::filesystem::create_directories(target / "b");  // where a file should go
  IsoExtraction extraction;
  extraction.Start(image, check.listing, target.wstring());
  ASSERT_EQ(WaitForEnd(extraction), IsoExtraction::kFailed);
  // The error is read after this, so a Cancel behind the end has to keep it.
  extraction.Cancel();
  EXPECT_TRUE(extraction.Snapshot().error_path.ends_with("assets\\b")) << extraction.Snapshot().error_path;
  EXPECT_FALSE(extraction.Snapshot().error.empty());
  EXPECT_FALSE(std::filesystem::exists(target / "a"));
  EXPECT_FALSE(std::filesystem::exists(target / "default.xex"));
  extraction.Start((folder / "missing").wstring(), check.listing, target.wstring());
  ASSERT_EQ(WaitForEnd(extraction), IsoExtraction::kFailed);
  EXPECT_TRUE(extraction.Snapshot().error_path.ends_with("missing"));

  // While another launcher extracts, it is left alone.
  std::filesystem::remove(target / "b");
  WriteBytes(target / "a", "theirs");
  {
    // Share mode 0 keeps others from opening the lock file while this handle lives. It closes at
    // the end of the block, so the removal further down can go ahead.
    const files::FileHandle lock(target / ".extracting", GENERIC_WRITE, 0, CREATE_ALWAYS);
    extraction.Start(image, check.listing, target.wstring());
    ASSERT_EQ(WaitForEnd(extraction), IsoExtraction::kFailed);
    extraction.Cancel();
    RemoveExtractionLeftovers(check.listing, target.wstring());
    EXPECT_EQ(ReadBytes(target / "a"), "theirs");
  }
  WriteBytes(target / "b.part", "half");
  WriteBytes(target / "notes", "the player's own");
  // Now a, b.part and the lock file go, while notes, which the listing doesn't name, stays as the
  // one entry.
  RemoveExtractionLeftovers(check.listing, target.wstring());
  size_t entries = 0;
  for ([[maybe_unused]] const auto& entry : std::filesystem::directory_iterator(target)) ++entries;
  EXPECT_EQ(entries, 1u);

  // An old game that can't be taken out of service is left whole.
  WriteBytes(target / "a", "old");
  WriteBytes(target / "default.xex", "old");
  // Without write or delete sharing, the open file can be neither replaced nor removed. Since a
  // must keep its old bytes, the extraction has to deal with the old executable before it touches
  // the rest.
  const files::FileHandle running(target / "default.xex", GENERIC_READ, FILE_SHARE_READ, OPEN_EXISTING);
  extraction.Start(image, check.listing, target.wstring());
  ASSERT_EQ(WaitForEnd(extraction), IsoExtraction::kFailed);
  extraction.Cancel();
  EXPECT_TRUE(extraction.Snapshot().error_path.ends_with("default.xex"));
  EXPECT_EQ(ReadBytes(target / "a"), "old");
}
