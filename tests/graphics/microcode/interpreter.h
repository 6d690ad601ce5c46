// Runs a shader's microcode on the processor, one instruction after the other: what translated shaders are measured
// against.
//
//   ShaderInputs inputs;
//   inputs.float_constants[0] = {1, 2, 3, 4};
//   const ShaderOutputs expected = Interpret(*AnalyzedShader(ShaderType::kPixel, "exece\nmax oC0, c0, c0"), inputs);
//
// Random programs with their inputs and results come from random_programs.h.
#pragma once

#include <array>
#include <cstdint>
#include <vector>

#include "graphics/microcode/shader.h"

namespace rex::graphics {

using Float4 = std::array<float, 4>;

struct ShaderInputs {
  std::array<Float4, 64> registers = {};  // at the start: interpolators, or the vertex index in r0.x
  std::array<Float4, 256> float_constants = {};
  std::array<uint32_t, 8> bool_constants = {};
  std::array<uint32_t, 32> loop_constants = {};
  std::array<uint32_t, 192> fetch_constants = {};
  std::vector<uint32_t> memory;  // the guest's words as a little-endian host reads them; fetch constants point into it
};

struct ShaderOutputs {
  std::array<Float4, 64> registers = {};  // at the end
  Float4 position = {};
  Float4 point_size = {};  // point size, edge flag, kill vertex
  std::array<Float4, 16> interpolators = {};
  std::array<Float4, 4> colors = {};
  float depth = 0;
  bool is_killed = false;
  // False: the shader did something that hosts answer differently, and none of the above can be relied on: it met a
  // denormal number, an index or address out of range, or a texture, or didn't end.
  bool is_defined = true;
};

ShaderOutputs Interpret(const Shader& shader, const ShaderInputs& inputs);  // the shader must be analysed

// Bit for bit, but for the sign of zero (hosts choose it freely in clamps) and for which NaN it is.
bool IsSameValue(float a, float b);
bool IsSameValue(const Float4& a, const Float4& b);

}  // namespace rex::graphics
