// The control-flow program at the start of a shader's microcode, and its instructions as records.
//
// Two 48-bit instructions lie in three words. They are counted from 0 through all pairs: labels and the targets of
// jumps, calls and loops are such numbers ("cf index").
#pragma once

#include <cstdint>

#include "rex/string_buffer.h"

namespace rex::graphics {

enum class ShaderType : uint32_t { kVertex = 0, kPixel = 1 };

// The values are the top four bits of an instruction, so the sixteen names cover each possible
// value. IsExec relies on 1 to 6 being the exec opcodes without a gap.
enum ControlFlowOpcode : uint32_t {
  kCfNop = 0,
  kCfExec = 1,
  kCfExecEnd = 2,
  kCfCondExec = 3,
  kCfCondExecEnd = 4,
  kCfPredExec = 5,
  kCfPredExecEnd = 6,
  kCfLoopStart = 7,
  kCfLoopEnd = 8,
  kCfCall = 9,
  kCfReturn = 10,
  kCfJump = 11,
  kCfAlloc = 12,
  // These two lie outside the run of exec opcodes and have to be tested by name.
  kCfCondExecClean = 13,
  kCfCondExecCleanEnd = 14,
  kCfSkip = 15,  // has no meaning and no text
};

// Bits are numbered across both words: bit 34, for example, is bit 2 of `high`. The upper half of
// `high` must be zero, as ControlFlowOfPair leaves it.
struct ControlFlowInstruction {
  uint32_t low = 0;   // bits 0-31
  uint32_t high = 0;  // bits 32-47

  // Joins the words before shifting, so a field may cross from one into the other. The width must
  // be below 32, since the mask is made by shifting a 32-bit one.
  constexpr uint32_t Bits(uint32_t first, uint32_t width) const {
    return static_cast<uint32_t>((uint64_t{high} << 32 | low) >> first) & ((1u << width) - 1);
  }
  constexpr ControlFlowOpcode Opcode() const { return static_cast<ControlFlowOpcode>(Bits(44, 4)); }
  constexpr bool IsExec() const {
    const ControlFlowOpcode opcode = Opcode();
    return (opcode >= kCfExec && opcode <= kCfPredExecEnd) || opcode == kCfCondExecClean ||
           opcode == kCfCondExecCleanEnd;
  }
  // These are the opcodes whose low 13 bits are a cf index. In an exec the same bits hold the
  // instruction address and the start of the count.
  constexpr bool HasTarget() const {
    const ControlFlowOpcode opcode = Opcode();
    return opcode == kCfLoopStart || opcode == kCfLoopEnd || opcode == kCfCall || opcode == kCfJump;
  }
  constexpr uint32_t TargetAddress() const { return Bits(0, 13); }
  constexpr uint32_t InstructionAddress() const { return Bits(0, 12); }  // of an exec
  constexpr uint32_t InstructionCount() const { return Bits(12, 3); }
};

// `half` is 0 or 1. The three words of the pair must be there.
constexpr ControlFlowInstruction ControlFlowOfPair(const uint32_t* pair, uint32_t half) {
  // The middle word is shared: its lower 16 bits end the first instruction and its upper 16 bits
  // begin the second. The second is therefore shifted down by 16 to get the same bit numbers as
  // the first.
  return half == 0 ? ControlFlowInstruction{pair[0], pair[1] & 0xFFFF}
                   : ControlFlowInstruction{pair[1] >> 16 | pair[2] << 16, pair[2] >> 16};
}

// Tells which of the condition fields in a record count: none, the constant's index and the wanted
// value, or the wanted value alone.
enum class ConditionKind : uint32_t { kAlways = 0, kBoolConstant = 1, kPredicate = 2 };

// What a shader announces to export next.
enum class AllocType : uint32_t {
  kNone = 0,
  kPosition = 1,
  kInterpolatorsOrColors = 2,  // by the shader's type
  kMemory = 3,
};

struct ExecInfo {
  uint32_t cf_index = 0;
  ControlFlowOpcode opcode = kCfExec;
  // Points to a string literal when set by the parsers, so the record does not own it.
  const char* opcode_name = "";
  uint32_t instruction_address = 0;
  uint32_t instruction_count = 0;
  ConditionKind condition_kind = ConditionKind::kAlways;
  // Has a meaning only for kBoolConstant; otherwise it stays 0, which is also a valid index.
  uint32_t bool_constant_index = 0;
  // The value asked of the constant or predicate; false is printed with an exclamation mark.
  bool condition = false;
  bool is_end = false;
  bool is_predicate_clean = false;
  bool is_yield = false;
  uint32_t sequence = 0;

