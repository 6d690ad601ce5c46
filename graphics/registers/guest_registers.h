// The console GPU's registers as the renderer sees them: one 32-bit value for each number of the register map. A plain
// value: copy it whole to work on a scratch copy.
#pragma once

#include <array>
#include <bit>
#include <cstdint>

#include "graphics/registers/registers.h"

namespace rex::graphics {

class GuestRegisters {
 public:
  static constexpr uint32_t kCount = 0x5003;

  uint32_t& operator[](uint32_t number) { return values_[number]; }
  const uint32_t& operator[](uint32_t number) const { return values_[number]; }
  float Float(uint32_t number) const { return std::bit_cast<float>(values_[number]); }

 private:
  std::array<uint32_t, kCount> values_{};
};
static_assert(sizeof(GuestRegisters) == 4 * GuestRegisters::kCount);

}  // namespace rex::graphics
