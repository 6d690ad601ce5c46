/*
 * Checks the passes that rewrite the SPIR-V of translated shaders: naming resources, building
 * constants in, and adding motion outputs. Compile makes a module from GLSL, a pass changes its
 * words, and Show validates the result and turns it into text, in which Count looks for the
 * expected instructions. What a pass cannot handle has to be refused, with an empty result or with
 * the words left as they were.
 */
#include <glslang/Public/ResourceLimits.h>
#include <glslang/Public/ShaderLang.h>
#include <glslang/SPIRV/GlslangToSpv.h>
#include <gtest/gtest.h>

#include <algorithm>
#include <set>
#include <spirv-tools/libspirv.hpp>

#include "velt_renderer/pipelines/motion_outputs.h"
#include "velt_renderer/pipelines/specialization.h"
#include "velt_renderer/pipelines/spirv_module.h"
#include "velt_renderer/pipelines/spirv_names.h"

using namespace velt_renderer;
using Words = std::vector<uint32_t>;

namespace {

// A module of the shape that translated shaders have: separate images and samplers, and blocks named by their
// variables. glslang's debug information adds an OpString and an OpSource.
Words Compile(EShLanguage stage, const std::string& source, bool debug = false) {
  // glslang has to be initialized once per process before its first use; the static does this on
  // the first call.
  [[maybe_unused]] static const bool is_initialized = glslang::InitializeProcess();
  const std::string whole = "#version 450\n#extension GL_EXT_scalar_block_layout : require\n" + source;
  // glslang keeps the pointer and not the text, so whole has to live until the shader is parsed.
  const char* const texts[] = {whole.c_str()};
  glslang::TShader shader(stage);
  shader.setStrings(texts, 1);
  shader.setEnvInput(glslang::EShSourceGlsl, stage, glslang::EShClientVulkan, 100);
  shader.setEnvClient(glslang::EShClientVulkan, glslang::EShTargetVulkan_1_2);
  shader.setEnvTarget(glslang::EShTargetSpv, glslang::EShTargetSpv_1_5);
  const EShMessages rules =
      static_cast<EShMessages>(EShMsgSpvRules | EShMsgVulkanRules | (debug ? EShMsgDebugInfo : EShMsgDefault));
  EXPECT_TRUE(shader.parse(GetDefaultResources(), 450, false, rules)) << shader.getInfoLog();
  glslang::TProgram program;
  program.addShader(&shader);
  EXPECT_TRUE(program.link(rules)) << program.getInfoLog();
  glslang::SpvOptions options;
  options.generateDebugInfo = debug;
  Words words;
  glslang::GlslangToSpv(*program.getIntermediate(stage), words, &options);
  return words;
}

// The module as text, once it is valid and its bound is the last id and one.
std::string Show(const Words& module) {
  spvtools::SpirvTools tools(SPV_ENV_VULKAN_1_2);
  std::string text;
  tools.SetMessageConsumer(
      [&](spv_message_level_t, const char*, const spv_position_t&, const char* message) { ADD_FAILURE() << message; });
  spvtools::ValidatorOptions options;
  // Scalar layout puts members at offsets that the default rules refuse, so the validator has to
  // be told.
  options.SetScalarBlockLayout(true);
  EXPECT_TRUE(tools.Validate(module.data(), module.size(), options));
  tools.Disassemble(module, &text, SPV_BINARY_TO_TEXT_OPTION_NO_HEADER);
  uint32_t last_id = 0;
  // Without friendly names the text shows ids as numbers, such as %12, so the highest one after a
  // percent sign is the last id in use.
  for (size_t at = text.find('%'); at != std::string::npos; at = text.find('%', at + 1)) {
    last_id = std::max(last_id, static_cast<uint32_t>(std::strtoul(&text[at + 1], nullptr, 10)));
  }
  // The validator accepts a bound that is too high. This check is stricter: a pass has to raise
  // the bound by exactly the ids that it adds.
  EXPECT_EQ(module[kSpirvBoundWord], last_id + 1);
  return text;
}

// Matches any part of the text, so callers add a space or quotation marks: "OpSource " does not
// count OpSourceExtension.
size_t Count(const std::string& text, const std::string& part) {
  size_t count = 0;
  for (size_t at = text.find(part); at != std::string::npos; at = text.find(part, at + 1)) ++count;
  return count;
}

// Copies the header and every other instruction unchanged. Nothing is renumbered, so only
// instructions whose results nobody uses may be left out.
Words Without(const Words& module, std::initializer_list<spv::Op> opcodes) {
  Words result(module.begin(), module.begin() + kSpirvHeaderWords);
  ForEachInstruction(module, [&](const SpirvInstruction& next) {
    if (std::ranges::find(opcodes, next.opcode()) == opcodes.end()) AppendSpirvInstruction(result, next);
  });
  return result;
}

const std::string kTextures = R"(
layout(set = 3, binding = 0) uniform texture2D first;
layout(set = 3, binding = 1) uniform texture2D second;
layout(set = 3, binding = 2) uniform sampler one;
layout(set = 3, binding = 3) uniform sampler other;
layout(push_constant) uniform Block { vec4 scale; } constants;
layout(location = 0) out vec4 color;
void main() {
  color = constants.scale * texture(sampler2D(first, one), vec2(0)) + texture(sampler2D(second, other), vec2(0));
}
)";

}  // namespace

