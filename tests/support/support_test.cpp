#include <gtest/gtest.h>

#include "tests/support/temporary_folder.h"

TEST(TemporaryFolder, KeepsBytesAndLeavesNothingBehind) {
  std::filesystem::path path;
  {
    TemporaryFolder folder;
    path = folder.path();
    WriteBytes(folder / "inner/file", std::string("a\r\n\0b", 5));
    EXPECT_EQ(ReadBytes(folder / "inner/file"), std::string("a\r\n\0b", 5));
  }
  EXPECT_FALSE(std::filesystem::exists(path));
}
