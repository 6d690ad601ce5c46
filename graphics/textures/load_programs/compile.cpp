// Run by the build: compiles texture_load.glsl once for each row of programs.inc.
//   compile FOLDER OUTPUT     the folder of these files; the output is a text of SPIR-V words for C++
#include <glslang/Public/ResourceLimits.h>
#include <glslang/Public/ShaderLang.h>
#include <glslang/SPIRV/GlslangToSpv.h>

#include <fstream>
#include <iostream>
#include <iterator>
#include <string>
#include <vector>

namespace {

// Turns one GLSL source into many SPIR-V arrays. main() joins the shared shader text once, puts
// each program's parameters before it as preprocessor definitions, has Compile() translate the
// result, and writes the words as a C++ array with the program's name. The first program that
// fails ends the run with exit code 1.
std::string Read(const std::string& file) {
  std::ifstream stream(file);
  return {std::istreambuf_iterator<char>(stream), {}};
}

std::vector<uint32_t> Compile(const std::string& text) {
  glslang::TShader shader(EShLangCompute);
  const char* strings[] = {text.c_str()};
  shader.setStrings(strings, 1);
  shader.setEnvInput(glslang::EShSourceGlsl, EShLangCompute, glslang::EShClientVulkan, 100);
  shader.setEnvClient(glslang::EShClientVulkan, glslang::EShTargetVulkan_1_1);
  shader.setEnvTarget(glslang::EShTargetSpv, glslang::EShTargetSpv_1_3);
  constexpr auto kMessages = EShMessages(EShMsgSpvRules | EShMsgVulkanRules);
  std::vector<uint32_t> words;
  // Declared after the shader, so that it is destroyed before the shader that it refers to.
  glslang::TProgram program;
  const bool is_parsed = shader.parse(GetDefaultResources(), 450, false, kMessages);
  program.addShader(&shader);
  // Linking is tried only after a successful parse; on either failure the words stay empty, and
  // that is how main() learns of it.
  if (is_parsed && program.link(kMessages)) glslang::GlslangToSpv(*program.getIntermediate(EShLangCompute), words);
  if (words.empty()) std::cerr << shader.getInfoLog() << program.getInfoLog();
  return words;
}

struct Program {
  const char* name;
  int source_bytes, blocks_per_thread, target_bytes, rows;
  const char* conversion;
};
// The conversion is turned into text here, and becomes the name of a macro that the shader can
// test.
const Program kPrograms[] = {
#define LOAD_PROGRAM(name, source_bytes, blocks_per_thread, target_bytes, rows, conversion) \
  {#name, source_bytes, blocks_per_thread, target_bytes, rows, #conversion},
#include "programs.inc"
#undef LOAD_PROGRAM
};

}  // namespace

int main(int, char** arguments) {
  const std::string folder = arguments[1];
  glslang::InitializeProcess();
  const std::string text = Read(folder + "/../tiled_address.glsl") + Read(folder + "/texture_load.glsl");
  std::ofstream output(arguments[2]);
  for (const Program& program : kPrograms) {
    const auto define = [](const char* name, int value) {
      return "#define " + std::string(name) + ' ' + std::to_string(value) + '\n';
    };
    // GLSL wants #version before everything else, and the definitions must precede the text that
    // uses them.
    const std::vector<uint32_t> words =
        Compile("#version 450\n" + define("SOURCE_BYTES", program.source_bytes) +
                define("BLOCKS_PER_THREAD", program.blocks_per_thread) + define("TARGET_BYTES", program.target_bytes) +
                define("ROWS", program.rows) + "#define " + program.conversion + '\n' + text);
    if (words.empty()) {
      std::cerr << program.name << " can't be compiled\n";
      return 1;
    }
    output << "constexpr uint32_t " << program.name << "[] = {";
    for (const uint32_t word : words) output << word << "u,";
    output << "};\n";
  }
  // Closing writes out what is still buffered, so a failed write shows in the stream's state
  // before the exit code is chosen.
  output.close();
  return output ? 0 : 1;
}
