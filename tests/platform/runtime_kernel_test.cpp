// A small title, written as translated code is, runs on the runtime.
#include <gtest/gtest.h>

#include <immintrin.h>
#include <windows.h>

#include <atomic>
#include <fstream>
#include <functional>
#include <thread>

#include "files/file_handle.h"
#include "rex/filesystem.h"
#include "rex/flag.h"
#include "rex/kernel/exports.h"
#include "rex/logging.h"
#include "rex/ppc_instructions.h"
#include "rex/runtime.h"
#include "rex/thread.h"
#include "tests/support/eventually.h"
#include "tests/support/log_lines.h"
#include "tests/support/package_builder.h"
#include "tests/support/temporary_folder.h"
#include "tests/velt_renderer/execution/graphics_system.h"

using rex::Runtime;
using rex::system::object_ref;
using rex::system::XThread;

namespace {

constexpr uint32_t kCode = 0x821D0000;
constexpr uint32_t kData = 0x82A00000;  // left to the test

using Step = std::function<void(PPCContext&, uint8_t*)>;
// The function table takes plain function pointers, which can't carry captures. So each address
// has a fixed RunStep that calls whatever the test has put here. A step must be set before a
// thread gets to its address, as calling an empty one throws.
Step steps[4];
template <int index>
void RunStep(PPCContext& context, uint8_t* base) {
  steps[index](context, base);
}

uint64_t HostAddress(PPCFunc* function) { return reinterpret_cast<uint64_t>(function); }
// Guest addresses and the host functions behind them, in rising order and ended by a pair of
// zeros. The last function sits at 0x816774, the last instruction of a code range of 0x816778
// bytes.
const PPCFuncMapping kFunctions[] = {{kCode, HostAddress(RunStep<0>)},
                                     {kCode + 4, HostAddress(RunStep<1>)},
                                     {kCode + 0x100, HostAddress(RunStep<2>)},
                                     {kCode + 0x816774, HostAddress(RunStep<3>)},
                                     {0, 0}};
// The image begins at 0x82000000 and is 0xB90000 bytes long, so it ends at 0x82B90000. The code
// ends at 0x829E6778, below kData.
const rex::PPCImageInfo kImage = {kCode, 0x816778, 0x82000000, 0xB90000, kFunctions, 0, nullptr, 0, 1};

// Starts a runtime on a small title in a folder of its own. The folder outlives the runtime, so a
// test can reset it, call Start again and see what was really stored.
struct Kernel : testing::Test {
  TemporaryFolder folder;
  std::filesystem::path game = folder.path() / "game", user = folder.path() / "user";
  std::unique_ptr<Runtime> runtime;

  void SetUp() override {
    rex::system::TitleImage image;
    image.title_id = 0x5C2E7A19;
    image.entry_point = kCode;
    image.achievements = {{7, 20, 8, {{"en", "Seven"}, {"de", "Sieben"}}, {}, {}, {1, 2, 3}},
                          {9, 5, 8, {{"en", "Nine"}}, {}, {}, {}}};
    image.sections = {{kData, 8, {0xAB}}};
    const std::vector<uint8_t> file = WriteTitleImage(image);
    WriteBytes(game / "default.xex", {reinterpret_cast<const char*>(file.data()), file.size()});
    Start();
  }
  // The runtime goes first, since its threads may still be inside a step. The steps go too,
  // because they hold references to locals of the test that has ended.
  void TearDown() override {
    runtime.reset();
    for (Step& step : steps) step = nullptr;
  }
  // The new runtime is built before the assignment drops an old one. Tests that start the title
  // again therefore reset the old one themselves beforehand.
  void Start() {
    runtime = std::make_unique<Runtime>(game, user, "", user / "cache", "");
    rex::RuntimeConfig config;
    config.kernel_initializer = rex::kernel::InitializeKernel;
    ASSERT_EQ(runtime->Setup(kImage, std::move(config)), 0u);
    ASSERT_EQ(runtime->LoadXexImage("game:\\default.xex"), 0u);
  }
  // Runs main as the title's first thread and waits for its end without a time limit. Threads that
  // main has started may still be running afterwards.
  void RunTitle(Step main) {
    steps[0] = std::move(main);
    const object_ref<XThread> thread = runtime->PrepareModuleLaunch();
    thread->Resume();
    ASSERT_TRUE(thread->Wait(0, 0, 0));
  }
};

// Passes arguments as the console does, in r3 to r10, and takes the result from r3. There is room
// for eight; a ninth has to be stored on the guest's stack by the caller. Since r3 is overwritten,
// a step must save its own argument before its first call.
uint64_t CallExport(PPCFunc& function, PPCContext& context, uint8_t* base, std::initializer_list<uint64_t> arguments) {
  PPCRegister* const registers[] = {&context.r3, &context.r4, &context.r5, &context.r6,
                                    &context.r7, &context.r8, &context.r9, &context.r10};
  size_t index = 0;
  for (const uint64_t argument : arguments) registers[index++]->u64 = argument;
  function(context, base);
  return context.r3.u64;
}

void StoreText(uint8_t* base, uint32_t address, std::string_view text) {
  for (const char letter : text) guest::Store<char>(base, address++, letter);
  guest::Store<char>(base, address, '\0');
}

// A handle; 0 when the file did not open.
uint32_t OpenFile(PPCContext& context, uint8_t* base, std::string_view file, uint32_t disposition, bool write) {
  // These are fixed places in the test's data, and the handle comes back at kData itself. A call
  // thus overwrites what a step has kept at any of the three.
  const uint32_t attributes = kData + 0x400, path = kData + 0x500;
  StoreText(base, path, file);
  guest::Store<uint16_t>(base, attributes + 16, static_cast<uint16_t>(file.size()));
  guest::Store<uint32_t>(base, attributes + 20, path);
  // The attributes point to a counted string, a length at 16 and an address at 20, and that string
  // points to the text. The length leaves out the closing zero.
  guest::Store<uint32_t>(base, attributes + 4, attributes + 16);
  const uint32_t access = write ? 0x40000000 : 0x80000000;
  const uint64_t status =
      CallExport(__imp__NtCreateFile, context, base, {kData, access, attributes, 0, 0, 0, 0, disposition});
  return status == 0 ? guest::Load<uint32_t>(base, kData) : 0;
}

// A title that saves: what its thread does, in calls of the console.
struct Saver {
  PPCContext& context;
  uint8_t* base;

