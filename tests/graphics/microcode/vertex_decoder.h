// The values that a vertex fetch makes of the words it reads.
#pragma once

#include <array>
#include <cstdint>

#include "graphics/microcode/instructions.h"

namespace rex::graphics {

uint32_t VertexWordCount(uint32_t data_format);  // 0: the format has no meaning

// The endian mode of a fetch constant: 0 as it is, 1 within halves, 2 the whole word, 3 the halves exchanged.
uint32_t SwapBytes(uint32_t word, uint32_t endian_mode);

// The words are in their right byte order. Components that the format doesn't have are 0.
std::array<float, 4> DecodeVertex(const VertexFetchInfo& fetch, const std::array<uint32_t, 4>& words);

}  // namespace rex::graphics
