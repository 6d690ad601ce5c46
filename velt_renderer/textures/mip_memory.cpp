/*
 * Finds which bytes of a texture's mips count and hashes just those, so that foreign data between
 * packed levels doesn't look like a change. UsedMipMemory lists the blocks of the packed levels,
 * then sorts and joins them; HashMemory takes the list, and reads an empty one as the whole
 * memory.
 */
#include "velt_renderer/textures/mip_memory.h"

#define XXH_INLINE_ALL
#include <xxhash.h>

#include <algorithm>
#include <bit>

#include "graphics/textures/texture_format.h"
#include "velt_renderer/device/memory_hash.h"

namespace velt_renderer {

using namespace rex::graphics;
using texture_layout::GuestLayout;
using texture_layout::LevelLayout;
using texture_layout::PackedMipPosition;
using texture_layout::TailPosition;

std::vector<ByteSpan> UsedMipMemory(const TextureKey& key, const GuestLayout& layout) {
  // Rounds up, and takes a side of 0 as 1: with blocks of 4, 5 texels need 2 blocks and 0 need 1.
  const auto blocks = [](uint32_t texels, uint32_t block) { return (std::max(texels, 1u) + block - 1) / block; };
  const TextureFormatInfo& format = *LookupTextureFormat(key.format);
  const uint32_t bytes = format.bytes_per_block(), first_packed = layout.packed_level;
  // Without a packed level after the base, or where the block addresses below don't apply,
  // everything is hashed.
  if (!key.tiled || key.is_3d() || first_packed == 0 || first_packed > key.last_level || !std::has_single_bit(bytes)) {
    return {};
  }
  std::vector<ByteSpan> spans;
  // The levels before the packed ones are taken whole, gaps included.
  if (layout.mip_offsets[first_packed] > 0) spans.push_back({0, layout.mip_offsets[first_packed]});
  const LevelLayout& tail = layout.mips[first_packed];
  const uint32_t log2_bytes = static_cast<uint32_t>(std::countr_zero(bytes)), pitch = tail.row_pitch / bytes;
  for (uint32_t level = first_packed; level <= key.last_level; ++level) {
    const TailPosition position = PackedMipPosition(key.width(), key.height(), key.depth(), key.format, level);
    const uint32_t columns = blocks(key.width() >> level, format.block_width);
    const uint32_t rows = blocks(key.height() >> level, format.block_height);
    for (uint32_t layer = 0; layer < key.layers(); ++layer) {
      // The packed levels share one start for each layer; only their position within the tile
      // tells them apart.
      const uint32_t start = layout.mip_offsets[first_packed] + layer * tail.array_slice_stride;
      for (uint32_t y = position.y; y < position.y + rows; ++y) {
        for (uint32_t x = position.x; x < position.x + columns; ++x) {
          const uint32_t block = start + texture_layout::TiledOffset2D(x, y, pitch, log2_bytes);
          spans.push_back({block, block + bytes});
        }
      }
    }
  }

  // Tiling scatters neighbouring blocks, so the spans must be sorted before one pass can join
  // them.
  std::ranges::sort(spans, {}, &ByteSpan::start);
  std::vector<ByteSpan> merged;
  uint32_t covered = 0;
  for (const ByteSpan span : spans) {
    const uint32_t end = std::min(span.end, layout.mips_size);
    if (span.start >= end) continue;
    // Spans that touch are joined too: 0-64, 64-72 and 80-88 become 0-72 and 80-88, with 80 bytes
    // covered.
    if (!merged.empty() && span.start <= merged.back().end) {
      covered += std::max(end, merged.back().end) - merged.back().end;
      merged.back().end = std::max(end, merged.back().end);
    } else {
      covered += end - span.start;
      merged.push_back({span.start, end});
    }
  }
  return covered >= layout.mips_size ? std::vector<ByteSpan>() : merged;
}

// With spans, the size isn't consulted, so they must lie within the memory. Hashes compare only
// when taken over the same spans.
uint64_t HashMemory(const uint8_t* memory, uint32_t size, const std::vector<ByteSpan>& spans) {
  if (spans.empty()) return HashBytes(memory, size);
  XXH3_state_t state;
  XXH3_64bits_reset(&state);
  for (const ByteSpan span : spans) XXH3_64bits_update(&state, memory + span.start, span.end - span.start);
  return XXH3_64bits_digest(&state);
}

}  // namespace velt_renderer
