/*
 * Tests how guest indices become ones that a host can draw. Convert plans a TypeConversion, makes
 * room for the planned count and lets it write, then returns the indices with their width and
 * whether restart is needed. The cases compare this with what they expect. Further tests look at
 * byte order and the cut to 24 bits, and at replacing reset indices without changing the primitive
 * type.
 */
#include "graphics/primitives/index_conversion.h"

#include <gtest/gtest.h>

using namespace rex::graphics;

namespace {

constexpr uint16_t R = 0x1234;  // a reset index
using Indices = std::vector<uint32_t>;

template <typename Index>
GuestIndexBuffer Describe(const std::vector<Index>& indices, uint32_t reset_index = R) {
  return {.data = indices.data(),
          .count = static_cast<uint32_t>(indices.size()),
          .is_32bit = sizeof(Index) == 4,
          .reset = true,
          .reset_index = reset_index};
}

// Widens short indices, so that expected values can be written in one type. The true width is
// therefore compared separately.
Indices Read(const std::vector<uint32_t>& memory, uint32_t count, bool is_32bit) {
  if (is_32bit) return {memory.begin(), memory.begin() + count};
  const auto* indices = reinterpret_cast<const uint16_t*>(memory.data());
  return {indices, indices + count};
}

struct Converted {
  // The defaults let a case that expects short indices without restart give its indices alone.
  Indices indices = {};
  bool is_32bit = false, restart = false;
  bool operator==(const Converted&) const = default;
};
std::ostream& operator<<(std::ostream& out, const Converted& converted) {
  for (const uint32_t index : converted.indices) out << std::hex << index << ' ';
  return out << (converted.is_32bit ? "32 bits" : "16 bits") << (converted.restart ? ", restart" : "");
}

Converted Convert(uint32_t type, const GuestIndexBuffer& indices) {
  TypeConversion conversion;
  conversion.Plan(type, indices);
  // Plan comes first because it decides the count. The extra word keeps the memory from being
  // empty when nothing is to be drawn.
  std::vector<uint32_t> memory(conversion.host_count() + 1);
  conversion.Write(memory.data());
  return {Read(memory, conversion.host_count(), conversion.is_32bit()), conversion.is_32bit(), conversion.restart()};
}

}  // namespace

TEST(IndexConversion, MakesListsAndStrips) {
  const struct {
    uint32_t type;
    std::vector<uint16_t> guest;
    Converted host;
  } cases[] = {
      {kTriangleFan, {0, 1, 2, 3, R, 4, 5, 6}, {{1, 2, 0, 2, 3, 0, 5, 6, 4}}},
      {kTriangleFan, {R, R, 0, 1}, {}},
      {kTriangleFan, {}, {}},
      {kQuadList, {0, 1, 2, 3, 4, 5, 6}, {{0, 1, 2, 0, 2, 3}}},
      {kQuadList, {0, 1, R, 4, 5, 6, 7}, {{4, 5, 6, 4, 6, 7}}},
      {kLineLoop, {0, 1, 2, 3, 4}, {{0, 1, 2, 3, 4, 0}}},
      {kLineLoop, {5, R, R, 0, 1, R}, {{0, 1, 0}}},
      // Two loops stay apart, also where a vertex has the number that parts them.
      {kLineLoop, {0, 1, 2, R, 3, 4}, {{0, 1, 2, 0, 0xFFFF, 3, 4, 3}, false, true}},
      {kLineLoop, {0, 0xFFFF, R, 3, 4}, {{0, 0xFFFF, 0, 0xFFFFFFFF, 3, 4, 3}, true, true}},
  };
  for (const auto& [type, guest, host] : cases) EXPECT_EQ(Convert(type, Describe(guest)), host);
}

TEST(IndexConversion, SwapsAndCuts32BitIndicesWhereTheHostCannot) {
  const std::vector<uint32_t> indices = {0x12345678, 1, 2, 3};
  // In mode 1, 0x12345678 turns into 0x34127856, and the cut to 24 bits leaves 0x127856. Without
  // swap_32bit the index stays whole and in its stored order.
  for (const auto& [endianness, first] : {std::pair(0, 0x345678), {1, 0x127856}, {2, 0x563412}, {3, 0x781234}}) {
    GuestIndexBuffer guest = Describe(indices, 0);
    guest.endianness = endianness;
    guest.reset = false;
    EXPECT_EQ(Convert(kQuadList, guest).indices[0], 0x12345678u);
    guest.swap_32bit = true;
    EXPECT_EQ(Convert(kQuadList, guest).indices[0], static_cast<uint32_t>(first)) << endianness;
    std::vector<uint32_t> copy(4);
    CopyMasked(guest, copy.data());
    EXPECT_EQ(copy[0], static_cast<uint32_t>(first)) << endianness;
  }
  // A vertex must not look like the index between two loops.
  const std::vector<uint32_t> loops = {0xFFFFFFFF, 1, R, 2, 3};
  EXPECT_EQ(Convert(kLineLoop, Describe(loops)).indices, (Indices{0xFFFFFF, 1, 0xFFFFFF, 0xFFFFFFFF, 2, 3, 2}));
}

TEST(IndexConversion, ReplacesTheResetIndex) {
  const auto rewrite = [](const GuestIndexBuffer& guest) {
    const ResetScan scan = ScanForReset(guest);
    if (!scan.has_reset) return Indices{};
    // Short indices need widening when a vertex is 0xFFFF, as it would look like the replaced
    // reset index.
    const bool widen = !guest.is_32bit && scan.has_all_ones;
    std::vector<uint32_t> memory(guest.count);
    RewriteReset(guest, widen, memory.data());
    return Read(memory, guest.count, widen || guest.is_32bit);
  };
  std::vector<uint16_t> narrow(40, 7);  // longer than the processor's vectors
  EXPECT_EQ(rewrite(Describe(narrow)), Indices{});
  // Lies behind the first 32 indices, in the part that doesn't fill a vector of 16 or 32 elements.
  narrow[37] = R;
  Indices expected(40, 7);
  expected[37] = 0xFFFF;
  EXPECT_EQ(rewrite(Describe(narrow)), expected);
  narrow[3] = 0xFFFF;
  expected[3] = 0xFFFF;
  expected[37] = 0xFFFFFFFF;
  EXPECT_EQ(rewrite(Describe(narrow)), expected);

  // Of 32 bits, 24 are compared, wherever the byte order puts them.
  GuestIndexBuffer guest;
  // With its bytes reversed the first word is 0xAB123456, whose lower 24 bits match the reset
  // index. The second is 0xCD000001 and loses its upper byte: 0x01000000 in stored order, 1 once
  // swapped.
  const std::vector<uint32_t> wide = {0x563412AB, 0x010000CD};
  guest = Describe(wide, SwapIndex(0x123456, 2));
  guest.endianness = 2;
  EXPECT_EQ(rewrite(guest), (Indices{0xFFFFFFFF, 0x01000000}));
  guest.swap_32bit = true;
  EXPECT_EQ(rewrite(guest), (Indices{0xFFFFFFFF, 1}));
}
