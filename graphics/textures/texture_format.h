// The 64 texture formats that a texture fetch constant can name. Which of them are drawn, and how, stands in
// velt_renderer/textures/host_format.cpp.
#pragma once

#include <cstdint>

namespace rex::graphics {

namespace texture_format {
enum TextureFormat : uint32_t {
#define FORMAT(number, name, type, block_width, block_height, bits) name = number,
#include "graphics/textures/texture_format_table.inc"
#undef FORMAT
};
}  // namespace texture_format
using texture_format::TextureFormat;

struct TextureFormatInfo {
  uint32_t format;  // the row's own number
  const char* name;
  uint32_t type;  // 0 ordinary, 1 special to the console's GPU, 2 several texels in one block
  uint32_t block_width;
  uint32_t block_height;
  uint32_t bits_per_pixel;

  constexpr uint32_t bytes_per_block() const { return block_width * block_height * bits_per_pixel / 8; }
};

// Only the low 6 bits count.
const TextureFormatInfo* LookupTextureFormat(uint32_t format);

}  // namespace rex::graphics
