// The arithmetic instructions, and their vector part. It computes the components that are written somewhere, packed.
#include <bit>

#include "graphics/spirv/spirv_shader_translator.h"

namespace rex::graphics {
namespace {

// What the instructions that compare compare by. A NaN is unequal to everything, and nothing else.
spv::Op ComparisonOf(VectorOpcode opcode) {
  switch (opcode) {
    case VectorOpcode::kSeq:
    case VectorOpcode::kCndEq:
    case VectorOpcode::kSetpEqPush:
    case VectorOpcode::kKillEq:
      return spv::OpFOrdEqual;
    case VectorOpcode::kSgt:
    case VectorOpcode::kCndGt:
    case VectorOpcode::kSetpGtPush:
    case VectorOpcode::kKillGt:
      return spv::OpFOrdGreaterThan;
    case VectorOpcode::kSne:
    case VectorOpcode::kSetpNePush:
    case VectorOpcode::kKillNe:
      return spv::OpFUnordNotEqual;
    // Strict, while max takes equality too: of two equal operands min returns the second and max
    // the first.
    case VectorOpcode::kMin:
      return spv::OpFOrdLessThan;
    // Opcodes that compare nothing end up here as well, so a new one that compares needs its own
    // case unless it tests for greater or equal.
    default:  // sge, cndge, setp_ge_push, kill_ge, max, maxa
      return spv::OpFOrdGreaterThanEqual;
  }
}

}  // namespace

// Runs both halves of an arithmetic instruction. All operands are loaded before a result is
// stored, so neither half sees what the other writes to a register.
void SpirvShaderTranslator::OnAlu(const AluInfo& alu, uint8_t pending_exports) {
  if (alu.HasNoEffect()) return;
  UpdateInstructionPredication(alu.is_predicated, alu.predicate_condition);
  EnsureBuildPointAvailable();

  // Both parts read the registers as they were before the instruction, a0 included.
  std::array<Id, 2> scalar_storage = {};
  // Must stay ahead of the vector part, which may set the address register that these operands can
  // be indexed with.
  for (uint32_t i = 0; i < alu.scalar_operand_count; ++i) {
    scalar_storage[i] = LoadOperandStorage(alu.scalar_operands[i]);
  }
  bool writes_predicate = false;
  // Either part may set writes_predicate; neither ever clears it.
  const Id vector_value = TranslateVectorOperation(alu, pending_exports, writes_predicate);
  Id scalar_value = TranslateScalarOperation(alu, scalar_storage, pending_exports, writes_predicate);
  // A new scalar result is kept for later instructions. A scalar part that yields none but still
  // writes a register writes the kept one again.
  if (scalar_value) {
    builder->Store(var_previous_scalar, scalar_value);
  } else if (alu.scalar_result.UsedWriteMask()) {
    scalar_value = builder->Load(var_previous_scalar);
  }
  StoreResult(alu.vector_result, vector_value, alu.MemExportStreamConstant() >= 0);
  StoreResult(alu.scalar_result, scalar_value);
  // Comes after the results are stored, because they still belong under the old predicate. Closing
  // the region makes the next instruction check the new one.
  if (writes_predicate) {
    exec_predicate_written = true;
    CloseInstructionPredication();
  }
}

spv::Id SpirvShaderTranslator::TranslateVectorOperation(const AluInfo& alu, uint8_t pending_exports,
                                                        bool& writes_predicate) {
  const uint32_t used = alu.vector_result.UsedResultComponents();
  const uint32_t effects = InfoOf(alu.vector_opcode).effects;
  // An instruction whose result goes nowhere may still kill the pixel, or set the predicate or the
  // address register.
  if (!used && !effects) return 0;
  VectorOperands operands = {alu.vector_operands, {}};
  // TranslateCube takes all three axes from the first operand, so the second is not loaded.
  const uint32_t operand_count = alu.vector_opcode == VectorOpcode::kCube ? 1 : alu.vector_operand_count;
  for (uint32_t i = 0; i < operand_count; ++i) operands.storage[i] = LoadOperandStorage(alu.vector_operands[i]);

  if (effects & kKillsPixel) {
    // All four components are compared, whatever the write mask, and one that passes is enough to
    // kill the pixel.
    const Id any =
        builder->createUnaryOp(spv::OpAny, type_bool,
                               builder->Compare(ComparisonOf(alu.vector_opcode), LoadOperand(operands, 0, 0b1111),
                                                LoadOperand(operands, 1, 0b1111)));
    KillPixel(any, pending_exports);
    // One scalar stands for all the components written, as it does for dot products and the other
    // operations with a single value.
    return const_float_0;
  }
  if (effects & kSetsPredicate) {
    writes_predicate = true;
    return TranslateSetpPush(alu.vector_opcode, operands, used);
  }
  if (effects & kSetsAddress) {
    // Adding a half before the floor in StoreAddressRegister rounds to the nearest integer, halves
    // upwards: 2.5 gives 3 and -1.5 gives -1. The operands were loaded before, so the maximum
    // computed below doesn't depend on the new address.
    StoreAddressRegister(builder->FAdd(LoadOperand(operands, 0, 0b1000), builder->makeFloatConstant(0.5f)));
    if (!used) return 0;
  }
  return TranslateVectorValue(alu.vector_opcode, operands, used);
}

spv::Id SpirvShaderTranslator::TranslateVectorValue(VectorOpcode opcode, const VectorOperands& operands,
                                                    uint32_t used) {
  // Each call emits the load anew, packed to the used components: for 0b1010 a float2 of y and w.
  // Operands that an opcode doesn't name are never loaded here.
  const auto a = [&] { return LoadOperand(operands, 0, used); };
  const auto b = [&] { return LoadOperand(operands, 1, used); };
  const auto c = [&] { return LoadOperand(operands, 2, used); };
  const auto width = static_cast<uint32_t>(std::popcount(used));
  switch (opcode) {
    case VectorOpcode::kAdd: {
      // C++ leaves open which argument is evaluated first. A named first operand fixes the order
      // of the emitted instructions.
      const Id first = a();
      return builder->FAdd(first, b());
    }
    case VectorOpcode::kMul:
      return MultiplyOperands(operands, used);
    case VectorOpcode::kMad: {
      const Id product = MultiplyOperands(operands, used);
      return builder->FAdd(product, c());
    }
    case VectorOpcode::kMax:
    case VectorOpcode::kMin:
    case VectorOpcode::kMaxA: {
      const Id first = a();
      // The maximum or minimum of a value and itself is that value, so a move written in this way
      // needs no comparison.
      if ((IdenticalOperandComponents(operands.info[0], operands.info[1]) & used) == used) return first;
      const Id second = b();
      // A NaN on either side fails the comparison and the second operand is returned: max(NaN, 2)
      // is 2, but max(2, NaN) is NaN.
      return builder->Select(builder->Compare(ComparisonOf(opcode), first, second), first, second);
    }
    case VectorOpcode::kSeq:
    case VectorOpcode::kSgt:
    case VectorOpcode::kSge:
    case VectorOpcode::kSne: {
      const Id first = a();
      return builder->Select(builder->Compare(ComparisonOf(opcode), first, b()), FloatOne(width), FloatZero(width));
    }
    case VectorOpcode::kFrc:
      return CallGlsl(GLSLstd450Fract, a());
    case VectorOpcode::kTrunc:
      return CallGlsl(GLSLstd450Trunc, a());
    case VectorOpcode::kFloor:
      return CallGlsl(GLSLstd450Floor, a());
    case VectorOpcode::kCndEq:
    case VectorOpcode::kCndGe:
    case VectorOpcode::kCndGt: {
      // Each component chooses for itself. A NaN passes none of these three tests and takes the
      // third operand.
      const Id condition = builder->Compare(ComparisonOf(opcode), a(), FloatZero(width));
      const Id if_true = b();
      return builder->Select(condition, if_true, c());
    }
    case VectorOpcode::kDp4:
      return TranslateDotProduct(operands, 4);
    case VectorOpcode::kDp3:
      return TranslateDotProduct(operands, 3);
    case VectorOpcode::kDp2Add: {
      const Id sum = TranslateDotProduct(operands, 2);
      // The third operand adds one component, the first that its swizzle names.
      return builder->FAdd(sum, LoadOperand(operands, 2, 0b0001));
    }
    case VectorOpcode::kCube:
      return TranslateCube(operands, used);
    case VectorOpcode::kMax4:
      return TranslateMax4(operands);
    case VectorOpcode::kDst:
      return TranslateDst(operands, used);
    default:
      EmitTranslationError("Unknown ALU vector operation");
      return 0;
  }
}

spv::Id SpirvShaderTranslator::LoadOperand(const VectorOperands& operands, uint32_t i, uint32_t mask) {
  return LoadOperandComponents(operands.storage[i], operands.info[i], mask);
}

// Products of the first two operands. A factor times itself is 0 only where it is 0: it needs no test.
spv::Id SpirvShaderTranslator::MultiplyOperands(const VectorOperands& operands, uint32_t used) {
  const OperandInfo& a_info = operands.info[0];
  const OperandInfo& b_info = operands.info[1];
  const Id a = LoadOperand(operands, 0, used);
  const Id b = LoadOperand(operands, 1, used);
  const Id product = builder->FMul(a, b);
  // The console's product is 0 if either factor is, even if the other is infinite or NaN, where
  // the host's would be NaN. Only components whose factors differ need that correction.
  const uint32_t tested = used & ~IdenticalOperandComponents(a_info, b_info);
  if (!tested) return product;
  if (tested == used) return ZeroIfAnyFactorZero(product, AbsoluteOperand(a, a_info), AbsoluteOperand(b, b_info));

  const auto width = static_cast<uint32_t>(std::popcount(used));
  std::vector<uint32_t> picked;   // components of the product to be tested
  std::vector<uint32_t> rebuilt;  // where the whole takes its components from: the product, and behind it the tested
  // With x, y and w used and only y identical, width is 3, picked becomes {0, 2} and rebuilt {3,
  // 1, 4}: x and w come from the corrected part, y from the plain product.
  for (uint32_t i = 0; i < 4; ++i) {
    if (!(used >> i & 1)) continue;
    const auto position = static_cast<uint32_t>(rebuilt.size());
    const bool is_tested = tested >> i & 1;
    rebuilt.push_back(is_tested ? width + static_cast<uint32_t>(picked.size()) : position);
    if (is_tested) picked.push_back(position);
  }
  const Id part = ZeroIfAnyFactorZero(builder->VectorShuffle(product, product, picked),
                                      AbsoluteOperand(builder->VectorShuffle(a, a, picked), a_info),
                                      AbsoluteOperand(builder->VectorShuffle(b, b, picked), b_info));
  // A single corrected component is a scalar, which a vector shuffle can't take, so it is inserted
  // at its packed position.
  return picked.size() == 1 ? builder->CompositeInsert(part, product, picked[0])
                            : builder->VectorShuffle(product, part, rebuilt);
}

// Summed from x to w, one after the other.
spv::Id SpirvShaderTranslator::TranslateDotProduct(const VectorOperands& operands, uint32_t component_count) {
  const uint32_t identical = IdenticalOperandComponents(operands.info[0], operands.info[1]);
  Id sum = 0;
  // Each product is corrected on its own, so a zero factor removes its term and no other. The
  // order is fixed because rounding makes a sum of floats depend on it.
  for (uint32_t i = 0; i < component_count; ++i) {
    const Id a = LoadOperand(operands, 0, 1u << i);
    const Id b = LoadOperand(operands, 1, 1u << i);
    Id product = builder->FMul(a, b);
    if (!(identical >> i & 1)) {
      product =
          ZeroIfAnyFactorZero(product, AbsoluteOperand(a, operands.info[0]), AbsoluteOperand(b, operands.info[1]));
    }
    // Starts from the first product and not from 0, which would cost an addition and turn a sum of
    // -0 into +0.
    sum = sum ? builder->FAdd(sum, product) : product;
  }
  return sum;
}

// The largest of the components that the operand names.
spv::Id SpirvShaderTranslator::TranslateMax4(const VectorOperands& operands) {
  // A component that is named twice counts once: for x, x, y, x the mask is 0b0011, and a single
  // maximum is emitted.
  uint32_t named = 0;
  for (const uint32_t component : operands.info[0].components) named |= 1u << component;
  // The modifiers are applied to the whole register before the swizzle, so the components below
  // are numbered as in the register.
  const Id value = ApplyOperandModifiers(operands.storage[0], operands.info[0]);
  Id largest = 0;
  for (uint32_t i = 0; i < 4; ++i) {
    if (!(named >> i & 1)) continue;
    const Id component = builder->CompositeExtract(value, i);
    // NMax prefers a number to a NaN, so the result is NaN only if all the named components are.
    largest = largest ? CallGlsl(GLSLstd450NMax, largest, component) : component;
  }
  return largest;
}

// The distance vector (1, a.y * b.y, a.z, b.w).
spv::Id SpirvShaderTranslator::TranslateDst(const VectorOperands& operands, uint32_t used) {
  std::vector<Id> parts;
  if (used & 0b0001) parts.push_back(const_float_1);
  // Goes through MultiplyOperands, so that the rule for zero factors holds here too.
  if (used & 0b0010) parts.push_back(MultiplyOperands(operands, 0b0010));
  if (used & 0b0100) parts.push_back(LoadOperand(operands, 0, 0b0100));
  if (used & 0b1000) parts.push_back(LoadOperand(operands, 1, 0b1000));
  return JoinComponents(parts);
}

spv::Id SpirvShaderTranslator::JoinComponents(const std::vector<Id>& parts) {
  // SPIR-V has no vectors of one component, so a single part is returned as it is. The list must
  // not be empty, which OnTextureFetch checks before it calls.
  return parts.size() == 1 ? parts[0]
                           : builder->createCompositeConstruct(FloatType(static_cast<uint32_t>(parts.size())), parts);
}

// The predicate by the w components; the value counts on from x, unless the x components pass the same test.
spv::Id SpirvShaderTranslator::TranslateSetpPush(VectorOpcode opcode, const VectorOperands& operands, uint32_t used) {
  const auto passes = [&](Id a, uint32_t component) {
    const Id b = LoadOperand(operands, 1, component);
    return builder->LogicalAnd(builder->Compare(spv::OpFOrdEqual, a, const_float_0),
                               builder->Compare(ComparisonOf(opcode), b, const_float_0));
  };
  // The predicate is set even if no component of the result is written.
  builder->Store(var_predicate, passes(LoadOperand(operands, 0, 0b1000), 0b1000));
  if (!used) return 0;
  const Id a = LoadOperand(operands, 0, 0b0001);
  // If x passes, -1 + 1 gives 0. Otherwise the counter goes up: 2 becomes 3, and a 0 whose second
  // operand fails the test becomes 1.
  return builder->FAdd(builder->Select(passes(a, 0b0001), builder->makeFloatConstant(-1.0f), a), const_float_1);
}

void SpirvShaderTranslator::StoreAddressRegister(Id value) {
  // The limits are applied before the conversion, whose result is undefined for floats that an
  // integer can't hold. 300.7 becomes 255, and a NaN -256.
  const Id clamped = CallGlsl(GLSLstd450NClamp, CallGlsl(GLSLstd450Floor, value), builder->makeFloatConstant(-256.0f),
                              builder->makeFloatConstant(255.0f));
  builder->Store(var_address_register, builder->createUnaryOp(spv::OpConvertFToS, type_int, clamped));
}

// Cube maps: the place on a face (x, y), twice the major axis (z), the face (w). The axes come in x, z and w.
spv::Id SpirvShaderTranslator::TranslateCube(const VectorOperands& operands, uint32_t used) {
  SpirvBuilder& b = *builder;
  const OperandInfo& info = operands.info[0];
  const Id z = LoadOperand(operands, 0, 0b0001);
  const Id x = LoadOperand(operands, 0, 0b0100);
  const Id y = LoadOperand(operands, 0, 0b1000);
  const Id absolute_x = AbsoluteOperand(x, info);
  const Id absolute_y = AbsoluteOperand(y, info);
  const Id absolute_z = AbsoluteOperand(z, info);
  // Ties go to z, then y, then x. is_y_major compares with x alone, so it means something only
  // where z has lost, as by_axis makes sure.
  const Id is_z_major = b.LogicalAnd(b.Compare(spv::OpFOrdGreaterThanEqual, absolute_z, absolute_x),
                                     b.Compare(spv::OpFOrdGreaterThanEqual, absolute_z, absolute_y));
  const Id is_y_major = b.Compare(spv::OpFOrdGreaterThanEqual, absolute_y, absolute_x);
  const auto by_axis = [&](Id z_major, Id y_major, Id x_major) {
    return b.Select(is_z_major, z_major, b.Select(is_y_major, y_major, x_major));
  };
  const Id axis = by_axis(z, y, x);
  // An axis of -0 counts as positive.
  const Id is_negative = b.Compare(spv::OpFOrdLessThan, axis, const_float_0);
  const auto with_sign_of_axis = [&](Id value) { return b.Select(is_negative, b.FNegate(value), value); };

  std::vector<Id> parts;
  // For (x, y, z) = (1, -3, 2) the major axis is y and negative: the result is (-2, 1, -6, 3).
  if (used & 0b0001) parts.push_back(by_axis(b.FNegate(y), with_sign_of_axis(z), b.FNegate(y)));
  if (used & 0b0010) parts.push_back(by_axis(with_sign_of_axis(x), x, with_sign_of_axis(b.FNegate(z))));
  // Neither place is larger than the major axis, so dividing by the absolute value of this gives
  // -0.5 to 0.5. Adding 1.5 then leads to the range from 1 to 2 that PrepareCubeDirection expects.
  if (used & 0b0100) parts.push_back(b.FMul(axis, b.makeFloatConstant(2.0f)));
  if (used & 0b1000) {
    // The same numbering that PrepareCubeDirection takes apart: the axis times two, plus one for
    // the negative side.
    const Id first_face = by_axis(b.makeFloatConstant(4.0f), b.makeFloatConstant(2.0f), const_float_0);
    parts.push_back(b.FAdd(first_face, b.Select(is_negative, const_float_1, const_float_0)));
  }
  return JoinComponents(parts);
}

}  // namespace rex::graphics
