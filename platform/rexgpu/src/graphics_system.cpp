// The plugin: an emulation of the console's GPU that runs its commands and draws simple pictures.
#include "rex/system/graphics_system.h"

#include <atomic>
#include <condition_variable>
#include <mutex>

#include "command_processor.h"
#include "immediate_drawer.h"
#include "presenter.h"
#include "rex/cvar.h"
#include "rex/logging.h"
#include "rex/runtime.h"
#include "rex/system/kernel_state.h"
#include "rex/thread.h"
#include "vertical_blank.h"

namespace rexgpu {
namespace {

using rex::system::XThread;
using Threads = rex::system::object_ref<XThread>;

constexpr double kRateWithoutSync = 1000;
enum InterruptSource : uint64_t { kVerticalBlank = 0, kCommandBuffer = 1 };

// Without vsync blanks come at the fixed high rate; with it the setting is limited, so that 0
// still gives 24 a second.
double BlankRate() {
  if (!rex::cvar::Query<bool>("vsync")) return kRateWithoutSync;
  return std::clamp(rex::cvar::Query<double>("video_mode_refresh_rate"), 24.0, 240.0);
}

// Joins the game's side, which sets up the ring and writes registers, to the renderer's, which
// sets callbacks. Two host threads call the game's interrupt function: one for vertical blanks,
// one for interrupts that the command processor raises. Where both locks are needed, mutex_ is
// taken before the processor's own; the processor calls Interrupt with its lock released, so the
// order holds.
class GraphicsSystem final : public rex::system::IGraphicsSystem, private rex::system::GraphicsProvider {
 public:
  ~GraphicsSystem() override {
    {
      std::lock_guard lock(mutex_);
      stops_ = true;
    }
    interrupts_.notify_all();
    // Both threads use the members below, so they have to end before anything is destroyed.
    for (const Threads& thread : {blank_thread_, interrupt_thread_}) {
      if (thread) thread->Wait(0, 0, 0);
    }
    // Done without mutex_ held: the destructor joins the processor's thread, which may be waiting
    // for that lock in Interrupt.
    delete commands_.exchange(nullptr);  // after the threads of the game, which kick it
  }

  uint32_t Setup(rex::ui::WindowedAppContext*) override {
    constexpr uint32_t kFailed = 0xC0000001;
    painter_ = Painter::Create();
    if (!painter_) {
      rex::log::Error("[gpu] no usable Vulkan device");
      return kFailed;
    }
    // Built on the painter, so Setup must succeed before a presenter or an immediate drawer can be
    // had.
    presenter_ = std::make_unique<Presenter>(*painter_);
    return 0;
  }
  rex::ui::Presenter* GetPresenter() override { return presenter_.get(); }
  rex::system::GraphicsProvider* GetProvider() override { return painter_ ? this : nullptr; }
  std::unique_ptr<rex::ui::ImmediateDrawer> CreateImmediateDrawer() override {
    return std::make_unique<ImmediateDrawer>(*painter_);
  }
  void InitializeShaderStorage(const std::filesystem::path&, uint32_t, bool) override {}  // nothing to keep

  bool SetHostRendering(bool enabled) override {
    std::lock_guard lock(mutex_);
    // Kept here for a processor made later, and passed on to one that exists. The lock spans both,
    // so InitializeRingBuffer can't slip in between and miss the change.
    draws_ = enabled;
    if (CommandProcessor* commands = commands_) commands->SetDrawing(enabled);
    return true;
  }
  bool SetOcclusionQueryCallback(OcclusionQueryCallback callback, void* context) override {
    return Change([=](CommandCallbacks& all) { all.occlusion = callback, all.occlusion_context = context; });
  }
  bool SetSignalGate(SignalGate gate, void* context) override {
    return Change([=](CommandCallbacks& all) { all.gate = gate, all.gate_context = context; });
  }
  bool SetPreciseSignalGate(SignalCount count, PreciseSignalGate gate, void* context) override {
    return Change(
        [=](CommandCallbacks& all) { all.count = count, all.precise_gate = gate, all.precise_gate_context = context; });
  }
  bool SetDrawObserver(DrawObserver observer, void* context) override {
    return Change([=](CommandCallbacks& all) { all.observer = observer, all.observer_context = context; });
  }
  void SetSwapCallback(SwapCallback callback, void* context) override {
    Change([=](CommandCallbacks& all) { all.swap = callback, all.swap_context = context; });
  }
  bool EnableSwapCounting(uint64_t* issued_swaps, uint64_t* executed_swaps) override {
    const CommandProcessor* const commands = commands_;
    // A snapshot: the pointers aren't kept, so the caller has to ask again for newer counts.
    // Either may be null.
    if (issued_swaps) *issued_swaps = commands ? commands->issued_swaps() : 0;
    if (executed_swaps) *executed_swaps = commands ? commands->executed_swaps() : 0;
    return true;
  }
  bool GetDisplayGammaRamp(rex::system::DisplayGammaRamp* ramp) override {
    const CommandProcessor* const commands = commands_;
    *ramp = commands ? commands->gamma_ramp() : GammaRamp().value();
    return true;
  }

