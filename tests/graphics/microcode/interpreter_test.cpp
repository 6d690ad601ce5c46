// The interpreter's own results, for the cases that are easy to get wrong.
#include <cfloat>
#include <cmath>
#include <limits>

#include "tests/graphics/microcode/random_programs.h"
#include "tests/graphics/microcode/shaders.h"

using namespace rex::graphics;

namespace {

constexpr float kInfinity = std::numeric_limits<float>::infinity();

// Puts everything into one exec that ends the shader, so callers write plain instructions without
// control flow.
ShaderOutputs InterpretExec(std::string_view instructions, const ShaderInputs& inputs) {
  const std::string assembly = "exece\n" + std::string(instructions);
  return Interpret(*AnalyzedShader(ShaderType::kVertex, assembly), inputs);
}

}  // namespace

// Rows compare the whole of r0, and registers start at zero, so components that a row doesn't
// write must still be 0. In the cube rows, c0.zzxy hands over z, z, x, y: (1, 0, 0, 0) becomes (0,
// 0, 1, 0) and lands on face 0. In the maxa row, 1.4 in w rounds to an a0 of 1, so c[0+a0] reads
// c1. In the muls_prev2 rows, adds first leaves 2 + 3 = 5 as the previous scalar.
TEST(Interpreter, ComputesAsTheConsoleDoes) {
  const struct {
    const char* instructions;  // r0 is the result
    Float4 c0, c1;
    Float4 expected;
  } cases[] = {
      {"mul r0, c0, c1", {0, -0.0f, 2, kInfinity}, {kInfinity, NAN, 3, 1}, {0, 0, 6, kInfinity}},
      {"max r0, c0, c1", {NAN, 1, 2, 0}, {1, NAN, 3, 0}, {1, NAN, 3, 0}},
      {"sne r0.xy, c0, c1\nseq r0.zw, c0, c1", {NAN, 1, NAN, 1}, {NAN, 1, 1, 1}, {1, 0, 0, 1}},
      {"dp3 r0, c0, c1", {0, 1, 1, 9}, {kInfinity, 2, 3, 9}, {5, 5, 5, 5}},
      {"cube r0, c0.zzxy, c0.yxzz", {1, 0, 0, 0}, {}, {0, 0, 2, 0}},
      {"cube r0, c0.zzxy, c0.yxzz", {0, 0, -1, 0}, {}, {0, 0, -2, 5}},
      {"maxa r1, c0, c0\nmax r0, c[0+a0], c[0+a0]", {7, 0, 0, 1.4f}, {1, 2, 3, 4}, {1, 2, 3, 4}},
      {"max_sat r0, c0, c0", {NAN, -1, 2, 0.5f}, {}, {0, 0, 1, 0.5f}},
      {"max r1, c0, c0\n+ rcpc r0.x, c0.x\nmax r1, c0, c0\n+ rcpf r0.y, c0.x\nmax r1, c0, c0\n+ rcp r0.z, c0.x",
       {0, 0, 0, 0},
       {},
       {FLT_MAX, 0, kInfinity, 0}},
      // Both halves read the registers as they were, and the scalar's result lies on top.
      {"max r0, c0, c0\nadd r0, r0, r0\n+ adds r0.w, r0.xy", {1, 2, 3, 4}, {}, {2, 4, 6, 3}},
      // A predicate counts from the next instruction on.
      {"max r1, c0, c0\n+ setp_eq r0.x, c0.x\n(p0) max r0.y, c1, c1\n(!p0) max r0.z, c1, c1", {0}, {0, 5, 6}, {0, 5}},
      {"max r1, c0, c0\n+ setp_pop r0.x, c0.x\n(!p0) max r0.y, c1, c1", {3}, {0, 5}, {2, 5}},
      {"max r1, c0, c0\n+ adds r1.x, c0.xy\nmax r1, c0, c0\n+ muls_prev2 r0.x, c0.zw", {2, 3, 4, 0.5f}, {}, {20}},
      {"max r1, c0, c0\n+ adds r1.x, c0.xy\nmax r1, c0, c0\n+ muls_prev2 r0.x, c0.zw", {2, 3, 4, -1}, {}, {-FLT_MAX}},
  };
  for (const auto& row : cases) {
    ShaderInputs inputs;
    inputs.float_constants[0] = row.c0;
    inputs.float_constants[1] = row.c1;
    const Float4 result = InterpretExec(row.instructions, inputs).registers[0];
    // A plain == would fail on the rows that expect a NaN.
    EXPECT_TRUE(IsSameValue(result, row.expected))
        << row.instructions << ": " << result[0] << " " << result[1] << " " << result[2] << " " << result[3];
  }
}

