// What translated code does for the few instructions that reach beyond its own registers and memory. Translated code
// carries the same steps inline; code that is written by hand in its manner calls them here.
#pragma once

#include <atomic>

#include "rex/ppc_context.h"

namespace guest {

// Enters (r13 in the console's code) or leaves the process-wide critical region. Entries nest on one thread.
void EnterCriticalRegion(PPCContext& context, uint64_t machine_state);
void LeaveCriticalRegion(PPCContext& context, uint64_t machine_state);
// 0x8000 outside the region and 0 inside. Waits for another thread that is inside.
uint32_t ReadMachineState();

template <typename T>  // uint32_t or uint64_t
T LoadAndReserve(PPCContext& context, uint8_t* base, uint32_t address) {
  const T value = std::atomic_ref(*reinterpret_cast<T*>(At(base, address))).load();
  context.reservation = value;
  return SwapBytes(value);
}

// The outcome is in cr0.eq. A refused store leaves what it found as the reservation.
template <typename T>
void StoreConditional(PPCContext& context, uint8_t* base, uint32_t address, std::type_identity_t<T> value) {
  T expected = static_cast<T>(context.reservation);
  const bool stored =
      std::atomic_ref(*reinterpret_cast<T*>(At(base, address))).compare_exchange_strong(expected, SwapBytes(value));
  context.cr[0].lt = context.cr[0].gt = 0;
  context.cr[0].eq = stored;
  if (!stored) context.reservation = expected;
}

// A call through a register: by the target's slot behind the image, else by the runtime's resolver.
void CallIndirect(PPCContext& context, uint8_t* base, uint32_t target);

}  // namespace guest

void ppc_trap(const PPCContext& context, uint8_t* base, uint16_t type);  // logs; the guest goes on
