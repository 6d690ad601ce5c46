/*
 * Tests what surrounds the launcher's pages: the game's process, the command line, logs and crash
 * dumps, the window, the pace of drawing, the watchdog and closing. Plain functions get plain
 * values, and pacing gets a made-up clock, so long idle times cost nothing. The frame loop runs on
 * the test's own thread until a second thread pushes SDL's quit event; that thread is joined
 * afterwards. For the crash, this program starts itself again with an environment variable set.
 * The tests of background work hold its promise and so decide when it ends.
 */
#include <gtest/gtest.h>

#include <windows.h>

#include <SDL3/SDL.h>

#include <array>
#include <thread>

#include "launcher/app.h"
#include "launcher/shell/command_line.h"
#include "launcher/shell/frame_loop.h"
#include "launcher/shell/game_process.h"
#include "launcher/shell/last_picture.h"
#include "launcher/shell/log.h"
#include "launcher/shell/log_names.h"
#include "launcher/shell/pacing.h"
#include "launcher/shell/watchdog.h"
#include "launcher/shell/window.h"
#include "launcher/ui/kit.h"
#include "launcher/updates/updates.h"
#include "tests/launcher/kit_window.h"
#include "tests/launcher/logged_test.h"
#include "tests/launcher/player_test.h"
#include "tests/support/eventually.h"
#include "tests/support/process.h"
#include "tests/support/temporary_folder.h"

