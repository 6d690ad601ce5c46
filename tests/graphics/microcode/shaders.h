// Shaders for the tests, from assembly or from single words.
#pragma once

#include <gtest/gtest.h>

#include <memory>
#include <string>
#include <string_view>
#include <vector>

#include "graphics/microcode/shader.h"
#include "tools/microcode/assembler.h"

namespace rex::graphics {

// An assembly error fails the running test but doesn't stop it: the words are returned all the
// same. The cast needs both ShaderType enumerations to number their types alike.
inline std::vector<uint32_t> AssembledWords(ShaderType type, std::string_view text) {
  microcode::Program program = microcode::Assemble(static_cast<microcode::ShaderType>(type), text);
  EXPECT_EQ(program.error, "") << text;
  return program.words;
}

// Leaves out the analysis, for tests that look at a shader before it. The words may be empty.
inline std::unique_ptr<Shader> ShaderFromWords(ShaderType type, const std::vector<uint32_t>& words) {
  return std::make_unique<Shader>(type, 0x1234, words.data(), words.size(), false);
}

// A failed analysis is reported with its reason, and the shader is still returned.
inline std::unique_ptr<Shader> AnalyzedShader(ShaderType type, const std::vector<uint32_t>& words) {
  std::unique_ptr<Shader> shader = ShaderFromWords(type, words);
  string::StringBuffer text;
  std::string reason;
  EXPECT_TRUE(shader->AnalyzeUcode(text, reason)) << reason;
  return shader;
}

inline std::unique_ptr<Shader> AnalyzedShader(ShaderType type, std::string_view assembly) {
  return AnalyzedShader(type, AssembledWords(type, assembly));
}

}  // namespace rex::graphics
