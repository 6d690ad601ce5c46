// A few threads that share a loop with the calling one: the comparisons of guest memory that a batch of draws needs.
#pragma once

#include <atomic>
#include <condition_variable>
#include <cstdint>
#include <functional>
#include <mutex>
#include <thread>
#include <vector>

namespace rex::graphics {

class CheckThreads {
 public:
  using Check = std::function<void(uint32_t begin, uint32_t end)>;

  explicit CheckThreads(uint32_t thread_count);
  ~CheckThreads();
  CheckThreads(const CheckThreads&) = delete;

  // Calls `check` for slices of at most `chunk` items until all of `count` are done: on this thread and the others at
  // once. One caller at a time.
  void Run(uint32_t count, uint32_t chunk, const Check& check);

  size_t thread_count() const { return threads_.size(); }

 private:
  struct Job {
    const Check* check = nullptr;
    uint32_t count = 0;
    uint32_t chunk = 1;
  };
  void WorkerLoop(size_t index);
  void Work(const Job& job);

  std::vector<std::thread> threads_;
  std::atomic<uint32_t> next_{0};  // the first item that nobody has taken

  std::mutex mutex_;  // guards what follows
  std::condition_variable work_;
  std::condition_variable done_;
  bool stop_ = false;
  bool is_active_ = false;  // workers may join the job
  uint64_t generation_ = 0;
  uint32_t busy_workers_ = 0;
  Job job_;
};

}  // namespace rex::graphics
