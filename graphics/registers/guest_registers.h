// The console GPU's registers as the renderer sees them: one 32-bit value for each number of the register map. A plain
// value: copy it whole to work on a scratch copy.
#pragma once

#include <array>
#include <bit>
#include <cstdint>

#include "graphics/registers/pixel_registers.h"
#include "graphics/registers/registers.h"
#include "graphics/registers/target_registers.h"

namespace rex::graphics {

class GuestRegisters {
 public:
  static constexpr uint32_t kCount = 0x5003;

  uint32_t& operator[](uint32_t number) { return values_[number]; }
  const uint32_t& operator[](uint32_t number) const { return values_[number]; }
  template <typename Value>  // of a single register; see register_value.h
  Value Get() const {
    return values_[Value::kRegister];
  }
  template <typename Value>
  void Set(Value value) {
    values_[Value::kRegister] = value.word;
  }
  // Those that every colour target has, and every face.
  ColorInfo ColorInfoOf(uint32_t target) const {
    static constexpr Register kNumbers[] = {RB_COLOR_INFO, RB_COLOR1_INFO, RB_COLOR2_INFO, RB_COLOR3_INFO};
    return values_[kNumbers[target]];
  }
  BlendControl BlendControlOf(uint32_t target) const {
    static constexpr Register kNumbers[] = {RB_BLENDCONTROL0, RB_BLENDCONTROL1, RB_BLENDCONTROL2, RB_BLENDCONTROL3};
    return values_[kNumbers[target]];
  }
  float Float(uint32_t number) const { return std::bit_cast<float>(values_[number]); }

 private:
  std::array<uint32_t, kCount> values_{};
};
static_assert(sizeof(GuestRegisters) == 4 * GuestRegisters::kCount);

}  // namespace rex::graphics
