// Pictures in the console's texture formats and memory layouts.
#pragma once

#include "platform/title/image/picture.h"

namespace title::image {

enum class PixelFormat : uint8_t { k8888, k565, k1555, k4444, k8, k88, kDxt1, kDxt23, kDxt45, kCount };

struct EncodedTexture {
  std::vector<uint8_t> bytes;
  uint32_t fetch[6];  // its fetch constant, without addresses
  uint32_t mips = 0;  // where the smaller levels begin; 0: there are none
};

// `levels` are the picture and its smaller versions, each half as wide and high.
EncodedTexture Encode(const std::vector<Picture>& levels, PixelFormat format, bool tiled);

enum class SliceShape : uint8_t { kCube, kStack, kVolume };

// Pictures of one size, one behind the other: six faces, layers, or a texture with depth (not tiled).
EncodedTexture EncodeSlices(const std::vector<Picture>& slices, SliceShape shape);

}  // namespace title::image
