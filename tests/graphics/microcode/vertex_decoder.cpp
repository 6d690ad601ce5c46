/*
 * Turns the raw words of a vertex into four floats. A table lists the component widths of each
 * format and how their bits are to be read. DecodeVertex walks through these widths, cuts out the
 * bits and hands them to the conversion for halves or integers, or takes them as a float.
 * SwapBytes is a separate step that has to come first, since decoding expects words in their right
 * order.
 */
#include "tests/graphics/microcode/vertex_decoder.h"

#include <algorithm>
#include <bit>
#include <cmath>

namespace rex::graphics {
namespace {

enum class Kind { kInteger, kHalf, kFloat };

// Unused widths are 0 and stand at the end, where the decoding loop stops. The widths of a format
// add up to whole words, and no component crosses from one word into the next.
struct Format {
  uint32_t number;
  Kind kind;
  std::array<uint8_t, 4> widths;  // from the lowest bit of the first word on
};

constexpr Format kFormats[] = {
    {VertexFetchInfo::k_8_8_8_8, Kind::kInteger, {8, 8, 8, 8}},
    {VertexFetchInfo::k_2_10_10_10, Kind::kInteger, {10, 10, 10, 2}},
    {VertexFetchInfo::k_10_11_11, Kind::kInteger, {11, 11, 10}},
    {VertexFetchInfo::k_11_11_10, Kind::kInteger, {10, 11, 11}},
    {VertexFetchInfo::k_16_16, Kind::kInteger, {16, 16}},
    {VertexFetchInfo::k_16_16_16_16, Kind::kInteger, {16, 16, 16, 16}},
    {VertexFetchInfo::k_16_16_FLOAT, Kind::kHalf, {16, 16}},
    {VertexFetchInfo::k_16_16_16_16_FLOAT, Kind::kHalf, {16, 16, 16, 16}},
    {VertexFetchInfo::k_32, Kind::kInteger, {32}},
    {VertexFetchInfo::k_32_32, Kind::kInteger, {32, 32}},
    {VertexFetchInfo::k_32_32_32_32, Kind::kInteger, {32, 32, 32, 32}},
    {VertexFetchInfo::k_32_FLOAT, Kind::kFloat, {32}},
    {VertexFetchInfo::k_32_32_FLOAT, Kind::kFloat, {32, 32}},
    {VertexFetchInfo::k_32_32_32_32_FLOAT, Kind::kFloat, {32, 32, 32, 32}},
    {VertexFetchInfo::k_32_32_32_FLOAT, Kind::kFloat, {32, 32, 32}},
};

const Format* FormatOf(uint32_t number) {
  // Searching an array gives a plain pointer, so a found entry can be returned as it is.
  const auto found = std::ranges::find(kFormats, number, &Format::number);
  return found == std::end(kFormats) ? nullptr : found;
}

float FromHalf(uint32_t half) {
  const float sign = half & 0x8000 ? -1.0f : 1.0f;
  const int exponent = half >> 10 & 0x1F;
  const float fraction = static_cast<float>(half & 0x3FF);
  if (exponent == 0x1F) return sign * (fraction == 0 ? INFINITY : NAN);
  // With exponent 0 there is no hidden bit, so 0x0001 is 2^-24. Otherwise 1024 is that bit: 0x3C00
  // has exponent 15 and gives 1024 * 2^-10 = 1.
  return sign * (exponent == 0 ? std::ldexp(fraction, -24) : std::ldexp(1024 + fraction, exponent - 25));
}

float FromInteger(const VertexFetchInfo& fetch, uint32_t bits, int width) {
  // Moving the sign bit to bit 31 and back fills the upper bits with it: ten bits of 0x3FF become
  // -1. The width must not be 0, as a shift by 32 is undefined.
  const float value = fetch.is_signed ? static_cast<float>(static_cast<int32_t>(bits << (32 - width)) >> (32 - width))
                                      : static_cast<float>(bits);
  if (fetch.is_integer) return value;
  // Whole words are divided by a power of two, the others by their largest value.
  const double largest = std::ldexp(1.0, fetch.is_signed ? width - 1 : width) - (width == 32 ? 0 : 1);
  if (!fetch.is_signed) return value * static_cast<float>(1 / largest);
  if (fetch.signed_fraction_mode == 0) {
    const float fraction = value * static_cast<float>(1 / largest);
    // Eight bits reach from -128 to 127 and are divided by 127, so -128 would fall just below -1.
    // With 32 bits the lowest value is exactly -1.
    return width == 32 ? fraction : std::max(fraction, -1.0f);
  }
  // For eight bits this is 1 / 127.5, so -128 gives -1, 127 gives 1, and 0 gives about 0.004
  // instead of 0.
  const float factor = static_cast<float>(1 / (width == 32 ? largest : largest + 0.5));
  return value * factor + 0.5f * factor;  // the values lie evenly around 0
}

}  // namespace

uint32_t VertexWordCount(uint32_t data_format) {
  const Format* format = FormatOf(data_format);
  uint32_t bits = 0;
  if (format) {
    for (const uint32_t width : format->widths) bits += width;
  }
  return bits / 32;
}

// 0x12345678 becomes 0x34127856 in mode 1, 0x78563412 in mode 2 and 0x56781234 in mode 3.
uint32_t SwapBytes(uint32_t word, uint32_t endian_mode) {
  const uint32_t b0 = word & 0xFF, b1 = word >> 8 & 0xFF, b2 = word >> 16 & 0xFF, b3 = word >> 24;
  switch (endian_mode) {
    case 1:
      return b1 | b0 << 8 | b3 << 16 | b2 << 24;
    case 2:
      return b3 | b2 << 8 | b1 << 16 | b0 << 24;
    case 3:
      return b2 | b3 << 8 | b0 << 16 | b1 << 24;
    default:
      return word;
  }
}

std::array<float, 4> DecodeVertex(const VertexFetchInfo& fetch, const std::array<uint32_t, 4>& words) {
  std::array<float, 4> value = {};
  const Format* format = FormatOf(fetch.data_format);
  int place = 0;
  for (int k = 0; format && k < 4 && format->widths[k] > 0; ++k) {
    const int width = format->widths[k];
    // The mask is made in 64 bits because a width of 32 would shift a 32-bit 1 out of range.
    const uint32_t bits = words[place / 32] >> place % 32 & static_cast<uint32_t>((uint64_t{1} << width) - 1);
    place += width;
    value[k] = format->kind == Kind::kFloat  ? std::bit_cast<float>(bits)
               : format->kind == Kind::kHalf ? FromHalf(bits)
                                             : FromInteger(fetch, bits, width);
    // The exponent applies to floats and unscaled integers as well.
    value[k] = std::ldexp(value[k], fetch.exp_adjust);
  }
  return value;
}

}  // namespace rex::graphics
