// A drawing surface as the game's surface object describes it.
#pragma once

#include <cstdint>

#include "graphics/registers/target_registers.h"
#include "velt_renderer/velt_renderer.h"

namespace velt_renderer {

struct GuestSurface {
  uint32_t address = 0;  // of the object; 0: no surface
  rex::graphics::SurfaceInfo surface_info;
  rex::graphics::ColorInfo target_info;  // that of depth has the same fields
  uint32_t width = 0;
  uint32_t height = 0;
  bool depth = false;

  uint32_t pitch() const { return surface_info.pitch(); }
  uint32_t multisample() const { return surface_info.log2_samples(); }
  uint32_t edram_base() const { return target_info.edram_base(); }
  uint32_t format() const { return target_info.format(); }
  bool operator==(const GuestSurface&) const = default;
};

// Any thread. Address 0 gives no surface. It is read in place: copied right after, it would take several times as long.
inline void ReadGuestSurface(GuestSurface& surface, uint8_t* base, uint32_t address, bool depth,
                             const Profile::ObjectLayout& layout) {
  if (address == 0) {
    surface = {};
    return;
  }
  const uint32_t size = guest::Load<uint32_t>(base, address + layout.surface_size);
  surface.address = address;
  surface.surface_info = guest::Load<uint32_t>(base, address + layout.surface_info);
  surface.target_info = guest::Load<uint32_t>(base, address + layout.surface_target_info);
  surface.width = (size >> layout.width_shift & ((1u << layout.width_bits) - 1)) + 1;
  surface.height = (size >> layout.height_shift & ((1u << layout.height_bits) - 1)) + 1;
  surface.depth = depth;
}

}  // namespace velt_renderer
