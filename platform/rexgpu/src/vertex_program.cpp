/*
 * Interprets Xenos microcode one instruction at a time for a single vertex, and inspects pixel
 * shaders without running them. Each call of VertexProgram::Run makes a new Run, whose
 * temporaries, address register and last scalar carry values from one instruction to the next.
 * Fetches bring vertex data from the console's memory into temporaries; arithmetic combines
 * temporaries with constants and writes either temporaries or the exported result. An instruction
 * that isn't supported makes its step return false, and the vertex then has no result.
 */
#include "vertex_program.h"

#include <algorithm>
#include <cmath>
#include <cstring>

#include "microcode_walk.h"

namespace rexgpu {
namespace {

// The width must stay below 32, as the shift would be undefined; Read takes whole words without
// it. Bits(0xABCD, 4, 8) is 0xBC.
constexpr uint32_t Bits(uint32_t word, uint32_t first, uint32_t width) { return word >> first & ((1u << width) - 1); }

// How a format keeps its components: their bits, from the lowest of the first word on.
enum class Kind : uint8_t { kWhole, kHalf, kFloat };
// A width of 0 ends the list of components. The widths fill each 32-bit word exactly, so no
// component crosses into the next one, which Read depends on.
struct FetchFormat {
  uint32_t number;
  Kind kind;
  std::array<uint8_t, 4> bits;
};
constexpr FetchFormat kFetchFormats[] = {
    {6, Kind::kWhole, {8, 8, 8, 8}},  {7, Kind::kWhole, {10, 10, 10, 2}},   {16, Kind::kWhole, {11, 11, 10}},
    {17, Kind::kWhole, {10, 11, 11}}, {25, Kind::kWhole, {16, 16}},         {26, Kind::kWhole, {16, 16, 16, 16}},
    {31, Kind::kHalf, {16, 16}},      {32, Kind::kHalf, {16, 16, 16, 16}},  {33, Kind::kWhole, {32}},
    {34, Kind::kWhole, {32, 32}},     {35, Kind::kWhole, {32, 32, 32, 32}}, {36, Kind::kFloat, {32}},
    {37, Kind::kFloat, {32, 32}},     {38, Kind::kFloat, {32, 32, 32, 32}}, {57, Kind::kFloat, {32, 32, 32}},
};

// The exponent's bias of 15 and the ten fraction bits give the 25: 0x3C00 is 1024 * 2^(15 - 25) =
// 1. Exponent 31 is an ordinary number here, not infinity or NaN, so 0x7C00 gives 65536.
float FromHalf(uint32_t half) {
  const float magnitude =
      half & 0x7C00 ? std::ldexp(static_cast<float>((half & 0x3FF) | 0x400), static_cast<int>(half >> 10 & 31) - 25)
                    : std::ldexp(static_cast<float>(half & 0x3FF), -24);
  return half & 0x8000 ? -magnitude : magnitude;
}

// A whole number of so many bits, as a part of the largest one unless it is wanted as it is.
float FromWhole(uint32_t bits, uint32_t width, bool is_signed, bool is_integer) {
  // In double, because a float can't hold 2^32 - 1 exactly.
  const double largest = std::exp2(is_signed ? width - 1 : width) - 1;
  // Shifting up and back down extends the sign: 0x80 of width 8 becomes -128. Divided by 127 that
  // lies just below -1, hence the lower limit in the next step.
  const double value =
      is_signed ? static_cast<int32_t>(bits << (32 - width)) >> (32 - width) : static_cast<double>(bits);
  return static_cast<float>(is_integer ? value : std::max(value / largest, -1.0));
}

float AsFloat(uint32_t bits) {
  float value;
  std::memcpy(&value, &bits, sizeof value);
  return value;
}

// One vertex on its way through the program.
class Run {
 public:
  // The program finds its vertex number in the first component of temporary 0, as a float; whole
  // numbers are exact up to 2^24.
  Run(uint32_t vertex, const RegisterFile& registers, const uint8_t* memory) : registers_(registers), memory_(memory) {
    temporaries_[0][0] = static_cast<float>(vertex);
  }

  bool Step(const MicrocodeInstruction& instruction) {
    return instruction.fetch ? Fetch(instruction.words) : Calculate(instruction.words);
  }
  VertexResult result;

 private:
  // Vertex fetches.

