// How the game waits for the GPU, and where it notes that a buffer was used.
#include <immintrin.h>

#include <algorithm>

#include "rex/flag.h"
#include "rex/system/kernel_state.h"
#include "rex/thread.h"
#include "src/guest_functions.h"
#include "src/steady_clock.h"

using quor::SteadyNanoseconds;

namespace {

using rex::cvar::Describe;
using rex::cvar::FlagRegistrar;

std::atomic<int32_t> sleep_us{200};
std::atomic<int32_t> spin_us{100};
std::atomic<bool> fence_stamps_unwatched{true};

const FlagRegistrar flags[] = {
    FlagRegistrar(
        Describe("quor_gpu_wait_sleep_us", "QUOR",
                 "Game waiting for the GPU: sleep this many microseconds per check once the wait is longer than "
                 "quor_gpu_wait_spin_us (0 = busy wait, as on the console)",
                 sleep_us)),
    FlagRegistrar(Describe("quor_gpu_wait_spin_us", "QUOR",
                           "Game waiting for the GPU: busy-wait this long before sleeping", spin_us)),
    FlagRegistrar(
        Describe("quor_fence_stamps_unwatched", "QUOR",
                 "The fence D3D writes into a vertex or index buffer's header when SetStreamSource or SetIndices "
                 "unbinds it is written where the renderers' page watches do not see it: no fault, and the page is not "
                 "uploaded or compared again for it. false = the game's own store",
                 fence_stamps_unwatched)),
};

constexpr int64_t kSameWaitNanoseconds = 1'000'000;  // polls further apart belong to different waits
constexpr uint32_t kFenceOffset = 8;                 // in a buffer's header

thread_local int64_t wait_began = 0;
thread_local int64_t last_poll = 0;

// Through the view of physical memory, where nobody watches. False: the game has to store it itself.
bool StampFence(uint32_t buffer, uint32_t fence) {
  rex::system::KernelState* const kernel_state = rex::system::kernel_state();
  rex::memory::Memory* const memory = kernel_state ? kernel_state->memory() : nullptr;
  if (!fence_stamps_unwatched || !memory || buffer % 4 != 0) return false;
  const uint32_t physical = memory->GetPhysicalAddress(buffer + kFenceOffset);
  if (physical == rex::memory::kNotMapped) return false;
  guest::Store<uint32_t>(memory->physical_membase(), physical & (rex::memory::kPhysicalSize - 1), fence);
  return true;
}

}  // namespace

// The game asks for the GPU's progress over and over until it is far enough.
void GpuWaitHook() {
  const int32_t sleep = sleep_us;
  if (sleep < 1) return;
  const int64_t now = SteadyNanoseconds();
  if (now - last_poll > kSameWaitNanoseconds) wait_began = now;
  last_poll = now;
  if (now - wait_began < int64_t{1000} * std::max<int32_t>(spin_us, 0)) {
    _mm_pause();
    return;
  }
  rex::thread::PreciseSleep(static_cast<uint64_t>(sleep));
  last_poll = SteadyNanoseconds();
}

bool VertexBufferFenceStampHook(PPCRegister& r11, PPCRegister& r28) { return StampFence(r28.u32, r11.u32); }
bool IndexBufferFenceStampHook(PPCRegister& r11, PPCRegister& r30) { return StampFence(r30.u32, r11.u32); }
