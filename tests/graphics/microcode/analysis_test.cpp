/*
 * Assembles small shaders, analyzes them and compares what the analysis has noted: constants,
 * registers, fetches, exports and the inputs of pixel shaders. Random words follow, to show that
 * damaged microcode is refused without reading beyond its end. The last test sets the folder for
 * dumps and reads back the files that the analysis writes there.
 */
#include <filesystem>
#include <random>

#include "graphics/registers/cached_flag.h"
#include "rex/cvar.h"
#include "rex/filesystem.h"
#include "rex/flag.h"
#include "tests/graphics/microcode/shaders.h"
#include "tests/support/temporary_folder.h"

using namespace rex::graphics;

TEST(ShaderAnalysis, FindsWhatAVertexShaderUses) {
  const std::unique_ptr<Shader> shader = AnalyzedShader(ShaderType::kVertex, R"(
loop i3, end
cexec !b70
vfetch_full r1.xyz1, r0.x, vf95, Stride=7
vfetch_full r2.01__, r0.x, vf50, Stride=3
vfetch_mini r9, Offset=2
vfetch_full r1.x___, r0.x, vf95, Offset=3, Stride=9
exec
mad oPos, r1, c200, c3
max o0, r1, r1
max o5._, r1, r1
max oPts.y, r1, r12
label end
endloop i4, end
exece
)");
  // Five control flow instructions, as labels are none, fill two pairs and half of a third.
  EXPECT_EQ(shader->cf_pair_count, 3u);
  // r12 is the highest register read, so 13 are needed.
  EXPECT_EQ(shader->register_count, 13u);
  EXPECT_EQ(shader->float_constant_count, 2u);
  // 64 constants to a word: c200 is bit 200 - 192 = 8 of the last word. The bool constants have 32
  // to a word, so b70 is bit 6 of word 2.
  EXPECT_EQ(shader->float_constants_used, (std::array<uint64_t, 4>{1 << 3, 0, 0, 1 << 8}));
  EXPECT_EQ(shader->bool_constants_used[2], 1u << 6);
  EXPECT_EQ(shader->loop_constants_used, 0b11000u);
  // The label stands before the endloop, which is number 3 after loop, cexec and exec.
  EXPECT_EQ(shader->label_addresses, std::set<uint32_t>{3});
  // The assembly counts these constants from the other end: vf95 is bit 0, and vf50 is 95 - 50 =
  // 45, bit 13 of the second word.
  EXPECT_EQ(shader->vertex_fetch_constants_used, (std::array<uint32_t, 3>{1, 1 << 13, 0}));
  // o5 is named without a component, so only o0 counts. In the next line the y of oPts is bit 1.
  EXPECT_EQ(shader->interpolators_written, 1u);
  EXPECT_EQ(shader->point_size_components_written, 2u);
  ASSERT_EQ(shader->vertex_fetch_bindings.size(), 1u);  // constants alone need no buffer
  // The first full fetch of vf95 sets the stride, and the 9 of the later one changes nothing. The
  // mini fetch counts for vf95 too, although the fetch of vf50 stands between them.
  EXPECT_EQ(shader->vertex_fetch_bindings[0].stride_words, 7u);
  EXPECT_EQ(shader->vertex_fetch_bindings[0].attributes.size(), 3u);
  EXPECT_FALSE(shader->uses_dynamic_registers || shader->kills_pixels || shader->writes_depth);
}

