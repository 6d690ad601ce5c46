// Writes textures into guest memory as games do, and tells what the host must read from them.
#pragma once

#include <algorithm>
#include <cstring>
#include <functional>
#include <random>
#include <vector>

#include "graphics/textures/texture_format.h"
#include "graphics/textures/texture_key.h"

namespace velt_renderer {

// Turns a plain description of a texture into a fetch constant, takes the key and the layout from
// that constant, and then stores blocks at the guest addresses these two give. Data goes from a
// callback into a row-ordered copy and, byte by byte, into guest memory, where tiling, packed mips
// and byte order have moved it. The copy that comes back keeps the plain order, so a test can
// compare it with the host's texture. All writing depends on the key and the layout that the
// constructor sets.
struct TextureSpec {
  rex::graphics::TextureDimension dimension = rex::graphics::TextureDimension::k2D;
  uint32_t format = 6;
  uint32_t width = 64, height = 64, depth = 1;  // or layers
  bool tiled = true;
  bool packed_mips = false;
  uint32_t last_level = 0;
  uint32_t endianness = 0;
  uint32_t pitch = 0;  // in units of 32 texels; 0: as the width needs
  uint32_t base = 0x400000, mips = 0x800000;
};

class TextureWriter {
 public:
  using Bytes = std::vector<uint8_t>;

  TextureWriter(uint8_t* memory, const TextureSpec& spec) : memory_(memory) {
    using enum rex::graphics::TextureDimension;
    // Rounds up to whole units of 32 texels: a width of 64 gives 2, a width of 65 gives 3.
    const uint32_t pitch = spec.pitch ? spec.pitch : (spec.width + 31) / 32;
    // Sizes are stored less one, so 64 becomes 63. The fields are 11, 11 and 10 bits wide for 3D
    // and 13 and 13 otherwise, and only 2D has room for layers above them.
    const uint32_t size = spec.dimension == k3D ? (spec.width - 1) | (spec.height - 1) << 11 | (spec.depth - 1) << 22
                                                : (spec.width - 1) | (spec.height - 1) << 13 |
                                                      (spec.dimension == k2D ? (spec.depth - 1) << 26 : 0);
    // Three bits for each component, lowest first: 0x688 holds 0, 1, 2, 3, so each component
    // selects itself.
    constexpr uint32_t kIdentity = 0x688;
    // The addresses share their words with flags, so `base` and `mips` must have their low 12 bits
    // clear, as the defaults have.
    fetch.words = {2 | pitch << 22 | uint32_t{spec.tiled} << 31,
                   spec.format | spec.endianness << 6 | uint32_t{spec.depth > 1} << 10 | spec.base,
                   size,
                   kIdentity << 1,
                   spec.last_level << 6,
                   static_cast<uint32_t>(spec.dimension) << 9 | uint32_t{spec.packed_mips} << 11 |
                       (spec.last_level ? spec.mips : 0)};
    key = rex::graphics::TextureKeyOf(fetch, false);
    layout = key.Layout();
  }

  // Fills each block of a level with what `content` gives, and returns the blocks in rows, as the host has them.
  Bytes Write(uint32_t level, uint32_t layer, const std::function<void(uint8_t* block)>& content) {
    const auto& format = *rex::graphics::LookupTextureFormat(key.format);
    const uint32_t size = format.bytes_per_block();
    // Halves first, then rounds up to blocks: 10 texels at level 1 are 5, which take 2 blocks of
    // 4. A level never gets below one texel.
    const auto blocks = [&](uint32_t texels, uint32_t block) {
      return (std::max(texels >> level, 1u) + block - 1) / block;
    };
    const uint32_t columns = blocks(key.width(), format.block_width), rows = blocks(key.height(), format.block_height);
    const uint32_t slices = std::max(key.depth() >> level, 1u);
    Bytes written(size_t{columns} * rows * slices * size);
    uint8_t* block = written.data();
    for (uint32_t z = 0; z < slices; ++z) {
      for (uint32_t y = 0; y < rows; ++y) {
        for (uint32_t x = 0; x < columns; ++x, block += size) {
          content(block);
          // The place counts from the start of guest memory because the byte swap works on guest
          // addresses.
          const auto place = static_cast<uint32_t>(Block(level, layer, x, y, z) - memory_);
          for (uint32_t i = 0; i < size; ++i) memory_[Swapped(place + i)] = block[i];
        }
      }
    }
    return written;
  }
  // The generator starts from its default seed, so a new writer repeats the same bytes, while
  // further calls on one writer go on in the stream.
  Bytes WriteRandom(uint32_t level, uint32_t layer) {
    const uint32_t size = rex::graphics::LookupTextureFormat(key.format)->bytes_per_block();
    return Write(level, layer, [&](uint8_t* block) {
      for (uint32_t i = 0; i < size; ++i) block[i] = static_cast<uint8_t>(random_());
    });
  }

  // Coordinates are in blocks. The pointer is the place before the byte swap, which Write applies
  // on top.
  uint8_t* Block(uint32_t level, uint32_t layer, uint32_t x, uint32_t y, uint32_t z) {
    using namespace rex::graphics::texture_layout;
    const uint32_t size = rex::graphics::LookupTextureFormat(key.format)->bytes_per_block();
    const uint32_t log2_size = static_cast<uint32_t>(std::countr_zero(size));
    // Levels from the packed one on share one stored record, and each lies at its own position
    // inside it.
    const bool is_packed = layout.has_packed_tail() && level >= layout.packed_level;
    const uint32_t record = is_packed ? layout.packed_level : level;
    const LevelLayout& stored = level == 0 ? layout.base : layout.mips[record];
    const uint32_t start = level == 0 ? key.base_address() : key.mip_address() + layout.mip_offsets[record];
    if (is_packed) {
      const TailPosition position = PackedMipPosition(key.width(), key.height(), key.depth(), key.format, level);
      x += position.x, y += position.y, z += position.z;
    }
    // The place in a linear texture; for a tiled one it is replaced below, where the pitch is
    // given in blocks instead of bytes.
    uint32_t offset = (z * stored.slice_rows + y) * stored.row_pitch + x * size;
    if (key.tiled && key.is_3d()) {
      offset = TiledOffset3D(x, y, z, stored.row_pitch / size, stored.slice_rows, log2_size);
    } else if (key.tiled) {
      offset = TiledOffset2D(x, y, stored.row_pitch / size, log2_size);
    }
    return memory_ + start + layer * stored.array_slice_stride + offset;
  }

  rex::graphics::TextureFetchConstant fetch;
  rex::graphics::TextureKey key;
  rex::graphics::texture_layout::GuestLayout layout;

 private:
  // Bytes change places within two or four, whatever the size of a texel.
  uint32_t Swapped(uint32_t address) const {
    // Indexed by the endianness: 1 swaps neighbours, 2 reverses four bytes, 3 swaps the halves of
    // four. With 2, address 4 becomes 7.
    constexpr uint32_t kOtherBits[] = {0, 1, 3, 2};
    return address ^ kOtherBits[key.endianness];
  }

  uint8_t* memory_;
  std::minstd_rand random_;
};

}  // namespace velt_renderer
