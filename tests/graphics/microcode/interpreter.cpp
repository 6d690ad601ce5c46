/*
 * Steps through a shader's control flow and carries out its arithmetic and vertex fetches with
 * host floats. Run takes one control-flow instruction at a time; it may move next_, push or pop a
 * loop, or run a block of instructions that load operands, compute and store into out_. The
 * predicate, a0, the loop stack, the previous scalar and the last full fetch carry over from one
 * instruction to later ones, so the order of execution matters. A denormal caught by Check, an
 * index out of range or a texture fetch clears out_.is_defined, which stays cleared and ends the
 * run.
 */
#include "tests/graphics/microcode/interpreter.h"

#include <algorithm>
#include <cfloat>
#include <cmath>
#include <functional>
#include <limits>
#include <optional>

#include "tests/graphics/microcode/vertex_decoder.h"

namespace rex::graphics {
namespace {

constexpr float kInfinity = std::numeric_limits<float>::infinity();

// A clamp that takes a NaN to the lower end.
float Clamp(float value, float low, float high) { return value > low ? std::min(value, high) : low; }

// A NaN gives way to the other operand, whichever side it is on; the result is NaN only if both
// are. The max opcodes that compare with >= differ: there a NaN on either side yields b.
float NumberMax(float a, float b) { return std::isnan(a) ? b : std::isnan(b) ? a : std::max(a, b); }

// One object serves one run: the constructor copies the starting registers into out_, and the run
// changes them in place. Shader and inputs are held by reference and must outlive the object.
class Interpreter {
 public:
  Interpreter(const Shader& shader, const ShaderInputs& inputs) : shader_(shader), in_(inputs) {
    out_.registers = inputs.registers;
  }

  ShaderOutputs Run() {
    // Counts control-flow instructions, not the arithmetic inside them, so that a shader that
    // jumps in circles still comes back, marked as undefined.
    constexpr int kLimit = 10'000;
    int steps = 0;
    // A pair holds two control-flow instructions, hence the factor of two. Running past the last
    // one ends the shader just as an ending exec does.
    while (next_ < 2 * shader_.cf_pair_count && out_.is_defined) {
      // next_ moves on before the instruction runs, so that a jump or loop can simply overwrite
      // it.
      const uint32_t cf_index = next_++;
      RunControlFlow(shader_.ControlFlowAt(cf_index), cf_index);
      if (++steps > kLimit) out_.is_defined = false;
    }
    return out_;
  }

 private:
  // Control flow.

  void RunControlFlow(ControlFlowInstruction instruction, uint32_t cf_index) {
    if (instruction.IsExec()) return RunExec(ParseAnyExecInstruction(instruction, cf_index));
    switch (instruction.Opcode()) {
      case kCfLoopStart:
        return StartLoop(ParseLoopStartInstruction(instruction, cf_index));
      case kCfLoopEnd:
        return EndLoop(ParseLoopEndInstruction(instruction, cf_index));
      case kCfJump: {
        const JumpInfo jump = ParseJumpInstruction(instruction, cf_index);
        if (Holds(jump.condition_kind, jump.bool_constant_index, jump.condition)) next_ = jump.target_address;
        return;
      }
      default:
        return;  // calls and returns are not supported, and the rest does nothing by itself
    }
  }

  bool Holds(ConditionKind kind, uint32_t bool_constant, bool condition) const {
    if (kind == ConditionKind::kAlways) return true;
    if (kind == ConditionKind::kPredicate) return predicate_ == condition;
    // The constants are packed 32 to a word: number 37 is bit 5 of word 1.
    return (in_.bool_constants[bool_constant / 32] >> bool_constant % 32 & 1) == condition;
  }

  // One level of nesting. A count of zero never gets onto the stack through StartLoop, so EndLoop
  // can decrement before it tests.
  struct Loop {
    int32_t count = 0;
    int32_t address = 0;  // aL
  };