// The y sum checks that the inner loop gives the outer one its aL back: a wrong aL in the second
// or third round would read another constant.
TEST(Interpreter, CountsLoops) {
  // An inner loop without rounds inside one of three.
  const std::unique_ptr<Shader> shader = AnalyzedShader(ShaderType::kVertex, R"(
loop i0, outer_end
label outer
exec
add r0.x, r0, c0
add r0.y, r0, c[1+aL]
loop i1, inner_end
label inner
exec
add r0.z, r0, c0
endloop i1, inner
label inner_end
endloop i0, outer
label outer_end
exece
)");
  ShaderInputs inputs;
  // c1, c3 and c5 add different powers of ten to y, so 1110 shows that aL went through 0, 2 and 4,
  // once each.
  inputs.float_constants = {{{1, 0, 1, 0}, {0, 10, 0, 0}, {}, {0, 100, 0, 0}, {}, {0, 1000, 0, 0}}};
  // i0 has three rounds, a first aL of 0 and a step of 2. i1 has no rounds, so z stays 0.
  inputs.loop_constants = {3 | 0 << 8 | 2 << 16, 0};
  EXPECT_EQ(Interpret(*shader, inputs).registers[0], (Float4{3, 1110, 0, 0}));
  // Two inner rounds in each of three outer ones add 1 to z six times; x and y must not change.
  inputs.loop_constants[1] = 2;
  EXPECT_EQ(Interpret(*shader, inputs).registers[0], (Float4{3, 1110, 6, 0}));
}

// In the first row, byte order 2 turns 0xFF008001 into 0x018000FF, whose lowest byte comes first:
// 255, 0, 128, 1. In the last, byte order 3 swaps the halves of each word, so 0x100 becomes
// 0x1000000 and 0x20000 becomes 2. In the mini fetch row, index 1 with a stride of 2 leads to word
// 2, and the mini fetch's own offset of 1 to word 3, which holds 4.
TEST(Interpreter, FetchesVertices) {
  const struct {
    const char* fetch;
    std::vector<uint32_t> memory;
    uint32_t endian;
    Float4 expected;
  } cases[] = {
      {"vfetch_full r0, r1.x, vf95, DataFormat=FMT_8_8_8_8", {0xFF008001}, 2, {1, 0, 128 / 255.0f, 1 / 255.0f}},
      {"vfetch_full r0, r1.x, vf95, DataFormat=FMT_16_16, Signed=true", {0x7FFF8000}, 0, {-1, 1, 0, 0}},
      {"vfetch_full r0, r1.x, vf95, DataFormat=FMT_16_16, Signed=true, SignedFraction=true", {0x80007FFF}, 0, {1, -1}},
      {"vfetch_full r0, r1.x, vf95, DataFormat=FMT_2_10_10_10, NumFormat=integer", {0xC0300801}, 0, {1, 2, 3, 3}},
      {"vfetch_full r0, r1.x, vf95, DataFormat=FMT_16_16_FLOAT, ExpAdjust=1", {0x3C00C000}, 0, {-4, 2}},
      {"vfetch_full r0, r1.x, vf95, DataFormat=FMT_32, Stride=1, NumFormat=integer", {7, 8, 9}, 0, {8}},
      {"vfetch_full r0, r1.x, vf95, DataFormat=FMT_32, Stride=1, NumFormat=integer, RoundIndex=true",
       {7, 8, 9},
       0,
       {9}},
      {"vfetch_full r2, r1.x, vf95, Offset=9, Stride=2\nvfetch_mini r0, Offset=1, DataFormat=FMT_32, NumFormat=integer",
       {1, 2, 3, 4},
       0,
       {4}},
      {"vfetch_full r0.1xy0, r1.x, vf95, DataFormat=FMT_32_32, NumFormat=integer",
       {0x100, 0x20000},
       3,
       {1, 0x1000000, 2}},
  };
  for (const auto& row : cases) {
    ShaderInputs inputs;
    // Halfway between two vertices, so that rounding shows: the index is 1 without RoundIndex and
    // 2 with it.
    inputs.registers[1][0] = 1.5f;
    // The low two bits of 3 are not part of the address, which is therefore word 0 of the memory.
    inputs.fetch_constants = {3, row.endian};
    inputs.memory = row.memory;
    const ShaderOutputs outputs = InterpretExec(row.fetch, inputs);
    EXPECT_TRUE(outputs.is_defined) << row.fetch;
    const Float4& result = outputs.registers[0];
    EXPECT_TRUE(IsSameValue(result, row.expected))
        << row.fetch << ": " << result[0] << " " << result[1] << " " << result[2] << " " << result[3];
  }
}

// Guards the generator rather than the interpreter: programs that hardly branch or mostly give one
// colour would make comparisons against them worth little.
TEST(RandomPrograms, ReachMostOfTheArithmetic) {
  // A fixed seed, so that the counts below don't change from run to run.
  std::mt19937 random(1);
  int with_labels = 0, distinct_results = 0;
  Float4 last = {};
  for (int i = 0; i < 200; ++i) {
    const RandomProgram program = MakeRandomProgram(random);
    with_labels += program.assembly.find("label") != std::string::npos;
    // Compares with the program just before, the first one with zeros, so a long stretch of equal
    // colours counts at most once.
    distinct_results += !IsSameValue(program.expected.colors[0], last);
    last = program.expected.colors[0];
  }
  EXPECT_GT(with_labels, 50);
  EXPECT_GT(distinct_results, 150);
}
