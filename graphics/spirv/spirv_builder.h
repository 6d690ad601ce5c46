// Builds a SPIR-V module: glslang's builder, with the emitters that translated shaders use everywhere.
//
// Everything is appended to the build point, the current block. A selection keeps track of the blocks that it is left
// from, for the values that both sides give:
//
//   SpirvBuilder::IfRegion loaded(condition, spv::SelectionControlMaskNone, builder);
//   const Id value = builder.Load(pointer);
//   loaded.end();
//   const Id result = loaded.createMergePhi(value, otherwise);
#pragma once

#include <cstdint>
#include <initializer_list>
#include <span>
#include <utility>
#include <vector>

#include <glslang/SPIRV/GLSL.std.450.h>
#include <glslang/SPIRV/SpvBuilder.h>

namespace rex::graphics {

class SpirvBuilder : public spv::Builder {
 public:
  using Id = spv::Id;
  using Builder = spv::Builder;

  class IfRegion;
  class SwitchRegion;

  SpirvBuilder(uint32_t spirv_version, uint32_t generator) : Builder(spirv_version, generator, nullptr) {}
  ~SpirvBuilder() override;

  // Instructions whose result type the caller knows.

  Id createQuaternaryOp(spv::Op op, Id type, Id a, Id b, Id c, Id d);
  // "Precise" arithmetic is never fused with its neighbours: it carries NoContraction.
  Id createPreciseUnaryOp(spv::Op op, Id type, Id operand);
  Id createPreciseBinOp(spv::Op op, Id type, Id a, Id b);
  Id createExtInstCall1(Id type, Id instruction_set, uint32_t instruction, Id a);
  Id createExtInstCall2(Id type, Id instruction_set, uint32_t instruction, Id a, Id b);
  Id createExtInstCall3(Id type, Id instruction_set, uint32_t instruction, Id a, Id b, Id c);

  // Short forms, named after their instruction: the result's type follows from the operands.

  Id Load(Id pointer) { return createLoad(pointer, spv::NoPrecision); }
  void Store(Id pointer, Id value) { createStore(value, pointer); }
  Id AccessChain(Id base, std::initializer_list<Id> indices);
  Id LoadElement(Id base, std::initializer_list<Id> indices) { return Load(AccessChain(base, indices)); }

  Id CompositeExtract(Id composite, uint32_t index);
  Id CompositeInsert(Id object, Id composite, uint32_t index);
  // Components of the two vectors laid end to end. A single one comes out as a scalar.
  Id VectorShuffle(Id first, Id second, std::span<const uint32_t> components);
  Id VectorShuffle(Id first, Id second, std::initializer_list<uint32_t> components) {
    return VectorShuffle(first, second, std::span(components.begin(), components.size()));
  }
  Id CompositeConstruct(Id type, std::initializer_list<Id> parts) {
    return createOp(spv::OpCompositeConstruct, type, std::vector<Id>(parts));
  }
  // A scalar as it is, or, for a vector type, repeated in every component. A constant gives a constant.
  Id SmearIfNeeded(Id scalar, Id type);

  Id FNegate(Id a) { return createPreciseUnaryOp(spv::OpFNegate, getTypeId(a), a); }
  Id FAdd(Id a, Id b) { return createPreciseBinOp(spv::OpFAdd, getTypeId(a), a, b); }
  Id FSub(Id a, Id b) { return createPreciseBinOp(spv::OpFSub, getTypeId(a), a, b); }
  Id FDiv(Id a, Id b) { return createPreciseBinOp(spv::OpFDiv, getTypeId(a), a, b); }
  Id FMul(Id a, Id b);  // also a vector times a scalar
  Id IAdd(Id a, Id b) { return createBinOp(spv::OpIAdd, getTypeId(a), a, b); }
  Id ISub(Id a, Id b) { return createBinOp(spv::OpISub, getTypeId(a), a, b); }
  Id IMul(Id a, Id b) { return createBinOp(spv::OpIMul, getTypeId(a), a, b); }
  Id UDiv(Id a, Id b) { return createBinOp(spv::OpUDiv, getTypeId(a), a, b); }
  Id UMod(Id a, Id b) { return createBinOp(spv::OpUMod, getTypeId(a), a, b); }

