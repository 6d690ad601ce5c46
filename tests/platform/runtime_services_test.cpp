/*
 * Tests the runtime's services: flags and their sources, logging, the crash handler and precise
 * sleep. Flags and loggers belong to the whole process, so the flags registered here at program
 * start are shared by the tests that use them. Log tests write into a temporary folder, flush, and
 * search the files. Crash tests run their lambda in a child process, where logging must be set up
 * first; the parent then checks for exit code 99 and matches the child's error output against a
 * pattern.
 */
#include <gtest/gtest.h>
#include <spdlog/sinks/callback_sink.h>
#include <windows.h>
#include <winternl.h>

#include <array>
#include <chrono>
#include <cstring>
#include <stdexcept>
#include <thread>

#include "platform/rexruntime/src/config_files.h"
#include "rex/filesystem.h"
#include "rex/flag.h"
#include "rex/logging.h"
#include "rex/thread.h"
#include "tests/support/temporary_folder.h"

// Declared by hand, as winternl.h doesn't offer it. It finds the loader's record of the module
// that holds an address.
extern "C" NTSTATUS NTAPI LdrFindEntryForAddress(const void* address, LDR_DATA_TABLE_ENTRY** entry);

namespace {

std::atomic<int32_t> rate{60};
std::atomic<bool> shown{false};
const rex::cvar::FlagRegistrar kRate(rex::cvar::Describe("test_rate", "", "", rate));
const rex::cvar::FlagRegistrar kShown(rex::cvar::Describe("test_shown", "", "", shown));
// The flag's text is a static local, so it outlives the lambda that registers it. Only the three
// listed values are accepted.
const rex::cvar::FlagRegistrar kMode = [] {
  static rex::cvar::TextFlag mode("auto");
  return rex::cvar::FlagRegistrar(rex::cvar::Describe("test_mode", "", "", mode)).allowed({"auto", "on", "off"});
}();

// Counts the logs that hold a second stack line, so a trace that broke off after line #0 doesn't
// count. A missing folder yields 0, because the error code keeps the iterator from throwing.
size_t LogsWithAStack(const std::filesystem::path& folder) {
  size_t count = 0;
  std::error_code no_folder;
  for (const auto& file : std::filesystem::directory_iterator(folder, no_folder)) {
    count += ReadBytes(file.path()).find("#1 ") != std::string::npos;
  }
  return count;
}

}  // namespace

TEST(Flags, KeepTheValueOfTheStrongestSource) {
  TemporaryFolder folder;
  const std::filesystem::path config = folder / "quor.toml";
  // Holds one value that loses to the command line, one that is taken, one that isn't allowed and
  // one for an unknown flag. Loading still succeeds, and the last two change nothing.
  WriteBytes(config, "test_rate = 30\ntest_shown = true\ntest_mode = 'loud'\nno_such_flag = 1\n");
  std::vector<std::string> heard;
  rex::cvar::RegisterChangeCallback("test_rate", [&](auto, std::string_view text) { heard.emplace_back(text); });

  char program[] = "program", first[] = "--test_rate=120fps", second[] = "file", third[] = "";
  char* arguments[] = {program, first, second, third};
  // Arguments that aren't flags come back to the caller, without the program's name.
  EXPECT_EQ(rex::cvar::Init(4, arguments), (std::vector<std::string>{"file", ""}));
  const uint64_t generation = rex::cvar::Generation();
  EXPECT_TRUE(rex::cvar::LoadConfig(config));
  // The command line beats the file's 30, and the number is read from the front of "120fps".
  EXPECT_EQ(rex::cvar::Query<int32_t>("test_rate"), 120);
  EXPECT_TRUE(shown);
  EXPECT_EQ(rex::cvar::GetFlagByName("test_mode"), "auto");
  EXPECT_NE(rex::cvar::Generation(), generation);
  EXPECT_TRUE(rex::cvar::HasNonDefaultValue("test_rate"));

  // A value set while running beats the command line in turn.
  EXPECT_TRUE(rex::cvar::SetFlagByName("test_rate", "75"));
  EXPECT_FALSE(rex::cvar::SetFlagByName("test_mode", "loud"));
  EXPECT_FALSE(rex::cvar::SetFlagByName("no_such_flag", "1"));
  EXPECT_EQ(rate, 75);
  // Listeners get the text as it was given, and the file's losing 30 was never announced.
  EXPECT_EQ(heard, (std::vector<std::string>{"120fps", "75"}));

  WriteBytes(config, "test_rate = = 1\ntest_shown = false\n");  // one bad line
  EXPECT_TRUE(rex::cvar::LoadConfig(config));
  // A line that can't be parsed doesn't stop the lines after it from being read.
  EXPECT_FALSE(shown);
}

