// XXH3 of a stretch of memory, with the widest vectors that the processor has: for pages and textures, of which a new
// screen brings hundreds of MB.
#pragma once

#include <cstddef>
#include <cstdint>

namespace velt_renderer {

uint64_t HashBytes(const void* memory, size_t size);

uint64_t HashBytesAvx2(const void* memory, size_t size);  // only where the processor has AVX2

}  // namespace velt_renderer
