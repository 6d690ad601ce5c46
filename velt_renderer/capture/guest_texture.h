// A texture as the game's texture object describes it: the fetch constant with which the console's GPU reads it.
#pragma once

#include <array>
#include <cstdint>

#include "graphics/textures/fetch_constant.h"
#include "velt_renderer/velt_renderer.h"

namespace velt_renderer {

using FetchConstant = std::array<uint32_t, 6>;  // in host byte order

inline FetchConstant ReadFetchConstant(uint8_t* base, uint32_t texture, const Profile::ObjectLayout& layout) {
  FetchConstant constant;
  for (uint32_t i = 0; i < constant.size(); ++i) {
    constant[i] = guest::Load<uint32_t>(base, texture + layout.texture_fetch_constant + 4 * i);
  }
  return constant;
}

// The page where the texture's memory begins: by it resolved textures are known.
inline uint32_t TexturePage(const FetchConstant& constant) {
  return rex::graphics::TextureFetchConstant{constant}.physical_base_address();
}

}  // namespace velt_renderer
