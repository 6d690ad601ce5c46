/*
 * Picks the AVX2 routines or the plain ones at run time, so that one program runs on both kinds of
 * processor. XXH3 gives the same value at either vector width.
 */
#include "velt_renderer/device/memory_hash.h"

#include <cstring>

#define XXH_INLINE_ALL
#include <xxhash.h>

#include "velt_renderer/device/copy_and_hash.inc"
#include "velt_renderer/device/words.h"

namespace velt_renderer {
namespace {

// Asks once; later calls, from any thread, reuse the answer.
bool HasAvx2() {
  static const bool has_avx2 = __builtin_cpu_supports("avx2");
  return has_avx2;
}

}  // namespace

uint64_t HashBytes(const void* memory, size_t size) {
  return HasAvx2() ? HashBytesAvx2(memory, size) : XXH3_64bits(memory, size);
}

uint64_t CopyAndHash(void* target, const void* source, size_t size) {
  return HasAvx2() ? CopyAndHashAvx2(target, source, size) : CopyAndHashInline(target, source, size);
}

bool EqualMemory(const void* a, const void* b, size_t size) {
  return HasAvx2() ? EqualMemoryAvx2(a, b, size) : EqualBytes(a, b, size);
}

}  // namespace velt_renderer
