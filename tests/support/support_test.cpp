/*
 * Checks what other tests rely on: that temporary folders keep bytes and vanish, and that a
 * thread's objects are destroyed while their memory is still whole.
 */
#include <gtest/gtest.h>

#include <array>
#include <thread>

#include "tests/support/temporary_folder.h"

TEST(TemporaryFolder, KeepsBytesAndLeavesNothingBehind) {
  std::filesystem::path path;
  {
    TemporaryFolder folder;
    path = folder.path();
    // The length is given because the text would otherwise end at the zero byte. The line break
    // shows that nothing is translated.
    WriteBytes(folder / "inner/file", std::string("a\r\n\0b", 5));
    EXPECT_EQ(ReadBytes(folder / "inner/file"), std::string("a\r\n\0b", 5));
  }
  EXPECT_FALSE(std::filesystem::exists(path));
}

namespace {
// Lies outside the thread, so it can be read after the witness is gone.
bool whole_when_destroyed = false;
struct Witness {
  std::array<uint64_t, 8> words;
  Witness() { words.fill(42); }
  ~Witness() { whole_when_destroyed = words == std::array<uint64_t, 8>{42, 42, 42, 42, 42, 42, 42, 42}; }
};
thread_local Witness witness;
}  // namespace

// The cross compiler's runtime does so only with the help of cmake/thread_exit.cpp.
TEST(Threads, DestroyTheirObjectsBeforeTheMemoryGoes) {
  // The first use makes this thread's witness, and join returns only after its destructor has run.
  std::thread([] { EXPECT_EQ(witness.words[0], 42u); }).join();
  EXPECT_TRUE(whole_when_destroyed);
}
