/*
 * Gathers the float constants that a vertex shader uses, with a list of their register numbers,
 * and looks for a projection among them.
 */
#include "velt_renderer/draws/vertex_constants.h"

#include <bit>

#include "velt_renderer/draws/float_constants.h"

namespace velt_renderer {

void VertexConstants::Read(const rex::graphics::Shader& shader, const rex::graphics::GuestRegisters& guest_registers) {
  values.resize(shader.float_constant_count);
  registers.clear();
  // values[0] needs at least one element; the registers of the previous shader are already cleared
  // by now.
  if (values.empty()) return;
  CopyFloatConstants(shader, guest_registers, values[0].values);
  for (uint32_t word = 0; word < shader.float_constants_used.size(); ++word) {
    for (uint64_t left = shader.float_constants_used[word]; left != 0; left &= left - 1) {
      // Bit 3 of word 1 is register 67.
      registers.push_back(static_cast<uint8_t>(64 * word + static_cast<uint32_t>(std::countr_zero(left))));
    }
  }
}

std::optional<ProjectionPlace> VertexConstants::FindProjection() const {
  if (values.empty()) return std::nullopt;
  return FindProjectionConstants(&values[0].values, registers.data(), count());
}

}  // namespace velt_renderer