  bool Fetch(const uint32_t* w) {
    // Opcode 0 is the vertex fetch; any other kind of fetch ends the run without a result.
    if (Bits(w[0], 0, 5) != 0 || Bits(w[1], 31, 1)) return false;
    const bool mini = Bits(w[1], 30, 1);
    // A mini fetch takes the slot, the index register and the stride from the last full fetch, so
    // those words are kept between instructions. Offset, format, target and selectors come from
    // its own words.
    if (!mini) std::memcpy(full_fetch_, w, sizeof full_fetch_);
    const uint32_t* full = full_fetch_;
    // Three vertex buffers share one six-word group of fetch constants, two words each: group 31,
    // buffer 2 is slot 95, at register 0x4800 + 190.
    const uint32_t slot = Bits(full[0], 20, 5) * 3 + Bits(full[0], 25, 2);
    const uint32_t constant = registers_[kFetchConstants + 2 * slot], size = registers_[kFetchConstants + 2 * slot + 1];
    const auto index = static_cast<uint32_t>(temporaries_[Bits(full[0], 5, 6)][Bits(full[0], 30, 2)]);
    // Vertex 3 with a stride of 5 words and an offset of 2 starts at word 17, which is byte 68.
    const uint32_t offset = index * Bits(full[2], 0, 8) + Bits(w[2], 8, 23);  // in words
    const auto* const format = std::ranges::find(kFetchFormats, Bits(w[1], 16, 6), &FetchFormat::number);
    if (format == std::end(kFetchFormats)) return false;
    const Float4 value = Read((constant & ~3u) + 4 * offset, size, 4 * offset, *format, w[1]);
    Float4& target = temporaries_[Bits(w[0], 12, 6)];
    for (uint32_t k = 0; k < 4; ++k) {
      // Selectors 0 to 3 pick a component that was read, 5 writes one, 7 leaves the target's
      // component as it was, and 4 and 6 write zero.
      const uint32_t select = Bits(w[1], 3 * k, 3);
      if (select != 7) target[k] = select < 4 ? value[select] : select == 5 ? 1.0f : 0.0f;
    }
    return true;
  }

  // `size` is the second word of the fetch constant: the buffer's bytes, and the order of those in a word.
  Float4 Read(uint32_t address, uint32_t size, uint32_t offset, const FetchFormat& format, uint32_t flags) const {
    constexpr uint32_t kReversed = 2;
    // Components that the format lacks keep these values, so a position of three floats gets w =
    // 1.
    Float4 value = {0, 0, 0, 1};
    // Starting with a used-up word makes the first component load one.
    uint32_t word = 0, place = 32;
    for (size_t k = 0; k < 4 && format.bits[k]; ++k) {
      if (place == 32) {
        // One missing word discards the components already read too. With 64 bytes, the word at
        // offset 60 is still read and the one at 64 is not.
        if (offset + 4 > (size & 0x3FFFFFC)) return {0, 0, 0, 1};  // behind the buffer's end
        // The mask keeps the read word-aligned and inside the 512 MB of physical memory, which
        // memory_ must cover.
        std::memcpy(&word, memory_ + (address & 0x1FFFFFFC), sizeof word);
        if ((size & 3) == kReversed) word = __builtin_bswap32(word);
        address += 4, offset += 4, place = 0;
      }
      const uint32_t width = format.bits[k], bits = width == 32 ? word : Bits(word, place, width);
      place += width;
      value[k] = format.kind == Kind::kFloat  ? AsFloat(bits)
                 : format.kind == Kind::kHalf ? FromHalf(bits)
                                              : FromWhole(bits, width, Bits(flags, 12, 1), Bits(flags, 13, 1));
    }
    return value;
  }

  // Arithmetic.

  Float4 Source(const uint32_t* w, uint32_t number) const {  // 0 to 2
    // Operand 0 has the highest of the three bytes in both words, operand 2 the lowest.
    const uint32_t byte = Bits(w[2], 16 - 8 * number, 8), swizzle = Bits(w[1], 16 - 8 * number, 8);
    const bool temporary = Bits(w[2], 31 - number, 1), negated = Bits(w[1], 26 - number, 1);
    // A temporary has this flag in its own byte, above the six bits of its number; constants share
    // one flag for the whole instruction.
    const bool absolute = temporary ? byte & 0x80 : Bits(w[0], 7, 1);
    // The sum wraps within the 256 constants, so a negative address works: constant 4 with address
    // -2 reads constant 2.
    const uint32_t constant = temporary ? 0 : (byte + RelativeAddress(w, number)) & 0xFF;
    Float4 value;
    for (uint32_t k = 0; k < 4; ++k) {
      // A selector is a distance from the component's own place, not an absolute number: swizzle 0
      // leaves the order alone, and 0x6C spreads x over all four.
      const uint32_t component = (Bits(swizzle, 2 * k, 2) + k) & 3;
      value[k] = temporary ? temporaries_[byte & 63][component]
                           : AsFloat(registers_[kVertexConstants + 4 * constant + component]);
      // Absolute value comes before negation, so both flags together give -|x|.
      if (absolute) value[k] = std::abs(value[k]);
      if (negated) value[k] = -value[k];
    }
    return value;
  }

