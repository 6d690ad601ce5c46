#include "vertex_program.h"

#include <cmath>
#include <cstring>

#include "microcode_walk.h"

namespace rexgpu {
namespace {

constexpr uint32_t Bits(uint32_t word, uint32_t first, uint32_t width) { return word >> first & ((1u << width) - 1); }

float AsFloat(uint32_t bits) {
  float value;
  std::memcpy(&value, &bits, sizeof value);
  return value;
}

// One vertex on its way through the program.
class Run {
 public:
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
    if (Bits(w[0], 0, 5) != 0 || Bits(w[1], 31, 1)) return false;
    const bool mini = Bits(w[1], 30, 1);
    if (!mini) std::memcpy(full_fetch_, w, sizeof full_fetch_);
    const uint32_t* full = full_fetch_;
    const uint32_t slot = Bits(full[0], 20, 5) * 3 + Bits(full[0], 25, 2);
    const uint32_t constant = registers_[kFetchConstants + 2 * slot], size = registers_[kFetchConstants + 2 * slot + 1];
    const auto index = static_cast<uint32_t>(temporaries_[Bits(full[0], 5, 6)][Bits(full[0], 30, 2)]);
    const uint32_t offset = index * Bits(full[2], 0, 8) + Bits(w[2], 8, 23);  // in words
    const uint32_t format = Bits(w[1], 16, 6);
    Float4 value{};
    if (!Read(constant & ~3u, size & 0x3FFFFFC, offset, size & 3, format, value)) return false;
    Float4& target = temporaries_[Bits(w[0], 12, 6)];
    for (uint32_t k = 0; k < 4; ++k) {
      const uint32_t select = Bits(w[1], 3 * k, 3);
      if (select != 7) target[k] = select < 4 ? value[select] : select == 5 ? 1.0f : 0.0f;
    }
    return true;
  }

  bool Read(uint32_t address, uint32_t size, uint32_t offset, uint32_t endian, uint32_t format, Float4& value) const {
    constexpr uint32_t kBytes = 6, kOneFloat = 36, kTwoFloats = 37, kFourFloats = 38, kThreeFloats = 57;
    const uint32_t count = format == kTwoFloats ? 2 : format == kThreeFloats ? 3 : format == kFourFloats ? 4 : 1;
    if (format != kBytes && format != kOneFloat && count == 1) return false;
    value = {0, 0, 0, 1};
    if (4 * (offset + count) > size) return true;  // behind the buffer's end
    for (uint32_t k = 0; k < count; ++k) {
      uint32_t word;
      std::memcpy(&word, memory_ + ((address + 4 * (offset + k)) & 0x1FFFFFFC), sizeof word);
      if (endian == 2) word = __builtin_bswap32(word);
      if (format == kBytes) {
        for (uint32_t c = 0; c < 4; ++c) value[c] = static_cast<float>(word >> (8 * c) & 0xFF) / 255;
      } else {
        value[k] = AsFloat(word);
      }
    }
    return true;
  }

  // Arithmetic.

  Float4 Source(const uint32_t* w, uint32_t number) const {  // 0 to 2
    const uint32_t byte = Bits(w[2], 16 - 8 * number, 8), swizzle = Bits(w[1], 16 - 8 * number, 8);
    const bool temporary = Bits(w[2], 31 - number, 1), negated = Bits(w[1], 26 - number, 1);
    const bool absolute = temporary ? byte & 0x80 : Bits(w[0], 7, 1);
    Float4 value;
    for (uint32_t k = 0; k < 4; ++k) {
      const uint32_t component = (Bits(swizzle, 2 * k, 2) + k) & 3;
      value[k] =
          temporary ? temporaries_[byte & 63][component] : AsFloat(registers_[kVertexConstants + 4 * byte + component]);
      if (absolute) value[k] = std::abs(value[k]);
      if (negated) value[k] = -value[k];
    }
    return value;
  }

  bool Calculate(const uint32_t* w) {
    if (Bits(w[1], 28, 4) || Bits(w[0], 6, 1)) return false;  // predicates and relative addresses
    Float4 vector{};
    float scalar = previous_scalar_;
    if (!CalculateVector(Bits(w[2], 24, 5), Source(w, 0), Source(w, 1), Source(w, 2), vector)) return false;
    const Float4 third = Source(w, 2);
    // A scalar part reads the last selector and the first one.
    if (!CalculateScalar(Bits(w[0], 26, 6), third[3], third[0], scalar)) return false;
    previous_scalar_ = scalar;
    if (Bits(w[0], 24, 1)) {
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
        if (vector_mask >> k & 1) temporaries_[target][k] = vector[k];
        if (scalar_mask >> k & 1) temporaries_[Bits(w0, 8, 6)][k] = scalar;
      }
      return;
    }
    constexpr uint32_t kPosition = 62;
    Float4* const exported = target == kPosition ? &result.position
                             : target < 2        ? &result.interpolators[target]
                                                 : nullptr;
    for (uint32_t k = 0; exported && k < 4; ++k) {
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

  const RegisterFile& registers_;
  const uint8_t* memory_;
  std::array<Float4, 64> temporaries_{};
  float previous_scalar_ = 0;
  uint32_t full_fetch_[3] = {};
};

}  // namespace

std::optional<VertexResult> VertexProgram::Run(uint32_t vertex, const RegisterFile& registers,
                                               const uint8_t* memory) const {
  rexgpu::Run run(vertex, registers, memory);
  const bool done =
      VisitInstructions(words_, [&](const MicrocodeInstruction& instruction) { return run.Step(instruction); });
  return done ? std::optional(run.result) : std::nullopt;
}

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
