// What the game's graphics run on: a plugin that emulates the console's GPU.
//
// With the renderer on, the plugin stops drawing but keeps executing the game's command buffer for its fences, signals
// and swaps; the callbacks tell the renderer of them on the command processor's thread.
#pragma once

#include <cstdint>
#include <filesystem>
#include <memory>
#include <string_view>

namespace rex::ui {
class ImmediateDrawer;
class Presenter;
class WindowedAppContext;
}  // namespace rex::ui

namespace rex::system {

class GraphicsProvider {
 public:
  virtual ~GraphicsProvider() = default;
  virtual std::unique_ptr<ui::ImmediateDrawer> CreateImmediateDrawer() = 0;  // null on failure
};

struct ConstantUsage {  // what a shader reads
  uint64_t float_constants[4];
  uint32_t loop_constants;
  uint32_t bool_constants[8];
  uint32_t vertex_fetches[3];
  uint8_t dynamic_float_addressing;
};

struct DrawEvent {          // one executed draw packet
  uint32_t packet_address;  // physical
  const uint32_t* registers;
  uint8_t reserved[32];
  uint64_t vertex_hash;  // XXH3 of the microcode as it stands in guest memory; 0: none
  uint64_t pixel_hash;
  const ConstantUsage* vertex_constants;  // null: not known
  const ConstantUsage* pixel_constants;
  uint8_t vertex_exports_memory;
  uint8_t pixel_exports_memory;
};

struct DisplayGammaRamp {  // host byte order
  uint32_t table[256];     // red bits 20-29, green 10-19, blue 0-9
  uint32_t pwl[128][3];    // base in the low, slope in the high half
  uint64_t version;        // 0 until the game writes the ramp; changes at every write
};
static_assert(sizeof(DisplayGammaRamp) == 2568);

enum class SignalKind : uint32_t { kFence = 1, kInterrupt = 2, kEvent = 3, kSwap = 4, kAll = 5 };

class IGraphicsSystem {
 public:
  using OcclusionQueryCallback = bool (*)(void* context, uint32_t guest_address, uint64_t* samples);
  using SignalGate = void (*)(void* context);
  using SignalCount = uint64_t (*)();
  using PreciseSignalGate = void (*)(void* context, uint64_t number, uint32_t signal_kind);
  using SwapCallback = void (*)(void* context, uint64_t executed_swaps);
  using DrawObserver = void (*)(void* context, const DrawEvent* event);

  virtual ~IGraphicsSystem() = default;
  virtual uint32_t Setup(ui::WindowedAppContext* context) = 0;  // status
  virtual ui::Presenter* GetPresenter() = 0;                    // null: no overlays
  virtual GraphicsProvider* GetProvider() = 0;
  virtual void InitializeShaderStorage(const std::filesystem::path& cache, uint32_t title_id, bool blocking) = 0;
  virtual bool SetHostRendering(bool enabled) = 0;  // true: the plugin has stopped, or started again, to draw
  virtual bool SetOcclusionQueryCallback(OcclusionQueryCallback callback, void* context) = 0;
  // Called before every signal to the game, and may block. With (null, null) it only tells whether a gate can be set.
  virtual bool SetSignalGate(SignalGate gate, void* context) = 0;
  // `count` runs on the thread that writes a signal into the command buffer; its number comes with that signal.
  virtual bool SetPreciseSignalGate(SignalCount count, PreciseSignalGate gate, void* context) = 0;
  virtual bool SetDrawObserver(DrawObserver observer, void* context) = 0;  // null takes it back; a late call may follow
  virtual bool EnableSwapCounting(uint64_t* issued_swaps, uint64_t* executed_swaps) = 0;
  virtual void SetSwapCallback(SwapCallback callback, void* context) = 0;
  virtual bool GetDisplayGammaRamp(DisplayGammaRamp* ramp) = 0;  // any thread

  // What the kernel hands on from the game, on its threads. Addresses are physical, registers in host byte order.
  virtual void InitializeRingBuffer(uint32_t address, uint32_t size_in_bytes) { (void)address, (void)size_in_bytes; }
  virtual void EnableReadPointerWriteBack(uint32_t address) { (void)address; }
  // A guest function that gets (0 for the vertical blank, 1 for the command buffer's interrupts; argument).
  virtual void SetInterruptCallback(uint32_t function, uint32_t argument) { (void)function, (void)argument; }
  virtual uint32_t ReadRegister(uint32_t index) { return (void)index, 0; }
  virtual void WriteRegister(uint32_t index, uint32_t value) { (void)index, (void)value; }
};

// "xenos", "xenosrd" or "xenosd" with "any", "d3d12" or "vulkan"; null on failure. The plugin stays loaded.
std::unique_ptr<IGraphicsSystem> LoadGpuPlugin(std::string_view name, std::string_view backend);

}  // namespace rex::system
