// Whole modules: valid in every form and version, with the names, places and layouts that draws rely on.
#include <cstring>

#include "graphics/spirv/spirv_shader_translator.h"
#include "tools/microcode/assembler.h"
#include "validated_module.h"

using namespace rex::graphics;

namespace {

// Fails where the shader can't be translated, or its module is invalid.
std::string Translate(ShaderType type, const std::string& source, uint64_t modification,
                      SpirvShaderTranslator& translator) {
  // The type crosses over by its number, so the two enums have to give vertex and pixel the same
  // values.
  const microcode::Program program = microcode::Assemble(static_cast<microcode::ShaderType>(type), source);
  // ASSERT macros can't stand in a function that returns a string, so a failure here is noted and
  // the later steps still run. The first message is the one to read.
  EXPECT_EQ(program.error, "");
  SpirvShader shader(type, 0, program.words.data(), program.words.size(), false);
  rex::string::StringBuffer disassembly;
  std::string reason;
  // TranslateAnalyzedShader works on what this gathers, so the order is fixed.
  EXPECT_TRUE(shader.AnalyzeUcode(disassembly, reason)) << reason;
  Shader::Translation& translation = *shader.TranslationFor(modification);
  EXPECT_TRUE(translator.TranslateAnalyzedShader(translation)) << shader.ucode_disassembly;
  // The translation comes as bytes, while SPIR-V is a stream of 32-bit words: 400 bytes become 100
  // words. Copying them avoids reading the bytes through a pointer of another type.
  std::vector<uint32_t> words(translation.translated_binary.size() / sizeof(uint32_t));
  std::memcpy(words.data(), translation.translated_binary.data(), translation.translated_binary.size());
  // Friendly names print ids as %xe_shared_memory and the like in place of bare numbers, and the
  // lines that the tests look for are written with them.
  return DisassembleValid(words, SPV_BINARY_TO_TEXT_OPTION_FRIENDLY_NAMES);
}

// A range this large keeps the guest's memory in one piece. Tests that want it split, or other
// abilities, change the result before they make a translator from it.
SpirvShaderTranslator::DeviceCaps Caps(uint32_t version) {
  SpirvShaderTranslator::DeviceCaps caps;
  caps.spirv_version = version;
  caps.max_storage_buffer_range = 0xFFFFFFFF;
  caps.full_draw_index_uint32 = caps.sample_rate_shading = true;
  return caps;
}

// The newline ties each match to the end of a line, so that "Offset 32" isn't found in "Offset
// 328". The start is left open, and the lines may come in any order.
void ExpectLines(const std::string& text, std::initializer_list<const char*> lines) {
  for (const char* const line : lines) EXPECT_NE(text.find(std::string(line) + "\n"), std::string::npos) << line;
}

// Jumps into and out of conditions, loops, code behind a jump, and an end within a condition.
const char* const kBranchingVertexShader = R"(
exec
   vfetch_full r1, r0.x, vf0, DataFormat=FMT_32_32_32_32_FLOAT, Stride=4
   vfetch_mini r2.xyz1, DataFormat=FMT_16_16_16_16, Offset=3
   setp_gt r2.x, r1.x
loop i0, after
label body
exec
   (p0) add r2, r2, r1
   (!p0) mul r2, r2, r1
   add r3, r[0+aL], c[3+aL]
(p0) endloop i0, body
label after
(p0) exec
   maxa r0, r1, r1
   kill_gt r0, r1, c1
   cube r4, r1, r1
cexec b5
   max4 r4.x, r1
   dst r5, r1, r2
(p0) jmp fin
cjmp !b9, body
alloc position
jmp fin
exec
   max oPos, r4, r5
label fin
exec
   max oPos, r4, r5
   max oPts.xz, r1, r1
alloc interpolators
(p0) exece
   max o0, r2, r2
exece
   max o1.x101, r2, r2
)";
// Ends under a condition and exports nothing but the position. It also serves as the tail of
// kTextures, which has no end of its own.
const char* const kPlainVertexShader = R"(
alloc position
cexece b0
   max oPos, r0, c7
)";
// The gaps are deliberate: it reads c1 and c10 and writes oC0 and oC2. BindWhatDrawsProvide
// expects an array of two constants and an output at location 2 from it, so other registers here
// need other lines there.
const char* const kPixelShader = R"(
alloc colors
exec
   mul r2, r0, c10
   kill_gt r3, r0, c1
