// Pixel shaders that write the console's render targets themselves, against a model of its render backend in doubles.
#include <algorithm>
#include <bit>
#include <cmath>
#include <random>

#include "guest_draw.h"

using namespace rex::graphics;

namespace {

using Color = std::array<double, 4>;

constexpr uint32_t kTargetWords = 4096;  // from one colour target to the next
// An index into kFormats. It lies in the first group of four, so it is also the number of the
// target that gets the mask.
constexpr size_t kWithoutRed = 1;        // the format whose red is kept by a mask

struct Format {
  // As the model reads it, 0x10 means two words a pixel, 0x20 clamps colour and 0x40 clamps alpha
  // before blending. So 0x75 has all three, while 0x43 clamps alpha alone.
  uint32_t word;  // as draws name it to the shader
  char kind;      // unorm, gamma, signed 16, half, 7e3, float
  std::array<int, 4> bits;
  double lowest, highest;  // of the colour; alpha is 0..1 where it is clamped

  bool Is64Bpp() const { return word & 0x10; }
};

// Taken four at a time, one to a target, and matched by index with kEquations. The number of rows
// must stay a multiple of four and equal in both tables.
const Format kFormats[] = {
    {0x60, 'u', {8, 8, 8, 8}, 0, 1},
    {0x61, 'g', {8, 8, 8, 8}, 0, 1},
    {0x62, 'u', {10, 10, 10, 2}, 0, 1},
    {0x6A, 'u', {10, 10, 10, 2}, 0, 1},
    {0x43, '7', {10, 10, 10, 2}, 0, 31.875},
    {0x4C, '7', {10, 10, 10, 2}, 0, 31.875},
    {0x64, 's', {16, 16, 0, 0}, -32, 32},
    {0x75, 's', {16, 16, 16, 16}, -32, 32},
    {0x06, 'h', {16, 16, 0, 0}, -65504, 65504},
    {0x17, 'h', {16, 16, 16, 16}, -65504, 65504},
    {0x0E, 'f', {32, 0, 0, 0}, -1e30, 1e30},
    {0x1F, 'f', {32, 32, 0, 0}, -1e30, 1e30},
};

// Exponent 0 means a denormal, without the implied leading one. With 7 mantissa bits and bias 3,
// 0x180 gives 128 * 2^-7 = 1 and 0x3FF gives 255 * 2^-3 = 31.875. The highest exponent counts as
// an ordinary one, so nothing decodes to infinity or NaN.
double DecodeSmallFloat(uint32_t code, int mantissa_bits, int bias) {
  const uint32_t exponent = code >> mantissa_bits, mantissa = code & ((1u << mantissa_bits) - 1);
  return exponent ? std::ldexp((1u << mantissa_bits) + mantissa, static_cast<int>(exponent) - bias - mantissa_bits)
                  : std::ldexp(mantissa, 1 - bias - mantissa_bits);
}

// The value of a code, and how far the next one lies from it.
std::pair<double, double> DecodeComponent(const Format& format, size_t component, uint32_t code) {
  const int bits = format.bits[component];
  const double codes = std::ldexp(1.0, bits) - 1;
  // Alpha is a plain unorm in the gamma, 7e3 and float formats too, so the component decides along
  // with the kind.
  switch (component == 3 && format.kind != 's' && format.kind != 'h' ? 'u' : format.kind) {
    case 'u':
      return {code / codes, 1 / codes};
    case 'g': {
      // Four straight segments with slopes 1, 2, 4 and 8, which meet at their ends: code 96 gives
      // 128, code 192 gives 512.
      const uint32_t linear = code < 64    ? code
                              : code < 96  ? 2 * code - 64
                              : code < 192 ? 4 * code - 256
                                           : 8 * code - 1024;
      // The integer quotient stretches the upper segments so that the top code reaches the full
      // value: 255 gives 1016 + 1016 / 128 = 1023. Neighbouring codes are at most 9 apart, 8 from
      // the slope and 1 from the quotient.
      return {(linear + (code < 96 ? 0 : linear / (code < 192 ? 256 : 128))) / 1023.0, 9 / 1023.0};
    }
    case 's':
      // Code -32768 would fall slightly under -32, so it shares the value of -32767.
      return {std::max(static_cast<int16_t>(code) * 32.0 / 32767, -32.0), 32.0 / 32767};
    case '7': {
      const double value = DecodeSmallFloat(code, 7, 3);
      // Within one exponent the codes lie at most value / 128 apart. Among denormals the distance
      // stays 2^-9, which is the lower bound here.
      return {value, std::max(value / 128, 1.0 / 512)};
    }
    case 'h': {
      const double value = DecodeSmallFloat(code & 0x7FFF, 10, 15);
      return {code >> 15 ? -value : value, std::max(value / 1024, 1e-7)};
    }
    default: {
      const auto value = std::bit_cast<float>(code);
      return {value, std::abs(value) * 1e-5 + 1e-6};
    }
  }
}

// No component crosses a word boundary in these formats, so one word is enough. For the third of
// four 16-bit components, the widths before it add up to 32, which selects bit 0 of the second
// word.
uint32_t CodeOf(const Format& format, size_t component, const uint32_t* sample) {
  int first_bit = 0;
  for (size_t i = 0; i < component; ++i) first_bit += format.bits[i];
  const int bits = format.bits[component];
  // Shifting 1u by 32 is undefined, hence the separate mask for whole words.
  return sample[first_bit / 32] >> first_bit % 32 & (bits == 32 ? ~0u : (1u << bits) - 1);
}

Color DecodeSample(const Format& format, const uint32_t* sample) {
  // A format without alpha blends as if its stored alpha were 1, which matters to the factors that
  // use destination alpha.
  Color color = {0, 0, 0, 1};
  for (size_t i = 0; i < 4; ++i) {
    if (format.bits[i]) color[i] = DecodeComponent(format, i, CodeOf(format, i, sample)).first;
  }
  return color;
}

struct Equation {
  uint32_t source, operation, destination;
  // Source takes bits 0 to 4, operation 5 to 7, destination starts at 8: {12, 4, 13} becomes 0x0C
  // | 0x80 | 0xD00 = 0xD8C. Colour goes to the low half of a target's word, alpha to the high
  // half.
  uint32_t Word() const { return source | operation << 5 | destination << 8; }
};

// Colour, then alpha. They go over all factors and operations.
const Equation kEquations[][2] = {
    {{1, 0, 0}, {1, 0, 0}},   {{6, 0, 7}, {6, 0, 7}},     {{4, 0, 5}, {4, 1, 10}},    {{8, 0, 9}, {9, 0, 8}},
    {{10, 1, 11}, {5, 0, 4}}, {{12, 4, 13}, {12, 4, 13}}, {{14, 0, 15}, {15, 0, 14}}, {{16, 0, 1}, {16, 0, 1}},
    {{0, 2, 0}, {0, 3, 0}},   {{1, 3, 1}, {1, 2, 1}},     {{0, 0, 6}, {0, 0, 0}},     {{1, 1, 1}, {0, 0, 1}},
};

double Clamp(double value, bool is_clamped, double lowest, double highest) {
  if (!is_clamped) return value;
  // std::clamp would let a NaN through, because its comparisons fail. An unclamped value keeps its
  // NaN.
  return std::isnan(value) ? 0 : std::clamp(value, lowest, highest);
}

double FactorOf(uint32_t factor, size_t component, const Color& source, const Color& destination,
                const Color& constant) {
  if (factor == 16) return std::min(source[3], 1 - destination[3]);
  if (factor < 4 || factor > 15) return 1;
  // Bits 2 and 3 choose the colour, bit 1 its alpha, bit 0 the complement. Factor 7 is 1 - source
  // alpha, and 9 is 1 - the destination's own component.
  const Color& color = factor < 8 ? source : factor < 12 ? destination : constant;
  const double value = factor & 2 ? color[3] : color[component];
  return factor & 1 ? 1 - value : value;
}

double Blend(const Format& format, const Equation& equation, size_t component, const Color& source,
             const Color& destination, const Color& constant) {
  const bool is_clamped = format.word & (component == 3 ? 0x40 : 0x20);
  const double lowest = component == 3 ? 0 : format.lowest, highest = component == 3 ? 1 : format.highest;
  if (equation.operation == 2) return std::min(source[component], destination[component]);
  if (equation.operation == 3) return std::max(source[component], destination[component]);
  const auto term = [&](double value, uint32_t factor) {
    // With factor 0 the term is exactly 0, whatever the value; multiplying an infinity by 0 would
    // give NaN.
    if (!factor) return 0.0;
    // The products are clamped one by one before they are combined. The combined value isn't
    // clamped here; the caller does that with the range of the format.
    return Clamp(value * FactorOf(factor, component, source, destination, constant), is_clamped, lowest, highest);
  };
  const double a = term(source[component], equation.source), b = term(destination[component], equation.destination);
  return equation.operation == 1 ? a - b : equation.operation == 4 ? b - a : a + b;
}

class EdramTest : public GuestDrawTest {
 protected:
  // With this flag set, Draw binds the edram member as a buffer and replaces its contents with
  // what the shader left there, instead of returning colours.
  EdramTest() { translator.edram_fragment_interlock = true; }
};

TEST_F(EdramTest, BlendsInEveryFormat) {
  std::mt19937 random(1);
  const auto number = [&](double lowest, double highest) {
    return std::uniform_real_distribution<float>(static_cast<float>(lowest), static_cast<float>(highest))(random);
  };
  for (size_t first = 0; first < std::size(kFormats); first += 4) {
    GuestDraw draw;
    draw.constants.edram_32bpp_tile_pitch_dwords_scaled = 1280;
    edram.resize(4 * kTargetWords);
    // The mask clears the top exponent bit of both halves in a word, so their magnitude stays
    // under 2.
    for (uint32_t& word : edram) word = static_cast<uint32_t>(random()) & 0xBFFFBFFF;  // no infinite halves
    std::vector<ProgramInput> inputs(64);
    Color constant = {0.25, 0.5, 0.75, 0.375};
    std::ranges::copy(constant, draw.constants.edram_blend_constant);
    for (size_t target = 0; target < 4; ++target) {
      const Format& format = kFormats[first + target];
      const auto& equations = kEquations[first + target];
      draw.constants.edram_rt_base_dwords_scaled[target] = static_cast<uint32_t>(target) * kTargetWords;
      draw.constants.edram_rt_format_flags[target] = format.word;
      draw.constants.edram_rt_blend_factors_ops[target] = equations[0].Word() | equations[1].Word() << 16;
      const float range[] = {static_cast<float>(format.lowest), 0, static_cast<float>(format.highest), 1};
      std::ranges::copy(range, draw.constants.edram_rt_clamp[target]);
      // Red is the low eight bits of this format; bits set here keep what the target held.
      if (first + target == kWithoutRed) draw.constants.edram_rt_keep_mask[0][2 * target] = 0xFF;
      // Random bits would also give NaNs and huge floats, which make a tolerance meaningless, so
      // these targets get ordinary numbers.
      if (format.kind == 'f') {
        for (uint32_t i = 0; i < kTargetWords; ++i) {
          edram[target * kTargetWords + i] = std::bit_cast<uint32_t>(number(-2, 2));
        }
      }
      for (ProgramInput& input : inputs) {
        for (float& component : input[target]) component = number(-0.5, 1.5);
      }
    }
    // Draw overwrites edram, so the destination colours have to be saved first.
    const std::vector<uint32_t> before = edram;
    RunPixelProgram("alloc colors\nexece\n max oC0, r0, r0\n max oC1, r1, r1\n max oC2, r2, r2\n max oC3, r3, r3\n",
                    inputs, draw);

    for (size_t target = 0; target < 4; ++target) {
      const Format& format = kFormats[first + target];
      for (size_t x = 0; x < inputs.size(); ++x) {
        // A tile is 80 words wide and the pitch is one tile. Pixel 39 of a 64-bit format ends at
        // word 79, pixel 40 starts at 1280 in the tile below, and pixel 63 at 1326.
        const size_t place = target * kTargetWords + (!format.Is64Bpp() ? x : x < 40 ? 2 * x : 1280 + 2 * (x - 40));
        const Color destination = DecodeSample(format, &before[place]);
        Color source, used_constant;
        for (size_t i = 0; i < 4; ++i) {
          const bool is_clamped = format.word & (i == 3 ? 0x40 : 0x20);
          const double lowest = i == 3 ? 0 : format.lowest, highest = i == 3 ? 1 : format.highest;
          source[i] = Clamp(inputs[x][target][i], is_clamped, lowest, highest);
          used_constant[i] = Clamp(constant[i], is_clamped, lowest, highest);
        }
        for (size_t i = 0; i < 4; ++i) {
          if (!format.bits[i]) continue;
          const uint32_t code = CodeOf(format, i, &edram[place]);
          if (first + target == kWithoutRed && i == 0) {
            EXPECT_EQ(code, CodeOf(format, i, &before[place]));
            continue;
          }
          const bool is_unorm = i == 3 && format.kind != 's' && format.kind != 'h';
          // Storing limits the result to the format's range even where blending itself was
          // unclamped, as with the 7e3 colours.
          const double expected =
              std::clamp(Blend(format, kEquations[first + target][i == 3], i, source, destination, used_constant),
                         is_unorm ? 0 : format.lowest, is_unorm ? 1 : format.highest);
          const auto [value, step] = DecodeComponent(format, i, code);
          // One step either way accepts both neighbouring codes, and the extra hundredth absorbs
          // rounding. The assertion ends the test at the first mismatch.
          ASSERT_NEAR(value, expected, step * 1.01)
              << "format " << format.word << ", component " << i << ", pixel " << x;
        }
      }
    }
  }
}

// One pixel at depth 0.5, over what its first sample held before.
struct DepthCase {
  const char* name;
  uint32_t flags;  // besides the test itself
  // In bytes from the lowest: 0xFF0F17 is reference 0x17, read mask 0x0F and write mask 0xFF.
  uint32_t masks;  // stencil reference, read and write mask
  // The comparison is in the low three bits, followed by three bits each for the operation on
  // stencil failure, on a pass and on depth failure.
  uint32_t functions;
  // Depth in the upper 24 bits, stencil in the low byte. A depth of 0.5 is 0x800000 as unorm and
  // 0xE00000 as a 24-bit float.
  uint32_t before, after;
  bool is_drawn;
  const char* shader = "alloc colors\nexece\n max oC0, c0, c0";
};

TEST_F(EdramTest, TestsDepthAndStencil) {
  using namespace system_flags;
  constexpr uint32_t kLess = kEdramDepthPassIfLess, kEqual = kLess << 1, kGreater = kLess << 2;
  constexpr uint32_t kWriteLess = kLess | kEdramDepthWrite | kEdramEarlyWrite;
  // The last three are the lowest bits of the operation fields, so a factor puts an operation in
  // place: 5 * kOnPass inverts on a pass. That turns 0x5A into 0xA5, but under write mask 0x0F
  // only the low half is stored, which leaves 0x55.
  constexpr uint32_t kAllPass = 7, kKeepAll = 0, kOnFail = 8, kOnPass = 64, kOnDepthFail = 512;
  const DepthCase cases[] = {
      {"writes a smaller depth", kWriteLess, 0, 0, 0x90000012, 0x80000012, true},
      {"without writing", kLess, 0, 0, 0x90000012, 0x90000012, true},
      {"fails", kWriteLess, 0, 0, 0x70000012, 0x70000012, false},
      {"equal", kEqual | kEdramDepthWrite, 0, 0, 0x80000012, 0x80000012, true},
      {"greater", kGreater | kEdramDepthWrite, 0, 0, 0x10000000, 0x80000000, true},
      {"24-bit float", kGreater | kEdramDepthWrite | kDepthFloat24, 0, 0, 0x10000000, 0xE0000000, true},
      {"inverts half of the stencil value", kWriteLess | kEdramStencilTest, 0x0FFF00, kAllPass | 5 * kOnPass,
       0x9000005A, 0x80000055, true},
      {"counts where the depth fails", kWriteLess | kEdramStencilTest, 0xFFFF00, kAllPass | 3 * kOnDepthFail,
       0x700000FF, 0x700000FF, false},
      {"wraps", kWriteLess | kEdramStencilTest, 0xFFFF00, kAllPass | 6 * kOnDepthFail, 0x700000FF, 0x70000000, false},
      {"replaces where the stencil test fails", kWriteLess | kEdramStencilTest, 0xFFFF07, 2 | 2 * kOnFail, 0x90000003,
       0x90000007, false},
      {"compares what the mask shows", kWriteLess | kEdramStencilTest, 0xFF0F17, 2 | kKeepAll, 0x90000027, 0x80000027,
       true},
      {"a killed pixel leaves no trace", kWriteLess, 0, 0, 0x90000012, 0x90000012, false,
       "exec\n kill_eq r0, c0, c0\nalloc colors\nexece\n max oC0, c0, c0"},
      {"one that could be writes late", kWriteLess, 0, 0, 0x90000012, 0x80000012, true,
       "exec\n kill_ne r0, c0, c0\nalloc colors\nexece\n max oC0, c0, c0"},
      {"the shader's depth", kWriteLess, 0, 0, 0x90000012, 0x40000012, true,
       "alloc colors\nexece\n max oC0, c0, c0\n maxs oDepth.x, c1.xx"},
  };
  for (const DepthCase& row : cases) {
    GuestDraw draw;
    draw.vertex = std::string(kFullScreenVertices) + "exece\n";
    // The vertices have z = 0 and w = 1, so the offset alone makes the depth 0.5.
    draw.constants.ndc_offset[2] = 0.5f;
    draw.pixel = row.shader;
    draw.pixel_constants[0].fill(1);
    draw.pixel_constants[1].fill(0.25f);
    draw.constants.flags |= kEdramDepthStencil | row.flags;
    draw.constants.edram_stencil_front[0] = draw.constants.edram_stencil_back[0] = row.masks;
    draw.constants.edram_stencil_front[1] = draw.constants.edram_stencil_back[1] = row.functions;
    draw.constants.edram_rt_base_dwords_scaled[0] = kTargetWords;
    draw.constants.edram_rt_format_flags[0] = 0x60;
    // Source factor 1, addition and destination factor 0, for colour and alpha alike: the new
    // colour replaces the old.
    draw.constants.edram_rt_blend_factors_ops[0] = 0x00010001;
    edram.assign(2 * kTargetWords, 0);
    edram[40] = row.before;  // depth has the halves of its tiles exchanged
    Draw(draw);
    EXPECT_EQ(edram[40], row.after) << row.name;
    EXPECT_EQ(edram[kTargetWords], row.is_drawn ? 0xFFFFFFFF : 0) << row.name;
  }
}

// Four samples lie in a block of 2 x 2 words; a pixel of two tiles further down lies behind two rows of tiles.
TEST_F(EdramTest, FindsSamples) {
  GuestDraw draw;
  draw.vertex = std::string(kFullScreenVertices) + "exece\n";
  draw.pixel = "exec\n kill_ne r1, r0, c0\nalloc colors\nexece\n max oC0, c1, c1";
  draw.pixel_modification.param_gen_enable = 1;
  draw.pixel_constants[0] = {41, 17, 0, 0};  // of the only pixel that stays
  draw.pixel_constants[1].fill(1);
  draw.width = 64;
  draw.height = 32;
  draw.constants.edram_rt_format_flags[0] = 0x60;
  draw.constants.edram_rt_blend_factors_ops[0] = 0x00010001;
  draw.constants.edram_32bpp_tile_pitch_dwords_scaled = 2 * 1280;
  for (const uint32_t samples_log2 : {0u, 2u}) {
    draw.sample_count = 1u << samples_log2;
    // Assigned as a whole, so the sample count of the previous pass doesn't linger; the first two
    // flags repeat the defaults of GuestDraw.
    draw.constants.flags = system_flags::kPositionHasW | 7u << system_flags::kAlphaTestShift |
                           samples_log2 << system_flags::kMsaaSamplesShift;
    edram.assign(16384, 0);
    Draw(draw);
    std::vector<size_t> written;
    for (size_t i = 0; i < edram.size(); ++i) {
      if (edram[i]) written.push_back(i);
    }
    // (41, 17): row 1 of the second row of tiles. (82, 34): column 2 of the second tile, row 2 of the third row.
    const size_t first = samples_log2 ? 2 * 2560 + 1280 + 2 * 80 + 2 : 2560 + 80 + 41;
    // That is word 2681 with one sample and 6562 with four. The second row of the block lies 80
    // words on, the width of a tile.
    const std::vector<size_t> expected =
        samples_log2 ? std::vector{first, first + 1, first + 80, first + 81} : std::vector{first};
    EXPECT_EQ(written, expected);
  }
}

// Codes of the small floating-point formats: limits, denormals, and values between two codes, which take the even one.
TEST_F(EdramTest, RoundsSmallFloats) {
  using namespace system_flags;
  // Codes just above 1 are 2^-7 apart, so 1 + 2^-8 lies between 0x180 and 0x181 and goes to the
  // even 0x180, while 1 + 3 * 2^-8 goes up to 0x182. 0.25 - 2^-10 is 127.5 denormal steps and
  // rounds up into the first normal code, 0x080.
  const std::pair<float, uint32_t> colors[] = {{31.875f, 0x3FF},
                                               {40, 0x3FF},
                                               {NAN, 0},
                                               {-1, 0},
                                               {0.25f, 0x080},
                                               {0.125f, 0x040},
                                               {1, 0x180},
                                               {0x1p-9f, 1},
                                               {0x1p-10f, 0},
                                               {0x3p-10f, 2},
                                               {1 + 0x1p-8f, 0x180},
                                               {1 + 0x3p-8f, 0x182},
                                               {0.25f - 0x1p-10f, 0x080}};
  // These have 4 exponent bits above 20 mantissa bits. At 0.5 the codes are 2^-21 apart, so 0.5 +
  // 3 * 2^-22 is one and a half steps up and takes the even 0xE00002. A depth above 1 is stored as
  // 1.
  const std::pair<float, uint32_t> depths[] = {
      {1, 0xF00000},   {0.5f, 0xE00000}, {0x1p-14f, 0x100000},        {0x1p-15f, 0x080000},
      {0x1p-34f, 1},   {0x1p-35f, 0},    {0.5f + 0x1p-22f, 0xE00000}, {0.5f + 0x3p-22f, 0xE00002},
      {1.5f, 0xF00000}};
  GuestDraw draw;
  // Less, equal and greater together let the depths pass whatever the buffer holds.
  draw.constants.flags |= kEdramDepthStencil | 7 * kEdramDepthPassIfLess | kEdramDepthWrite | kDepthFloat24;
  draw.constants.edram_rt_base_dwords_scaled[0] = kTargetWords;
  draw.constants.edram_rt_format_flags[0] = 0x43;
  draw.constants.edram_rt_blend_factors_ops[0] = 0x00010001;
  edram.assign(2 * kTargetWords, 0);
  std::vector<ProgramInput> inputs(std::size(colors));
  for (size_t i = 0; i < inputs.size(); ++i) {
    inputs[i][0].fill(colors[i].first);
    // There are fewer depths than colours; the remaining pixels get 0 and their depth isn't
    // checked.
    inputs[i][1].fill(i < std::size(depths) ? depths[i].first : 0);
  }
  RunPixelProgram("alloc colors\nexece\n max oC0, r0, r0\n maxs oDepth.x, r1.xx\n", inputs, draw);
  for (size_t i = 0; i < std::size(colors); ++i) {
    EXPECT_EQ(edram[kTargetWords + i] & 0x3FF, colors[i].second) << colors[i].first;
    EXPECT_EQ(edram[kTargetWords + i] >> 20 & 0x3FF, colors[i].second) << colors[i].first;
  }
  // The row starts at word 40 because of the exchanged halves, and these few pixels stay within
  // that half. The shift removes the stencil byte.
  for (size_t i = 0; i < std::size(depths); ++i) EXPECT_EQ(edram[40 + i] >> 8, depths[i].second) << depths[i].first;
}

}  // namespace
