/*
 * Passes commands from one producer to one consumer by two rising counts: Commit raises
 * `committed` once a record is in its slot, Run raises `executed` once the executor has returned,
 * and the commands between the two are queued. Start comes before the first Claim. Waiters leave
 * their target in `wait_target`, so that Run takes the mutex for them only when a count is
 * reached. Without a thread Commit runs the executor itself, under the mutex.
 */
#include "velt_renderer/capture/command_ring.h"

#include <immintrin.h>

#include <algorithm>
#include <chrono>
#include <condition_variable>
#include <mutex>
#include <vector>

#include "rex/thread.h"
#include "velt_renderer/device/words.h"

namespace velt_renderer {
namespace {

using namespace std::chrono_literals;

constexpr uint64_t kNobodyWaits = UINT64_MAX;
constexpr auto kLongestSleep = 5ms;
constexpr auto kLongestStop = 1s;
constexpr int kSpinsBeforeSleep = 1024;
constexpr int kSpinsBeforeWait = 4096;
constexpr uint64_t kNearlyThere = 8;  // commands: worth spinning for

thread_local bool has_produced = false;

}  // namespace

// Owned by the ring and by the thread's lambda together: a thread that Stop had to detach still
// finds its counts, mutex and records.
struct CommandRing::Shared {
  struct WaitCounter {
    std::atomic<uint64_t> count{0}, nanoseconds{0};
    Waits Take() { return {count.exchange(0), static_cast<double>(nanoseconds.exchange(0)) / 1e6}; }
  };

  std::vector<Command> records;
  std::vector<Command*> slots;  // the record of each command
  Executor executor = nullptr;
  IdleCallback idle = nullptr;
  WaitCallback waiting = nullptr;
  bool own_thread = false;

  alignas(64) std::atomic<uint64_t> committed{0};
  alignas(64) std::atomic<uint64_t> executed{0};
  alignas(64) std::atomic<uint64_t> wait_target{kNobodyWaits};  // the fewest executed commands that somebody waits for
  std::atomic<bool> sleeping{false};
  std::atomic<bool> wake_requested{false};
  std::atomic<bool> stop_requested{false};
  std::atomic<bool> running{false};

  std::mutex mutex;              // guards the two conditions; without a thread, held while a command is executed
  std::condition_variable work;  // the ring's thread sleeps here
  std::condition_variable done;  // whoever waits for it, here

  WaitCounter waits[2];  // by WaitKind
  std::atomic<uint64_t> gate_waits{0}, gate_commands_spared{0};
  std::atomic<uint64_t> sleeps{0};

