// Writes to the console GPU's registers, as runs of neighbouring registers, in the order they were made.
#pragma once

#include <cstdint>
#include <span>
#include <utility>
#include <vector>

#include "graphics/registers/guest_registers.h"

namespace velt_renderer {

// A run is {header, first register, values...}: the count in the header's low 24 bits, the values' byte order above.
class WriteList {
 public:
  // Values as they stand in guest memory.
  void AddGuestRun(uint32_t first, const uint32_t* values, uint32_t count);
  // One value in host order. It joins the run before it where that one ends just below.
  void Add(uint32_t number, uint32_t value);
  void Clear();

  // From `start`, a position that Close gave earlier, to the end.
  void Apply(rex::graphics::GuestRegisters& registers, size_t start = 0) const;
  // Where the next write will begin a run of its own.
  size_t Close() {
    last_run_ = kNone;
    return words_.size();
  }

  bool empty() const { return words_.empty(); }
  std::span<const uint32_t> words() const { return words_; }

  // Takes over what the other holds, and leaves it empty with this one's storage. The other is going to grow as long
  // again: it gets the room for it now.
  void TakeFrom(WriteList& other);

 private:
  static constexpr size_t kNone = SIZE_MAX;

  std::vector<uint32_t> words_;
  size_t last_run_ = kNone;  // the header of the last run of host values, when it ends the list
};

}  // namespace velt_renderer
