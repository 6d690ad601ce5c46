// Hands out pieces of a range of guest addresses. Not locked.
#pragma once

#include <cstdint>
#include <map>

namespace rex::memory {

// Free and used pieces are kept by their start and together make up the whole range. Two free
// pieces never touch, since Free joins neighbours. The range must begin above 0, because Allocate
// returns 0 for failure.
class RangeAllocator {
 public:
  RangeAllocator(uint32_t start, uint32_t size) { free_[start] = size; }

  uint32_t Allocate(uint64_t size, uint64_t alignment) {  // 0: no room
    // Sizes go up to whole 4 KiB pages: 0x1234 becomes 0x2000.
    size = (size + 0xFFF) & ~uint64_t{0xFFF};
    if (size == 0) return 0;
    for (auto piece = free_.begin(); piece != free_.end(); ++piece) {
      const auto [start, length] = *piece;
      // The lowest piece with room wins. The mask needs a power of two as alignment: with 0x10000,
      // a piece at 0x11000 yields 0x20000, and the 0xF000 bytes before that stay free.
      const uint64_t address = (start + alignment - 1) & ~(alignment - 1);
      if (address + size > uint64_t{start} + length) continue;
      free_.erase(piece);
      if (address > start) free_[start] = static_cast<uint32_t>(address - start);
      const uint64_t end = uint64_t{start} + length;
      if (address + size < end)
        free_[static_cast<uint32_t>(address + size)] = static_cast<uint32_t>(end - address - size);
      used_[static_cast<uint32_t>(address)] = static_cast<uint32_t>(size);
      return static_cast<uint32_t>(address);
    }
    return 0;
  }

  uint32_t Free(uint32_t address) {  // the size of what is free now; 0: nothing begins there
    const auto used = used_.find(address);
    if (used == used_.end()) return 0;
    const uint32_t size = used->second;
    used_.erase(used);
    // With free pieces at 0x1000 and 0x3000, freeing 0x2000 to 0x3000 takes in the next piece,
    // then goes into the previous one: a single piece is left.
    auto piece = free_.emplace(address, size).first;
    const auto next = std::next(piece);
    if (next != free_.end() && piece->first + piece->second == next->first) {
      piece->second += next->second;
      free_.erase(next);
    }
    if (piece != free_.begin()) {
      const auto previous = std::prev(piece);
      if (previous->first + previous->second == piece->first) {
        previous->second += piece->second;
        free_.erase(piece);
      }
    }
    return size;
  }

 private:
  std::map<uint32_t, uint32_t> free_;  // size by start
  std::map<uint32_t, uint32_t> used_;
};

}  // namespace rex::memory
