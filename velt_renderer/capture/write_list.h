// Writes to the console GPU's registers, as runs of neighbouring registers, in the order they were made.
#pragma once

#include <algorithm>
#include <cstdint>
#include <span>
#include <utility>
#include <vector>

#include "graphics/registers/guest_registers.h"
#include "velt_renderer/device/words.h"

namespace velt_renderer {

// A run is {header, first register, values...}: the count in the header's low 24 bits, the values' byte order above.
class WriteList {
 public:
  // Values as they stand in guest memory. They join the run before them where that one ends just below, as do those of
  // Add.
  void AddGuestWords(uint32_t first, const void* values, uint32_t count) {
    CopyWords(Append(kGuestOrder, first, count), values, count);
  }
  void AddGuestWord(uint32_t number, uint32_t value) { *Append(kGuestOrder, number, 1) = value; }
  // In host order.
  void Add(uint32_t number, uint32_t value) { *Append(kHostOrder, number, 1) = value; }
  void Clear() {
    size_ = 0;
    run_end_ = kNoRun;
  }

  // From `start`, a position that Close gave earlier, to the end.
  void Apply(rex::graphics::GuestRegisters& registers, size_t start = 0) const;
  // Where the next write will begin a run of its own.
  size_t Close() {
    run_end_ = kNoRun;
    return size_;
  }

  std::span<const uint32_t> words() const { return {storage_.data(), size_}; }

  // Takes over what the other holds, and leaves it empty with this one's storage. What comes next is mostly as long.
  void TakeFrom(WriteList& other) {
    constexpr size_t kMostPrefetched = 512;
    Clear();
    std::swap(*this, other);
    PrefetchForWriting(other.storage_.data(), std::min(4 * size_t{size_}, kMostPrefetched));
  }

 private:
  static constexpr uint32_t kCountMask = 0xFFFFFF, kGuestOrder = 1u << 24, kHostOrder = 2u << 24;
  static constexpr uint32_t kNoRun = UINT32_MAX;

  // Gives the place of the values.
  uint32_t* Append(uint32_t order, uint32_t first, uint32_t count) {
    if (storage_.size() - size_ < count + 2) Grow(count + 2);
    uint32_t* const end = storage_.data() + size_;
    if (run_end_ == (order | first)) {
      storage_[run_] += count;
      run_end_ += count;
      size_ += count;
      return end;
    }
    run_ = size_;
    run_end_ = order | (first + count);
    size_ += 2 + count;
    end[0] = order | count;
    end[1] = first;
    return end + 2;
  }
  void Grow(uint32_t count);

  std::vector<uint32_t> storage_;  // more than is used
  uint32_t size_ = 0;
  uint32_t run_ = 0;           // the last run's header
  uint32_t run_end_ = kNoRun;  // its byte order, and the register that would join it
};

}  // namespace velt_renderer
