// Whether the mips of a texture have changed, by hash. Small levels are packed into one tile; what lies between them
// belongs to no texture, and games write other things there.
#pragma once

#include <cstdint>
#include <vector>

#include "graphics/textures/texture_key.h"

namespace velt_renderer {

struct ByteSpan {
  uint32_t start;
  uint32_t end;
};

// The parts of the mips' memory that levels use, in ascending order; none when that is all of it.
std::vector<ByteSpan> UsedMipMemory(const rex::graphics::TextureKey& key,
                                    const rex::graphics::texture_layout::GuestLayout& layout);

// Of the spans, or of all of it without any.
uint64_t HashMemory(const uint8_t* memory, uint32_t size, const std::vector<ByteSpan>& spans = {});

}  // namespace velt_renderer
