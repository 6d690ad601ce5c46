/*
 * Assembles short shader texts and checks the words that come out. The first test looks at single
 * bit fields of one instruction, through One and ExpectFields. The second takes the packed control
 * flow apart and compares it whole, and the third wants an error message and no words at all.
 */
#include <gtest/gtest.h>

#include <string>
#include <vector>

#include "tools/microcode/assembler.h"

using microcode::Assemble;
using microcode::Program;
using microcode::ShaderType;

namespace {

// A piece of one instruction's three words, with bits counted from the lowest: {0, 8, 6, 3} says
// that bits 8 to 13 of the first word hold 3.
struct Field {
  size_t word;  // of the instruction
  uint32_t first_bit, width, value;
};

void ExpectFields(const std::vector<uint32_t>& words, size_t instruction, const std::vector<Field>& fields) {
  for (const Field& field : fields) {
    // An instruction takes three words, so word 2 of instruction 1 is words[5]. The mask is made
    // in 64 bits, so that a width of 32 works too. at() throws when the program is too short.
    const uint32_t value = (words.at(3 * instruction + field.word) >> field.first_bit) & ((1ull << field.width) - 1);
    EXPECT_EQ(value, field.value) << "word " << field.word << " bit " << field.first_bit;
  }
}

// The instruction of a program that has just one.
std::vector<uint32_t> One(ShaderType type, const std::string& text) {
  // The exece and its empty partner take three words and the instruction another three. With a
  // different length zeros are returned, so that the field checks fail instead of reading past the
  // end.
  const Program program = Assemble(type, "exece\n" + text);
  EXPECT_EQ(program.error, "") << text;
  return program.words.size() == 6 ? std::vector<uint32_t>(program.words.begin() + 3, program.words.end())
                                   : std::vector<uint32_t>(3);
}

}  // namespace

