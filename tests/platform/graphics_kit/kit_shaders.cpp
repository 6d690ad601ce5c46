/*
 * Turns GLSL text into SPIR-V words with glslang, where a failed parse, link or mapping prints the
 * logs with the source and leaves the words empty, and hands such words to a device as the byte
 * code of a shader.
 */
#include "kit_shaders.h"

#include <glslang/Public/ResourceLimits.h>
#include <glslang/Public/ShaderLang.h>
#include <glslang/SPIRV/GlslangToSpv.h>

#include <iostream>

using namespace Diligent;

std::vector<uint32_t> CompileGlsl(SHADER_TYPE stage, const std::string& source) {
  // glslang wants this before any other use; a static local runs it on the first call only, even
  // with several threads.
  [[maybe_unused]] static const bool is_ready = glslang::InitializeProcess();
  const EShLanguage language = stage == SHADER_TYPE_VERTEX  ? EShLangVertex
                               : stage == SHADER_TYPE_PIXEL ? EShLangFragment
                                                            : EShLangCompute;
  glslang::TShader shader(language);
  const char* text = source.c_str();
  shader.setStrings(&text, 1);
  shader.setEnvInput(glslang::EShSourceGlsl, language, glslang::EShClientVulkan, 100);
  shader.setEnvClient(glslang::EShClientVulkan, glslang::EShTargetVulkan_1_2);
  shader.setEnvTarget(glslang::EShTargetSpv, glslang::EShTargetSpv_1_5);
  shader.setAutoMapBindings(true);
  // Declared after the shader so that it is destroyed first, as glslang asks of a linked program.
  glslang::TProgram program;
  std::vector<uint32_t> words;
  const bool is_parsed = shader.parse(GetDefaultResources(), 450, false, EShMsgDefault);
  program.addShader(&shader);
  // The order counts: a failed parse skips the link, and mapIO, which numbers the bindings a
  // source leaves out, needs a linked program.
  if (!is_parsed || !program.link(EShMsgDefault) || !program.mapIO()) {
    std::cerr << shader.getInfoLog() << program.getInfoLog() << source << std::endl;
    return words;
  }
  glslang::GlslangToSpv(*program.getIntermediate(language), words);
  return words;
}

RefPtr<IShader> CompileShader(IRenderDevice* device, SHADER_TYPE stage, const std::string& source,
                              bool combined_samplers) {
  const std::vector<uint32_t> words = CompileGlsl(stage, source);
  ShaderCreateInfo info;
  info.ByteCode = words.data();
  info.ByteCodeSize = words.size() * 4;
  info.Desc.Name = "test shader";
  info.Desc.ShaderType = stage;
  info.Desc.UseCombinedTextureSamplers = combined_samplers;
  return device->CreateShader(info);
}
