/*
 * Checks how the patches wait for the GPU and how they stamp fences into buffers that the runtime
 * watches for writes. The sleep function is replaced by one that counts its calls and moves the
 * test's clock, so no real time passes. The fixture has to point test_clock at its clock before
 * anything sleeps.
 */
#include "rex/thread.h"
#include "src/steady_clock.h"
#include "tests/src/patches/guest_machine.h"

namespace {
int sleeps = 0;
int64_t* test_clock = nullptr;
}  // namespace
void rex::thread::PreciseSleep(uint64_t microseconds) {
  ++sleeps;
  *test_clock += static_cast<int64_t>(1000 * microseconds);
}

namespace {

class GpuWait : public GuestMachine {
 protected:
  GpuWait() { test_clock = &clock; }
  // The game polls for so long, every 2 microseconds. Gives how often it slept.
  int Wait(int64_t nanoseconds) {
    sleeps = 0;
    for (const int64_t end = clock + nanoseconds; clock < end; clock += 2000) GpuWaitHook();
    return sleeps;
  }
};

TEST_F(GpuWait, SpinsAndThenSleeps) {
  EXPECT_EQ(Wait(99'000), 0);
  // A gap of 1.5 ms between polls ends the wait, so the next poll spins anew.
  clock += 1'500'000;
  EXPECT_EQ(Wait(1'000'000), 5);
  EXPECT_EQ(Wait(1'000), 1);  // still the same wait
  clock += 1'500'000;
  SetFlag("quor_gpu_wait_spin_us", "-1");
  // A negative spin time acts as none: the first poll of a new wait sleeps.
  EXPECT_EQ(Wait(1'000), 1);
  SetFlag("quor_gpu_wait_sleep_us", "0");
  // A sleep time of 0 turns sleeping off.
  EXPECT_EQ(Wait(1'000'000), 0);
}

TEST_F(GpuWait, StampsFencesWhereNobodyWatches) {
  static int faults;
  faults = 0;
  rex::memory::Memory& memory = *runtime.memory();
  const uint32_t buffer = memory.AllocatePhysical(0x1000);
  void* const watch = memory.RegisterPhysicalMemoryInvalidationCallback(
      [](void*, uint32_t, uint32_t, bool) {
        ++faults;
        return std::pair(0u, 0xFFFFFFFFu);
      },
      nullptr);
  // As the game's code does it.
  const auto unbind = [&](uint32_t address, uint32_t fence) {
    // Watches the buffer anew each time, since an earlier write may have ended the watch.
    memory.EnablePhysicalMemoryAccessCallbacks(memory.GetPhysicalAddress(buffer), 0x1000, true, false);
    PPCRegister r11{.u64 = fence}, r28{.u64 = address};
    // Odd fences go through the vertex buffer's hook and even ones through the index buffer's.
    const bool stamped = fence % 2 ? VertexBufferFenceStampHook(r11, r28) : IndexBufferFenceStampHook(r11, r28);
    if (!stamped) Store<uint32_t>(address + 8, fence);
    EXPECT_EQ(Load<uint32_t>(address + 8), fence);
    return stamped;
  };
  EXPECT_TRUE(unbind(buffer, 0x12345671));
  EXPECT_TRUE(unbind(buffer, 0x12345672));
  EXPECT_EQ(faults, 0);
  EXPECT_FALSE(unbind(buffer + 2, 3));
  EXPECT_FALSE(unbind(kObject, 4));  // not in physical memory
  SetFlag("quor_fence_stamps_unwatched", "false");
  // The plain store to buffer + 2 may have counted a fault.
  faults = 0;
  EXPECT_FALSE(unbind(buffer, 5));
  EXPECT_EQ(faults, 1);
  memory.UnregisterPhysicalMemoryInvalidationCallback(watch);
}

}  // namespace
