/*
 * Ties the plugin's signals, swaps and occlusion queries to the progress of the renderer's command
 * ring. The Install functions register callbacks with the renderer as their context, and
 * RemoveCallbacks takes them away again. A signal is held back until the ring has executed what it
 * depends on. Query results are collected on the thread that executes commands: with a renderer
 * thread, a waiting caller wakes it and OnRendererIdle takes up the request; without one, the
 * caller collects for itself.
 */
#include "velt_renderer/execution/command_processor.h"

#include <thread>

#include "velt_renderer/flags.h"

namespace velt_renderer::renderer {
namespace {

using rex::system::SignalKind;
using std::chrono::steady_clock;

// The plugin keeps this number with each signal that the game writes.
uint64_t CapturedCommandCount() { return objects->ring.ProducerCount(); }

// On the plugin's thread, before it delivers the signal.
void GateSignal(void* context, uint64_t command_count, uint32_t kind) {
  RendererObjects& renderer = *static_cast<RendererObjects*>(context);
  const auto signal = static_cast<SignalKind>(kind);
  // When frames are shown along with swaps, a swap waits for everything in the ring; otherwise it
  // waits just for the commands counted when the signal was written.
  const bool waits_for_all =
      signal == SignalKind::kAll || (signal == SignalKind::kSwap && renderer.startup.present_with_swaps);
  renderer.ring.WaitUntil(waits_for_all ? CommandRing::kEverything : command_count);
}

// The coarser gate: it gets no command count, so it drains the whole ring for each signal.
void WaitForAllCommands(void* context) { static_cast<RendererObjects*>(context)->ring.Drain(); }

void OnSwapExecuted(void* context, uint64_t executed_swaps) {
  static_cast<RendererObjects*>(context)->presenter.OnSwapExecuted(executed_swaps);
}

bool AnswerOcclusionQuery(void* context, uint32_t guest_address, uint64_t* samples) {
  return static_cast<RendererObjects*>(context)->queries.AnswerCommandProcessor(guest_address, *samples);
}

// On the thread that executes commands: looks for results until the count is there.
void CollectUntilAnswered(RendererObjects& renderer, uint64_t use, OcclusionQueries::Deadline deadline) {
  Device& device = renderer.device;
  for (uint64_t count;;) {
    renderer.queries.CollectResults();
    // The deadline is checked after a look at the results, so a count that is already there is
    // found even if the deadline has passed.
    if (renderer.queries.LookUpUse(use, count) != UseAnswer::kNotArrived || steady_clock::now() >= deadline) return;
    const uint64_t submitted = device.frames_submitted;
    // Sleeping on the fence helps only while submitted frames are unfinished. With query_submit
    // on, results can arrive ahead of the frame's fence, so the loop polls instead.
    if (renderer.startup.query_submit || device.frame_fence->GetCompletedValue() >= submitted) {
      std::this_thread::yield();
    } else {
      device.frame_fence->Wait(submitted);
    }
  }
}

// Handed to WaitForUse as a plain function without a context, hence the global `objects`.
void WakeRendererThread() { objects->ring.Wake(); }

QueryCounts::State StateOf(UseAnswer answer) {
  switch (answer) {
    case UseAnswer::kArrived:
      return QueryCounts::State::kArrived;
    case UseAnswer::kNotArrived:
      return QueryCounts::State::kNotArrived;
    case UseAnswer::kNoCount:
      return QueryCounts::State::kNone;
  }
  // A value outside the enumeration is treated as having no count.
  return QueryCounts::State::kNone;
}

QueryCounts::State WaitForCount(RendererObjects& renderer, uint64_t use, double milliseconds, uint64_t& count) {
  const auto deadline = steady_clock::now() + std::chrono::duration_cast<steady_clock::duration>(
                                                  std::chrono::duration<double, std::milli>(milliseconds));
  // With a renderer thread the caller only waits and wakes it; collecting here as well would put
  // two threads on the same results.
  if (renderer.ring.HasThread()) return StateOf(renderer.queries.WaitForUse(use, deadline, count, WakeRendererThread));
  CollectUntilAnswered(renderer, use, deadline);
  // CollectUntilAnswered returns nothing, so the count is looked up again. If the deadline ended
  // the loop, this still gives kNotArrived.
  return StateOf(renderer.queries.LookUpUse(use, count));
}

}  // namespace

const char* InstallSignalGate(RendererObjects& renderer) {
  rex::system::IGraphicsSystem& graphics = *renderer.startup.graphics_system;
  // The coarser gate below serves both when the flag is off and when the plugin does not take the
  // precise one.
  if (flags::precise_gate && graphics.SetPreciseSignalGate(CapturedCommandCount, GateSignal, &renderer)) {
    return "on a thread of its own (D71), the game's signals waiting for what came before each (D142)";
  }
  graphics.SetSignalGate(WaitForAllCommands, &renderer);
  return "on a thread of its own (D71)";
}

void InstallSwapCallback(RendererObjects& renderer) {
  renderer.startup.graphics_system->SetSwapCallback(OnSwapExecuted, &renderer);
}

bool InstallQueryCallback(RendererObjects& renderer) {
  return renderer.startup.graphics_system->SetOcclusionQueryCallback(AnswerOcclusionQuery, &renderer);
}

// Clears both gates, whichever was installed. The callbacks hold a pointer to the renderer, so
// this has to come before it is destroyed.
void RemoveCallbacks(RendererObjects& renderer) {
  rex::system::IGraphicsSystem& graphics = *renderer.startup.graphics_system;
  graphics.SetPreciseSignalGate(nullptr, nullptr, nullptr);
  graphics.SetSignalGate(nullptr, nullptr);
  graphics.SetSwapCallback(nullptr, nullptr);
  graphics.SetOcclusionQueryCallback(nullptr, nullptr);
}

uint64_t IssuedSwaps() {
  uint64_t issued = 0, executed = 0;
  objects->startup.graphics_system->EnableSwapCounting(&issued, &executed);
  return issued;
}

void OnRendererIdle() {
  RendererObjects& renderer = *objects;
  // Prepares ahead just until the first command has been executed, and only if the draw path
  // already exists.
  if (renderer.ring.executed() == 0 && renderer.draws.path()) renderer.draws.path()->PrepareWhileIdle();
  if (renderer.startup.present_with_swaps) renderer.presenter.PresentDue(false, true);
  uint64_t use;
  OcclusionQueries::Deadline deadline;
  // `use` and `deadline` have no values until TakeWaitRequest returns true.
  if (renderer.startup.queries_per_use && renderer.queries.TakeWaitRequest(use, deadline)) {
    CollectUntilAnswered(renderer, use, deadline);
  }
}

// The three functions keep a reference to the renderer, which therefore has to outlive the
// returned object.
QueryCounts MakeQueryCounts(RendererObjects& renderer) {
  return {
      .look_up = [&renderer](uint64_t use, uint64_t& count) { return StateOf(renderer.queries.LookUpUse(use, count)); },
      .wait_for = [&renderer](uint64_t use, double milliseconds,
                              uint64_t& count) { return WaitForCount(renderer, use, milliseconds, count); },
      .note_answer =
          [&renderer](QueryCounts::Answer answer, double waited) {
            // Indexed by the value of QueryCounts::Answer, so the order has to match its
            // enumerators; a new answer needs an entry here.
            constexpr AnswerKind kKinds[] = {AnswerKind::kAtOnce, AnswerKind::kAfterWaiting, AnswerKind::kNotReady,
                                             AnswerKind::kLeftToCommandProcessor};
            renderer.queries.CountAnswer(kKinds[static_cast<int>(answer)], waited);
          }};
}

}  // namespace velt_renderer::renderer
