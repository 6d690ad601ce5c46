// How even the first pictures are when the pipelines of an earlier run are there. The first of two runs makes them; the
// second prints what the renderer's thread takes for each picture without the GPU, beside the time that a display has
// for one:
//   wine build/windows/bench/bench_warm_start.exe && wine build/windows/bench/bench_warm_start.exe
// With the word "whole", the second prints the time from picture to picture instead, with the GPU's work in it: as the
// player sees them, with as many on their way as the renderer has. A software driver keeps what it compiles as well,
// for all programs: where that store is old and full, MESA_SHADER_CACHE_DIR=FOLDER gives both runs one of their own.
// The first has to be a whole one then.
#include <algorithm>
#include <chrono>
#include <cstdio>
#include <mutex>
#include <string_view>
#include <thread>
#include <vector>

#include "rex/cvar.h"
#include "song.h"

namespace {

constexpr uint32_t kPictures = 600;
constexpr uint32_t kEnd = 5;                  // pictures, in which the title goes
constexpr double kDisplayTime = 1000.0 / 60;  // ms
// The game's own start, which the song is without: from the renderer's being ready to its first command Quorvane.exe
// took 440 to 920 ms on a busy machine. Half of the least is for a quiet one.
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
  if (picture_ms.size() < kPictures) picture_ms.push_back(std::exchange(ms, 0));
}

// When the GPU has done them, as the player sees them.
void SeePictures() {
  const auto& fence = velt_renderer::renderer::objects->device.frame_fence;
  fence->Wait(1);
  Clock::time_point last = Clock::now();
  for (uint64_t picture = 2; picture <= kPictures; ++picture) {
    fence->Wait(picture);
    const Clock::time_point now = Clock::now();
    picture_ms.push_back(std::chrono::duration<double, std::milli>(now - std::exchange(last, now)).count());
  }
}

std::thread player;

void ExecuteWhole(velt_renderer::Command& command) {
  if (!player.joinable()) player = std::thread(SeePictures);
  song::Execute(command);
}

void PrintUnevenPictures(double limit) {
  for (size_t i = 0; i < picture_ms.size(); ++i) {
    if (picture_ms[i] > limit) std::printf("picture %zu took %.1f ms\n", i, picture_ms[i]);
  }
}

}  // namespace

void OnDirect3DCall(uint8_t id, PPCFunc& function, PPCContext& context, uint8_t* base) {
  static std::once_flag has_started;
  std::call_once(has_started, [] { std::this_thread::sleep_for(kGameStart); });
  song::Call(id, function, context, base);
}

int main(int count, char** words) {
  const bool is_whole = count > 1 && std::string_view(words[1]) == "whole";
  const std::filesystem::path folder = std::filesystem::temp_directory_path() / "warm_start";
  const bool is_warm = exists(folder);
  create_directories(folder);
  if (!song::Play({.pictures = is_warm ? kPictures + kEnd : 3 * kPictures,
                   .execute = is_whole ? &ExecuteWhole : &Execute,
                   .cache_folder = folder,
                   .leaves_out_recording = !is_whole})) {
    return 1;
  }
  if (player.joinable()) player.join();
  if (!is_warm) {
    std::printf("The pipelines are made: run it again.\n");
    return 0;
  }
  std::error_code still_written_to;
  std::filesystem::remove_all(folder, still_written_to);
  std::vector<double> sorted = picture_ms;
  std::ranges::sort(sorted);
  const double median = sorted[sorted.size() / 2];
  if (is_whole) PrintUnevenPictures(2 * median);
  const auto count_over = [&](double limit) {
    return std::ranges::count_if(sorted, [=](double picture) { return picture > limit; });
  };
  std::printf("%zu %s: median %.2f ms, longest %.2f ms; %td took over twice the median\n", sorted.size(),
              is_whole ? "whole pictures" : "pictures", median, sorted.back(), count_over(2 * median));
  if (is_whole) return 0;
  std::printf("%td took longer than the %.1f ms that a display has for one: late for the player\n",
              count_over(kDisplayTime), kDisplayTime);
  return 0;
}
