// The scene that the window test shows, and what each of its pixels must be.
#pragma once

#include <algorithm>
#include <array>
#include <cstdint>

namespace scene {

// Sides in eighths of the window, so that they fall between pixels when its sizes are multiples of eight.
struct Rectangle {
  int left, top, right, bottom;
  float depth;
  std::array<uint8_t, 4> colour;  // with its opacity
  bool textured;                  // times a checkerboard of 2 x 2 texels, 255 and 128 bright
  bool over_all;                  // a dialog: no depth test
};

constexpr std::array<uint8_t, 3> kBackground = {16, 32, 48};
constexpr std::array<Rectangle, 5> kRectangles = {{
    {1, 1, 5, 6, 0.4f, {240, 200, 40, 255}, true, false},
    {3, 2, 7, 7, 0.6f, {200, 0, 0, 255}, false, false},     // behind the first
    {2, 4, 6, 8, 0.2f, {0, 0, 240, 128}, false, false},     // a pane in front of both
    {3, 3, 7, 5, 0.9f, {250, 250, 250, 192}, false, true},  // the dialog, with a title bar
    {3, 3, 7, 4, 0.9f, {0, 120, 60, 255}, true, true},
}};

inline std::array<uint8_t, 3> Colour(int x, int y, int width, int height) {
  std::array<float, 3> colour;
  std::copy(kBackground.begin(), kBackground.end(), colour.begin());
  float depth = 1;
  for (const Rectangle& r : kRectangles) {
    const float u = (x + 0.5f) * 8 / width, v = (y + 0.5f) * 8 / height;
    if (u < r.left || u >= r.right || v < r.top || v >= r.bottom || (!r.over_all && r.depth >= depth)) continue;
    if (!r.over_all) depth = r.depth;
    const bool is_right = u * 2 >= r.left + r.right, is_low = v * 2 >= r.top + r.bottom;
    const float light = r.textured && is_right != is_low ? 128 / 255.0f : 1;
    const float opacity = r.colour[3] / 255.0f;
    for (int i = 0; i < 3; ++i) colour[i] = r.colour[i] * light * opacity + colour[i] * (1 - opacity);
  }
  return {uint8_t(colour[0] + 0.5f), uint8_t(colour[1] + 0.5f), uint8_t(colour[2] + 0.5f)};
}

}  // namespace scene
