#include "velt_renderer/capture/write_list.h"

#include <algorithm>
#include <cstring>

#include "rex/ppc_context.h"

namespace velt_renderer {
namespace {

constexpr uint32_t kCountMask = 0xFFFFFF, kGuestOrder = 1u << 24, kHostOrder = 2u << 24;

}  // namespace

void WriteList::AddGuestRun(uint32_t first, const uint32_t* values, uint32_t count) {
  words_.push_back(count | kGuestOrder);
  words_.push_back(first);
  words_.insert(words_.end(), values, values + count);
  last_run_ = kNone;
}

void WriteList::Add(uint32_t number, uint32_t value) {
  if (last_run_ != kNone && words_[last_run_ + 1] + (words_[last_run_] & kCountMask) == number) {
    ++words_[last_run_];
    words_.push_back(value);
    return;
  }
  last_run_ = words_.size();
  words_.insert(words_.end(), {1 | kHostOrder, number, value});
}

void WriteList::Clear() {
  words_.clear();
  last_run_ = kNone;
}

void WriteList::Apply(rex::graphics::GuestRegisters& registers, size_t start) const {
  const uint32_t* const words = words_.data();
  while (start + 2 < words_.size()) {
    const uint32_t header = words[start], first = words[start + 1], count = header & kCountMask;
    const uint32_t* const values = words + start + 2;
    if ((header & ~kCountMask) == kGuestOrder) {
      for (uint32_t i = 0; i < count; ++i) registers[first + i] = __builtin_bswap32(values[i]);
    } else {
      std::memcpy(&registers[first], values, 4 * size_t{count});
    }
    start += 2 + count;
  }
}

void WriteList::TakeFrom(WriteList& other) {
  Clear();
  std::swap(words_, other.words_);
  std::swap(last_run_, other.last_run_);
  if (other.words_.capacity() < 2 * words_.size()) other.words_.reserve(2 * words_.size() + 256);
}

}  // namespace velt_renderer
