/*
 * Builds random shader assembly, assembles it, invents constants for it and lets the interpreter
 * work out what it must give. MakeRandomProgram puts register setup before the text of a Writer
 * and exports after it, and starts over with new random numbers until the interpreter calls the
 * outcome defined. Writer grows its text recursively: a section is a loop, a jump or an exec
 * block, and the exec blocks hold the instructions that count against the requested number. All
 * choices advance the caller's generator, so a program depends on what was drawn before it.
 */
#include "tests/graphics/microcode/random_programs.h"

#include <fmt/format.h>

#include <cmath>
#include <limits>

#include "tests/graphics/microcode/shaders.h"

namespace rex::graphics {
namespace {

constexpr uint32_t kRegisters = 8;
constexpr uint32_t kFloatConstants = 161;

// The range test relies on the enumerators from kExp to kRsq standing together. Hosts may round
// these, the square root, the sine and the cosine differently, so a comparison of exact values
// would fail on them.
bool IsExact(ScalarOpcode opcode) {
  return !(opcode >= ScalarOpcode::kExp && opcode <= ScalarOpcode::kRsq) && opcode != ScalarOpcode::kSqrt &&
         opcode != ScalarOpcode::kSin && opcode != ScalarOpcode::kCos;
}

class Writer {
 public:
  Writer(std::mt19937& random, int instruction_count, bool with_control_flow)
      : random_(random), instructions_left_(instruction_count), with_control_flow_(with_control_flow) {}

  // The count is a lower bound: a section that has begun is finished, so there can be more
  // instructions, and a count of 0 gives empty text. The text is moved out, so a Writer serves for
  // one call.
  std::string Write() {
    while (instructions_left_ > 0) WriteSection(0);
    return std::move(text_);
  }

 private:
  uint32_t Below(uint32_t limit) { return static_cast<uint32_t>(random_() % limit); }
  bool Chance(uint32_t percent) { return Below(100) < percent; }

  template <typename... Arguments>
  void Add(fmt::format_string<Arguments...> pattern, Arguments&&... arguments) {
    text_ += fmt::format(pattern, std::forward<Arguments>(arguments)...);
  }

  // Control flow.

  void WriteSection(int loops) {
    // Of ten values, 0 and 1 make a loop, 2 a jump and the rest an exec. Within four loops 0 and 1
    // fall through to an exec as well, which bounds the depth of loops.
    const uint32_t kind = with_control_flow_ ? Below(10) : 9;
    if (kind < 2 && loops < 4) return WriteLoop(loops);
    if (kind == 2) return WriteJump(loops);
    WriteExec();
  }

  void WriteSections(int loops) {
    // One to three sections, of which at most three in ten nest further, bring 0.6 nested ones on
    // average, so the recursion dies out by itself.
    for (uint32_t count = 1 + Below(3); count > 0; --count) WriteSection(loops);
  }

  void WriteLoop(int loops) {
    // The number is taken before the body is written, because nested loops and jumps raise labels_
    // too.
    const uint32_t constant = Below(32), number = labels_++;
    Add("loop i{}, behind{}\nlabel body{}\n", constant, number, number);
    WriteSections(loops + 1);
    Add("{}endloop i{}, body{}\nlabel behind{}\n", Predicate(20), constant, number, number);
  }

  void WriteJump(int loops) {
    // The label follows the skipped sections, so jumps lead forward and can't keep a program
    // running forever.
    const uint32_t number = labels_++;
    if (Chance(50)) {
      Add("cjmp {}b{}, over{}\n", Chance(50) ? "!" : "", Below(128), number);
    } else {
      Add("{}jmp over{}\n", Predicate(80), number);
    }
    WriteSections(loops);
    Add("label over{}\n", number);
  }

  void WriteExec() {
    if (with_control_flow_ && Chance(20)) {
      Add("cexec {}b{}\n", Chance(50) ? "!" : "", Below(128));
    } else {
      Add("{}exec\n", with_control_flow_ ? Predicate(20) : "");
    }
    for (uint32_t count = 1 + Below(6); count > 0; --count, --instructions_left_) WriteInstruction();
  }

  const char* Predicate(uint32_t percent) { return !Chance(percent) ? "" : Chance(50) ? "(p0) " : "(!p0) "; }

  // Arithmetic. The constants of one instruction share their modifier and the way they are addressed.

  void WriteInstruction() {
    absolute_constants_ = Chance(20);
    base_ = Chance(90) ? "" : Chance(50) ? "a0" : "aL";
    // The scalar part gets the same text, so both halves of a pair stand under one predicate.
    const char* predicate = Predicate(20);
    const VectorOpcode vector = AnyVectorOpcode();
    const uint32_t operands = InfoOf(vector).OperandCount();
    Add("{}{}{} {}", predicate, InfoOf(vector).name, Chance(10) ? "_sat" : "", Destination());
    for (uint32_t i = 0; i < operands; ++i) Add(", {}", Chance(60) ? Register(4) : Constant(4));
    text_ += '\n';
    // A vector operation with three operands leaves none for the scalar one, which then becomes
    // kRetainPrev.
    if (Chance(60)) WriteScalarPart(predicate, operands == 3);
  }

  void WriteScalarPart(const char* predicate, bool operands_taken) {
    const ScalarOpcode scalar = operands_taken ? ScalarOpcode::kRetainPrev : AnyScalarOpcode();
    const ScalarOpcodeInfo& info = InfoOf(scalar);
    Add("+ {}{}{} {}", predicate, info.name, Chance(10) ? "_sat" : "", Destination());
    if (info.form == ScalarForm::kThirdOperand) {
      Add(", {}", Chance(60) ? Register(info.components_read) : Constant(info.components_read));
    } else if (info.form == ScalarForm::kConstantAndRegister) {
      const char* sign = Chance(30) ? "-" : "";
      Add(", {}c{}[{}].{}, {}r{}[{}].{}", sign, absolute_constants_ ? "_abs" : "", ConstantIndex(), Components(1), sign,
          absolute_constants_ ? "_abs" : "", Below(kRegisters), Components(1));
    }
    text_ += '\n';
  }

