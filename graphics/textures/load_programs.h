// Compute programs that read guest textures from the GPU's copy of guest memory: they undo the tiling and the byte
// order, and turn what the host doesn't know into something that it does. What is in a program tells its row in
// load_programs/programs.inc, what it expects of its caller the push constants in texture_load.glsl.
#pragma once

#include <cstdint>
#include <span>

namespace rex::graphics {

enum class LoadProgram : uint8_t {
#define LOAD_PROGRAM(name, ...) name,
#include "graphics/textures/load_programs/programs.inc"
#undef LOAD_PROGRAM
  kCount,
  kNone = kCount,
};

struct LoadProgramInfo {
  const char* name;
  std::span<const uint32_t> spirv;
  uint32_t source_bytes;  // of a block in guest memory
  uint32_t blocks_per_thread;
  uint32_t target_bytes;  // of what a block becomes, in each row
  uint32_t rows;          // that a block becomes
};
const LoadProgramInfo& GetLoadProgram(LoadProgram program);  // not of kNone

// The push constants, "XeTextureLoadConstants". The other resources are the storage buffers "XeTextureLoadDest" and
// "XeTextureLoadSource".
struct LoadConstants {
  uint32_t flags = 0;
  uint32_t source_offset = 0;
  uint32_t source_pitch = 0;
  uint32_t source_rows = 0;
  uint32_t width = 0;
  uint32_t height = 0;
  uint32_t depth = 0;
  uint32_t target_offset = 0;
  uint32_t target_pitch = 0;
  uint32_t texel_rows = 0;
};
enum LoadFlags : uint32_t { kLoadTiled = 1, kLoad3D = 2 };
constexpr uint32_t kLoadEndiannessShift = 2;
// Of a thread group: the threads of a row read one block after the other.
constexpr uint32_t kLoadGroupWidth = 4, kLoadGroupHeight = 32;

}  // namespace rex::graphics