  void StartLoop(const LoopStartInfo& start) {
    const uint32_t constant = in_.loop_constants[start.loop_constant_index];
    // The low byte is the number of rounds and the next one the first aL. The third is the step,
    // which EndLoop reads: 3 | 0 << 8 | 2 << 16 gives three rounds with aL at 0, 2 and 4.
    Loop loop = {static_cast<int32_t>(constant & 0xFF), static_cast<int32_t>(constant >> 8 & 0xFF)};
    // Nothing is pushed for a loop without rounds, so the target must lie behind the matching loop
    // end; otherwise that end would pop the enclosing loop.
    if (loop.count == 0) {
      next_ = start.target_address;
      return;
    }
    // A repeat goes on with the aL of the enclosing loop, which is still in front at this point.
    // Outside of loops that is 0.
    if (start.is_repeat) loop.address = loops_[0].address;
    // Shifts from the back because the ranges overlap; copying from the front would spread the
    // first entry over all the others. With four loops open already, the outermost drops out.
    std::copy_backward(loops_.begin(), loops_.end() - 1, loops_.end());
    loops_[0] = loop;
  }

  void EndLoop(const LoopEndInfo& end) {
    const bool breaks = end.is_predicated_break && predicate_ == end.predicate_condition;
    // The count goes down even when the loop breaks, which does no harm as the entry is then
    // popped.
    if (--loops_[0].count != 0 && !breaks) {
      // The cast keeps bits 16 to 23 as a signed step, so 0xFF counts aL down by one.
      loops_[0].address += static_cast<int8_t>(in_.loop_constants[end.loop_constant_index] >> 16);
      next_ = end.target_address;
      return;
    }
    // Pops the loop, which brings back the enclosing loop's count and aL. The cleared last entry
    // keeps aL at 0 once all loops are left.
    std::copy(loops_.begin() + 1, loops_.end(), loops_.begin());
    loops_.back() = {};
  }

  void RunExec(const ExecInfo& exec) {
    // Skips the end as well: an ending exec whose condition fails lets the shader go on behind it.
    if (!Holds(exec.condition_kind, exec.bool_constant_index, exec.condition)) return;
    for (uint32_t i = 0; i < exec.instruction_count; ++i) {
      const InstructionWords words = shader_.InstructionAt(exec.instruction_address + i);
      if (!exec.IsFetch(i)) {
        RunAlu(words);
      } else if (IsTextureFetch(words)) {
        out_.is_defined = false;
      } else {
        RunVertexFetch(words);
      }
    }
    // Lies beyond any count of control-flow instructions, so the loop in Run stops.
    if (exec.is_end) next_ = UINT32_MAX;
  }

  // Operands and results.

  float Check(float value) {
    if (std::fpclassify(value) == FP_SUBNORMAL) out_.is_defined = false;
    return value;
  }

  template <size_t kSize>
  const Float4& Element(const std::array<Float4, kSize>& file, uint32_t index, AddressingMode addressing) {
    // Signed and wide, so that a negative sum is seen as such instead of wrapping: index 3 with a0
    // at -5 gives -2, which is out of range.
    int64_t place = index;
    if (addressing == AddressingMode::kRelativeA0) place += address_register_;
    if (addressing == AddressingMode::kRelativeAL) place += loops_[0].address;
    if (place >= 0 && place < static_cast<int64_t>(kSize)) return file[place];
    out_.is_defined = false;
    // Callers need a valid reference even now. What they read or write through it no longer
    // counts, as the outputs are undefined.
    return file[0];
  }

  Float4 Load(const OperandInfo& operand) {
    const Float4& stored = operand.source == OperandSource::kFloatConstant
                               ? Element(in_.float_constants, operand.index, operand.addressing)
                               : Element(out_.registers, operand.index, operand.addressing);
    Float4 value;
    for (uint32_t k = 0; k < 4; ++k) {
      // The last component given repeats: an operand with one component fills all four, and one
      // with two reads as x, y, y, y. RunAlu relies on this when it takes first[1] for a scalar
      // operand.
      value[k] = stored[operand.components[std::min(k, operand.component_count - 1)]];
      // The absolute value comes before the sign, so both together give -|x|.
      if (operand.is_absolute_value) value[k] = std::fabs(value[k]);
      if (operand.is_negated) value[k] = -value[k];
    }
    return value;
  }