  // Fills in what the call reads of a save's record: its type at 4 and its file name at 264. The
  // root name stays at kData + 0x100, where CloseSave finds it, so CloseSave closes the root that
  // was opened last.
  void OpenSave(uint32_t flags, std::string_view root = "save") const {
    StoreText(base, kData + 0x100, root);
    guest::Store<uint32_t>(base, kData + 0x204, 1);
    StoreText(base, kData + 0x200 + 264, "slot1");
    EXPECT_EQ(CallExport(__imp__XamContentCreate, context, base, {0, kData + 0x100, kData + 0x200, flags, 0, 0, 0}),
              0u);
  }
  void CloseSave() const { CallExport(__imp__XamContentClose, context, base, {kData + 0x100, 0}); }
  uint32_t Open(std::string_view file, uint32_t disposition, bool write = true) const {
    return OpenFile(context, base, "save:\\" + std::string(file), disposition, write);
  }
  // Returns the status, where 0 means that the text was written.
  uint32_t Write(uint32_t file, std::string_view text) const {
    StoreText(base, kData + 0x600, text);
    return CallExport(__imp__NtWriteFile, context, base, {file, 0, 0, 0, 0, kData + 0x600, text.size(), 0});
  }
  bool Close(uint32_t file) const { return CallExport(__imp__NtClose, context, base, {file}) == 0; }
};

}  // namespace

TEST_F(Kernel, FillsTheSlotsOfIndirectCalls) {
  uint8_t* base = runtime->memory()->virtual_membase();
  // The slots begin where the image ends. An instruction has 4 bytes and a host pointer 8, hence
  // the factor 2: the slot of kCode + 0x100 is 0x200 bytes into the table.
  const auto slot = [&](uint32_t target) {
    PPCFunc* function;
    std::memcpy(&function, base + 0x82B90000 + 2 * (target - kCode), sizeof function);
    return function;
  };
  EXPECT_EQ(slot(kCode), RunStep<0>);
  EXPECT_EQ(slot(kCode + 0x816774), RunStep<3>);
  // Lies between two functions, so its slot has to be empty and not hold that of a neighbour.
  EXPECT_EQ(slot(kCode + 8), nullptr);
  EXPECT_EQ(slot(kCode + 0x826774), nullptr);  // the last that calls look at
  EXPECT_EQ(rex::runtime::ResolveIndirectFunction(kCode + 0x100), RunStep<2>);
  EXPECT_EQ(guest::Load<uint8_t>(base, kData), 0xAB);
}

TEST_F(Kernel, ResolvesIndirectCallsWithoutASlot) {
  uint8_t* base = runtime->memory()->virtual_membase();
  PPCContext context{};
  int calls = 0;
  // Counts the calls that arrive, whichever way they were resolved.
  steps[1] = [&](PPCContext&, uint8_t*) { ++calls; };
  guest::CallIndirect(context, base, kCode + 4);
  // A filled slot is called directly and leaves indirect_target alone. It is set when the slot is
  // empty, which shows below which way a call took.
  EXPECT_EQ(context.indirect_target, 0u);
  // Empties the slot of kCode + 4 alone: 2 * 4 bytes into the table, 8 bytes long.
  std::memset(base + 0x82B90000 + 2 * 4, 0, 8);
  guest::CallIndirect(context, base, kCode + 4);
  EXPECT_EQ(context.indirect_target, kCode + 4);
  EXPECT_EQ(calls, 2);
  // Each of the two calls below ends its process, so it runs in a child process, which sets up its
  // log before the message is due.
  const auto call = [&](uint32_t target) {
    rex::InitLoggingEarly();
    guest::CallIndirect(context, base, target);
  };
  // One address lies just before the code, the other inside it but between two functions.
  EXPECT_EXIT(call(kCode - 4), testing::ExitedWithCode(99), "the game calls 821CFFFC, where no function begins");
  EXPECT_EXIT(call(kCode + 8), testing::ExitedWithCode(99), "the game calls 821D0008");
}

