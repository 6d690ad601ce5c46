/*
 * Packs a vector part and a scalar part into the three words of one ALU instruction. Run first
 * writes the words of an instruction that does nothing, then lets the vector part, the scalar part
 * and the destinations overwrite their fields. The parts share operand places, constant flags and
 * the export index, so the encoder remembers what the operands so far have claimed and refuses a
 * conflict. That state belongs to one instruction, which is why Encode makes a new encoder for
 * each call.
 */
#include "tools/microcode/instructions.h"

#include "tools/microcode/opcodes.h"

namespace microcode {
namespace {

constexpr uint32_t kMax = 2;  // the vector part that does nothing is "max" without a destination

// Each of the three operands has its byte, swizzle and flags at places of its own.
struct OperandPlace {
  uint32_t first_bit;  // of the byte in word 2 and of the swizzle in word 1
  uint32_t negate_bit;
  uint32_t register_bit;
};
constexpr std::array<OperandPlace, 3> kPlaces = {{{16, 26, 31}, {8, 25, 30}, {0, 24, 29}}};

// Components are stored as distances from their own position, modulo 4, so xyzw is 0 and wzyx is
// 3, 1, 3, 1 from the lowest pair up, or 0x77. A scalar part's first component takes the place of
// w, where adding 1 equals subtracting 3; a second one takes the place of x. So xy becomes 0x41.
uint32_t SwizzleOf(const Operand& operand, int component_count) {
  const auto& c = operand.components;
  if (component_count == 1) return ((c[0] + 1u) & 3u) << 6;
  if (component_count == 2) return (((c[0] + 1u) & 3u) << 6) | c[1];
  uint32_t swizzle = 0;
  for (uint32_t k = 0; k < 4; ++k) swizzle |= ((c[k] - k) & 3u) << (2 * k);
  return swizzle;
}

class AluEncoder {
 public:
  explicit AluEncoder(InstructionWords* words) : words_(*words) {}

  std::optional<std::string> Run(const AluInstruction& instruction) {
    words_ = {0, 0, 7u << 29};  // operands that nobody names are register 0
    SetBits(words_[1], 28, 1, instruction.predicate.active);
    SetBits(words_[1], 27, 1, instruction.predicate.condition);
    SetBits(words_[0], 26, 6, kRetainPrevious);
    SetBits(words_[2], 24, 5, kMax);
    if (instruction.vector) EncodeVector(*instruction.vector);
    // The vector part goes first because the flags for relative constants depend on the order in
    // which constants are met.
    if (instruction.scalar)
      EncodeScalar(*instruction.scalar, instruction.vector && instruction.vector->operand_count == 3);
    EncodeDestinations(instruction);
    // Known only after both parts' operands have been encoded.
    SetBits(words_[0], 7, 1, constants_absolute_.value_or(false));
    return error_;
  }

 private:
  void Fail(const char* reason) {
    // Encoding goes on after a failure, so the first reason is kept and later ones are dropped.
    if (!error_) error_ = reason;
  }

  void EncodeVector(const AluPart& part) {
    SetBits(words_[2], 24, 5, part.opcode);
    SetBits(words_[0], 24, 1, part.saturated);
    for (int i = 0; i < part.operand_count; ++i) EncodeOperand(i, part.operands[i], 4);
  }

  void EncodeScalar(const AluPart& part, bool third_operand_taken) {
    SetBits(words_[0], 26, 6, part.opcode);
    SetBits(words_[0], 25, 1, part.saturated);
    const ScalarForm form = kScalarOpcodes[part.opcode].form;
    if (form == ScalarForm::kNoOperand) return;
    // The scalar part's operand always uses the third place. An opcode without operands has
    // returned above and can accompany a vector part with three.
    if (third_operand_taken) return Fail("the vector part reads three operands, so the scalar part can't have one");
    if (form != ScalarForm::kConstantAndRegister) {
      return EncodeOperand(2, part.operands[0], form == ScalarForm::kOneComponent ? 1 : 2);
    }
    const Operand& constant = part.operands[0];
    const Operand& reg = part.operands[1];
    if (!constant.constant || reg.constant) return Fail("this instruction reads a constant and then a register");
    // The two operands share one place, which has a single negate bit.
    if (constant.negated != reg.negated || constant.absolute_value != reg.absolute_value) {
      return Fail("both operands must have the same sign and absolute value");
    }
    // Has to come before the register's bits: it writes the whole swizzle byte and the register
    // flag, parts of which are reused below. With one component, only the top two bits of the
    // swizzle are taken.
    EncodeOperand(2, constant, 1);
    // The register's number is spread over what the constant leaves free.
    SetBits(words_[1], 0, 2, reg.components[0]);
    // For r13, binary 001101, these four bits receive 3, the next line stores 0 and the last one
    // stores 1.
    SetBits(words_[1], 2, 4, reg.index >> 2);
    SetBits(words_[2], 29, 1, reg.index >> 1);
    // This is the lowest bit of the scalar opcode, which is even for the named opcodes of this
    // form.
    SetBits(words_[0], 26, 1, reg.index);
  }

