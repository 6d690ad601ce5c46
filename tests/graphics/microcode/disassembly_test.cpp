/*
 * Checks the listing of a shader in two ways. Fixed shaders are assembled and their listings
 * compared with the text expected, for control flow and for instructions. Then random instructions
 * are read into a record and a text, the text is assembled, and the result is read again: both
 * readings must agree. The makers of random words leave out what has no text, since that would be
 * lost on the way through the assembler.
 */
#include <random>

#include "tests/graphics/microcode/shaders.h"

using namespace rex::graphics;

namespace {

std::string Listing(ShaderType type, const std::vector<uint32_t>& words) {
  return AnalyzedShader(type, words)->ucode_disassembly;
}
std::string Listing(ShaderType type, std::string_view assembly) {
  return Listing(type, AssembledWords(type, assembly));
}

}  // namespace

TEST(Disassembly, ShowsControlFlow) {
  // A label gets the number of the control flow instruction behind it: 3.1 is the second half of
  // pair 3, number 7, hence L7, and 7.1 is L15. The 22 control flow instructions, with the cnop
  // that fills up the last pair, take addresses 0 to 10, so the first nop is at 11.
  EXPECT_EQ(Listing(ShaderType::kVertex, R"(
label start
exec
nop
(p0) nop
exec Yield=true  // PredicateClean=false
(!p0) exec, Yield=true
cexec !b5, Yield=true
cexec b6  // PredicateClean=false
loop i3, end
loop i4, end, Repeat=true
label end
endloop i4, start
(!p0) endloop i3, start
call sub
(p0) call sub
ccall !b7, sub
jmp sub
(!p0) jmp sub
cjmp b8, sub
label sub
alloc position
alloc interpolators
alloc export=2
ret
cnop
exece
)"),
            R"(                label L0
/*    0.0 */       exec
/*   11   */          nop
/*   12   */     (p0) nop
/*    0.1 */       exec Yield=true    // PredicateClean=false
/*    1.0 */ (!p0) exec Yield=true
/*    1.1 */       cexec !b5, Yield=true
/*    2.0 */       cexec b6    // PredicateClean=false
/*    2.1 */       loop i3, L7
/*    3.0 */       loop i4, L7, Repeat=true
                label L7
/*    3.1 */       endloop i4, L0
/*    4.0 */ (!p0) endloop i3, L0
/*    4.1 */       call L15
/*    5.0 */  (p0) call L15
/*    5.1 */       ccall !b7, L15
/*    6.0 */       jmp L15
/*    6.1 */ (!p0) jmp L15
/*    7.0 */       cjmp b8, L15
                label L15
/*    7.1 */       alloc position
/*    8.0 */       alloc interpolators
/*    8.1 */       alloc export = 2
/*    9.0 */       ret
/*    9.1 */       cnop
/*   10.0 */       exece
/*   10.1 */       cnop
)");
  // An instruction without a meaning has no line; an alloc may be for nothing.
  EXPECT_EQ(Listing(ShaderType::kPixel, std::vector<uint32_t>{0, 0xF000, 0xC000'0000, 2, 0x1000, 0xC400'0000}),
            "/*    0.0 */ /*    0.1 */       alloc \n/*    1.0 */       exec    // PredicateClean=false\n"
            "/*    1.1 */       alloc colors\n");
}