TEST_F(Kernel, RunsThreadsThatWaitForEachOther) {
  const uint32_t handles = kData + 0x100;
  steps[1] = [&](PPCContext& context, uint8_t* base) {
    // Read before the first export call, which puts its own arguments and result into r3.
    const uint32_t argument = context.r3.u32;
    CallExport(__imp__NtWaitForSingleObjectEx, context, base, {guest::Load<uint32_t>(base, handles), 0, 0, 0});
    // The thread is created with the argument 40 and the flag 1 << 26, which has to show as a 2 at
    // r13 + 0x10C. Together they make the 42 that the title expects.
    guest::Store<uint32_t>(base, handles + 8, argument + guest::Load<uint8_t>(base, context.r13.u32 + 0x10C));
  };
  RunTitle([&](PPCContext& context, uint8_t* base) {
    CallExport(__imp__NtCreateEvent, context, base, {handles, 0, 1, 0});
    CallExport(__imp__ExCreateThread, context, base, {handles + 4, 0x8000, 0, 0, kCode + 4, 40, 1u << 26});
    const uint32_t thread = guest::Load<uint32_t>(base, handles + 4);
    // A negative time counts from now, in steps of 100 ns: 200000 * 100 ns = 20 ms. The thread is
    // still waiting for the event then, so the wait ends with 0x102, a timeout.
    guest::Store<int64_t>(base, handles + 16, -200000);  // 20 ms from now
    EXPECT_EQ(CallExport(__imp__NtWaitForSingleObjectEx, context, base, {thread, 0, 0, handles + 16}), 0x102u);
    CallExport(__imp__NtSetEvent, context, base, {guest::Load<uint32_t>(base, handles), 0});
    EXPECT_EQ(CallExport(__imp__NtWaitForSingleObjectEx, context, base, {thread, 0, 0, 0}), 0u);
    EXPECT_EQ(guest::Load<uint32_t>(base, handles + 8), 42u);
    EXPECT_EQ(CallExport(__imp__NtClose, context, base, {thread}), 0u);
    // The handle was closed a line above, so closing it again must be an error.
    EXPECT_NE(CallExport(__imp__NtClose, context, base, {thread}), 0u);
  });
}

TEST_F(Kernel, EndsATitleWhoseThreadsWaitComputeOrNeverRan) {
  std::atomic<int> running = 0;
  // Its destructor sets the flag, which shows that the waiting thread's stack was unwound and not
  // just abandoned.
  struct Unwound {
    std::atomic<bool>& flag;
    ~Unwound() { flag = true; }
  };
  std::atomic<bool> unwound = false;
  // Waits without a time limit for an event that nobody sets, so ending the title is the one way
  // out.
  steps[0] = [&](PPCContext& context, uint8_t* base) {
    const Unwound on_exit{unwound};
    guest::Store<uint32_t>(base, kData, 0);
    CallExport(__imp__NtCreateEvent, context, base, {kData, 0, 0, 0});
    ++running;
    CallExport(__imp__NtWaitForSingleObjectEx, context, base, {guest::Load<uint32_t>(base, kData), 0, 0, 0});
    ADD_FAILURE() << "the wait has returned";
  };
  steps[1] = [&](PPCContext&, uint8_t*) {
    ++running;
    // This loop calls nothing of the kernel, so the thread can't be asked to stop at its next
    // call.
    for (;;) _mm_pause();
  };
  rex::system::KernelState* kernel = runtime->kernel_state();
  const object_ref<XThread> threads[] = {kernel->CreateThread(kCode, 0, 0, 0, "waits"),
                                         kernel->CreateThread(kCode + 4, 0, 0, 0, "computes"),
                                         kernel->CreateThread(kCode + 4, 0, 0, 0, "never ran")};
  threads[0]->Resume();
  threads[1]->Resume();
  // Makes sure that both resumed threads are inside their steps before the title is ended. The
  // third is not resumed and must not add to the count later.
  EXPECT_TRUE(Eventually([&] { return running == 2; }));
  kernel->TerminateTitle();
  // A time limit of 0 doesn't wait: the threads must have ended by the time TerminateTitle
  // returns.
  for (const auto& thread : threads) EXPECT_TRUE(thread->Wait(0, 0, 0, std::chrono::seconds(0)));
  EXPECT_TRUE(unwound);
  EXPECT_EQ(running, 2);
}

TEST_F(Kernel, LeavesTheGraphicsSystemToTheWindowWhenItCantStart) {
  runtime = std::make_unique<Runtime>(game, user, "", user / "cache", "");
  rex::PPCImageInfo broken = kImage;
  broken.code_size = 4;  // less than the table's functions need
  rex::RuntimeConfig config;
  config.graphics_system = std::make_unique<velt_renderer::GraphicsSystem>();
  // Taken before the config is moved into Setup, to compare with what the runtime holds after the
  // failure.
  const rex::system::IGraphicsSystem* const graphics = config.graphics_system.get();
  EXPECT_TRUE(rex::Failed(runtime->Setup(broken, std::move(config))));
  EXPECT_EQ(runtime->graphics_system(), graphics);
}

