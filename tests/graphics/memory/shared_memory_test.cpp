/*
 * Checks which pages SharedMemory brings over, which it drops after a write and whom it tells of
 * that. Account takes the place of the GPU's side: it notes the runs it is asked to upload and
 * marks them valid. The tests then compare those runs, given as first page and page count, with
 * what should have been stale.
 */
#include "graphics/memory/shared_memory.h"

#include <gtest/gtest.h>

#include "rex/ppc_context.h"

using rex::graphics::GlobalLock;
using rex::graphics::PageRun;
using rex::graphics::SharedMemory;

namespace {

constexpr uint32_t kPage = 0x1000;

class Account : public SharedMemory {
 public:
  using SharedMemory::MakeRangeValid;
  using SharedMemory::SharedMemory;

  // Hands over the runs noted so far and begins a new list, so each check sees its own uploads.
  std::vector<PageRun> Take() { return std::exchange(uploaded_, {}); }

 private:
  bool UploadRanges(const std::vector<PageRun>& runs) override {
    uploaded_.insert(uploaded_.end(), runs.begin(), runs.end());
    // An upload that leaves its pages stale would be asked for again the next time. False says
    // that the data came from the guest and not from the GPU.
    for (const PageRun run : runs) MakeRangeValid(run.first * kPage, run.count * kPage, false);
    return true;
  }
  std::vector<PageRun> uploaded_;
};

struct SharedMemoryTest : testing::Test {
  SharedMemoryTest() { account.InitializeWatches(); }

  void Write(uint32_t physical) {
    // Keeps the compiler from moving the store past the calls before and after it, or from
    // dropping it: nothing here reads the byte back.
    asm volatile("" ::: "memory");
    // The guest sees physical memory from 0xA0000000 on, so the write goes through an address that
    // the watches cover.
    guest::Store<uint8_t>(memory->virtual_membase(), 0xA0000000 + physical, 1);
    asm volatile("" ::: "memory");
  }
  std::vector<PageRun> Prepare(std::vector<SharedMemory::ByteRange> ranges) {
    EXPECT_TRUE(account.PrepareRanges(ranges));
    return account.Take();
  }
  uint32_t Fired() { return std::exchange(fired, 0); }
  SharedMemory::WatchRange* Watch(uint32_t start, uint32_t length) {
    // Has no captures, since the watch takes a plain function; the fixture arrives as the context.
    const auto count = [](const GlobalLock&, void* context, void*, uint64_t, bool) {
      ++static_cast<SharedMemoryTest*>(context)->fired;
    };
    return account.WatchMemoryRange(start, length, count, this, nullptr, 0);
  }

  // Must stay in front of account, which is built on it and has to be destroyed before it.
  std::unique_ptr<rex::memory::Memory> memory = rex::memory::Memory::Create();
  uint32_t fired = 0;
  Account account{*memory};
};

using Runs = std::vector<PageRun>;

}  // namespace

TEST_F(SharedMemoryTest, BringsOverWhatIsStaleOnce) {
  // The empty range asks for nothing, and pages 2 and 1 come out as one run although they were
  // named in reverse.
  EXPECT_EQ(Prepare({{0x5000, 0}, {0x2000, kPage}, {0x1000, kPage}}), (Runs{{1, 2}}));
  EXPECT_EQ(Prepare({{0x1000, 3 * kPage}}), (Runs{{3, 1}}));
  EXPECT_EQ(Prepare({{0x1000, 3 * kPage}}), Runs{});
  // The first two ranges lie in page 16. The third ends at 0x11100 and so needs page 17 too.
  EXPECT_EQ(Prepare({{0x10200, 0x100}, {0x10000, 0x100}, {0x10F00, 0x200}}), (Runs{{16, 2}}));  // shared pages
  EXPECT_EQ(Prepare({{0x3F000, 2 * kPage}}), (Runs{{63, 2}}));                                  // across a word
}

