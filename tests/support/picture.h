// A picture of a screen, and how alike two of them are.
#pragma once

#include <cstddef>
#include <cstdint>
#include <vector>

struct Picture {
  int width = 0;
  int height = 0;
  std::vector<uint8_t> pixels;  // red, green, blue

  const uint8_t* At(int x, int y) const { return &pixels[3 * (static_cast<size_t>(y) * width + x)]; }
};

// The share of pixels, 0 to 1, whose red, green or blue differ by more than `tolerance`. Pictures of different size
// differ everywhere.
double Difference(const Picture& a, const Picture& b, int tolerance = 16);
// The share of pixels within `tolerance` of the colour 0xRRGGBB.
double ShareOfColour(const Picture& picture, uint32_t colour, int tolerance = 16);
// The largest step of green between neighbours in a row, within a part of the picture.
int SharpestEdge(const Picture& picture, int left, int top, int right, int bottom);
// How many different colours there are: 1 for an empty window.
size_t CountColours(const Picture& picture);
