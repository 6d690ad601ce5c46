// A register's value, for the records that give its fields names: those of the headers beside this one.
//
//   const DepthControl control = registers.Get<DepthControl>();
//   if (control.tests_depth()) ...
#pragma once

#include <cstdint>

#include "graphics/registers/registers.h"

namespace rex::graphics {

template <Register kNumber>
struct RegisterValue {
  static constexpr Register kRegister = kNumber;

  uint32_t word = 0;

  constexpr RegisterValue() = default;
  constexpr RegisterValue(uint32_t value) : word(value) {}
  constexpr bool operator==(const RegisterValue&) const = default;

 protected:
  constexpr bool Bit(uint32_t number) const { return word >> number & 1; }
  constexpr uint32_t Bits(uint32_t first, uint32_t width) const { return word >> first & ((1u << width) - 1); }
  constexpr int32_t SignedBits(uint32_t first, uint32_t width) const {
    return static_cast<int32_t>(word << (32 - first - width)) >> (32 - width);
  }
};

}  // namespace rex::graphics
