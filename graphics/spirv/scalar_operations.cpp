// The scalar part of an arithmetic instruction. Its value also becomes the previous scalar, which the next may read.
#include <limits>
#include <tuple>

#include "graphics/spirv/spirv_shader_translator.h"

namespace rex::graphics {
namespace {

constexpr float kMaximum = std::numeric_limits<float>::max();
constexpr float kInfinity = std::numeric_limits<float>::infinity();
// The same as bits. As a float, a driver may take -0 for 0.
constexpr uint32_t kMaximumBits = 0x7F7FFFFF;
// Combined with the sign bit these give the negative counterparts: kSignBit | kMaximumBits is
// 0xFF7FFFFF, the lowest finite float, and kSignBit alone is -0.
constexpr uint32_t kInfinityBits = 0x7F800000;
constexpr uint32_t kSignBit = 0x80000000;

// What the instructions that test against 0 test by.
spv::Op ComparisonOf(ScalarOpcode opcode) {
  switch (opcode) {
    case ScalarOpcode::kSgts:
    case ScalarOpcode::kSetpGt:
    case ScalarOpcode::kKillsGt:
      return spv::OpFOrdGreaterThan;
    case ScalarOpcode::kSges:
    case ScalarOpcode::kSetpGe:
    case ScalarOpcode::kKillsGe:
      return spv::OpFOrdGreaterThanEqual;
    case ScalarOpcode::kSnes:
    case ScalarOpcode::kSetpNe:
    case ScalarOpcode::kKillsNe:
      // Unordered, unlike the others: NaN counts as different from 0, while it fails the ordered
      // tests.
      return spv::OpFUnordNotEqual;
    default:  // seqs, setp_eq, setp_inv, setp_rstr, kills_eq, kills_one
      return spv::OpFOrdEqual;
  }
}

}  // namespace

// Returns the scalar result, or 0 if there is none. Effects come first: kills and predicate writes
// return a value of their own, while an address write goes on to compute an ordinary one.
spv::Id SpirvShaderTranslator::TranslateScalarOperation(const AluInfo& alu, const std::array<Id, 2>& storage,
                                                        uint8_t pending_exports, bool& writes_predicate) {
  const ScalarOpcode opcode = alu.scalar_opcode;
  const ScalarOpcodeInfo& info = InfoOf(opcode);
  // No new value, so there is nothing to replace the previous scalar with.
  if (opcode == ScalarOpcode::kRetainPrev) return 0;

  Id a = 0;
  Id b = 0;
  const auto& operands = alu.scalar_operands;
  // One component from each of two operands, each with its own storage. The next form takes both
  // values from two components of a single operand.
  if (info.form == ScalarForm::kConstantAndRegister) {
    a = LoadOperandComponents(storage[0], operands[0], 0b0001);
    b = LoadOperandComponents(storage[1], operands[1], 0b0001);
  } else if (info.components_read == 2) {
    std::tie(a, b) = LoadOperandScalarPair(storage[0], operands[0]);
  } else if (info.form == ScalarForm::kThirdOperand) {
    a = LoadOperandComponents(storage[0], operands[0], 0b0001);
  }

  if (info.effects & kKillsPixel) {
    const Id reference = opcode == ScalarOpcode::kKillsOne ? const_float_1 : const_float_0;
    // The pending exports go along because KillPixel must write them out before it demotes the
    // pixel. The result is 0 whether or not the pixel is killed.
    KillPixel(builder->Compare(ComparisonOf(opcode), a, reference), pending_exports);
    return const_float_0;
  }
  if (info.effects & kSetsPredicate) {
    // Is set here but not cleared anywhere in this method, so the caller has to begin with false.
    writes_predicate = true;
    return TranslateSetp(opcode, a);
  }
  if (info.effects & kSetsAddress) {
    // The address comes from a alone, and maxas adds a half to it. The instruction's own result is
    // still the greater of a and b, without that half.
    StoreAddressRegister(opcode == ScalarOpcode::kMaxAs ? builder->FAdd(a, builder->makeFloatConstant(0.5f)) : a);
  }
  return TranslateScalarValue(opcode, a, b);
}

spv::Id SpirvShaderTranslator::TranslateScalarValue(ScalarOpcode opcode, Id a, Id b) {
  SpirvBuilder& build = *builder;
  // A function, so that the load is emitted just for the opcodes that use it.
  const auto previous = [&] { return build.Load(var_previous_scalar); };
  switch (opcode) {
    case ScalarOpcode::kAdds:
    case ScalarOpcode::kAddsc0:
    case ScalarOpcode::kAddsc1:
      // The c0 and c1 forms differ in where a and b came from, which is settled by now.
      return build.FAdd(a, b);
    case ScalarOpcode::kAddsPrev:
      return build.FAdd(a, previous());
    case ScalarOpcode::kSubs:
    case ScalarOpcode::kSubsc0:
    case ScalarOpcode::kSubsc1:
      return build.FSub(a, b);
    case ScalarOpcode::kSubsPrev:
      return build.FSub(a, previous());
    case ScalarOpcode::kMuls:
    case ScalarOpcode::kMulsc0:
    case ScalarOpcode::kMulsc1:
      return MultiplyScalars(a, b);
    case ScalarOpcode::kMulsPrev:
      return MultiplyScalars(a, previous());
    case ScalarOpcode::kMulsPrev2:
      return TranslateMulsPrev2(a, b);
    case ScalarOpcode::kMaxs:
    case ScalarOpcode::kMaxAs:
    case ScalarOpcode::kMaxAsf:
      // Written as a comparison to fix what NaN does: the test fails and b is chosen. With a NaN
      // and b = 3 the result is 3, with the two exchanged it is NaN. The minimum works the same
      // way. If both are one value, no test is needed.
      return a == b ? a : build.Select(build.Compare(spv::OpFOrdGreaterThanEqual, a, b), a, b);
    case ScalarOpcode::kMins:
      return a == b ? a : build.Select(build.Compare(spv::OpFOrdLessThan, a, b), a, b);
    case ScalarOpcode::kSeqs:
    case ScalarOpcode::kSgts:
    case ScalarOpcode::kSges:
    case ScalarOpcode::kSnes:
      return build.Select(build.Compare(ComparisonOf(opcode), a, const_float_0), const_float_1, const_float_0);
    case ScalarOpcode::kFrcs:
      return CallGlsl(GLSLstd450Fract, a);
    case ScalarOpcode::kTruncs:
      return CallGlsl(GLSLstd450Trunc, a);
    case ScalarOpcode::kFloors:
      return CallGlsl(GLSLstd450Floor, a);
    case ScalarOpcode::kExp:
      return CallGlsl(GLSLstd450Exp2, a);
    case ScalarOpcode::kLogc:
      // The logarithm of 0 is -infinity and becomes the lowest finite float. Positive infinity is
      // replaced by its own bits, and so stays.
      return ReplaceInfinities(CallGlsl(GLSLstd450Log2, a), kInfinityBits, kSignBit | kMaximumBits);
    case ScalarOpcode::kLog:
      return CallGlsl(GLSLstd450Log2, a);
    case ScalarOpcode::kRcpc:
      // 1 / 0 gives the greatest finite float, and 1 / -0 the lowest.
      return ReplaceInfinities(build.FDiv(const_float_1, a), kMaximumBits, kSignBit | kMaximumBits);
    case ScalarOpcode::kRcpf:
      // Here an infinity becomes a zero of the same sign.
      return ReplaceInfinities(build.FDiv(const_float_1, a), 0, kSignBit);
    case ScalarOpcode::kRcp:
      return build.FDiv(const_float_1, a);
    case ScalarOpcode::kRsqc:
      return ReplaceInfinities(CallGlsl(GLSLstd450InverseSqrt, a), kMaximumBits, kSignBit | kMaximumBits);
    case ScalarOpcode::kRsqf:
      return ReplaceInfinities(CallGlsl(GLSLstd450InverseSqrt, a), 0, kSignBit);
    case ScalarOpcode::kRsq:
      return CallGlsl(GLSLstd450InverseSqrt, a);
    case ScalarOpcode::kSqrt:
      return CallGlsl(GLSLstd450Sqrt, a);
    case ScalarOpcode::kSin:
      return CallGlsl(GLSLstd450Sin, a);
    case ScalarOpcode::kCos:
      return CallGlsl(GLSLstd450Cos, a);
    default:
      EmitTranslationError("Unknown ALU scalar operation");
      return 0;
  }
}

spv::Id SpirvShaderTranslator::MultiplyScalars(Id a, Id b) {
  const Id product = builder->FMul(a, b);
  // The same Id on both sides is a square. It is 0 exactly where the factor is 0, and can't pair 0
  // with infinity, so the correction isn't needed.
  if (a == b) return product;
  return ZeroIfAnyFactorZero(product, CallGlsl(GLSLstd450FAbs, a), CallGlsl(GLSLstd450FAbs, b));
}

spv::Id SpirvShaderTranslator::ReplaceInfinities(Id value, uint32_t positive_bits, uint32_t negative_bits) {
  SpirvBuilder& b = *builder;
  const auto replace = [&](Id bits, float infinity, uint32_t replacement) {
    // Tests the original value both times, not the bits replaced so far, so the second replacement
    // can't act on the outcome of the first. NaN equals neither infinity and passes through
    // unchanged.
    const Id is_infinity = b.Compare(spv::OpFOrdEqual, value, b.makeFloatConstant(infinity));
    return b.Select(is_infinity, b.makeUintConstant(replacement), bits);
  };
  // The selection works on integers, so that a -0 arrives with its sign.
  const Id bits = replace(b.Bitcast(type_uint, value), kInfinity, positive_bits);
  return b.Bitcast(type_float, replace(bits, -kInfinity, negative_bits));
}

// a times the previous scalar, unless that or b is no finite number, or b isn't positive.
spv::Id SpirvShaderTranslator::TranslateMulsPrev2(Id a, Id b) {
  SpirvBuilder& build = *builder;
  const Id lowest = build.makeFloatConstant(-kMaximum);
  const Id previous = build.Load(var_previous_scalar);
  const auto is_finite = [&](Id value) {
    // -|x| is at least the lowest float for finite numbers; infinity falls below it, and NaN fails
    // the comparison.
    return build.Compare(spv::OpFOrdGreaterThanEqual, build.FNegate(CallGlsl(GLSLstd450FAbs, value)), lowest);
  };
  // The lowest float is finite and needs a test of its own. It is also what this method returns
  // for invalid input, so one failure carries on through a chain of these instructions.
  Id is_valid = build.LogicalAnd(build.Compare(spv::OpFUnordNotEqual, previous, lowest), is_finite(previous));
  is_valid = build.LogicalAnd(is_valid, is_finite(b));
  is_valid = build.LogicalAnd(is_valid, build.Compare(spv::OpFOrdGreaterThan, b, const_float_0));
  // With a = 3, a previous scalar of 2 and b = 1 the result is 6; with b = 0 it is the lowest
  // float. MultiplyScalars keeps the rule that 0 times infinity is 0.
  return build.Select(is_valid, MultiplyScalars(a, previous), lowest);
}

// Writes the predicate and returns a number that goes with it: 0 where the predicate holds. That
// number lets the shader keep a count of nested conditions, which the pop and restore forms read
// back.
spv::Id SpirvShaderTranslator::TranslateSetp(ScalarOpcode opcode, Id a) {
  SpirvBuilder& b = *builder;
  const auto is_equal = [&](Id value, Id reference) { return b.Compare(spv::OpFOrdEqual, value, reference); };
  Id predicate = 0;
  Id otherwise = const_float_1;  // the value when the predicate doesn't hold; else it is 0
  switch (opcode) {
    case ScalarOpcode::kSetpClr:
      b.Store(var_predicate, b.makeBoolConstant(false));
      return b.makeFloatConstant(kMaximum);
    case ScalarOpcode::kSetpInv:
      predicate = is_equal(a, const_float_1);
      // Swaps 0 and 1 and keeps other numbers: 1 sets the predicate and gives 0, 0 clears it and
      // gives 1, and 3 clears it and stays 3.
      otherwise = b.Select(is_equal(a, const_float_0), const_float_1, a);
      break;
    case ScalarOpcode::kSetpPop:
      // Counts down one level: 3 gives 2 and a false predicate, 1 gives 0 and a true one. Results
      // below 0 also count as true, and the selection at the end makes them 0.
      otherwise = b.FSub(a, const_float_1);
      predicate = b.Compare(spv::OpFOrdLessThanEqual, otherwise, const_float_0);
      break;
    case ScalarOpcode::kSetpRstr:
      // Restores from a as it is: 0 sets the predicate, another number clears it and is returned
      // unchanged. The shared test below compares with 0.
      otherwise = a;
      [[fallthrough]];
    default:
      predicate = b.Compare(ComparisonOf(opcode), a, const_float_0);
      break;
  }
  b.Store(var_predicate, predicate);
  return b.Select(predicate, const_float_0, otherwise);
}

}  // namespace rex::graphics
