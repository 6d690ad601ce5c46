// Where addresses lie in the console's physical memory.
#pragma once

#include <cstdint>

namespace rex::graphics {

constexpr uint32_t kPhysicalView = 0xA0000000;  // where the game's processor sees all of it

// Of an address that the GPU was given, in a register or a packet: the bits above don't count.
constexpr uint32_t PhysicalOfGpu(uint32_t address) { return address & 0x1FFFFFFF; }

// Of an address as the game's processor has it: its uppermost view begins a page further.
constexpr uint32_t PhysicalOfGuest(uint32_t address) {
  constexpr uint32_t kUppermostView = 0xE0000000, kPageSize = 0x1000;
  return PhysicalOfGpu(address) + (address >= kUppermostView ? kPageSize : 0);
}

}  // namespace rex::graphics