TEST(Flags, AreSetByTheLastFileThatHasThem) {
  TemporaryFolder folder;
  const std::filesystem::path file = folder / "quor.toml", later = folder / "quor_options.toml";
  WriteBytes(file, "test_rate = 50\ntest_shown = true\n");
  WriteBytes(later, "test_rate = 90\n");
  EXPECT_TRUE(rex::cvar::LoadConfig(file) && rex::cvar::LoadConfig(later));
  // A later file matters only if it has the flag itself: quor_options.toml sets test_rate but not
  // test_shown.
  EXPECT_EQ(rex::cvar::LaterConfigFile(file, "test_rate"), later);
  EXPECT_EQ(rex::cvar::LaterConfigFile(file, "test_shown"), "");
  EXPECT_EQ(rex::cvar::LaterConfigFile(later, "test_rate"), "");
}

TEST(Flags, TakeNumbersThatCanBeReckonedWith) {
  EXPECT_EQ(rex::cvar::ParseDouble("-0.5"), -0.5);
  // The whole text must be a finite number. 1.5x has something left over, and 1e999 is beyond the
  // largest double, about 1.8e308.
  for (const char* text : {"", "1.5x", "nan", "inf", "-infinity", "1e999"}) {
    EXPECT_EQ(rex::cvar::ParseDouble(text), std::nullopt) << text;
  }
}

TEST(Logging, KeepsLinesFromBeforeTheFileAndFollowsTheLevels) {
  TemporaryFolder folder;
  // Logged before there is a file, so the line must be kept until InitLogging opens one.
  rex::log::Info("early");
  rex::LogConfig config = rex::BuildLogConfig("info", {{"gpu", "error"}});
  config.application_name = "quor";
  // The folder's name has a letter outside ASCII, so the path must survive conversion.
  config.log_folder = folder / "lögs";
  rex::InitLogging(config);
  // Without this, setting log_level below would not reach the loggers, and "late" would be dropped
  // as the debug line before it is.
  rex::RegisterLogLevelCallback();
  spdlog::logger* gpu = rex::GetLoggerRaw(rex::RegisterLogCategory("gpu"));
  gpu->warn("unwanted");
  rex::log::Debug("unwanted");
  rex::cvar::SetFlagByName("log_level", "debug");
  rex::log::Debug("late");
  gpu->error("broken");
  // Lines may still sit in a buffer, and the files are read right after this.
  rex::FlushLogging();
  std::string text;
  for (const auto& file : std::filesystem::directory_iterator(config.log_folder)) text += ReadBytes(file.path());
  size_t place = 0;
  for (const char* part : {"early", "late", "[gpu]", "broken"}) {
    // Each search starts where the last part was found, so this checks the order of the lines as
    // well as their presence.
    place = text.find(part, place);
    ASSERT_NE(place, std::string::npos) << part << " in " << text;
  }
  EXPECT_EQ(text.find("unwanted"), std::string::npos);
  EXPECT_EQ(rex::GetLoggerRaw(1000), nullptr);
}

TEST(Logging, AnUnknownLevelCountsAsInfo) {
  TemporaryFolder folder;
  // Level names are case-sensitive, so "Debug" is as unknown as "loud". Both fall back to info,
  // and the log says so for log_level.
  rex::LogConfig config = rex::BuildLogConfig("Debug", {{"gpu", "loud"}});
  config.log_folder = folder.path();
  rex::InitLogging(config);
  EXPECT_EQ(rex::GetLoggerRaw(rex::RegisterLogCategory("core"))->level(), spdlog::level::info);
  EXPECT_EQ(rex::GetLoggerRaw(rex::RegisterLogCategory("gpu"))->level(), spdlog::level::info);
  rex::FlushLogging();
  for (const auto& file : std::filesystem::directory_iterator(folder.path())) {
    EXPECT_NE(ReadBytes(file.path()).find("log_level can't be \"Debug\""), std::string::npos);
  }
}

TEST(CrashHandler, EndsTheProgramWithAStack) {
  const std::filesystem::path logs = rex::filesystem::GetExecutableFolder() / "logs";
  const size_t before = LogsWithAStack(logs);
  const auto crash = [] {
    rex::InitLoggingEarly();
    *static_cast<volatile int*>(nullptr) = 1;
  };
  EXPECT_EXIT(crash(), testing::ExitedWithCode(99), "#0 runtime_services_test.exe");
  const auto call_null = [] {
    rex::InitLoggingEarly();
    // The volatile pointer keeps the compiler from working out that the target is null and
    // changing the call.
    void (*volatile function)() = nullptr;
    function();
  };
  EXPECT_EXIT(call_null(), testing::ExitedWithCode(99), "executing 0x0");
  const auto leave_uncaught = [] {
    rex::InitLoggingEarly();
    throw std::runtime_error("lost");
  };
  // Thrown on a thread of its own, because the test framework catches exceptions that leave the
  // statement on its own thread, and the handler would never see this one.
  EXPECT_EXIT(std::thread(leave_uncaught).join(), testing::ExitedWithCode(99), "nobody caught: lost");
  const auto abort = [] {
    rex::InitLoggingEarly();
    std::abort();
  };
  EXPECT_EXIT(abort(), testing::ExitedWithCode(99), "abort\\(\\) was called");
  // The libraries that players get know the names of their functions too.
  EXPECT_EXIT(abort(), testing::ExitedWithCode(99), "rexruntime.dll\\+0x\\w+ rex::EndProgramAfterFault");

  // None had a log file yet, so each has left one of its own.
  EXPECT_GE(LogsWithAStack(logs), before + 4);
  std::error_code still_used;  // by other test programs beside this one
  std::filesystem::remove_all(logs, still_used);
}

