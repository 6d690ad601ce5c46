/*
 * Carries out the guest processor's instructions that need the host: machine state changes,
 * indirect calls and traps. Entering and leaving the critical region must be paired on one thread,
 * as they lock and unlock a shared mutex and count the depth under it.
 */
#include "rex/ppc_instructions.h"

#include <algorithm>

#include "rex/logging.h"
#include "rex/runtime.h"
#include "rex/thread.h"

namespace guest {
namespace {

std::atomic<int> depth = 0;  // entries of the thread that holds the region

void SetMachineState(PPCContext& context, uint64_t machine_state) {
  constexpr uint32_t kWritable = 0x8020;
  // Only bits 0x8000 and 0x20 come from the new value; the others keep what the context had.
  context.msr = (context.msr & ~kWritable) | (static_cast<uint32_t>(machine_state) & kWritable);
}

}  // namespace

void EnterCriticalRegion(PPCContext& context, uint64_t machine_state) {
  SetMachineState(context, machine_state);
  rex::thread::global_critical_region::mutex().lock();
  ++depth;
}

void LeaveCriticalRegion(PPCContext& context, uint64_t machine_state) {
  SetMachineState(context, machine_state);
  --depth;
  rex::thread::global_critical_region::mutex().unlock();
}

uint32_t ReadMachineState() {
  // Other threads wait here until the holder leaves, so they find depth 0 and get 0x8000. The
  // holder gets 0, which relies on the mutex letting its owner lock it again.
  std::lock_guard lock(rex::thread::global_critical_region::mutex());
  return depth == 0 ? 0x8000 : 0;
}

void CallIndirect(PPCContext& context, uint8_t* base, uint32_t target) {
  constexpr uint32_t kCodeBase = 0x821D0000;
  constexpr uint32_t kSlots = 0x82B90000;
  constexpr uint32_t kSlotRange = 0x826778;
  const uint32_t offset = target - kCodeBase;
  PPCFunc* function = nullptr;
  // Each 4-byte instruction address has an 8-byte slot for a host pointer, hence twice the offset:
  // target 0x821D0010 reads slot 0x82B90020. A target below kCodeBase wraps to a huge offset and
  // fails the range check. Empty slots go to the resolver.
  if ((offset & ~7u) < kSlotRange) std::memcpy(&function, At(base, kSlots + 2 * offset), sizeof function);
  if (!function) {
    context.indirect_target = target;
    function = rex::runtime::ResolveIndirectFunction(target);
  }
  function(context, base);
}

}  // namespace guest

void ppc_trap(const PPCContext& context, uint8_t* base, uint16_t type) {
  static const uint32_t category = rex::RegisterLogCategory("cpu");
  spdlog::logger* logger = rex::GetLoggerRaw(category);
  if (!logger || type == 25) return;
  if (type == 0 || type == 22) {
    logger->warn("tw/td trap hit (type {})", type);
  } else if (type == 20 || type == 26) {
    // Checked first so that the text isn't copied out of guest memory for nothing.
    if (!logger->should_log(spdlog::level::debug)) return;
    std::string text(context.r4.u16, '\0');
    for (uint32_t i = 0; i < text.size(); ++i) text[i] = guest::Load<char>(base, context.r3.u32 + i);
    logger->debug("(service trap) {}", text);
  } else {
    logger->warn("Unknown trap type {}", type);
  }
}