(p0) exece
   max oC0, r2, r3
   max oC2, r2, r3
)";
// Uses no constants and never kills, in contrast to kPixelShader. It also closes the program that
// begins with kTextures and kPixelTextures.
const char* const kPlainPixelShader = R"(
alloc colors
exece
   max oC0, r0, r0
)";
// Every kind of texture fetch.
const char* const kTextures = R"(
exec
   setTexLOD r0.x
   setGradientH r0.xyz
   setGradientV r0.xyz
   tfetch1D r1, r0.x, tf0, UseRegisterLOD=true, OffsetX=1.5
   tfetch2D r2.xy01, r0.xy, tf0, UseRegisterGradients=true, AnisoFilter=max16to1
   (p0) tfetch3D r3, r0.xyz, tf1, UnnormalizedTextureCoords=true, VolMagFilter=linear, MagFilter=point
   (p0) tfetch3D r3.x___, r0.xyz, tf1, UseComputedLOD=false, VolMagFilter=point
   tfetchCube r4._zyx, r0.xyz, tf31, MipFilter=basemap
   getWeights3D r5, r0.xyz, tf1
   getWeightsCube r5, r0.xyz, tf31, UnnormalizedTextureCoords=true
   getGradients r5, r0.xy, tf2
)";
// Follows kTextures in the pixel program and stays out of the vertex one. It doesn't end the
// program, so something with an exece has to come behind it.
const char* const kPixelTextures = R"(
exec
   getCompTexLOD2D r6.x000, r0.xy, tf2
   getCompTexLOD3D r6.x000, r0.xyz, tf2, UnnormalizedTextureCoords=true
   getCompTexLODCube r6.x000, r0.xyz, tf31
)";
// Writes the greater of r1.x and r1.y as depth and no colour at all, though it allocates colours.
const char* const kDepthShader = R"(
alloc colors
exece
   maxs oDepth.x, r1.xy
)";
// No register has a number here.
const char* const kRelativeShader = R"(
alloc colors
exece
   max oC0, r[0+aL], r[0+aL]
)";

