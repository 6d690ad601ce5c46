// How even the first pictures are when the pipelines of an earlier run are there. The first of two runs makes them; the
// second prints what the renderer's thread takes for each picture without the GPU, beside the time that a display has
// for one:
//   wine build/windows/bench/bench_warm_start.exe && wine build/windows/bench/bench_warm_start.exe
#include <algorithm>
#include <chrono>
#include <cstdio>
#include <mutex>
#include <thread>
#include <vector>

#include "rex/cvar.h"
#include "song.h"

namespace {

constexpr uint32_t kPictures = 600;
constexpr double kDisplayTime = 1000.0 / 60;  // ms
// The game's own start, which the song is without: from the renderer's being ready to its first command Quorvane.exe took
// 440 to 920 ms on a busy machine. Half of the least is for a quiet one.
constexpr std::chrono::milliseconds kGameStart(220);

using Clock = std::chrono::steady_clock;
std::vector<double> picture_ms;
double ms = 0;  // of the picture under way

void Execute(velt_renderer::Command& command) {
  const Clock::time_point start = Clock::now();
  const velt_renderer::CommandKind kind = command.kind;
  song::Execute(command);
  const double taken = std::chrono::duration<double, std::milli>(Clock::now() - start).count();
  ms += taken;
  if (taken > kDisplayTime) {
    std::printf("picture %zu: a command of kind %u took %.1f ms\n", picture_ms.size(), unsigned(kind), taken);
  }
  if (kind != velt_renderer::CommandKind::kFrameEnd) return;
  picture_ms.push_back(std::exchange(ms, 0));
}

}  // namespace

void OnDirect3DCall(uint8_t id, PPCFunc& function, PPCContext& context, uint8_t* base) {
  static std::once_flag has_started;
  std::call_once(has_started, [] { std::this_thread::sleep_for(kGameStart); });
  song::Call(id, function, context, base);
}

int main() {
  const std::filesystem::path folder = std::filesystem::temp_directory_path() / "warm_start";
  const bool is_warm = exists(folder);
  create_directories(folder);
  if (!song::Play({.pictures = is_warm ? kPictures : 3 * kPictures,
                   .execute = &Execute,
                   .cache_folder = folder,
                   .leaves_out_recording = true})) {
    return 1;
  }
  if (!is_warm) {
    std::printf("The pipelines are made: run it again.\n");
    return 0;
  }
  std::error_code still_written_to;
  std::filesystem::remove_all(folder, still_written_to);
  const auto long_ones = std::ranges::count_if(picture_ms, [](double picture) { return picture > kDisplayTime; });
  std::ranges::sort(picture_ms);
  const double median = picture_ms[picture_ms.size() / 2];
  const auto uneven_ones = std::ranges::count_if(picture_ms, [=](double picture) { return picture > 2 * median; });
  std::printf("%zu pictures: median %.2f ms, longest %.2f ms; %td took over twice the median\n", picture_ms.size(),
              median, picture_ms.back(), uneven_ones);
  std::printf("%td took longer than the %.1f ms that a display has for one: late for the player\n", long_ones,
              kDisplayTime);
  return 0;
}