  // Where a result goes, or null if there is nothing to write. Depth is not handled here because
  // it is a single float; Store gives it a Float4 of its own.
  Float4* Target(const ResultInfo& result) {
    switch (result.target) {
      case ResultTarget::kRegister:
        return const_cast<Float4*>(&Element(out_.registers, result.index, result.addressing));
      case ResultTarget::kInterpolator:
        return &out_.interpolators[result.index];
      case ResultTarget::kPosition:
        return &out_.position;
      case ResultTarget::kPointSize:
        return &out_.point_size;
      case ResultTarget::kColor:
        return &out_.colors[result.index];
      default:
        return nullptr;  // memory exports
    }
  }

  void Store(const ResultInfo& result, const Float4& value) {
    const bool is_depth = result.target == ResultTarget::kDepth;
    Float4 depth = {};
    Float4* target = is_depth ? &depth : Target(result);
    if (!target) return;
    // Components outside the mask keep what they held, which lets two instructions fill different
    // parts of one register.
    const uint32_t written = result.UsedWriteMask();
    for (uint32_t k = 0; k < 4; ++k) {
      if (!(written >> k & 1)) continue;
      const uint32_t source = result.components[k];
      // Such components ignore the computed value and write a constant, so there is nothing to
      // clamp.
      if (source >= kSelectZero) {
        (*target)[k] = source == kSelectOne ? 1.0f : 0.0f;
      } else {
        (*target)[k] = result.is_clamped || is_depth ? Clamp(value[source], 0.0f, 1.0f) : value[source];
      }
    }
    if (is_depth && written) out_.depth = depth[0];
  }

  // Arithmetic.

  void RunAlu(const InstructionWords& words) {
    AluInfo alu;
    ParseAluInstruction(words, shader_.type, alu);
    // A failed predicate drops both halves together and leaves the previous scalar as it was.
    if (alu.is_predicated && predicate_ != alu.predicate_condition) return;
    std::array<Float4, 3> operands = {};
    // All operands of both halves are loaded before either half runs. Otherwise the scalar half
    // could see an a0 that the vector half has just set, or a register it has just written.
    for (uint32_t i = 0; i < alu.vector_operand_count; ++i) operands[i] = Load(alu.vector_operands[i]);
    Float4 first = {}, second = {};
    if (alu.scalar_operand_count > 0) first = Load(alu.scalar_operands[0]);
    if (alu.scalar_operand_count > 1) second = Load(alu.scalar_operands[1]);

    // What the halves write besides their results shows only behind both.
    const Float4 vector = RunVector(alu.vector_opcode, operands[0], operands[1], operands[2]);
    // A scalar operation finds its second input either in an operand of its own or in the second
    // component of its only one: adds with r0.xy computes x + y.
    const float b = alu.scalar_operand_count > 1 ? second[0] : first[1];
    if (const std::optional<float> scalar = RunScalar(alu.scalar_opcode, first[0], b)) previous_scalar_ = *scalar;
    Store(alu.vector_result, vector);
    // Comes second, so that the scalar result wins where both halves write the same component.
    // Without a new scalar, the previous one is stored.
    Store(alu.scalar_result, {previous_scalar_, previous_scalar_, previous_scalar_, previous_scalar_});
  }

  float Add(float a, float b) { return Check(a + b); }
  // Zero times infinity or NaN is 0 here, where the host's multiplication would give NaN. The zero
  // is positive even for -0.
  float Multiply(float a, float b) { return a == 0 || b == 0 ? 0.0f : Check(a * b); }  // 0 wins over all

  template <typename Operation>
  static Float4 Each(Operation operation) {
    return {operation(0), operation(1), operation(2), operation(3)};
  }
  static Float4 All(float value) { return {value, value, value, value}; }
  template <typename Operation>
  static bool Any(Operation operation) {
    return operation(0) || operation(1) || operation(2) || operation(3);
  }

