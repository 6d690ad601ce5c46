// Assembles shaders for the console's GPU.
//
// The text is the one that the disassembly shows: control-flow lines ("alloc position", "exec", "loop i0, end",
// "exece"), each exec followed by its instructions:
//
//   exec
//      vfetch_full r1.xyz1, r0.x, vf0, DataFormat=FMT_32_32_32_FLOAT, Stride=6
//      mul r0, r1, c4          // vector part
//      + rcp r2.x, r1.w        // scalar part of the same instruction
//   alloc position
//   exece
//      max oPos, r0, r0
//
// Labels are "label NAME"; comments begin with "//" or stand between "/*" and "*/" on one line. An exec of more than
// six instructions is split. A destination names the components that it writes: r0.xz is r0.x_z_.
#pragma once

#include <cstdint>
#include <string>
#include <string_view>
#include <vector>

namespace microcode {

enum class ShaderType : uint32_t { kVertex = 0, kPixel = 1 };

struct Program {
  std::vector<uint32_t> words;  // host byte order; empty when the text has an error
  uint32_t register_count = 0;
  std::string error;  // "line 7: ..."
};

Program Assemble(ShaderType type, std::string_view text);

}  // namespace microcode