// Looks for handles that a run leaves behind, and for threads that keep a title from ending.
TEST_F(Kernel, StartsAndEndsManyTimes) {
  steps[0] = [](PPCContext& context, uint8_t* base) {
    // The first thread ends without waiting for this one, so it is left over when the title's end
    // comes.
    CallExport(__imp__ExCreateThread, context, base, {0, 0, 0, 0, kCode + 4, 0, 0});
  };
  steps[1] = [](PPCContext& context, uint8_t* base) {
    // 1000000000 * 100 ns are 100 seconds, so the thread is still asleep when the title ends and
    // has to be woken for it.
    guest::Store<int64_t>(base, kData, -1000000000);
    CallExport(__imp__KeDelayExecutionThread, context, base, {0, 0, kData});
  };
  DWORD handles_before = 0, handles_after = 0;
  for (int round = 0; round < 50; ++round) {
    RunTitle(steps[0]);
    // Odd rounds end the title first, even ones leave it to the destructor of the runtime.
    if (round % 2) runtime->kernel_state()->TerminateTitle();
    runtime.reset();
    EXPECT_EQ(rex::system::kernel_state(), nullptr);
    // The first ten rounds overwrite the same count, which leaves that of round 9, when things
    // created once are there. It is compared with that of round 49, so even one lost handle a
    // round would exceed the 5 allowed.
    GetProcessHandleCount(GetCurrentProcess(), round < 10 ? &handles_before : &handles_after);
    Start();
  }
  EXPECT_LE(handles_after, handles_before + 5);
}

TEST_F(Kernel, LetsHostSystemsCallTheGame) {
  steps[2] = [](PPCContext& context, uint8_t*) {
    context.r3.u64 = context.r3.u64 * context.r4.u64;
    // Spoils a register that the caller has in use. Call has to put the 5 back: 6 * 7 + 5 = 47,
    // while without that the sum would be 42.
    context.r20.u64 = 0;
  };
  rex::runtime::FunctionDispatcher* functions = runtime->kernel_state()->function_dispatcher();
  uint64_t product = 0;
  const auto thread = functions->CreateHostThread("host", [&] {
    XThread::GetCurrentThread()->context().r20.u64 = 5;
    product = functions->Call(kCode + 0x100, {6, 7}) + XThread::GetCurrentThread()->context().r20.u64;
  });
  thread->Resume();
  ASSERT_TRUE(thread->Wait(0, 0, 0));
  EXPECT_EQ(product, 47u);
}