TEST(SpirvNames, NamesResourcesByTheirPlace) {
  // The first is found by set 3 and binding 1, and the second is the block of push constants. The
  // second name has 24 characters, six whole words, so its closing zero needs a word of its own.
  const SpirvResourceName names[] = {{3, 1, false, "XeTextureLoadSource"}, {0, 0, true, "XeTextureLoadConstantsXX"}};
  for (const bool debug : {false, true}) {  // with an OpString and an OpSource, and with neither
    const Words compiled = Compile(EShLangFragment, kTextures, debug);
    const Words module = debug ? compiled : Without(compiled, {spv::OpSource, spv::OpSourceExtension});
    const std::string text = Show(NameSpirvResources(module, names));
    // The module has exactly one in the end: the one it came with is kept, and where there was
    // none, one is added.
    EXPECT_EQ(Count(text, "OpSource "), 1u) << text;
    EXPECT_EQ(Count(text, "\"XeTextureLoadSource\""), 2u) << text;  // the variable and its type
    EXPECT_EQ(Count(text, "\"XeTextureLoadConstantsXX\""), 2u) << text;
  }
  Words name;
  AppendSpirvName(name, 7, "XeFloatConstantsPrevious");
  // The opcode word, the id, six words of text and one of zeros make nine; the upper half of the
  // first word holds that length.
  EXPECT_EQ(name[0], 9u << 16 | spv::OpName);  // a length of whole words still ends in zeros
  EXPECT_EQ(name.size(), 9u);
  EXPECT_TRUE(NameSpirvResources({}, names).empty());
}