  Id BitwiseAnd(Id a, Id b) { return createBinOp(spv::OpBitwiseAnd, getTypeId(a), a, b); }
  Id BitwiseOr(Id a, Id b) { return createBinOp(spv::OpBitwiseOr, getTypeId(a), a, b); }
  Id BitwiseXor(Id a, Id b) { return createBinOp(spv::OpBitwiseXor, getTypeId(a), a, b); }
  Id BitwiseNot(Id a) { return createUnaryOp(spv::OpNot, getTypeId(a), a); }
  Id ShiftLeft(Id a, Id bits) { return createBinOp(spv::OpShiftLeftLogical, getTypeId(a), a, bits); }
  Id ShiftRight(Id a, Id bits) { return createBinOp(spv::OpShiftRightLogical, getTypeId(a), a, bits); }
  Id BitFieldUExtract(Id value, uint32_t offset, uint32_t count);
  Id BitFieldSExtract(Id value, uint32_t offset, uint32_t count);
  Id BitFieldInsert(Id value, Id inserted, uint32_t offset, uint32_t count);
  Id Bitcast(Id type, Id a) { return getTypeId(a) == type ? a : createUnaryOp(spv::OpBitcast, type, a); }

  Id Compare(spv::Op op, Id a, Id b);  // bool, or a vector of them
  Id IsNonZero(Id a) { return Compare(spv::OpINotEqual, a, makeUintConstant(0)); }
  Id TestBits(Id a, uint32_t mask) { return IsNonZero(BitwiseAnd(a, makeUintConstant(mask))); }  // any of them set
  Id LogicalAnd(Id a, Id b) { return createBinOp(spv::OpLogicalAnd, getTypeId(a), a, b); }
  Id LogicalOr(Id a, Id b) { return createBinOp(spv::OpLogicalOr, getTypeId(a), a, b); }
  Id LogicalNot(Id a) { return createUnaryOp(spv::OpLogicalNot, getTypeId(a), a); }
  // One condition also chooses between whole vectors.
  Id Select(Id condition, Id if_true, Id if_false);

  // Blocks. A new one belongs to the function once it is begun: so it follows what leads to it.
  spv::Block* NewBlock() { return new spv::Block(getUniqueId(), buildPoint->getParent()); }
  void BeginBlock(spv::Block* block);
  void Branch(spv::Block* target) { createBranch(true, target); }
  void BranchUnlessTerminated(spv::Block* target) {
    if (!buildPoint->isTerminated()) Branch(target);
  }
  // The weights are left out when both are zero.
  void SelectionMerge(spv::Block* merge, uint32_t control) { createSelectionMerge(merge, control); }
  void BranchConditional(Id condition, spv::Block* if_true, spv::Block* if_false, uint32_t true_weight = 0,
                         uint32_t false_weight = 0);

  // The blocks that control can reach in a function, by id.
  std::vector<bool> FindReachableBlocks(const spv::Function& function) const;

  // The module's words. What can't be reached is left out, with the names and decorations of its results.
  std::vector<uint32_t> Serialize() const;

 private:
  spv::Block* BlockOf(Id label) const { return module.getInstruction(label)->getBlock(); }
  template <typename Visitor>
  void ForEachTarget(spv::Block& block, const Visitor& visit) const;
};

// A structured selection. The part that begins with its construction runs when the condition holds.
class SpirvBuilder::IfRegion {
 public:
  IfRegion(Id condition, uint32_t selection_control, SpirvBuilder& builder, uint32_t then_weight = 0,
           uint32_t else_weight = 0);
  IfRegion(const IfRegion&) = delete;
  IfRegion& operator=(const IfRegion&) = delete;

  // `branch_to_merge` false: the part before has ended by itself, with a kill for instance.
  void beginElse(bool branch_to_merge = true);
  void end(bool branch_to_merge = true);
  // After the end: the value of the side that was taken. Without an else part, `else_value` was there before.
  Id createMergePhi(Id then_value, Id else_value) const;

 private:
  Id LeaveBranch(Id phi_parent, bool branch_to_merge);

  SpirvBuilder& builder_;
  const Id condition_;
  const uint32_t selection_control_;
  const uint32_t then_weight_;
  const uint32_t else_weight_;
  spv::Block* const header_block_;
  spv::Block* const then_block_;
  spv::Block* else_block_ = nullptr;
  spv::Block* const merge_block_;
  Id then_phi_parent_;
  Id else_phi_parent_;
};

// A structured switch. A value without a case goes straight to the code behind the end.
class SpirvBuilder::SwitchRegion {
 public:
  SwitchRegion(Id selector, uint32_t selection_control, SpirvBuilder& builder);
  SwitchRegion(const SwitchRegion&) = delete;
  SwitchRegion& operator=(const SwitchRegion&) = delete;

  void beginCase(uint32_t literal);
  void addCaseLiteral(uint32_t literal);  // another value for the case that was begun last
  void end();

  Id header() const { return header_block_->getId(); }  // where a value without a case comes from

 private:
  void CloseCase();

  SpirvBuilder& builder_;
  const Id selector_;
  const uint32_t selection_control_;
  spv::Block* const header_block_;
  spv::Block* const merge_block_;
  std::vector<std::pair<uint32_t, spv::Block*>> cases_;
};

}  // namespace rex::graphics
