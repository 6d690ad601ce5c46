#include <immintrin.h>

#include <cstdlib>
#include <cstring>

#include "velt_renderer/device/memory_hash.h"

// Behind the other headers: what they have inline must run on every processor, since the linker keeps one of each.
#pragma GCC target("avx2")
#define XXH_VECTOR 2  // AVX2
#define XXH_INLINE_ALL
#include <xxhash.h>

namespace velt_renderer {

uint64_t HashBytesAvx2(const void* memory, size_t size) { return XXH3_64bits(memory, size); }

}  // namespace velt_renderer
