/*
 * Shares a loop out among worker threads and the caller. Run publishes a job under the mutex and
 * wakes the workers; they and the caller take slices from one atomic counter until none is left.
 * Run returns only when no worker is busy, because the job points to the caller's function.
 */
#include "graphics/memory/check_threads.h"

#include <algorithm>
#include <string>

#include "rex/thread.h"

namespace rex::graphics {

CheckThreads::CheckThreads(uint32_t thread_count) {
  threads_.reserve(thread_count);
  for (uint32_t index = 0; index < thread_count; ++index) threads_.emplace_back([this, index] { WorkerLoop(index); });
}

CheckThreads::~CheckThreads() {
  {
    std::lock_guard lock(mutex_);
    stop_ = true;
  }
  work_.notify_all();
  for (std::thread& thread : threads_) thread.join();
}

void CheckThreads::Run(uint32_t count, uint32_t chunk, const Check& check) {
  if (threads_.empty()) return check(0, count);
  const Job job{&check, count, chunk};
  {
    std::lock_guard lock(mutex_);
    job_ = job;
    next_ = 0;
    is_active_ = true;
    // The new number lets a worker join each job once, and not again when it has run out of
    // slices.
    ++generation_;
  }
  work_.notify_all();
  Work(job);
  std::unique_lock lock(mutex_);
  is_active_ = false;  // who wakes up only now stays out
  done_.wait(lock, [this] { return busy_workers_ == 0; });
}

void CheckThreads::Work(const Job& job) {
  // 10 items in chunks of 4 make the slices 0-4, 4-8 and 8-10; whoever then gets 12 or more stops.
  for (uint32_t begin; (begin = next_.fetch_add(job.chunk)) < job.count;) {
    (*job.check)(begin, std::min(begin + job.chunk, job.count));
  }
}

void CheckThreads::WorkerLoop(size_t index) {
  thread::set_current_thread_name("VeltRenderer memory checks " + std::to_string(index));
  uint64_t last_generation = 0;
  std::unique_lock lock(mutex_);
  for (;;) {
    work_.wait(lock, [&] { return stop_ || (is_active_ && generation_ != last_generation); });
    if (stop_) return;
    const Job job = job_;
    last_generation = generation_;
    // Counted in before the lock is given up, so that Run can't miss this worker.
    ++busy_workers_;
    lock.unlock();
    Work(job);
    lock.lock();
    if (--busy_workers_ == 0) done_.notify_one();
  }
}

}  // namespace rex::graphics
