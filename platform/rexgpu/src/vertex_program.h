// Runs vertex shaders on the processor: slow, but enough for pictures of some thousand vertices.
#pragma once

#include <array>
#include <cstdint>
#include <optional>
#include <span>
#include <vector>

#include "registers.h"

namespace rexgpu {

using Float4 = std::array<float, 4>;

struct VertexResult {
  Float4 position{};
  std::array<Float4, 2> interpolators{};  // the first two
};

class VertexProgram {
 public:
  // Microcode in host byte order.
  explicit VertexProgram(std::vector<uint32_t> microcode) : words_(std::move(microcode)) {}

  // None when the program uses what this does not know: loops, jumps, texture fetches.
  std::optional<VertexResult> Run(uint32_t vertex, const RegisterFile& registers, const uint8_t* memory) const;

 private:
  std::vector<uint32_t> words_;
};

// Whether a pixel shader does no more than multiply a texture with the vertices' colour.
bool IsPlain(std::span<const uint32_t> microcode);
// The fetch constants that a pixel shader takes its textures from, in the order of its instructions.
std::vector<uint32_t> TexturesOf(std::span<const uint32_t> microcode);

}  // namespace rexgpu