TEST_F(SharedMemoryTest, RefusesRangesBeyondPhysicalMemory) {
  EXPECT_EQ(Prepare({{0x1FFFF000, kPage}}), (Runs{{0x1FFFF, 1}}));
  // The second range ends one byte beyond 0x20000000. The good one before it must not be uploaded
  // either, which the last line checks.
  const SharedMemory::ByteRange ranges[] = {{0x1000, kPage}, {0x1FFFF000, kPage + 1}};
  EXPECT_FALSE(account.PrepareRanges(ranges));
  EXPECT_FALSE(account.PrepareRange(0x20000000, 1));
  // In 32 bits the end would wrap around to 0x1FFF and look harmless.
  EXPECT_FALSE(account.PrepareRange(0x2000, 0xFFFFFFFF));
  EXPECT_EQ(account.Take(), Runs{});
}

TEST_F(SharedMemoryTest, HearsWritesAndDropsThePagesAroundThem) {
  Prepare({{0x400000, 0x100000}});
  Write(0x450123);
  // The write hits page 0x450, but the whole 256 KB around it are dropped: 64 pages from 0x440.
  EXPECT_EQ(Prepare({{0x400000, 0x100000}}), (Runs{{0x440, 64}}));
  // With true exactly the pages named are dropped, with false their surroundings too. An empty
  // range gives 0 and 0xFFFFFFFF.
  EXPECT_EQ(account.InvalidateRange(0x450000, 1, true), std::pair(0x450000u, kPage));
  EXPECT_EQ(account.InvalidateRange(0x450000, 1, false), std::pair(0x440000u, 0x40000u));
  EXPECT_EQ(account.InvalidateRange(0x450000, 0, false), std::pair(0u, 0xFFFFFFFFu));

  // What the GPU has written lies nowhere else.
  account.MakeRangeValid(0x44E000, 1, true);
  account.MakeRangeValid(0x455000, 1, true);
  // The pages 0x44E and 0x455 stop the widening on both sides, which leaves 0x44F to 0x454, six
  // pages.
  EXPECT_EQ(account.InvalidateRange(0x450000, 1, false), std::pair(0x44F000u, 0x6000u));
  EXPECT_TRUE(account.IsRangeValid(0x44E000, kPage));
}

TEST_F(SharedMemoryTest, CallsAWatchOnceWhenItsPagesChange) {
  Watch(0x3FF000, 2 * kPage);  // touches two buckets
  SharedMemory::WatchRange* removed = Watch(0x3FE000, 4 * kPage);
  // Page 0x401 belongs to the second watch alone. That watch is used up by the call, so it is set
  // again below before it is removed.
  account.InvalidateRange(0x401000, kPage, true);
  EXPECT_EQ(Fired(), 1u);
  removed = Watch(0x3FE000, 4 * kPage);
  account.UnwatchMemoryRange(removed);
  account.InvalidateRange(0x3FE000, kPage, true);
  EXPECT_EQ(Fired(), 0u);
  // Both pages of the first watch change, one in each bucket, and still it is called once.
  account.InvalidateRange(0x3FF000, 2 * kPage, true);
  EXPECT_EQ(Fired(), 1u);
  account.InvalidateRange(0x3FF000, 2 * kPage, true);
  EXPECT_EQ(Fired(), 0u);
  EXPECT_EQ(Watch(0x20000000, 1), nullptr);
}

TEST_F(SharedMemoryTest, KeepsWhatTheGpuHasWrittenWhenCleared) {
  Prepare({{0x1000, kPage}});
  account.MakeRangeValid(0x2000, kPage, true);
  Watch(0x5000, 1);
  account.ClearCache();
  EXPECT_EQ(Fired(), 1u);
  // Page 2 came from the GPU and is still valid, so page 1 alone is brought over again.
  EXPECT_EQ(Prepare({{0x1000, 2 * kPage}}), (Runs{{1, 1}}));
}
