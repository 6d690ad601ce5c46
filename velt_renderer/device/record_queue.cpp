/*
 * Collects operations in lists and runs them in the order of recording, either in place or on a
 * record thread behind a bounded queue. OnCommand decides when current_ has enough in it; Submit
 * moves it into queue_, and Run takes it out, executes it and returns the emptied list through
 * free_lists_. The recording thread owns current_, the counters and the mode flags, while mutex_
 * guards the queue, the free lists, busy_ and the statistics.
 */
#include "velt_renderer/device/record_queue.h"

#include <algorithm>
#include <chrono>
#include <cstring>

#include "rex/thread.h"
#include "velt_renderer/device/cycle_time.h"
#include "velt_renderer/device/elapsed_time.h"

namespace velt_renderer {
namespace {

constexpr size_t kArenaSize = 1 << 20;
constexpr size_t kMaxQueuedLists = 6;  // how far the record thread may fall behind
// A list is handed over early, so that the record thread has something to do while the next one is recorded.
constexpr uint32_t kCommandsPerList = 32;
constexpr size_t kOperationsPerList = 384;

// Negating the address and masking it gives the distance to the next multiple: 0x1003 at 16 is 13
// short of 0x1010. The alignment must be a power of two.
uint8_t* AlignUp(uint8_t* address, size_t alignment) {
  return address + (-reinterpret_cast<uintptr_t>(address) & (alignment - 1));
}

}  // namespace

void* RecordQueue::List::Allocate(size_t size, size_t alignment) {
  // An arena too full for one request is passed over until Run rewinds the list, even if a smaller
  // request would still fit.
  for (; current_arena < arenas.size(); ++current_arena) {
    Arena& arena = arenas[current_arena];
    uint8_t* const start = AlignUp(arena.block.get() + arena.used, alignment);
    const size_t used = start - arena.block.get() + size;
    if (used > arena.capacity) continue;
    arena.used = used;
    return start;
  }
  // The extra `alignment` bytes cover any padding at the block's start, so the call below succeeds
  // in the new arena, which current_arena already points at.
  const size_t capacity = std::max(kArenaSize, size + alignment);
  arenas.push_back({std::make_unique<uint8_t[]>(capacity), capacity, 0});
  return Allocate(size, alignment);
}

void RecordQueue::List::Run(Diligent::IDeviceContext* context) {
  for (const Operation& operation : operations) operation.function(operation.argument, context);
  operations.clear();
  // Rewound only after every operation has run, since their arguments lie in these blocks. The
  // blocks themselves are kept for the next recording.
  for (Arena& arena : arenas) arena.used = 0;
  current_arena = 0;
}

RecordQueue::RecordQueue(Diligent::IDeviceContext* context) : context_(context) {}

RecordQueue::~RecordQueue() {
  SetThread(false);
  // Without a thread SetThread returns at once, and what a delay left recorded is run here.
  Replay();
}

void* RecordQueue::Allocate(size_t size, size_t alignment) { return current_->Allocate(size, alignment); }

void* RecordQueue::AllocateData(size_t size, size_t alignment) {
  if (IsRecording()) return Allocate(size, alignment);
  if (scratch_.size() < size + alignment) scratch_.resize(size + alignment);
  return AlignUp(scratch_.data(), alignment);
}

void* RecordQueue::CopyData(const void* source, size_t size) {
  void* const copy = AllocateData(size, 16);
  if (size != 0) std::memcpy(copy, source, size);
  return copy;
}

void RecordQueue::Flush() {
  // The record thread would wait for itself: busy_ stays true while its list runs.
  if (IsRecordThread()) return;
  if (thread_on_) {
    Submit();
    WaitIdle();
  } else {
    Replay();
  }
}

void RecordQueue::Replay() {
  if (replaying_) return;
  // Keeps an operation that flushes from running the list inside itself. IsRecording is false
  // meanwhile, so a Call made by an operation runs at once and does not grow the vector being
  // walked.
  replaying_ = true;
  current_->Run(context_);
  replaying_ = false;
}

void RecordQueue::Submit() {
  if (current_->operations.empty()) return;
  std::unique_ptr<List> next;
  {
    std::unique_lock lock(mutex_);
    while (queue_.size() >= kMaxQueuedLists) {
      ++statistics_.full_waits;
      idle_.wait(lock);
    }
    ++statistics_.lists;
    statistics_.operations += current_->operations.size();
    queue_.push_back(std::move(current_));
    if (!free_lists_.empty()) {
      next = std::move(free_lists_.back());
      free_lists_.pop_back();
    }
  }
  work_.notify_one();
  current_ = next ? std::move(next) : std::make_unique<List>();
}

void RecordQueue::SubmitPending() {
  if (!thread_on_) return;
  command_count_ = 0;
  Submit();
}

void RecordQueue::WaitIdle() {
  std::unique_lock lock(mutex_);
  // An empty queue is not enough: the last list has left it while it still runs, which busy_
  // shows.
  if (queue_.empty() && !busy_) return;
  ++statistics_.idle_waits;
  const auto start = std::chrono::steady_clock::now();
  idle_.wait(lock, [this] { return queue_.empty() && !busy_; });
  statistics_.idle_wait_ms += MillisecondsSince(start);
}

void RecordQueue::OnCommand() {
  if (thread_on_) {
    if (++command_count_ >= kCommandsPerList || current_->operations.size() >= kOperationsPerList) SubmitPending();
  } else if (delay_ != 0 && ++command_count_ >= delay_) {
    command_count_ = 0;
    Replay();
  }
}

void RecordQueue::SetDelay(uint32_t commands) {
  if (commands == delay_) return;
  // Must come before the change: with a delay of 0 new calls run at once and would overtake those
  // still recorded.
  Flush();
  delay_ = commands;
}

void RecordQueue::SetThread(bool on) {
  if (on == thread_on_) return;
  Flush();
  if (on) {
    stop_ = false;
    thread_ = std::thread(&RecordQueue::Run, this);
    thread_on_ = true;
    return;
  }
  {
    std::lock_guard lock(mutex_);
    stop_ = true;
  }
  work_.notify_all();
  thread_.join();
  thread_on_ = false;
  thread_cycles_ = 0;
}

void RecordQueue::Run() {
  rex::thread::set_current_thread_name("VeltRenderer record");
  std::unique_lock lock(mutex_);
  for (;;) {
    while (queue_.empty()) {
      // Looked at only when the queue is empty, so lists already handed over run before the thread
      // ends.
      if (stop_) return;
      ++statistics_.thread_waits;
      work_.wait(lock);
    }
    // The waiter in Submit gets the mutex only after the unlock below, when the front list is
    // already out.
    if (queue_.size() == kMaxQueuedLists) idle_.notify_all();  // there is room again
    std::unique_ptr<List> list = std::move(queue_.front());
    queue_.pop_front();
    busy_ = true;
    lock.unlock();

    // Runs without the lock, so that the recording thread can hand over more lists meanwhile.
    list->Run(context_);
    thread_cycles_.store(ThreadCycleTime(), std::memory_order_relaxed);

    lock.lock();
    free_lists_.push_back(std::move(list));
    busy_ = false;
    idle_.notify_all();
  }
}

uint64_t RecordQueue::ThreadCycles() const { return thread_cycles_.load(std::memory_order_relaxed); }

RecordQueue::Statistics RecordQueue::TakeStatistics() {
  std::lock_guard lock(mutex_);
  return std::exchange(statistics_, {});
}

}  // namespace velt_renderer
