/*
 * Calls the game's sound clients on a guest thread and queues the blocks they hand in.
 * RegisterClient opens the output and starts the thread when they are first needed. Run then
 * sleeps while there is no client, waits until the output has room, and calls the clients in turn;
 * their blocks arrive through SubmitFrame, which mixes them for the output's layout. One mutex
 * guards the shared state and is released around each callback and timed sleep, so that a callback
 * can enter these methods itself.
 */
#include "rex/audio/audio_system.h"

#include <SDL3/SDL.h>

#include <algorithm>
#include <array>
#include <chrono>
#include <condition_variable>
#include <mutex>
#include <optional>

#include "audio_flags.h"
#include "rex/audio/microphone.h"
#include "rex/logging.h"
#include "rex/runtime.h"
#include "rex/thread.h"
#include "sample_output.h"

namespace rex::audio {
namespace {

using Clock = std::chrono::steady_clock;

constexpr size_t kClients = 8;
constexpr std::chrono::microseconds kBlockLength{kBlockSamples * 1'000'000 / kSampleRate};

std::atomic<bool> window_in_background{false};

// Asked for each block, so a change is heard from the next submitted block on. A volume of 150
// gives 1.5, and 250 is limited to 2.0.
float Gain() {
  if (window_in_background && Flags().mute_unfocused) return 0.0f;
  return static_cast<float>(std::clamp(Flags().volume.load(), 0, 200)) / 100.0f;
}

// Null without any device that can be opened.
std::unique_ptr<SampleOutput> OpenUsualOutput(const std::string& device) {
  if (!device.empty()) {
    if (std::unique_ptr<SampleOutput> output = OpenSharedOutput(device)) return output;
  }
  std::unique_ptr<SampleOutput> output = OpenSharedOutput("");
  if (output && !device.empty()) log::Warn("The sound device \"{}\" is not there: the default one is used", device);
  return output;
}

std::string ChosenDevice() {
  const std::string device = Flags().output_device.value();
  return device == "default" ? "" : device;
}

// Goes down step by step: the device taken alone, the chosen device shared, the default device
// shared, and last the silent output.
std::unique_ptr<SampleOutput> OpenOutput() {
  const std::string device = ChosenDevice();
  if (Flags().wasapi_exclusive) {
    if (std::unique_ptr<SampleOutput> output = OpenExclusiveOutput(device)) return output;
    log::Warn("The sound device can't be taken alone: the usual output is used");
  }
  if (std::unique_ptr<SampleOutput> output = OpenUsualOutput(device)) return output;
  log::Warn("There is no sound until a device can be opened: {}", SDL_GetError());
  return OpenSilentOutput();
}

class GameAudio final : public AudioSystem {
 public:
  explicit GameAudio(runtime::FunctionDispatcher* dispatcher) : dispatcher_(dispatcher) {}
  ~GameAudio() override;

  int32_t RegisterClient(uint32_t callback, uint32_t argument) override;
  void UnregisterClient(int32_t client) override;
  void SubmitFrame(int32_t client, uint32_t samples) override;

 private:
  struct Client {
    uint32_t callback;
    uint32_t argument;
  };

  void Run();  // on a guest thread
  void ReplaceOutput();
  bool WaitForRoom(std::unique_lock<std::mutex>& lock);
  void CallClients(std::unique_lock<std::mutex>& lock);

