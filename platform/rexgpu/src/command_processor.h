// The command processor: a thread that executes what the game hands over through the ring, and tells of it.
#pragma once

#include <condition_variable>
#include <deque>
#include <functional>
#include <mutex>
#include <thread>

#include "constant_usage.h"
#include "gamma_ramp.h"
#include "packet_executor.h"
#include "picture_recorder.h"

namespace rexgpu {

// What the renderer has asked to be called for. Set before the game runs, or by it; any thread.
struct CommandCallbacks {
  rex::system::IGraphicsSystem::OcclusionQueryCallback occlusion = nullptr;
  void* occlusion_context = nullptr;
  rex::system::IGraphicsSystem::SignalGate gate = nullptr;
  void* gate_context = nullptr;
  rex::system::IGraphicsSystem::SignalCount count = nullptr;
  rex::system::IGraphicsSystem::PreciseSignalGate precise_gate = nullptr;
  void* precise_gate_context = nullptr;
  rex::system::IGraphicsSystem::SwapCallback swap = nullptr;
  void* swap_context = nullptr;
  rex::system::IGraphicsSystem::DrawObserver observer = nullptr;
  void* observer_context = nullptr;
};

class CommandProcessor final : private CommandListener {
 public:
  // `memory` is the console's physical memory. `interrupt` and `show` are called on the processor's thread.
  CommandProcessor(uint8_t* memory, std::function<void()> interrupt, std::function<void(Picture)> show);
  ~CommandProcessor();

  void SetRing(uint32_t address, uint32_t size_in_bytes);
  void SetReadPointerAddress(uint32_t address);
  void Kick(uint32_t write_index);  // the game has written the ring up to here; on its thread
  uint32_t write_index() const;

  void SetCallbacks(const std::function<void(CommandCallbacks&)>& change);
  void SetDrawing(bool draws);
  uint64_t issued_swaps() const;
  uint64_t executed_swaps() const;
  rex::system::DisplayGammaRamp gamma_ramp() const { return gamma_ramp_.value(); }
  void OnRegister(uint32_t number, uint32_t value) override { gamma_ramp_.OnRegister(number, value); }

 private:
  struct KickRecord {
    CommandStretch stretch;
    uint32_t end;    // write index
    uint64_t count;  // of the renderer's commands at that moment
  };

  void Run();
  CommandCallbacks callbacks() const;
  void PassGate(rex::system::SignalKind kind);
  void StoreWord(uint32_t address, uint32_t value);
  void TellMissing(const Picture& picture);

  void OnDraw(uint32_t packet_address) override;
  void OnShader(ShaderStage stage, std::vector<uint32_t> microcode) override;
  void OnFence(uint32_t address, uint32_t value) override;
  void OnInterrupt() override;
  void OnSampleCount(uint32_t address) override;
  void OnPicture(std::span<const uint32_t, 6> fetch_constant) override;

  uint8_t* const memory_;
  const std::function<void()> interrupt_;
  const std::function<void(Picture)> show_;
  GammaRamp gamma_ramp_;

  // Used on the processor's thread only.
  PacketExecutor executor_;
  PictureRecorder recorder_;
  std::set<std::string_view> told_;  // of what was missing
  struct LoadedShader {
    uint64_t hash = 0;
    ShaderUsage usage;
  } shaders_[2];               // vertex, pixel
  uint64_t signal_count_ = 0;  // that belongs to the packets being executed

  mutable std::mutex mutex_;  // guards all below
  std::condition_variable work_;
  std::deque<KickRecord> kicks_;
  CommandCallbacks callbacks_;
  bool draws_ = true;
  bool stops_ = false;
  uint32_t ring_address_ = 0, ring_words_ = 0, write_index_ = 0;
  uint32_t read_pointer_address_ = 0;
  uint64_t issued_swaps_ = 0, executed_swaps_ = 0;

  std::thread thread_;
};

}  // namespace rexgpu
