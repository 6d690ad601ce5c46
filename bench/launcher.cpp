// What the launcher costs: its own work before the first frame, a busy page's frame, thousands of page changes, and the
// running program while nobody touches it. Each stands beside the same without the launcher: a window and empty frames.
#include <windows.h>

#include <psapi.h>

#include <SDL3/SDL.h>

#include <algorithm>
#include <cstdio>
#include <filesystem>
#include <functional>
#include <memory>

#include "launcher/app.h"
#include "launcher/shell/frame_loop.h"
#include "launcher/ui/kit.h"
#include "tests/launcher/kit_window.h"

using namespace launcher;

namespace {

constexpr int32_t kWidth = 1280, kHeight = 760;
constexpr ImVec2 kSize(kWidth, kHeight);

// Multiplying by 1000.0 first makes the whole calculation one of doubles, so fractions of a
// millisecond are kept.
double Milliseconds(const std::function<void()>& work) {
  LARGE_INTEGER start, end, frequency;
  QueryPerformanceFrequency(&frequency);
  QueryPerformanceCounter(&start);
  work();
  QueryPerformanceCounter(&end);
  return 1000.0 * (end.QuadPart - start.QuadPart) / frequency.QuadPart;
}

// User and kernel time of all the process's threads together, so it can grow faster than the clock
// on the wall. A FILETIME counts steps of 100 ns in two halves: 20,000,000 of them are 2 seconds.
double ProcessorSeconds(HANDLE process) {
  FILETIME created, ended, kernel, user;
  GetProcessTimes(process, &created, &ended, &kernel, &user);
  const auto seconds = [](FILETIME time) { return (uint64_t{time.dwHighDateTime} << 32 | time.dwLowDateTime) / 1e7; };
  return seconds(kernel) + seconds(user);
}

// The working set, which is what is in physical memory now and not all that has been allocated.
double Megabytes() {
  PROCESS_MEMORY_COUNTERS counters{};
  GetProcessMemoryInfo(GetCurrentProcess(), &counters, sizeof counters);
  return counters.WorkingSetSize / 1048576.0;
}

// Builds a frame's draw data and stops there: nothing is handed to the graphics driver.
void DrawUnseen(const std::function<void()>& draw) {
  ImGui::NewFrame();
  draw();
  ImGui::Render();
}

// The launcher's own part of a frame, without what the graphics driver does with it; the median.
double FrameTime(KitWindow& window, const std::function<void()>& draw) {
  // Real frames come first, so that work done just after a change of page isn't in the times.
  for (int frame = 0; frame < 30; ++frame) window.Frame(draw);
  // An odd number, so that index 500 has as many times before it as after it.
  std::vector<double> times(1001);
  for (double& time : times) time = Milliseconds([&] { DrawUnseen(draw); });
  std::ranges::nth_element(times, times.begin() + 500);
  return times[500];
}

// Of one core, while `work` runs.
double ProcessorShare(const std::function<void()>& work) {
  const double before = ProcessorSeconds(GetCurrentProcess());
  const double time = Milliseconds(work) / 1000;
  // Processor seconds by elapsed seconds. Several busy threads can bring it above 100.
  return 100 * (ProcessorSeconds(GetCurrentProcess()) - before) / time;
}

// Runs the launcher's own loop on the window that already exists, then draws the same page
// steadily for comparison. It takes the first window that SDL lists, so the KitWindow must have
// been made before.
void MeasureIdleness(App& app, KitWindow& window) {
  SDL_Window* const sdl_window = *SDL_GetWindows(nullptr);
  MainWindow main_window;
  main_window.window = sdl_window;
  FrameLoop loop(app, main_window);
  const auto run_for = [&](uint32_t time) {
    // Cleared for each run, so that none starts with a request left by the one before.
    app.request = kNoRequest;
    SDL_AddTimer(
        time,
        [](void*, SDL_TimerID, uint32_t) -> uint32_t {
          // SDL calls this on a thread of its own, so it touches neither the app nor the loop and
          // just queues an event, which SDL allows from any thread.
          SDL_Event quit{};
          quit.type = SDL_EVENT_QUIT;
          SDL_PushEvent(&quit);
          // Returning 0 keeps the timer from firing again, during a later run for instance.
          return 0;
        },
        nullptr);
    loop.Run();
  };
  // Not measured: work still going on from the earlier measurements gets 8 seconds to settle.
  run_for(8000);
  const double untouched = ProcessorShare([&] { run_for(20000); });
  const double drawn = ProcessorShare([&] {
    for (int frame = 0; frame < 300; ++frame) {
      window.Frame([&] { app.Draw(kSize); });
      window.Show();
      SDL_Delay(16);
    }
  });
  std::printf("untouched: %.1f %% of one core; drawn 60 times a second: %.0f %%\n", untouched, drawn);
}

}  // namespace

int main() {
  // Declared before the App, and so destroyed after it.
  std::unique_ptr<KitWindow> window;
  const double bare = Milliseconds([&] {
    window = std::make_unique<KitWindow>(kWidth, kHeight, 1.0f, KitWindow::Input::kPlayer);
    window->Frame([] {});
  });
  if (!window->IsReady()) return 1;

  const std::wstring folder = std::filesystem::current_path();
  // Timed by itself with the results dropped, to be printed as a part of the loading time.
  const double listing = Milliseconds([] { ListMonitors(), ListAdapters(); });
  Options options;
  const double loading = Milliseconds([&] { options = Options::Load(folder); });
  std::unique_ptr<App> app;
  const double making = Milliseconds([&] { app = std::make_unique<App>(std::move(options), kEnglish); });
  app->setup_page = false;
  const double first = Milliseconds([&] { DrawUnseen([&] { app->Draw(kSize); }); });
  std::printf(
      "start: options %.0f ms (%.0f ms of it Windows' lists), App %.0f ms, first frame %.0f ms; a bare window with "
      "fonts and an empty frame: %.0f ms\n",
      loading, listing, making, first, bare);

  const double empty = FrameTime(*window, [] {});
  for (const Page page : {kPlayPage, kModsGameplayPage, kSettingsEffectsPage}) {
    app->SetPage(page, true);
    const double full = FrameTime(*window, [&] { app->Draw(kSize); });
    std::printf("frame of \"%s\": %.2f ms, an empty one %.2f ms\n", App::PageName(page), full, empty);
  }

  const auto change_pages = [&](int changes) {
    for (int i = 0; i < changes; ++i) {
      const auto draw = [&] { app->Draw(kSize); };
      // Goes through the page values from 0 up to the one before kNoPage, then starts again.
      app->SetPage(Page{i % static_cast<int32_t>(kNoPage)}, true);
      // One change in 25 is drawn through the window, 120 of 3000. The others just build their
      // draw data, which takes less time.
      i % 25 == 0 ? window->Frame(draw) : DrawUnseen(draw);
    }
    return Megabytes();
  };
  std::printf("memory after 3000, 6000 and 9000 page changes:");
  // The rounds add up, so memory kept by each change would show as steady growth from one figure
  // to the next.
  for (int i = 0; i < 3; ++i) std::printf(" %.1f MB", change_pages(3000));
  std::puts("");
  // The page changes end wherever the count leaves them, so a known page is set for the idle
  // measurement.
  app->SetPage(kPlayPage, true);
  MeasureIdleness(*app, *window);
  // Tasks are waited for before the textures go, and both happen while the window still exists.
  app->WaitForTasks();
  app->ReleaseTextures();
}
