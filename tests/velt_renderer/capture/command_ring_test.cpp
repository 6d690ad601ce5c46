/*
 * Puts CommandRing through order, waiting, sleeping and shutdown, with one thread that commits
 * commands and another that executes them. A test assigns the function behind execute, starts a
 * ring, then claims, fills and commits slots. Plain counters are read after Drain, or at once
 * where the ring has no thread; the others are atomic. Gates and polling with Eventually bring the
 * threads to a known point first, so that the checks do not depend on timing.
 */
#include "velt_renderer/capture/command_ring.h"

#include <gtest/gtest.h>

#include <chrono>
#include <condition_variable>
#include <functional>
#include <mutex>

#include "tests/support/eventually.h"

namespace velt_renderer {
namespace {

using Clock = std::chrono::steady_clock;

// What the ring executes. Never destroyed: a thread that the ring has given up may still come here.
std::function<void(Command&)>& execute = *new std::function<void(Command&)>;
// Assign execute before Start: nothing here guards it against the ring's thread reading it
// meanwhile.
void Execute(Command& command) { execute(command); }

// Holds the ring's thread up inside a command.
class Gate {
 public:
  void Pass() {
    std::unique_lock lock(mutex_);
    changed_.wait(lock, [this] { return open_; });
  }
  void Open() {
    std::lock_guard lock(mutex_);
    open_ = true;
    changed_.notify_all();
  }

