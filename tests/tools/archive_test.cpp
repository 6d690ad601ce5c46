/*
 * Writes a small archive and reads each file back with quor::ReadArkFile, which must give the same
 * bytes. The seeds, one negative and one the largest of 32 bits, use the same folder one after the
 * other.
 */
#include <gtest/gtest.h>

#include "src/ark.h"
#include "tests/support/temporary_folder.h"
#include "tools/archive/archive_writer.h"

TEST(ArchiveWriter, WritesWhatTheGameProgramReads) {
  TemporaryFolder folder;
  archive::Archive archive;
  archive.files = {{".", "first", {1, 2, 3}}, {"a/b", "first", {4, 5}}, {".", "second", {6, 7, 8, 9}}};
  archive.part_size = 5;  // the third file begins the second part
  for (const int32_t seed : {1, -77, 0x7FFFFFFF}) {
    archive.seed = seed;
    ASSERT_TRUE(archive::Write(archive, folder.path()));
    for (const archive::File& file : archive.files) {
      std::vector<uint8_t> bytes;
      EXPECT_TRUE(quor::ReadArkFile(folder.path(), file.folder + "/" + file.name, bytes));
      EXPECT_EQ(bytes, file.bytes);
    }
  }
}