  // Adds strictly from left to right, as another order could round differently. Components past
  // the count are not touched, so a denormal product there can't make the outputs undefined.
  Float4 Dot(const Float4& a, const Float4& b, int components, float last = 0) {
    float sum = Multiply(a[0], b[0]);
    for (int k = 1; k < components; ++k) sum = Add(sum, Multiply(a[k], b[k]));
    return All(components == 2 ? Add(sum, last) : sum);
  }

  // Clamping before the cast keeps it defined for every float: infinities end at -256 or 255, and
  // a NaN at -256.
  void SetAddress(float value) { address_register_ = static_cast<int32_t>(Clamp(std::floor(value), -256, 255)); }

  template <typename Comparison>
  Float4 PushPredicate(const Float4& a, const Float4& b, Comparison compare) {
    // The predicate comes from w, but the result, a nesting counter, from x. A counter of 0 stays
    // 0 if the comparison holds and becomes 1 if it fails; a counter of 2 becomes 3 either way.
    predicate_ = a[3] == 0 && compare(b[3], 0.0f);
    return All(a[0] == 0 && compare(b[0], 0.0f) ? 0.0f : Add(a[0], 1.0f));
  }

  Float4 Kill(bool condition) {
    // Once set, the flag stays set, and the shader runs on.
    out_.is_killed |= condition;
    return {};
  }

  // (x, y) on the face, twice the major axis, and the face. Reads z, x and y of the direction in the operand's swizzle.
  static Float4 Cube(const Float4& a) {
    const float z = a[0], x = a[2], y = a[3];
    // On equal sizes z wins over y, and y over x: the direction (1, 1, 1) lands on face 4 and
    // gives (-1, 1, 2, 4).
    if (std::fabs(z) >= std::fabs(x) && std::fabs(z) >= std::fabs(y)) {
      return {-y, z < 0 ? -x : x, 2 * z, z < 0 ? 5.0f : 4.0f};
    }
    if (std::fabs(y) >= std::fabs(x)) return {y < 0 ? -z : z, x, 2 * y, y < 0 ? 3.0f : 2.0f};
    return {-y, x < 0 ? z : -z, 2 * x, x < 0 ? 1.0f : 0.0f};
  }

