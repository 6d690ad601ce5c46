/*
 * Drives the queue in its three modes: running operations at once, holding them back for some
 * commands, and handing them to a record thread. The operations append their numbers to a shared
 * vector, so comparing it with the expected sequence shows lost, doubled and reordered ones alike.
 * With the thread on, that vector is written over there, so a test reads it only after Flush or
 * SetThread(false) has waited for the thread.
 */
#include "velt_renderer/device/record_queue.h"

#include <gtest/gtest.h>

#include <numeric>

#include "tests/support/eventually.h"

namespace velt_renderer {
namespace {

// The queue hands the context on without looking at it.
Diligent::IDeviceContext* const kContext = reinterpret_cast<Diligent::IDeviceContext*>(0x1000);

class RecordQueueTest : public testing::Test {
 protected:
  void Call(int number) {
    queue.Call([this, number](Diligent::IDeviceContext* context) {
      EXPECT_EQ(context, kContext);
      ran.push_back(number);
    });
  }
  static std::vector<int> UpTo(int count) {
    std::vector<int> numbers(count);
    std::iota(numbers.begin(), numbers.end(), 0);
    return numbers;
  }

  std::vector<int> ran;
  // Declared after ran and so destroyed before it: operations that refer to ran cannot outlive it.
  RecordQueue queue{kContext};
};

// Holds the record thread up until it is let go.
class Barrier {
 public:
  // Runs inside an operation. The predicate lets it pass even if Open was called before it got
  // here.
  void Wait() {
    std::unique_lock lock(mutex_);
    reached_ = true;
    changed_.notify_all();
    changed_.wait(lock, [this] { return open_; });
  }
  // Returns once the operation is running, which means that its list has left the waiting ones.
  void WaitUntilReached() {
    std::unique_lock lock(mutex_);
    changed_.wait(lock, [this] { return reached_; });
  }
  void Open() {
    std::lock_guard lock(mutex_);
    open_ = true;
    changed_.notify_all();
  }

 private:
  std::mutex mutex_;  // guards both
  std::condition_variable changed_;
  bool reached_ = false, open_ = false;
};

TEST_F(RecordQueueTest, RunsAtOnceUnlessAskedToRecord) {
  Call(0);
  queue.SubmitPending();
  queue.OnCommand();
  EXPECT_EQ(ran, UpTo(1));
}

TEST_F(RecordQueueTest, WithADelayRunsTheOperationsOfSeveralCommandsTogether) {
  queue.SetDelay(3);
  for (int command = 0; command < 3; ++command) {
    // Still empty before the third command; its OnCommand then runs all three operations.
    EXPECT_TRUE(ran.empty());
    Call(command);
    queue.OnCommand();
  }
  EXPECT_EQ(ran, UpTo(3));

  Call(3);
  {
    // Runs what is pending when it is made, and as long as it lives calls run at once.
    const RecordQueue::Direct direct(queue);
    EXPECT_EQ(ran, UpTo(4));
    Call(4);
    EXPECT_EQ(ran, UpTo(5));
  }
  // An operation that calls for more while it is replayed.
  queue.Call([this](Diligent::IDeviceContext*) { Call(5), queue.Flush(), Call(6); });
  // Recorded behind the operation above, so 5 and 6 must run inside that one, and its Flush must
  // not bring 7 forward.
  Call(7);
  queue.SetDelay(0);
  EXPECT_EQ(ran, UpTo(8));
}

TEST_F(RecordQueueTest, TheRecordThreadRunsEverythingInOrder) {
  constexpr int kCount = 20000;
  queue.SetThread(true);
  for (int number = 0; number < kCount; ++number) {
    // Data of all sizes, among them some that need an arena of their own.
    const std::vector<uint8_t> data(number % 997 == 0 ? 2 << 20 : number % 300, static_cast<uint8_t>(number));
    const auto* copy = static_cast<const uint8_t*>(queue.CopyData(data.data(), data.size()));
    EXPECT_EQ(reinterpret_cast<uintptr_t>(copy) % 16, 0u);
    queue.Call([this, number, copy, size = data.size()](Diligent::IDeviceContext*) {
      // A number whose data was damaged is left out, which shows as a gap in the sequence.
      if (size == 0 || (copy[0] == static_cast<uint8_t>(number) && copy[size - 1] == copy[0])) ran.push_back(number);
    });
    if (number % 10 == 0) queue.OnCommand();
  }
  queue.Flush();
  EXPECT_EQ(ran, UpTo(kCount));
  const RecordQueue::Statistics statistics = queue.TakeStatistics();
  EXPECT_EQ(statistics.operations, kCount);
  // The integer division gives at least 52 lists for 20000 operations.
  EXPECT_GE(statistics.lists, kCount / 384);
  // Taking the statistics starts them anew.
  EXPECT_EQ(queue.TakeStatistics().lists, 0u);

  Call(kCount);
  queue.SetThread(false);
  EXPECT_EQ(ran, UpTo(kCount + 1));
}

TEST_F(RecordQueueTest, AFlushOnTheRecordThreadReturnsAtOnce) {
  queue.SetThread(true);
  queue.Call([this](Diligent::IDeviceContext*) {
    // Waiting here would mean the thread waiting for itself, and the test would never end.
    queue.Flush();
    const RecordQueue::Direct direct(queue);
    Call(0);
  });
  queue.Flush();
  EXPECT_EQ(ran, UpTo(1));
}

TEST_F(RecordQueueTest, LetsTheRecordThreadFallBehindByNoMoreThanSixLists) {
  Barrier barrier;
  queue.SetThread(true);
  queue.Call([&](Diligent::IDeviceContext*) { barrier.Wait(); });
  queue.SubmitPending();
  barrier.WaitUntilReached();
  for (int number = 0; number < 6; ++number) {
    Call(number);
    queue.SubmitPending();
  }
  // One list is held in the barrier and six wait behind it, and no submission has had to wait so
  // far.
  EXPECT_EQ(queue.TakeStatistics().full_waits, 0u);

  Call(6);
  // The next submission blocks this thread, so another one has to see the wait counted and then
  // open the barrier. It opens even when the expectation fails, so that the test can end.
  std::thread opener([&] {
    EXPECT_TRUE(Eventually([&] { return queue.TakeStatistics().full_waits > 0; }));
    barrier.Open();
  });
  queue.SubmitPending();
  opener.join();
  queue.Flush();
  EXPECT_EQ(ran, UpTo(7));
}

TEST(RecordQueue, LetsGoOfWhatAnOperationHoldsOnceItHasRun) {
  const auto held = std::make_shared<int>();
  {
    RecordQueue queue(kContext);
    queue.SetDelay(100);
    queue.Call([held](Diligent::IDeviceContext*) {});
    // One reference is the test's and one is in the recorded operation.
    EXPECT_EQ(held.use_count(), 2);
    queue.Flush();
    EXPECT_EQ(held.use_count(), 1);
    // Still pending when the queue is destroyed, which must release it too.
    queue.Call([held](Diligent::IDeviceContext*) {});
  }
  EXPECT_EQ(held.use_count(), 1);
}

}  // namespace
}  // namespace velt_renderer
