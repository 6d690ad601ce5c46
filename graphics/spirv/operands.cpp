// What all guest instructions share: predication, loading operands, storing results, killing pixels.
#include <algorithm>
#include <bit>

#include "graphics/spirv/spirv_shader_translator.h"

namespace rex::graphics {
namespace {

// An operand with fewer components repeats its last one.
uint32_t ComponentOf(const OperandInfo& operand, uint32_t i) {
  // With a count of 2 and components {2, 0}, i = 3 is cut to place 1 and gives component 0. The
  // repetition needs a count of at least 1, because an unsigned 0 - 1 wraps and no longer limits
  // i.
  return operand.components[std::min(i, operand.component_count - 1)];
}

// Where a component of the instruction's result lies in the packed value. A scalar serves all of them.
uint32_t PackedPosition(uint32_t used_components, uint32_t component, uint32_t width) {
  // Counts the used components below this one. With y and w used (0b1010), w masks with 0b0111,
  // which leaves 0b0010, so w lies in place 1 of the packed value.
  const int before = std::popcount(used_components & ((1u << component) - 1));
  // A scalar has width 1, which takes all components to place 0.
  return std::min(static_cast<uint32_t>(before), width - 1);
}

}  // namespace

// Emits a branch on the predicate and leaves it open, so that following instructions with the same
// condition share it. It has to run before the instruction's own code is emitted, since that code
// goes into whatever block is open afterwards.
void SpirvShaderTranslator::UpdateInstructionPredication(bool is_predicated, bool condition) {
  if (is_predicated && instruction_predicate_merge_block && instruction_predicate_value == condition) return;
  // What is open now tests another value or isn't wanted any more. It has to close before a new
  // selection opens, or the two would nest.
  CloseInstructionPredication();
  if (!is_predicated) return;
  // The surrounding exec has already branched on this predicate value, so a second test would tell
  // nothing new. That holds until something inside the exec writes the predicate; from then on the
  // instruction needs its own branch.
  const bool exec_tests_the_same = exec_condition_merge_block && exec_condition_source == kPredicateSource &&
                                   exec_condition_value == condition && !exec_predicate_written;
  if (exec_tests_the_same) return;
  EnsureBuildPointAvailable();
  // Kept for the comparison at the top of the next call.
  instruction_predicate_value = condition;
  instruction_predicate_merge_block =
      OpenSelection(builder->Load(var_predicate), condition, spv::SelectionControlMaskNone);
}

// Operands.

spv::Id SpirvShaderTranslator::StorageAddressIndex(AddressingMode addressing, uint32_t index, bool is_float_constant) {
  if (addressing == AddressingMode::kAbsolute) {
    // Packing renumbers constants, while registers keep the guest's numbers.
    if (is_float_constant) index = PackedFloatConstant(index);
    return builder->makeIntConstant(static_cast<int>(index));
  }
  // A relative index can't be packed, as its sum is known only when the shader runs. It therefore
  // relies on constants bound under their own numbers, which is how PackedFloatConstant treats a
  // shader with uses_dynamic_float_constants.
  const Id base = addressing == AddressingMode::kRelativeA0 ? builder->Load(var_address_register)
                                                            : builder->LoadElement(var_loop_address, {const_int_0});
  return index ? builder->IAdd(base, builder->makeIntConstant(static_cast<int>(index))) : base;
}

// Draws bind only the constants that the shader uses, in their order.
uint32_t SpirvShaderTranslator::PackedFloatConstant(uint32_t index) const {
  // Numbers from 0 to 255 lie in words 0 to 3 of the usage bitmap. A greater one, like a constant
  // not marked as used below, falls back to index 0 instead of failing.
  if (index >= 256) return 0;
  if (shader().uses_dynamic_float_constants) return index;
  const auto& used = shader().float_constants_used;
  const uint64_t word = used[index / 64];
  if (!(word >> index % 64 & 1)) return 0;
  // The packed index is the number of used constants before this one. With 3, 70 and 72 used, 72
  // is bit 8 of word 1: bit 6 (constant 70) lies below it, word 0 adds one more, and the result is
  // 2. Whoever fills the buffer has to keep this same order.
  int below = std::popcount(word & ((uint64_t{1} << index % 64) - 1));
  for (uint32_t i = 0; i < index / 64; ++i) below += std::popcount(used[i]);
  return static_cast<uint32_t>(below);
}

// Loads the whole vector, without swizzle or modifiers. That lets a caller take different
// components of it with several calls of LoadOperandComponents and still emit a single load.
spv::Id SpirvShaderTranslator::LoadOperandStorage(const OperandInfo& operand) {
  const bool is_float_constant = operand.source == OperandSource::kFloatConstant;
  const Id index = StorageAddressIndex(operand.addressing, operand.index, is_float_constant);
  // Constants sit in a block, whose member 0 is the array, hence the additional index. Registers
  // are a plain array.
  return is_float_constant ? builder->LoadElement(uniform_float_constants, {const_int_0, index})
                           : builder->LoadElement(var_registers, {index});
}

spv::Id SpirvShaderTranslator::SelectOperandComponents(Id storage, const OperandInfo& operand, uint32_t mask) {
  // No components means no value; ApplyOperandModifiers passes this on unchanged.
  if (!mask) return spv::NoResult;
  if (mask == 0b1111 && operand.component_count == 4 && operand.HasStandardSwizzle()) return storage;
  uint_vector_temp.clear();
  for (uint32_t i = 0; i < 4; ++i) {
    // The result is packed: bits that aren't in the mask leave no gap. Mask 0b1010 on the swizzle
    // yxwz takes x for y and z for w, and so gives a vector of two, {0, 2}.
    if (mask >> i & 1) uint_vector_temp.push_back(ComponentOf(operand, i));
  }
  return builder->VectorShuffle(storage, storage, uint_vector_temp);
}

spv::Id SpirvShaderTranslator::ApplyOperandModifiers(Id value, const OperandInfo& operand, bool invert_negate,
                                                     bool force_absolute) {
  if (!value) return value;
  // The absolute value comes before the negation, so an operand with both gives -|x|. The other
  // order would lose the sign.
  if (force_absolute || operand.is_absolute_value) value = CallGlsl(GLSLstd450FAbs, value);
  // Two negations cancel: a negated operand with invert_negate set stays as it is. A caller can
  // thus subtract an operand by adding it inverted.
  return operand.is_negated != invert_negate ? builder->FNegate(value) : value;
}

spv::Id SpirvShaderTranslator::LoadOperandComponents(Id storage, const OperandInfo& operand, uint32_t mask,
                                                     bool invert_negate, bool force_absolute) {
  return ApplyOperandModifiers(SelectOperandComponents(storage, operand, mask), operand, invert_negate, force_absolute);
}

std::pair<spv::Id, spv::Id> SpirvShaderTranslator::LoadOperandScalarPair(Id storage, const OperandInfo& operand) {
  const Id a = LoadOperandComponents(storage, operand, 0b0001);
  // Giving back the same Id twice is more than a saving: TranslateScalarValue and MultiplyScalars
  // compare the Ids to find out that both operands are one value.
  const bool same = ComponentOf(operand, 0) == ComponentOf(operand, 1);
  return {a, same ? a : LoadOperandComponents(storage, operand, 0b0010)};
}

spv::Id SpirvShaderTranslator::AbsoluteOperand(Id value, const OperandInfo& operand) {
  // An absolute operand without negation was made non-negative when it was loaded. With negation
  // it is -|x|, and needs the call to lose its sign.
  return operand.is_absolute_value && !operand.is_negated ? value : CallGlsl(GLSLstd450FAbs, value);
}

// A mask of the components in which both operands are sure to read the same value, modifiers
// included. For xyzw and xxzz of one register it is 0b0101: x and z agree, y and w don't.
uint32_t SpirvShaderTranslator::IdenticalOperandComponents(const OperandInfo& a, const OperandInfo& b) {
  if (a.source != b.source || a.index != b.index || a.addressing != b.addressing || a.is_negated != b.is_negated ||
      a.is_absolute_value != b.is_absolute_value) {
    return 0;
  }
  uint32_t identical = 0;
  for (uint32_t i = 0; i < 4; ++i) identical |= uint32_t{ComponentOf(a, i) == ComponentOf(b, i)} << i;
  return identical;
}

// On the console, 0 times anything is 0, infinity and NaN included.
spv::Id SpirvShaderTranslator::ZeroIfAnyFactorZero(Id product, Id absolute_a, Id absolute_b) {
  const Id zero = FloatZero(static_cast<uint32_t>(builder->getNumComponents(product)));
  // Without the absolute values, -5 and 0 would give -5 and hide the zero. NMin returns the other
  // operand when one is NaN, so NaN times 0 is caught as well.
  const Id smaller = CallGlsl(GLSLstd450NMin, absolute_a, absolute_b);
  // The comparison also holds for -0, and the result is then +0 whatever the sign of the product.
  // If both factors are NaN, it fails and the product stays.
  return builder->Select(builder->Compare(spv::OpFOrdEqual, smaller, zero), zero, product);
}

// Results.

// The pointer to write through, or 0 when the module has no such thing.
spv::Id SpirvShaderTranslator::FindResultVariable(const ResultInfo& result, bool sets_up_export_stream) {
  switch (result.target) {
    case ResultTarget::kRegister:
      return builder->AccessChain(var_registers, {StorageAddressIndex(result.addressing, result.index, false)});
    case ResultTarget::kInterpolator:
      // An entry is 0 where the module has no such output, and StoreResult then drops the write.
      // The same goes for the colors and the export data.
      return interpolators[result.index];
    case ResultTarget::kPosition:
      return output_per_vertex ? builder->AccessChain(output_per_vertex, {const_int_0}) : 0;
    case ResultTarget::kPointSize:
      return var_point_size_edge_flag_kill_vertex;
    case ResultTarget::kExportAddress:
      return sets_up_export_stream ? var_memexport_address : 0;
    case ResultTarget::kExportData:
      return var_memexport_data[result.index];
    case ResultTarget::kColor:
      return output_fragment_data[result.index];
    case ResultTarget::kDepth:
      // With fragment interlock, depth goes to a variable of the shader instead of the pipeline's
      // depth output.
      return edram_fragment_interlock ? var_fsi_depth : output_fragment_depth;
    case ResultTarget::kNone:
      break;
  }
  return 0;
}

void SpirvShaderTranslator::NoteWrittenTarget(Id written_mask, uint32_t index) {
  // Bits gather over the run of the shader: index 2 adds 0b100 and leaves the others. One written
  // component is enough to count the target as written.
  builder->Store(written_mask, builder->BitwiseOr(builder->Load(written_mask), builder->makeUintConstant(1u << index)));
}

// `value` holds the used result components, packed: x to w without gaps. 0: there is none, only constants are written.
void SpirvShaderTranslator::StoreResult(const ResultInfo& result, Id value, bool sets_up_export_stream) {
  const uint32_t write_mask = result.UsedWriteMask();
  if (!write_mask) return;
  EnsureBuildPointAvailable();
  const Id variable = FindResultVariable(result, sets_up_export_stream);
  if (!variable) return;
  if (result.target == ResultTarget::kExportData) NoteWrittenTarget(var_memexport_data_written, result.index);
  if (result.target == ResultTarget::kColor && var_fsi_color_written) {
    NoteWrittenTarget(var_fsi_color_written, result.index);
  }

  const uint32_t used = result.UsedResultComponents();
  // With 0 for a value, BuildResult and InsertResult take each written component for a constant.
  if (!used) value = 0;
  // Depth is clamped even if the instruction doesn't ask for it. The constants 0 and 1 are in
  // range already.
  if (value && (result.is_clamped || result.target == ResultTarget::kDepth)) {
    value = ClampToUnit(value);
  }
  const auto target_size =
      static_cast<uint32_t>(builder->getNumTypeComponents(builder->getContainedTypeId(builder->getTypeId(variable))));
  // Four components need mask 0b1111, a scalar depth needs 0b0001. A target written whole doesn't
  // have its old value loaded.
  const bool whole = write_mask == (1u << target_size) - 1;
  Id stored = whole ? BuildResult(result, value, used, target_size)
                    : InsertResult(result, value, used, write_mask, builder->Load(variable));
  if (result.target == ResultTarget::kPointSize && (write_mask & 1)) stored = ClampPointSize(stored);
  builder->Store(variable, stored);
}

// The new value of a target that is written whole.
spv::Id SpirvShaderTranslator::BuildResult(const ResultInfo& result, Id value, uint32_t used_components,
                                           uint32_t target_size) {
  const uint32_t width = value ? static_cast<uint32_t>(builder->getNumComponents(value)) : 0;
  std::vector<Id> parts;          // for a scalar value, or for none
  std::vector<uint32_t> shuffle;  // for a vector value, with the constants 0 and 1 behind its components
  bool has_constants = false;
  // An equal width is needed, but not enough: the loop below also checks that each component stays
  // in its place.
  bool is_in_place = width == target_size;
  for (uint32_t k = 0; k < target_size; ++k) {
    const uint32_t component = result.components[k];
    const bool is_constant = !value || component > 3;
    const uint32_t is_one = component == kSelectOne;
    has_constants |= is_constant;
    parts.push_back(!is_constant ? value : is_one ? const_float_1 : const_float_0);
    // The constants lie behind the value, 0 at `width` and 1 at `width` + 1. With x and y used,
    // the result y, x, 0, 1 becomes the shuffle {1, 0, 2, 3}.
    shuffle.push_back(is_constant ? width + is_one : PackedPosition(used_components, component, width));
    is_in_place &= shuffle[k] == k;
  }
  if (target_size == 1) return parts[0];
  if (!value) return builder->makeCompositeConstant(FloatType(target_size), parts);
  // A scalar can't be an operand of a vector shuffle, so the vector is composed from repetitions
  // of it and the constants.
  if (width == 1) return builder->createCompositeConstruct(FloatType(target_size), parts);
  return is_in_place ? value : builder->VectorShuffle(value, has_constants ? const_float2_0_1 : value, shuffle);
}

// The same of one that keeps some components.
spv::Id SpirvShaderTranslator::InsertResult(const ResultInfo& result, Id value, uint32_t used_components,
                                            uint32_t write_mask, Id current) {
  const auto target_size = static_cast<uint32_t>(builder->getNumComponents(current));
  const uint32_t width = value ? static_cast<uint32_t>(builder->getNumComponents(value)) : 0;
  // A shuffle takes two vectors, but the result may mix three: the current value, the constants
  // and the packed value. So there are two steps, each of which leaves the other's components
  // alone.
  std::vector<uint32_t> constants;  // components of the current value, and behind them 0 and 1
  std::vector<uint32_t> values;     // components of the current value, and behind them those of the packed one
  bool has_constants = false;
  bool has_values = false;
  for (uint32_t k = 0; k < target_size; ++k) {
    const uint32_t component = result.components[k];
    const bool is_written = write_mask >> k & 1;
    const bool is_constant = is_written && (!value || component > 3);
    const bool is_value = is_written && !is_constant;
    has_constants |= is_constant;
    has_values |= is_value;
    constants.push_back(is_constant ? target_size + (component == kSelectOne) : k);
    // If y is set to 0 and w to the first packed component, `constants` is {0, 4, 2, 3} and
    // `values` is {0, 1, 2, 4}.
    values.push_back(is_value ? target_size + PackedPosition(used_components, component, width) : k);
  }
  if (has_constants) current = builder->VectorShuffle(current, const_float2_0_1, constants);
  if (!has_values) return current;
  if (width > 1) return builder->VectorShuffle(current, value, values);
  for (uint32_t k = 0; k < target_size; ++k) {
    // Indices of the packed value begin at target_size, so a difference from k marks exactly the
    // components to fill.
    if (values[k] != k) current = builder->CompositeInsert(value, current, k);
  }
  return current;
}

// Compared as bits, floats that aren't negative are in order.
spv::Id SpirvShaderTranslator::ClampPointSize(Id point_size_edge_flag_kill_vertex) {
  // 1.0 is 0x3F800000 and 2.0 is 0x40000000, in order as integers too. A set sign bit makes the
  // integer negative, so a negative size rises to a non-negative minimum; a NaN is brought into
  // the range as well, where a float comparison would fail.
  const Id bits = builder->Bitcast(type_int, builder->CompositeExtract(point_size_edge_flag_kill_vertex, 0));
  const Id minimum = builder->Bitcast(type_int, LoadSystemConstant(SystemConstant::kPointVertexDiameterMin));
  const Id maximum = builder->Bitcast(type_int, LoadSystemConstant(SystemConstant::kPointVertexDiameterMax));
  // The maximum is applied last, and wins if the limits should cross.
  const Id clamped = CallGlsl(GLSLstd450SMin, CallGlsl(GLSLstd450SMax, bits, minimum), maximum);
  return builder->CompositeInsert(builder->Bitcast(type_float, clamped), point_size_edge_flag_kill_vertex, 0);
}

// Killing.

// The rest of the shader still runs, for what its neighbours need of it.
void SpirvShaderTranslator::KillPixel(Id condition, uint8_t pending_exports) {
  if (!IsPixelShader()) return;
  SpirvBuilder::IfRegion killed(condition, spv::SelectionControlMaskNone, *builder);
  // Has to come before the demotion: a helper invocation's writes to memory have no effect, so
  // exports still pending would be lost.
  ExportToMemory(pending_exports);
  if (var_kill_pixel) builder->Store(var_kill_pixel, builder->makeBoolConstant(true));
  // Unlike OpKill, this doesn't end the block, so the region can close normally and derivatives in
  // the neighbouring pixels stay defined.
  if (device_caps.demote_to_helper_invocation) builder->createNoResultOp(spv::OpDemoteToHelperInvocationEXT);
  killed.end();
}

}  // namespace rex::graphics
