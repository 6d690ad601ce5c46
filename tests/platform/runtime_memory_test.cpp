/*
 * Checks how guest memory behaves: physical memory seen through several guest address ranges,
 * watches that tell listeners of writes, zeroed allocations, and a reader racing with writers. The
 * fixture creates the memory and keeps the base pointer through which guest addresses are reached.
 * A test registers a listener, arms a physical range, writes through a guest address and then
 * compares the recorded calls. A reported page stays silent until it is armed again, so the order
 * of arming, writing and taking matters.
 */
#include <gtest/gtest.h>

#include <thread>
#include <vector>

#include "rex/memory.h"
#include "rex/ppc_context.h"

using rex::memory::Memory;

namespace {

struct Heard {
  uint32_t start, length;
  bool exact;
  bool operator==(const Heard&) const = default;
};

// Records what it is told. The callback is a plain function, so the object's own address travels
// as the context; it must not move while registered.
struct Listener {
  std::vector<Heard> heard;
  // The default gives up the whole address space, so this listener puts no limit on what stops
  // being watched.
  std::pair<uint32_t, uint32_t> answer{0, 0xFFFFFFFF};
  void* handle = nullptr;

  static std::pair<uint32_t, uint32_t> Hear(void* context, uint32_t start, uint32_t length, bool exact) {
    auto* self = static_cast<Listener*>(context);
    self->heard.push_back({start, length, exact});
    return self->answer;
  }
  void Register(Memory& memory) { handle = memory.RegisterPhysicalMemoryInvalidationCallback(Hear, this); }
  // Empties the record, so the next check sees only calls made after this one.
  std::vector<Heard> Take() { return std::exchange(heard, {}); }
};

struct GuestMemory : testing::Test {
  std::unique_ptr<Memory> memory = Memory::Create();
  // Must stay below memory, since members are initialised in order of declaration.
  uint8_t* base = memory->virtual_membase();

  // A write that may call listeners: the compiler must not move anything across it.
  template <typename T = uint8_t>
  void Write(uint32_t address, std::type_identity_t<T> value) {
    asm volatile("" ::: "memory");
    guest::Store<T>(base, address, value);
    asm volatile("" ::: "memory");
  }
};

}  // namespace

TEST_F(GuestMemory, ShowsPhysicalMemoryInAllViews) {
  EXPECT_EQ(guest::At(base, 0xDFFFFFFF), base + 0xDFFFFFFF);
  // From 0xE0000000 on, guest addresses lie one page further in the host's range: 0xE0122456 is
  // found at base + 0xE0123456, which shows physical 0x123456.
  EXPECT_EQ(guest::At(base, 0xE0000000), base + 0xE0001000);
  memory->physical_membase()[0x123456] = 42;
  for (const uint32_t address : {0xA0123456u, 0xC0123456u, 0xE0122456u}) {
    EXPECT_EQ(memory->GetPhysicalAddress(address), 0x123456u) << std::hex << address;
    EXPECT_EQ(guest::Load<uint8_t>(base, address), 42) << std::hex << address;
  }
  EXPECT_EQ(memory->GetPhysicalAddress(0x82000000), rex::memory::kNotMapped);
}

TEST_F(GuestMemory, ReportsTheFirstWriteThroughAnyGuestView) {
  Listener listener;
  listener.Register(*memory);
  for (const uint32_t address : {0xA0205004u, 0xC0205004u, 0xE0204004u}) {
    // Armed again on each pass, because the first write of the pass before ended the watch.
    memory->EnablePhysicalMemoryAccessCallbacks(0x205000, 0x1000, true, false);
    memory->physical_membase()[0x205004] = 1;  // the host's own view is not watched
    EXPECT_TRUE(listener.Take().empty());
    Write<uint32_t>(address, 7);
    Write<uint32_t>(address + 4, 8);
    EXPECT_EQ(listener.Take(), (std::vector<Heard>{{0x205000, 0x1000, false}})) << std::hex << address;
    // Guest values are big-endian, so the 7 stored at 0x205004 ends up in the last of its four
    // bytes. The write that was reported has also taken effect.
    EXPECT_EQ(memory->physical_membase()[0x205007], 7);
  }
}

