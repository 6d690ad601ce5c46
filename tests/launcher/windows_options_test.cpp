/*
 * Checks how options are loaded from real files on Windows, above all when another program holds
 * one of them. Lock plays that program, and its handle has to be closed before the file can be
 * read or written again.
 */
#include <gtest/gtest.h>

#include <windows.h>

#include <thread>

#include "launcher/options/options.h"
#include "tests/support/temporary_folder.h"

namespace launcher {
namespace {

// A share mode of 0 makes other attempts to open the file fail until the handle is closed. The
// file has to exist already.
HANDLE Lock(const std::filesystem::path& file) {
  return CreateFileW(file.c_str(), GENERIC_READ, 0, nullptr, OPEN_EXISTING, 0, nullptr);
}

TEST(LoadedOptions, ComeFromBothFilesAndTheMachine) {
  const TemporaryFolder folder;
  WriteBytes(folder / "quor.toml", "audio_volume = 40\ndebug_hotkeys = true\n");
  WriteBytes(folder / "quor_options.toml", "audio_volume = 70\n");
  const Options options = Options::Load(folder.path());
  // Both files name the volume, and quor_options.toml wins with 70 over 40.
  EXPECT_EQ(options.audio_volume, 70);
  EXPECT_TRUE(options.debug_hotkeys);
  EXPECT_TRUE(options.monitors.at(0).primary);
  EXPECT_GT(options.OutputSize().width, 0);
  EXPECT_FALSE(options.display_modes.empty());
}

TEST(LoadedOptions, WaitForAFileThatIsHeldForAMoment) {
  const TemporaryFolder folder;
  const auto file = folder / "quor_options.toml";
  WriteBytes(file, "audio_volume = 70\n");
  // Locked before the thread starts, so Load surely meets the lock.
  const HANDLE lock = Lock(file);
  std::thread scanner([&] {
    Sleep(200);
    CloseHandle(lock);
  });
  EXPECT_EQ(Options::Load(folder.path()).audio_volume, 70);
  scanner.join();
}

TEST(LoadedOptions, NeverReplaceAFileThatStayedLocked) {
  const TemporaryFolder folder;
  const auto file = folder / "quor_options.toml";
  WriteBytes(file, "audio_volume = 70\n");
  const HANDLE lock = Lock(file);
  Options options = Options::Load(folder.path());
  EXPECT_EQ(options.audio_volume, 100);
  // The stored 70 was never read, so saving now would overwrite it with the default 100.
  EXPECT_FALSE(options.Save());
  CloseHandle(lock);
  EXPECT_EQ(ReadBytes(file), "audio_volume = 70\n");
  EXPECT_TRUE(options.Save());
  EXPECT_EQ(ReadBytes(folder / "quor_options.toml.old"), "audio_volume = 70\n");
}

}  // namespace
}  // namespace launcher
