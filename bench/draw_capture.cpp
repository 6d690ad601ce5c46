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

#include "empty_recording.h"
#include "platform/title/direct3d/device.h"
#include "platform/title/game/game.h"
#include "rex/filesystem.h"
#include "rex/runtime.h"
#include "rex/thread.h"
#include "src/direct3d_functions.h"
#include "src/guest_functions.h"
#include "src/renderer_profile.h"
#include "velt_renderer/call_table.h"
#include "velt_renderer/capture/call_hooks.h"
#include "velt_renderer/execution/command_execution.h"

using namespace title;

namespace {

constexpr uint32_t kPictures = 4000, kFirstMeasured = 1000;  // the song runs by then

struct Cost {
  std::vector<uint32_t> own, hooks;  // ticks of each call
};
std::array<Cost, velt_renderer::kCallTable.size()> costs;
uint32_t pictures = 0;
int depth = 0;

uint64_t Ticks() { return __builtin_ia32_rdtsc(); }

uint8_t CallId(std::string_view name) {
  const auto found =
      std::ranges::find(velt_renderer::kCallTable, name, [](const auto& call) { return std::string_view(call.name); });
  return static_cast<uint8_t>(found - velt_renderer::kCallTable.begin());
}

void Measure(uint8_t id, PPCFunc& function, PPCContext& context, uint8_t* base) {
  ++depth;
  const uint64_t start = Ticks();
  velt_renderer::OnCallBegin(id, context, base);
  const uint64_t begun = Ticks();
  if (id != velt_renderer::call::kPresent) function(context, base);  // which waits for the display
  const uint64_t done = Ticks();
  velt_renderer::OnCallEnd(id, context, base);
  const uint64_t end = Ticks();
  if (--depth > 0 || pictures < kFirstMeasured) return;
  Cost& cost = costs[id];
  cost.own.push_back(static_cast<uint32_t>(done - begun));
  cost.hooks.push_back(static_cast<uint32_t>(begun - start + (end - done)));
}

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
    uint64_t start = Ticks();
    draw();
    add(draw_ticks, start);
    queue.SetDelay(UINT32_MAX);
    draw();
    start = Ticks();
    queue.Flush();
    add(kit_ticks, start);
    queue.SetDelay(0);
  }
}

void Execute(velt_renderer::Command& command) {
  velt_renderer::renderer::RendererObjects& renderer = *velt_renderer::renderer::objects;
  const uint64_t start = Ticks();
  ExecuteCommand(renderer, command);
  if (command.kind == velt_renderer::CommandKind::kDraw) {
    picture_ticks += Ticks() - start;
    picture_draws.push_back(command);
  }
  if (command.kind != velt_renderer::CommandKind::kFrameEnd) return;
  const uint64_t picture = ++renderer.device.frames_recorded;
  if (picture >= kFirstMeasured && !picture_draws.empty()) {
    song_ticks.push_back(static_cast<uint32_t>(picture_ticks / picture_draws.size()));
    if (picture % 50 == 0) DrawOverAndOver(renderer);
  }
  picture_draws.clear();
  picture_ticks = 0;
  renderer.device.EndFrameWithoutPresent();
}

bool StartRenderer(const uint8_t* physical_memory) {
  using namespace velt_renderer;
  const Profile& profile = quor::GetRendererProfile();
  auto* const renderer = new renderer::RendererObjects;
  renderer->startup.profile = &profile;
  Device& device = renderer->device;
  if (!device.Create(nullptr, false, 0) || !renderer->blitter.Initialize(device.render_device)) return false;
  LeaveOutRecording(device.render_device);
  renderer->targets.Initialize(device.render_device, renderer->startup.render_scale);
  renderer->resolved_textures.Initialize(device.render_device, renderer->startup.render_scale);
  renderer::objects = renderer;
  renderer->ring.Start(true, Execute, nullptr);
  HookCalls({.tracker = new StateTracker(
                 profile, {.keeps_writes = true, .skips_unchanged_calls = true, .physical_memory = physical_memory}),
             .capture = new CallCapture(profile, renderer->ring, {.measures_queries = true})});
  return true;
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

#define MEASURE_CALL(NAME, ADDRESS)                           \
  GUEST_OVERRIDE(ADDRESS) {                                   \
    static const uint8_t id = CallId(#NAME);                  \
    Measure(id, __imp__sub_##ADDRESS, context, base);         \
    if (id == velt_renderer::call::kPresent) OnPresent(base); \
  }

namespace {
// The game is one picture ahead of the renderer.
void OnPresent(uint8_t* base) {
  static uint64_t last_commands = 0;
  velt_renderer::CommandRing& ring = velt_renderer::renderer::objects->ring;
  ring.WaitUntil(std::exchange(last_commands, ring.committed()));
  if (++pictures == kPictures) GameOf(base).quits = 1;
}
}  // namespace
DIRECT3D_CALLS(MEASURE_CALL)

// The GPU has always done everything, and nobody waits for a picture.
GUEST_OVERRIDE(826665D8) { context.r3.u64 = static_cast<uint32_t>(At<d3d::Device>(base, context.r3.u32).next_fence); }

// The game's time goes on with its pictures, not with the clock.
uint64_t rex::chrono::Clock::QueryGuestTickCount() { return pictures * 50000000ull / 60; }

// The controller: it presses A until the song begins.
GUEST_OVERRIDE(829D54B4) {
  std::memset(guest::At(base, context.r5.u32), 0, 16);
  const bool presses =
      GameOf(base).screen != static_cast<uint32_t>(ScreenId::kSong) && GameOf(base).screen_frames % 40 == 20;
  guest::Store<uint16_t>(base, context.r5.u32 + 4, presses ? 0x1000 : 0);
  context.r3.u64 = context.r3.u32 == 0 ? 0 : 0x48F;
}

int main() {
  const std::filesystem::path user = std::filesystem::temp_directory_path() / "draw_capture";
  rex::Runtime runtime(rex::to_path(TITLE_ASSETS), user, "", user / "cache", "");
  rex::RuntimeConfig config;
  config.kernel_initializer = rex::kernel::InitializeKernel;
  const rex::PPCImageInfo image = {0x821D0000, 0x816778, 0x82000000, 0xB90000, kGuestFunctionTable, 0, nullptr, 0, 1};
  if (runtime.Setup(image, std::move(config)) || runtime.LoadXexImage("game:\\default.xex")) return 1;
  if (!StartRenderer(runtime.memory()->physical_membase())) return 1;

  const auto start = std::chrono::steady_clock::now();
  const uint64_t first_tick = Ticks();
  const auto thread = runtime.PrepareModuleLaunch();
  thread->Resume();
  thread->Wait(0, 0, 0);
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

  velt_renderer::renderer::objects->ring.Drain();
  const double draw = Usual(draw_ticks) * per_tick, kit = Usual(kit_ticks) * per_tick;
  std::printf("\nthe renderer's thread: %.0f ns a draw, %.0f ns of them in the graphics kit: %.2f times\n", draw, kit,
              draw / kit);
  std::printf("with the guest memory that the song changes: %.0f ns\n", Usual(song_ticks) * per_tick);
  return 0;
}
