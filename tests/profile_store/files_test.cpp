/*
 * Tests copying a folder tree and comparing it with its source, on real files in a temporary
 * folder.
 */
#include "files/windows_error.h"
#include "tests/profile_store/store_fixture.h"

using namespace profile_store;

TEST_F(StoreTest, VerifyCopyReadsToTheEnd) {
  // The one changed byte is the 70000th, so a comparison of just the first 64 KiB would miss it.
  std::string bytes(70000, 'a');
  WriteBytes(folder / "source/inner/file", bytes);
  std::string error;
  int32_t files = 0;
  ASSERT_TRUE(CopyTree(folder / "source", folder / "copy", files, error));
  EXPECT_EQ(files, 1);
  EXPECT_TRUE(VerifyCopy(folder / "source", folder / "copy", error));
  bytes.back() = 'b';
  WriteBytes(folder / "copy/inner/file", bytes);
  EXPECT_FALSE(VerifyCopy(folder / "source", folder / "copy", error));
  EXPECT_TRUE(error.ends_with(": the copy differs")) << error;
  EXPECT_FALSE(VerifyCopy(folder / "missing", folder / "copy", error));
}

TEST_F(StoreTest, ACopyThatFailsSaysWhy) {
  WriteBytes(folder / "source/file", "");
  WriteBytes(folder / "copy", "in the way");
  std::string error;
  int32_t files = 0;
  EXPECT_FALSE(CopyTree(folder / "source", folder / "copy", files, error));
  // The error names the source, though the file in the way is at the destination.
  EXPECT_EQ(error, PathText(folder / "source") + ": " + files::WindowsErrorText(ERROR_ALREADY_EXISTS));
}
