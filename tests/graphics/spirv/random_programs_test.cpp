// Random shaders on the device, against the interpreter of their microcode.
#include "tests/graphics/microcode/random_programs.h"

#include <cstdlib>
#include <numeric>
#include <sstream>

#include "guest_draw.h"
#include "tests/graphics/microcode/shaders.h"

using namespace rex::graphics;

namespace {

// FindDifference judges the random programs and also guides Reduce, which draws again for each
// shortened candidate.
class RandomProgramsTest : public GuestDrawTest {
 protected:
  // Empty where device and interpreter agree.
  std::string FindDifference(const std::string& assembly, const ShaderInputs& inputs, const ShaderOutputs& expected) {
    GuestDraw draw;
    draw.vertex = std::string(kFullScreenVertices) + "exece\n";
    draw.pixel = assembly;
    draw.pixel_constants = inputs.float_constants;
    draw.bool_constants = inputs.bool_constants;
    draw.loop_constants = inputs.loop_constants;
    // A value that marks untouched pixels, so that a killed pixel isn't taken for one that wrote
    // zeros.
    draw.background.fill(-7);
    const auto colors = Draw(draw);
    std::ostringstream difference;
    for (size_t target = 0; target < 4; ++target) {
      // A target that the shader doesn't write has no pixels, so this must come before the access
      // to pixel 0.
      if (colors[target].empty()) continue;
      // A kill leaves the background in all written targets, whatever colours the interpreter
      // computed.
      const Float4& wanted = expected.is_killed ? draw.background : expected.colors[target];
      for (size_t k = 0; k < 4; ++k) {
        const float color = colors[target][0][k];
        if (IsSameValue(color, wanted[k])) continue;
        difference << "oC" << target << "."
                   << "xyzw"[k] << ": " << color << " instead of " << wanted[k] << '\n';
      }
    }
    return difference.str();
  }

  // Leaves out every line that the difference doesn't need. Those of one loop or jump, whose labels share their number,
  // go together.
  std::string Reduce(const std::string& assembly, const ShaderInputs& inputs) {
    std::vector<std::string> lines;
    std::istringstream text(assembly);
    for (std::string line; std::getline(text, line);) lines.push_back(line + '\n');
    // Gives the digits at the end with their newline: "label body12" becomes "12\n". Lines without
    // a label give an empty string, which stands for no group.
    const auto label_number = [](const std::string& line) {
      const bool has_label =
          line.find("body") != line.npos || line.find("behind") != line.npos || line.find("over") != line.npos;
      return has_label ? line.substr(line.find_last_not_of("0123456789\n") + 1) : "";
    };
    for (size_t at = lines.size(); at-- > 0;) {
      // Dropping a group can shorten the list by several lines. If 10 lines become 7 at index 9,
      // the next index, 8, is pulled back to 6. The list can't run empty, since a kept version
      // contains "oC".
      at = std::min(at, lines.size() - 1);
      const std::string number = label_number(lines[at]);
      std::vector<std::string> fewer;
      for (size_t i = 0; i < lines.size(); ++i) {
        if (i != at && (number.empty() || label_number(lines[i]) != number)) fewer.push_back(lines[i]);
      }
      const std::string shorter = std::accumulate(fewer.begin(), fewer.end(), std::string());
      const auto program = microcode::Assemble(microcode::ShaderType::kPixel, shorter);
      if (!program.error.empty() || shorter.find("oC") == shorter.npos) continue;
      // Fewer lines may give other colours, so the expectation is computed anew for each
      // candidate.
      const ShaderOutputs expected = Interpret(*AnalyzedShader(ShaderType::kPixel, program.words), inputs);
      // Undefined results prove nothing, so such a candidate is passed over before it costs a
      // draw. An accepted one is the start for the next attempt, and so the final text still shows
      // a difference.
      if (expected.is_defined && !FindDifference(shorter, inputs, expected).empty()) lines = fewer;
    }
    return std::accumulate(lines.begin(), lines.end(), std::string());
  }
};

TEST_F(RandomProgramsTest, GiveTheSameColors) {
  const auto setting = [](const char* name, int value) {  // for long runs by hand
    const char* const text = std::getenv(name);
    return text ? std::atoi(text) : value;
  };
  // With a fixed seed each run sees the same programs. They share one generator, so a later
  // program is reached again by running those before it too.
  std::mt19937 random(static_cast<uint32_t>(setting("QUOR_RANDOM_SEED", 1)));
  // Stops at the first failure, including one that Draw reports itself, as reducing takes many
  // draws.
  for (int i = setting("QUOR_RANDOM_PROGRAMS", 30); i > 0 && !HasFailure(); --i) {
    const RandomProgram program = MakeRandomProgram(random);
    const std::string difference = FindDifference(program.assembly, program.inputs, program.expected);
    if (!difference.empty()) ADD_FAILURE() << difference << Reduce(program.assembly, program.inputs);
  }
}

}  // namespace
