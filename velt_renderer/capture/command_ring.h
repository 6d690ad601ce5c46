// The ring of commands between the game's render thread, which writes them, and the renderer's thread, which executes
// them in their order:
//
//   Command& command = ring.Claim();
//   command.kind = ...;
//   ring.Commit(CommandRing::kWake);
//
// Without a thread of its own each commit executes the command at once, on the thread that commits.
#pragma once

#include <atomic>
#include <cstdint>
#include <memory>
#include <thread>
#include <vector>

#include "velt_renderer/capture/command.h"

namespace velt_renderer {

class CommandRing {
 public:
  static constexpr uint32_t kSlots = 4096;
  static constexpr uint64_t kEverything = UINT64_MAX;
  using Executor = void (*)(Command& command);
  using IdleCallback = void (*)();
  using WaitCallback = void (*)();

  // Draws are many and cheap to leave for the moment when the consumer looks again: at the next claim, or within 5 ms.
  enum Wakes { kLetSleep, kWake };

  struct Waits {
    uint64_t count;
    double milliseconds;
  };
  enum class WaitKind { kForSlot, kForReader };
  struct GateWaits {  // waits that did not have to be for everything
    uint64_t count;
    uint64_t commands_spared;
  };

  CommandRing();
  ~CommandRing();
  CommandRing(const CommandRing&) = delete;
  CommandRing& operator=(const CommandRing&) = delete;

  // Once. `idle` runs on the ring's thread whenever it has found nothing to do, `waiting` every few milliseconds on a
  // thread that waits for the ring, which it may end with an exception. Both may be null.
  void Start(bool own_thread, Executor executor, IdleCallback idle, WaitCallback waiting = nullptr);
  // Leaves what is still queued. False when the thread has not ended within a second: it then goes on in what its
  // command reaches, none of which may be freed. What it needs of the ring itself outlives the ring.
  bool Stop();
  bool HasThread() const;  // from Start on, also when the thread has been stopped

  // The producer's side: one thread at a time.
  Command& Claim();  // waits until there is room; once the ring is stopped and full, commands go nowhere
  void Commit(Wakes wakes);

  // Any thread.
  void Wake();  // has the idle callback run soon
  void Drain() { WaitUntil(kEverything); }
  void WaitUntil(uint64_t command_count);  // until so many commands, or all that are committed, have been executed
  uint64_t committed() const;
  uint64_t executed() const;
  // The number of commands committed, for a thread whose commits have ever woken; else kEverything.
  uint64_t ProducerCount() const;

  // On the thread that executes: the n-th command behind the one being executed. Null when there is none yet, or no
  // thread. Committed commands are not written again before they are executed.
  const Command* Queued(uint32_t n) const;

  // Since the last time.
  Waits TakeWaits(WaitKind kind);
  GateWaits TakeGateWaits();
  uint64_t TakeSleeps();  // of the ring's thread

 private:
  struct Shared;  // with the ring's thread, which may live longer than the ring

  std::shared_ptr<Shared> shared_;
  std::thread thread_;

  Command* TakeRecord();

  // The producer's own.
  alignas(64) uint64_t count_ = 0;  // committed
  uint64_t seen_executed_ = 0;
  uint64_t next_free_ = 0;       // the command whose record is used again next, when it has been executed
  Command* record_ = nullptr;    // of the next command
  std::vector<Command*> spare_;  // records that don't go round
  bool left_sleeping_ = false;   // the last commit did not wake
  bool lost_ = false;            // the command just claimed goes nowhere
  Command lost_command_{};
};

}  // namespace velt_renderer