 private:
  std::mutex mutex_;  // guards open_
  std::condition_variable changed_;
  bool open_ = false;
};

void CommitFrame(CommandRing& ring, uint32_t number, CommandRing::Wakes wakes = CommandRing::kWake) {
  Command& command = ring.Claim();
  command.kind = CommandKind::kFrameEnd;
  command.frame_number = number;
  ring.Commit(wakes);
}

TEST(CommandRing, HandsOverEveryCommandInOrderAndWhole) {
  constexpr uint32_t kCount = 300000;
  uint32_t next = 0, wrong = 0;
  const auto sum = [](const std::vector<uint8_t>& bytes) {
    uint32_t sum = 0;
    for (const uint8_t byte : bytes) sum = sum * 31 + byte;
    return sum;
  };
  static std::atomic<bool> is_full;  // the producer waits for room
  execute = [&](Command& command) {
    if (command.frame_number != next++ || command.frame_commands != sum(command.data)) ++wrong;
    // Holds up commands 0, 50000, 100000 and so on until the producer reports a full ring, so that
    // the wait for room does take place.
    if (next % 50000 != 1) return;
    is_full = false;
    EXPECT_TRUE(HasFailure() || Eventually([] { return is_full.load(); }));  // one long wait says enough
  };
  CommandRing ring;
  ring.Start(true, Execute, nullptr, [] { is_full = true; });
  for (uint32_t number = 0; number < kCount; ++number) {
    Command& command = ring.Claim();
    command.kind = CommandKind::kDraw;
    command.frame_number = number;
    // Lengths run from 0 to 22 and slots are used again, so bytes left over from an earlier
    // command would spoil the sum. Number 25 gives two bytes of 25 and the sum 25 * 31 + 25 = 800.
    command.data.assign(number % 23, static_cast<uint8_t>(number));
    command.frame_commands = sum(command.data);
    ring.Commit(number % 64 ? CommandRing::kLetSleep : CommandRing::kWake);
  }
  ring.Drain();
  EXPECT_EQ(next, kCount);
  EXPECT_EQ(wrong, 0u);
  EXPECT_GT(ring.TakeWaits(CommandRing::WaitKind::kForSlot).count, 0u);
  EXPECT_EQ(ring.TakeWaits(CommandRing::WaitKind::kForSlot).count, 0u);
}

TEST(CommandRing, WaitsForRoomAndForNoMoreThanItIsAskedTo) {
  Gate first, second;
  std::atomic<uint32_t> executed{0};
  execute = [&](Command& command) {
    if (command.frame_number == 0) first.Pass();
    if (command.frame_number == 10) second.Pass();
    ++executed;
  };
  CommandRing ring;
  ring.Start(true, Execute, nullptr);
  // Command 0 stands at the first gate and keeps its slot, so the ring is exactly full and no
  // Claim has had to wait.
  for (uint32_t number = 0; number < CommandRing::kSlots; ++number) CommitFrame(ring, number);
  EXPECT_EQ(executed, 0u);
  EXPECT_EQ(ring.ProducerCount(), CommandRing::kSlots);

  std::thread gate([&] {
    EXPECT_EQ(ring.ProducerCount(), CommandRing::kEverything);  // not the producer
    // Must return while command 10 is still held: the next line is what lets that one go, so
    // waiting for everything would deadlock.
    ring.WaitUntil(5);
    second.Open();
  });
  EXPECT_TRUE(Eventually([&] { return ring.TakeGateWaits().count > 0; }));
  first.Open();
  CommitFrame(ring, CommandRing::kSlots);  // in the first one's place
  EXPECT_GE(executed, 1u);
  gate.join();
  ring.Drain();
  EXPECT_EQ(executed, CommandRing::kSlots + 1);
}

TEST(CommandRing, ExecutesADrawThatWokeNobody) {
  std::atomic<uint32_t> executed{0};
  execute = [&](Command&) { ++executed; };
  CommandRing ring;
  ring.Start(true, Execute, nullptr);
  // The commit has to meet a sleeping thread, or it would prove nothing about the missing wake-up.
  EXPECT_TRUE(Eventually([&] { return ring.TakeSleeps() > 0; }));
  CommitFrame(ring, 0, CommandRing::kLetSleep);
  EXPECT_TRUE(Eventually([&] { return executed > 0; }));
}

TEST(CommandRing, ShowsTheCommandsBehindTheOneThatIsExecuted) {
  Gate gate;
  std::vector<int64_t> seen;
  static CommandRing* ring;
  CommandRing own;
  ring = &own;
  execute = [&](Command& command) {
    if (command.frame_number != 0) return;
    gate.Pass();
    // 0 is the command being executed. Four were committed, so 4 gives null, and so does kSlots,
    // which would come round to the slot of command 0.
    for (const uint32_t n : {0u, 1u, 3u, 4u, CommandRing::kSlots}) {
      const Command* const queued = ring->Queued(n);
      seen.push_back(queued ? int64_t{queued->frame_number} : -1);
    }
  };
  ring->Start(true, Execute, nullptr);
  for (uint32_t number = 0; number < 4; ++number) CommitFrame(*ring, number);
  gate.Open();
  ring->Drain();
  EXPECT_EQ(seen, (std::vector<int64_t>{0, 1, 3, -1, -1}));
}

TEST(CommandRing, WithoutAThreadExecutesAtOnce) {
  uint32_t executed = 0;
  execute = [&](Command&) { ++executed; };
  CommandRing ring;
  ring.Start(false, Execute, nullptr);
  for (uint32_t number = 0; number < 2 * CommandRing::kSlots; ++number) {
    CommitFrame(ring, number);
    ASSERT_EQ(executed, number + 1);
  }
  ring.Drain();
  ring.Wake();
  EXPECT_EQ(ring.executed(), ring.committed());
  EXPECT_EQ(ring.Queued(0), nullptr);
  EXPECT_TRUE(ring.Stop());
}

TEST(CommandRing, RunsTheIdleCallbackWhenItIsWoken) {
  static std::atomic<uint32_t> idle;
  idle = 0;
  execute = [](Command&) {};
  CommandRing ring;
  ring.Start(true, Execute, [] { ++idle; });
  EXPECT_TRUE(Eventually([&] {
    ring.Wake();
    return idle >= 3;
  }));
}

// The thread goes on after the ring is gone: the address sanitizer looks on.
TEST(CommandRing, GivesUpAThreadThatDoesNotEnd) {
  // Static, because the thread may still be inside Open when the test returns.
  static Gate begun, gate, ended;
  execute = [](Command& command) {
    begun.Open();
    gate.Pass();
    // Writes into the slot after the ring's destructor has run, so the slot must outlive the ring
    // while a given-up thread holds it.
    command.frame_number = 1;
    ended.Open();
  };
  {
    CommandRing ring;
    ring.Start(true, Execute, nullptr);
    CommitFrame(ring, 0);
    std::thread waiting([&] { ring.Drain(); });
    begun.Pass();
    const auto start = Clock::now();
    EXPECT_FALSE(ring.Stop());
    EXPECT_GE(Clock::now() - start, std::chrono::seconds(1));
    // Hangs unless Stop also releases a Drain whose command does not end. The commits that follow
    // must neither wait for a slot nor execute, as the gate is still closed.
    waiting.join();
    // The game's thread may still be at it.
    for (uint32_t number = 0; number < 2 * CommandRing::kSlots; ++number) CommitFrame(ring, number);
  }
  gate.Open();
  ended.Pass();
}

}  // namespace
}  // namespace velt_renderer