TEST(Disassembly, ShowsInstructions) {
  // The listing has one spelling for what can be written in several: r5.xz comes back as r5.x_z_
  // and c[7] as c7. A serialize takes the address of its instruction, which follows without one,
  // and so does the scalar half behind a plus sign, being part of the same three words.
  EXPECT_EQ(Listing(ShaderType::kVertex, R"(
exec
serialize
vfetch_full r1.xyz1, r0.x, vf0, RoundIndex=true, ExpAdjust=-2, Offset=-3, DataFormat=FMT_32_32_32_FLOAT, Stride=7, Signed=true, NumFormat=integer, PrefetchCount=4
vfetch_mini r[2+aL].x_0y, DataFormat=FMT_16_16
(p0) vfetch_full r3, r[4+aL].w, vf95
exec
mad_sat r5.xz, -r1.yyyy, c7, r[2+aL]
+ setp_clr r3._
(!p0) max r[1+aL], c[7], c[8+a0].wzyx
serialize
rcp r2.x, r1.w
max oPos, -c_abs[7+aL], r_abs[3]
+ subsc_sat oPos._, -c_abs[200].z, -r_abs[27].x
exec
max o3.x10_, r1, r1
+ adds o3.___w, r1.xw
mad eA, r1, c1, c0
max eM4, r0, r0
max oPts.x, r0, r0
exece
)"),
            R"(/*    0.0 */       exec
/*    2   */          serialize
                      vfetch_full r1.xyz1, r0.x, vf0, RoundIndex=true, ExpAdjust=-2, Offset=-3, DataFormat=FMT_32_32_32_FLOAT, Stride=7, Signed=true, NumFormat=integer, PrefetchCount=4
/*    3   */          vfetch_mini r[2+aL].x_0y, DataFormat=FMT_16_16
/*    4   */     (p0) vfetch_full r3, r[4+aL].w, vf95
/*    0.1 */       exec
/*    5   */          mad_sat r5.x_z_, -r1.yyyy, c7, r[2+aL]
              +       setp_clr r3._
/*    6   */    (!p0) max r[1+aL], c7, c[8+a0].wzyx
/*    7   */          serialize
                      rcp r2.x___, r1.w
/*    8   */          max oPos, -c_abs[7+aL], r_abs[3]
              +       subsc_sat oPos._, -c_abs[200].z, -r_abs[27].x
/*    1.0 */       exec
/*    9   */          max o3.x10_, r1, r1
              +       adds o3.___w, r1.xw
/*   10   */          mad eA, r1, c1, c0
/*   11   */          max eM4, r0, r0
/*   12   */          max oPts.x___, r0, r0
/*    1.1 */       exece
)");
  // The offsets are five bits with a sign, in steps of a half, so -8 and 7.5 are the ends of their
  // range.
  EXPECT_EQ(Listing(ShaderType::kPixel, R"(
exec
tfetch2D r1.xyz1, r0.yx, tf5
tfetchCube r1.x___, r0.yxz, tf31, FetchValidOnly=false, UnnormalizedTextureCoords=true, MagFilter=point, MinFilter=linear, MipFilter=basemap, AnisoFilter=max4to1, VolMagFilter=linear, VolMinFilter=point, UseComputedLOD=false, UseRegisterLOD=true, UseRegisterGradients=true, LODBias=-3.9375, OffsetX=0.5, OffsetY=-8, OffsetZ=7.5
(!p0) getWeights1D r2, r0.w, tf0, OffsetX=-1.5
getGradients r2, r0.xy, tf0, AnisoFilter=keep
exec
setTexLOD r1.z
setGradientH r1.xyz
max oC3, r0, r0
max oDepth.x, r0, r0
exece
)"),
            R"(/*    0.0 */       exec
/*    2   */          tfetch2D r1.xyz1, r0.yx, tf5
/*    3   */          tfetchCube r1.x___, r0.yxz, tf31, FetchValidOnly=false, UnnormalizedTextureCoords=true, MagFilter=point, MinFilter=linear, MipFilter=basemap, AnisoFilter=max4to1, VolMagFilter=linear, VolMinFilter=point, UseComputedLOD=false, UseRegisterLOD=true, UseRegisterGradients=true, LODBias=-3.9375, OffsetX=0.5, OffsetY=-8, OffsetZ=7.5
/*    4   */    (!p0) getWeights1D r2, r0.w, tf0, OffsetX=-1.5
/*    5   */          getGradients r2, r0.xy, tf0, AnisoFilter=keep
/*    0.1 */       exec
/*    6   */          setTexLOD r1.z
/*    7   */          setGradientH r1.xyz
/*    8   */          max oC3, r0, r0
/*    9   */          max oDepth.x___, r0, r0
/*    1.0 */       exece
/*    1.1 */       cnop
)");
}