TEST_F(GuestMemory, StopsWatchingOnlyWhatEveryListenerHasDropped) {
  Listener widening, narrow;
  widening.answer = {0x200000, 0x40000};
  widening.Register(*memory);
  narrow.Register(*memory);
  memory->EnablePhysicalMemoryAccessCallbacks(0x1FF000, 0x100000, true, false);
  Write(0xA0210000, 1);
  EXPECT_EQ(widening.Take().size(), 1u);
  // The narrow listener hears of the written page first, then of the whole range from 0x200000 up
  // to 0x23FFFF that the other one's answer added, now marked exact.
  EXPECT_EQ(narrow.Take(), (std::vector<Heard>{{0x210000, 0x1000, false}, {0x200000, 0x40000, true}}));
  // The last byte of the dropped range, so nobody hears of it.
  Write(0xA023FFFF, 1);
  EXPECT_TRUE(narrow.Take().empty());
  // Now only one page is given up, so the next page, 0x241000, is still watched and reports its
  // own write.
  widening.answer = {0x240000, 0x1000};
  Write(0xA0240000, 1);
  Write(0xA0241000, 1);
  EXPECT_EQ(narrow.Take(), (std::vector<Heard>{{0x240000, 0x1000, false}, {0x241000, 0x1000, false}}));

  memory->UnregisterPhysicalMemoryInvalidationCallback(narrow.handle);
  // This page is armed and was not dropped above, so the silence is due to the unregistering.
  Write(0xA0250000, 1);
  EXPECT_TRUE(narrow.Take().empty());
}

TEST_F(GuestMemory, HandsOutZeroedMemoryAndTellsOfIt) {
  const uint32_t first = memory->AllocatePhysical(0x3000, 0x10000);
  ASSERT_GE(first, 0xA0000000u);
  EXPECT_EQ(first % 0x10000, 0u);
  guest::Store<uint32_t>(base, first + 0x2FFC, 0x12345678);
  Listener listener;
  listener.Register(*memory);
  memory->EnablePhysicalMemoryAccessCallbacks(first & 0x1FFFFFFF, 0x3000, true, false);
  memory->Free(first);
  // Getting the same address back matters: only then does the load below read the word that was
  // dirtied before.
  EXPECT_EQ(memory->AllocatePhysical(0x3000, 0x10000), first);
  EXPECT_EQ(guest::Load<uint32_t>(base, first + 0x2FFC), 0u);
  // Nothing was taken in between, so this counts the calls from freeing and from allocating again
  // together.
  EXPECT_EQ(listener.Take().size(), 2u);
  EXPECT_EQ(memory->AllocatePhysical(0xFFFFFFFF), 0u);

  const uint32_t own = memory->AllocateVirtual(100, 0x10000);
  guest::Store<uint32_t>(base, own, 1);
  memory->Free(own);
  EXPECT_EQ(memory->AllocateVirtual(100, 0x10000), own);
  EXPECT_EQ(guest::Load<uint32_t>(base, own), 0u);
}

// A reader arms pages and copies them while game threads write: no write may stay unheard.
TEST_F(GuestMemory, LosesNoWriteOfManyThreads) {
  // Static, so that the lambda can use it without a capture and still convert to a plain function
  // pointer.
  static std::atomic<uint32_t> dirty[4];
  const auto hear = [](void*, uint32_t start, uint32_t, bool) {
    // One flag per 4 KiB page: a start of 0x302000 gives index 2.
    dirty[(start - 0x300000) >> 12] = 1;
    return std::pair<uint32_t, uint32_t>(start, 0x1000);
  };
  memory->RegisterPhysicalMemoryInvalidationCallback(hear, nullptr);
  // Marks all pages as changed, so the reader's first pass arms and copies each of them.
  for (auto& page : dirty) page = 1;
  std::atomic<bool> done = false;
  std::vector<std::jthread> writers;
  for (uint32_t page = 0; page < 4; ++page) {
    writers.emplace_back([&, page] {
      for (uint32_t value = 1; value <= 2000; ++value) {
        reinterpret_cast<std::atomic<uint32_t>*>(base + 0xA0300000 + page * 0x1000)->store(value);
      }
    });
  }
  std::jthread ender([&] {
    for (auto& writer : writers) writer.join();
    done = true;
  });
  uint32_t copies[4] = {};
  for (bool last = false; !last;) {
    // Read before the pass, not after it: once the writers are known to be done, one more full
    // pass follows and picks up their last values.
    last = done;
    for (uint32_t page = 0; page < 4; ++page) {
      // The order is clear, arm, copy. Clearing after arming could wipe out a fresh report, and
      // copying before arming could miss a write that falls between the two.
      if (!dirty[page].exchange(0)) continue;
      memory->EnablePhysicalMemoryAccessCallbacks(0x300000 + page * 0x1000, 0x1000, true, false);
      copies[page] =
          reinterpret_cast<std::atomic<uint32_t>*>(memory->physical_membase() + 0x300000 + page * 0x1000)->load();
    }
  }
  for (const uint32_t copy : copies) EXPECT_EQ(copy, 2000u);
}
