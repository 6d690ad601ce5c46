#include <immintrin.h>

#include <cstdlib>
#include <cstring>

#include "velt_renderer/device/memory_hash.h"

// Behind the other headers: what they have inline must run on every processor, since the linker keeps one of each.
#pragma GCC target("avx2")
#define XXH_VECTOR 2  // AVX2
#define XXH_INLINE_ALL
#include <xxhash.h>

#include "velt_renderer/device/copy_and_hash.inc"

namespace velt_renderer {
namespace {

// The compiler clears the registers' upper halves for other systems only. As long as they hold something, this thread's
// SSE instructions take up to three times as long.
uint64_t WithClearedRegisters(uint64_t hash) {
  _mm256_zeroupper();
  return hash;
}

}  // namespace

uint64_t HashBytesAvx2(const void* memory, size_t size) { return WithClearedRegisters(XXH3_64bits(memory, size)); }

uint64_t CopyAndHashAvx2(void* target, const void* source, size_t size) {
  return WithClearedRegisters(CopyAndHashInline(target, source, size));
}

}  // namespace velt_renderer