namespace {

// Shared by all the makers and never seeded again, so repeated runs in one process get new
// instructions.
std::mt19937 random_numbers(1);

uint32_t Below(uint32_t limit) { return random_numbers() % limit; }
// Sets bits of a word and keeps the others. Put(word, 24, 5, 29) clears the bits of 0x1F000000 and
// puts 0x1D000000 there. Bits of the value beyond the width are cut off, and the width must stay
// below 32.
void Put(uint32_t& word, uint32_t first_bit, uint32_t width, uint32_t value) {
  const uint32_t mask = ((1u << width) - 1) << first_bit;
  word = (word & ~mask) | (value << first_bit & mask);
}

InstructionWords AnyWords() {
  // Calls inside braces run from left to right, so a seed gives the same words with every
  // compiler.
  return {static_cast<uint32_t>(random_numbers()), static_cast<uint32_t>(random_numbers()),
          static_cast<uint32_t>(random_numbers())};
}

// Any words, but for what assembly can't say: opcodes and exports without a name, and flags that have no effect.

InstructionWords AnyAlu(ShaderType type) {
  // Both lists need eight entries, as one Below(8) picks from either.
  constexpr uint32_t kVertexExports[] = {0, 9, 15, 32, 33, 37, 62, 63};
  constexpr uint32_t kPixelExports[] = {0, 1, 2, 3, 32, 33, 37, 61};
  InstructionWords words = AnyWords();
  const uint32_t vector = Below(30);
  uint32_t scalar = Below(51);
  const bool reads_three_vectors = InfoOf(static_cast<VectorOpcode>(vector)).OperandCount() == 3;
  // A vector opcode with three operands uses up all that an instruction has, which leaves none for
  // a scalar one. The scalar opcode is then 50, as it is in place of 41.
  if (scalar == 41 || reads_three_vectors) scalar = 50;
  Put(words[2], 24, 5, vector);
  Put(words[0], 26, 6, scalar);
  // Bit 15 makes the destination an export, and then its low six bits must be a number that has a
  // name in this type of shader.
  if (words[0] >> 15 & 1) Put(words[0], 0, 6, (type == ShaderType::kVertex ? kVertexExports : kPixelExports)[Below(8)]);
  // Bit 27 says which way the predicate must be and means nothing unless bit 28 asks for one. Read
  // back, it would be 0.
  if (!(words[1] >> 28 & 1)) Put(words[1], 27, 1, 0);
  return words;
}

InstructionWords AnyVertexFetch(ShaderType) {
  constexpr uint32_t kFormats[] = {0, 6, 7, 16, 17, 25, 26, 31, 32, 33, 34, 35, 36, 37, 38, 57};
  InstructionWords words = AnyWords();
  // Opcode 0 is the vertex fetch. IsTextureFetch must say no to these words, or Read would take
  // them for the other kind.
  Put(words[0], 0, 5, 0);
  Put(words[0], 25, 2, Below(3));
  Put(words[1], 14, 1, 0);  // has no text
  Put(words[1], 16, 6, kFormats[Below(16)]);
  if (!(words[1] >> 31)) Put(words[2], 31, 1, 0);
  return words;
}

InstructionWords AnyTextureFetch(ShaderType) {
  // 1 stands here twice, so it comes up twice as often as the others.
  constexpr uint32_t kOpcodes[] = {1, 1, 16, 17, 18, 19, 24, 25, 26};
  InstructionWords words = AnyWords();
  const uint32_t opcode = kOpcodes[Below(9)];
  Put(words[0], 0, 5, opcode);
  // Must come before the dimension is read below, because that decides which offsets may stay.
  if (opcode == 18 || opcode >= 24) Put(words[2], 14, 2, 1);  // has no text
  const uint32_t dimension = words[2] >> 14 & 3;
  // The second offset needs two dimensions and the third needs more, so without them they have no
  // text and are cleared.
  if (dimension == 0) Put(words[2], 21, 5, 0);
  if (dimension < 2) Put(words[2], 26, 5, 0);
  if (!(words[1] >> 31)) Put(words[2], 31, 1, 0);
  return words;
}

// What the instruction is in one of the three records, and its text.
struct Reading {
  // One of the three is filled, depending on the instruction. The others stay as they were made,
  // so two readings of one kind can be compared in all three.
  AluInfo alu;
  VertexFetchInfo vertex_fetch;
  TextureFetchInfo texture_fetch;
  std::string text;
};

// A mini fetch takes what it lacks from the full fetch before it. Both readings get this one,
// whatever stands around the instruction.
constexpr std::string_view kFullFetch = "vfetch_full r1, r[9+aL].z, vf40, Stride=77, RoundIndex=true\n";

Reading Read(ShaderType type, bool is_fetch, const InstructionWords& words) {
  // Assembled once. The three words behind the control flow pair are the fetch itself.
  static const std::vector<uint32_t> full_fetch =
      AssembledWords(ShaderType::kVertex, "exece\n" + std::string(kFullFetch));
  Reading reading;
  rex::string::StringBuffer text;
  if (!is_fetch) {
    ParseAluInstruction(words, type, reading.alu);
    reading.alu.Disassemble(text);
  } else if (IsTextureFetch(words)) {
    ParseTextureFetchInstruction(words, reading.texture_fetch);
    reading.texture_fetch.Disassemble(text);
  } else {
    ParseVertexFetchInstruction(words, {full_fetch[3], full_fetch[4], full_fetch[5]}, reading.vertex_fetch);
    reading.vertex_fetch.Disassemble(text);
  }
  reading.text = text.to_string();
  return reading;
}

}  // namespace

