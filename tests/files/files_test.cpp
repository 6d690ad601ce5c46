/*
 * Runs the file functions against real files while somebody else holds or rewrites them. A thread
 * of the fixture holds a file for a moment, which the functions have to wait out, or the test
 * holds it for good, so that they have to give up and leave nothing behind. For the last test this
 * program starts itself twice as a writer and kills both writers, while the test looks whether the
 * file is ever anything but one whole version.
 */
#include "files/files.h"
#include "files/folders.h"

#include <gtest/gtest.h>

#include <thread>

#include "files/file_handle.h"
#include "tests/support/eventually.h"
#include "tests/support/process.h"
#include "tests/support/temporary_folder.h"

using namespace files;

namespace {

class Files : public testing::Test {
 protected:
  // Holds a file as a virus scanner does, who is through soon.
  void Hold(const Path& path, DWORD sharing = 0) {
    // Sharing 0 shuts out everyone else. FILE_SHARE_READ lets others read, but neither write,
    // replace nor move the file.
    held_ = FileHandle(path, GENERIC_READ, sharing, OPEN_EXISTING);
    ASSERT_TRUE(held_);
  }
  // The thread and the test share held_ without a lock, so call this again only after an operation
  // that had to wait for the earlier hold to end.
  void HoldForAMoment(const Path& path, DWORD sharing = 0) {
    Hold(path, sharing);
    moment_ = std::jthread([this] {
      Sleep(100);
      held_.Close();
    });
  }

  // Declared before the handle and so destroyed after it: an open file couldn't be deleted along
  // with its folder.
  TemporaryFolder folder;
  const Path file = folder / "file";
  std::string bytes;

 private:
  FileHandle held_;
  // Must stay behind held_: members are destroyed in reverse, so the thread is joined while the
  // handle it closes still exists.
  std::jthread moment_;
};

}  // namespace

TEST_F(Files, WaitForWhoeverLooksIntoThem) {
  WriteBytes(file, "old");
  HoldForAMoment(file);
  EXPECT_EQ(ReadWhole(file, bytes), ReadResult::kRead);
  EXPECT_EQ(bytes, "old");
  HoldForAMoment(file, FILE_SHARE_READ);
  EXPECT_TRUE(ReplaceWhole(file, "new"));
  EXPECT_EQ(ReadBytes(file), "new");
  HoldForAMoment(file, FILE_SHARE_READ);
  EXPECT_TRUE(Move(file, folder / "moved"));
  HoldForAMoment(folder / "moved");
  EXPECT_TRUE(Copy(folder / "moved", file));
  HoldForAMoment(file);
  EXPECT_TRUE(Flush(file));
  EXPECT_EQ(ReadBytes(file), "new");
}

TEST_F(Files, StayAsTheyAreWhereNothingHelps) {
  // A folder that is missing counts like a missing file, not like one that can't be read.
  EXPECT_EQ(ReadWhole(folder / "none" / "file", bytes), ReadResult::kMissing);
  WriteBytes(file, "old");
  // Nobody lets go of the file here, so the waiting must come to an end by itself.
  Hold(file);
  EXPECT_EQ(ReadWhole(file, bytes), ReadResult::kUnreadable);
  EXPECT_FALSE(ReplaceWhole(file, "new"));
  EXPECT_FALSE(KeepCopy(file));
  size_t entries = 0;
  for ([[maybe_unused]] const auto& entry : std::filesystem::directory_iterator(folder.path())) ++entries;
  // Neither the failed replacement nor the failed copy may leave a file of its own beside the old
  // one.
  EXPECT_EQ(entries, 1u);
}

TEST_F(Files, AreNoLinksAtADrivesRoot) {
  const Path at_root = Path(L"C:\\") / folder.path().filename();
  WriteBytes(at_root, "old");
  EXPECT_TRUE(ReplaceWhole(at_root, "new"));
  EXPECT_FALSE(IsForeignLink(at_root) || IsForeignLink(file) || IsForeignLink(L"C:\\windows"));
  EXPECT_TRUE(Remove(at_root));
}

