/*
 * Finds the stretches between reset indices and writes them out as lists or strips, or copies a
 * buffer index by index. For TypeConversion, Plan must come first: it settles the runs, and the
 * count and width by which the caller sizes the destination. Write then reads the source again, so
 * the source must stay in place between the two. Reset indices are compared in the stored byte
 * order, before a swap.
 */
#include "graphics/primitives/index_conversion.h"

#include <algorithm>

namespace rex::graphics {
namespace {

// Called with an object that turns a stored 32-bit index into the number that it stands for. One loop for each byte
// order lets the compiler use vectors.
template <typename Use>
void WithSwap(uint32_t endianness, Use use) {
  // From 0x11223344 the cases make 0x11223344, 0x22114433, 0x44332211 and 0x33441122, in this
  // order. Each swap undoes itself, so SwapIndex also turns a number into its stored form.
  switch (endianness) {
    case kNotSwapped:
      return use([](uint32_t index) { return index; });
    case kSwapsIn16:
      return use([](uint32_t index) { return (index & 0x00FF00FF) << 8 | (index >> 8 & 0x00FF00FF); });
    case kSwapsIn32:
      return use(
          [](uint32_t index) { return index << 24 | (index & 0xFF00) << 8 | (index >> 8 & 0xFF00) | index >> 24; });
    default:
      return use([](uint32_t index) { return index << 16 | index >> 16; });
  }
}

template <typename Index>
const Index* Data(const GuestIndexBuffer& indices) {
  return static_cast<const Index*>(indices.data);
}

}  // namespace

uint32_t SwapIndex(uint32_t index, uint32_t endianness) {
  WithSwap(endianness, [&](auto swap) { index = swap(index); });
  return index;
}

uint32_t ConvertedCount(uint32_t primitive_type, uint32_t count) {
  // A fan of 5 gives 3 triangles, so 9 indices; a loop of 4 gives 5; 10 quad vertices give 12, and
  // the last 2 are dropped. What is too short gives 0, by which FindRuns leaves it out.
  switch (primitive_type) {
    case kTriangleFan:
      return count < 3 ? 0 : 3 * count - 6;
    case kLineLoop:
      return count < 2 ? 0 : count + 1;
    case kQuadList:
      return count / 4 * 6;
    default:
      return 0;
  }
}

template <typename Source>
void TypeConversion::FindRuns() {
  const Source* source = Data<Source>(indices_);
  // Only 24 bits of a 32-bit index are compared, so reset_index must have no others set to be
  // found.
  const Source mask = sizeof(Source) == 4 ? static_cast<Source>(kIndexMasks[indices_.endianness]) : Source(~Source{0});
  const auto is_reset = [&](Source index) { return (index & mask) == static_cast<Source>(indices_.reset_index); };
  uint32_t start = 0;
  // With 6 indices and a reset at 3, a fan gets the run {0, 3}, while the 2 indices from 4 on are
  // too few for one. If the last index is a reset, start equals the count once, and that empty run
  // is left out.
  while (start <= indices_.count) {
    uint32_t end = indices_.count;
    if (indices_.reset) {
      end = static_cast<uint32_t>(std::find_if(source + start, source + indices_.count, is_reset) - source);
    }
    if (ConvertedCount(primitive_type_, end - start)) runs_.push_back({start, end - start});
    start = end + 1;
  }
}

void TypeConversion::Plan(uint32_t primitive_type, const GuestIndexBuffer& indices) {
  primitive_type_ = primitive_type;
  indices_ = indices;
  runs_.clear();
  if (indices.is_32bit) {
    FindRuns<uint32_t>();
  } else {
    FindRuns<uint16_t>();
  }
  host_count_ = 0;
  for (const Run& run : runs_) host_count_ += ConvertedCount(primitive_type, run.count);

  is_32bit_ = indices.is_32bit;
  restart_ = primitive_type == kLineLoop && runs_.size() > 1;
  if (!restart_) return;
  // One separator goes between each two loops: two loops of 3 take 4 + 1 + 4 = 9 indices.
  host_count_ += static_cast<uint32_t>(runs_.size()) - 1;
  // A real vertex 0xFFFF would read as a separator in 16 bits, so the target gets 32, where it is
  // 0x0000FFFF.
  if (!is_32bit_) {
    is_32bit_ = std::ranges::any_of(runs_, [&](const Run& run) {
      const uint16_t* start = Data<uint16_t>(indices) + run.start;
      return std::find(start, start + run.count, 0xFFFF) != start + run.count;
    });
  }
}

template <typename Source, typename Target, typename Transform>
void TypeConversion::WriteRuns(Target* target, Transform transform) const {
  const auto write = [&](Source index) { *target++ = static_cast<Target>(transform(index)); };
  for (const Run& run : runs_) {
    const Source* source = Data<Source>(indices_) + run.start;
    switch (primitive_type_) {
      case kTriangleFan:
        // A fan of 4 gives 1, 2, 0 and 2, 3, 0: the winding is kept, with the shared corner last.
        for (uint32_t k = 1; k + 1 < run.count; ++k) {
          for (const uint32_t corner : {k, k + 1, 0u}) write(source[corner]);
        }
        break;
      case kQuadList:
        for (uint32_t k = 0; k + 3 < run.count; k += 4) {
          for (const uint32_t corner : {0, 1, 2, 0, 2, 3}) write(source[k + corner]);
        }
        break;
      case kLineLoop:
        if (restart_ && &run != &runs_.front()) *target++ = static_cast<Target>(~Target{0});
        for (uint32_t k = 0; k < run.count; ++k) write(source[k]);
        write(source[0]);
        break;
    }
  }
}

void TypeConversion::Write(void* destination) const {
  if (!indices_.is_32bit) {
    const auto keep = [](uint16_t index) { return index; };
    // A stored 16-bit index keeps its bytes in the low half, where a later swap within 16 bits
    // still finds them.
    if (is_32bit_) {
      WriteRuns<uint16_t>(static_cast<uint32_t*>(destination), keep);
    } else {
      WriteRuns<uint16_t>(static_cast<uint16_t*>(destination), keep);
    }
  } else if (indices_.swap_32bit) {
    WithSwap(indices_.endianness, [&](auto swap) {
      WriteRuns<uint32_t>(static_cast<uint32_t*>(destination),
                          [&](uint32_t index) { return swap(index) & kIndexMasks[0]; });
    });
  } else {
    // With its unused bits an index could look like the one between two strips.
    const uint32_t mask = restart_ ? kIndexMasks[indices_.endianness] : ~0u;
    WriteRuns<uint32_t>(static_cast<uint32_t*>(destination), [&](uint32_t index) { return index & mask; });
  }
}

ResetScan ScanForReset(const GuestIndexBuffer& indices) {
  if (indices.is_32bit) {
    const uint32_t mask = kIndexMasks[indices.endianness];
    const uint32_t* source = Data<uint32_t>(indices);
    uint32_t resets = 0;
    for (uint32_t k = 0; k < indices.count; ++k) resets |= (source[k] & mask) == indices.reset_index;
    // has_all_ones stays false: RewriteReset masks each 32-bit index, so none can be all ones by
    // itself.
    return {.has_reset = resets != 0};
  }
  const uint16_t* source = Data<uint16_t>(indices);
  const uint16_t reset_index = static_cast<uint16_t>(indices.reset_index);
  uint16_t resets = 0, all_ones = 0;
  for (uint32_t k = 0; k < indices.count; ++k) {
    resets |= source[k] == reset_index;
    // Also set for a reset index of 0xFFFF, but DrawGuestIndices doesn't scan 16-bit buffers that
    // have that one.
    all_ones |= source[k] == 0xFFFF;
  }
  return {resets != 0, all_ones != 0};
}

void RewriteReset(const GuestIndexBuffer& indices, bool widen, void* destination) {
  const uint32_t count = indices.count;
  if (!indices.is_32bit) {
    const uint16_t* source = Data<uint16_t>(indices);
    const uint16_t reset_index = static_cast<uint16_t>(indices.reset_index);
    const auto copy = [&]<typename Target>(Target* target) {
      for (uint32_t k = 0; k < count; ++k)
        target[k] = source[k] == reset_index ? Target(~Target{0}) : Target{source[k]};
    };
    return widen ? copy(static_cast<uint32_t*>(destination)) : copy(static_cast<uint16_t*>(destination));
  }
  const uint32_t* source = Data<uint32_t>(indices);
  uint32_t* target = static_cast<uint32_t*>(destination);
  const uint32_t mask = kIndexMasks[indices.endianness];
  WithSwap(indices.swap_32bit ? indices.endianness : kNotSwapped, [&](auto swap) {
    for (uint32_t k = 0; k < count; ++k) {
      const uint32_t index = source[k] & mask;
      target[k] = index == indices.reset_index ? ~0u : swap(index);
    }
  });
}

void CopyMasked(const GuestIndexBuffer& indices, void* destination) {
  const uint32_t* source = Data<uint32_t>(indices);
  uint32_t* target = static_cast<uint32_t*>(destination);
  WithSwap(indices.endianness, [&](auto swap) {
    // After the swap the bits that count are the low 24 in any byte order, so the first mask fits
    // all.
    for (uint32_t k = 0; k < indices.count; ++k) target[k] = swap(source[k]) & kIndexMasks[0];
  });
}

}  // namespace rex::graphics
