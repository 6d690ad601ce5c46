/*
 * Finds changed registers by comparing the device's copies with the values last written down,
 * sixteen words at a time. The constructor sorts the copies by device offset and lets Add group
 * neighbours into 64-byte pieces, noting each register's piece and word in places_. WriteChanges
 * then walks the pieces, brings the known values up to date and appends the differences to the
 * write list in the order of the device's memory.
 */
#include "velt_renderer/capture/shadowed_registers.h"

#include <emmintrin.h>

#include <algorithm>
#include <bit>
#include <span>
#include <utility>

namespace velt_renderer {

using namespace rex::graphics;

namespace {

// The device's copies of these are not kept up to date.
constexpr Register kFromPacketsOnly[] = {SQ_PROGRAM_CNTL, SQ_CONTEXT_MISC, SQ_INTERPOLATOR_CNTL, VGT_INDX_OFFSET};
constexpr uint32_t kBoolAndLoopConstants = 40;

// Bit i: word i is the same.
uint32_t CompareWords(const std::array<uint32_t, 16>& known, const uint8_t* current) {
  const auto same = [&](int i) {
    return _mm_cmpeq_epi32(_mm_load_si128(reinterpret_cast<const __m128i*>(known.data()) + i),
                           _mm_loadu_si128(reinterpret_cast<const __m128i*>(current) + i));
  };
  // Packing with signed saturation keeps all-ones and zero as they are, so each word ends as one
  // byte and gives one bit.
  return static_cast<uint32_t>(
      _mm_movemask_epi8(_mm_packs_epi16(_mm_packs_epi32(same(0), same(1)), _mm_packs_epi32(same(2), same(3)))));
}

}  // namespace

ShadowedRegisters::ShadowedRegisters(const Profile::DeviceLayout& layout) : pieces_(1) {
  std::vector<std::pair<uint32_t, uint32_t>> copies;  // offset and number
  const auto add = [&](uint32_t offset, uint32_t first, uint32_t count) {
    for (uint32_t i = 0; i < count; ++i) copies.emplace_back(offset + 4 * i, first + i);
  };
  for (const Profile::RegisterBlock& block : layout.shadowed_registers) {
    add(block.device_offset, block.first_register, block.register_count);
  }
  add(layout.bool_loop_constants, SHADER_CONSTANT_BOOL_000_031, kBoolAndLoopConstants);
  std::ranges::sort(copies);
  for (const auto& [offset, number] : copies) {
    if (std::ranges::find(kFromPacketsOnly, number) == std::end(kFromPacketsOnly)) Add(number, offset);
  }
}

void ShadowedRegisters::Add(uint32_t number, uint32_t offset) {
  // Relies on offsets arriving in ascending order. A piece that starts at 0x100 takes offsets up
  // to 0x13C; 0x140 begins the next.
  if (pieces_.size() == 1 || offset - pieces_.back().offset >= 4 * kWords) pieces_.push_back({.offset = offset});
  Piece& piece = pieces_.back();
  const uint32_t word = (offset - piece.offset) / 4;
  piece.registers |= 1u << word;
  piece.numbers[word] = static_cast<uint16_t>(number);
  // Counting the empty first piece keeps places above 0: word 3 of the first filled piece is 16 +
  // 3 = 19.
  places_[number] = static_cast<uint16_t>(kWords * (pieces_.size() - 1) + word);
}

void ShadowedRegisters::WriteChanges(const uint8_t* device, WriteList& writes) {
  for (Piece& piece : std::span(pieces_).subspan(1)) {
    const uint8_t* const current = device + piece.offset;
    // The comparison covers all 16 words, so the mask drops those that lie between registers.
    uint32_t changed = piece.registers & ~CompareWords(piece.known, current);
    for (; changed != 0; changed &= changed - 1) {
      const int word = std::countr_zero(changed);
      std::memcpy(&piece.known[word], current + 4 * word, 4);
      writes.AddGuestWord(piece.numbers[word], piece.known[word]);
    }
  }
}

}  // namespace velt_renderer
