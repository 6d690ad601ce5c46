// The stage between the renderer and the graphics kit's device context. Whoever wants something of the context says it
// as an operation:
//
//   queue.Call([=](Diligent::IDeviceContext* context) { context->SetStencilRef(reference); });
//
// With nothing else asked for, the operation runs at once. With the record thread or a delay it is recorded, and runs
// later in the order of recording. Code that needs the context itself, for a result or for many calls in a row, takes
// it through RecordQueue::Direct, which first runs what is recorded.
#pragma once

#include <atomic>
#include <condition_variable>
#include <cstdint>
#include <deque>
#include <memory>
#include <mutex>
#include <new>
#include <thread>
#include <type_traits>
#include <utility>
#include <vector>

namespace Diligent {
class IDeviceContext;
}

namespace velt_renderer {

// One thread at a time records: the renderer's, or the game's when the renderer has none.
class RecordQueue {
 public:
  struct Statistics {
    uint64_t lists = 0;  // handed to the record thread
    uint64_t operations = 0;
    uint64_t idle_waits = 0;  // for the record thread to finish
    uint64_t full_waits = 0;  // for room in its queue
    double idle_wait_ms = 0;
    uint64_t thread_waits = 0;  // of the record thread, for work
  };

  explicit RecordQueue(Diligent::IDeviceContext* context);
  ~RecordQueue();  // runs what is still recorded
  RecordQueue(const RecordQueue&) = delete;
  RecordQueue& operator=(const RecordQueue&) = delete;

  // What the operation captures lives until it has run. Memory that it points to must live as long: see CopyData.
  template <typename Operation>
  void Call(Operation operation) {
    if (!IsRecording()) return operation(context_);
    void* argument = Allocate(sizeof(Operation), alignof(Operation));
    Record(&RunAndDestroy<Operation>, new (argument) Operation(std::move(operation)));
  }

  using Function = void (*)(void* argument, Diligent::IDeviceContext* context);
  // Only while the queue records; Call asks by itself.
  void Record(Function function, void* argument) { current_->operations.push_back({function, argument}); }
  bool IsRecording() const {
    return (thread_on_ || delay_ != 0) && direct_depth_ == 0 && !replaying_ && !IsRecordThread();
  }

  // Memory of the list that is being recorded.
  void* Allocate(size_t size, size_t alignment);
  // Memory for data that the next operation reads: until it has run while the queue records, else until the next call.
  void* AllocateData(size_t size, size_t alignment);
  void* CopyData(const void* source, size_t size);  // aligned to 16 bytes

  void Flush();  // returns when all that was recorded has run

  // The device context, with nothing left to run before and nothing recorded as long as this lives.
  class Direct {
   public:
    explicit Direct(RecordQueue& queue) : queue_(queue), on_record_thread_(queue.IsRecordThread()) {
      queue_.Flush();
      if (!on_record_thread_) ++queue_.direct_depth_;
    }
    ~Direct() {
      if (!on_record_thread_) --queue_.direct_depth_;
    }
    Direct(const Direct&) = delete;
    Direct& operator=(const Direct&) = delete;
    Diligent::IDeviceContext* context() const { return queue_.context_; }
    Diligent::IDeviceContext* operator->() const { return queue_.context_; }

   private:
    RecordQueue& queue_;
    const bool on_record_thread_;  // where nothing is recorded anyway
  };

  // After each of the renderer's commands: hands the list over, or runs it, when it is time.
  void OnCommand();
  void SubmitPending();  // with the record thread, hands the list over now

  void SetThread(bool on);
  bool HasThread() const { return thread_on_; }
  void SetDelay(uint32_t commands);  // without the thread: run what is recorded every so many commands; 0: at once

  uint64_t ThreadCycles() const;  // of the record thread's processor time; 0 without it
  Statistics TakeStatistics();    // since the last time

 private:
  struct Operation {
    Function function;
    void* argument;
  };
  struct Arena {
    std::unique_ptr<uint8_t[]> block;
    size_t capacity;
    size_t used;
  };
  struct List {
    std::vector<Operation> operations;
    std::vector<Arena> arenas;
    size_t current_arena = 0;  // the first that may still have room

    void* Allocate(size_t size, size_t alignment);
    void Run(Diligent::IDeviceContext* context);  // and empties it
  };

  template <typename Operation>
  static void RunAndDestroy(void* argument, Diligent::IDeviceContext* context) {
    Operation& operation = *static_cast<Operation*>(argument);
    operation(context);
    operation.~Operation();
  }

  bool IsRecordThread() const { return thread_on_ && std::this_thread::get_id() == thread_.get_id(); }
  void Replay();
  void Submit();
  void WaitIdle();
  void Run();

  Diligent::IDeviceContext* const context_;
  // Of the recording thread. The record thread may read them: they change only while it has nothing to run.
  std::unique_ptr<List> current_ = std::make_unique<List>();
  std::vector<uint8_t> scratch_;
  uint32_t delay_ = 0;
  uint32_t command_count_ = 0;  // since the list was last handed over or run
  uint32_t direct_depth_ = 0;
  bool replaying_ = false;
  bool thread_on_ = false;
  std::thread thread_;

  std::mutex mutex_;  // guards what follows
  std::condition_variable work_;
  std::condition_variable idle_;
  std::deque<std::unique_ptr<List>> queue_;
  std::vector<std::unique_ptr<List>> free_lists_;
  bool busy_ = false;
  bool stop_ = false;
  Statistics statistics_;

  std::atomic<uint64_t> thread_cycles_{0};
};

}  // namespace velt_renderer