  Float4 RunVector(VectorOpcode opcode, const Float4& a, const Float4& b, const Float4& c) {
    const auto one_if = [](bool condition) { return condition ? 1.0f : 0.0f; };
    switch (opcode) {
      case VectorOpcode::kAdd:
        return Each([&](int k) { return Add(a[k], b[k]); });
      case VectorOpcode::kMul:
        return Each([&](int k) { return Multiply(a[k], b[k]); });
      case VectorOpcode::kMaxA:
        // Adding a half before the floor rounds to the nearest: 1.4 becomes 1.9 and then 1. The
        // result itself is that of a plain max.
        SetAddress(a[3] + 0.5f);
        [[fallthrough]];
      case VectorOpcode::kMax:
        // Written out because NaN must give b, as every comparison with it fails: NaN and 1 give
        // 1, but 1 and NaN give NaN. std::max would return its first argument in both cases.
        return Each([&](int k) { return a[k] >= b[k] ? a[k] : b[k]; });
      case VectorOpcode::kMin:
        return Each([&](int k) { return a[k] < b[k] ? a[k] : b[k]; });
      case VectorOpcode::kSeq:
        return Each([&](int k) { return one_if(a[k] == b[k]); });
      case VectorOpcode::kSgt:
        return Each([&](int k) { return one_if(a[k] > b[k]); });
      case VectorOpcode::kSge:
        return Each([&](int k) { return one_if(a[k] >= b[k]); });
      case VectorOpcode::kSne:
        return Each([&](int k) { return one_if(a[k] != b[k]); });
      case VectorOpcode::kFrc:
        return Each([&](int k) { return Check(a[k] - std::floor(a[k])); });
      case VectorOpcode::kTrunc:
        return Each([&](int k) { return std::trunc(a[k]); });
      case VectorOpcode::kFloor:
        return Each([&](int k) { return std::floor(a[k]); });
      case VectorOpcode::kMad:
        return Each([&](int k) { return Add(Multiply(a[k], b[k]), c[k]); });
      case VectorOpcode::kCndEq:
        // In these three selections a NaN in a fails the comparison and picks c.
        return Each([&](int k) { return a[k] == 0 ? b[k] : c[k]; });
      case VectorOpcode::kCndGe:
        return Each([&](int k) { return a[k] >= 0 ? b[k] : c[k]; });
      case VectorOpcode::kCndGt:
        return Each([&](int k) { return a[k] > 0 ? b[k] : c[k]; });
      case VectorOpcode::kDp4:
        return Dot(a, b, 4);
      case VectorOpcode::kDp3:
        return Dot(a, b, 3);
      case VectorOpcode::kDp2Add:
        return Dot(a, b, 2, c[0]);
      case VectorOpcode::kCube:
        return Cube(a);
      case VectorOpcode::kMax4:
        return All(NumberMax(NumberMax(a[0], a[1]), NumberMax(a[2], a[3])));
      case VectorOpcode::kSetpEqPush:
        return PushPredicate(a, b, std::equal_to<float>());
      case VectorOpcode::kSetpNePush:
        return PushPredicate(a, b, std::not_equal_to<float>());
      case VectorOpcode::kSetpGtPush:
        return PushPredicate(a, b, std::greater<float>());
      case VectorOpcode::kSetpGePush:
        return PushPredicate(a, b, std::greater_equal<float>());
      case VectorOpcode::kKillEq:
        return Kill(Any([&](int k) { return a[k] == b[k]; }));
      case VectorOpcode::kKillGt:
        return Kill(Any([&](int k) { return a[k] > b[k]; }));
      case VectorOpcode::kKillGe:
        return Kill(Any([&](int k) { return a[k] >= b[k]; }));
      case VectorOpcode::kKillNe:
        return Kill(Any([&](int k) { return a[k] != b[k]; }));
      case VectorOpcode::kDst:
        return {1.0f, Multiply(a[1], b[1]), a[2], b[3]};
    }
    return {};
  }

  // A true predicate comes with a result of 0, which is how the push and pop opcodes mark a
  // nesting counter that has run out.
  float SetPredicate(bool predicate, float otherwise) {
    predicate_ = predicate;
    return predicate ? 0.0f : otherwise;
  }

  static float ToLargest(float value) { return Clamp(value, -FLT_MAX, FLT_MAX); }
  static float ToZero(float value) { return std::isinf(value) ? std::copysign(0.0f, value) : value; }
  // Keeps a NaN away from the change: Clamp would turn it into -FLT_MAX.
  static float FiniteOr(float value, float (*change)(float)) { return std::isnan(value) ? value : change(value); }

  float MultiplyPreviousTwice(float a, float b) {
    // b is a guard and not a factor. With a previous scalar of 5, a = 4 and b = 0.5 give 20, while
    // b = -1 gives -FLT_MAX. A NaN in b fails as well.
    const bool usable = previous_scalar_ != -FLT_MAX && std::isfinite(previous_scalar_) && std::isfinite(b) && b > 0;
    return usable ? Multiply(a, previous_scalar_) : -FLT_MAX;
  }

