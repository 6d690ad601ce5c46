/*
 * Queues what the game writes into the ring and executes it on a thread of its own. Kick measures
 * the newly written stretch and queues it with the renderer's signal count; Run takes the records
 * in order and gives each to executor_, which reports back through the On... methods. These pass
 * the renderer's gates, write fences and sample counts to memory, feed recorder_ and hand finished
 * pictures to show_. mutex_ guards the queue, the ring and the settings, and is released while
 * packets execute, because some On... methods take it again.
 */
#include "command_processor.h"

#define XXH_INLINE_ALL
#include <xxhash.h>

#include <algorithm>
#include <cstring>
#include <utility>

#include "rex/logging.h"
#include "rex/thread.h"

using rex::system::SignalKind;

namespace rexgpu {
namespace {
constexpr uint32_t kAssumedSamples = 1000;  // of an occlusion query that nobody measures
}

// thread_ is the last member declared, so whatever Run touches has been built before the thread
// starts.
CommandProcessor::CommandProcessor(uint8_t* memory, std::function<void()> interrupt, std::function<void(Picture)> show)
    : memory_(memory),
      interrupt_(std::move(interrupt)),
      show_(std::move(show)),
      executor_(memory, this),
      recorder_(memory),
      thread_([this] { Run(); }) {}

CommandProcessor::~CommandProcessor() {
  {
    std::lock_guard lock(mutex_);
    // Set under the lock so that Run can't miss it between its test and its sleep. Kicks still
    // queued are dropped.
    stops_ = true;
  }
  work_.notify_one();
  thread_.join();
}

void CommandProcessor::SetRing(uint32_t address, uint32_t size_in_bytes) {
  std::lock_guard lock(mutex_);
  ring_address_ = address;
  ring_words_ = size_in_bytes / 4;
  write_index_ = 0;
}

void CommandProcessor::SetReadPointerAddress(uint32_t address) {
  std::lock_guard lock(mutex_);
  // Keeps a word-aligned address in physical memory: 0xA0001237 becomes 0x1234. Run takes zero as
  // no address to write to.
  read_pointer_address_ = address & 0x1FFFFFFC;
}

uint32_t CommandProcessor::write_index() const {
  std::lock_guard lock(mutex_);
  return write_index_;
}

void CommandProcessor::Kick(uint32_t write_index) {
  // Asked before the lock is taken: callbacks() locks the same mutex, which isn't recursive.
  const CommandCallbacks callbacks = this->callbacks();
  const uint64_t count = callbacks.count ? callbacks.count() : 0;
  {
    std::lock_guard lock(mutex_);
    if (ring_words_ == 0) return;
    write_index %= ring_words_;
    // Counts across the ring's end: from 1000 to 24 in a ring of 1024 words gives 48.
    const uint32_t words = (write_index + ring_words_ - write_index_) % ring_words_;
    const CommandStretch stretch{ring_address_, write_index_, words, ring_words_};
    issued_swaps_ += CountPictures(memory_, stretch);
    kicks_.push_back({stretch, write_index, count});
    write_index_ = write_index;
  }
  work_.notify_one();
}

void CommandProcessor::Run() {
  rex::thread::set_current_thread_name("GPU commands");
  std::unique_lock lock(mutex_);
  for (;;) {
    work_.wait(lock, [this] { return stops_ || !kicks_.empty(); });
    if (stops_) return;
    const KickRecord kick = kicks_.front();
    kicks_.pop_front();
    const uint32_t read_pointer = read_pointer_address_;
    lock.unlock();
    signal_count_ = kick.count;
    if (!executor_.Execute(kick.stretch))
      rex::log::Warn("[gpu] damaged command packets at {:08X}", kick.stretch.address);
    // Stored after execution, even of damaged packets, so that the pointer never runs ahead of the
    // work.
    if (read_pointer) StoreWord(read_pointer, kick.end);
    lock.lock();
  }
}

CommandCallbacks CommandProcessor::callbacks() const {
  std::lock_guard lock(mutex_);
  return callbacks_;
}

void CommandProcessor::SetCallbacks(const std::function<void(CommandCallbacks&)>& change) {
  std::lock_guard lock(mutex_);
  change(callbacks_);
}

void CommandProcessor::SetDrawing(bool draws) {
  std::lock_guard lock(mutex_);
  draws_ = draws;
}

uint64_t CommandProcessor::issued_swaps() const {
  std::lock_guard lock(mutex_);
  return issued_swaps_;
}

uint64_t CommandProcessor::executed_swaps() const {
  std::lock_guard lock(mutex_);
  return executed_swaps_;
}

// The physical view is not watched: the renderers' caches don't notice these stores.
void CommandProcessor::StoreWord(uint32_t address, uint32_t value) {
  // The console's memory is big-endian; the release order makes earlier stores visible before this
  // word.
  const uint32_t swapped = __builtin_bswap32(value);
  __atomic_store_n(reinterpret_cast<uint32_t*>(memory_ + address), swapped, __ATOMIC_RELEASE);
}

void CommandProcessor::PassGate(SignalKind kind) {
  const CommandCallbacks now = callbacks();
  // The precise gate takes the place of the plain one when both are set. Either is called from a
  // copy, without the lock.
  if (now.precise_gate) {
    now.precise_gate(now.precise_gate_context, signal_count_, static_cast<uint32_t>(kind));
  } else if (now.gate) {
    now.gate(now.gate_context);
  }
}

void CommandProcessor::OnFence(uint32_t address, uint32_t value) {
  // The gate has to return before the game can see the fence's value.
  PassGate(SignalKind::kFence);
  StoreWord(address, value);
}

void CommandProcessor::OnInterrupt() {
  PassGate(SignalKind::kInterrupt);
  interrupt_();
}

void CommandProcessor::OnSampleCount(uint32_t address) {
  const CommandCallbacks now = callbacks();
  uint64_t samples = kAssumedSamples;
  if (!now.occlusion) {
    recorder_.NoteMissing("what hangs on occlusion queries");
  } else if (!now.occlusion(now.occlusion_context, address, &samples)) {
    // A callback that returns false may still have changed samples.
    samples = kAssumedSamples;
  }
  StoreWord(address, static_cast<uint32_t>(std::min<uint64_t>(samples, 0xFFFFFFFF)));
}

void CommandProcessor::OnShader(ShaderStage stage, std::vector<uint32_t> microcode) {
  LoadedShader& shader = shaders_[static_cast<size_t>(stage)];
  // Hashed in the byte order it arrived in, before the swap that UsageOf needs. Zero stands for no
  // shader, and OnDraw then passes null constants.
  shader.hash = microcode.empty() ? 0 : XXH3_64bits(microcode.data(), 4 * microcode.size());
  for (uint32_t& word : microcode) word = __builtin_bswap32(word);
  shader.usage = UsageOf(microcode);
  recorder_.SetShader(stage, std::move(microcode));
}

void CommandProcessor::OnDraw(uint32_t packet_address) {
  const CommandCallbacks now = callbacks();
  // The observer hears of draws even while drawing is off. The event points into live registers
  // and shaders_, which later packets change.
  if (now.observer) {
    rex::system::DrawEvent event{};
    event.packet_address = packet_address;
    event.registers = executor_.registers().data();
    event.vertex_hash = shaders_[0].hash;
    event.pixel_hash = shaders_[1].hash;
    event.vertex_constants = shaders_[0].hash ? &shaders_[0].usage.constants : nullptr;
    event.pixel_constants = shaders_[1].hash ? &shaders_[1].usage.constants : nullptr;
    event.vertex_exports_memory = shaders_[0].usage.exports_memory;
    event.pixel_exports_memory = shaders_[1].usage.exports_memory;
    now.observer(now.observer_context, &event);
  }
  bool draws;
  {
    std::lock_guard lock(mutex_);
    draws = draws_;
  }
  if (draws) recorder_.Draw(executor_.registers());
}

// Each thing once, however many pictures lack it.
void CommandProcessor::TellMissing(const Picture& picture) {
  for (const std::string_view what : picture.missing) {
    if (told_.insert(what).second) rex::log::Info("[gpu] only the renderer draws {} (velt_renderer = true)", what);
  }
}

void CommandProcessor::OnPicture(std::span<const uint32_t, 6> fetch_constant) {
  PassGate(SignalKind::kSwap);
  bool draws;
  uint64_t executed;
  {
    std::lock_guard lock(mutex_);
    draws = draws_;
    executed = ++executed_swaps_;
  }
  Picture picture = recorder_.Finish(fetch_constant);
  if (draws) {
    TellMissing(picture);
    show_(std::move(picture));
  }
  const CommandCallbacks now = callbacks();
  if (now.swap) now.swap(now.swap_context, executed);
}

}  // namespace rexgpu