// The texts are dropped, as Translate itself reports what is invalid. Five translators each make
// 24 vertex modules, 2 with textures and 32 pixel modules, 290 in all.
TEST(Modules, AreValidInEveryFormAndVersion) {
  for (const uint32_t version : {0x10000u, 0x10300u, 0x10500u}) {
    for (const bool everything : {false, true}) {
      if (everything && version == 0x10300) continue;
      SpirvShaderTranslator::DeviceCaps caps = Caps(version);
      // The assignment replaces the whole set, version included, so the version has to be set
      // after it.
      if (everything) (caps = SpirvShaderTranslator::DeviceCaps(true)).spirv_version = version;
      // Stands behind the full set on purpose: version 1.0 loses these two even when everything
      // else is on.
      if (version == 0x10000) {
        caps.max_storage_buffer_range = 0x0FFFFFFF;  // the memory comes in parts
        caps.full_draw_index_uint32 = false;
      }
      SpirvShaderTranslator translator(caps);
      // Adds members to the end of the system constants; BindWhatDrawsProvide shows where they go.
      translator.resolution_scale_in_constants = everything;
      for (const auto type : {HostVertexShaderKind::kPlainVertex, HostVertexShaderKind::kTriangleDomainFromList,
                              HostVertexShaderKind::kQuadDomainFromType18, HostVertexShaderKind::kCompute,
                              HostVertexShaderKind::kPointExpansion, HostVertexShaderKind::kRectangleExpansion}) {
        for (const bool clips : {false, true}) {
          VertexModification modification;
          modification.host_vertex_shader_type = type;
          // Interpolators 0 and 1 are those that kBranchingVertexShader exports.
          // kPlainVertexShader writes neither, so its modules must be valid with outputs that the
          // shader leaves alone. The same goes for the point size below.
          modification.interpolator_mask = 0b11;
          modification.output_point_size = 1;
          modification.user_clip_plane_count = clips ? 6 : 0;
          modification.user_clip_plane_cull = everything;
          modification.vertex_kill_cull = clips;
          modification.point_clip_mode = 3;
          Translate(ShaderType::kVertex, kBranchingVertexShader, modification.Word(), translator);
          Translate(ShaderType::kVertex, kPlainVertexShader, modification.Word(), translator);
        }
      }
      // kTextures closes with a plain exec, so the program runs on into the text appended to it.
      Translate(ShaderType::kVertex, std::string(kTextures) + kPlainVertexShader, 0, translator);
      Translate(ShaderType::kPixel, std::string(kTextures) + kPixelTextures + kPlainPixelShader, 0, translator);
      for (const auto mode : {DepthStencilMode::kPlain, DepthStencilMode::kEarlyTests,
                              DepthStencilMode::kFloat24Truncating, DepthStencilMode::kFloat24Rounding}) {
        for (const bool generates : {false, true}) {
          // This belongs to the translator and not to the modification, so it has to be set before
          // the calls below. One flag switches both it and the generated parameters, which halves
          // the number of modules.
          translator.edram_fragment_interlock = generates;
          PixelModification modification;
          modification.interpolator_mask = modification.centroid_mask = 0b101;
          modification.param_gen_enable = generates;
          // Interpolators 0 and 2 leave register 1 free, and kDepthShader reads it.
          modification.param_gen_register = 1;
          modification.param_gen_point = everything;
          modification.depth_stencil_mode = mode;
          for (const char* const shader : {kPixelShader, kPlainPixelShader, kDepthShader, kRelativeShader}) {
            Translate(ShaderType::kPixel, shader, modification.Word(), translator);
          }
        }
      }
    }
  }
}

