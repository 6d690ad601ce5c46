// How long a signal to the game waits for the renderer.
#include <gtest/gtest.h>

#include <condition_variable>
#include <mutex>
#include <thread>

#include "tests/velt_renderer/execution/graphics_system.h"
#include "velt_renderer/execution/command_processor.h"

namespace velt_renderer::renderer {
namespace {

using rex::system::SignalKind;

// The commands that may be executed.
std::mutex mutex;  // guards both
std::condition_variable changed;
uint32_t allowed = 0, executed = 0;

void Execute(Command&) {
  std::unique_lock lock(mutex);
  changed.wait(lock, [] { return executed < allowed; });
  ++executed;
}
void Allow(uint32_t count) {
  std::lock_guard lock(mutex);
  allowed = count;
  changed.notify_all();
}
uint32_t Executed() {
  std::lock_guard lock(mutex);
  return executed;
}

TEST(SignalGate, ASignalWaitsForWhatCameBeforeItAndAFewForEverything) {
  GraphicsSystem graphics;
  RendererObjects renderer;
  renderer.startup.graphics_system = &graphics;
  objects = &renderer;
  renderer.ring.Start(true, Execute, nullptr);
  InstallSignalGate(renderer);
  const auto commit = [&] { renderer.ring.Claim(), renderer.ring.Commit(CommandRing::kWake); };
  commit();
  commit();
  const uint64_t count = graphics.count();
  EXPECT_EQ(count, 2u);
  commit();  // after the signal was written

  Allow(2);
  graphics.gate(graphics.gate_context, count, uint32_t(SignalKind::kFence));
  graphics.gate(graphics.gate_context, count,
                uint32_t(SignalKind::kSwap));  // frames are shown as the game presents them
  EXPECT_EQ(Executed(), 2u);

  for (const auto& [kind, with_swaps] : {std::pair{SignalKind::kAll, false}, {SignalKind::kSwap, true}}) {
    renderer.startup.present_with_swaps = with_swaps;
    const uint32_t all = Executed() + 1;
    uint32_t executed_when_passed = 0;
    std::thread gate([&] {
      graphics.gate(graphics.gate_context, count, uint32_t(kind));
      executed_when_passed = Executed();
    });
    std::this_thread::sleep_for(std::chrono::milliseconds(20));  // enough for a gate that does not wait
    Allow(all);
    gate.join();
    EXPECT_EQ(executed_when_passed, all);
    commit();
  }
  Allow(100);
  renderer.ring.Drain();
  EXPECT_TRUE(renderer.ring.Stop());
  objects = nullptr;
}

}  // namespace
}  // namespace velt_renderer::renderer
