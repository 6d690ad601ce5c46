/*
 * Turns three GLSL sources held as strings into SPIR-V through glslang, under Vulkan 1.0 rules.
 * The public functions differ only in stage and source; each call goes through Compile, which
 * works anew and gives an empty vector when a step fails. Both pixel shaders take what the vertex
 * shader passes on, so locations 0 and 1 must agree between the stages.
 */
#include "shaders.h"

#include <glslang/Public/ResourceLimits.h>
#include <glslang/Public/ShaderLang.h>
#include <glslang/SPIRV/GlslangToSpv.h>

#include "rex/logging.h"

namespace rexgpu {
namespace {

constexpr char kVertexShader[] = R"(#version 450
layout(location = 0) in vec4 position;
layout(location = 1) in vec2 place;
layout(location = 2) in vec4 colour;
layout(location = 0) out vec2 out_place;
layout(location = 1) out vec4 out_colour;
void main() {
  gl_Position = position;
  out_place = place;
  out_colour = colour;
}
)";

constexpr char kPixelShader[] = R"(#version 450
layout(location = 0) in vec2 place;
layout(location = 1) in vec4 colour;
layout(binding = 0) uniform sampler2D picture;
layout(location = 0) out vec4 result;
void main() {
  result = texture(picture, place) * colour;
}
)";

// A three-bit selector for each output channel, lowest bits first, picks a texel channel (0 to 3),
// zero (4) or one (5): components = 0x688 keeps the channels in order. alpha_function is a set of
// accepted outcomes, 1 less, 2 equal, 4 greater, so 6 keeps alpha at or above the reference. The
// test sees alpha after the multiplication by the vertex colour.
constexpr char kTestingPixelShader[] = R"(#version 450
layout(location = 0) in vec2 place;
layout(location = 1) in vec4 colour;
layout(binding = 0) uniform sampler2D picture;
layout(push_constant) uniform Test {
  uint components;
  uint alpha_function;
  float alpha_reference;
};
layout(location = 0) out vec4 result;
void main() {
  float texel[8] = float[](0, 0, 0, 0, 0, 1, 0, 0);
  vec4 read = texture(picture, place);
  for (int i = 0; i < 4; ++i) texel[i] = read[i];
  for (int i = 0; i < 4; ++i) result[i] = texel[components >> (3 * i) & 7] * colour[i];
  uint order = result.a < alpha_reference ? 1 : result.a == alpha_reference ? 2 : 4;
  if ((alpha_function & order) == 0) discard;
}
)";

std::vector<uint32_t> Compile(EShLanguage stage, const char* source) {
  // Being a static, this starts glslang once, before the first shader object is made.
  static const bool started = glslang::InitializeProcess();
  glslang::TShader shader(stage);
  shader.setStrings(&source, 1);
  shader.setEnvInput(glslang::EShSourceGlsl, stage, glslang::EShClientVulkan, 100);
  shader.setEnvClient(glslang::EShClientVulkan, glslang::EShTargetVulkan_1_0);
  shader.setEnvTarget(glslang::EShTargetSpv, glslang::EShTargetSpv_1_0);
  glslang::TProgram program;
  program.addShader(&shader);
  constexpr EShMessages kRules = static_cast<EShMessages>(EShMsgSpvRules | EShMsgVulkanRules);
  std::vector<uint32_t> code;
  if (started && shader.parse(GetDefaultResources(), 450, false, kRules) && program.link(kRules)) {
    glslang::GlslangToSpv(*program.getIntermediate(stage), code);
  } else {
    rex::log::Error("[gpu] a shader does not compile: {}{}", shader.getInfoLog(), program.getInfoLog());
  }
  return code;
}

}  // namespace

std::vector<uint32_t> VertexShader() { return Compile(EShLangVertex, kVertexShader); }
std::vector<uint32_t> PixelShader() { return Compile(EShLangFragment, kPixelShader); }
std::vector<uint32_t> TestingPixelShader() { return Compile(EShLangFragment, kTestingPixelShader); }

}  // namespace rexgpu
