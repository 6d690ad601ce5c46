// The console GPU's registers by name.
#pragma once

#include <cstdint>

namespace rex::graphics {

enum Register : uint32_t {
#define REGISTER(number, name) name = number,
#include "graphics/registers/register_table.inc"
#undef REGISTER

  // Shader constants: the first of each kind.
  SHADER_CONSTANT_000_X = 0x4000,  // 512 of four floats; the pixel shader's from 256 on
  SHADER_CONSTANT_256_X = 0x4400,
  SHADER_CONSTANT_FETCH_00_0 = 0x4800,    // 32 of six words
  SHADER_CONSTANT_BOOL_000_031 = 0x4900,  // 8 words of 32 bits
  SHADER_CONSTANT_LOOP_00 = 0x4908,       // 32
  SHADER_CONSTANT_FLUSH_FETCH_0 = 0x5000,
};

}  // namespace rex::graphics