TEST_F(Kernel, KeepsSavesSettingsAndAchievementsOfThePlayer) {
  const uint32_t name = kData + 0x100, content = kData + 0x200, path = kData + 0x500;
  const uint32_t buffer = 0xA0100000;  // watched memory can be read into
  // Watches the page behind the buffer for reads or writes, so that the reads from files below
  // have to cope with a page under watch.
  runtime->memory()->EnablePhysicalMemoryAccessCallbacks(0x100000, 0x1000, true, false);
  RunTitle([&](PPCContext& context, uint8_t* base) {
    StoreText(base, name, "save");
    guest::Store<uint32_t>(base, content + 4, 1);
    guest::Store<uint16_t>(base, content + 8, 'S');
    StoreText(base, content + 264, "slot1");
    // Flag 3 opens a save that exists and must fail here, as there is none yet. Flag 4 then
    // creates it, and the 1 at kData says that it was new.
    EXPECT_EQ(CallExport(__imp__XamContentCreate, context, base, {0, name, content, 3, 0, 0, 0}), 3u);
    EXPECT_EQ(CallExport(__imp__XamContentCreate, context, base, {0, name, content, 4, kData, 0, 0}), 0u);
    EXPECT_EQ(guest::Load<uint32_t>(base, kData), 1u);
    const uint32_t file = OpenFile(context, base, "save:\\data.bin", 5, true);
    ASSERT_NE(file, 0u);
    StoreText(base, path, "progress");
    EXPECT_EQ(CallExport(__imp__NtWriteFile, context, base, {file, 0, 0, 0, 0, path, 8, 0}), 0u);
    // Reading starts at byte 3 of "progress". Of the 100 bytes asked for 5 are left, "gress", and
    // the last of them is an 's'.
    guest::Store<uint64_t>(base, kData + 8, 3);
    EXPECT_EQ(CallExport(__imp__NtReadFile, context, base, {file, 0, 0, 0, kData, buffer, 100, kData + 8}), 0u);
    EXPECT_EQ(guest::Load<uint32_t>(base, kData + 4), 5u);
    EXPECT_EQ(guest::Load<char>(base, buffer + 4), 's');
    CallExport(__imp__NtClose, context, base, {file});
    // The path would leave the folder of the save, so no file may be created there.
    EXPECT_EQ(OpenFile(context, base, "save:\\..\\other.bin", 5, true), 0u);
    EXPECT_EQ(OpenFile(context, base, "game:\\new.bin", 5, true), 0u);  // the game's files stay as they are
    EXPECT_NE(OpenFile(context, base, "GAME:\\default.xex", 1, false), 0u);
    CallExport(__imp__XamContentClose, context, base, {name, 0});
    // The root name went away with the save, so the same path opens nothing.
    EXPECT_EQ(OpenFile(context, base, "save:\\data.bin", 1, false), 0u);

    // Asks for content of type 1, at most 4 records of 308 bytes. The one save comes back with its
    // names, and the next call says with 18 that there are no more.
    CallExport(__imp__XamContentCreateEnumerator, context, base, {0, 0, 1, 0, 4, 0, kData});
    const uint32_t search = guest::Load<uint32_t>(base, kData);
    EXPECT_EQ(CallExport(__imp__XamEnumerate, context, base, {search, 0, buffer, 4 * 308, kData, 0}), 0u);
    EXPECT_EQ(guest::Load<uint32_t>(base, kData), 1u);
    EXPECT_EQ(guest::Load<char>(base, buffer + 264), 's');
    EXPECT_EQ(guest::Load<uint16_t>(base, buffer + 8), 'S');
    EXPECT_EQ(CallExport(__imp__XamEnumerate, context, base, {search, 0, buffer, 4 * 308, kData, 0}), 18u);

    const uint32_t setting = kData + 0x600, size = kData + 0x700, overlapped = kData + 0x800;
    // A setting with its number at 16, its type at 24, and the length and address of its data at
    // 32 and 36. The data are the first 3 bytes of "save".
    guest::Store<uint32_t>(base, setting + 16, 0x63E83FFF);
    guest::Store<uint8_t>(base, setting + 24, 6);
    guest::Store<uint32_t>(base, setting + 32, 3);
    guest::Store<uint32_t>(base, setting + 36, name);
    // With an overlapped block the call answers 997, pending, although the result in the block is
    // there already.
    EXPECT_EQ(CallExport(__imp__XamUserWriteProfileSettings, context, base, {0, 0, 1, setting, overlapped}), 997u);
    EXPECT_EQ(guest::Load<uint32_t>(base, overlapped), 0u);
    // This call has nine arguments. Eight go in registers and the ninth, the overlapped block, is
    // read from the stack at r1 + 0x54; 0 means none.
    guest::Store<uint32_t>(base, context.r1.u32 + 0x54, 0);
    guest::Store<uint32_t>(base, kData, 0x63E83FFF);
    // Without a buffer the call refuses with 122, buffer too small. The same request with a buffer
    // then succeeds.
    EXPECT_EQ(CallExport(__imp__XamUserReadProfileSettings, context, base, {0, 0, 0, 0, 1, kData, size, 0}), 122u);
    EXPECT_EQ(CallExport(__imp__XamUserReadProfileSettings, context, base, {0, 0, 0, 0, 1, kData, size, buffer}), 0u);
    const uint32_t read = guest::Load<uint32_t>(base, buffer + 4);
    EXPECT_EQ(guest::Load<uint32_t>(base, read + 32), 3u);
    // The third of the bytes "sav" that were stored above.
    EXPECT_EQ(guest::Load<char>(base, guest::Load<uint32_t>(base, read + 36) + 2), 'v');

    guest::Store<uint32_t>(base, kData, 0);
    guest::Store<uint32_t>(base, kData + 4, 7);
    EXPECT_EQ(CallExport(__imp__XamUserWriteAchievements, context, base, {1, kData, 0}), 0u);
  });
  // Saves and settings lie in folders named by player, title and kind, and the icon of the
  // unlocked achievement is written beside them.
  EXPECT_TRUE(std::filesystem::exists(user / "B13EBABEBABEBABE/5C2E7A19/00000001/slot1/data.bin"));
  EXPECT_TRUE(std::filesystem::exists(user / "5C2E7A19/profile/User/63E83FFF"));
  EXPECT_TRUE(std::filesystem::exists(user / "achievements/5C2E7A19/7.png"));
  // A new runtime knows the unlock from the disk alone. Number 7 is the first achievement of the
  // title, hence at(0).
  runtime.reset();
  Start();
  EXPECT_TRUE(runtime->kernel_state()->achievement_manager()->GetTitleAchievements().at(0).unlocked);
}

