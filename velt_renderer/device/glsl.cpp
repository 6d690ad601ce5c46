/*
 * Turns GLSL text into SPIR-V in memory with glslang and makes shaders of the graphics kit from
 * it. MakeShader maps the kit's shader type to a stage, lets CompileGlsl translate the text and
 * gives the words to the device. Errors are logged under the shader's name and come back as an
 * empty vector, which MakeShader turns into null.
 */
#include "velt_renderer/device/glsl.h"

#include <glslang/Public/ResourceLimits.h>
#include <glslang/Public/ShaderLang.h>
#include <glslang/SPIRV/GlslangToSpv.h>

#include <mutex>
#include <string>

#include "rex/logging.h"

namespace velt_renderer {
namespace {

EShLanguage Language(GlslStage stage) {
  switch (stage) {
    case GlslStage::kVertex:
      return EShLangVertex;
    case GlslStage::kCompute:
      return EShLangCompute;
    case GlslStage::kPixel:
      break;
  }
  return EShLangFragment;
}

// Every type but vertex and compute is compiled as a pixel shader.
GlslStage StageOf(Diligent::SHADER_TYPE type) {
  if (type == Diligent::SHADER_TYPE_VERTEX) return GlslStage::kVertex;
  return type == Diligent::SHADER_TYPE_COMPUTE ? GlslStage::kCompute : GlslStage::kPixel;
}

}  // namespace

// Draws one triangle over the whole target from three vertices without a vertex buffer. Indices 0,
// 1 and 2 give positions (-1,-1), (3,-1) and (-1,3), and what sticks out is clipped. Over the
// visible part v_uv runs from 0 to 1, with v being 1 where y is -1.
const std::string_view kFullScreenVertexShader = R"(#version 450
layout(location = 0) out vec2 v_uv;
void main() {
  vec2 p = vec2(float((gl_VertexIndex << 1) & 2), float(gl_VertexIndex & 2));
  v_uv = vec2(p.x, 1.0 - p.y);
  gl_Position = vec4(p * 2.0 - 1.0, 0.0, 1.0);
}
)";

std::vector<uint32_t> CompileGlsl(GlslStage stage, std::string_view source, const char* name) {
  static std::once_flag initialized;
  // glslang must be set up once per process before its first use, even when several threads
  // compile at the same time.
  std::call_once(initialized, glslang::InitializeProcess);
  const EShLanguage language = Language(stage);
  constexpr auto kMessages = EShMessages(EShMsgSpvRules | EShMsgVulkanRules);
  // A string_view needn't end in a zero, which glslang expects here, hence the copy. It has to
  // outlive the parsing.
  const std::string text(source);
  const char* strings[] = {text.c_str()};

  glslang::TShader shader(language);
  shader.setStrings(strings, 1);
  shader.setEnvInput(glslang::EShSourceGlsl, language, glslang::EShClientVulkan, 100);
  shader.setEnvClient(glslang::EShClientVulkan, glslang::EShTargetVulkan_1_1);
  shader.setEnvTarget(glslang::EShTargetSpv, glslang::EShTargetSpv_1_3);
  glslang::TShader::ForbidIncluder includer;
  if (!shader.parse(GetDefaultResources(), 450, ENoProfile, false, false, kMessages, includer)) {
    rex::log::Error("[velt_renderer] GLSL {}: {}", name, shader.getInfoLog());
    return {};
  }
  // Declared after the shader so that it is destroyed first, as it keeps a pointer to it.
  glslang::TProgram program;
  program.addShader(&shader);
  if (!program.link(kMessages)) {
    rex::log::Error("[velt_renderer] GLSL {} (link): {}", name, program.getInfoLog());
    return {};
  }
  std::vector<uint32_t> words;
  glslang::GlslangToSpv(*program.getIntermediate(language), words);
  return words;
}

Diligent::RefPtr<Diligent::IShader> MakeShader(Diligent::IRenderDevice* device, Diligent::SHADER_TYPE type,
                                               std::string_view source, const char* name) {
  const std::vector<uint32_t> words = CompileGlsl(StageOf(type), source, name);
  if (words.empty()) return nullptr;
  Diligent::ShaderCreateInfo info;
  info.ByteCode = words.data();
  info.ByteCodeSize = words.size() * sizeof(uint32_t);
  info.Desc.Name = name;
  info.Desc.ShaderType = type;
  info.Desc.UseCombinedTextureSamplers = true;
  return device->CreateShader(info);
}

}  // namespace velt_renderer
