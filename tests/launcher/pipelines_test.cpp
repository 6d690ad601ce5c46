/*
 * Checks when pipelines have to be compiled before a game, and how the launcher follows the
 * program that does it. The stamp tests write a stamp by hand next to real files and ask whether
 * it still holds. For the preparation the test program copies itself under the game's name, and
 * the copy, recognised by its command line, plays the game and reports through the progress file.
 * That happens while its globals are initialised, so no test runs in the copy.
 */
#include <gtest/gtest.h>
#include <windows.h>

#include <thread>

#include "launcher/content/pipeline_preparation.h"
#include "launcher/content/pipeline_stamp.h"
#include "tests/support/temporary_folder.h"

using namespace launcher;

namespace {

constexpr wchar_t kToolFlag[] = L"--velt_renderer_prepare_pipelines=";

// Started as the game program, this test does what the game's tool mode does. How, its other argument says.
[[maybe_unused]] const bool plays_the_game = [] {
  const std::wstring command = GetCommandLineW();
  const size_t flag = command.find(kToolFlag);
  if (flag == std::wstring::npos) return false;
  // std::size counts the terminating zero of the array, hence the minus one. The path then runs up
  // to the next quotation mark.
  const size_t start = flag + std::size(kToolFlag) - 1;
  const std::filesystem::path progress = command.substr(start, command.find(L'"', start) - start);
  // Some progress is reported before the sleep, because the test asks to skip only once it has
  // seen something done. The process then stays until it is ended from outside.
  if (command.find(L"--hangs") != std::wstring::npos) {
    WriteBytes(progress, "compiling 1 10\n");
    Sleep(INFINITE);
  }
  WriteBytes(progress,
             command.find(L"--fails") != std::wstring::npos ? "failed 0 0 no Vulkan device\n" : "done 1200 1200\n");
  // Ends the copy before main is reached. The exit code is 0 after a failure too, so the failure
  // can be learnt only from the progress file.
  TerminateProcess(GetCurrentProcess(), 0);
  return true;
}();

const std::vector<std::string>& TwoDevices() {
  // The stamps below name the second device, so a match with any but the first must count, and its
  // name has a space in it.
  static const std::vector<std::string> devices = {"one", "two devices"};
  return devices;
}

class PipelineStamp : public testing::Test {
 protected:
  std::string Line(const std::filesystem::path& file, const std::string& name) {
    WIN32_FILE_ATTRIBUTE_DATA data;
    EXPECT_TRUE(GetFileAttributesExW(file.c_str(), GetFileExInfoStandard, &data));
    // Joins the two halves of the file time; the shift binds tighter than the bitwise or.
    const int64_t time =
        static_cast<int64_t>(data.ftLastWriteTime.dwHighDateTime) << 32 | data.ftLastWriteTime.dwLowDateTime;
    return "file " + std::to_string(data.nFileSizeLow) + " " + std::to_string(time) + " " + name + "\n";
  }
  // Replaces the stamp of the call before, then asks.
  bool Needs(const std::string& stamp) {
    WriteBytes(PipelineCacheFolder(exe_folder) / "5C2E7A19.prepared", stamp);
    return NeedsPipelinePreparation(exe_folder, TwoDevices);
  }

  TemporaryFolder folder;
  const std::wstring exe_folder = folder.path().wstring();
};

}  // namespace

TEST_F(PipelineStamp, IsFreshOnlyForTheSameFilesAndDriver) {
  const std::string head = "velt_renderer prepared 1\n";
  const std::string driver = "driver two devices\r\n";
  EXPECT_FALSE(NeedsPipelinePreparation(exe_folder, TwoDevices)) << "nothing to compile";
  const auto list = folder / "5C2E7A19.pipelines.list";
  WriteBytes(list, "list");
  EXPECT_TRUE(NeedsPipelinePreparation(exe_folder, TwoDevices)) << "no stamp";
  const std::string relative = Line(list, "5C2E7A19.pipelines.list");
  EXPECT_FALSE(Needs(head + relative + driver));
  // The order of the lines doesn't matter, and a line with an unknown word is passed over.
  EXPECT_FALSE(Needs(head + driver + Line(list, list.string()) + "\nother word\n")) << "an absolute path";
  EXPECT_TRUE(Needs("velt_renderer prepared 2\n" + relative + driver));
  EXPECT_TRUE(Needs(head + relative));
  EXPECT_TRUE(Needs(head + relative + "driver another\n"));
  EXPECT_TRUE(Needs(head + driver)) << "the list is new";
  WriteBytes(folder / "other file", "x");
  const std::string other = Line(folder / "other file", "other file");
  EXPECT_FALSE(Needs(head + relative + other + driver));
  // The size stays the same and the line in the stamp keeps the old time, so the time alone makes
  // the difference.
  std::filesystem::last_write_time(folder / "other file",
                                   std::filesystem::file_time_type::clock::now() + std::chrono::hours(1));
  EXPECT_TRUE(Needs(head + relative + other + driver)) << "touched";
}

TEST(PipelinePreparation, FollowsTheGameAndEndsIt) {
  TemporaryFolder folder;
  const std::wstring exe_folder = folder.path().wstring();
  const auto run = [&](const wchar_t* arguments, bool skip) {
    PipelinePreparation preparation;
    preparation.Start(exe_folder, arguments);
    while (preparation.Snapshot().state == PipelinePreparation::kRunning) {
      if (skip && preparation.Snapshot().done > 0) preparation.RequestSkip();
      std::this_thread::sleep_for(std::chrono::milliseconds(5));
    }
    return preparation.Snapshot();
  };
  // The program has not been copied yet, and 2 is the Windows error for a file that is not found.
  EXPECT_EQ(run(L"", false).text, "CreateProcess 2");
  wchar_t program[MAX_PATH];
  GetModuleFileNameW(nullptr, program, MAX_PATH);
  std::filesystem::copy_file(program, folder / "Quorvane.exe");

  const auto compiled = run(L"", false);
  EXPECT_EQ(compiled.state, PipelinePreparation::kCompiled);
  EXPECT_EQ(compiled.done, 1200u);
  const auto failed = run(L" --fails", false);
  EXPECT_EQ(failed.state, PipelinePreparation::kFailed);
  EXPECT_EQ(failed.text, "no Vulkan device");
  EXPECT_EQ(run(L" --hangs", true).state, PipelinePreparation::kSkipped);
  // None of the three outcomes may leave its progress file behind.
  EXPECT_TRUE(std::filesystem::is_empty(PipelineCacheFolder(exe_folder)));
}