// The assembler has tables of its own, so both would have to be wrong in the same way.
TEST(Disassembly, AssemblesToWhatItWasReadFrom) {
  const struct {
    bool is_fetch;
    // AnyAlu stands here twice, so half of the instructions are of that kind. Both loops below
    // pick the kind by i % 4 and have to agree on it.
    InstructionWords (*make)(ShaderType);
  } kinds[] = {{false, AnyAlu}, {false, AnyAlu}, {true, AnyVertexFetch}, {true, AnyTextureFetch}};
  constexpr size_t kAtOnce = 1000;
  for (int round = 0; round < 10; ++round) {  // --gtest_repeat goes on with new ones
    const ShaderType type = static_cast<ShaderType>(round % 2);
    std::vector<Reading> readings;
    std::string assembly = "exece\n";
    for (size_t i = 0; i < kAtOnce; ++i) {
      readings.push_back(Read(type, kinds[i % 4].is_fetch, kinds[i % 4].make(type)));
      assembly += readings.back().text;
    }
    const std::vector<uint32_t> words = AssembledWords(type, assembly);
    // Keeps the index below from going under zero if the assembler has made less than was asked
    // for.
    ASSERT_GE(words.size(), 3 * kAtOnce);
    // The instructions are the last words, three for each, so counting from the end spares knowing
    // how much control flow stands before them.
    const uint32_t* instruction = &words[words.size() - 3 * kAtOnce];
    for (size_t i = 0; i < kAtOnce; ++i, instruction += 3) {
      const Reading& first = readings[i];
      const Reading second = Read(type, kinds[i % 4].is_fetch, {instruction[0], instruction[1], instruction[2]});
      // The readings are compared and not the words, as random words may have bits set that
      // neither the text nor the records show.
      ASSERT_EQ(first.text, second.text);
      ASSERT_TRUE(first.alu == second.alu && first.vertex_fetch == second.vertex_fetch &&
                  first.texture_fetch == second.texture_fetch)
          << first.text;
    }
  }
}
