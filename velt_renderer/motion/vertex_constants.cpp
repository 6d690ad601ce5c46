/*
 * Gathers the float constants that a shader uses, closely packed, along with their register
 * numbers. Both lists follow the set bits of the shader's usage masks in ascending order, so
 * position i means the same constant in each; FindProjection relies on that.
 */
#include "velt_renderer/motion/vertex_constants.h"

#include <bit>

#include "velt_renderer/device/words.h"

namespace velt_renderer {

using namespace rex::graphics;

void CopyFloatConstants(const Shader& shader, const GuestRegisters& registers, float* values) {
  const uint32_t first = shader.type == ShaderType::kPixel ? SHADER_CONSTANT_256_X : SHADER_CONSTANT_000_X;
  for (uint32_t word = 0; word < shader.float_constants_used.size(); ++word) {
    uint64_t left = shader.float_constants_used[word];
    while (left != 0) {
      const auto start = static_cast<uint32_t>(std::countr_zero(left));
      // Copies neighbouring registers in one go: with bits 1 to 3 set, start is 1, length is 3,
      // and 12 words are copied.
      const auto length = static_cast<uint32_t>(std::countr_one(left >> start));
      const uint32_t* from = &registers[first + (word * 64 + start) * 4];
      CopyWords(values, from, length * 4);
      values += length * 4;
      // Clears the bits just copied. A run that ends at bit 64 is handled apart, since shifting a
      // 64-bit value by 64 is undefined.
      left = start + length == 64 ? 0 : left >> (start + length) << (start + length);
    }
  }
}

void VertexConstants::Read(const rex::graphics::Shader& shader, const rex::graphics::GuestRegisters& guest_registers) {
  // The count must match the number of bits set in the masks, as the copy writes four floats for
  // each.
  values.resize(shader.float_constant_count);
  registers.clear();
  if (values.empty()) return;
  CopyFloatConstants(shader, guest_registers, values[0].values);
  for (uint32_t word = 0; word < shader.float_constants_used.size(); ++word) {
    for (uint64_t left = shader.float_constants_used[word]; left != 0; left &= left - 1) {
      registers.push_back(static_cast<uint8_t>(64 * word + static_cast<uint32_t>(std::countr_zero(left))));
    }
  }
}

std::optional<ProjectionPlace> VertexConstants::FindProjection() const {
  if (values.empty()) return std::nullopt;
  return FindProjectionConstants(&values[0].values, registers.data(), count());
}

}  // namespace velt_renderer
