#include <immintrin.h>

#include <cstdlib>
#include <cstring>

#include "velt_renderer/device/memory_hash.h"
#include "velt_renderer/device/words.h"

// Behind the other headers: what they have inline must run on every processor, since the linker keeps one of each.
#pragma GCC target("avx2")
#define XXH_VECTOR 2  // AVX2
#define XXH_INLINE_ALL
#include <xxhash.h>

#include "velt_renderer/device/copy_and_hash.inc"

namespace velt_renderer {
namespace {

// The compiler doesn't always clear the registers' upper halves. As long as they hold something, this thread's SSE
// instructions take up to three times as long.
uint64_t WithClearedRegisters(uint64_t hash) {
  _mm256_zeroupper();
  return hash;
}

}  // namespace

uint64_t HashBytesAvx2(const void* memory, size_t size) { return WithClearedRegisters(XXH3_64bits(memory, size)); }

uint64_t CopyAndHashAvx2(void* target, const void* source, size_t size) {
  return WithClearedRegisters(CopyAndHashInline(target, source, size));
}

bool EqualMemoryAvx2(const void* a, const void* b, size_t size) {
  constexpr size_t kPiece = 128;
  const auto* left = static_cast<const uint8_t*>(a);
  const auto* right = static_cast<const uint8_t*>(b);
  const auto load = [](const uint8_t* from) { return _mm256_loadu_si256(reinterpret_cast<const __m256i*>(from)); };
  const auto differ = [&](size_t at) { return _mm256_xor_si256(load(left + at), load(right + at)); };
  __m256i difference = _mm256_setzero_si256();
  for (; size >= kPiece; size -= kPiece, left += kPiece, right += kPiece) {
    const __m256i first = _mm256_or_si256(differ(0), differ(32)), second = _mm256_or_si256(differ(64), differ(96));
    difference = _mm256_or_si256(difference, _mm256_or_si256(first, second));
  }
  const bool is_equal = _mm256_testz_si256(difference, difference);
  _mm256_zeroupper();
  return is_equal && EqualBytes(left, right, size);
}

}  // namespace velt_renderer
