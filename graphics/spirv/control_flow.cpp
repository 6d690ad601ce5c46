// The guest's control flow, in which anything may jump anywhere, as the structured one that SPIR-V asks for.
//
// Main is one loop around a switch by the address of a control-flow instruction. Every label begins a case; a jump
// chooses the next address and goes round the loop. Within a case, conditions are selections that stay open as long as
// the next instructions ask for the same.
#include "graphics/spirv/spirv_shader_translator.h"

namespace rex::graphics {

// Selections.

// Code behind a jump is never reached, but has to stand somewhere.
void SpirvShaderTranslator::EnsureBuildPointAvailable() {
  if (builder->getBuildPoint()->isTerminated()) builder->BeginBlock(builder->NewBlock());
}

// Takes the member by reference and sets it to null, so closing twice does nothing. A block that
// has already jumped away keeps its jump; either way, code goes on in the merge block.
void SpirvShaderTranslator::CloseSelection(spv::Block*& merge_block) {
  if (!merge_block) return;
  builder->BranchUnlessTerminated(merge_block);
  builder->BeginBlock(merge_block);
  merge_block = nullptr;
}

void SpirvShaderTranslator::CloseInstructionPredication() { CloseSelection(instruction_predicate_merge_block); }

// The instructions' selection lies within the exec's, so it has to be closed first: its merge
// block is what then branches to the outer one.
void SpirvShaderTranslator::CloseExecConditionals() {
  CloseInstructionPredication();
  CloseSelection(exec_condition_merge_block);
  exec_predicate_written = false;
}

// For a false value the two targets change places, which saves negating the condition. The caller
// has to keep the merge block that is returned and hand it to CloseSelection later.
spv::Block* SpirvShaderTranslator::OpenSelection(Id condition, bool value, uint32_t selection_control) {
  spv::Block* const then_block = builder->NewBlock();
  spv::Block* const merge_block = builder->NewBlock();
  builder->SelectionMerge(merge_block, selection_control);
  builder->BranchConditional(condition, value ? then_block : merge_block, value ? merge_block : then_block);
  builder->BeginBlock(then_block);
  return merge_block;
}

void SpirvShaderTranslator::UpdateExecConditionals(ConditionKind kind, uint32_t bool_constant_index, bool condition) {
  if (kind == ConditionKind::kAlways) {
    if (exec_condition_merge_block || instruction_predicate_merge_block) CloseExecConditionals();
    return;
  }
  const uint32_t source = kind == ConditionKind::kPredicate ? kPredicateSource : bool_constant_index;
  // The open selection tested the predicate as it was on entry. Once the predicate has been
  // written, the same condition may come out differently and must be loaded again.
  const bool outdated = source == kPredicateSource && exec_predicate_written;
  if (exec_condition_merge_block && exec_condition_source == source && exec_condition_value == condition && !outdated) {
    return;
  }
  CloseExecConditionals();
  EnsureBuildPointAvailable();
  const Id value = source == kPredicateSource ? builder->Load(var_predicate) : LoadBoolConstant(bool_constant_index);
  exec_condition_source = source;
  exec_condition_value = condition;
  exec_condition_merge_block = OpenSelection(value, condition, spv::SelectionControlDontFlattenMask);
}

spv::Id SpirvShaderTranslator::LoadBoolConstant(uint32_t index) const {
  // Index 133 is bit 5 of vector 1, component 0: 133 >> 7 is 1, 133 >> 5 & 3 is 0, and 133 & 31 is
  // 5.
  const Id word = builder->LoadElement(uniform_bool_loop_constants,
                                       {const_int_0, builder->makeIntConstant(static_cast<int>(index >> 7)),
                                        builder->makeIntConstant(static_cast<int>(index >> 5 & 3))});
  return builder->TestBits(word, 1u << (index & 31));
}

// Bits 0-7 are the count, 8-15 the first aL, 16-23 its signed step.
spv::Id SpirvShaderTranslator::LoadLoopConstant(uint32_t index) const {
  return builder->LoadElement(uniform_bool_loop_constants,
                              {builder->makeIntConstant(1), builder->makeIntConstant(static_cast<int>(index >> 2)),
                               builder->makeIntConstant(static_cast<int>(index & 3))});
}

// Jumps.

// A rectangle's program has the switch always: within a selection, the way out of a program that is run again is the
// switch's end.
bool SpirvShaderTranslator::HasMainSwitch() const { return !shader().label_addresses.empty() || IsRectangleForm(); }

// Notes the address together with the block that it comes from, the pairs that a SPIR-V phi takes.
// The current block must still be open, and is ended here.
void SpirvShaderTranslator::GoToAddress(uint32_t cf_index) {
  main_switch_next_pc_operands.emplace_back(builder->makeIntConstant(static_cast<int>(cf_index)),
                                            builder->getBuildPoint());
  builder->Branch(main_loop_continue_block);
}

void SpirvShaderTranslator::EndProgram() {
  builder->BranchUnlessTerminated(HasMainSwitch() ? main_switch_merge_block : main_loop_after_block);
}

// The switch enters a case from outside, and SPIR-V lets a selection be entered only through its
// header, so none may be open across a label. Code before the label falls through into the new
// case.
void SpirvShaderTranslator::OnLabel(uint32_t cf_index) {
  if (cf_index == 0) return;  // the first case
  CloseExecConditionals();
  spv::Block* const label = AddMainSwitchCase(cf_index);
  builder->BranchUnlessTerminated(label);
  builder->BeginBlock(label);
}

void SpirvShaderTranslator::OnExecBegin(const ExecInfo& exec) {
  UpdateExecConditionals(exec.condition_kind, exec.bool_constant_index, exec.condition);
}

void SpirvShaderTranslator::OnExecEnd(const ExecInfo& exec) {
  if (exec.is_end) {
    // The exec's own selection stays open here, so the program ends only where its condition
    // holds; otherwise control goes on from the merge block.
    CloseInstructionPredication();
    EndProgram();
  }
  // Stays open for another exec with the same condition.
  UpdateExecConditionals(exec.condition_kind, exec.bool_constant_index, exec.condition);
}

void SpirvShaderTranslator::OnJump(const JumpInfo& jump) {
  UpdateExecConditionals(jump.condition_kind, jump.bool_constant_index, jump.condition);
  // The jump depends on its own condition, not on that of the last predicated instruction.
  CloseInstructionPredication();
  // After an exec that ended the program under the same condition, the jump can't be reached and
  // adds no address.
  if (!builder->getBuildPoint()->isTerminated()) GoToAddress(jump.target_address);
}

// Loops.

spv::Id SpirvShaderTranslator::PushLoopValue(Id stack, Id value) {
  // Entry 0 is the innermost loop. (a, b, c, d) is shuffled to (a, a, b, c) and becomes (value, a,
  // b, c): the outermost of four is lost.
  return builder->CompositeInsert(value, builder->VectorShuffle(stack, stack, {0, 0, 1, 2}), 0);
}

void SpirvShaderTranslator::OnLoopStart(const LoopStartInfo& loop) {
  CloseExecConditionals();
  EnsureBuildPointAvailable();
  const Id constant = LoadLoopConstant(loop.loop_constant_index);
  const Id count = builder->BitFieldUExtract(constant, 0, 8);
  const Id is_skipped = builder->Compare(spv::OpIEqual, count, const_uint_0);

  spv::Block* const skip_block = builder->NewBlock();
  spv::Block* const body_block = builder->NewBlock();
  // The body serves as the merge block, since the skipping side jumps away and never comes back to
  // it.
  builder->SelectionMerge(body_block, spv::SelectionControlMaskNone);
  builder->BranchConditional(is_skipped, skip_block, body_block, 1, 2);
  builder->BeginBlock(skip_block);
  GoToAddress(loop.target_address);

  // Only a loop that is entered reaches its end, where the stacks are popped.
  builder->BeginBlock(body_block);
  builder->Store(var_loop_count, PushLoopValue(builder->Load(var_loop_count), count));
  const Id addresses = builder->Load(var_loop_address);
  // A repeat pushes a copy of the enclosing loop's aL, so that OnLoopEnd can pop both stacks alike
  // for either kind.
  const Id address = loop.is_repeat ? builder->CompositeExtract(addresses, 0)
                                    : builder->Bitcast(type_int, builder->BitFieldUExtract(constant, 8, 8));
  builder->Store(var_loop_address, PushLoopValue(addresses, address));
}

void SpirvShaderTranslator::OnLoopEnd(const LoopEndInfo& loop) {
  CloseExecConditionals();
  EnsureBuildPointAvailable();
  SpirvBuilder& b = *builder;
  const Id counts = b.Load(var_loop_count);
  // OnLoopStart lets no count of 0 in, so a loop entered there doesn't wrap below zero. A constant
  // of 0x00FF0203 runs the body three times, with aL at 2, 1 and 0: its step byte 0xFF is -1.
  const Id count = b.ISub(b.CompositeExtract(counts, 0), b.makeUintConstant(1));
  const Id addresses = b.Load(var_loop_address);

  Id goes_on = b.IsNonZero(count);
  if (loop.is_predicated_break) {
    const Id predicate = b.Load(var_predicate);
    // The loop is left early when the predicate equals the wanted condition, so it goes on only
    // with the opposite.
    goes_on = b.LogicalAnd(goes_on, loop.predicate_condition ? b.LogicalNot(predicate) : predicate);
  }
  spv::Block* const back_block = b.NewBlock();
  spv::Block* const exit_block = b.NewBlock();
  b.SelectionMerge(exit_block, spv::SelectionControlMaskNone);
  b.BranchConditional(goes_on, back_block, exit_block, 2, 1);

  b.BeginBlock(back_block);
  b.Store(var_loop_count, b.CompositeInsert(count, counts, 0));
  const Id step = b.BitFieldSExtract(b.Bitcast(type_int, LoadLoopConstant(loop.loop_constant_index)), 16, 8);
  b.Store(var_loop_address, b.CompositeInsert(b.IAdd(b.CompositeExtract(addresses, 0), step), addresses, 0));
  GoToAddress(loop.target_address);

  b.BeginBlock(exit_block);
  // Pops: components 1 to 3 move up and a zero fills the last, (a, b, c, d) becoming (b, c, d, 0).
  // The values loaded before the decrement will do, as their first entry is dropped.
  b.Store(var_loop_count, b.VectorShuffle(counts, const_uint4_0, {1, 2, 3, 4}));
  b.Store(var_loop_address, b.VectorShuffle(addresses, const_int4_0, {1, 2, 3, 4}));
}

// Memory export.

void SpirvShaderTranslator::OnAlloc(const AllocInfo& alloc, uint8_t pending_exports) {
  const bool new_address = alloc.alloc_type == AllocType::kMemory && shader().memexport_written_mask;
  // With nothing to export or reset, open selections can go on across the alloc.
  if (!pending_exports && !new_address) return;
  CloseExecConditionals();
  EnsureBuildPointAvailable();
  // The data has to be exported before it is cleared, and before the address is reset for the next
  // export.
  ExportToMemory(pending_exports);
  if (pending_exports) ClearMemoryExportData(pending_exports);
  if (new_address && var_memexport_address) builder->Store(var_memexport_address, const_float4_0);
}

// Bit i of the mask stands for entry i of the data: 5 clears entries 0 and 2. Variables that were
// not created are passed over.
void SpirvShaderTranslator::ClearMemoryExportData(uint8_t registers) {
  if (var_memexport_data_written) builder->Store(var_memexport_data_written, const_uint_0);
  for (uint32_t i = 0; i < var_memexport_data.size(); ++i) {
    if ((registers >> i & 1) && var_memexport_data[i]) builder->Store(var_memexport_data[i], const_float4_0);
  }
}

}  // namespace rex::graphics