TEST(SpirvNames, PrefixesTheResourcesOfASet) {
  const Words module = Compile(EShLangFragment, kTextures);
  Words named = module;
  ASSERT_TRUE(PrefixSpirvResources(named, 3, "xe_ps_", 32, 16));
  const std::string text = Show(named);
  // Textures and samplers are numbered apart, each from 0 in the order of their bindings: the
  // samplers at 2 and 3 become s0 and s1.
  for (const char* name : {"\"xe_ps_t0\"", "\"xe_ps_t1\"", "\"xe_ps_s0\"", "\"xe_ps_s1\""}) {
    EXPECT_EQ(Count(text, name), 1u) << name << "\n" << text;
  }
  EXPECT_EQ(Count(text, "\"first\""), 0u);

  // A refusal must also leave the words untouched, so the lambda works on a copy and compares it
  // with what it was given.
  const auto is_refused = [](Words refused, uint32_t set = 3, uint32_t images = 32, uint32_t samplers = 16) {
    const Words before = refused;
    return !PrefixSpirvResources(refused, set, "xe_ps_", images, samplers) && refused == before;
  };
  // The module has two textures and two samplers, so a limit of one for either is too low.
  EXPECT_TRUE(is_refused(module, 3, 1, 16));
  EXPECT_TRUE(is_refused(module, 3, 32, 1));
  EXPECT_TRUE(is_refused(Without(module, {spv::OpName})));
  // Three words less take away the end of the function, its return and the last operand of a
  // store, so the module stops within an instruction.
  EXPECT_TRUE(is_refused(Words(module.begin(), module.end() - 3)));
  // Here the sampler comes before the texture, the reverse of the order that the names rely on.
  EXPECT_TRUE(is_refused(Compile(EShLangFragment,
                                 "layout(set = 3, binding = 0) uniform sampler a;"
                                 "layout(set = 3, binding = 1) uniform texture2D b;"
                                 "layout(location = 0) out vec4 c;"
                                 "void main() { c = texture(sampler2D(b, a), vec2(0)); }")));
}

TEST(Specialization, ReplacesWhatAllDrawsOfAKindShare) {
  const Words module = Compile(EShLangFragment, R"(
layout(scalar, set = 0, binding = 0) uniform Block {
  uint flags;
  float other;
  layout(offset = 172) uint scaled;
  layout(offset = 176) uvec4 signs[2];
  layout(offset = 208) vec4 weights;
} xe_uniform_system_constants;
layout(location = 0) flat in int index;
layout(location = 0) out vec4 color;
void main() {
  color = vec4(xe_uniform_system_constants.flags, xe_uniform_system_constants.other,
               xe_uniform_system_constants.scaled, xe_uniform_system_constants.signs[1].y) +
          vec4(xe_uniform_system_constants.signs[0]) + xe_uniform_system_constants.weights +
          vec4(xe_uniform_system_constants.signs[index]);
}
)");
  constexpr char kBlock[] = "xe_uniform_system_constants";
  const SpecializationRange ranges[] = {{0, 4}, {172, 176}, {176, 208}, {208, 272}};
  const Words words = FindSpecializableWords(module, kBlock, ranges);
  // Byte offsets divided by four: flags is 0, scaled 43, signs[0] 44 to 47, signs[1].y 49 and
  // weights 52 to 55. The member other lies outside the ranges, and the indexed read of signs
  // names no word that is known beforehand. Of signs[1] only the component that is read appears.
  EXPECT_EQ(words, (Words{0, 43, 44, 45, 46, 47, 49, 52, 53, 54, 55}));
  Words values;
  // Values go by position, so values[i] belongs to words[i]: weights gets 1007 to 1010.
  for (uint32_t i = 0; i < words.size(); ++i) values.push_back(1000 + i);

  const std::string before = Show(module);
  const std::string after = Show(SpecializeSystemConstants(module, kBlock, ranges, words, values));
  // Gone are the loads of flags, scaled, signs[1].y, signs[0] and weights.
  EXPECT_EQ(Count(before, "OpLoad") - Count(after, "OpLoad"), 5u) << after;  // the other one and the indexed one stay
  EXPECT_EQ(Count(after, "OpCopyObject"), 4u) << after;
  // The values are words of bits. The four integer reads can take them as they are, while weights
  // holds floats and needs its bits reinterpreted.
  EXPECT_EQ(Count(after, "OpBitcast"), 1u) << after;
  for (const uint32_t value : values) EXPECT_EQ(Count(after, "OpConstant %uint " + std::to_string(value)), 0u);
  for (const uint32_t value : values) EXPECT_GE(Count(after, " " + std::to_string(value) + "\n"), 1u) << value;

  // With nothing to replace there is no new module, and the caller gets an empty one.
  EXPECT_TRUE(SpecializeSystemConstants(module, kBlock, ranges, {}, {}).empty());
  EXPECT_TRUE(FindSpecializableWords(module, "another_block", ranges).empty());
}