  void EncodeOperand(int number, const Operand& operand, int component_count) {
    const OperandPlace& place = kPlaces[number];
    SetBits(words_[1], place.first_bit, 8, SwizzleOf(operand, component_count));
    SetBits(words_[1], place.negate_bit, 1, operand.negated);
    SetBits(words_[2], place.register_bit, 1, !operand.constant);
    uint32_t byte = operand.index;
    if (operand.constant) {
      // Constants have no room for a flag in their byte, since all eight bits are the index; the
      // first constant decides for the others.
      if (constants_absolute_.value_or(operand.absolute_value) != operand.absolute_value) {
        return Fail("the constants of one instruction are all taken as absolute values, or none");
      }
      constants_absolute_ = operand.absolute_value;
      EncodeConstantAddressing(operand.addressing);
    } else {
      if (operand.addressing == Addressing::kRelativeA0) return Fail("registers are relative to aL only");
      // A register's index has to stay below 64, because the two bits above it are flags: |r5|
      // relative to aL is 0xC5.
      byte |= (operand.addressing == Addressing::kRelativeAL ? 0x40u : 0u) | (operand.absolute_value ? 0x80u : 0u);
    }
    SetBits(words_[2], place.first_bit, 8, byte);
  }

  // The first constant of an instruction has a flag of its own; the others share one.
  void EncodeConstantAddressing(Addressing addressing) {
    const bool relative = addressing != Addressing::kAbsolute;
    // Counts constants in the order of encoding, not by operand place: in "mad r0, r1, c4, c5", c4
    // is the first.
    const int flag = constants_seen_++ == 0 ? 0 : 1;
    if (flag == 1 && constants_seen_ == 3 && second_relative_ != relative) {
      return Fail("the second and third constant are both relative, or none");
    }
    if (flag == 1) second_relative_ = relative;
    SetBits(words_[1], flag == 0 ? 31 : 30, 1, relative);
    if (!relative) return;
    // One bit selects a0 or aL for the whole instruction, so the first relative constant fixes the
    // choice.
    if (base_.value_or(addressing) != addressing) return Fail("relative constants of one instruction share a0 or aL");
    base_ = addressing;
    SetBits(words_[1], 29, 1, addressing == Addressing::kRelativeA0);
  }

  void EncodeDestinations(const AluInstruction& instruction) {
    // A missing part counts as a destination that writes nothing, so its masks stay 0.
    const Destination none;
    const Destination& vector = instruction.vector ? instruction.vector->destination : none;
    const Destination& scalar = instruction.scalar ? instruction.scalar->destination : none;
    const bool both = instruction.vector && instruction.scalar;
    if (both && vector.exported != scalar.exported) return Fail("both parts export, or none");
    if (!vector.exported && !scalar.exported) {
      if (vector.ones | vector.zeros | scalar.ones | scalar.zeros) return Fail("only exports take 0 and 1");
      SetBits(words_[0], 0, 6, vector.index);
      SetBits(words_[0], 6, 1, vector.relative);
      SetBits(words_[0], 8, 6, scalar.index);
      SetBits(words_[0], 14, 1, scalar.relative);
      SetBits(words_[0], 16, 4, vector.written);
      SetBits(words_[0], 20, 4, scalar.written);
      return;
    }
    if (both && vector.index != scalar.index) return Fail("both parts export to the same place");
    const uint32_t ones = vector.ones | scalar.ones, zeros = vector.zeros | scalar.zeros;
    // The masks can't express such an overlap, because a component in both of them means the
    // constant 1.
    if ((vector.written & scalar.written) || ((vector.written | scalar.written) & (ones | zeros))) {
      return Fail("a component is exported twice");
    }
    // With written 0011, ones 1000 and zeros 0100 in the vector part, the masks become 1011 and
    // 1000. The component in neither mask is then 0100, which bit 14 turns into a 0.
    const uint32_t vector_mask = vector.written | ones, scalar_mask = scalar.written | ones;
    // Bit 14 applies to every component left out of both masks, so none may be left out
    // unintentionally. This also refuses a component that is given both 0 and 1.
    if (zeros && zeros != (~(vector_mask | scalar_mask) & 15u)) return Fail("with a 0, every component is exported");
    SetBits(words_[0], 0, 6, instruction.vector ? vector.index : scalar.index);
    // In an export this bit no longer means that the scalar destination is relative.
    SetBits(words_[0], 14, 1, zeros != 0);
    SetBits(words_[0], 15, 1, 1);
    SetBits(words_[0], 16, 4, vector_mask);
    SetBits(words_[0], 20, 4, scalar_mask);
  }

  InstructionWords& words_;
  std::optional<std::string> error_;
  std::optional<bool> constants_absolute_;
  std::optional<Addressing> base_;
  int constants_seen_ = 0;
  bool second_relative_ = false;
};

}  // namespace

std::optional<std::string> Encode(const AluInstruction& instruction, InstructionWords* words) {
  return AluEncoder(words).Run(instruction);
}

}  // namespace microcode
