/*
 * Enlarges the list's storage and replays its runs into the registers, where later runs overwrite
 * earlier ones.
 */
#include "velt_renderer/capture/write_list.h"

#include <algorithm>

namespace velt_renderer {

void WriteList::Grow(uint32_t count) {
  constexpr size_t kLeast = 256;
  // At least doubling keeps reallocations rare.
  storage_.resize(std::max({kLeast, 2 * storage_.size(), size_t{size_} + count}));
}

void WriteList::Apply(rex::graphics::GuestRegisters& registers, size_t start) const {
  const std::span<const uint32_t> all = words();
  while (start + 2 < all.size()) {
    const uint32_t header = all[start], first = all[start + 1], count = header & kCountMask;
    const uint32_t* const values = &all[start + 2];
    // A header of 0x01000003 tells of three values in guest order, so the next run begins 5 words
    // on.
    const bool is_swapped = (header & ~kCountMask) == kGuestOrder;
    if (count == 1) {
      registers[first] = is_swapped ? __builtin_bswap32(*values) : *values;
    } else if (is_swapped) {
      SwapWords(&registers[first], values, count);
    } else {
      CopyWords(&registers[first], values, count);
    }
    start += 2 + count;
  }
}

}  // namespace velt_renderer
