// The title's textures: how each is painted, in the order of TextureId.
#include "platform/title/image/textures.h"

#include <algorithm>
#include <cmath>

#include "platform/title/image/texture_format.h"
#include "platform/title/resources.h"

namespace title::image {
namespace {

// 0 in the middle of the picture, 1 at the middle of each edge, about 1.41 in the corners.
float Distance(float x, float y) { return std::hypot(x - 0.5f, y - 0.5f) * 2; }

// Mixes the seed's bits and gives a value from 0 to 1. The same seed gives the same value, so the
// textures come out alike on each run.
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
  // White even where it is transparent, so that letters and background differ in alpha only.
  picture.Paint([](float, float) { return 0x00FFFFFFu; });
  constexpr int kCellWidth = kFontWidth / kGlyphsInRow;
  for (int code = 0; code < 64; ++code) {
    const char letter = static_cast<char>(' ' + code);
    // Cells follow the character codes from ' ' on, 16 in a row: 'A' is number 33 and goes to
    // column 1 of row 2. The 16 here has to agree with kGlyphsInRow.
    picture.Text({&letter, 1}, code % 16 * kCellWidth, code / 16 * static_cast<int>(kGlyphHeight), 1, 0xFFFFFFFFu);
  }
  return picture;
}

Picture Floor() {  // dark boards with a light seam
  Picture picture(128, 128);
  picture.Paint([](float x, float y) {
    // Eight boards lie across the picture, each shifted by 0.37 against the one before, so that
    // their end joints don't line up.
    const float board = std::floor(y * 8), along = x + 0.37f * board;
    // The first 6 % of a board's height is the seam to its neighbour; the second test draws the
    // joint at its end.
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
    // Only alpha fades. Squaring makes it fall quickly near the middle: halfway out it is 0.25.
    // The max keeps the corners, beyond distance 1, at 0.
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
    // The spot is brightest up and to the left of the middle and ends about 0.29 away. Its sum
    // with the rim can pass 1, which Argb clamps.
    const float spot = std::max(0.0f, 1 - 3.5f * std::hypot(x - 0.40f, y - 0.34f));
    return Argb(1, rim + spot, rim + spot, rim + spot);
  });
  return picture;
}

Picture Grain() {
  Picture picture(128, 128);
  picture.Paint([](float x, float y) {
    // x * 128 and y * 128 give back the pixel's column and row. 7919 is prime and larger than the
    // width, so no two pixels get the same seed.
    const float light = Noise(static_cast<uint32_t>(x * 128) * 131 + static_cast<uint32_t>(y * 128) * 7919);
    return Argb(1, light, light, light);
  });
  return picture;
}

// Nothing is painted: its pixels stay zero, and the texture only takes up its room.
Picture Scope() { return Picture(kScopeWidth, kScopeHeight); }

// The same picture for every format that the gallery shows.
Picture Sample() {
  Picture picture(64, 64);
  picture.Paint([](float x, float y) {
    // The upper half is opaque; below it alpha falls from 1 to 0.5, so that the formats' alpha
    // shows too.
    const float distance = Distance(x, y), alpha = y < 0.5f ? 1.0f : 1.5f - y;
    return distance < 0.6f ? Argb(alpha, 1, 0.85f * y, 0.2f) : Argb(alpha, x, 0.3f, 1 - x);
  });
  // An F looks different when it is mirrored or turned.
  picture.Text("F", 22, 12, 4, 0xFFFFFFFFu);
  return picture;
}

// The smaller versions. Those of the levels' picture are painted in a colour for each level.
std::vector<Picture> Levels(Picture picture, bool coloured) {
  std::vector<Picture> levels = {std::move(picture)};
  constexpr uint32_t kColours[] = {0xFFFF4040, 0xFF40FF40, 0xFF4060FF, 0xFFFFFF40, 0xFFFF40FF, 0xFF40FFFF};
  // Only the width ends the loop, so a picture mustn't be wider than high, or its height would
  // reach 0 first.
  while (levels.back().width > 1) {
    const Picture& last = levels.back();
    Picture next(last.width / 2, last.height / 2);
    next.Paint([&](float x, float y) {
      // Takes one texel of each 2 x 2 and doesn't average: the middle of pixel 0 in a half-size
      // level falls on texel 1 of the larger one, that of pixel 1 on texel 3.
      return last.pixels[static_cast<uint32_t>(y * static_cast<float>(last.height)) * last.width +
                         static_cast<uint32_t>(x * static_cast<float>(last.width))];
    });
    // The vector's size is the number of the level being made, so level 1 gets the first colour. A
    // 64 x 64 picture has six smaller levels, one for each colour.
    if (coloured) std::ranges::fill(next.pixels, kColours[(levels.size() - 1) % std::size(kColours)]);
    // Has to come after the painting, since `last` refers into the vector and may dangle once it
    // grows.
    levels.push_back(std::move(next));
  }
  return levels;
}

// The same sign in a colour for each slice.
std::vector<Picture> Slices(size_t count) {
  std::vector<Picture> slices;
  for (size_t i = 0; i < count; ++i) {
    // Divides the colour circle evenly: six slices are 60 degrees apart. The 2.1 below is about a
    // third of the circle, which sets red, green and blue apart.
    const float turn = 6.2832f * static_cast<float>(i) / static_cast<float>(count);
    Picture slice(32, 32);
    slice.Paint([&](float x, float y) {
      const float light = Distance(x, y) < 0.7f ? 1.0f : 0.6f;
      return Argb(1, light * (0.55f + 0.45f * std::cos(turn)), light * (0.55f + 0.45f * std::cos(turn - 2.1f)),
                  light * (0.55f + 0.45f * std::cos(turn + 2.1f)));
    });
    // One digit only, so this works for up to nine slices.
    const char digit = static_cast<char>('1' + i);
    slice.Text({&digit, 1}, 11, 9, 2, 0xFFFFFFFFu);
    slices.push_back(std::move(slice));
  }
  return slices;
}

struct Row {
  Picture (*paint)();
  PixelFormat format = PixelFormat::k8888;
  bool tiled = true;
  bool levels = false;
};
const Row kRows[] = {
    {White},
    {Font, PixelFormat::k8888, false},
    {Floor, PixelFormat::k8888, true, true},
    {Glow},
    {Gem},
    {Grain, PixelFormat::k8888, false},
    {Scope, PixelFormat::k8888, false},
    {Sample, PixelFormat::k8888, true, true},
    {Sample, PixelFormat::k565},
    {Sample, PixelFormat::k1555, false},
    {Sample, PixelFormat::k4444},
    {Sample, PixelFormat::k8},
    {Sample, PixelFormat::k88},
    {Sample, PixelFormat::kDxt1},
    {Sample, PixelFormat::kDxt23, false},
    {Sample, PixelFormat::kDxt45, true, true},
};
// The rows end where the textures made of slices begin. This checks their number, not their order,
// which has to follow TextureId by hand.
static_assert(std::size(kRows) == static_cast<size_t>(TextureId::kCube));

// The three numbers after the table are the cube, the stack and the volume, in that order; a
// larger number has no texture.
EncodedTexture EncodeRow(size_t number) {
  constexpr size_t kFlat = std::size(kRows);
  if (number == kFlat) return EncodeSlices(Slices(6), SliceShape::kCube);
  if (number == kFlat + 1) return EncodeSlices(Slices(4), SliceShape::kStack);
  if (number == kFlat + 2) return EncodeSlices(Slices(8), SliceShape::kVolume);
  const Row& row = kRows[number];
  // Just the kLevels texture gets coloured levels; others with levels get plain smaller copies.
  const bool coloured = number == static_cast<size_t>(TextureId::kLevels);
  return Encode(row.levels ? Levels(row.paint(), coloured) : std::vector{row.paint()}, row.format, row.tiled);
}

}  // namespace