TEST_F(Kernel, KeepsTheOldSaveUntilTheNewOneIsWhole) {
  constexpr uint32_t kOpen = 1, kOverwrite = 5;           // of files
  constexpr uint32_t kCreateAlways = 2, kOpenAlways = 4;  // of saves
  const std::filesystem::path save = user / "B13EBABEBABEBABE/5C2E7A19/00000001/slot1", data = save / "data";
  // One whole run of the game: the title runs, its runtime goes away and a new one starts. A file
  // or save that is still open when the title returns is cut off there, as when the game is ended
  // in the middle.
  const auto play = [&](const std::function<void(const Saver&)>& title) {
    RunTitle([&](PPCContext& context, uint8_t* base) { title({context, base}); });
    runtime.reset();
    Start();
  };
  play([&](const Saver& game) {  // ends while it saves for the second time
    game.OpenSave(kOpenAlways);
    const uint32_t first = game.Open("data", kOverwrite);
    game.Write(first, "one");
    EXPECT_TRUE(game.Close(first));
    EXPECT_EQ(ReadBytes(data), "one");
    // The handle isn't kept, so this file stays open until the title ends and "tw" must not
    // replace "one" on the disk.
    game.Write(game.Open("data", kOverwrite), "tw");
    // Opens the file in other letters while it is being written, and has to get the unfinished
    // text, not the stored one.
    const uint32_t reader = game.Open("DATA", kOpen, false);
    CallExport(__imp__NtReadFile, game.context, game.base, {reader, 0, 0, 0, 0, kData + 0x700, 9, 0});
    EXPECT_EQ(guest::Load<char>(game.base, kData + 0x700), 't');  // the game sees what it has written
  });
  EXPECT_EQ(ReadBytes(data), "one");
  play([&](const Saver& game) {  // leaves its files open
    game.OpenSave(kOpenAlways);
    game.Open("data", kOpen, false);
    game.Write(game.Open("data", kOverwrite), "two");
    // Closing the save completes the files that are still open in it, so "two" takes the place of
    // "one".
    game.CloseSave();
  });
  EXPECT_EQ(ReadBytes(data), "two");
  play([&](const Saver& game) {  // ends while it writes a new save in the place of the old one
    game.OpenSave(kCreateAlways);
    // To the game the new save is empty from the start, while the old file stays on the disk until
    // the save is closed.
    EXPECT_EQ(game.Open("data", kOpen, false), 0u);
    game.Write(game.Open("data", kOverwrite), "th");
  });
  EXPECT_EQ(ReadBytes(data), "two");
  play([&](const Saver& game) {  // can't write
    game.OpenSave(kCreateAlways);
    // The file is opened without the right to write. The failed write also makes closing it fail,
    // and the save that is closed after that must not replace the old one.
    const uint32_t file = game.Open("data", kOverwrite, false);
    EXPECT_NE(game.Write(file, "three"), 0u);
    EXPECT_FALSE(game.Close(file));
    game.CloseSave();
  });
  EXPECT_EQ(ReadBytes(data), "two");
  play([&](const Saver& game) {
    game.OpenSave(kCreateAlways);
    const uint32_t file = game.Open("other", kOverwrite);
    game.Write(file, "four");
    EXPECT_TRUE(game.Close(file));
    game.CloseSave();
  });
  EXPECT_EQ(ReadBytes(save / "other"), "four");
  // The new save replaces the old one as a whole: "other" is there and "data" is gone.
  EXPECT_EQ(std::distance(std::filesystem::directory_iterator(save), {}), 1);
  play([&](const Saver& game) {  // two write one save at the same time, as two games with one player do
    game.OpenSave(kOpenAlways);
    const uint32_t first = game.Open("data", kOverwrite);
    game.Write(first, "fi");
    // Opens the same save under a second root name. OpenSave overwrites the first name at kData +
    // 0x100, but the handle that is already open isn't touched by that.
    game.OpenSave(kOpenAlways, "again");
    const uint32_t second = OpenFile(game.context, game.base, "again:\\data", kOverwrite, true);
    game.Write(second, "second");
    // Each writer has a text of its own until it closes its file. The one that closes last wins
    // with "fi" + "ve" whole, and nothing of "second" is mixed in.
    game.Write(first, "ve");
    EXPECT_TRUE(game.Close(second));
    EXPECT_EQ(ReadBytes(data), "second");
    EXPECT_TRUE(game.Close(first));
    EXPECT_EQ(ReadBytes(data), "five");
  });
}

// A game that can't read its save begins anew.
TEST_F(Kernel, WaitsForWhoeverHoldsASave) {
  constexpr uint32_t kOpen = 1, kOpenAlways = 4;
  const std::filesystem::path data = user / "B13EBABEBABEBABE/5C2E7A19/00000001/slot1/data";
  WriteBytes(data, "one");
  RunTitle([&](PPCContext& context, uint8_t* base) {
    const Saver game{context, base};
    game.OpenSave(kOpenAlways);
    // The first round bars others even from reading, the second lets them read but not write. The
    // game opens the file for just what is barred.
    for (const bool write : {false, true}) {
      files::FileHandle backup(data, GENERIC_READ, write ? FILE_SHARE_READ : 0, OPEN_EXISTING);
      // Lets go of the file after 300 ms, by which time Open is already trying. It is joined at
      // the end of the round, before the handle that it uses is destroyed.
      std::jthread closer([&] {
        std::this_thread::sleep_for(std::chrono::milliseconds(300));
        backup.Close();
      });
      const uint32_t file = game.Open("data", kOpen, write);
      EXPECT_NE(file, 0u) << write;
      game.Close(file);
    }
  });
}

TEST_F(Kernel, StoresAchievementsInTheProfileAndADamagedFileAside) {
  runtime.reset();
  // The flag is shared by the whole process. It is set for this Start alone and cleared right
  // after, so that later tests store in their own user folder.
  FLAGS_profile_root_storage_() = rex::path_to_utf8(folder.path() / "profile");
  Start();
  FLAGS_profile_root_storage_().clear();
  rex::system::AchievementManager* achievements = runtime->kernel_state()->achievement_manager();
  const std::filesystem::path file = folder.path() / "profile/achievements/5C2E7A19.toml";
  std::vector<uint32_t> heard;
  const uint64_t handle =
      achievements->RegisterNotificationCallback([&](const auto& unlocked) { heard.push_back(unlocked.id); });
  // The list isn't closed, so the file can't be read. The unlock still has to succeed, and the
  // damaged text is kept beside it under ".old".
  WriteBytes(file, "[unlocked.3\n");
  EXPECT_TRUE(achievements->Unlock(9));
  EXPECT_EQ(ReadBytes(file.string() + ".old"), "[unlocked.3\n");
  // Stands for a file that someone else has changed since. The next unlock must read it again,
  // keep number 3 and add 7, rather than write what it remembers.
  WriteBytes(file, "[unlocked.3]\nfiletime = 5\n");
  auto reader = std::make_unique<std::ifstream>(file);  // a launcher that looks at the file meanwhile
  std::thread closer([&] {
    std::this_thread::sleep_for(std::chrono::milliseconds(50));
    reader.reset();
  });
  EXPECT_TRUE(achievements->Unlock(7));
  closer.join();
  // Number 7 is unlocked already and the title has no number 8. Both give false, and neither may
  // be announced.
  EXPECT_FALSE(achievements->Unlock(7));
  EXPECT_FALSE(achievements->Unlock(8));
  EXPECT_EQ(heard, (std::vector<uint32_t>{9, 7}));
  achievements->UnregisterCallback(handle);
  const std::string text = ReadBytes(file);
  // The present as a Windows file time begins with a 1, which is as much as can be said of it
  // beforehand.
  EXPECT_NE(text.find("[unlocked.3]\nfiletime = 5\n\n[unlocked.7]\nfiletime = 1"), std::string::npos) << text;
}

