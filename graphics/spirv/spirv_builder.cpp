/*
 * Appends SPIR-V instructions to the current block, and turns the finished module into words. The
 * emitters work out the result type where the caller doesn't give it, and leave their instruction
 * at the build point. IfRegion and SwitchRegion remember the block they start in, let the caller
 * fill the branches, and go back at their end to write the merge and the branch there. A region
 * must therefore be ended before its header leads anywhere. Serialize comes last: it follows the
 * branches from each function's entry block, and writes the sections in SPIR-V's order without
 * what can't be reached.
 */
#include "graphics/spirv/spirv_builder.h"

#include <algorithm>
#include <memory>

namespace rex::graphics {
namespace {

// The operands here are all ids. Literals have to be added to the instruction afterwards, as
// BranchConditional does with its weights.
std::unique_ptr<spv::Instruction> MakeInstruction(spv::Id result, spv::Id type, spv::Op op,
                                                  std::initializer_list<spv::Id> operands) {
  auto instruction = std::make_unique<spv::Instruction>(result, type, op);
  instruction->reserveOperands(operands.size());
  for (const spv::Id operand : operands) instruction->addIdOperand(operand);
  return instruction;
}

}  // namespace

SpirvBuilder::~SpirvBuilder() = default;

// Instructions.

spv::Id SpirvBuilder::createQuaternaryOp(spv::Op op, Id type, Id a, Id b, Id c, Id d) {
  // In this mode the result must be a constant of the module, so nothing is added to the current
  // block.
  if (isInSpecConstCodeGenMode()) return createSpecConstantOp(op, type, {a, b, c, d}, {});
  const Id result = getUniqueId();
  addInstruction(MakeInstruction(result, type, op, {a, b, c, d}));
  return result;
}

spv::Id SpirvBuilder::createPreciseUnaryOp(spv::Op op, Id type, Id operand) {
  const Id result = createUnaryOp(op, type, operand);
  // Without the decoration a driver may merge a multiplication with an addition and round once,
  // which changes the lowest bits of the result.
  addDecoration(result, spv::DecorationNoContraction);
  return result;
}

spv::Id SpirvBuilder::createPreciseBinOp(spv::Op op, Id type, Id a, Id b) {
  const Id result = createBinOp(op, type, a, b);
  addDecoration(result, spv::DecorationNoContraction);
  return result;
}

spv::Id SpirvBuilder::createExtInstCall1(Id type, Id instruction_set, uint32_t instruction, Id a) {
  return createBuiltinCall(type, instruction_set, static_cast<int>(instruction), {a});
}

spv::Id SpirvBuilder::createExtInstCall2(Id type, Id instruction_set, uint32_t instruction, Id a, Id b) {
  return createBuiltinCall(type, instruction_set, static_cast<int>(instruction), {a, b});
}

spv::Id SpirvBuilder::createExtInstCall3(Id type, Id instruction_set, uint32_t instruction, Id a, Id b, Id c) {
  return createBuiltinCall(type, instruction_set, static_cast<int>(instruction), {a, b, c});
}

spv::Id SpirvBuilder::AccessChain(Id base, std::initializer_list<Id> indices) {
  // The base is a pointer, so the walk starts at the type it points to and goes one level down for
  // each index. Members of a struct differ in type, so an index into one must be a constant whose
  // value can be read here; an array or vector takes an index known only at run time. With a
  // struct of one uvec4 array, the indices 0, i, 2 go through the array and uvec4 to uint.
  Id type = getContainedTypeId(getTypeId(base));
  for (const Id index : indices) {
    type = isStructType(type) ? getContainedTypeId(type, static_cast<int>(getConstantScalar(index)))
                              : getContainedTypeId(type);
  }
  const Id pointer = makePointer(getStorageClass(base), type);
  auto chain = std::make_unique<spv::Instruction>(getUniqueId(), pointer, spv::OpAccessChain);
  chain->reserveOperands(indices.size() + 1);
  chain->addIdOperand(base);
  for (const Id index : indices) chain->addIdOperand(index);
  // The id is read before the move, which leaves `chain` empty.
  const Id result = chain->getResultId();
  addInstruction(std::move(chain));
  return result;
}

spv::Id SpirvBuilder::CompositeExtract(Id composite, uint32_t index) {
  const Id type = getTypeId(composite);
  // The index becomes a literal in the instruction, so it must be known while the code is
  // generated. Struct members each have a type of their own; other composites have one for all
  // their elements.
  return createCompositeExtract(
      composite, isStructType(type) ? getContainedTypeId(type, static_cast<int>(index)) : getContainedTypeId(type),
      index);
}

// The result is a new composite; the id passed in keeps its old value, so callers must go on with
// the returned one.
spv::Id SpirvBuilder::CompositeInsert(Id object, Id composite, uint32_t index) {
  return createCompositeInsert(object, composite, getTypeId(composite), index);
}

spv::Id SpirvBuilder::VectorShuffle(Id first, Id second, std::span<const uint32_t> components) {
  const Id scalar = getScalarTypeId(getTypeId(first));
  // SPIR-V has no vectors of one component, so a single one is extracted instead. Numbers go on
  // from the first vector into the second: with a `first` of four components, 5 is component 1 of
  // `second`.
  if (components.size() == 1) {
    const auto width = static_cast<uint32_t>(getNumComponents(first));
    const uint32_t component = components[0];
    return component < width ? CompositeExtract(first, component) : CompositeExtract(second, component - width);
  }
  const Id type = makeVectorType(scalar, static_cast<int>(components.size()));
  auto shuffle = std::make_unique<spv::Instruction>(getUniqueId(), type, spv::OpVectorShuffle);
  shuffle->reserveOperands(components.size() + 2);
  shuffle->addIdOperand(first);
  shuffle->addIdOperand(second);
  for (const uint32_t component : components) shuffle->addImmediateOperand(component);
  const Id result = shuffle->getResultId();
  addInstruction(std::move(shuffle));
  return result;
}

spv::Id SpirvBuilder::SmearIfNeeded(Id scalar, Id type) {
  if (!isVectorType(type)) return scalar;
  // A constant scalar becomes a constant vector among the module's globals, which costs no
  // instruction in the block and can itself go into other constants.
  if (!isConstant(scalar)) return smearScalar(spv::NoPrecision, scalar, type);
  return makeCompositeConstant(type, std::vector<Id>(static_cast<size_t>(getNumTypeComponents(type)), scalar),
                               isSpecConstant(scalar));
}

spv::Id SpirvBuilder::FMul(Id a, Id b) {
  // OpVectorTimesScalar takes the vector first, and the result type comes from `a`, so in a mixed
  // product the vector must be `a`.
  const bool by_scalar = isVector(a) && !isVector(b);
  return createPreciseBinOp(by_scalar ? spv::OpVectorTimesScalar : spv::OpFMul, getTypeId(a), a, b);
}

// Offset and count together must not go past the width of a component, or the result is undefined.
// Offset 4 and count 8 turn 0xABC into 0xAB.
spv::Id SpirvBuilder::BitFieldUExtract(Id value, uint32_t offset, uint32_t count) {
  return createTriOp(spv::OpBitFieldUExtract, getTypeId(value), value, makeUintConstant(offset),
                     makeUintConstant(count));
}

// The highest bit of the field fills all the bits above it: a field of 4 bits that holds 0xF gives
// -1, where the unsigned form gives 15.
spv::Id SpirvBuilder::BitFieldSExtract(Id value, uint32_t offset, uint32_t count) {
  return createTriOp(spv::OpBitFieldSExtract, getTypeId(value), value, makeUintConstant(offset),
                     makeUintConstant(count));
}

// Only the low `count` bits of `inserted` are used, and the bits of `value` outside the field
// stay. Inserting 1 at offset 23 with count 9 turns 0x40490FDB into 0x00C90FDB: bit 23 is set and
// the eight above it are cleared.
spv::Id SpirvBuilder::BitFieldInsert(Id value, Id inserted, uint32_t offset, uint32_t count) {
  return createQuaternaryOp(spv::OpBitFieldInsert, getTypeId(value), value, inserted, makeUintConstant(offset),
                            makeUintConstant(count));
}

spv::Id SpirvBuilder::Compare(spv::Op op, Id a, Id b) {
  const int width = getNumComponents(a);
  const Id type = width == 1 ? makeBoolType() : makeVectorType(makeBoolType(), width);
  return createBinOp(op, type, a, b);
}

spv::Id SpirvBuilder::Select(Id condition, Id if_true, Id if_false) {
  const Id type = getTypeId(if_true);
  // Earlier versions of SPIR-V want one bool for each component when OpSelect chooses between
  // vectors, so a single condition is repeated to the same width.
  if (isVectorType(type) && !isVector(condition)) {
    condition = smearScalar(spv::NoPrecision, condition, makeVectorType(makeBoolType(), getNumTypeComponents(type)));
  }
  return createTriOp(spv::OpSelect, type, condition, if_true, if_false);
}

// Blocks.

void SpirvBuilder::BeginBlock(spv::Block* block) {
  // The block enters the function's list here, so blocks are written in the order they are begun.
  // Begin each one once; to return to it later, use setBuildPoint, as the regions do with their
  // header.
  block->getParent().addBlock(block);
  setBuildPoint(block);
}

void SpirvBuilder::BranchConditional(Id condition, spv::Block* if_true, spv::Block* if_false, uint32_t true_weight,
                                     uint32_t false_weight) {
  auto branch = MakeInstruction(spv::NoResult, spv::NoType, spv::OpBranchConditional,
                                {condition, if_true->getId(), if_false->getId()});
  // The instruction takes two weights or none, so if just one is nonzero, the other is written as
  // 0.
  if (true_weight || false_weight) {
    branch->addImmediateOperand(true_weight);
    branch->addImmediateOperand(false_weight);
  }
  addInstruction(std::move(branch));
  // Adding a bare instruction doesn't tell the blocks about the new edges, so they are recorded
  // here, while the build point is still the block that branches.
  if_true->addPredecessor(buildPoint);
  if_false->addPredecessor(buildPoint);
}

// The module.

template <typename Visitor>
void SpirvBuilder::ForEachTarget(spv::Block& block, const Visitor& visit) const {
  // Only the last instruction counts. A block that returns, kills or hasn't been ended yet has no
  // targets.
  const spv::Instruction& last = *block.getInstructions().back();
  switch (last.getOpCode()) {
    case spv::OpBranch:
      visit(BlockOf(last.getIdOperand(0)));
      break;
    case spv::OpBranchConditional:
      visit(BlockOf(last.getIdOperand(1)));
      visit(BlockOf(last.getIdOperand(2)));
      break;
    case spv::OpSwitch:  // selector, default, then pairs of a literal and a label
      // Starting at 1 and stepping by 2 visits the labels alone: operand 1 is the default, 3 and 5
      // are the labels of the first two cases. This holds as long as each literal takes one
      // operand.
      for (int i = 1; i < last.getNumOperands(); i += 2) visit(BlockOf(last.getIdOperand(i)));
      break;
    default:
      break;
  }
}

std::vector<bool> SpirvBuilder::FindReachableBlocks(const spv::Function& function) const {
  // Ids index the vector directly, and the extra element makes room for the highest id.
  std::vector<bool> reachable(uniqueId + 1);
  std::vector<spv::Block*> pending = {function.getEntryBlock()};
  reachable[pending.back()->getId()] = true;
  while (!pending.empty()) {
    spv::Block& block = *pending.back();
    pending.pop_back();
    // Blocks are marked when they are queued, not when they are visited, so each is queued once
    // and the back edge of a loop can't keep the walk going. Labels that a merge instruction names
    // are not followed; Serialize handles those.
    ForEachTarget(block, [&](spv::Block* target) {
      if (reachable[target->getId()]) return;
      reachable[target->getId()] = true;
      pending.push_back(target);
    });
  }
  return reachable;
}

// In place of glslang's own writer, which keeps what can't be reached. It relies on how glslang keeps a module:
// - The sections have a list each. Those that our modules never fill (strings, sources, processes) are not written.
// - A block begins with its label, ends with its branch, and has its merge instruction right before that. Behind a
//   return or kill, the builder goes on in a block that nothing leads to.
// - A label's instruction knows its block.
// - The first operand of a name or decoration is the result that it belongs to.
// - A function's own instruction can't be had, so it is written anew: without parameters, as ours are.
std::vector<uint32_t> SpirvBuilder::Serialize() const {
  // What a block that can't be reached comes to: nothing, or, where a selection or loop names it, what the rules for
  // structured control flow ask for there.
  enum class Form : uint8_t { kWhole, kLeftOut, kUnreachable };
  std::vector<Form> forms(uniqueId + 1, Form::kWhole);
  std::vector<bool> left_out(uniqueId + 1);  // results that the module doesn't have
  for (const auto& function : functions) {
    const std::vector<bool> reachable = FindReachableBlocks(*function);
    for (spv::Block* block : function->getBlocks()) {
      if (!reachable[block->getId()]) forms[block->getId()] = Form::kLeftOut;
    }
    // This needs a separate pass after the marking, since a merge block usually stands behind its
    // header in the list. Only reachable headers count, as the others are not written themselves.
    for (spv::Block* block : function->getBlocks()) {
      const spv::Instruction* merge = reachable[block->getId()] ? block->getMergeInstruction() : nullptr;
      if (!merge) continue;
      Form& merge_form = forms[merge->getIdOperand(0)];
      if (merge_form == Form::kLeftOut) merge_form = Form::kUnreachable;
      // A continue target must branch back to the loop's header even if nothing reaches it, so a
      // lone OpUnreachable won't do and the block is kept whole.
      if (merge->getOpCode() == spv::OpLoopMerge) forms[merge->getIdOperand(1)] = Form::kWhole;
    }
    for (spv::Block* block : function->getBlocks()) {
      const Form form = forms[block->getId()];
      if (form == Form::kWhole) continue;
      for (const auto& instruction : block->getInstructions()) {
        // The label of a block that is reduced to OpUnreachable is still written, so its name may
        // stay. Instructions without a result share id 0, which no name or decoration refers to.
        const bool kept = form == Form::kUnreachable && instruction->getOpCode() == spv::OpLabel;
        if (!kept) left_out[instruction->getResultId()] = true;
      }
    }
  }

  // The module's header: the fourth word is the bound, which must be greater than every id in use,
  // and the last is reserved.
  std::vector<uint32_t> words = {spv::MagicNumber, spvVersion, static_cast<uint32_t>(builderNumber), uniqueId + 1, 0};
  const auto write = [&words](const auto& instructions) {
    for (const auto& instruction : instructions) instruction->dump(words);
  };
  const auto write_annotations = [&](const auto& annotations) {
    for (const auto& annotation : annotations) {
      // A name or decoration of a result that isn't written would refer to an id that the module
      // never defines.
      if (!left_out[annotation->getIdOperand(0)]) annotation->dump(words);
    }
  };
  // SPIR-V fixes the order of the sections from here to the functions, so these steps can't be
  // rearranged.
  for (const spv::Capability capability : capabilities) {
    spv::Instruction instruction(spv::OpCapability);
    instruction.addImmediateOperand(capability);
    instruction.dump(words);
  }
  for (const std::string& extension : extensions) {
    spv::Instruction instruction(spv::OpExtension);
    instruction.addStringOperand(extension.c_str());
    instruction.dump(words);
  }
  write(imports);
  spv::Instruction memory_model(spv::OpMemoryModel);
  memory_model.addImmediateOperand(addressModel);
  memory_model.addImmediateOperand(this->memoryModel);
  memory_model.dump(words);
  write(entryPoints);
  write(executionModes);
  write_annotations(names);
  write_annotations(decorations);
  write(constantsTypesGlobals);

  for (const auto& function : functions) {
    // OpFunction has five words, and the count goes into the upper half of the first, above the
    // opcode.
    words.insert(words.end(), {5u << spv::WordCountShift | spv::OpFunction, function->getReturnType(),
                               function->getId(), spv::FunctionControlMaskNone, function->getFuncTypeId()});
    for (spv::Block* block : function->getBlocks()) {
      const Form form = forms[block->getId()];
      if (form == Form::kWhole) block->dump(words);
      // The header's merge instruction still names this label, so the block must exist, and each
      // block needs a terminator.
      if (form == Form::kUnreachable) {
        block->getInstructions().front()->dump(words);
        spv::Instruction(spv::OpUnreachable).dump(words);
      }
    }
    spv::Instruction(spv::OpFunctionEnd).dump(words);
  }
  return words;
}

// Selections.

SpirvBuilder::IfRegion::IfRegion(Id condition, uint32_t selection_control, SpirvBuilder& builder, uint32_t then_weight,
                                 uint32_t else_weight)
    : builder_(builder),
      condition_(condition),
      selection_control_(selection_control),
      then_weight_(then_weight),
      else_weight_(else_weight),
      header_block_(builder.getBuildPoint()),
      then_block_(builder.NewBlock()),
      merge_block_(builder.NewBlock()),
      then_phi_parent_(header_block_->getId()),
      else_phi_parent_(header_block_->getId()) {
  // The header stays open for now. Its branch can't be written until end(), when it is known
  // whether there is an else part.
  builder.BeginBlock(then_block_);
}

spv::Id SpirvBuilder::IfRegion::LeaveBranch(Id phi_parent, bool branch_to_merge) {
  // A phi needs the block that actually jumps to the merge block, which isn't always the one the
  // branch began with. If a nested selection inside the branch ended in block 14, the build point
  // is 14 by now, and that id is returned.
  spv::Block* const block = builder_.getBuildPoint();
  if (!branch_to_merge || block->isTerminated()) return phi_parent;
  builder_.Branch(merge_block_);
  return block->getId();
}

void SpirvBuilder::IfRegion::beginElse(bool branch_to_merge) {
  then_phi_parent_ = LeaveBranch(then_phi_parent_, branch_to_merge);
  else_block_ = builder_.NewBlock();
  builder_.BeginBlock(else_block_);
}

void SpirvBuilder::IfRegion::end(bool branch_to_merge) {
  // Without an else part, the false edge goes from the header straight to the merge block, so
  // `else_phi_parent_` keeps the header's id from construction.
  Id& phi_parent = else_block_ ? else_phi_parent_ : then_phi_parent_;
  phi_parent = LeaveBranch(phi_parent, branch_to_merge);
  // The branch had to be closed first, as LeaveBranch reads the build point that changes here. The
  // merge instruction must come directly before the header's branch, so the two are written
  // together.
  builder_.setBuildPoint(header_block_);
  builder_.SelectionMerge(merge_block_, selection_control_);
  builder_.BranchConditional(condition_, then_block_, else_block_ ? else_block_ : merge_block_, then_weight_,
                             else_weight_);
  builder_.BeginBlock(merge_block_);
}

spv::Id SpirvBuilder::IfRegion::createMergePhi(Id then_value, Id else_value) const {
  // SPIR-V wants phis at the start of their block, so call this right after end(), before anything
  // else is added. Several may follow one another. Both values must have the same type.
  return builder_.createQuaternaryOp(spv::OpPhi, builder_.getTypeId(then_value), then_value, then_phi_parent_,
                                     else_value, else_phi_parent_);
}

// Switches.

SpirvBuilder::SwitchRegion::SwitchRegion(Id selector, uint32_t selection_control, SpirvBuilder& builder)
    : builder_(builder),
      selector_(selector),
      selection_control_(selection_control),
      header_block_(builder.getBuildPoint()),
      merge_block_(builder.NewBlock()) {}

void SpirvBuilder::SwitchRegion::CloseCase() {
  // Before the first case the build point is still the header, and a branch there would end it
  // before its switch is written. Later cases each go to the merge block, so none falls through to
  // the next.
  if (!cases_.empty()) builder_.BranchUnlessTerminated(merge_block_);
}

void SpirvBuilder::SwitchRegion::beginCase(uint32_t literal) {
  CloseCase();
  spv::Block* const block = builder_.NewBlock();
  // The switch is only written in end(), so the edge from the header is recorded now, once for
  // each block however many literals share it.
  block->addPredecessor(header_block_);
  cases_.emplace_back(literal, block);
  builder_.BeginBlock(block);
}

void SpirvBuilder::SwitchRegion::addCaseLiteral(uint32_t literal) {
  // A case must have been begun already, since the last entry is read. beginCase(1) and
  // addCaseLiteral(2) give two pairs with the same block.
  cases_.emplace_back(literal, cases_.back().second);
}

void SpirvBuilder::SwitchRegion::end() {
  CloseCase();
  builder_.setBuildPoint(header_block_);
  builder_.SelectionMerge(merge_block_, selection_control_);
  auto instruction = std::make_unique<spv::Instruction>(spv::OpSwitch);
  instruction->reserveOperands(2 + 2 * cases_.size());
  instruction->addIdOperand(selector_);
  // The merge block is the default target, and its edge from the header is recorded below.
  // Selector, default and pairs stand in the order that ForEachTarget reads; three literals make 8
  // operands.
  instruction->addIdOperand(merge_block_->getId());
  for (const auto& [literal, block] : cases_) {
    instruction->addImmediateOperand(literal);
    instruction->addIdOperand(block->getId());
  }
  builder_.addInstruction(std::move(instruction));
  merge_block_->addPredecessor(header_block_);
  builder_.BeginBlock(merge_block_);
}

}  // namespace rex::graphics
