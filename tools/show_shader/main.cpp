// show_shader vertex|pixel [FILE]: assembles a shader (from standard input without a file), and prints the listing and
// what the analysis makes of it.
#include <fmt/format.h>

#include <fstream>
#include <iostream>
#include <iterator>
#include <string>

#include "graphics/microcode/shader.h"
#include "tools/microcode/assembler.h"

using namespace rex::graphics;

namespace {

// Tests the bits from the lowest of word 0 to the highest of the last word. Each number found is
// written with a space before it, so the text is empty just when no bit is set.
template <size_t kSize, typename Word>
std::string Indices(const std::array<Word, kSize>& map) {
  std::string text;
  for (size_t i = 0; i < kSize * 8 * sizeof(Word); ++i) {
    // % binds tighter than >>, and >> tighter than &. With 32-bit words, i = 37 tests bit 37 % 32
    // = 5 of map[37 / 32], which is map[1].
    if (map[i / (8 * sizeof(Word))] >> i % (8 * sizeof(Word)) & 1) text += fmt::format(" {}", i);
  }
  return text;
}

// The array argument selects the template above, so this doesn't call itself. A mask of 5 gives "
// 0 2".
std::string Indices(uint32_t mask) { return Indices(std::array<uint32_t, 1>{mask}); }

// Reads fields of the shader that the analysis fills in, so main calls it after AnalyzeUcode has
// succeeded.
void PrintFacts(const Shader& shader) {
  const auto print = [](const char* name, const std::string& indices) {
    // A fact without indices gets no line. The space after the colon comes from the text itself,
    // which is why " all" below begins with one.
    if (!indices.empty()) fmt::print("{}:{}\n", name, indices);
  };
  fmt::print("registers: {}{}\n", shader.register_count, shader.uses_dynamic_registers ? " and relative ones" : "");
  // With relative addressing the constants read aren't known before the shader runs, so no list of
  // them could be complete.
  print("float constants", shader.uses_dynamic_float_constants ? " all" : Indices(shader.float_constants_used));
  print("bool constants", Indices(shader.bool_constants_used));
  print("loop constants", Indices(shader.loop_constants_used));
  for (const VertexFetchBinding& binding : shader.vertex_fetch_bindings) {
    fmt::print("vertex buffer {}: slot {}, {} words apart, {} attributes\n", binding.binding_index,
               binding.fetch_constant, binding.stride_words, binding.attributes.size());
  }
  for (const TextureFetchBinding& binding : shader.texture_fetch_bindings) {
    fmt::print("texture {}: {} from slot {}\n", binding.binding_index, binding.fetch.opcode_name,
               binding.fetch_constant);
  }
  print("interpolators written", Indices(shader.interpolators_written));
  print("point size components written", Indices(shader.point_size_components_written));
  print("colors written", Indices(shader.color_targets_written));
  print("memory exports", Indices(shader.memexport_written_mask));
  if (shader.writes_depth) fmt::print("writes depth\n");
  if (shader.kills_pixels) fmt::print("kills pixels\n");
}

// Reports on standard error, which keeps standard output for the listing, and returns the exit
// code for main to pass on.
int Fail(const std::string& reason) {
  std::cerr << "show_shader: " << reason << '\n';
  return 1;
}

}  // namespace

int main(int argument_count, char** arguments) {
  const std::string type = argument_count > 1 ? arguments[1] : "";
  if (type != "vertex" && type != "pixel") return Fail("usage: show_shader vertex|pixel [FILE]");
  std::ifstream file;
  if (argument_count > 2) file.open(arguments[2]);
  if (argument_count > 2 && !file) return Fail(fmt::format("{} can't be read", arguments[2]));
  std::istream& input = argument_count > 2 ? file : std::cin;
  const std::string assembly(std::istreambuf_iterator<char>(input), {});

  const ShaderType shader_type = type == "vertex" ? ShaderType::kVertex : ShaderType::kPixel;
  // The two ShaderType enumerations are separate types converted by value, so their enumerators
  // must keep the same numbers.
  const microcode::Program program = microcode::Assemble(static_cast<microcode::ShaderType>(shader_type), assembly);
  if (!program.error.empty()) return Fail(program.error);
  Shader shader(shader_type, 0, program.words.data(), program.words.size(), false);
  rex::string::StringBuffer text;
  std::string reason;
  // The listing and the facts below are read from the shader after this step. If it fails, neither
  // is printed.
  if (!shader.AnalyzeUcode(text, reason)) return Fail(reason);
  fmt::print("{}\n", shader.ucode_disassembly);
  PrintFacts(shader);
}
