// A GPU plugin that draws nothing, for tests of what the renderer asks of it.
#pragma once

#include "rex/system/graphics_system.h"

namespace velt_renderer {

// Each ability is on by default, so a test turns off just the one it is about. Assigning a fresh
// object restores them and clears what was recorded.
struct GraphicsSystem final : rex::system::IGraphicsSystem {
  // What it is able to.
  bool stops_drawing = true, answers_queries = true, has_gate = true, has_precise_gate = true, counts_swaps = true;

  // What the renderer did with it.
  SignalCount count = nullptr;
  PreciseSignalGate gate = nullptr;
  void* gate_context = nullptr;
  uint32_t presenter_requests = 0;

  uint32_t Setup(rex::ui::WindowedAppContext*) override { return 0; }
  // The comma operator counts the request and then returns null, so a test can tell whether the
  // window was handed back although no presenter exists.
  rex::ui::Presenter* GetPresenter() override { return ++presenter_requests, nullptr; }
  rex::system::GraphicsProvider* GetProvider() override { return nullptr; }
  void InitializeShaderStorage(const std::filesystem::path&, uint32_t, bool) override {}
  bool SetHostRendering(bool) override { return stops_drawing; }
  bool SetOcclusionQueryCallback(OcclusionQueryCallback, void*) override { return answers_queries; }
  bool SetSignalGate(SignalGate, void*) override { return has_gate; }
  // Records the callbacks before it answers, even when the answer is false. A test can then call
  // gate itself, with gate_context, as a plugin would.
  bool SetPreciseSignalGate(SignalCount new_count, PreciseSignalGate new_gate, void* context) override {
    count = new_count, gate = new_gate, gate_context = context;
    return has_precise_gate;
  }
  bool SetDrawObserver(DrawObserver, void*) override { return false; }
  // Says yes or no but does not write to either counter, so no swaps are reported through them.
  bool EnableSwapCounting(uint64_t*, uint64_t*) override { return counts_swaps; }
  void SetSwapCallback(SwapCallback, void*) override {}
  bool GetDisplayGammaRamp(rex::system::DisplayGammaRamp*) override { return false; }
};

}  // namespace velt_renderer
