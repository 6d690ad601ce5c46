/*
 * Runs queued tasks on a fixed set of threads, the highest priority first. EnqueueTask keeps the
 * deque sorted, and each thread loops in Work: it takes the front task, runs it without the lock
 * and then publishes its status. Pool and threads share one queue under one mutex; Changed wakes
 * the threads, Idle wakes WaitForAllTasks. The destructor stops the threads and cancels what is
 * still queued.
 */
#include "thread_pool.h"

#include <algorithm>

namespace Diligent {
namespace {

class FunctionTask final : public IAsyncTask {
 public:
  FunctionTask(float priority, std::function<ASYNC_TASK_STATUS(IAsyncTask&, uint32_t)> function)
      : m_Priority(priority), m_Function(std::move(function)) {}

  ASYNC_TASK_STATUS Run(uint32_t thread_index) override { return m_Function(*this, thread_index); }
  // Only raises a flag. The function gets the task itself as its first argument, so it can look at
  // the flag while it runs.
  void Cancel() override { m_Cancelled = true; }
  bool IsCancelled() const override { return m_Cancelled; }
  float GetPriority() const override { return m_Priority; }
  ASYNC_TASK_STATUS GetStatus() const override {
    std::lock_guard lock(m_Mutex);
    return m_Status;
  }
  void SetStatus(ASYNC_TASK_STATUS status) override {
    std::lock_guard lock(m_Mutex);
    m_Status = status;
    m_Changed.notify_all();
  }
  void WaitForCompletion() const override {
    std::unique_lock lock(m_Mutex);
    m_Changed.wait(lock,
                   [&] { return m_Status == ASYNC_TASK_STATUS_CANCELLED || m_Status == ASYNC_TASK_STATUS_COMPLETE; });
  }

 private:
  const float m_Priority;
  const std::function<ASYNC_TASK_STATUS(IAsyncTask&, uint32_t)> m_Function;
  std::atomic<bool> m_Cancelled = false;
  mutable std::mutex m_Mutex;  // guards the status. std::atomic's own wait misses wake-ups with this tool chain
  mutable std::condition_variable m_Changed;
  ASYNC_TASK_STATUS m_Status = ASYNC_TASK_STATUS_NOT_STARTED;
};

}  // namespace

RefPtr<IAsyncTask> CreateAsyncTask(float priority, std::function<ASYNC_TASK_STATUS(IAsyncTask&, uint32_t)> function) {
  return new FunctionTask(priority, std::move(function));
}

ThreadPool::ThreadPool(uint32_t thread_count) {
  for (uint32_t i = 0; i < thread_count; ++i) {
    // Each thread copies the shared pointer and doesn't capture the pool, so the queue stays valid
    // for a thread that is detached.
    m_Threads.emplace_back([queue = m_Queue, i] { Work(*queue, i); });
  }
}

ThreadPool::~ThreadPool() {
  std::deque<RefPtr<IAsyncTask>> dropped;
  {
    std::lock_guard lock(m_Queue->Mutex);
    m_Queue->Stop = true;
    dropped.swap(m_Queue->Tasks);
  }
  m_Queue->Changed.notify_all();
  // Done after the lock is released, as SetStatus takes the task's own mutex. It wakes whoever
  // waits for a task that no thread will take now.
  for (const RefPtr<IAsyncTask>& task : dropped) task->SetStatus(ASYNC_TASK_STATUS_CANCELLED);
  for (std::thread& thread : m_Threads) {
    // A task may drop the last reference to the device, and so to this pool: its thread ends by itself.
    if (thread.get_id() == std::this_thread::get_id()) {
      thread.detach();
    } else {
      thread.join();
    }
  }
}

void ThreadPool::Work(Queue& queue, uint32_t thread_index) {
  std::unique_lock lock(queue.Mutex);
  for (;;) {
    queue.Changed.wait(lock, [&] { return queue.Stop || !queue.Tasks.empty(); });
    if (queue.Stop) return;
    RefPtr<IAsyncTask> task = std::move(queue.Tasks.front());
    queue.Tasks.pop_front();
    // Counted under the same lock that took the task out, or WaitForAllTasks could find the queue
    // empty and nothing running in between.
    ++queue.Running;
    lock.unlock();
    task->SetStatus(ASYNC_TASK_STATUS_RUNNING);
    ASYNC_TASK_STATUS status = ASYNC_TASK_STATUS_COMPLETE;
    try {
      status = task->Run(thread_index);
    } catch (...) {  // a task that fails is done all the same
    }
    task->SetStatus(status);
    // Released before the lock is taken again: a last reference may bring down the pool, whose
    // destructor locks this mutex.
    task = nullptr;
    lock.lock();
    if (--queue.Running == 0 && queue.Tasks.empty()) queue.Idle.notify_all();
  }
}

void ThreadPool::EnqueueTask(IAsyncTask* task) {
  {
    std::lock_guard lock(m_Queue->Mutex);
    std::deque<RefPtr<IAsyncTask>>& tasks = m_Queue->Tasks;
    // Finds the first task of lower priority, so equals keep their order: a new 3 among 5, 3, 3, 1
    // goes right before the 1.
    const auto place = std::upper_bound(
        tasks.begin(), tasks.end(), task->GetPriority(),
        [](float priority, const RefPtr<IAsyncTask>& other) { return priority > other->GetPriority(); });
    tasks.insert(place, task);
  }
  m_Queue->Changed.notify_one();
}

// Finds only what is still queued; a task that a thread has taken gives false.
bool ThreadPool::RemoveTask(IAsyncTask* task) {
  RefPtr<IAsyncTask> removed;  // released outside the lock
  std::lock_guard lock(m_Queue->Mutex);
  const auto place = std::find_if(m_Queue->Tasks.begin(), m_Queue->Tasks.end(),
                                  [&](const RefPtr<IAsyncTask>& queued) { return queued.Get() == task; });
  if (place == m_Queue->Tasks.end()) return false;
  removed = std::move(*place);
  m_Queue->Tasks.erase(place);
  // With nothing running, no thread would tell the waiters that the queue has become empty.
  if (m_Queue->Running == 0 && m_Queue->Tasks.empty()) m_Queue->Idle.notify_all();
  return true;
}

void ThreadPool::WaitForAllTasks() {
  std::unique_lock lock(m_Queue->Mutex);
  m_Queue->Idle.wait(lock, [&] { return m_Queue->Running == 0 && m_Queue->Tasks.empty(); });
}

uint32_t ThreadPool::GetQueueSize() {
  std::lock_guard lock(m_Queue->Mutex);
  return uint32_t(m_Queue->Tasks.size());
}

uint32_t ThreadPool::GetRunningTaskCount() {
  std::lock_guard lock(m_Queue->Mutex);
  return m_Queue->Running;
}

}  // namespace Diligent
