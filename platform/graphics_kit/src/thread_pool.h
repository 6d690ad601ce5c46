// The device's threads for compiling.
#pragma once

#include <condition_variable>
#include <deque>
#include <memory>
#include <mutex>
#include <thread>
#include <vector>

#include "graphics_kit/thread_pool.h"

namespace Diligent {

class ThreadPool final : public IThreadPool {
 public:
  explicit ThreadPool(uint32_t thread_count);
  ~ThreadPool() override;  // lets what runs finish, drops the rest

  void EnqueueTask(IAsyncTask* task) override;
  bool RemoveTask(IAsyncTask* task) override;
  void WaitForAllTasks() override;
  uint32_t GetQueueSize() override;
  uint32_t GetRunningTaskCount() override;

 private:
  struct Queue {
    std::mutex Mutex;  // guards all of this
    std::condition_variable Changed;
    std::condition_variable Idle;
    std::deque<RefPtr<IAsyncTask>> Tasks;  // the next one first
    uint32_t Running = 0;
    bool Stop = false;
  };
  static void Work(Queue& queue, uint32_t thread_index);

  const std::shared_ptr<Queue> m_Queue = std::make_shared<Queue>();  // outlives the pool on a detached thread
  std::vector<std::thread> m_Threads;
};

}  // namespace Diligent
