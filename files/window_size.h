// The size of the game's window in the options files: whole numbers as they would be at 96 dots per inch. The launcher
// writes them, the game makes pixels of them again, and both go by the first monitor's scaling.
#pragma once

#include <cmath>
#include <cstdint>

namespace files {

inline constexpr int32_t kBaseDpi = 96;

inline int32_t ToLogicalPixels(int32_t pixels, int32_t dpi) {
  return static_cast<int32_t>((int64_t{pixels} * kBaseDpi + dpi / 2) / dpi);
}

// Where the whole number has lost a part, an even size was meant, and a multiple of four rather than not: monitors have
// no other ones. A pixel more or less, and the whole picture would be resampled.
inline int32_t ToDevicePixels(int32_t size, int32_t dpi) {
  if (dpi == kBaseDpi) return size;
  return 2 * static_cast<int32_t>(std::nearbyint(static_cast<double>(size) * dpi / (2 * kBaseDpi)));
}

}  // namespace files