  // None: the previous scalar stays.
  std::optional<float> RunScalar(ScalarOpcode opcode, float a, float b) {
    const float previous = previous_scalar_;
    const auto one_if = [](bool condition) { return condition ? 1.0f : 0.0f; };
    // Even FLT_MAX gives about 5.4e-20, far above the denormals, so the opcodes built on this need
    // no Check.
    const auto inverse_root = [&] { return 1.0f / std::sqrt(a); };
    switch (opcode) {
      case ScalarOpcode::kAdds:
      case ScalarOpcode::kAddsc0:
      case ScalarOpcode::kAddsc1:
        return Add(a, b);
      case ScalarOpcode::kAddsPrev:
        return Add(a, previous);
      case ScalarOpcode::kMuls:
      case ScalarOpcode::kMulsc0:
      case ScalarOpcode::kMulsc1:
        return Multiply(a, b);
      case ScalarOpcode::kMulsPrev:
        return Multiply(a, previous);
      case ScalarOpcode::kMulsPrev2:
        return MultiplyPreviousTwice(a, b);
      case ScalarOpcode::kMaxAs:
        SetAddress(a + 0.5f);
        return a >= b ? a : b;
      case ScalarOpcode::kMaxAsf:
        // Rounds down, unlike the case above: 1.7 sets a0 to 1 here and to 2 there.
        SetAddress(a);
        return a >= b ? a : b;
      case ScalarOpcode::kMaxs:
        return a >= b ? a : b;
      case ScalarOpcode::kMins:
        return a < b ? a : b;
      case ScalarOpcode::kSeqs:
        return one_if(a == 0);
      case ScalarOpcode::kSgts:
        return one_if(a > 0);
      case ScalarOpcode::kSges:
        return one_if(a >= 0);
      case ScalarOpcode::kSnes:
        return one_if(a != 0);
      case ScalarOpcode::kFrcs:
        return Check(a - std::floor(a));
      case ScalarOpcode::kTruncs:
        return std::trunc(a);
      case ScalarOpcode::kFloors:
        return std::floor(a);
      case ScalarOpcode::kExp:
        return Check(std::exp2(a));
      case ScalarOpcode::kLogc:
        // Only the negative infinity of log2(0) is replaced; the NaN of a negative input passes
        // through.
        return std::log2(a) == -kInfinity ? -FLT_MAX : std::log2(a);
      case ScalarOpcode::kLog:
        return std::log2(a);
      case ScalarOpcode::kRcpc:
        return FiniteOr(1.0f / a, ToLargest);
      case ScalarOpcode::kRcpf:
        return ToZero(Check(1.0f / a));
      case ScalarOpcode::kRcp:
        // A huge input has a denormal reciprocal: 1 / FLT_MAX is about 2.9e-39.
        return Check(1.0f / a);
      case ScalarOpcode::kRsqc:
        return FiniteOr(inverse_root(), ToLargest);
      case ScalarOpcode::kRsqf:
        return ToZero(inverse_root());
      case ScalarOpcode::kRsq:
        return inverse_root();
      case ScalarOpcode::kSubs:
      case ScalarOpcode::kSubsc0:
      case ScalarOpcode::kSubsc1:
        return Add(a, -b);
      case ScalarOpcode::kSubsPrev:
        return Add(a, -previous);
      case ScalarOpcode::kSetpEq:
        return SetPredicate(a == 0, 1.0f);
      case ScalarOpcode::kSetpNe:
        return SetPredicate(a != 0, 1.0f);
      case ScalarOpcode::kSetpGt:
        return SetPredicate(a > 0, 1.0f);
      case ScalarOpcode::kSetpGe:
        return SetPredicate(a >= 0, 1.0f);
      case ScalarOpcode::kSetpInv:
        // Turns a counter of 1 into 0 and 0 into 1, with the predicate true in the first case.
        // Other counters belong to outer levels and stay as they are, with the predicate false.
        return SetPredicate(a == 1, a == 0 ? 1.0f : a);
      case ScalarOpcode::kSetpPop:
        // Takes one level off the counter: 3 gives 2 and a false predicate, 1 gives 0 and a true
        // one. Results below zero are stored as 0 too.
        return SetPredicate(Add(a, -1.0f) <= 0, a - 1.0f);
      case ScalarOpcode::kSetpClr:
        return SetPredicate(false, FLT_MAX);
      case ScalarOpcode::kSetpRstr:
        return SetPredicate(a == 0, a);
      case ScalarOpcode::kKillsEq:
        return Kill(a == 0)[0];
      case ScalarOpcode::kKillsGt:
        return Kill(a > 0)[0];
      case ScalarOpcode::kKillsGe:
        return Kill(a >= 0)[0];
      case ScalarOpcode::kKillsNe:
        return Kill(a != 0)[0];
      case ScalarOpcode::kKillsOne:
        return Kill(a == 1)[0];
      case ScalarOpcode::kSqrt:
        return std::sqrt(a);
      case ScalarOpcode::kSin:
        return std::sin(a);
      case ScalarOpcode::kCos:
        return std::cos(a);
      case ScalarOpcode::kRetainPrev:
        // Leads to the empty result below, on which RunAlu keeps the previous scalar and writes it
        // to the target.
        break;
    }
    return std::nullopt;
  }