// Only the fields that a case lists are checked. Negative numbers are expected as two's complement
// of the field's width: Offset=-3 in 23 bits is 0x800000 - 3 = 0x7FFFFD, and ExpAdjust=-2 in 6
// bits is 62. LODBias counts sixteenths in 7 bits, so -0.5 is 128 - 8 = 120.
TEST(Microcode, EncodesInstructions) {
  const struct {
    const char* text;
    ShaderType type;
    std::vector<Field> fields;
  } cases[] = {
      {"(!p0) mad_sat r5.xz, -r1.yyyy, c7, r[2+aL]\n+ (!p0) setp_clr r3._",
       ShaderType::kVertex,
       {{0, 0, 6, 5},
        {0, 8, 6, 3},
        {0, 16, 4, 5},
        {0, 20, 4, 0},
        {0, 24, 1, 1},
        {0, 26, 6, 33},
        {1, 16, 8, 0b10'11'00'01},
        {1, 8, 8, 0},
        {1, 26, 1, 1},
        {1, 27, 2, 0b10},
        {1, 30, 2, 0},
        {2, 16, 8, 1},
        {2, 8, 8, 7},
        {2, 0, 8, 0x42},
        {2, 24, 5, 11},
        {2, 29, 3, 0b101}}},
      // A constant's flag for a relative index is the first or the second, whichever operand it is.
      {"add r0, r1, c[9+a0]\n+ muls r0.w, c3.xy",
       ShaderType::kVertex,
       {{1, 29, 3, 0b101}, {1, 0, 8, 0b01'00'00'01}, {2, 8, 8, 9}, {2, 0, 8, 3}, {2, 29, 3, 0b100}}},
      {"subsc r1.y, c200.z, r27.x",
       ShaderType::kVertex,
       {{0, 26, 6, 47}, {0, 16, 8, 0x20}, {1, 0, 8, 0b11'0110'00}, {2, 0, 8, 200}, {2, 29, 3, 0b111}}},
      {"max oC1.xy01, c_abs[4], c_abs[4]",
       ShaderType::kPixel,
       {{0, 0, 6, 1}, {0, 7, 1, 1}, {0, 15, 1, 1}, {0, 16, 8, 0x8B}}},
      {"rcp oPts.x, r2.w", ShaderType::kVertex, {{0, 0, 6, 63}, {0, 14, 2, 2}, {0, 16, 8, 0x10}, {1, 6, 2, 0}}},
      {"vfetch_full r4.zyx1, r6.y, vf0, ExpAdjust=-2, Offset=-3, DataFormat=FMT_32_32_32_FLOAT, Stride=7, Signed=true, "
       "PrefetchCount=4",
       ShaderType::kVertex,
       {{0, 0, 5, 0},
        {0, 5, 6, 6},
        {0, 12, 6, 4},
        {0, 20, 7, 31 | 2 << 5},
        {0, 27, 5, 3 | 1 << 3},
        {1, 0, 12, 2 | 1 << 3 | 0 << 6 | 5 << 9},
        {1, 12, 4, 1},
        {1, 16, 6, 57},
        {1, 24, 6, 62},
        {1, 30, 2, 0},
        {2, 0, 8, 7},
        {2, 8, 23, 0x7FFFFD}}},
      {"(p0) tfetchCube r1.xyz_, r2.xyz, tf9, MagFilter=linear, AnisoFilter=max4to1, UseComputedLOD=false, "
       "LODBias=-0.5, "
       "OffsetX=1.5",
       ShaderType::kPixel,
       {{0, 0, 5, 1},
        {0, 19, 6, 1 | 9 << 1},
        {0, 26, 6, 0b10'01'00},
        {1, 0, 12, 0 | 1 << 3 | 2 << 6 | 7 << 9},
        {1, 12, 9, 1 | 3 << 2 | 3 << 4 | 3 << 6},
        {1, 28, 4, 0b1000},
        {2, 2, 7, 120},
        {2, 14, 7, 3 | 3 << 2},
        {2, 31, 1, 1}}},
  };
  for (const auto& one : cases) {
    // Adds the instruction's text to a failure, as the cases share the same lines of code.
    SCOPED_TRACE(one.text);
    ExpectFields(One(one.type, one.text), 0, one.fields);
  }
}

// Labels make no instruction of their own, and serialize only marks the instruction after it. That
// leaves ten instructions: two in the first exec, the nop, and seven at the end.
TEST(Microcode, LaysOutControlFlow) {
  const Program program = Assemble(ShaderType::kVertex, R"(
    // Seven instructions need two execs, of which only the second one ends the program.
    /*    0.0 */ exec
      vfetch_full r1, r0.x, vf95
      serialize
      max r2, r1, r1
    loop i3, done
    label again
    cexec !b5, Yield=true
      nop
    (!p0) endloop i3, again
    label done
    alloc position
    exece
      add r1, r1, r2
      add r1, r1, r2
      add r1, r1, r2
      add r1, r1, r2
      add r1, r1, r2
      add r1, r1, r2
      max oPos, r1, r1
  )");
  ASSERT_EQ(program.error, "");
  // r2 is the highest register used, and the count starts from r0.
  EXPECT_EQ(program.register_count, 3u);
  const auto& words = program.words;
  ASSERT_EQ(words.size(), 3u * (4 + 10));  // seven control-flow instructions in four pairs
  std::vector<uint64_t> flow;
  // A control-flow instruction has 48 bits, and two share three words: the first has word 0 and
  // the low half of word 1, the second the high half of word 1 and word 2.
  for (size_t pair = 0; pair < 4; ++pair) {
    flow.push_back(words[3 * pair] | (words[3 * pair + 1] & 0xFFFFull) << 32);
    flow.push_back(words[3 * pair + 1] >> 16 | static_cast<uint64_t>(words[3 * pair + 2]) << 16);
  }
  // Addresses count in steps of three words. The four pairs take 0 to 3, so the execs begin at 4,
  // 6, 7 and 13. The seven adds and max are split into six at 7 and one at 13. Loop targets count
  // control-flow instructions instead: done is 4, again is 2. The last 0 fills up the fourth pair.
  const std::vector<uint64_t> expected = {
      1ull << 44 | 1ull << 41 | 4 | 2 << 12 | 0b1001 << 16,
      7ull << 44 | 3 << 16 | 4,
      13ull << 44 | 5ull << 34 | 6 | 1 << 12 | 1 << 15,
      8ull << 44 | 1 << 21 | 3 << 16 | 2,
      12ull << 44 | 1ull << 41,
      1ull << 44 | 1ull << 41 | 7 | 6 << 12,
      2ull << 44 | 1ull << 41 | 13 | 1 << 12,
      0,
  };
  EXPECT_EQ(flow, expected);
}

TEST(Microcode, TellsWhereTheTextIsWrong) {
  const struct {
    const char* text;
    const char* error;
  } cases[] = {
      {"max r0, r0, r0", "line 1: an instruction outside an exec"},
      {"exece\nmvl r0, r0", "line 2: no such instruction: mvl"},
      {"exece\nmax oDepth, r0, r0", "line 2: no such export"},
      {"exece\nmad r0, r0, r1, r2\n+ rcp r0.w, r1.x",
       "line 3: the vector part reads three operands, so the scalar part can't have one"},
      {"exece\nmax r0, c0, c_abs[1]",
       "line 2: the constants of one instruction are all taken as absolute values, or none"},
      {"exece\nvfetch_full r0, r0.x, vf0, Offset=5000000", "line 2: Offset can't be 5000000"},
      {"jmp nowhere\nexece", "line 1: no such label: nowhere"},
      {"exece\nmax r64, r0, r0", "line 2: expected a number below 64"},
  };
  for (const auto& one : cases) {
    const Program program = Assemble(ShaderType::kVertex, one.text);
    EXPECT_EQ(program.error, one.error);
    // An error must not leave half a program behind.
    EXPECT_TRUE(program.words.empty());
  }
}
