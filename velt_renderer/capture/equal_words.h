#pragma once

#include <emmintrin.h>

#include <cstddef>
#include <cstdint>

namespace velt_renderer {

// For the few hundred words that every draw compares: several times as fast as the C library of some systems.
inline bool EqualWords(const void* a, const void* b, size_t words) {
  const auto* left = static_cast<const uint8_t*>(a);
  const auto* right = static_cast<const uint8_t*>(b);
  const auto load = [](const uint8_t* from) { return _mm_loadu_si128(reinterpret_cast<const __m128i*>(from)); };
  const auto load_word = [](const uint8_t* from) { return _mm_loadu_si32(from); };
  __m128i difference = _mm_setzero_si128();
  for (; words >= 4; words -= 4, left += 16, right += 16) {
    difference = _mm_or_si128(difference, _mm_xor_si128(load(left), load(right)));
  }
  for (; words > 0; --words, left += 4, right += 4) {
    difference = _mm_or_si128(difference, _mm_xor_si128(load_word(left), load_word(right)));
  }
  return _mm_movemask_epi8(_mm_cmpeq_epi8(difference, _mm_setzero_si128())) == 0xFFFF;
}

}  // namespace velt_renderer
