#include "velt_renderer/device/memory_hash.h"

#define XXH_INLINE_ALL
#include <xxhash.h>

namespace velt_renderer {

uint64_t HashBytes(const void* memory, size_t size) {
  static const bool has_avx2 = __builtin_cpu_supports("avx2");
  return has_avx2 ? HashBytesAvx2(memory, size) : XXH3_64bits(memory, size);
}

}  // namespace velt_renderer