  // The first constant of an instruction has a flag of its own, the others share one.
  uint32_t RelativeAddress(const uint32_t* w, uint32_t number) const {
    bool first = true;
    // Stays true while the operands before this one are temporaries. With a temporary first and
    // constants after it, operand 1 uses bit 31 and operand 2 bit 30.
    for (uint32_t earlier = 0; earlier < number; ++earlier) first &= Bits(w[2], 31 - earlier, 1) == 1;
    return Bits(w[1], first ? 31 : 30, 1) ? static_cast<uint32_t>(address_) : 0;
  }

  bool Calculate(const uint32_t* w) {
    // Either relative flag with bit 29 clear asks for the loop index instead of the address
    // register.
    const bool relative_to_loop = Bits(w[1], 30, 2) && !Bits(w[1], 29, 1);
    if (Bits(w[1], 28, 1) || Bits(w[0], 6, 1) || relative_to_loop) return false;  // predicates and loops
    constexpr uint32_t kSetAddress = 29;
    const float wanted_address = Source(w, 0)[3];
    Float4 vector{};
    // Starts as the last result, which the retaining opcode leaves in place.
    float scalar = previous_scalar_;
    // Both halves read their operands before Store writes anything, so an instruction may
    // overwrite its own sources and neither half sees the other's result.
    if (!CalculateVector(Bits(w[2], 24, 5), Source(w, 0), Source(w, 1), Source(w, 2), vector)) return false;
    const Float4 third = Source(w, 2);
    // A scalar part reads the last selector and the first one.
    if (!CalculateScalar(Bits(w[0], 26, 6), third[3], third[0], scalar)) return false;
    // Kept before the clamp below, so a later instruction sees the unclamped value.
    previous_scalar_ = scalar;
    // The new address counts from the next instruction on, as this one's operands are already
    // read. Halves round upwards: 2.5 gives 3 and -2.5 gives -2.
    if (Bits(w[2], 24, 5) == kSetAddress)
      address_ = static_cast<int32_t>(std::floor(std::clamp(wanted_address, -256.0f, 255.0f) + 0.5f));
    if (Bits(w[0], 24, 1)) {
      // fmax prefers a number to a NaN, so a NaN becomes 0.
      for (float& value : vector) value = std::fmin(std::fmax(value, 0.0f), 1.0f);
    }
    if (Bits(w[0], 25, 1)) scalar = std::fmin(std::fmax(scalar, 0.0f), 1.0f);
    Store(w[0], vector, scalar);
    return true;
  }

  void Store(uint32_t w0, const Float4& vector, float scalar) {
    const uint32_t vector_mask = Bits(w0, 16, 4), scalar_mask = Bits(w0, 20, 4), target = Bits(w0, 0, 6);
    if (!Bits(w0, 15, 1)) {
      for (uint32_t k = 0; k < 4; ++k) {
        // When both halves write the same component of one temporary, the scalar wins, being
        // stored second.
        if (vector_mask >> k & 1) temporaries_[target][k] = vector[k];
        if (scalar_mask >> k & 1) temporaries_[Bits(w0, 8, 6)][k] = scalar;
      }
      return;
    }
    constexpr uint32_t kPosition = 62;
    // Exports to other targets are dropped without failing the run.
    Float4* const exported = target == kPosition ? &result.position
                             : target < 2        ? &result.interpolators[target]
                                                 : nullptr;
    for (uint32_t k = 0; exported && k < 4; ++k) {
      // The two masks together encode constants: set in both means 1, set in neither means 0 if
      // bit 14 is set and otherwise unchanged. Masks 7 and 8 take xyz from the vector and w from
      // the scalar.
      const bool from_vector = vector_mask >> k & 1, from_scalar = scalar_mask >> k & 1;
      if (from_vector && from_scalar) {
        (*exported)[k] = 1;
      } else if (from_vector || from_scalar) {
        (*exported)[k] = from_vector ? vector[k] : scalar;
      } else if (Bits(w0, 14, 1)) {
        (*exported)[k] = 0;
      }
    }
  }

