// Decodes the textures that simple pictures use: 32-bit colours, linear or tiled.
#pragma once

#include <map>
#include <memory>
#include <span>

#include "picture.h"

namespace rexgpu {

class GuestTextures {
 public:
  explicit GuestTextures(const uint8_t* memory) : memory_(memory) {}

  // Null for other formats. The same object as long as the texture's memory keeps its content.
  std::shared_ptr<const TexturePixels> Decode(std::span<const uint32_t, 6> fetch_constant);

 private:
  struct Entry {
    uint64_t hash = 0;
    std::shared_ptr<const TexturePixels> pixels;
  };
  const uint8_t* memory_;
  std::map<std::array<uint32_t, 6>, Entry> entries_;
};

}  // namespace rexgpu