TEST(ShaderAnalysis, FindsWhatAPixelShaderUses) {
  const std::unique_ptr<Shader> shader = AnalyzedShader(ShaderType::kPixel, R"(
exec
tfetch2D r1, r0.xy, tf5
tfetch2D r1.1___, r0.xy, tf5
tfetch3D r1, r0.xyz, tf2
setTexLOD r0.x
max oC2, c[4+a0], r[1+aL]
+ kills_gt oC2._, r0.x
exece
max oDepth.x, r0, r0
)");
  std::vector<std::pair<uint32_t, size_t>> bindings;
  for (const TextureFetchBinding& binding : shader->texture_fetch_bindings) {
    bindings.emplace_back(binding.fetch_constant, binding.binding_index);
  }
  // Both fetches of tf5 share binding 0, and tf2 gets the next one. setTexLOD reads no texture and
  // has no entry.
  EXPECT_EQ(bindings, (std::vector<std::pair<uint32_t, size_t>>{{5, 0}, {5, 0}, {2, 1}}));
  // c[4+a0] may reach whatever a0 points to, so all 256 constants count as used.
  EXPECT_EQ(shader->float_constant_count, 256u);
  EXPECT_EQ(shader->float_constants_used[3], ~uint64_t{0});
  EXPECT_EQ(shader->color_targets_written, 0b100u);
  EXPECT_TRUE(shader->uses_dynamic_registers && shader->kills_pixels && shader->writes_depth &&
              shader->has_texture_fetch_results);

  // A fetch that means nothing reads no texture.
  std::vector<uint32_t> words = AssembledWords(ShaderType::kPixel, "exece\ntfetch2D r1, r0.xy, tf0");
  // The control flow pair takes the first three words, so this is the fetch's first word. Its low
  // five bits are the opcode, which goes from 1 to 2.
  words[3] += 1;
  EXPECT_TRUE(AnalyzedShader(ShaderType::kPixel, words)->texture_fetch_bindings.empty());
}

TEST(ShaderAnalysis, FollowsMemoryExports) {
  // Gives the exports pending at the shader's end first, then those pending on arrival at each
  // control flow instruction.
  const auto masks = [](const char* assembly) {
    const std::unique_ptr<Shader> shader = AnalyzedShader(ShaderType::kVertex, assembly);
    std::vector<uint32_t> masks = {shader->memexport_end_mask};
    for (const MemExportCfEntry& entry : shader->memexport_cf_entries) masks.push_back(entry.pending_mask);
    return masks;
  };
  using Masks = std::vector<uint32_t>;
  EXPECT_EQ(masks("exec\nmax r0, r0, r0\nexece"), (Masks{0}));
  // eM0 is written in the first exec and so is pending at the alloc, which settles it. The fourth
  // place is the empty half of the second pair.
  EXPECT_EQ(masks("exec\nmax eM0, r0, r0\nalloc position\nexece"), (Masks{0, 0, 1, 0, 0}));
  // The exece itself writes eM2, so on arrival just eM0 is pending, but at the end both are: 1 | 4
  // = 5.
  EXPECT_EQ(masks("exec\nmax eM0, r0, r0\nexece\nmax eM2, r0, r0"), (Masks{5, 0, 1}));
  // Both ways of a branch are followed to their ends, also when one meets a place that is marked already.
  EXPECT_EQ(
      masks(
          "exec\nmax eM0, r0, r0\ncjmp b0, other\njmp behind\nlabel other\nexec\nlabel behind\nexec\nmax eM1, r0, r0\n"
          "cjmp b0, other\nalloc position\nexece"),
      (Masks{0, 0, 1, 1, 3, 3, 3, 3, 0}));
}

TEST(ShaderAnalysis, GivesTheInputsOfAPixelShader) {
  uint32_t generated = 0;
  const std::unique_ptr<Shader> large = AnalyzedShader(ShaderType::kPixel, "exece\nmax oC0, r19, r19");
  // Twenty registers are used, but there are 16 inputs to fill. Without bit 18 in the first value
  // nothing is generated, which 0xFFFFFFFF stands for.
  EXPECT_EQ(large->PixelInputMask(0, 3 << 8, generated), 0xFFFFu);
  EXPECT_EQ(generated, 0xFFFFFFFFu);
  // With bit 18 set, input 3 is generated and drops out of the mask: 0xFFFF less bit 3.
  EXPECT_EQ(large->PixelInputMask(1 << 18, 3 << 8, generated), 0xFFF7u);
  EXPECT_EQ(generated, 3u);
  const std::unique_ptr<Shader> relative = AnalyzedShader(ShaderType::kPixel, "exece\nmax oC0, r1, r[0+aL]");
  // r[0+aL] hides how many registers are used, so the 5 in the first value decides: registers 0 to
  // 5. Input 6 lies behind them and isn't generated.
  EXPECT_EQ(relative->PixelInputMask(5 << 8 | 1 << 18, 6 << 8, generated), 0b111111u);
  EXPECT_EQ(generated, 0xFFFFFFFFu);
}