  void InitializeRingBuffer(uint32_t address, uint32_t size_in_bytes) override {
    rex::system::KernelState* const kernel = rex::system::kernel_state();
    // Nothing is made without the console's memory; commands_ then stays null and register writes
    // are ignored.
    if (!kernel || !kernel->memory()) return;
    std::lock_guard lock(mutex_);
    // The game may set its ring again; the processor and its thread are kept and only the ring
    // changes.
    CommandProcessor* commands = commands_;
    if (!commands) {
      commands = new CommandProcessor(
          kernel->memory()->physical_membase(), [this] { Interrupt(); },
          [this](Picture picture) {
            if (presenter_) presenter_->Show(std::move(picture));
          });
      commands->SetDrawing(draws_);
      commands->SetCallbacks([this](CommandCallbacks& all) { all = callbacks_; });
      // Published after its settings are in, since other threads read commands_ without the lock.
      // A kick that comes before SetRing is dropped, as the ring still has no words.
      commands_ = commands;
    }
    commands->SetRing(address, size_in_bytes);
  }
  void EnableReadPointerWriteBack(uint32_t address) override {
    if (CommandProcessor* commands = commands_) commands->SetReadPointerAddress(address);
  }
  void SetInterruptCallback(uint32_t function, uint32_t argument) override {
    // Stored before the function, because CallGame reads the function first: once it finds the
    // first one, the argument is there too.
    interrupt_argument_ = argument;
    interrupt_function_ = function;
    rex::system::KernelState* const kernel = rex::system::kernel_state();
    // Once the threads exist, later calls only exchange the function and its argument; 0 silences
    // the interrupts while the threads go on.
    if (!function || blank_thread_ || !kernel) return;
    dispatcher_ = kernel->function_dispatcher();
    blank_thread_ = dispatcher_->CreateHostThread("GPU vertical blank", [this] { RunBlanks(); });
    interrupt_thread_ = dispatcher_->CreateHostThread("GPU interrupts", [this] { RunInterrupts(); });
    if (blank_thread_) blank_thread_->Resume();
    if (interrupt_thread_) interrupt_thread_->Resume();
  }
  uint32_t ReadRegister(uint32_t index) override {
    const CommandProcessor* const commands = commands_;
    return index == kRingWriteIndex && commands ? commands->write_index() : 0;
  }
  void WriteRegister(uint32_t index, uint32_t value) override {
    CommandProcessor* const commands = commands_;
    if (!commands) return;
    if (index == kRingWriteIndex) {
      commands->Kick(value);
    } else {
      commands->OnRegister(index, value);
    }
  }

 private:
  // The renderer sets its callbacks before the game has made its ring.
  bool Change(const std::function<void(CommandCallbacks&)>& change) {
    std::lock_guard lock(mutex_);
    change(callbacks_);
    if (CommandProcessor* commands = commands_) commands->SetCallbacks(change);
    return true;
  }

  void CallGame(InterruptSource source) {
    if (const uint32_t function = interrupt_function_) dispatcher_->Call(function, {source, interrupt_argument_});
  }

  void RunBlanks() {
    for (auto next = BlankClock::now(); !stops_;) {
      const bool follows = rex::cvar::Query<bool>("vblank_follows_display");
      // The settings are read anew for each blank, so changes apply while the game runs. NextBlank
      // gets the last deadline, not the time of waking.
      next = NextBlank(next, BlankRate(), follows ? QueryDisplayBlanks() : DisplayBlanks{});
      const auto now = BlankClock::now();
      // A deadline 40 ms past is served at once and kept as the base for the next; one 150 ms past
      // is replaced by the present.
      if (next > now) {
        rex::thread::PreciseSleep(
            static_cast<uint64_t>(std::chrono::duration_cast<std::chrono::microseconds>(next - now).count()));
      } else if (now - next > std::chrono::milliseconds(100)) {
        next = now;  // after a stall no blank is made up for
      }
      CallGame(kVerticalBlank);
    }
  }

  void Interrupt() {
    {
      std::lock_guard lock(mutex_);
      // Counted rather than flagged: three interrupts raised in a row lead to three calls.
      ++pending_interrupts_;
    }
    interrupts_.notify_one();
  }

  void RunInterrupts() {
    std::unique_lock lock(mutex_);
    while (!stops_) {
      interrupts_.wait(lock, [this] { return stops_ || pending_interrupts_ > 0; });
      if (stops_) return;
      --pending_interrupts_;
      // The game's function runs without the lock, so that the processor can raise more interrupts
      // meanwhile and the function can call methods that lock.
      lock.unlock();
      CallGame(kCommandBuffer);
      lock.lock();
    }
  }

  std::unique_ptr<Painter> painter_;
  std::unique_ptr<Presenter> presenter_;
  std::atomic<CommandProcessor*> commands_ = nullptr;  // owned; made by the game, asked by other threads
  rex::runtime::FunctionDispatcher* dispatcher_ = nullptr;
  Threads blank_thread_, interrupt_thread_;
  std::atomic<uint32_t> interrupt_function_ = 0, interrupt_argument_ = 0;
  // Atomic because RunBlanks reads it without the lock; the destructor still sets it under the
  // lock for the thread that waits on interrupts_.
  std::atomic<bool> stops_ = false;

  std::mutex mutex_;  // guards all below
  std::condition_variable interrupts_;
  uint32_t pending_interrupts_ = 0;
  bool draws_ = true;
  CommandCallbacks callbacks_;
};

}  // namespace
}  // namespace rexgpu

extern "C" __declspec(dllexport) rex::system::IGraphicsSystem* CreateGraphicsSystem(const char* backend) {
  // Any backend gets the same plugin, and the name must not be null. The caller takes over the new
  // object.
  if (std::string_view(backend) == "d3d12") rex::log::Info("[gpu] this plugin draws with Vulkan only");
  return new rexgpu::GraphicsSystem;
}
