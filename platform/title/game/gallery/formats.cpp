// The formats that vertices come in: the same two colours in each.
#include "platform/title/game/gallery/objects.h"
#include "platform/title/game/gallery/pages.h"

#include <algorithm>
#include <bit>
#include <cmath>

namespace title::gallery {
namespace {

constexpr uint32_t kQuads = 13, kTwoFloats = 37;

// How a format keeps its components: their bits, from the lowest of the first word on.
enum class Kind : uint8_t { kWhole, kHalf, kFloat };
struct Format {
  std::string_view name;
  uint32_t number;
  Kind kind;
  // From the lowest bit up, while the names of packed formats count from the highest; a 0 ends the
  // list.
  std::array<uint8_t, 4> bits;
};
constexpr Format kFormats[] = {
    {"8 8 8 8", 6, Kind::kWhole, {8, 8, 8, 8}},
    {"2 10 10 10", 7, Kind::kWhole, {10, 10, 10, 2}},
    {"10 11 11", 16, Kind::kWhole, {11, 11, 10}},
    {"11 11 10", 17, Kind::kWhole, {10, 11, 11}},
    {"16 16", 25, Kind::kWhole, {16, 16}},
    {"16 16 16 16", 26, Kind::kWhole, {16, 16, 16, 16}},
    {"2 HALVES", 31, Kind::kHalf, {16, 16}},
    {"4 HALVES", 32, Kind::kHalf, {16, 16, 16, 16}},
    {"32", 33, Kind::kWhole, {32}},
    {"32 32", 34, Kind::kWhole, {32, 32}},
    {"32 32 32 32", 35, Kind::kWhole, {32, 32, 32, 32}},
    {"1 FLOAT", 36, Kind::kFloat, {32}},
    {"2 FLOATS", 37, Kind::kFloat, {32, 32}},
    {"4 FLOATS", 38, Kind::kFloat, {32, 32, 32, 32}},
    {"3 FLOATS", 57, Kind::kFloat, {32, 32, 32}},
};

uint32_t HalfOf(float value) {  // of a number from 2^-14 to 65504
  // Adding 0x1000 rounds to the nearest of the 10 fraction bits that remain after the shift; 112
  // is the difference between the exponent biases, 127 and 15. 0.25 is 0x3E800000 and becomes
  // 0x3400. Zero has no such exponent and would wrap, so it is handled apart.
  const uint32_t bits = std::bit_cast<uint32_t>(value) + 0x1000;
  return value == 0 ? 0 : (bits >> 13) - (112 << 10);
}

uint32_t Encode(float value, Kind kind, uint32_t bits) {
  if (kind == Kind::kFloat) return std::bit_cast<uint32_t>(value);
  if (kind == Kind::kHalf) return HalfOf(value);
  // Scales 0 to 1 onto the full range: 0.25 in 8 bits is 63.75, so 64. Doubles are needed because
  // a float cannot hold 2^32 - 1.
  return static_cast<uint32_t>(std::llround(static_cast<double>(value) * static_cast<double>((1ull << bits) - 1)));
}

std::vector<uint32_t> Encode(const Colour& colour, const Format& format) {
  std::vector<uint32_t> words;
  const float parts[] = {colour.red, colour.green, colour.blue, 1};
  // Starting at 32 makes the first component open a word. Components must fill a word exactly, as
  // the next one opens only at 32.
  uint32_t place = 32;  // in the last word
  for (size_t i = 0; i < 4 && format.bits[i]; ++i) {
    if (place == 32) words.push_back(0), place = 0;
    // In 2 10 10 10 the first colour becomes 1023, 256, 512 and 3, together 0xE00403FF.
    words.back() |= Encode(parts[i], format.kind, format.bits[i]) << place;
    place += format.bits[i];
  }
  return words;
}

constexpr Colour kColours[] = {{1, 0.25f, 0.5f}, {0.25f, 0.75f, 0.5f}};

void DrawFormat(Frame& frame, size_t cell, const Format& format) {
  // The colour starts at word 2, behind the two floats of the position.
  d3d::VertexDeclaration& declaration = UseDeclaration(frame, cell, {{0, 0, kTwoFloats}, {0, 2, format.number}});
  frame.Call(d3d::SetVertexDeclaration, kDevice, AddressOf(frame.base, &declaration));
  const Area area = PictureArea(cell);
  uint32_t stride = 0;
  U32* const first = &At<U32>(frame.base, kVertexScratch);
  U32* word = first;
  for (uint32_t half = 0; half < 2; ++half) {
    const std::vector<uint32_t> colour = Encode(kColours[half], format);
    // In bytes: 12 for a colour of one word, 24 for one of four.
    stride = static_cast<uint32_t>(2 + colour.size()) * 4;
    const float left = area.x + area.width / 2 * static_cast<float>(half), right = left + area.width / 2;
    for (const auto& [x, y] :
         {std::pair(left, area.y), {right, area.y}, {right, area.y + area.height}, {left, area.y + area.height}}) {
      *word++ = std::bit_cast<uint32_t>(x);
      *word++ = std::bit_cast<uint32_t>(y);
      for (const uint32_t part : colour) *word++ = part;
    }
  }
  frame.Call(d3d::DrawVerticesUP, kDevice, kQuads, 8, kVertexScratch, stride);
}

void DrawFormats(Frame& frame) {
  size_t cell = 0;
  {
    // Draws nothing itself; its constructor sets the blending and the screen constants for the
    // draws below, so it must come before the vertex shader is replaced.
    const Canvas canvas(frame);
    SetShaders(frame, ShaderId::kFormatVertex, ShaderId::kSpritePixel);
    SetTexture(frame, 0, TextureId::kWhite);
    for (const Format& format : kFormats) DrawFormat(frame, cell++, format);
  }
  for (cell = 0; cell < std::size(kFormats); ++cell) {
    const auto& bits = kFormats[cell].bits;
    // Components that a format lacks read as 0, so 16 16 shows {1, 0.25, 0} for the first colour.
    const auto seen = [&](const Colour& colour) {
      return Colour{colour.red, bits[1] ? colour.green : 0, bits[2] ? colour.blue : 0};
    };
    ExpectColours(frame, cell, {seen(kColours[0]), seen(kColours[1])});
    NameCell(frame, cell, kFormats[cell].name);
  }
}

}  // namespace

const Page kFormatsPage = {"VERTEX FORMATS", DrawFormats};

}  // namespace title::gallery