  VectorOpcode AnyVectorOpcode() {
    // A drawn opcode that kills the pixel stays in 3 of 100 cases and is drawn again otherwise, so
    // that most programs have something left to compare.
    const VectorOpcode opcode = static_cast<VectorOpcode>(Below(30));
    return InfoOf(opcode).effects == kKillsPixel && Chance(97) ? AnyVectorOpcode() : opcode;
  }
  ScalarOpcode AnyScalarOpcode() {
    const ScalarOpcode opcode = static_cast<ScalarOpcode>(Below(51));
    const bool has_meaning = opcode != ScalarOpcode{41} && IsExact(opcode);
    return !has_meaning || (InfoOf(opcode).effects == kKillsPixel && Chance(97)) ? AnyScalarOpcode() : opcode;
  }

  std::string Destination() {
    std::string mask;
    // All four letters can turn into '_', in which case no component is written.
    for (const char letter : {'x', 'y', 'z', 'w'}) mask += Chance(60) ? letter : '_';
    return fmt::format(fmt::runtime(Chance(95) ? "r{}.{}" : "r[{}+aL].{}"), Below(kRegisters), mask);
  }

  std::string Components(uint32_t count) {
    std::string letters;
    for (uint32_t i = 0; i < count; ++i) letters += "xyzw"[Below(4)];
    return letters;
  }

  std::string Register(uint32_t components) {
    // Gives for instance -r_abs[3+aL].xyzw.
    return fmt::format("{}r{}[{}{}].{}", Chance(20) ? "-" : "", Chance(20) ? "_abs" : "", Below(kRegisters),
                       Chance(95) ? "" : "+aL", Components(components));
  }

  std::string ConstantIndex() {
    // Relative constants start from 100 to 103, as in c[102+a0], and direct ones are 0 to 15.
    return *base_ ? fmt::format("{}+{}", 100 + Below(4), base_) : fmt::format("{}", Below(16));
  }
  std::string Constant(uint32_t components) {
    return fmt::format("{}c{}[{}].{}", Chance(20) ? "-" : "", absolute_constants_ ? "_abs" : "", ConstantIndex(),
                       Components(components));
  }

  std::mt19937& random_;
  int instructions_left_;
  const bool with_control_flow_;
  std::string text_;
  uint32_t labels_ = 0;
  bool absolute_constants_ = false;
  const char* base_ = "";
};

ShaderInputs RandomInputs(std::mt19937& random) {
  ShaderInputs inputs;
  for (uint32_t i = 0; i < kFloatConstants; ++i) {
    for (float& value : inputs.float_constants[i]) value = RandomValue(random);
  }
  for (uint32_t& bits : inputs.bool_constants) bits = static_cast<uint32_t>(random());
  for (uint32_t& loop : inputs.loop_constants) {
    // A count of 3, a start of 5 and a step of -1 become 0xFF0503. Without the mask, the wrapped
    // -1 would spill into the highest byte.
    const uint32_t count = random() % 4, start = random() % 8, step = random() % 3 - 1;
    loop = count | start << 8 | (step & 0xFF) << 16;
  }
  return inputs;
}

}  // namespace

float RandomValue(std::mt19937& random) {
  constexpr float kInfinity = std::numeric_limits<float>::infinity();
  constexpr float kSpecial[] = {0.0f, -0.0f, 1.0f, -1.0f, kInfinity, -kInfinity, NAN};
  // A quarter are special values, a quarter whole numbers from -8 to 8, and half have a random
  // mantissa.
  switch (random() % 8) {
    case 0:
    case 1:
      return kSpecial[random() % std::size(kSpecial)];
    case 2:
    case 3:
      return static_cast<float>(static_cast<int>(random() % 17) - 8);
    default:
      // The mantissa lies in [1, 2) and the exponent from -8 to 7, so magnitudes stay between
      // 1/256 and 256, far from denormals.
      const float mantissa = 1.0f + static_cast<float>(random() % 0x800000) * 0x1p-23f;
      return std::ldexp(random() % 2 ? mantissa : -mantissa, static_cast<int>(random() % 16) - 8);
  }
}

RandomProgram MakeRandomProgram(std::mt19937& random, const RandomProgramOptions& options) {
  std::string after = options.after;
  // Text from the caller replaces this whole ending, so it has to end the program itself.
  if (after.empty()) {
    after = "exece\n";
    for (int i = 0; i < 4; ++i)
      after += fmt::format("max {}{}, r{}, r{}\n", options.type == ShaderType::kPixel ? "oC" : "o", i, i, i);
  }
  // The maximum of a constant with itself is a plain copy, which gives r0 to r7 a value before
  // random instructions read them.
  std::string before = options.before + "exec\n";
  for (uint32_t i = 0; i < kRegisters; ++i) before += fmt::format("max r{}, c{}, c{}\n", i, i, i);
  for (;;) {
    RandomProgram program;
    program.assembly = before + Writer(random, options.instruction_count, options.with_control_flow).Write() + after;
    program.words = AssembledWords(options.type, program.assembly);
    program.inputs = RandomInputs(random);
    // The analysed shader is a temporary that lives until the end of this statement.
    program.expected = Interpret(*AnalyzedShader(options.type, program.words), program.inputs);
    if (program.expected.is_defined) return program;
  }
}

}  // namespace rex::graphics
