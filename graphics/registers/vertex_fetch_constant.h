// The console GPU's vertex fetch constant: two words that say where a vertex buffer lies. Three of them take the place
// of a texture's.
#pragma once

#include <cstdint>

namespace rex::graphics {

struct VertexFetchConstant {
  uint32_t place = 0, extent = 0;
  constexpr bool is_set() const { return (place & 3) == 3; }  // else it is a texture's, or nothing
  constexpr uint32_t address() const { return place & ~3u; }
  constexpr uint32_t size() const { return extent & 0x3FFFFFC; }  // bytes
};

}  // namespace rex::graphics