  Command*& Slot(uint64_t number) { return slots[number % kSlots]; }
  void Run();
  void Sleep(uint64_t next);
  void WakeSleeper();
  void WaitForReader(uint64_t target, bool spin, WaitCounter& counter);
};

void CommandRing::Shared::Run() {
  rex::thread::set_current_thread_name("VeltRenderer");
  uint64_t next = executed.load();
  while (!stop_requested.load()) {
    if (committed.load(std::memory_order_acquire) != next) {
      executor(*Slot(next));
      // A full exchange, since a waiter stores its target and then reads `executed`, while this
      // stores `executed` and then reads the target: one of them must see the other's value.
      executed.exchange(++next);
      if (next >= wait_target.load()) {
        std::lock_guard lock(mutex);
        // Everybody wakes, and those not yet served enter their targets again: with waiters for 10
        // and 20, the second does so at 10.
        wait_target = kNobodyWaits;
        done.notify_all();
      }
      continue;
    }
    for (int i = 0; i < kSpinsBeforeSleep && committed.load(std::memory_order_acquire) == next; ++i) _mm_pause();
    if (committed.load(std::memory_order_acquire) == next) Sleep(next);
    if (idle) {
      wake_requested.exchange(false);
      idle();
    }
  }
  std::lock_guard lock(mutex);
  running = false;
  done.notify_all();
}

void CommandRing::Shared::Sleep(uint64_t next) {
  std::unique_lock lock(mutex);
  // Set before `committed` is read, as a waking commit raises `committed` before it reads this:
  // either the sleeper sees the command or the producer sees the sleeper.
  sleeping.exchange(true);
  ++sleeps;
  while (committed.load() == next && !stop_requested.load() && !wake_requested.load()) {
    // The time limit picks up a kLetSleep commit whose look at `sleeping` came too early.
    work.wait_for(lock, kLongestSleep);
    if (idle) break;  // it wants to look around now and then
  }
  sleeping = false;
}

void CommandRing::Shared::WakeSleeper() {
  // With the mutex held, the notice can't fall between the sleeper's last check and its wait,
  // where it would be lost.
  std::lock_guard lock(mutex);
  work.notify_one();
}

// `target` is a count: 1 waits for command 0. It also returns when the thread has ended or is told
// to stop, so a caller that relies on the count must read `executed` again.
void CommandRing::Shared::WaitForReader(uint64_t target, bool spin, WaitCounter& counter) {
  if (executed.load() >= target || !running.load()) return;
  const auto start = std::chrono::steady_clock::now();
  if (spin && executed.load() + kNearlyThere >= target) {
    for (int i = 0; i < kSpinsBeforeWait && executed.load(std::memory_order_acquire) < target; ++i) _mm_pause();
  }
  if (executed.load() < target) {
    std::unique_lock lock(mutex);
    while (running.load() && !stop_requested.load()) {
      uint64_t lowest = wait_target.load();
      while (target < lowest && !wait_target.compare_exchange_weak(lowest, target)) {
      }
      if (executed.load() >= target) break;
      // `waiting` is called only after a timeout, and unlocked: Run needs the mutex to give
      // notice, and the callback may throw.
      if (done.wait_for(lock, kLongestSleep) == std::cv_status::no_timeout || !waiting) continue;
      lock.unlock();
      waiting();
      lock.lock();
    }
  }
  ++counter.count;
  counter.nanoseconds += (std::chrono::steady_clock::now() - start) / 1ns;
}

CommandRing::CommandRing() : shared_(std::make_shared<Shared>()) {}
CommandRing::~CommandRing() { Stop(); }

void CommandRing::Start(bool own_thread, Executor executor, IdleCallback idle, WaitCallback waiting) {
  shared_->records = std::vector<Command>(kSlots);
  shared_->slots = std::vector<Command*>(kSlots);
  for (Command& record : shared_->records) spare_.push_back(&record);
  shared_->executor = executor;
  shared_->idle = idle;
  shared_->waiting = waiting;
  shared_->own_thread = own_thread;
  if (!own_thread) return;
  // Set before the thread exists: WaitForReader takes false for a thread that has ended and would
  // not wait.
  shared_->running = true;
  thread_ = std::thread([shared = shared_] { shared->Run(); });
}

bool CommandRing::Stop() {
  if (!thread_.joinable()) {
    std::lock_guard lock(shared_->mutex);  // a command that is being executed ends
    shared_->stop_requested = true;
    return true;
  }
  shared_->stop_requested.exchange(true);
  bool ended;
  {
    std::unique_lock lock(shared_->mutex);
    shared_->work.notify_all();
    shared_->done.notify_all();
    ended = shared_->done.wait_for(lock, kLongestStop, [this] { return !shared_->running.load(); });
  }
  if (ended) {
    thread_.join();
  } else {
    thread_.detach();
  }
  return ended;
}

// So many records go round, or as many as wait for the ring's thread: few enough to stay in the processor's caches with
// the storage that they own, and enough to look but now and then at what has been executed. Null while all wait.
Command* CommandRing::TakeRecord() {
  constexpr uint64_t kGoingRound = 32;
  const auto take_spare = [this] {
    Command* const record = spare_.back();
    spare_.pop_back();
    return record;
  };
  // The difference is the number of records going round: the first 32 commands take spares, and
  // the next one looks for the record of command 0.
  if (count_ - next_free_ < kGoingRound && !spare_.empty()) return take_spare();
  if (next_free_ == seen_executed_) {
    seen_executed_ = shared_->executed.load();
    // After a long queue the surplus goes back: with 100 executed and none reused yet, 68 records
    // become spare and 32 go round.
    for (; seen_executed_ - next_free_ > kGoingRound; ++next_free_) spare_.push_back(shared_->Slot(next_free_));
  }
  if (next_free_ != seen_executed_) return shared_->Slot(next_free_++);
  return spare_.empty() ? nullptr : take_spare();
}

bool CommandRing::HasThread() const { return shared_->own_thread; }

Command& CommandRing::Claim() {
  Shared& shared = *shared_;
  if (std::exchange(left_sleeping_, false) && shared.sleeping.load()) shared.WakeSleeper();

  const uint64_t number = count_;
  if (shared.own_thread && number - seen_executed_ >= kSlots) {
    seen_executed_ = shared.executed.load();
    if (number - seen_executed_ >= kSlots) {
      // Command 4096 needs slot 0, which command 0 holds, and so waits for a count of 1.
      shared.WaitForReader(number - kSlots + 1, true, shared.waits[static_cast<int>(WaitKind::kForSlot)]);
      seen_executed_ = shared.executed.load();
      lost_ = number - seen_executed_ >= kSlots;  // the ring has been stopped
    }
  }
  if (!record_) record_ = TakeRecord();
  Command& command = lost_ ? lost_command_ : *record_;
  command.Reset();
  return command;
}

void CommandRing::Commit(Wakes wakes) {
  // A lost command isn't counted, so the next Claim looks for room afresh.
  if (std::exchange(lost_, false)) return;
  if (wakes == kWake) has_produced = true;
  Shared& shared = *shared_;
  const uint64_t number = count_++;
  if (!shared.own_thread) {
    // Stop takes this mutex too, so it returns only after the command. The executor must not
    // commit in turn: the mutex can't be locked twice. `record_` stays and serves the next
    // command.
    std::lock_guard lock(shared.mutex);
    if (shared.stop_requested) return;
    shared.executor(*record_);
    shared.committed = shared.executed = number + 1;
    return;
  }
  shared.Slot(number) = record_;
  // The slot is filled before the count is raised, and the consumer's acquire makes the whole
  // record visible to it. The exchange also keeps the look at `sleeping` behind the store;
  // kLetSleep saves that cost.
  if (wakes == kWake) {
    shared.committed.exchange(number + 1);
  } else {
    shared.committed.store(number + 1, std::memory_order_release);
  }
  // Without the exchange this may be asked before the consumer sees the command: the next claim asks again.
  left_sleeping_ = wakes == kLetSleep;
  if (shared.sleeping.load()) shared.WakeSleeper();

  record_ = TakeRecord();
  if (record_) PrefetchForWriting(record_, offsetof(Command, arguments));
}

void CommandRing::Wake() {
  if (!shared_->own_thread) return;
  shared_->wake_requested.exchange(true);
  if (shared_->sleeping.load()) shared_->WakeSleeper();
}

void CommandRing::WaitUntil(uint64_t command_count) {
  Shared& shared = *shared_;
  if (!shared.own_thread) return;
  const uint64_t committed = shared.committed.load();
  if (command_count < committed) {
    ++shared.gate_waits;
    shared.gate_commands_spared += committed - command_count;
  }
  // Cut to what is committed now: kEverything doesn't wait for commands that come later.
  shared.WaitForReader(std::min(committed, command_count), false, shared.waits[static_cast<int>(WaitKind::kForReader)]);
}

uint64_t CommandRing::committed() const { return shared_->committed.load(); }
uint64_t CommandRing::executed() const { return shared_->executed.load(); }
uint64_t CommandRing::ProducerCount() const { return has_produced ? committed() : kEverything; }

const Command* CommandRing::Queued(uint32_t n) const {
  if (!shared_->own_thread || n >= kSlots) return nullptr;
  // `executed` rises after the executor returns, so within it n = 0 is the running command.
  // Relaxed will do, since this thread itself raises the count.
  const uint64_t number = shared_->executed.load(std::memory_order_relaxed) + n;
  return number < shared_->committed.load(std::memory_order_acquire) ? shared_->Slot(number) : nullptr;
}

CommandRing::Waits CommandRing::TakeWaits(WaitKind kind) { return shared_->waits[static_cast<int>(kind)].Take(); }
CommandRing::GateWaits CommandRing::TakeGateWaits() {
  return {shared_->gate_waits.exchange(0), shared_->gate_commands_spared.exchange(0)};
}
uint64_t CommandRing::TakeSleeps() { return shared_->sleeps.exchange(0); }

}  // namespace velt_renderer
