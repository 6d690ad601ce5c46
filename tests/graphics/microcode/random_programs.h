// Random shaders with control flow, their inputs, and what they must give.
//
//   std::mt19937 random(1);
//   const RandomProgram program = MakeRandomProgram(random);
//   // Translate program.words, run them with program.inputs, and compare each colour with program.expected through
//   // IsSameValue. program.assembly shows what a failure is about.
//
// They only use what hosts compute exactly. Every result comes from float, bool and loop constants.
#pragma once

#include <random>
#include <string>
#include <vector>

#include "tests/graphics/microcode/interpreter.h"

namespace rex::graphics {

struct RandomProgramOptions {
  ShaderType type = ShaderType::kPixel;
  int instruction_count = 20;
  bool with_control_flow = true;
  // Assembly around the random part, which uses r0 to r7 and c0 to c160, and leaves its results in r0 to r3.
  std::string before = "";
  std::string after = "";  // empty: r0 to r3 go to the colors, or to the first interpolators
};

struct RandomProgram {
  std::string assembly;
  std::vector<uint32_t> words;
  ShaderInputs inputs;
  ShaderOutputs expected;
};

RandomProgram MakeRandomProgram(std::mt19937& random, const RandomProgramOptions& options = {});

// What shaders meet: zeros, ones, whole and broken numbers, infinities and NaN, but no denormal.
float RandomValue(std::mt19937& random);

}  // namespace rex::graphics