namespace {

// The branch gives the shader more than one block of code, and Other is a second uniform block,
// whose reads are not to be touched. Bindings 2 and 3 and location 0 are taken.
std::string VertexShader(const std::string& body) {
  return R"(
layout(set = 1, binding = 2) uniform Block { vec4 values[256]; } xe_uniform_float_constants;
layout(set = 1, binding = 3) uniform Other { vec4 other; };
layout(location = 0) out vec4 color;
void main() {
  if (gl_VertexIndex > 2) color = vec4(2);
)" + body +
         "}";
}

}  // namespace

TEST(MotionOutputs, RunTheShaderForBothFrames) {
  const Words module = Compile(EShLangVertex, VertexShader(R"(
  color = xe_uniform_float_constants.values[3];
  gl_Position = xe_uniform_float_constants.values[gl_VertexIndex] + other;)"));
  const std::string before = Show(module);
  const std::string text = Show(AddMotionOutputs(module, 30, 31));
  // The shader's code is called twice, once with the constants of each frame.
  EXPECT_EQ(Count(text, "OpFunctionCall"), 2u) << text;
  // Two reads of the float constants, one at a fixed place and one by index; the read of other
  // gets none. The space keeps out the OpSelectionMerge of the branch.
  EXPECT_EQ(Count(text, "OpSelect "), 2u) << text;  // for each read of the constants
  EXPECT_EQ(Count(text, "Location 30"), 1u);
  EXPECT_EQ(Count(text, "Location 31"), 1u);
  // The previous constants get the next binding of set 1, after 2 and 3.
  EXPECT_EQ(Count(text, "Binding 4"), 1u) << text;
  EXPECT_EQ(Count(text, "\"XeFloatConstantsPrevious\""), 1u);

  // A number inside an instruction that happens to be the constants' id is no use of them.
  Words same_number = Compile(EShLangVertex, VertexShader(R"(
  switch (gl_VertexIndex) { case 7: color = vec4(1); }
  gl_Position = xe_uniform_float_constants.values[3];)"));
  uint32_t constants = 0;
  size_t label = 0;
  ForEachInstruction(same_number, [&](const SpirvInstruction& next) {
    if (next.opcode() == spv::OpName && next.Text(2) == "xe_uniform_float_constants") constants = next[1];
    // An OpSwitch has its opcode, the selector, the default label and then the first case's
    // number, so that number is three words in.
    if (next.opcode() == spv::OpSwitch) label = next.position + 3;
  });
  // Makes sure that this is the 7 of the case before it is overwritten.
  ASSERT_EQ(same_number.at(label), 7u);
  same_number[label] = constants;
  EXPECT_FALSE(AddMotionOutputs(same_number, 30, 31).empty());
}

TEST(MotionOutputs, RefuseShadersWithoutThem) {
  const std::string use = "gl_Position = xe_uniform_float_constants.values[3];";
  const Words module = Compile(EShLangVertex, VertexShader(use));
  // The unchanged module is accepted, so each refusal below comes from the one thing that is
  // changed.
  EXPECT_FALSE(AddMotionOutputs(module, 30, 31).empty());
  EXPECT_TRUE(AddMotionOutputs(module, 0, 31).empty());  // taken
  EXPECT_TRUE(AddMotionOutputs(Words(module.begin(), module.end() - 3), 30, 31).empty());
  // Its position does not depend on the float constants, so there is no other frame to run it for.
  EXPECT_TRUE(AddMotionOutputs(Compile(EShLangVertex, VertexShader("gl_Position = other;")), 30, 31).empty());
  Words old = module;
  // SPIR-V 1.3, older than the 1.5 that Compile asks for.
  old[kSpirvVersionWord] = 0x00010300;
  EXPECT_TRUE(AddMotionOutputs(old, 30, 31).empty());
}