// The words come from the game's memory, which may hold anything. Natively the sanitizers watch the reads.
TEST(ShaderAnalysis, StaysInsideTheMicrocode) {
  // A fixed seed, so a failure comes back on the next run.
  std::mt19937 random(1);
  rex::string::StringBuffer text;
  int refused = 0;
  constexpr int kRounds = 20'000;  // --gtest_repeat does them again
  for (int round = 0; round < kRounds; ++round) {
    std::vector<uint32_t> words(random() % 40);
    for (uint32_t& word : words) word = static_cast<uint32_t>(random());
    // Every fourth round keeps its words entirely random. In the others an exec starts below
    // address 16, often inside the words there are. The second instruction of a pair begins 16
    // bits further on, hence the same mask in the upper half of the second word.
    for (size_t pair = 0; pair + 2 < words.size() && round % 4 != 0; pair += 3) {
      words[pair] &= 0xFFFF'700Fu;  // execs whose instructions are near
      words[pair + 1] &= 0x700F'FFFFu;
    }
    const std::unique_ptr<Shader> shader = ShaderFromWords(static_cast<ShaderType>(round % 2), words);
    std::string reason;
    if (shader->AnalyzeUcode(text, reason)) continue;
    ++refused;
    // A refusal must say why and must not leave the shader marked as analyzed.
    ASSERT_FALSE(reason.empty());
    ASSERT_FALSE(shader->is_ucode_analyzed);
  }
  // If nearly all shaders were refused, or nearly none, one of the two ways would hardly be
  // tested.
  EXPECT_GT(refused, kRounds / 10);
  EXPECT_LT(refused, kRounds * 9 / 10);
}

TEST(ShaderAnalysis, WritesShadersWhereTheSettingSays) {
  static rex::cvar::TextFlag setting;  // on Windows the runtime has the flag itself
  const rex::cvar::FlagRegistrar flag(rex::cvar::Describe("dump_shaders", "GPU", "", setting));
  const TemporaryFolder folder;
  const auto analyze_with = [](const std::filesystem::path& dumps) {
    EXPECT_TRUE(rex::cvar::SetFlagByName("dump_shaders", rex::path_to_utf8(dumps)));
    // Without this the analysis could go on with the folder it has remembered from before.
    InvalidateCvarCache();
    // The words are in the guest's byte order, as the last argument says: 0x00200000 is 0x00002000
    // once swapped, an exece. The dump holds the swapped words, lowest byte first. 0xABC becomes
    // the file's name in 16 digits.
    const uint32_t words[] = {0x01000000, 0x00200000, 0x00000000};
    Shader shader(ShaderType::kPixel, 0xABC, words, 3, true);
    rex::string::StringBuffer text;
    std::string reason;
    EXPECT_TRUE(shader.AnalyzeUcode(text, reason)) << reason;
  };
  analyze_with(folder / "new" / "shaders");
  EXPECT_EQ(ReadBytes(folder / "new" / "shaders" / "shader_0000000000000ABC.ucode.bin.frag"),
            std::string("\1\0\0\0\0\x20\0\0\0\0\0\0", 12));
  EXPECT_TRUE(ReadBytes(folder / "new" / "shaders" / "shader_0000000000000ABC.ucode.frag")
                  .starts_with("/*    0.0 */       exece"));

  // A folder that can't be made costs the player nothing but the files.
  WriteBytes(folder / "file", "");
  analyze_with(folder / "file" / "shaders");
  // Later tests in this process should write no files.
  EXPECT_TRUE(rex::cvar::SetFlagByName("dump_shaders", ""));
}
