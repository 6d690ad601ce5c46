/*
 * Turns a texture in the console's memory, described by six fetch words, into RGBA pixels. Decode
 * answers null for what it can't read, hashes the memory and returns the pixels it has kept if
 * neither the words nor the hash have changed; otherwise it finds each texel, through TiledOffset
 * if the texture is tiled, and orders its channels.
 */
#include "guest_texture.h"

#define XXH_INLINE_ALL
#include <xxhash.h>

#include <algorithm>
#include <cstring>

#include "registers.h"

namespace rexgpu {
namespace {

constexpr uint32_t k8888 = 6, kTextureType = 2;

// Tiles of 32 x 32 texels, with an order of their own inside.
uint32_t TiledOffset(uint32_t x, uint32_t y, uint32_t pitch) {
  constexpr uint32_t kLog2Bytes = 2;
  // With 4 bytes a texel, x = 8 in the first row lies at byte 64, and x = 32 opens the next tile
  // at 4096.
  const uint32_t macro = ((x >> 5) + (y >> 5) * (pitch >> 5)) << (kLog2Bytes + 7);
  const uint32_t micro = ((x & 7) + ((y & 0xE) << 2)) << kLog2Bytes;
  const uint32_t offset = macro + ((micro & ~0xFu) << 1) + (micro & 0xF) + ((y & 1) << 4);
  return ((offset & ~0x1FFu) << 3) + ((y & 16) << 7) + ((offset & 0x1C0) << 2) +
         (((((y & 8) >> 2) + (x >> 3)) & 3) << 6) + (offset & 0x3F);
}

}  // namespace

std::shared_ptr<const TexturePixels> GuestTextures::Decode(std::span<const uint32_t, 6> fetch) {
  const uint32_t address = fetch[1] & kPhysicalMask & ~0xFFFu, pitch = (fetch[0] >> 22 & 0x1FF) * 32;
  const uint32_t width = (fetch[2] & 0x1FFF) + 1, height = (fetch[2] >> 13 & 0x1FFF) + 1;
  // Rows are counted in whole tiles: 720 of them take up 736.
  const uint64_t size = 4ull * pitch * ((height + 31) & ~31u);
  if ((fetch[0] & 3) != kTextureType || (fetch[1] & 0x3F) != k8888 || width > pitch || address + size > kPhysicalSize)
    return nullptr;

  std::array<uint32_t, 6> key;
  std::ranges::copy(fetch, key.begin());
  Entry& entry = entries_[key];
  const uint64_t hash = XXH3_64bits(memory_ + address, size);
  // A new entry has no pixels yet and is decoded whatever its hash.
  if (entry.pixels && entry.hash == hash) return entry.pixels;

  auto pixels = std::make_shared<TexturePixels>(TexturePixels{width, height, {}});
  pixels->rgba.resize(4ull * width * height);
  const bool tiled = fetch[0] >> 31, reversed = (fetch[1] >> 6 & 3) == 2;
  uint8_t* out = pixels->rgba.data();
  for (uint32_t y = 0; y < height; ++y) {
    for (uint32_t x = 0; x < width; ++x) {
      const uint8_t* texel = memory_ + address + (tiled ? TiledOffset(x, y, pitch) : 4 * (y * pitch + x));
      for (uint32_t k = 0; k < 4; ++k) {
        // Three bits for each output channel, from bit 1 up: 0 to 3 pick a byte of the texel, 5
        // gives 255, the rest 0.
        const uint32_t select = fetch[3] >> (1 + 3 * k) & 7;
        *out++ = select < 4 ? texel[reversed ? 3 - select : select] : select == 5 ? 255 : 0;
      }
    }
  }
  entry = {hash, std::move(pixels)};
  return entry.pixels;
}

}  // namespace rexgpu