  runtime::FunctionDispatcher* const dispatcher_;
  std::mutex mutex_;  // guards what follows
  std::condition_variable changed_;
  std::array<std::optional<Client>, kClients> clients_;
  std::optional<size_t> running_;  // the client whose callback runs
  std::unique_ptr<SampleOutput> output_;
  // CallClients compares it before and after a round to see whether a block came in.
  uint64_t submitted_blocks_ = 0;
  Clock::time_point last_call_{};
  bool stop_ = false;
  system::object_ref<system::XThread> thread_;
};

GameAudio::~GameAudio() {
  system::object_ref<system::XThread> thread;
  {
    std::lock_guard lock(mutex_);
    stop_ = true;
    // The reference is moved out so that the wait below can run without the lock, which Run needs
    // in order to see stop_.
    thread = std::move(thread_);
  }
  changed_.notify_all();
  // Run uses the members until it returns, so nothing may be destroyed before the thread has
  // ended.
  if (thread) thread->Wait(0, 0, 0);
  CloseMicrophones();
  // Left to the member's own destruction, the output would outlive the SDL subsystem that is shut
  // down next.
  output_.reset();
  SDL_QuitSubSystem(SDL_INIT_AUDIO);
}

int32_t GameAudio::RegisterClient(uint32_t callback, uint32_t argument) {
  std::lock_guard lock(mutex_);
  const auto free = std::ranges::find_if(clients_, [](const auto& client) { return !client; });
  // -1 means no dispatcher, no callback or all eight places taken.
  if (!dispatcher_ || callback == 0 || free == clients_.end()) return -1;
  // Has to come before the thread starts, because WaitForRoom uses output_ without a check for
  // null.
  if (!output_) output_ = OpenOutput();
  if (!thread_) {
    thread_ = dispatcher_->CreateHostThread("Audio", [this] { Run(); });
    if (!thread_) return -1;
    thread_->Resume();
  }
  *free = Client{callback, argument};
  changed_.notify_all();
  return static_cast<int32_t>(free - clients_.begin());
}

// A client that takes itself back from inside its callback doesn't wait for it.
void GameAudio::UnregisterClient(int32_t client) {
  std::unique_lock lock(mutex_);
  if (client < 0 || client >= static_cast<int32_t>(kClients)) return;
  clients_[client].reset();
  // On the audio thread the wait would never end: running_ is cleared only after the callback has
  // returned.
  if (thread_ && system::XThread::GetCurrentThread() == thread_.get()) return;
  // Once this is over the client's callback no longer runs, so the caller may drop what the
  // callback uses.
  changed_.wait(lock, [&] { return running_ != static_cast<size_t>(client); });
}

void GameAudio::SubmitFrame(int32_t client, uint32_t samples) {
  constexpr uint32_t kBlockBytes = kBlockSamples * kBlockChannels * sizeof(float);
  system::KernelState* kernel = system::kernel_state();
  // The address check keeps the end of the block from wrapping past the 32-bit range.
  if (client < 0 || client >= static_cast<int32_t>(kClients) || samples > UINT32_MAX - kBlockBytes || !kernel ||
      !kernel->memory())
    return;
  static constexpr uint8_t kSilence[kBlockBytes] = {};
  // Address 0 stands for a block of silence, which is queued and counted like any other.
  const uint8_t* planar = samples ? guest::At(kernel->memory()->virtual_membase(), samples) : kSilence;

  std::lock_guard lock(mutex_);
  if (!output_) return;
  std::array<float, kBlockSamples * kBlockChannels> mixed;
  // The buffer has room for kBlockChannels, but only the output's own channels are used: with two
  // of them, the first kBlockSamples * 2 floats.
  const std::span<float> block = std::span(mixed).first(kBlockSamples * ChannelsOf(output_->layout()));
  MixBlock(planar, output_->layout(), Gain(), block);
  output_->Queue(block);
  ++submitted_blocks_;
}

void GameAudio::Run() {
  std::unique_lock lock(mutex_);
  // Every branch gives up the lock for a while, so stop_ and the clients are looked at anew in
  // each pass.
  while (!stop_) {
    if (std::ranges::none_of(clients_, [](const auto& client) { return client.has_value(); })) {
      changed_.wait(lock);
    } else if (WaitForRoom(lock)) {
      CallClients(lock);
    }
  }
}

void GameAudio::ReplaceOutput() {
  // Skipped once the silent output is in place, so the loss is logged once and later calls only
  // look for a device.
  if (output_->has_device()) {
    log::Warn("The sound device is gone");
    output_ = OpenSilentOutput();  // lets go of a device that was taken alone
  }
  // Only shared outputs are tried here, even if the lost device was taken alone. Without a find
  // the current output stays, so output_ is never null.
  if (std::unique_ptr<SampleOutput> found = OpenUsualOutput(ChosenDevice())) {
    log::Info("The sound has a device again");
    output_ = std::move(found);
  }
}

// False: look again.
bool GameAudio::WaitForRoom(std::unique_lock<std::mutex>& lock) {
  if (output_->IsLost()) ReplaceOutput();
  const auto interval = std::chrono::microseconds(std::clamp(Flags().callback_min_interval_us.load(), 0, 100'000));
  // Counted from the start of the last round: with an interval of 5000 microseconds and callbacks
  // that took 2000, about 3000 are left to sleep.
  const auto next_call = last_call_ + interval;
  const bool full = output_->QueuedSamples() >= output_->most_queued_blocks() * kBlockSamples;
  if (!full && Clock::now() >= next_call) return true;
  // SubmitFrame, UnregisterClient and the destructor can go on during the sleep. What they change
  // is why the caller has to look again.
  lock.unlock();
  if (full) {
    SDL_Delay(1);
  } else {
    // The time may have passed since the check above, and a negative rest would turn into a huge
    // unsigned sleep.
    thread::PreciseSleep(std::max<int64_t>(0, (next_call - Clock::now()) / std::chrono::microseconds(1)));
  }
  lock.lock();
  return false;
}

void GameAudio::CallClients(std::unique_lock<std::mutex>& lock) {
  last_call_ = Clock::now();
  const uint64_t blocks_before = submitted_blocks_;
  for (size_t i = 0; i < kClients && !stop_; ++i) {
    if (!clients_[i]) continue;
    // A copy, because the place can be emptied or given to another client while the lock is
    // released.
    const Client client = *clients_[i];
    // The call may never return: it is unwound when the title is terminated.
    struct Running {
      GameAudio& audio;
      std::unique_lock<std::mutex>& lock;
      // Runs on a normal return and on GuestThreadExit alike: the lock is held again, as the
      // caller's unique_lock expects, and a waiting UnregisterClient wakes.
      ~Running() {
        lock.lock();
        audio.running_.reset();
        audio.changed_.notify_all();
      }
    };
    // Set before the lock is released, so UnregisterClient can't miss a callback that is about to
    // start.
    running_ = i;
    lock.unlock();
    const Running running{*this, lock};
    dispatcher_->Call(client.callback, {client.argument});
  }
  // A game that hands in its sound elsewhere is asked once for each block.
  if (submitted_blocks_ == blocks_before) changed_.wait_for(lock, kBlockLength);
}

}  // namespace

std::unique_ptr<AudioSystem> sdl::SDLAudioSystem::Create(runtime::FunctionDispatcher* dispatcher) {
  // A failure is only logged: clients can still register, and OpenOutput turns to the silent
  // output when no device opens.
  if (!SDL_InitSubSystem(SDL_INIT_AUDIO)) log::Warn("There is no sound: {}", SDL_GetError());
  return std::make_unique<GameAudio>(dispatcher);
}

void SetWindowInBackground(bool background) { window_in_background = background; }

}  // namespace rex::audio
