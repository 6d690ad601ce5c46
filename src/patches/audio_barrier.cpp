// The barrier at which the threads of the game's audio mixer meet once in every pass.
//
// The game lets every thread set a byte and wait for the others' bytes. When a thread is early for the next pass, both
// can wait for ever. Here they count rounds: a waiting thread leaves as soon as the round is another one.
#include <immintrin.h>

#include <algorithm>
#include <mutex>
#include <thread>

#include "rex/flag.h"
#include "rex/system/kernel_state.h"
#include "src/guest_functions.h"

namespace {

std::atomic<bool> barrier_rounds{true};
const rex::cvar::FlagRegistrar barrier_rounds_flag(rex::cvar::Describe(
    "quor_audio_barrier_rounds", "QUOR",
    "The audio mixer's threads meet at their barrier by counted rounds (false: the game's own bytes, which can leave "
    "both threads spinning for good and the audio stopped)",
    barrier_rounds));

constexpr uint32_t kInUse = 0x130;      // of the mixer: u32
constexpr uint32_t kTakesPart = 0x134;  // u32 for each hardware thread
constexpr uint32_t kHardwareThreads = 6;
constexpr uint32_t kHardwareThread = 0x10C;  // of the block that r13 points to: u8

struct Barrier {
  uint32_t arrivals = 0;  // address of the game's bytes, by which it is known; 0: free
  uint32_t arrived = 0;   // bit n: hardware thread n
  std::atomic<uint32_t> round{0};
};

std::mutex barriers_mutex;  // guards barriers, but for reading a round
Barrier barriers[8];

// Bit n: hardware thread n. Nobody once the barrier is out of use.
uint32_t Expected(uint8_t* base, uint32_t mixer) {
  if (!guest::Load<uint32_t>(base, mixer + kInUse)) return 0;
  uint32_t expected = 0;
  for (uint32_t i = 0; i < kHardwareThreads; ++i) {
    if (guest::Load<uint32_t>(base, mixer + kTakesPart + 4 * i)) expected |= 1u << i;
  }
  return expected;
}

void EndRoundIfComplete(Barrier& barrier, uint32_t expected) {
  if ((barrier.arrived & expected) != expected) return;
  barrier.arrived = 0;
  barrier.round += 1;
}

// The game may take a thread out while others wait for it, so who waits long looks again who is expected.
void WaitForNextRound(uint8_t* base, uint32_t mixer, Barrier& barrier, uint32_t round) {
  constexpr uint32_t kTurnsBeforeYield = 64, kYieldsBeforeLook = 64;
  for (uint32_t yields = 1; barrier.round == round; ++yields) {
    for (uint32_t turn = 0; turn < kTurnsBeforeYield && barrier.round == round; ++turn) _mm_pause();
    if (barrier.round != round) return;
    rex::system::XThread::ExitIfTitleEnds();  // who is still to come may have left
    std::this_thread::yield();                // to them, where there are few processors
    if (yields % kYieldsBeforeLook != 0) continue;
    std::lock_guard lock(barriers_mutex);
    if (barrier.round == round) EndRoundIfComplete(barrier, Expected(base, mixer));
  }
}

}  // namespace

GUEST_OVERRIDE(82646F68) {
  const uint32_t mixer = context.r3.u32, arrivals = context.r4.u32;
  if (!barrier_rounds || !guest::Load<uint32_t>(base, mixer + kInUse)) return __imp__sub_82646F68(context, base);
  std::unique_lock lock(barriers_mutex);
  Barrier* const barrier = std::ranges::find_if(
      barriers, [&](const Barrier& other) { return !other.arrivals || other.arrivals == arrivals; });
  if (barrier == std::end(barriers)) {
    lock.unlock();
    return __imp__sub_82646F68(context, base);
  }
  barrier->arrivals = arrivals;
  barrier->arrived |= 1u << (guest::Load<uint8_t>(base, context.r13.u32 + kHardwareThread) % 32);
  const uint32_t round = barrier->round;
  EndRoundIfComplete(*barrier, Expected(base, mixer));
  lock.unlock();
  WaitForNextRound(base, mixer, *barrier, round);
}