// Uses up the stack. The volatile block takes at least 500 bytes a call, so 1 MiB lasts for fewer
// than 2100 calls. Adding to the result after the call keeps it from becoming a loop, and reading
// depth anew each time hides that the recursion has no end.
int CallItself(volatile int* depth) {
  volatile char block[500];
  block[0] = 1;
  return *depth ? CallItself(depth) + block[0] : 0;
}

// Writes over free memory of all sizes, and the lists that lead to it.
void DamageHeaps() {
  for (const HANDLE heap : {GetProcessHeap(), reinterpret_cast<HANDLE>(_get_heap_handle())}) {
    std::array<void*, 1000> blocks;
    // Sizes run from 16 to 4000 bytes in steps of 16, and each occurs four times.
    for (size_t i = 0; i < blocks.size(); ++i) blocks[i] = HeapAlloc(heap, 0, 16 + i % 250 * 16);
    // Frees every other block, so that the free ones lie scattered among blocks still in use.
    for (size_t i = 0; i < blocks.size(); i += 2) HeapFree(heap, 0, blocks[i]);
    // Overwrites the 16 bytes before each freed block and its first 32, where the heap may keep
    // its own records.
    for (size_t i = 0; i < blocks.size(); i += 2) std::memset(static_cast<char*>(blocks[i]) - 16, 'A', 48);
  }
}

TEST(CrashHandler, EndsAProgramThatLacksStackOrHeap) {
  const auto overflow = [] {
    rex::InitLoggingEarly();
    volatile int depth = 1;
    CallItself(&depth);
  };
  EXPECT_EXIT(std::thread(overflow).join(), testing::ExitedWithCode(99),
              "#1 runtime_services_test.exe\\+0x\\w+ CallItself");
  const std::filesystem::path logs = rex::filesystem::GetExecutableFolder() / "logs of a damaged heap";
  // Clears what an earlier run left, so that an old log can't satisfy the checks below.
  std::filesystem::remove_all(logs);
  const auto damage = [&] {
    rex::InitLoggingEarly();
    rex::LogConfig config = rex::BuildLogConfig("info", {});
    config.log_folder = logs;
    // The log is set up while the heap is still whole; after the damage, an allocation may itself
    // crash.
    rex::InitLogging(config);
    DamageHeaps();
    // Asks for many sizes, so that sooner or later the heap follows one of the overwritten
    // records.
    for (size_t size = 1; size < 5000; ++size) HeapAlloc(GetProcessHeap(), 0, size);
  };
  EXPECT_EXIT(damage(), testing::ExitedWithCode(99), "");
  // Stops here if there is no folder, since the iterator below would throw.
  ASSERT_TRUE(std::filesystem::exists(logs));
  for (const auto& file : std::filesystem::directory_iterator(logs)) {
    // C0000005 is Windows' code for an access violation.
    EXPECT_NE(ReadBytes(file.path()).find("crash, code C0000005, at 0x"), std::string::npos);
  }
  std::filesystem::remove_all(logs);
}

// A translated game's takes seconds.
TEST(CrashHandler, ReadsAProgramsFileOnceForAllLinesOfTheStack) {
  const auto crash = [] {
    rex::InitLoggingEarly();
    // From the first line on, Windows tells a place where no file is.
    rex::AddSink(std::make_shared<spdlog::sinks::callback_sink_mt>([](const spdlog::details::log_msg& line) {
      // Waits for the first line of the stack, by which time the program's file has been read.
      if (!std::string_view(line.payload.data(), line.payload.size()).starts_with("#0 ")) return;
      LDR_DATA_TABLE_ENTRY* program = nullptr;
      LdrFindEntryForAddress(GetModuleHandleW(nullptr), &program);
      program->FullDllName.Buffer[0] = L'?';
    }));
    *static_cast<volatile int*>(nullptr) = 1;
  };
  // The word after the offset is the function's name. Line #1 can have it only if what was read
  // for line #0 is still in use.
  EXPECT_EXIT(crash(), testing::ExitedWithCode(99), "#1 runtime_services_test.exe\\+0x\\w+ \\w");
}

TEST(Thread, NeverSleepsTooShort) {
  for (const uint64_t microseconds : {100, 900, 3500}) {
    const auto start = std::chrono::steady_clock::now();
    rex::thread::PreciseSleep(microseconds);
    // Allows one microsecond less, so 3500 must last at least 3499. There is no upper limit, since
    // a busy system may wake a thread late.
    EXPECT_GE(std::chrono::steady_clock::now() - start, std::chrono::microseconds(microseconds - 1));
  }
}