// A drive's root has no "." in it. Wine's drives are links beside the folder of C.
TEST_F(Files, MayBeNoneOnADrive) {
  const Path name = folder.path().filename(), c = L"C:\\", q = L"Q:\\";
  std::filesystem::create_directories(c / name);
  // The link's target is resolved from dosdevices, where the link lies, and the link's own path
  // from C:\, where ln runs. With -f and -n a link left by an earlier run is replaced instead of
  // followed.
  RunProcess(L"Z:\\bin\\ln", L"-sfn ../drive_c/" + name.native() + L" ../dosdevices/q:", c);
  std::vector<FolderEntry> entries;
  EXPECT_TRUE(Eventually([&] { return IsFolder(q); }));
  // An empty drive is listed with success, 0, and no entries; a drive that is gone has to give an
  // error.
  EXPECT_EQ(ListFolder(q, entries), 0u);
  RunProcess(L"Z:\\bin\\rm", L"../dosdevices/q:", c);
  EXPECT_TRUE(Eventually([&] { return !IsFolder(q); }));
  EXPECT_NE(ListFolder(q, entries), 0u);
  EXPECT_NE(ListFolder(folder / "none", entries), 0u);
  EXPECT_TRUE(entries.empty());
  std::filesystem::remove(c / name);
}

TEST_F(Files, KeepACopyUnderAFreeName) {
  // There is no file yet, and nothing to keep counts as success.
  EXPECT_TRUE(KeepCopy(file));
  // The file holds the name its copy should get. On the second round file.old is taken, so the
  // copy goes to file.old2.
  for (const char* copy : {"file.old", "file.old2"}) {
    WriteBytes(file, copy);
    EXPECT_TRUE(KeepCopy(file));
    EXPECT_EQ(ReadBytes(folder / copy), copy);
  }
}

namespace {

// The sizes are far apart, so a mixture of both versions or a half-written one has the wrong
// length or the wrong letters.
constexpr size_t kSizes[] = {100, 3000000};

std::string Version(char letter) { return std::string(kSizes[letter == 'b'], letter); }

// A writer in a process of its own, which runs this same program.
class Writer {
 public:
  // The child inherits the environment as it is when CreateProcessW is called, so the variables
  // are set before. The next writer may change them without disturbing this one.
  Writer(const Path& file, char letter) {
    SetEnvironmentVariableW(L"QUOR_TEST_FILE", file.c_str());
    SetEnvironmentVariableA("QUOR_TEST_LETTER", std::string(1, letter).c_str());
    wchar_t program[MAX_PATH];
    GetModuleFileNameW(nullptr, program, MAX_PATH);
    // The writer's test is disabled and needs the first flag to run at all. The string isn't const
    // because CreateProcessW may write into its command line.
    std::wstring command = L"test --gtest_also_run_disabled_tests --gtest_filter=WriterProcess.*";
    STARTUPINFOW start{};
    start.cb = sizeof start;
    EXPECT_TRUE(CreateProcessW(program, command.data(), nullptr, nullptr, FALSE, DETACHED_PROCESS, nullptr, nullptr,
                               &start, &process_));
  }
  ~Writer() {  // killed wherever it is
    TerminateProcess(process_.hProcess, 1);
    // TerminateProcess doesn't wait. Without this the writer could still have the file open when
    // the next round begins or the folder is deleted.
    WaitForSingleObject(process_.hProcess, INFINITE);
    CloseHandle(process_.hThread);
    CloseHandle(process_.hProcess);
  }

 private:
  PROCESS_INFORMATION process_{};
};

}  // namespace

TEST(WriterProcess, DISABLED_WritesUntilItIsKilled) {
  wchar_t file[MAX_PATH];
  char letter[2];
  // Without the variable nobody started this as a writer, and the loop below would never end.
  if (!GetEnvironmentVariableW(L"QUOR_TEST_FILE", file, MAX_PATH)) return;
  GetEnvironmentVariableA("QUOR_TEST_LETTER", letter, sizeof letter);
  for (;;) ReplaceWhole(file, Version(letter[0]));
}

TEST_F(Files, AreAlwaysOneWholeVersion) {
  ASSERT_TRUE(ReplaceWhole(file, Version('a')));
  std::string last = Version('a');
  const auto has_changed = [&] {
    if (ReadWhole(file, bytes) != ReadResult::kRead) return false;
    EXPECT_TRUE(bytes == Version('a') || bytes == Version('b')) << bytes.size();
    // The old text is returned by value, while the right side is a reference that is read after
    // the exchange. So the old text is compared with the new one.
    return std::exchange(last, bytes) != last;
  };
  for (int round = 0; round < 4 && !HasFailure(); ++round) {
    Writer first(file, 'a');
    Writer second(file, 'b');
    // The first change shows that a writer is running; before that the looks below would prove
    // little.
    EXPECT_TRUE(Eventually(has_changed));
    for (int look = 0; look < 5; ++look) {
      has_changed();
      // The pause grows from 7 to 10 milliseconds over the rounds, which moves the moment when the
      // writers are killed.
      std::this_thread::sleep_for(std::chrono::milliseconds(7 + round));
    }
  }
}
