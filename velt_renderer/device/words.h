// Comparing and copying the few words that every draw brings: several times as fast as the C library of some systems.
#pragma once

#include <emmintrin.h>

#include <cstddef>
#include <cstdint>
#include <cstring>

namespace velt_renderer {

// Gathers the differing bits of all words and tests them once at the end, without leaving early.
// Neither pointer needs alignment, and zero words are equal. 23 words take one round of 16, one of
// 4 and three of 1.
inline bool EqualWords(const void* a, const void* b, size_t words) {
  const auto* left = static_cast<const uint8_t*>(a);
  const auto* right = static_cast<const uint8_t*>(b);
  const auto load = [](const uint8_t* from) { return _mm_loadu_si128(reinterpret_cast<const __m128i*>(from)); };
  // Fills the other 12 bytes with zeros, so they never count as a difference.
  const auto load_word = [](const uint8_t* from) { return _mm_loadu_si32(from); };
  const auto differ = [&](size_t at) { return _mm_xor_si128(load(left + at), load(right + at)); };
  __m128i difference = _mm_setzero_si128();
  for (; words >= 16; words -= 16, left += 64, right += 64) {  // a whole cache line at once
    const __m128i first = _mm_or_si128(differ(0), differ(16)), second = _mm_or_si128(differ(32), differ(48));
    difference = _mm_or_si128(difference, _mm_or_si128(first, second));
  }
  for (; words >= 4; words -= 4, left += 16, right += 16) {
    difference = _mm_or_si128(difference, _mm_xor_si128(load(left), load(right)));
  }
  for (; words > 0; --words, left += 4, right += 4) {
    difference = _mm_or_si128(difference, _mm_xor_si128(load_word(left), load_word(right)));
  }
  // Each byte without a difference sets one of 16 bits, so equality needs all of them.
  return _mm_movemask_epi8(_mm_cmpeq_epi8(difference, _mm_setzero_si128())) == 0xFFFF;
}

inline bool EqualBytes(const void* a, const void* b, size_t size) {
  // 22 bytes are 5 words and 2 bytes left, which are compared from offset 20.
  const size_t words = size / 4, left = size % 4;
  return EqualWords(a, b, words) && (left == 0 || std::memcmp(static_cast<const uint8_t*>(a) + 4 * words,
                                                              static_cast<const uint8_t*>(b) + 4 * words, left) == 0);
}

// The fixed sizes let the compiler turn each memcpy into plain moves. The two ranges must not
// overlap.
inline void CopyWords(void* to, const void* from, size_t words) {
  auto* target = static_cast<uint8_t*>(to);
  const auto* source = static_cast<const uint8_t*>(from);
  for (; words >= 16; words -= 16, target += 64, source += 64) std::memcpy(target, source, 64);
  for (; words >= 4; words -= 4, target += 16, source += 16) std::memcpy(target, source, 16);
  for (; words > 0; --words, target += 4, source += 4) std::memcpy(target, source, 4);
}

// From guest to host byte order.
inline void SwapWords(void* to, const void* from, size_t words) {
  auto* target = static_cast<uint8_t*>(to);
  const auto* source = static_cast<const uint8_t*>(from);
  for (; words >= 4; words -= 4, target += 16, source += 16) {
    const __m128i word = _mm_loadu_si128(reinterpret_cast<const __m128i*>(source));
    // Swaps the bytes in each 16-bit half, and the shuffles below then swap the halves: 0x11223344
    // becomes 0x22114433 and then 0x44332211.
    const __m128i halves = _mm_or_si128(_mm_slli_epi16(word, 8), _mm_srli_epi16(word, 8));
    constexpr int kExchanged = _MM_SHUFFLE(2, 3, 0, 1);
    _mm_storeu_si128(reinterpret_cast<__m128i*>(target),
                     _mm_shufflehi_epi16(_mm_shufflelo_epi16(halves, kExchanged), kExchanged));
  }
  // Up to three words are left. As above, each is read before it is written, so both pointers may
  // be the same.
  for (; words > 0; --words, target += 4, source += 4) {
    uint32_t word;
    std::memcpy(&word, source, 4);
    word = __builtin_bswap32(word);
    std::memcpy(target, &word, 4);
  }
}

// Asks for memory that will be written soon, which another processor may still hold since its thread read it.
inline void PrefetchForWriting(const void* start, size_t size) {
  constexpr size_t kLine = 64;
  const auto* const lines = static_cast<const uint8_t*>(start);
  // Only a hint, which changes no data: 100 bytes ask at offsets 0 and 64.
  for (size_t at = 0; at < size; at += kLine) asm volatile("prefetchw (%0)" : : "r"(lines + at));
}

}  // namespace velt_renderer