  // `instruction` counts from 0 within the exec. With a sequence of 0b0110, instruction 0 is
  // serialized but no fetch, and instruction 1 is a fetch but not serialized.
  bool IsFetch(uint32_t instruction) const { return sequence >> (2 * instruction) & 1; }
  bool IsSerialized(uint32_t instruction) const { return sequence >> (2 * instruction + 1) & 1; }
  void Disassemble(string::StringBuffer& out) const;
};

struct LoopStartInfo {
  uint32_t cf_index = 0;
  uint32_t loop_constant_index = 0;
  bool is_repeat = false;
  uint32_t target_address = 0;

  void Disassemble(string::StringBuffer& out) const;
};

struct LoopEndInfo {
  uint32_t cf_index = 0;
  bool is_predicated_break = false;
  bool predicate_condition = false;
  uint32_t loop_constant_index = 0;
  uint32_t target_address = 0;

  void Disassemble(string::StringBuffer& out) const;
};

// ParseBranch and AppendBranch are templates over this type and JumpInfo, so the fields of the two
// must keep the same names and meanings.
struct CallInfo {
  uint32_t cf_index = 0;
  uint32_t target_address = 0;
  ConditionKind condition_kind = ConditionKind::kAlways;
  uint32_t bool_constant_index = 0;
  bool condition = false;

  void Disassemble(string::StringBuffer& out) const;
};

struct JumpInfo {
  uint32_t cf_index = 0;
  uint32_t target_address = 0;
  ConditionKind condition_kind = ConditionKind::kAlways;
  uint32_t bool_constant_index = 0;
  bool condition = false;

  void Disassemble(string::StringBuffer& out) const;
};

struct ReturnInfo {
  uint32_t cf_index = 0;

  void Disassemble(string::StringBuffer& out) const;
};

struct AllocInfo {
  uint32_t cf_index = 0;
  AllocType alloc_type = AllocType::kNone;
  // Read from the instruction for each type, but printed only for kMemory.
  uint32_t size = 0;
  // Decides whether kInterpolatorsOrColors means interpolators or colors.
  bool is_vertex_shader = false;

  void Disassemble(string::StringBuffer& out) const;
};

// Each for its own opcodes only.
ExecInfo ParseExecInstruction(ControlFlowInstruction instruction, uint32_t cf_index);
ExecInfo ParseCondExecInstruction(ControlFlowInstruction instruction, uint32_t cf_index);
ExecInfo ParsePredExecInstruction(ControlFlowInstruction instruction, uint32_t cf_index);
ExecInfo ParseAnyExecInstruction(ControlFlowInstruction instruction, uint32_t cf_index);  // picks one of the three
LoopStartInfo ParseLoopStartInstruction(ControlFlowInstruction instruction, uint32_t cf_index);
LoopEndInfo ParseLoopEndInstruction(ControlFlowInstruction instruction, uint32_t cf_index);
CallInfo ParseCallInstruction(ControlFlowInstruction instruction, uint32_t cf_index);
ReturnInfo ParseReturnInstruction(ControlFlowInstruction instruction, uint32_t cf_index);
JumpInfo ParseJumpInstruction(ControlFlowInstruction instruction, uint32_t cf_index);
// The shader's type is not taken from the instruction, so the caller has to supply it.
AllocInfo ParseAllocInstruction(ControlFlowInstruction instruction, uint32_t cf_index, bool is_vertex_shader);

}  // namespace rex::graphics