TEST_F(Kernel, StoresAchievementsLaterWhenTheirFileIsHeld) {
  const std::filesystem::path file = user / "achievements/5C2E7A19.toml";
  for (const bool with_next : {true, false}) {  // else at the title's end
    // Written anew in each round, so that number 7 is locked again when the runtime starts.
    WriteBytes(file, "[unlocked.3]\nfiletime = 5\n");
    runtime.reset();
    Start();
    rex::system::AchievementManager* achievements = runtime->kernel_state()->achievement_manager();
    std::vector<uint32_t> heard;
    achievements->RegisterNotificationCallback([&](const auto& unlocked) { heard.push_back(unlocked.id); });
    // Shares the file with no one, so the unlock can be neither read nor written. Until it is
    // stored it counts as locked and nobody is told.
    files::FileHandle backup(file, GENERIC_READ, 0, OPEN_EXISTING);
    EXPECT_FALSE(achievements->Unlock(7));
    backup.Close();
    EXPECT_FALSE(achievements->GetTitleAchievements().at(0).unlocked);
    EXPECT_TRUE(heard.empty());
    if (with_next) {
      // The next unlock stores the one that was left over too, and both are announced in the order
      // in which they were earned.
      EXPECT_TRUE(achievements->Unlock(9));
      EXPECT_EQ(heard, (std::vector<uint32_t>{7, 9}));
    }
    // In the round without another unlock this is what stores number 7. Either way it ends up
    // beside number 3, which was there before.
    runtime->kernel_state()->TerminateTitle();
    EXPECT_NE(ReadBytes(file).find("[unlocked.3]\nfiletime = 5\n\n[unlocked.7]\nfiletime = 1"), std::string::npos);
  }
}

TEST_F(Kernel, InstallsContentPackagesAndUsesOthersWhereTheyLie) {
  // A folder in the root, marked by 0xFFFF, and a file whose parent is entry 0, that folder.
  const std::string package = PackageBuilder(false).Build({{"songs", "", 0xFFFF, true}, {"songs.dta", "(song)", 0}});
  const std::filesystem::path title = user / "0000000000000000/5C2E7A19", elsewhere = folder.path() / "Packs/Pack 2";
  // This name has 59 letters, while a record has 44 bytes for it, from 264 to its end at 308. The
  // second pack with " 2" after it would be cut to the same name, yet the game has to be able to
  // open both.
  const std::string long_name = "A pack whose name is longer than what the game has room for";
  WriteBytes(folder.path() / "PACK1", package);
  WriteBytes(folder.path() / long_name, package);
  // Lacks its last 4096 bytes, so installing must fail and leave no folder behind.
  WriteBytes(folder.path() / "PACK3", package.substr(0, package.size() - 4096));
  WriteBytes(elsewhere, package);
  const std::filesystem::path same_name = folder.path() / "More/Pack 2";
  WriteBytes(same_name, PackageBuilder(false).Build({{"songs", "", 0xFFFF, true}, {"songs.dta", "(more)", 0}}));
  WriteBytes(folder.path() / (long_name + " 2"), package);
  // A list with a comment, a path that leads nowhere and three packs, two of which share a file
  // name in different folders.
  WriteBytes(title / "content_packages.txt", "# Written by the launcher\r\n" + rex::path_to_utf8(elsewhere) +
                                                 "\r\nZ:\\gone\r\n" +
                                                 rex::path_to_utf8(folder.path() / (long_name + " 2")) + "\r\n" +
                                                 rex::path_to_utf8(same_name) + "\r\n");

  rex::system::ContentManager* manager = runtime->kernel_state()->content_manager();
  EXPECT_EQ(manager->InstallContent(folder.path() / "PACK1"), 0u);
  EXPECT_EQ(manager->InstallContent(folder.path() / "PACK1"), 0u);  // once more in its own place
  EXPECT_EQ(manager->InstallContent(folder.path() / long_name), 0u);
  EXPECT_NE(manager->InstallContent(folder.path() / "PACK3"), 0u);
  EXPECT_EQ(ReadBytes(title / "00000002/PACK1/songs/songs.dta"), "(song)");
  // The header keeps the name that is shown in UTF-16 with the high byte first, from byte 8 on.
  EXPECT_EQ(ReadBytes(title / "Headers/00000002/PACK1.header").substr(8, 8), std::string_view("\0P\0a\0c\0k", 8));
  EXPECT_FALSE(std::filesystem::exists(title / "00000002/PACK3"));

  RunTitle([&](PPCContext& context, uint8_t* base) {
    CallExport(__imp__XamContentCreateEnumerator, context, base, {0, 0, 2, 0, 5, 0, kData});
    const uint32_t search = guest::Load<uint32_t>(base, kData), found = kData + 0x100;
    EXPECT_EQ(CallExport(__imp__XamEnumerate, context, base, {search, 0, found, 5 * 308, kData, 0}), 0u);
    // Two installed packs and three from the list; the path that leads nowhere isn't counted.
    EXPECT_EQ(guest::Load<uint32_t>(base, kData), 5u);
    const std::string_view file = "dlc:\\songs\\SONGS.DTA";
    StoreText(base, kData + 0x800, "dlc");
    StoreText(base, kData + 0x900, file);
    guest::Store<uint16_t>(base, kData + 0xA00, static_cast<uint16_t>(file.size()));
    guest::Store<uint32_t>(base, kData + 0xA04, kData + 0x900);
    // The attributes begin at kData + 0xA10, so this is their pointer to the counted string at
    // 0xA00.
    guest::Store<uint32_t>(base, kData + 0xA14, kData + 0xA00);
    // Each record has to open its own pack under the same root name. The last of them holds
    // "(more)" instead of "(song)", so the second letter tells whether packs of the same name were
    // mixed up.
    for (int index = 0; index < 5; ++index) {
      const uint32_t content = found + 308 * index;
      EXPECT_EQ(CallExport(__imp__XamContentCreate, context, base, {0, kData + 0x800, content, 3, 0, 0, 0}), 0u);
      EXPECT_EQ(CallExport(__imp__NtCreateFile, context, base, {kData, 0x80000000, kData + 0xA10, 0, 0, 0, 0, 1}), 0u);
      const uint32_t handle = guest::Load<uint32_t>(base, kData);
      EXPECT_EQ(CallExport(__imp__NtReadFile, context, base, {handle, 0, 0, 0, 0, kData + 0xB00, 10, 0}), 0u);
      EXPECT_EQ(guest::Load<char>(base, kData + 0xB01), index == 4 ? 'm' : 's');
      EXPECT_EQ(guest::Load<char>(base, kData + 0xB05), ')');
      // The first read took the 6 bytes there are, so this one starts at the end and gets the
      // status for the end of the file.
      EXPECT_EQ(CallExport(__imp__NtReadFile, context, base, {handle, 0, 0, 0, 0, kData + 0xB00, 10, 0}), 0xC0000011u);
    }
  });
}

