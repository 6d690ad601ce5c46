/*
 * Measures pictures pixel by pixel, taking the bytes as groups of three without padding between
 * rows. Difference and ShareOfColour both judge a pixel by Near and divide by the number of
 * pixels, so they deal with empty pictures first. SharpestEdge looks at green alone, and
 * CountColours knows no tolerance.
 */
#include "tests/support/picture.h"

#include <algorithm>
#include <cstdlib>

namespace {
// Each channel is judged by itself, and the limit still counts as near: with 16, 100 and 116 are
// near, 100 and 117 are not.
bool Near(const uint8_t* a, const uint8_t* b, int tolerance) {
  for (int channel = 0; channel < 3; ++channel) {
    if (std::abs(a[channel] - b[channel]) > tolerance) return false;
  }
  return true;
}
}  // namespace

double Difference(const Picture& a, const Picture& b, int tolerance) {
  // Two empty pictures differ as well, so a failed screenshot doesn't pass for an equal one.
  if (a.width != b.width || a.height != b.height || a.pixels.empty()) return 1;
  size_t different = 0;
  for (size_t at = 0; at < a.pixels.size(); at += 3) different += !Near(&a.pixels[at], &b.pixels[at], tolerance);
  return static_cast<double>(different) / (a.pixels.size() / 3);
}

double ShareOfColour(const Picture& picture, uint32_t colour, int tolerance) {
  if (picture.pixels.empty()) return 0;
  const uint8_t wanted[3] = {static_cast<uint8_t>(colour >> 16), static_cast<uint8_t>(colour >> 8),
                             static_cast<uint8_t>(colour)};
  size_t found = 0;
  for (size_t at = 0; at < picture.pixels.size(); at += 3) found += Near(&picture.pixels[at], wanted, tolerance);
  return static_cast<double>(found) / (picture.pixels.size() / 3);
}

size_t CountColours(const Picture& picture) {
  // One bit for each possible colour, 2 MiB in all.
  std::vector<bool> seen(1 << 24);
  size_t count = 0;
  for (size_t at = 0; at < picture.pixels.size(); at += 3) {
    // Not a bool but a reference to the bit, so the assignment below marks the colour in seen.
    auto colour = seen[picture.pixels[at] << 16 | picture.pixels[at + 1] << 8 | picture.pixels[at + 2]];
    count += !colour;
    colour = true;
  }
  return count;
}

// Right and bottom are exclusive, and fewer than two columns give 0. The part must lie within the
// picture, as At checks nothing.
int SharpestEdge(const Picture& picture, int left, int top, int right, int bottom) {
  int sharpest = 0;
  for (int y = top; y < bottom; ++y) {
    for (int x = left + 1; x < right; ++x) {
      sharpest = std::max(sharpest, std::abs(picture.At(x, y)[1] - picture.At(x - 1, y)[1]));
    }
  }
  return sharpest;
}
