// The instructions of a shader as the assembler collects them, and their encoding into words.
#pragma once

#include <array>
#include <cstdint>
#include <optional>
#include <string>

namespace microcode {

using InstructionWords = std::array<uint32_t, 3>;

enum class Addressing : uint8_t { kAbsolute, kRelativeA0, kRelativeAL };

struct Operand {
  bool constant = false;  // else a temporary register
  bool negated = false;
  bool absolute_value = false;
  Addressing addressing = Addressing::kAbsolute;
  uint32_t index = 0;
  std::array<uint8_t, 4> components = {0, 1, 2, 3};
};

// Where a result goes, with one mask for each thing that a component can receive.
struct Destination {
  bool exported = false;  // else a temporary register
  bool relative = false;  // to aL
  uint32_t index = 0;     // of the register or the export
  uint32_t written = 0;
  uint32_t zeros = 0;
  uint32_t ones = 0;
};

struct AluPart {
  uint32_t opcode = 0;
  bool saturated = false;
  Destination destination;
  int operand_count = 0;
  std::array<Operand, 3> operands;
};

struct Predicate {
  bool active = false;
  bool condition = false;
  bool operator==(const Predicate&) const = default;
};

// One instruction: a vector part and a scalar part, each of which may be missing.
struct AluInstruction {
  Predicate predicate;
  std::optional<AluPart> vector;
  std::optional<AluPart> scalar;
};

// Gives the reason when the two parts don't fit into one instruction.
std::optional<std::string> Encode(const AluInstruction& instruction, InstructionWords* words);

// Puts the low `width` bits of the value at a bit of a word.
constexpr void SetBits(uint32_t& word, uint32_t first_bit, uint32_t width, uint32_t value) {
  const uint32_t mask = (width == 32 ? ~0u : (1u << width) - 1u) << first_bit;
  word = (word & ~mask) | ((value << first_bit) & mask);
}

}  // namespace microcode