// Puts a table of records first and the textures' bytes behind it, in the order of TextureId. The
// table gets its full size at the start, so the data can be appended while the records are filled
// in.
std::vector<uint8_t> TextureSection() {
  constexpr size_t kCount = static_cast<size_t>(TextureId::kCount);
  std::vector<uint8_t> section(kCount * sizeof(TextureRecord));
  for (size_t i = 0; i < kCount; ++i) {
    const EncodedTexture texture = EncodeRow(i);
    TextureRecord record;
    std::copy(std::begin(texture.fetch), std::end(texture.fetch), record.fetch);
    constexpr uint32_t kFilters = 0x7Fu << 19;
    // Clears the bits that Encode set for linear filtering, so the font's letters aren't blurred.
    if (i == static_cast<size_t>(TextureId::kFont)) record.fetch[3] &= ~kFilters;
    // The offset counts from the start of the section and has to be taken before this texture's
    // bytes are appended.
    record.offset = static_cast<uint32_t>(section.size());
    record.size = static_cast<uint32_t>(texture.bytes.size());
    // Counts from the start of this texture's own bytes, not from the section's; 0 means that it
    // has no smaller levels.
    record.mips = texture.mips;
    std::memcpy(&section[i * sizeof record], &record, sizeof record);
    section.insert(section.end(), texture.bytes.begin(), texture.bytes.end());
  }
  return section;
}

}  // namespace title::image
