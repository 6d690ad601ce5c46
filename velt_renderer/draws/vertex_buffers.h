// The game's vertex buffers that a shader reads.
#pragma once

#include <bit>
#include <cstdint>

#include "graphics/microcode/shader.h"
#include "graphics/registers/guest_registers.h"
#include "graphics/registers/vertex_fetch_constant.h"

namespace velt_renderer {

// Calls `function` with the physical address and the size of each.
template <typename Function>
void ForEachVertexBuffer(const rex::graphics::Shader& shader, const rex::graphics::GuestRegisters& registers,
                         Function function) {
  for (uint32_t word = 0; word < shader.vertex_fetch_constants_used.size(); ++word) {
    for (uint32_t left = shader.vertex_fetch_constants_used[word]; left != 0; left &= left - 1) {
      const uint32_t constant = word * 32 + static_cast<uint32_t>(std::countr_zero(left));
      const uint32_t* const words = &registers[rex::graphics::SHADER_CONSTANT_FETCH_00_0 + constant * 2];
      const rex::graphics::VertexFetchConstant fetch{words[0], words[1]};
      if (fetch.is_set()) function(fetch.address(), fetch.size());
    }
  }
}

}  // namespace velt_renderer