namespace launcher {
namespace {

using namespace std::chrono_literals;

constexpr const wchar_t* kCrashIn = L"QUOR_TEST_CRASH_IN";

// Runs while globals are set up, before main and so before any test. Without the variable it does
// nothing. With it, logging starts first, and the exception that leaves the thread ends the
// process, so join does not return.
[[maybe_unused]] const bool crash_when_asked = [] {
  wchar_t folder[MAX_PATH];
  if (GetEnvironmentVariableW(kCrashIn, folder, MAX_PATH) == 0) return false;
  StartLogging(folder);
  std::thread([] { throw std::runtime_error("a test"); }).join();
  return true;
}();

// The game takes everything along. A new version of the launcher may start another game's launcher and close.
TEST(GameProcess, WhatItStartsEndsWithItUnlessItMayLive) {
  wchar_t own[MAX_PATH];
  GetModuleFileNameW(nullptr, own, MAX_PATH);
  for (const bool may_live : {false, true}) {
    const TemporaryFolder folder;
    std::filesystem::copy_file(std::filesystem::path(own).parent_path() / "game_stand_in.exe", folder / "program.exe");
    // The file's size is the sign of life: it grows as long as the started programs run.
    const auto life = [&] { return ReadBytes(folder / "life.txt").size(); };
    GameProcess process;
    ASSERT_EQ(process.TryStart(folder / "program.exe", L" --window_waits --grandchild --runs", true), 0u);
    // Has to come before Close, which takes along whatever has not been let go.
    if (may_live) process.LetItsProgramsLive();
    WriteBytes(folder / "show", "");
    ASSERT_TRUE(Eventually([&] { return life() > 0; }));
    process.Close();
    // before is worked out once, when the lambda is made. The file must grow by more than five
    // bytes, so a last write during Close does not count as living. Waiting for nothing to happen
    // is cut to two seconds.
    EXPECT_EQ(Eventually([before = life() + 5, &life] { return life() > before; }, may_live ? kVeryLong : 2s),
              may_live);
    // The folder is removed at the end of each round, and Windows does not delete the file of a
    // program that still runs.
    WriteBytes(folder / "end", "");
    WriteBytes(folder / "die", "");
    std::this_thread::sleep_for(300ms);
  }
}

TEST(CommandLine, HandsOnArgumentsAsTheyWereTyped) {
  constexpr std::array<std::wstring_view, 1> kOwn{L"--launcher_"};
  const auto passed = [&](std::wstring_view line) { return PassedArguments(line, kOwn); };
  // Own arguments go together with the blanks before them; the rest keeps its blanks and quotes.
  EXPECT_EQ(passed(LR"("C:\a b\l.exe" --launcher_first_run  --game_data_root="a b" -v)"),
            LR"( --game_data_root="a b" -v)");
  // Blanks inside quotes do not end an argument. One that begins with a quote does not begin with
  // the own prefix and is handed on.
  EXPECT_EQ(passed(LR"(l.exe --launcher_ --launcher_x="a --b" "--launcher_y=1")"), LR"( "--launcher_y=1")");
  // A quote that never closes makes the whole line the program's name.
  EXPECT_EQ(passed(L"\"l.exe"), L"");
  EXPECT_EQ(WithoutProgramName(L"l.exe -v"), L" -v");

  constexpr std::wstring_view kUrl = L"--launcher_update_url=";
  EXPECT_EQ(ArgumentValue(LR"(l --launcher_update_url="a b" c)", kUrl), L"a b");
  EXPECT_EQ(ArgumentValue(L"l --launcher_update_url=a b", kUrl), L"a");
  EXPECT_EQ(ArgumentValue(L"l --launcher_update_url=", kUrl), L"");
  EXPECT_EQ(ArgumentValue(L"l", kUrl), L"");
}

TEST(LogNames, TellTheRunsThatAreTooOld) {
  EXPECT_EQ(LogFileNumber(L"launcher_010_stall.dmp"), 10u);
  EXPECT_EQ(LogFileNumber(L"launcher_1000.log"), 1000u);
  // In turn: no digits, nothing behind the number, too many digits, a capital letter, and no
  // number at all.
  for (const wchar_t* other :
       {L"launcher_abc.log", L"launcher_12", L"launcher_1234567890.log", L"Launcher_001.log", L"launcher_.log"}) {
    EXPECT_EQ(LogFileNumber(other), std::nullopt);
  }
  EXPECT_FALSE(IsOldLog(3, 3));
  // The limit lies between a distance of 18 runs, which is kept, and 19, which is too old.
  EXPECT_FALSE(IsOldLog(13, 31));
  EXPECT_TRUE(IsOldLog(12, 31));
}

TEST(Window, OpensWhereTheMonitorHasRoom) {
  const WindowPlacement small = PlaceWindow({0, 0, 1280, 720}, 1, {});
  // The height is 92 % of 720, cut to 662. The width follows in the proportion of 1280 to 760:
  // 1115.
  EXPECT_EQ(small.size, (Size{1115, 662}));
  EXPECT_FALSE(small.needs_full_screen);
  // A remembered size without a width is not used: the result is 1280 × 760 times the scale of
  // 1.5, centred, with (2560 - 1920) / 2 = 320 to its left.
  const WindowPlacement large = PlaceWindow({0, 0, 2560, 1392}, 1.5f, {0, 900});
  EXPECT_EQ(large.size, (Size{1920, 1140}));
  EXPECT_EQ(large.least_size, (Size{1500, 900}));
  EXPECT_EQ(large.left, 320);
  // One line less than the least height of 900.
  EXPECT_TRUE(PlaceWindow({0, 0, 2560, 899}, 1.5f, {}).needs_full_screen);
  // A remembered size that is too wide is cut to 92 % of the monitor's 1920.
  EXPECT_EQ(PlaceWindow({0, 0, 1920, 1000}, 1, {4000, 1000}).size.width, 1766);
}

TEST(Pacing, DrawsFourTimesASecondWhenNothingHappens) {
  Pacing pacing;
  uint64_t now = 1000;
  int drawn = 0, woken = 0;
  // One turn of the frame loop, in the order that Pacing needs: ask whether to sleep, end the
  // events, ask whether to draw, and report the drawing. A turn takes 16 ms, or the full idle wait
  // if it slept undisturbed.
  const auto pass = [&](bool activity) {
    const bool slept = pacing.MaySleep();
    now += slept && !activity ? kIdleWait : 16;
    pacing.EndEvents(activity);
    if (!pacing.IsTimeToDraw(slept, activity, now)) return;
    pacing.Drawn(now);
    ++drawn;
  };
  // After the start, drawing goes on for a while at full pace, so that movements can come to rest.
  for (int i = 0; i < 31; ++i) pass(false);
  EXPECT_EQ(drawn, 31);
  for (drawn = 0; woken < 40; ++woken) pass(false);  // ten seconds
  EXPECT_LE(drawn, 40);
  pass(true);
  EXPECT_FALSE(pacing.MaySleep());
}

TEST(Pacing, SleepsThroughTheNoiseOfSticks) {
  Pacing pacing;
  // A value counts as activity only when it crosses the limit of 8000. 32767 right after 8001 is
  // no news, and neither is a stick held still, but its return to 0 is.
  const auto moves = [&](int16_t value, SDL_JoystickID device = 1) {
    SDL_Event event{};
    event.type = SDL_EVENT_GAMEPAD_AXIS_MOTION;
    event.gaxis.which = device;
    event.gaxis.value = value;
    return pacing.IsActivity(event);
  };
  EXPECT_FALSE(moves(300));
  EXPECT_FALSE(moves(-8000));
  EXPECT_TRUE(moves(8001));
  EXPECT_FALSE(moves(32767));
  // Each controller has its own state: the first one's stick is still pushed here.
  EXPECT_TRUE(moves(-9000, 2));
  EXPECT_TRUE(moves(0));
  SDL_Event event{};
  for (const SDL_EventType noise : {SDL_EVENT_SENSOR_UPDATE, SDL_EVENT_GAMEPAD_UPDATE_COMPLETE}) {
    event.type = noise;
    EXPECT_FALSE(pacing.IsActivity(event));
  }
  event.type = SDL_EVENT_MOUSE_MOTION;
  EXPECT_TRUE(pacing.IsActivity(event));
}

class FrameLoopTest : public PlayerTest {};

// A player's mouse tells a thousand times a second where it is.
TEST_F(FrameLoopTest, KeepsTheDisplaysPaceWhileTheMouseMoves) {
  // SDL hands over the array, which must be freed; the windows in it live on.
  SDL_Window** const windows = SDL_GetWindows(nullptr);
  MainWindow window{.window = windows[0]};
  SDL_free(windows);

  constexpr auto kTime = 2s;
  std::thread mouse([&] {
    SDL_Event event{};
    event.type = SDL_EVENT_MOUSE_MOTION;
    for (const auto end = std::chrono::steady_clock::now() + kTime; std::chrono::steady_clock::now() < end;) {
      SDL_PushEvent(&event);
      std::this_thread::sleep_for(1ms);
    }
    // Without this event Run would not return.
    event.type = SDL_EVENT_QUIT;
    SDL_PushEvent(&event);
  });
  FrameLoop(*app_, window).Run();
  mouse.join();
  // Some two thousand events arrive in the two seconds, and drawing a frame for each would go far
  // beyond this.
  EXPECT_LT(ImGui::GetFrameCount(), 300);
}

// Its press has woken it. What it holds is known only once it has been asked, after it has come.
TEST_F(FrameLoopTest, AControllerThatConnectsWithAButtonHeldDoesNothing) {
  SDL_Window** const windows = SDL_GetWindows(nullptr);
  MainWindow window{.window = windows[0]};
  SDL_free(windows);
  // Static, because Update is a plain function pointer and its lambda can capture nothing.
  static SDL_JoystickID pad;
  SDL_VirtualJoystickDesc description = DescribeController("Pad", kMicrosoft, kXbox360);
  // The button is down only once SDL asks for the controller's state, which happens after it has
  // connected.
  description.Update = [](void*) {
    SDL_SetJoystickVirtualButton(SDL_GetJoystickFromID(pad), SDL_GAMEPAD_BUTTON_RIGHT_SHOULDER, true);
  };
  std::thread player([&] {
    std::this_thread::sleep_for(300ms);
    pad = PlugController(description);
    std::this_thread::sleep_for(500ms);
    SDL_Event event{};
    event.type = SDL_EVENT_QUIT;
    SDL_PushEvent(&event);
  });
  FrameLoop(*app_, window).Run();
  player.join();
  EXPECT_EQ(app_->page, kPlayPage);
}

// From a laptop's fine screen to a usual one: SDL leaves the window its pixels and its least size.
TEST_F(FrameLoopTest, TheWindowTakesOnItsNewMonitorsScale) {
  SDL_Window** const windows = SDL_GetWindows(nullptr);
  // The window claims a scale of 2 on a screen that has 1, as if it had just been moved there.
  MainWindow window{.window = windows[0], .scale = 2};
  SDL_free(windows);
  SDL_SetWindowSize(window.window, 2400, 1400);
  SDL_SetWindowMinimumSize(window.window, 2000, 1200);
  // Half of 2400 × 1400. The least size has to shrink as well, since 2000 × 1200 would forbid this
  // one.
  const auto fits = [&] {
    Size size;
    SDL_GetWindowSize(window.window, &size.width, &size.height);
    return size == Size{1200, 700};
  };
  std::thread player([&] {
    // Gives up after a while, so the quit event is pushed even if the size never fits, and the
    // loop ends.
    EXPECT_TRUE(Eventually(fits));
    SDL_Event event{};
    event.type = SDL_EVENT_QUIT;
    SDL_PushEvent(&event);
  });
  FrameLoop(*app_, window).Run();
  player.join();
  Size least;
  SDL_GetWindowMinimumSize(window.window, &least.width, &least.height);
  EXPECT_EQ(least, (Size{1000, 600}));
}

TEST(LastPicture, TakesOnlyFramesThatLookDifferent) {
  KitWindow window(200, 100, 1);
  ASSERT_TRUE(window.IsReady());
  LastPicture last;
  // Draws one frame with the text and tells whether it was taken as a new picture.
  const auto takes = [&](const char* text) {
    window.InWindow([&] { ui::DrawText({}, {10, 10}, ui::colours::kText, text); });
    return last.Takes(*ImGui::GetDrawData());
  };
  takes("one");
  takes("one");  // with its glyphs in place
  EXPECT_FALSE(takes("one"));
  EXPECT_TRUE(takes("two"));
  EXPECT_FALSE(takes("two"));
  // Making and releasing a texture is enough for the next frame to count as new, though it looks
  // the same.
  ui::ReleaseTexture(ui::CreateTexture("rgba", 1, 1));
  EXPECT_TRUE(takes("two"));
  last.Forget();
  EXPECT_TRUE(takes("two"));
}

TEST_F(Logged, WatchdogReportsEachStallAndDumpsOne) {
  // Keeps the dump from being written: one takes many seconds.
  std::filesystem::create_directory(folder_ / "logs" / "launcher_001_stall.dmp");
  StartWatchdog(nullptr);
  MainLoopHeartbeat();
  SetModalShown(true);
  // Longer than the 3 s that make a stall, but an open modal dialog does not count as one.
  std::this_thread::sleep_for(4s);
  EXPECT_EQ(Log(), "");
  // The heartbeat comes first. Otherwise the four seconds just spent would count as a stall as
  // soon as the dialog is gone.
  MainLoopHeartbeat();
  SetModalShown(false);

  EXPECT_TRUE(Logs("the main loop has not come round for 3 s; writing a dump\n"));
  EXPECT_TRUE(Logs("watchdog: the dump (launcher_001_stall.dmp) could not be written\n"));
  MainLoopHeartbeat();
  EXPECT_TRUE(Logs("came round again, after"));
  // The line break right after "3 s" tells this message from the first, which goes on about a
  // dump: the second stall writes none.
  EXPECT_TRUE(Logs("the main loop has not come round for 3 s\n"));
  MainLoopHeartbeat();
  EXPECT_TRUE(Logs("came round again, after", 2));
  EXPECT_EQ(Count("stall.dmp"), 1u);
  StopWatchdog();
}

// In a process of its own, which crash_when_asked ends.
TEST(Log, ACrashLeavesALineAndADump) {
  const TemporaryFolder folder;
  // The child inherits the variable. In this process the check has already run, so nothing crashes
  // here.
  SetEnvironmentVariableW(kCrashIn, folder.path().c_str());
  wchar_t program[MAX_PATH];
  GetModuleFileNameW(nullptr, program, MAX_PATH);
  EXPECT_NE(RunProcess(program, L"", {}, 240s).exit_code, 0u);
  const std::string log = ReadBytes(folder / "logs" / "launcher_001.log");
  EXPECT_NE(log.find("nobody caught: a test\n"), log.npos) << log;
  EXPECT_NE(log.find("crashed: exception 0xE0000001 at "), log.npos) << log;
  EXPECT_GT(std::filesystem::file_size(folder / "logs" / "launcher_001_crash.dmp"), 0u);
}

class AppTasks : public Logged {
 protected:
  // The app starts without a check for updates and finishes its first tasks here, so that each
  // test begins with nothing under way.
  AppTasks() {
    ImGui::CreateContext();
    Options options;
    options.path = (folder_ / kOptionsFileName).wstring();
    options.check_updates = false;
    app_ = std::make_unique<App>(std::move(options), kEnglish);
    app_->WaitForTasks();
    app_->PollAchievements();
  }
  std::unique_ptr<App> app_;
};

TEST_F(AppTasks, ClosingWaitsForWhatStillRunsAndSaysSo) {
  std::promise<UpdateCheck> check;
  app_->updates.update_check = check.get_future();
  app_->achievements_read = std::async(std::launch::async, [] { return App::AchievementsRead{}; });
  // The reading is done but not yet fetched. It still counts as a reason for being busy, yet
  // closing does not have to wait for it.
  app_->achievements_read.wait();
  app_->setup_page = false;
  EXPECT_EQ(app_->BusyReasons(), "the page's focus, the achievements' reading, the update check");
  // The constructor has waited for tasks as well and may have logged such a line.
  const size_t earlier = Count("closing: waiting for");
  // Must start before WaitForTasks, which blocks until the promise is kept. That happens only
  // after the line is in the log, so the wait is sure to have been reported.
  std::jthread end([&] {
    EXPECT_TRUE(Logs("closing: waiting for the update check\n"));
    check.set_value({});
  });
  app_->WaitForTasks();
  EXPECT_EQ(Count("closing: waiting for"), earlier + 1);
  EXPECT_EQ(Count("closing: the update check done after "), 1u);
}

TEST_F(AppTasks, TheGamesEndDoesNotWaitForARunningRead) {
  // The promise stays open, so this read runs on until the test ends it. A call below that waited
  // for it would hang.
  std::promise<App::AchievementsRead> running;
  app_->achievements_read = running.get_future();
  app_->page = kDlcPage;
  app_->OnGameExited(3);
  app_->SetLanguage(kGerman);
  app_->PollAchievements();
  EXPECT_FALSE(app_->achievements);
  EXPECT_EQ(app_->page, kPlayPage);
  EXPECT_EQ(app_->exit_code, 3);

  App::AchievementsRead read;
  read.list.emplace().items.resize(2);
  running.set_value(std::move(read));
  // Fetches the finished read with its two items and starts the one that had been put off, which
  // clears achievements_reread.
  app_->PollAchievements();
  EXPECT_EQ(app_->achievement_icons.size(), 2u);
  EXPECT_TRUE(app_->achievements_read.valid());  // once more, for what the game unlocked
  EXPECT_FALSE(app_->achievements_reread);
  // With two icons, 2 is one past the last.
  EXPECT_EQ(app_->AchievementIcon(2), nullptr);
  app_->WaitForTasks();
}

}  // namespace
}  // namespace launcher
