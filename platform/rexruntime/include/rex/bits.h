/*
 * Counts the zero bits above the highest set bit or below the lowest; a value of zero gives the
 * full width, 32 or 64.
 */
#pragma once

#include <bit>
#include <cstdint>

namespace rex {

inline uint8_t lzcnt(uint32_t value) { return static_cast<uint8_t>(std::countl_zero(value)); }
inline uint8_t lzcnt(uint64_t value) { return static_cast<uint8_t>(std::countl_zero(value)); }
inline uint8_t tzcnt(uint32_t value) { return static_cast<uint8_t>(std::countr_zero(value)); }
inline uint8_t tzcnt(uint64_t value) { return static_cast<uint8_t>(std::countr_zero(value)); }
// Leaves *index untouched for 0; 8 gives 3.
inline bool bit_scan_forward(uint64_t value, uint32_t* index) {  // false for 0
  if (value) *index = tzcnt(value);
  return value != 0;
}

}  // namespace rex
