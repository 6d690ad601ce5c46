// What the renderer makes of a draw, while the built-in title plays its song. On the game's thread each Direct3D call
// is timed in two parts, the title's own function and the renderer's hooks around it. On the renderer's thread each
// draw is timed whole in one picture, and in the next only its calls of the graphics kit. There is no window, and
// Vulkan's recording functions are replaced by empty ones. What is printed is what they usually take: a machine
// that does something else doesn't count.
#include <algorithm>
#include <array>
#include <chrono>
#include <cstdio>
#include <numeric>
#include <span>
#include <vector>

#include "song.h"
#include "velt_renderer/call_hooks.h"
#include "velt_renderer/call_table.h"

namespace {

constexpr uint32_t kPictures = 4000;

struct Cost {
  std::vector<uint32_t> own, hooks;  // ticks of each call
};
std::array<Cost, velt_renderer::kCallTable.size()> costs;
int depth = 0;

uint64_t Ticks() { return __builtin_ia32_rdtsc(); }

// Of the renderer's thread.
std::vector<velt_renderer::Command> picture_draws;
uint64_t picture_ticks = 0;                   // of them
std::vector<uint32_t> song_ticks;             // a draw's, the average of each picture
std::vector<uint32_t> draw_ticks, kit_ticks;  // a draw's when pictures are drawn over and over: whole, and the kit's

void DrawOverAndOver(velt_renderer::renderer::RendererObjects& renderer) {
  constexpr int kRounds = 20, kTimes = 10;
  velt_renderer::RecordQueue& queue = *renderer.device.record_queue;
  const auto draw = [&] {
    for (int i = 0; i < kTimes; ++i) {
      for (velt_renderer::Command& command : picture_draws) ExecuteCommand(renderer, command);
    }
  };
  const auto add = [](std::vector<uint32_t>& ticks, uint64_t start) {
    ticks.push_back(static_cast<uint32_t>((Ticks() - start) / (kTimes * picture_draws.size())));
  };
  for (int i = 0; i < kRounds; ++i) {
    // Begins the commands, and so has the driver free those of the last round.
    Diligent::QueryInterface<Diligent::IDeviceContextVk>(renderer.device.context)->GetVkCommandBuffer();
    uint64_t start = Ticks();
    draw();
    add(draw_ticks, start);
    queue.SetDelay(UINT32_MAX);
    draw();
    start = Ticks();
    queue.Flush();
    add(kit_ticks, start);
    queue.SetDelay(0);
    renderer.device.EndFrameWithoutPresent();  // what the draws have filled comes free again
    ++renderer.device.frames_recorded;
  }
}

void Execute(velt_renderer::Command& command) {
  const bool is_draw = command.kind == velt_renderer::CommandKind::kDraw;
  if (command.kind == velt_renderer::CommandKind::kFrameEnd) {
    if (song::pictures() >= song::kBegin && !picture_draws.empty()) {
      song_ticks.push_back(static_cast<uint32_t>(picture_ticks / picture_draws.size()));
      if (song_ticks.size() % 50 == 0) DrawOverAndOver(*velt_renderer::renderer::objects);
    }
    picture_draws.clear();
    picture_ticks = 0;
  }
  const uint64_t start = Ticks();
  song::Execute(command);
  if (!is_draw) return;
  picture_ticks += Ticks() - start;
  picture_draws.push_back(command);
}

// The mean of the second of five fifths, from the fastest. Slower ones are held up by something else: half of those
// that write vertices run into the renderer's watches of guest memory. A mean, as the clock moves on in long steps.
double Usual(std::vector<uint32_t>& ticks) {
  std::ranges::sort(ticks);
  const std::span usual = std::span(ticks).subspan(ticks.size() / 5, ticks.size() / 5 + 1);
  return std::accumulate(usual.begin(), usual.end(), 0.0) / static_cast<double>(usual.size());
}

// Outside the calls: what reading the clock takes.
double ClockTicks() {
  std::vector<uint32_t> ticks;
  for (int i = 0; i < 10000; ++i) {
    const uint64_t start = Ticks();
    ticks.push_back(static_cast<uint32_t>(Ticks() - start));
  }
  return Usual(ticks);
}

void Print(const char* what, double own, double hooks) {
  std::printf("%-26s %7.0f ns the title's own, %7.0f ns the renderer's: %.2f times\n", what, own, hooks, hooks / own);
}

}  // namespace

void OnDirect3DCall(uint8_t id, PPCFunc& function, PPCContext& context, uint8_t* base) {
  ++depth;
  const uint64_t start = Ticks();
  velt_renderer::OnCallBegin(id, context, base);
  const uint64_t begun = Ticks();
  if (!song::Waits(id)) function(context, base);
  const uint64_t done = Ticks();
  velt_renderer::OnCallEnd(id, context, base);
  const uint64_t end = Ticks();
  if (--depth > 0 || song::pictures() < song::kBegin) return;
  Cost& cost = costs[id];
  cost.own.push_back(static_cast<uint32_t>(done - begun));
  cost.hooks.push_back(static_cast<uint32_t>(begun - start + (end - done)));
}

int main() {
  const auto start = std::chrono::steady_clock::now();
  const uint64_t first_tick = Ticks();
  if (!song::Play({.pictures = kPictures, .execute = &Execute, .leaves_out_recording = true})) return 1;
  const double nanoseconds = std::chrono::duration<double, std::nano>(std::chrono::steady_clock::now() - start).count();
  const double per_tick = nanoseconds / static_cast<double>(Ticks() - first_tick);

  const double clock = ClockTicks();
  double own = 0, hooks = 0, draws = 0, draws_own = 0, draws_hooks = 0;  // of all pictures
  for (size_t id = 0; id < costs.size(); ++id) {
    const auto calls = static_cast<double>(costs[id].own.size());
    if (calls == 0) continue;
    const velt_renderer::CallInfo& info = velt_renderer::kCallTable[id];
    const double call_own = std::max(Usual(costs[id].own) - clock, 1.0) * per_tick,
                 call_hooks = std::max(Usual(costs[id].hooks) - 2 * clock, 1.0) * per_tick;
    Print(info.name, call_own, call_hooks);
    own += calls * call_own, hooks += calls * call_hooks;
    if (!(info.kind & (velt_renderer::kDraw | velt_renderer::kBeginInlineDraw))) continue;
    draws += calls, draws_own += calls * call_own, draws_hooks += calls * call_hooks;
  }
  Print("\na draw", draws_own / draws, draws_hooks / draws);
  Print("a draw and its state", own / draws, hooks / draws);

  const double draw = Usual(draw_ticks) * per_tick, kit = Usual(kit_ticks) * per_tick;
  std::printf("\nthe renderer's thread: %.0f ns a draw, %.0f ns of them in the graphics kit: %.2f times\n", draw, kit,
              draw / kit);
  std::printf("with the guest memory that the song changes: %.0f ns\n", Usual(song_ticks) * per_tick);
  const auto share = [](double ns) { return 2000 * ns / 1e9 * 60 * 100; };
  std::printf("2,000 draws take %.0f %% of a picture's time on the game's thread, %.0f %% on the renderer's\n",
              share(hooks / draws), share(draw));
  return 0;
}