TEST_F(Kernel, GoesOnAfterTrapsInACriticalRegion) {
  const LogLines log;
  // Lets lines of this category through from the debug level up, so that the log holds what the
  // traps write.
  rex::GetLoggerRaw(rex::RegisterLogCategory("cpu"))->set_level(spdlog::level::debug);
  bool goes_on = false;
  RunTitle([&](PPCContext& context, uint8_t* base) {
    CallExport(__imp__KeEnterCriticalRegion, context, base, {});
    StoreText(base, kData, "Hello, world");
    context.r3.u64 = kData;
    // The length is 0x0005, so just "Hello" of the longer text may be logged. Using the whole
    // register would read 65541 bytes.
    context.r4.u64 = 0x10005;  // the lower half is the length
    // Four traps give three lines with "trap" in them: type 25 goes by without one, and a type
    // that isn't known is logged, not fatal.
    for (const uint16_t type : {0, 20, 25, 27}) ppc_trap(context, base, type);
    CallExport(__imp__KeLeaveCriticalRegion, context, base, {});
    // Reached only if none of the traps has ended the thread.
    goes_on = true;
  });
  EXPECT_TRUE(goes_on);
  EXPECT_EQ(log.Matching("trap"),
            (std::vector<std::string>{"tw/td trap hit (type 0)", "(service trap) Hello", "Unknown trap type 27"}));
}

TEST(Instructions, NestTheCriticalRegionAndReserveMemory) {
  PPCContext context{};
  guest::EnterCriticalRegion(context, 0x8000);
  guest::EnterCriticalRegion(context, 0x8000);
  EXPECT_EQ(guest::ReadMachineState(), 0u);
  // Leaves the inner of two regions. The state has to stay 0 until the outer one is left as well.
  guest::LeaveCriticalRegion(context, 0);
  EXPECT_EQ(guest::ReadMachineState(), 0u);
  uint32_t seen = 1;
  // May run before or after the outer region is left. In both cases it has to see 0x8000, not the
  // 0 of this thread's region.
  std::thread other([&] { seen = guest::ReadMachineState(); });
  guest::LeaveCriticalRegion(context, 0);
  other.join();
  EXPECT_EQ(seen, 0x8000u);
  EXPECT_EQ(guest::ReadMachineState(), 0x8000u);

  // Guest memory keeps the highest byte first, so these bytes are the number 5.
  alignas(8) uint8_t memory[8] = {0, 0, 0, 5};
  EXPECT_EQ(guest::LoadAndReserve<uint32_t>(context, memory, 0), 5u);
  // Changes the value behind the reservation, as another thread would. The store must then fail
  // and clear eq.
  memory[3] = 6;
  guest::StoreConditional<uint32_t>(context, memory, 0, 9);
  EXPECT_EQ(context.cr[0].eq, 0);
  guest::StoreConditional<uint32_t>(context, memory, 0, 9);  // with what the first one found
  EXPECT_EQ(context.cr[0].eq, 1);
  EXPECT_EQ(memory[3], 9);
}
