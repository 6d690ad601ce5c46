// Headers of the command packets that tests write.
#pragma once

#include <cstdint>

// Values for neighbouring registers, or all for the same one.
constexpr uint32_t Type0(uint32_t first, uint32_t count, bool one_register = false) {
  return (count - 1) << 16 | (one_register ? 0x8000 : 0) | first;
}
constexpr uint32_t Type3(uint32_t opcode, uint32_t payload, bool predicated = false) {
  return 3u << 30 | (payload - 1) << 16 | opcode << 8 | (predicated ? 1 : 0);
}
