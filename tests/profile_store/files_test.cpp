#include <thread>

#include "tests/profile_store/store_fixture.h"
#include "tests/support/eventually.h"

using namespace profile_store;

TEST_F(StoreTest, VerifyCopyReadsToTheEnd) {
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

namespace {

constexpr size_t kSizes[] = {100, 3000000};

std::string Version(char letter) { return std::string(kSizes[letter == 'b'], letter); }

// A writer in a process of its own, which runs this same program.
class Writer {
 public:
  Writer(const Path& file, char letter) {
    SetEnvironmentVariableW(L"QUOR_TEST_FILE", file.c_str());
    SetEnvironmentVariableA("QUOR_TEST_LETTER", std::string(1, letter).c_str());
    wchar_t program[MAX_PATH];
    GetModuleFileNameW(nullptr, program, MAX_PATH);
    std::wstring command = L"test --gtest_also_run_disabled_tests --gtest_filter=WriterProcess.*";
    STARTUPINFOW start{};
    start.cb = sizeof start;
    EXPECT_TRUE(CreateProcessW(program, command.data(), nullptr, nullptr, FALSE, DETACHED_PROCESS, nullptr, nullptr, &start,
                               &process_));
  }
  ~Writer() {  // killed wherever it is
    TerminateProcess(process_.hProcess, 1);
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
  if (!GetEnvironmentVariableW(L"QUOR_TEST_FILE", file, MAX_PATH)) return;
  GetEnvironmentVariableA("QUOR_TEST_LETTER", letter, sizeof letter);
  for (;;) WriteFileAtomically(file, Version(letter[0]));
}

TEST_F(StoreTest, AFileIsAlwaysOneWholeVersion) {
  const Path file = folder / "file";
  ASSERT_TRUE(WriteFileAtomically(file, Version('a')));
  std::string last = Version('a');
  const auto has_changed = [&] {
    std::string bytes;
    if (ReadWholeFile(file, bytes) != FileState::kRead) return false;
    EXPECT_TRUE(bytes == Version('a') || bytes == Version('b')) << bytes.size();
    return std::exchange(last, bytes) != last;
  };
  for (int round = 0; round < 12 && !HasFailure(); ++round) {
    Writer first(file, 'a');
    Writer second(file, 'b');
    EXPECT_TRUE(Eventually(has_changed));
    for (int look = 0; look < 5; ++look) {
      has_changed();
      std::this_thread::sleep_for(std::chrono::milliseconds(7 + round));
    }
  }
}
