// What a game's draw of a square needs: its programs, the registers and the vertices.
#pragma once

#include <gtest/gtest.h>

#include <cstring>

#include "graphics/registers/guest_registers.h"
#include "rex/memory.h"
#include "tools/microcode/assembler.h"
#include "velt_renderer/device/shader_program.h"

namespace velt_renderer {

// Sets up a draw of two triangles that fill clip space from -1 to 1, from assembled microcode,
// vertices in physical memory and the registers that point at them. SetUpSquare has to come before
// the first draw. It writes the pixel constant but not c0 to c3 or c8, so the caller supplies a
// matrix, one row in each constant, and may replace the colour for each draw.
inline ShaderProgram Program(microcode::ShaderType type, const char* text) {
  const microcode::Program program = microcode::Assemble(type, text);
  EXPECT_EQ(program.error, "");
  ShaderProgram result{};
  // Guest microcode is big-endian. The hash is taken over the swapped bytes, so the swap has to
  // come first.
  for (const uint32_t word : program.words) result.microcode.push_back(__builtin_bswap32(word));
  result.hash = XXH3_64bits(result.microcode.data(), result.microcode.size() * 4);
  return result;
}

// Moved by the constant c8, then seen through the matrix in c0 to c3.
inline ShaderProgram SquareVertexProgram() {
  return Program(microcode::ShaderType::kVertex, R"(
exec
   vfetch_full r1.xyz1, r0.x, vf0, DataFormat=FMT_32_32_32_FLOAT, Stride=3
exec
   add r1.xyz, r1, c8
alloc position
exec
   dp4 oPos.x, r1, c0
   dp4 oPos.y, r1, c1
   dp4 oPos.z, r1, c2
exece
   dp4 oPos.w, r1, c3
)");
}
// In the colour of its constant c0.
inline ShaderProgram SquarePixelProgram() {
  return Program(microcode::ShaderType::kPixel, "alloc colors\nexece\nmax oC0, c0, c0\n");
}

constexpr uint32_t kSquareVertices = 0x10000, kSquareVerticesSize = 6 * 3 * 4;

// From -1 to 1, drawn with depth into a picture of that size, in white.
inline void SetUpSquare(rex::graphics::GuestRegisters& registers, rex::memory::Memory& memory, uint32_t width,
                        uint32_t height) {
  using namespace rex::graphics;
  constexpr uint32_t kFetch = SHADER_CONSTANT_FETCH_00_0 + 95 * 2;  // stream 0 has the last constant
  // Both triangles run counterclockwise with y pointing up. Tests of culling build on that, so a
  // new order of corners must keep it.
  constexpr float kCorners[6][3] = {{-1, -1, 0}, {1, -1, 0}, {-1, 1, 0}, {-1, 1, 0}, {1, -1, 0}, {1, 1, 0}};
  uint32_t words[18];
  std::memcpy(words, kCorners, sizeof words);
  for (uint32_t& word : words) word = __builtin_bswap32(word);
  std::memcpy(memory.physical_membase() + kSquareVertices, words, sizeof words);
  // Address and size are multiples of four, which leaves two low bits free in each word. The 72
  // bytes become 74, whose 2 asks for the byte swap that undoes the one above.
  registers[kFetch] = kSquareVertices | 3;
  registers[kFetch + 1] = sizeof words | 2;

  // Copies the bits of the float, as a plain assignment to the register would turn 0.5 into 0.
  const auto set = [&](uint32_t number, float value) { std::memcpy(&registers[number], &value, 4); };
  constexpr uint32_t kTriangles = 4, kNoIndices = 2 << 6, kTestsDepth = 1 << 1, kWritesDepth = 1 << 2,
                     kLessEqual = 3 << 4;
  registers[VGT_DRAW_INITIATOR] = kTriangles | kNoIndices | 6 << 16;
  registers[VGT_MAX_VTX_INDX] = 0xFFFFFF;
  registers[RB_SURFACE_INFO] = width;
  registers[RB_MODECONTROL] = 4;
  registers[RB_COLOR_MASK] = 0xF;
  registers[RB_BLENDCONTROL0] = 0x00010001;
  registers[RB_DEPTHCONTROL] = kTestsDepth | kWritesDepth | kLessEqual;
  registers[SQ_PROGRAM_CNTL] = 3 << 16;
  registers[PA_CL_VTE_CNTL] = 0x43F;
  registers[PA_CL_CLIP_CNTL] = 1 << 19;
  registers[PA_SU_VTX_CNTL] = 1;
  // Height lies in the upper half: 96 by 64 gives 0x400060.
  registers[PA_SC_SCREEN_SCISSOR_BR] = registers[PA_SC_WINDOW_SCISSOR_BR] = height << 16 | width;
  // The y scale is negative, so clip 1 lands on row 0 and clip -1 on the bottom edge.
  const auto half_width = static_cast<float>(width) / 2, half_height = static_cast<float>(height) / 2;
  set(PA_CL_VPORT_XSCALE, half_width);
  set(PA_CL_VPORT_XOFFSET, half_width);
  set(PA_CL_VPORT_YSCALE, -half_height);
  set(PA_CL_VPORT_YOFFSET, half_height);
  set(PA_CL_VPORT_ZSCALE, 1);
  for (uint32_t i = 0; i < 4; ++i) set(SHADER_CONSTANT_256_X + i, 1);
}

}  // namespace velt_renderer