  // Fetches.

  void RunVertexFetch(const InstructionWords& words) {
    VertexFetchInfo fetch;
    // Remembered before the predicate is looked at, so a full fetch that is skipped still counts
    // as the previous one when later instructions are parsed.
    if (ParseVertexFetchInstruction(words, previous_full_fetch_, fetch)) previous_full_fetch_ = words;
    if (fetch.is_predicated && predicate_ != fetch.predicate_condition) return;
    // A vertex fetch constant takes two words: the address in the first, the byte order in the low
    // bits of the second.
    const uint32_t* constant = &in_.fetch_constants[2 * fetch.operands[1].index];
    if (!fetch.is_mini_fetch) {
      // The shift drops the two low bits and leaves an address in words. A mini fetch skips this
      // block and starts from the address the last full fetch left.
      fetch_address_ = constant[0] >> 2;
      // Without a stride the index register isn't read at all, so a wild value in it does no harm.
      if (fetch.stride != 0) fetch_address_ += VertexIndex(fetch) * fetch.stride;
    }
    std::array<uint32_t, 4> data = {};
    for (uint32_t i = 0; i < VertexWordCount(fetch.data_format); ++i) {
      // The offset is added here and not to fetch_address_, so a mini fetch doesn't inherit the
      // full fetch's offset.
      const int64_t address = fetch_address_ + fetch.offset + i;
      if (address < 0 || address >= static_cast<int64_t>(in_.memory.size())) {
        out_.is_defined = false;
        return;
      }
      data[i] = SwapBytes(in_.memory[address], constant[1] & 3);
    }
    const Float4 value = DecodeVertex(fetch, data);
    Store(fetch.result, Each([&](int k) { return Check(value[k]); }));
  }

  int64_t VertexIndex(const VertexFetchInfo& fetch) {
    const float index = std::floor(Load(fetch.operands[0])[0] + (fetch.is_index_rounded ? 0.5f : 0.0f));
    // Below 2^24 a float holds each whole number exactly. NaN and infinity fail this test as well,
    // so the cast is always in range.
    if (std::fabs(index) < 0x1p24f) return static_cast<int64_t>(index);
    out_.is_defined = false;
    return 0;
  }

  const Shader& shader_;
  const ShaderInputs& in_;
  ShaderOutputs out_;
  // Index of the control-flow instruction to run next, counted in single instructions and not in
  // pairs.
  uint32_t next_ = 0;
  bool predicate_ = false;
  int32_t address_register_ = 0;
  // Last result of the scalar half, also read as an input by the opcodes that work on the previous
  // one.
  float previous_scalar_ = 0;
  std::array<Loop, 4> loops_ = {};  // the innermost first
  InstructionWords previous_full_fetch_ = {};
  int64_t fetch_address_ = 0;  // in words, of the last full fetch
};

}  // namespace

ShaderOutputs Interpret(const Shader& shader, const ShaderInputs& inputs) { return Interpreter(shader, inputs).Run(); }

bool IsSameValue(float a, float b) { return a == b || (std::isnan(a) && std::isnan(b)); }
bool IsSameValue(const Float4& a, const Float4& b) {
  // The lambda picks the overload for single floats; the bare name would be ambiguous as an
  // argument.
  return std::ranges::equal(a, b, [](float left, float right) { return IsSameValue(left, right); });
}

}  // namespace rex::graphics
