// The title's textures: how each is painted, in the order of TextureId.
#include "platform/title/image/textures.h"

#include <algorithm>
#include <cmath>

#include "platform/title/resources.h"

namespace title::image {
namespace {

float Distance(float x, float y) { return std::hypot(x - 0.5f, y - 0.5f) * 2; }

float Noise(uint32_t seed) {
  seed = (seed ^ (seed >> 16)) * 0x45D9F3B;
  seed = (seed ^ (seed >> 16)) * 0x45D9F3B;
  return static_cast<float>((seed ^ (seed >> 16)) & 0xFFFF) / 65535;
}

Picture White() {
  Picture picture(32, 32);
  picture.Paint([](float, float) { return 0xFFFFFFFFu; });
  return picture;
}

Picture Font() {
  Picture picture(kFontWidth, kFontHeight);
  picture.Paint([](float, float) { return 0x00FFFFFFu; });
  constexpr int kCellWidth = kFontWidth / kGlyphsInRow;
  for (int code = 0; code < 64; ++code) {
    const char letter = static_cast<char>(' ' + code);
    picture.Text({&letter, 1}, code % 16 * kCellWidth, code / 16 * static_cast<int>(kGlyphHeight), 1, 0xFFFFFFFFu);
  }
  return picture;
}

Picture Floor() {  // dark boards with a light seam
  Picture picture(128, 128);
  picture.Paint([](float x, float y) {
    const float board = std::floor(y * 8), along = x + 0.37f * board;
    const bool seam = y * 8 - board < 0.06f || along - std::floor(along) < 0.012f;
    const float grain = Noise(static_cast<uint32_t>(board) * 7 + static_cast<uint32_t>(x * 24));
    const float light = seam ? 0.65f : 0.30f + 0.10f * grain;
    return Argb(1, light * 0.9f, light * 0.8f, light);
  });
  return picture;
}

Picture Glow() {
  Picture picture(64, 64);
  picture.Paint([](float x, float y) {
    const float light = std::max(0.0f, 1 - Distance(x, y));
    return Argb(light * light, 1, 1, 1);
  });
  return picture;
}

Picture Gem() {  // round, with a rim and a light spot
  Picture picture(64, 64);
  picture.Paint([](float x, float y) {
    const float distance = Distance(x, y);
    if (distance > 0.96f) return Argb(0, 1, 1, 1);
    const float rim = distance > 0.78f ? 0.45f : 0.85f;
    const float spot = std::max(0.0f, 1 - 3.5f * std::hypot(x - 0.40f, y - 0.34f));
    return Argb(1, rim + spot, rim + spot, rim + spot);
  });
  return picture;
}

Picture Grain() {
  Picture picture(128, 128);
  picture.Paint([](float x, float y) {
    const float light = Noise(static_cast<uint32_t>(x * 128) * 131 + static_cast<uint32_t>(y * 128) * 7919);
    return Argb(1, light, light, light);
  });
  return picture;
}

constexpr Picture (*kPainters[])() = {White, Font, Floor, Glow, Gem, Grain};
static_assert(std::size(kPainters) == static_cast<size_t>(TextureId::kCount));

// The console keeps textures in tiles of 32 x 32 texels with an order of their own inside.
uint32_t TiledOffset(uint32_t x, uint32_t y, uint32_t pitch) {
  constexpr uint32_t kLog2Bytes = 2;
  const uint32_t macro = ((x >> 5) + (y >> 5) * (pitch >> 5)) << (kLog2Bytes + 7);
  const uint32_t micro = ((x & 7) + ((y & 0xE) << 2)) << kLog2Bytes;
  const uint32_t offset = macro + ((micro & ~0xFu) << 1) + (micro & 0xF) + ((y & 1) << 4);
  return ((offset & ~0x1FFu) << 3) + ((y & 16) << 7) + ((offset & 0x1C0) << 2) + (((((y & 8) >> 2) + (x >> 3)) & 3) << 6) +
         (offset & 0x3F);
}

}  // namespace

std::vector<uint8_t> TextureSection() {
  constexpr size_t kCount = static_cast<size_t>(TextureId::kCount);
  std::vector<uint8_t> section(kCount * sizeof(TextureRecord));
  for (size_t i = 0; i < kCount; ++i) {
    const Picture picture = kPainters[i]();
    const uint32_t pitch = (picture.width + 31) & ~31u, rows = (picture.height + 31) & ~31u;
    const bool tiled = i % 2 == 0;  // both layouts, so that both are seen at work
    std::vector<uint8_t> data(pitch * rows * 4);
    for (uint32_t y = 0; y < picture.height; ++y) {
      for (uint32_t x = 0; x < picture.width; ++x) {
        Big<uint32_t> texel;
        texel = picture.pixels[y * picture.width + x];
        std::memcpy(&data[tiled ? TiledOffset(x, y, pitch) : 4 * (y * pitch + x)], &texel, 4);
      }
    }
    constexpr uint32_t kTexture = 2, k8888 = 6, kReverseWords = 2u << 6, kTwoDimensions = 1u << 9;
    constexpr uint32_t kBgra = (2u | 1u << 3 | 0u << 6 | 3u << 9) << 1, kLinear = 1u << 19 | 1u << 21;
    TextureRecord record;
    record.fetch[0] = kTexture | pitch / 32 << 22 | (tiled ? 1u << 31 : 0);
    record.fetch[1] = k8888 | kReverseWords;
    record.fetch[2] = (picture.width - 1) | (picture.height - 1) << 13;
    record.fetch[3] = kBgra | (i == static_cast<size_t>(TextureId::kFont) ? 0 : kLinear);
    record.fetch[4] = 0;
    record.fetch[5] = kTwoDimensions;
    record.offset = static_cast<uint32_t>(section.size());
    record.size = static_cast<uint32_t>(data.size());
    std::memcpy(&section[i * sizeof record], &record, sizeof record);
    section.insert(section.end(), data.begin(), data.end());
  }
  return section;
}

}  // namespace title::image
