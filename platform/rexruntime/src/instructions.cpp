#include "rex/ppc_instructions.h"

#include <algorithm>

#include "rex/logging.h"
#include "rex/thread.h"

namespace guest {
namespace {

std::atomic<int> depth = 0;  // entries of the thread that holds the region

void SetMachineState(PPCContext& context, uint64_t machine_state) {
  constexpr uint32_t kWritable = 0x8020;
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
  std::lock_guard lock(rex::thread::global_critical_region::mutex());
  return depth == 0 ? 0x8000 : 0;
}

}  // namespace guest

void ppc_trap(const PPCContext& context, uint8_t* base, uint16_t type) {
  static const uint32_t category = rex::RegisterLogCategory("cpu");
  spdlog::logger* logger = rex::GetLoggerRaw(category);
  if (!logger || type == 25) return;
  if (type == 0 || type == 22) {
    logger->warn("tw/td trap hit (type {})", type);
  } else if (type == 20 || type == 26) {
    if (!logger->should_log(spdlog::level::debug)) return;
    std::string text(context.r4.u16, '\0');
    for (uint32_t i = 0; i < text.size(); ++i) text[i] = guest::Load<char>(base, context.r3.u32 + i);
    logger->debug("(service trap) {}", text);
  } else {
    logger->warn("Unknown trap type {}", type);
  }
}
