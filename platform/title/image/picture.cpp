/*
 * Paints small ARGB pictures in memory and turns them into PNG bytes. Paint asks a function for
 * the colour of each pixel, Text draws letters over what is there, and Png reorders the pixels for
 * stb_image_write. That library's implementation is compiled here, so no other source linked with
 * this one may define it too.
 */
#include "platform/title/image/picture.h"

#include <algorithm>

#define STB_IMAGE_WRITE_IMPLEMENTATION
#include <stb/stb_image_write.h>

namespace title::image {

uint32_t Argb(float alpha, float red, float green, float blue) {
  // Clamps first, so that too much light stays at 255 instead of spilling into the next channel;
  // the added 0.5 rounds, so 0.5 gives 128.
  const auto byte = [](float value) { return static_cast<uint32_t>(std::clamp(value, 0.0f, 1.0f) * 255 + 0.5f); };
  return byte(alpha) << 24 | byte(red) << 16 | byte(green) << 8 | byte(blue);
}

void Picture::Paint(const std::function<uint32_t(float, float)>& colour) {
  for (uint32_t y = 0; y < height; ++y) {
    for (uint32_t x = 0; x < width; ++x) {
      pixels[y * width + x] = colour((static_cast<float>(x) + 0.5f) / static_cast<float>(width),
                                     (static_cast<float>(y) + 0.5f) / static_cast<float>(height));
    }
  }
}

void Picture::Text(std::string_view text, int x, int y, int size, uint32_t colour) {
  for (const char letter : text) {
    const uint8_t* rows = Glyph(letter);
    for (int row = 0; row < 7 * size; ++row) {
      for (int column = 0; column < 5 * size; ++column) {
        const int px = x + column, py = y + row;
        // Letters may hang over any edge; only their pixels inside the picture are drawn.
        const bool inside = px >= 0 && py >= 0 && px < static_cast<int>(width) && py < static_cast<int>(height);
        // Dividing by the size makes each glyph dot a square of that many pixels. Where the dot's
        // bit is clear, the picture keeps what it had.
        if (inside && (rows[row / size] >> (4 - column / size) & 1)) {
          pixels[static_cast<size_t>(py) * width + static_cast<size_t>(px)] = colour;
        }
      }
    }
    x += 6 * size;
  }
}

std::vector<uint8_t> Png(const Picture& picture) {
  std::vector<uint8_t> rgba;
  for (const uint32_t pixel : picture.pixels) {
    // Gives the bytes in the order red, green, blue, alpha.
    for (const int shift : {16, 8, 0, 24}) rgba.push_back(static_cast<uint8_t>(pixel >> shift));
  }
  std::vector<uint8_t> png;
  const auto append = [](void* out, void* data, int size) {
    const auto* bytes = static_cast<const uint8_t*>(data);
    auto& vector = *static_cast<std::vector<uint8_t>*>(out);
    vector.insert(vector.end(), bytes, bytes + size);
  };
  stbi_write_png_to_func(append, &png, static_cast<int>(picture.width), static_cast<int>(picture.height), 4,
                         rgba.data(), static_cast<int>(4 * picture.width));
  return png;
}

}  // namespace title::image
