/*
 * Turns a raw 48-bit control-flow instruction into the record for its kind, which other code can
 * then read or print. Each parser copies fixed bit fields and keeps no state, so calls may come in
 * any order. The three exec parsers share a helper for the common fields and differ in how the
 * condition and the clean flag are encoded; calls and jumps share another helper. The caller picks
 * the parser by opcode: a wrong pick still yields a record, filled from bits that mean something
 * else.
 */
#include "graphics/microcode/control_flow.h"

namespace rex::graphics {
namespace {

ExecInfo ParseExec(ControlFlowInstruction instruction, uint32_t cf_index) {
  ExecInfo info;
  info.cf_index = cf_index;
  info.opcode = instruction.Opcode();
  info.instruction_address = instruction.InstructionAddress();
  info.instruction_count = instruction.InstructionCount();
  info.is_yield = instruction.Bits(15, 1);
  // Two bits for each instruction, so these twelve describe six; IsFetch and IsSerialized take
  // them apart.
  info.sequence = instruction.Bits(16, 12);
  return info;
}

// Calls and jumps lie in the same bits.
template <typename Info>
Info ParseBranch(ControlFlowInstruction instruction, uint32_t cf_index) {
  Info info;
  info.cf_index = cf_index;
  info.target_address = instruction.TargetAddress();
  // Bit 13 marks an unconditional branch and wins over bit 14. The record then keeps its kAlways
  // default and the condition bits are not read.
  if (instruction.Bits(13, 1)) return info;
  info.condition = instruction.Bits(42, 1);
  if (instruction.Bits(14, 1)) {
    info.condition_kind = ConditionKind::kPredicate;
  } else {
    info.condition_kind = ConditionKind::kBoolConstant;
    info.bool_constant_index = instruction.Bits(34, 8);
  }
  return info;
}

}  // namespace

ExecInfo ParseExecInstruction(ControlFlowInstruction instruction, uint32_t cf_index) {
  ExecInfo info = ParseExec(instruction, cf_index);
  info.is_end = info.opcode == kCfExecEnd;
  info.opcode_name = info.is_end ? "exece" : "exec";
  info.is_predicate_clean = instruction.Bits(41, 1);
  return info;
}

ExecInfo ParseCondExecInstruction(ControlFlowInstruction instruction, uint32_t cf_index) {
  ExecInfo info = ParseExec(instruction, cf_index);
  info.is_end = info.opcode == kCfCondExecEnd || info.opcode == kCfCondExecCleanEnd;
  info.opcode_name = info.is_end ? "cexece" : "cexec";
  info.condition_kind = ConditionKind::kBoolConstant;
  info.bool_constant_index = instruction.Bits(34, 8);
  info.condition = instruction.Bits(42, 1);
  // Cleanness is part of the opcode here. Bit 41, which the other two exec forms use for it, is
  // the top bit of the constant index in bits 34 to 41.
  info.is_predicate_clean = info.opcode == kCfCondExecClean || info.opcode == kCfCondExecCleanEnd;
  return info;
}

ExecInfo ParsePredExecInstruction(ControlFlowInstruction instruction, uint32_t cf_index) {
  ExecInfo info = ParseExec(instruction, cf_index);
  info.is_end = info.opcode == kCfPredExecEnd;
  // The name is that of a plain exec, because the text shows the predicate in front of it.
  info.opcode_name = info.is_end ? "exece" : "exec";
  info.condition_kind = ConditionKind::kPredicate;
  info.condition = instruction.Bits(42, 1);
  info.is_predicate_clean = instruction.Bits(41, 1);
  return info;
}

ExecInfo ParseAnyExecInstruction(ControlFlowInstruction instruction, uint32_t cf_index) {
  switch (instruction.Opcode()) {
    case kCfExec:
    case kCfExecEnd:
      return ParseExecInstruction(instruction, cf_index);
    case kCfPredExec:
    case kCfPredExecEnd:
      return ParsePredExecInstruction(instruction, cf_index);
    // The four conditional opcodes land here, but so would anything that is not an exec, so the
    // caller must know that IsExec holds.
    default:
      return ParseCondExecInstruction(instruction, cf_index);
  }
}

LoopStartInfo ParseLoopStartInstruction(ControlFlowInstruction instruction, uint32_t cf_index) {
  return {.cf_index = cf_index,
          .loop_constant_index = instruction.Bits(16, 5),
          .is_repeat = instruction.Bits(13, 1) != 0,
          .target_address = instruction.TargetAddress()};
}

LoopEndInfo ParseLoopEndInstruction(ControlFlowInstruction instruction, uint32_t cf_index) {
  // The predicate condition is filled from bit 42 even when bit 21 is clear; it has a meaning only
  // together with is_predicated_break.
  return {.cf_index = cf_index,
          .is_predicated_break = instruction.Bits(21, 1) != 0,
          .predicate_condition = instruction.Bits(42, 1) != 0,
          .loop_constant_index = instruction.Bits(16, 5),
          .target_address = instruction.TargetAddress()};
}

CallInfo ParseCallInstruction(ControlFlowInstruction instruction, uint32_t cf_index) {
  return ParseBranch<CallInfo>(instruction, cf_index);
}

ReturnInfo ParseReturnInstruction(ControlFlowInstruction, uint32_t cf_index) { return {.cf_index = cf_index}; }

JumpInfo ParseJumpInstruction(ControlFlowInstruction instruction, uint32_t cf_index) {
  return ParseBranch<JumpInfo>(instruction, cf_index);
}

AllocInfo ParseAllocInstruction(ControlFlowInstruction instruction, uint32_t cf_index, bool is_vertex_shader) {
  // Two bits cover exactly the four AllocType values, so the cast cannot give an unnamed one.
  return {.cf_index = cf_index,
          .alloc_type = static_cast<AllocType>(instruction.Bits(41, 2)),
          .size = instruction.Bits(0, 3),
          .is_vertex_shader = is_vertex_shader};
}

}  // namespace rex::graphics
