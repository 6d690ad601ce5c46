// XXH3 of a stretch of memory, with the widest vectors that the processor has: for pages and textures, of which a new
// screen brings hundreds of MB.
#pragma once

#include <cstddef>
#include <cstdint>

namespace velt_renderer {

uint64_t HashBytes(const void* memory, size_t size);
// Copies whole KiB and gives the hash of the copy, of one moment, whoever writes into the source meanwhile. Never reads
// the target.
uint64_t CopyAndHash(void* target, const void* source, size_t size);
// Where the hash of one of them isn't wanted.
bool EqualMemory(const void* a, const void* b, size_t size);

// Only where the processor has AVX2.
uint64_t HashBytesAvx2(const void* memory, size_t size);
uint64_t CopyAndHashAvx2(void* target, const void* source, size_t size);
bool EqualMemoryAvx2(const void* a, const void* b, size_t size);

}  // namespace velt_renderer
