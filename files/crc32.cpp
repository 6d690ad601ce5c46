/*
 * Computes a CRC-32 byte by byte with a table made at compile time.
 */
#include "files/crc32.h"

#include <array>

namespace files {
namespace {

constexpr std::array<uint32_t, 256> kTable = [] {
  std::array<uint32_t, 256> table{};
  for (uint32_t index = 0; index < 256; ++index) {
    uint32_t value = index;
    for (int bit = 0; bit < 8; ++bit) value = value >> 1 ^ (value & 1 ? 0xEDB88320 : 0);
    table[index] = value;
  }
  return table;
}();

}  // namespace

// The inversions at the end of one call and the start of the next cancel out, so pieces give the
// same sum as the whole.
uint32_t Crc32(const uint8_t* bytes, size_t length, uint32_t running) {
  uint32_t value = ~running;
  for (size_t index = 0; index < length; ++index) value = value >> 8 ^ kTable[(value ^ bytes[index]) & 0xFF];
  return ~value;
}

}  // namespace files
