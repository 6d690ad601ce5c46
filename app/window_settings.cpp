/*
 * Turns the text of a flag into a signed integer, and a length in pixels into one at the base DPI.
 */
#include "app/window_settings.h"

#include <charconv>

#include "rex/ui/window.h"

namespace rex {

int32_t ReadInteger(std::string_view text) {
  const bool negative = text.starts_with('-');
  if (negative) text.remove_prefix(1);
  int base = 10;
  if (text.starts_with("0x")) {
    text.remove_prefix(2);
    base = 16;
  }
  if (text.ends_with('h')) {
    text.remove_suffix(1);
    base = 16;
  }
  int32_t value = 0;
  // Reading stops at the first character that is no digit of the base, so "12px" gives 12.
  if (std::from_chars(text.data(), text.data() + text.size(), value, base).ec != std::errc()) return 0;
  return negative ? static_cast<int32_t>(-static_cast<int64_t>(value)) : value;
}

uint32_t ToLogicalLength(uint32_t pixels, uint32_t dpi) {
  if (dpi == 0) return pixels;
  // The product is taken in 64 bits, where it can't overflow.
  return static_cast<uint32_t>((uint64_t{pixels} * ui::Window::kBaseDpi + dpi - 1) / dpi);
}

}  // namespace rex
