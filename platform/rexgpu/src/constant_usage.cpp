/*
 * Collects the constants that a shader's microcode names into bitmaps. UsageOf reads the flow
 * instructions from the start, follows those that execute something to the instructions they point
 * at, and hands these to Walk as fetches or arithmetic, which sets a bit for each constant it
 * finds. Nothing is executed, so both sides of a branch count.
 */
#include "constant_usage.h"

#include <algorithm>

namespace rexgpu {
namespace {

constexpr uint32_t Bits(uint64_t word, uint32_t first, uint32_t width) {
  return static_cast<uint32_t>(word >> first & ((1ull << width) - 1));
}

// Vector instructions by the number of operands that they read; all others read two.
constexpr uint32_t kOneOperand = 1u << 8 | 1u << 9 | 1u << 10 | 1u << 19;
constexpr uint32_t kThreeOperands = 1u << 11 | 1u << 12 | 1u << 13 | 1u << 14 | 1u << 17;
// Scalar instructions without an operand, and those that read a constant and a register.
constexpr uint64_t kNoScalarOperand = 1ull << 33 | 1ull << 41 | ~0ull << 50;
// Instructions 42 to 47; for these Alu takes the third operand as a constant whatever its selector
// bit says.
constexpr uint64_t kConstantAndRegister = 0x3Full << 42;

class Walk {
 public:
  ShaderUsage usage;

  void Flow(uint64_t flow) {
    enum : uint32_t {
      kCondExec = 3,
      kCondExecEnd = 4,
      kLoopStart = 7,
      kLoopEnd = 8,
      kCall = 9,
      kJump = 11,
      kCondExecClean = 13,
      kCondExecCleanEnd = 14
    };
    const uint32_t opcode = Bits(flow, 44, 4);
    const bool conditional = opcode == kCondExec || opcode == kCondExecEnd || opcode == kCondExecClean ||
                             opcode == kCondExecCleanEnd ||
                             ((opcode == kCall || opcode == kJump) && Bits(flow, 13, 2) == 0);
    // Constant 70, for instance, is bit 6 of word 2.
    if (conditional) usage.constants.bool_constants[Bits(flow, 34, 8) / 32] |= 1u << Bits(flow, 34, 5);
    if (opcode == kLoopStart || opcode == kLoopEnd) usage.constants.loop_constants |= 1u << Bits(flow, 16, 5);
  }

  void Fetch(const uint32_t* w) {
    if (Bits(w[0], 0, 5) != 0 || Bits(w[1], 30, 1)) return;  // a texture, or what the last full fetch has named
    // Three slots to each fetch constant. The largest fields give 31 * 3 + 3 = 96, so the slot is
    // kept to 95, the last bit of word 2.
    const uint32_t slot = std::min(Bits(w[0], 20, 5) * 3 + Bits(w[0], 25, 2), 95u);
    usage.constants.vertex_fetches[slot / 32] |= 1u << slot % 32;
  }

  void Alu(const uint32_t* w) {
    const uint32_t vector = Bits(w[2], 24, 5), scalar = Bits(w[0], 26, 6);
    const uint32_t operands = vector >= 30 ? 0 : kOneOperand >> vector & 1 ? 1 : kThreeOperands >> vector & 1 ? 3 : 2;
    // The vector and the scalar instruction share the third operand, so either of them can make it
    // count.
    const bool third = operands == 3 || !(kNoScalarOperand >> scalar & 1);
    const bool third_is_constant = (kConstantAndRegister >> scalar & 1) || !Bits(w[2], 29, 1);
    if (operands >= 1 && !Bits(w[2], 31, 1)) Constant(Bits(w[2], 16, 8));
    if (operands >= 2 && !Bits(w[2], 30, 1)) Constant(Bits(w[2], 8, 8));
    if (third && third_is_constant) Constant(Bits(w[2], 0, 8));
    if (Bits(w[1], 30, 2)) usage.constants.dynamic_float_addressing = 1;
    const uint32_t target = Bits(w[0], 0, 6);
    if (Bits(w[0], 15, 1) && target >= 32 && target <= 37) usage.exports_memory = true;
  }

 private:
  void Constant(uint32_t index) { usage.constants.float_constants[index / 64] |= 1ull << index % 64; }
};

}  // namespace

ShaderUsage UsageOf(std::span<const uint32_t> words) {
  Walk walk;
  uint32_t pairs = static_cast<uint32_t>(words.size() / 3);
  for (uint32_t pair = 0; pair < pairs; ++pair) {
    // Three words hold two flow instructions of 48 bits.
    const uint32_t* w = &words[3 * pair];
    for (const uint64_t flow :
         {w[0] | static_cast<uint64_t>(w[1] & 0xFFFF) << 32, w[1] >> 16 | static_cast<uint64_t>(w[2]) << 16}) {
      walk.Flow(flow);
      const uint32_t opcode = Bits(flow, 44, 4), address = Bits(flow, 0, 12);
      if (opcode == 0 || (opcode > 6 && opcode != 13 && opcode != 14)) continue;
      // The instructions follow the flow list, so the lowest address pointed at ends the list: an
      // address of 5 leaves pairs 0 to 4 to be read as flow.
      pairs = std::min(pairs, address);
      // Stops early where the microcode is cut short.
      for (uint32_t i = 0; i < Bits(flow, 12, 3) && 3 * (address + i + 1) <= words.size(); ++i) {
        const uint32_t* instruction = &words[3 * (address + i)];
        // From bit 16 on, two bits describe each instruction; the lower one marks a fetch.
        Bits(flow, 16 + 2 * i, 1) ? walk.Fetch(instruction) : walk.Alu(instruction);
      }
    }
  }
  return walk.usage;
}

}  // namespace rexgpu
