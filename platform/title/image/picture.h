// Pictures that are painted while the title's files are made.
#pragma once

#include <cstdint>
#include <functional>
#include <string_view>
#include <vector>

namespace title::image {

struct Picture {
  Picture(uint32_t width, uint32_t height) : width(width), height(height), pixels(width * height) {}
  uint32_t width, height;
  std::vector<uint32_t> pixels;  // ARGB

  // `colour` gets the middle of each pixel, from 0 to 1 across the picture.
  void Paint(const std::function<uint32_t(float x, float y)>& colour);
  void Text(std::string_view text, int x, int y, int size, uint32_t colour);
};

uint32_t Argb(float alpha, float red, float green, float blue);
std::vector<uint8_t> Png(const Picture& picture);

// The rows of a character from ' ' to '_', seven of them, bit 4 on the left.
const uint8_t* Glyph(char letter);

}  // namespace title::image
