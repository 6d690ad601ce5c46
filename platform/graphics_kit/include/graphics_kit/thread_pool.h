// Threads that work off tasks by priority, oldest first among equals.
#pragma once

#include <functional>

#include "graphics_kit/object.h"

namespace Diligent {

enum ASYNC_TASK_STATUS : uint8_t {
  ASYNC_TASK_STATUS_NOT_STARTED,
  ASYNC_TASK_STATUS_RUNNING,
  ASYNC_TASK_STATUS_CANCELLED,
  ASYNC_TASK_STATUS_COMPLETE
};

class IAsyncTask : public IObject {
 public:
  virtual ASYNC_TASK_STATUS Run(uint32_t thread_index) = 0;
  virtual void Cancel() = 0;
  virtual bool IsCancelled() const = 0;
  virtual float GetPriority() const = 0;
  virtual ASYNC_TASK_STATUS GetStatus() const = 0;
  virtual void SetStatus(ASYNC_TASK_STATUS status) = 0;
  virtual void WaitForCompletion() const = 0;
};

// A task of a function, which is given the task and the number of its thread. Higher priorities run first.
RefPtr<IAsyncTask> CreateAsyncTask(float priority, std::function<ASYNC_TASK_STATUS(IAsyncTask&, uint32_t)> function);

class IThreadPool : public IObject {
 public:
  virtual void EnqueueTask(IAsyncTask* task) = 0;
  virtual bool RemoveTask(IAsyncTask* task) = 0;  // false when it has started, or was never here
  virtual void WaitForAllTasks() = 0;
  virtual uint32_t GetQueueSize() = 0;
  virtual uint32_t GetRunningTaskCount() = 0;
};

}  // namespace Diligent
