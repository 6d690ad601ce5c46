// How the console's GPU swaps the bytes of what it reads from memory.
#pragma once

#include <cstdint>

namespace rex::graphics {

enum Endianness : uint32_t {
  kNotSwapped = 0,
  kSwapsIn16 = 1,  // the bytes of each half
  kSwapsIn32 = 2,  // all four bytes
  kSwapsHalves = 3,
};

}  // namespace rex::graphics
