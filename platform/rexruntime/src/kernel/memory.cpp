// Physical memory.
#include "kernel/call.h"

KERNEL_EXPORT(MmAllocatePhysicalMemoryEx) {
  // An alignment that isn't a power of two, 0 included, falls back to 4 KiB, and smaller ones are
  // raised to it; 0x10000 stays.
  const uint32_t alignment = call[5];
  return call.kernel.memory()->AllocatePhysical(call[1],
                                                std::has_single_bit(alignment) ? std::max(alignment, 0x1000u) : 0x1000);
}

// The comma drops the result of Free, so the game gets 0 either way.
KERNEL_EXPORT(MmFreePhysicalMemory) { return call.kernel.memory()->Free(call[1]), 0; }
KERNEL_EXPORT(MmGetPhysicalAddress) { return call.kernel.memory()->GetPhysicalAddress(call[0]); }