  static bool CalculateVector(uint32_t opcode, const Float4& a, const Float4& b, const Float4& c, Float4& result) {
    // These helpers fill the result and return true, so that a case can return them directly.
    const auto each = [&](auto operation) {
      for (size_t k = 0; k < 4; ++k) result[k] = operation(a[k], b[k], c[k]);
      return true;
    };
    const auto all = [&](float value) {
      result = {value, value, value, value};
      return true;
    };
    const auto dot = [&](size_t count) {
      float sum = 0;
      for (size_t k = 0; k < count; ++k) sum += a[k] * b[k];
      return sum;
    };
    // clang-format off
    switch (opcode) {
      case 0: return each([](float x, float y, float) { return x + y; });
      case 1: return each([](float x, float y, float) { return x * y; });
      case 2: return each([](float x, float y, float) { return x >= y ? x : y; });
      case 3: return each([](float x, float y, float) { return x < y ? x : y; });
      case 4: return each([](float x, float y, float) { return x == y ? 1.0f : 0.0f; });
      case 5: return each([](float x, float y, float) { return x > y ? 1.0f : 0.0f; });
      case 6: return each([](float x, float y, float) { return x >= y ? 1.0f : 0.0f; });
      case 7: return each([](float x, float y, float) { return x != y ? 1.0f : 0.0f; });
      case 8: return each([](float x, float, float) { return x - std::floor(x); });
      case 9: return each([](float x, float, float) { return std::trunc(x); });
      case 10: return each([](float x, float, float) { return std::floor(x); });
      case 11: return each([](float x, float y, float z) { return x * y + z; });
      case 12: return each([](float x, float y, float z) { return x == 0 ? y : z; });
      case 13: return each([](float x, float y, float z) { return x >= 0 ? y : z; });
      case 14: return each([](float x, float y, float z) { return x > 0 ? y : z; });
      case 15: return all(dot(4));
      case 16: return all(dot(3));
      case 17: return all(dot(2) + c[0]);
      // The same maximum as opcode 2; Calculate adds the change of the address register.
      case 29: return each([](float x, float y, float) { return x >= y ? x : y; });
      case 19: return all(std::fmax(std::fmax(a[0], a[1]), std::fmax(a[2], a[3])));
      default: return false;
    }
    // clang-format on
  }

  // `a` and `b` are the operand's two components; instructions with one read `a`.
  static bool CalculateScalar(uint32_t opcode, float a, float b, float& result) {
    constexpr uint32_t kRetainPrevious = 50;
    // clang-format off
    switch (opcode) {
      case 0: return result = a + b, true;
      case 2: return result = a * b, true;
      case 5: return result = std::fmax(a, b), true;
      case 6: return result = std::fmin(a, b), true;
      case 11: return result = a - std::floor(a), true;
      case 13: return result = std::floor(a), true;
      case 14: return result = std::exp2(a), true;
      case 16: return result = std::log2(a), true;
      case 19: return result = 1 / a, true;
      case 22: return result = 1 / std::sqrt(a), true;
      case 25: return result = a - b, true;
      case 40: return result = std::sqrt(a), true;
      case 48: return result = std::sin(a), true;
      case 49: return result = std::cos(a), true;
      case kRetainPrevious: return true;
      default: return false;
    }
    // clang-format on
  }

  // Held by reference, so the registers must outlive the run.
  const RegisterFile& registers_;
  const uint8_t* memory_;
  // Register numbers are cut to six bits, so they can't leave this array.
  std::array<Float4, 64> temporaries_{};
  float previous_scalar_ = 0;
  int32_t address_ = 0;  // a0
  uint32_t full_fetch_[3] = {};
};

}  // namespace

std::optional<VertexResult> VertexProgram::Run(uint32_t vertex, const RegisterFile& registers,
                                               const uint8_t* memory) const {
  // The qualification is needed because Run alone names this method here.
  rexgpu::Run run(vertex, registers, memory);
  const bool done =
      VisitInstructions(words_, [&](const MicrocodeInstruction& instruction) { return run.Step(instruction); });
  return done ? std::optional(run.result) : std::nullopt;
}

bool IsPlain(std::span<const uint32_t> microcode) {
  constexpr uint32_t kMultiply = 1, kTextureFetch = 1, kExported = 1u << 15;
  uint32_t fetches = 0, others = 0;
  return VisitInstructions(microcode, [&](const MicrocodeInstruction& instruction) {
    const uint32_t* const w = instruction.words;
    // Accepts the first texture fetch and refuses a second one or a fetch of another kind.
    if (instruction.fetch) return (w[0] & 31) == kTextureFetch && ++fetches == 1;
    return Bits(w[2], 24, 5) == kMultiply && (w[0] & kExported) && ++others == 1;
  });
}

// A constant used by several fetches appears once for each of them.
std::vector<uint32_t> TexturesOf(std::span<const uint32_t> microcode) {
  std::vector<uint32_t> textures;
  VisitInstructions(microcode, [&](const MicrocodeInstruction& instruction) {
    const bool texture = instruction.fetch && (instruction.words[0] & 31) == 1;
    if (texture) textures.push_back(instruction.words[0] >> 20 & 31);
    return true;
  });
  return textures;
}

}  // namespace rexgpu
