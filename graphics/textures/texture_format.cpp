/*
 * Builds a 64-row table from the included list and indexes it by position, so the rows must stand
 * in order of number.
 */
#include "graphics/textures/texture_format.h"

namespace rex::graphics {
namespace {

constexpr TextureFormatInfo kFormats[64] = {
#define FORMAT(number, name, type, block_width, block_height, bits) \
  {number, #name, type, block_width, block_height, bits},
#include "graphics/textures/texture_format_table.inc"
#undef FORMAT
};

}  // namespace

const TextureFormatInfo* LookupTextureFormat(uint32_t format) { return &kFormats[format & 63]; }

}  // namespace rex::graphics