TEST(Modules, BindWhatDrawsProvide) {
  SpirvShaderTranslator translator(Caps(0x10500));
  PixelModification pixel;
  pixel.interpolator_mask = 0b101;
  pixel.centroid_mask = 0b100;
  // Interpolators take locations in the order of the set bits: mask 0b101 puts interpolator 2 at
  // location 1. Colour outputs keep their own number instead, so oC2 stays at 2 although oC1 is
  // missing.
  ExpectLines(
      Translate(ShaderType::kPixel, kPixelShader, pixel.Word(), translator),
      {"OpDecorate %xe_shared_memory DescriptorSet 0", "OpDecorate %xe_shared_memory Binding 0",
       "OpMemberDecorate %XeSharedMemory 0 NonWritable", "OpDecorate %xe_uniform_system_constants DescriptorSet 1",
       "OpDecorate %xe_uniform_system_constants Binding 0", "OpDecorate %xe_uniform_float_constants Binding 2",
       "OpDecorate %xe_uniform_bool_loop_constants Binding 3", "OpMemberDecorate %XeBoolLoopConstants 1 Offset 32",
       "OpDecorate %xe_uniform_fetch_constants Binding 4",
       "%_arr_v4float_uint_2 = OpTypeArray %v4float %uint_2",  // c1 and c10
       "OpDecorate %xe_in_interpolator_2 Location 1", "OpDecorate %xe_in_interpolator_2 Centroid",
       "OpDecorate %xe_out_fragment_data_2 Location 2"});
  VertexModification vertex;
  // Interpolators 1 and 3 get locations 0 and 1, and the point size takes the next one, 2. A
  // further bit in the mask would move it.
  vertex.interpolator_mask = 0b1010;
  vertex.output_point_size = 1;
  // The vertex stage has its float constants at binding 1, where the pixel stage above has them at
  // 2, so the two don't collide.
  const std::string text = Translate(ShaderType::kVertex, kPlainVertexShader, vertex.Word(), translator);
  ExpectLines(text, {"OpDecorate %xe_uniform_float_constants Binding 1", "OpDecorate %xe_out_interpolator_3 Location 1",
                     "OpDecorate %xe_out_point_size Location 2", "OpMemberDecorate %gl_PerVertex 0 BuiltIn Position"});

  // The patches of finished modules look for these.
  const std::tuple<const char*, int, int> members[] = {{"flags", 0, 0},
                                                       {"user_clip_planes", 7, 28},
                                                       {"vertex_index_min", 8, 496},
                                                       {"vertex_index_max", 9, 500},
                                                       {"ndc_scale", 10, 124},
                                                       {"point_screen_diameter_to_ndc_radius", 15, 164},
                                                       {"textures_resolution_scaled", 16, 172},
                                                       {"texture_swizzled_signs", 17, 176},
                                                       {"texture_swizzles", 18, 208},
                                                       {"alpha_test_reference", 19, 272},
                                                       {"color_exp_bias", 23, 288},
                                                       {"edram_stencil_back", 29, 328},
                                                       {"edram_rt_clamp", 34, 416},
                                                       {"edram_blend_constant", 35, 480}};
  // Index and offset don't rise together: user_clip_planes at 28 takes six planes of 16 bytes,
  // which leads to ndc_scale at 124, while members 8 and 9 between them lie at 496 and 500. The
  // joined strings are temporaries that live until the call ends, long enough for the pointers
  // passed to it.
  for (const auto& [name, index, offset] : members) {
    const std::string member = "%XeSystemConstants " + std::to_string(index);
    ExpectLines(text, {("OpMemberName " + member + " \"" + name + '"').c_str(),
                       ("OpMemberDecorate " + member + " Offset " + std::to_string(offset)).c_str()});
  }
  // Without the resolution scale member 35 is the last one. This text was made before the setting
  // changes below, which is why it can still be asked.
  EXPECT_EQ(text.find("%XeSystemConstants 36"), std::string::npos);
  translator.resolution_scale_in_constants = true;
  ExpectLines(Translate(ShaderType::kVertex, kPlainVertexShader, 0, translator),
              {"OpMemberDecorate %XeSystemConstants 37 Offset 528"});
}

TEST(Modules, NameTexturesAndSamplersByWhatIsFetched) {
  SpirvShaderTranslator translator(Caps(0x10500));
  // Four fetches from tf3 need three samplers. The first two differ in offset and written
  // components, which are no part of a sampler, so they share llp_a0. The last two differ just in
  // AnisoFilter and get one each. Bindings count through the textures first, 0 and 1, and then the
  // samplers, 2 to 4.
  const std::string text = Translate(ShaderType::kPixel, R"(
exec
   tfetch2D r1, r0.xy, tf3, MagFilter=linear, MinFilter=linear, MipFilter=point, AnisoFilter=disabled
   tfetch2D r2.x___, r0.xy, tf3, MagFilter=linear, MinFilter=linear, MipFilter=point, AnisoFilter=disabled, OffsetX=1
   tfetch2D r3, r0.xy, tf3, AnisoFilter=keep
   tfetch2D r3, r0.xy, tf3
alloc colors
exece
   max oC0, r0, r0
)",
                                     0, translator);
  ExpectLines(text, {"OpDecorate %xe_texture3_2d_u DescriptorSet 3", "OpDecorate %xe_texture3_2d_u Binding 0",
                     "OpDecorate %xe_texture3_2d_s Binding 1", "OpDecorate %xe_sampler3_llp_a0 Binding 2",
                     "OpDecorate %xe_sampler3_fff_a16 Binding 3", "OpDecorate %xe_sampler3_fff Binding 4"});
}

}  // namespace
